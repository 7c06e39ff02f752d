#pragma once

#include "controls/EkControlValue.h"

// A slider, or one with two ends for an interval. A button at its end shows the value.
class EkTracker : public EkControlValue {
  public:
    explicit EkTracker(EkControl* parent, EkString id = {}, EkEditedValue value = {},
                       EkEditedValue maximum = {});

    bool showsValueButton = true;

    PaintedValues GetPaintedValues() const override;
    int GetPlasticFlags() override { return StretchesX; }
    bool OnSystemEvent(const EkSystemEvent& event) override;
    EkStdCursor GetCursorAt(EkPoint point, const EkCursor*& custom) override;
    void StoreHelp(EkXMLItem& element) const override;

  protected:
    int GetDragFactor(const EkSystemEvent&) const override { return 1; }
    void FollowMouse(const EkSystemEvent& event, bool ofMaximum) override;
    bool IsInTextArea(EkPoint point) override;

  private:
    void StartAtMouse(const EkSystemEvent& event, bool ofMaximum);
};
