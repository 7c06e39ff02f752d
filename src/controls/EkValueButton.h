#pragma once

#include "controls/EkControlValue.h"

// The smallest control for a value: its text before a faint bar. Drags up and down; one with few steps opens
// a menu of them instead.
class EkValueButton : public EkControlValue {
  public:
    explicit EkValueButton(EkControl* parent, EkString id = {}, EkEditedValue value = {});

    bool clicksStep = false; // to the next of its steps, without a menu

    int GetPlasticFlags() override { return StretchesX; }
    bool OnSystemEvent(const EkSystemEvent& event) override;
    EkStdCursor GetCursorAt(EkPoint point, const EkCursor*& custom) override;
    void StoreHelp(EkXMLItem& element) const override;

  private:
    bool HasFewSteps() const { return HasSteps() && (clicksStep || GetValue()->GetStepCount() < 20); }
};
