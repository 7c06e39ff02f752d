#pragma once

#include "controls/EkControlValue.h"

class EkRepeaterButton;

// One of a few values, with arrows to the neighbours. A click on the text shows them all.
class EkSwitcher : public EkControlValue {
  public:
    explicit EkSwitcher(EkControl* parent, EkString id = {}, EkEditedValue value = {});

    void SetButtonsVisible(bool isVisible);

    int GetPlasticFlags() override { return StretchesX; }
    bool OnSystemEvent(const EkSystemEvent& event) override;
    EkStdCursor GetCursorAt(EkPoint point, const EkCursor*& custom) override;
    void StoreHelp(EkXMLItem& element) const override;

  private:
    void Increment(int direction);
    EkRepeaterButton& AddArrow(EkString id, EkStdIcon icon, int direction);

    EkRepeaterButton &up, &down;
};
