/*
 * Keeps a value and its two ends, and derives the painted fraction from them on demand, so there
 * is no stored progress to keep in step.
 */
#pragma once

#include "gui/EkControl.h"

// How far something is, in percent.
class EkProgressBar : public EkControl {
  public:
    EkProgressBar(EkControl* parent, EkString id = {}, double minimum = 0, double maximum = 100);

    double GetMinimum() const { return minimum; }
    double GetMaximum() const { return maximum; }
    double GetValue() const { return value; }
    void SetValue(double newValue);
    // 0..1, and beyond for values out of range.
    double GetProgress() const { return minimum == maximum ? 1 : (value - minimum) / (maximum - minimum); }

    void LoadFromXML(const EkXMLItem& element) override;
    int GetPlasticFlags() override { return StretchesX; }
    PaintedValues GetPaintedValues() const override { return {.to = GetProgress()}; }
    void Paint(EkDrawer& drawer) override;
    void StoreHelp(EkXMLItem& element) const override;
    bool HasTypeHelp() const override { return true; }

  private:
    // The ends may be reversed: from 100 to 0, a value of 25 gives (25 - 100) / (0 - 100) = 0.75.
    double minimum, maximum, value;
};
