#pragma once

#include "graphs/EkGraph.h"

// An upright line that marks a number of the owner, which the user moves with it.
class EkLineGraphVertical : public EkGraph {
  public:
    // Null: there is no line. The number may change at any time.
    void Bind(double* newValue);

    bool isWide = false;
    EkEvent<EkOnNotifyParams> OnChange;

    void Paint(const EkGraphEditor& editor, EkDrawer& drawer) override;
    EkString GetHint(const EkGraphEditor& editor) const override;
    bool OnSystemEvent(EkGraphEditor& editor, const EkSystemEvent& event) override;
    std::optional<EkStdCursor> GetCursorAt(const EkGraphEditor& editor, EkPoint point) const override;

  protected:
    // Positions are 0..1.
    virtual double ValueToPosition(double number) const { return number; }
    virtual double PositionToValue(double position) const { return position; }

  private:
    double GetPixel(const EkGraphEditor& editor) const;
    bool IsOnLine(const EkGraphEditor& editor, EkPoint point) const;

    double* value = nullptr;
};

// The number is the decimal logarithm of a frequency from 20 Hz to 20 kHz.
class EkLineGraphVerticalLogFrequency final : public EkLineGraphVertical {
  protected:
    double ValueToPosition(double number) const override;
    double PositionToValue(double position) const override;
};
