#pragma once

#include "gui/EkWindow.h"

// Controls that pop up like a menu, and close at a press anywhere else.
class EkWindowMenu : public EkWindow {
  public:
    explicit EkWindowMenu(EkControl* owner, EkString id = {}) : EkWindow(owner, std::move(id), {}) {
        WindowData& window = GetWindow();
        window.moveToScreenCenter = window.autoSaveState = false;
        window.menuWindow = window.closeOnFocusLoss = true;
        SetCaptionFlags(CloseButton);
        SetControlType(EkControlType::Menu);
        SetCaptionType(EkCaptionType::None);
    }

    // At the mouse while that is over the control, else below the control. `done` hears of the end.
    void Open(EkControl& control, EkEventTarget& target, Done done);
};

// Where a menu of a control goes, on the screen.
EkPoint GetMenuPlace(const EkControl& control);
// Moves a menu before it is sized, since its monitor says how large it may be, and then onto that.
void PlaceMenu(EkWindow& menu, EkPoint onScreen);
