/*
 * Opens a window as a popup at the mouse or below its control, placing it before the layout is
 * computed.
 */
#include "controls/lists/EkWindowMenu.h"

void EkWindowMenu::Open(EkControl& control, EkEventTarget& target, Done done) {
    SetStyleFrom(&control);
    PlaceMenu(*this, GetMenuPlace(control));
    ShowBlocking(&control, target, std::move(done));
}

EkPoint GetMenuPlace(const EkControl& control) {
    const EkPoint mouse = EkControl::GetCursorScreenPosition(), corner = control.GetScreenPosition();
    const EkPoint size = control.GetShownSize();
    const bool isOver = EkRect::FromSize(corner.x, corner.y, size.x, size.y).Contains(mouse);
    return isOver ? mouse : EkPoint{corner.x, corner.y + size.y};
}

void PlaceMenu(EkWindow& menu, EkPoint onScreen) {
    {
        const EkLayoutStateGuard guard(menu);
        // Size and minimum drop to 1 by 1 and the computed flag is cleared, so that
        // PrepareWindowLayout doesn't start from an earlier size.
        menu.size = menu.minimalSize = {1, 1};
        menu.SetWindowPosition(onScreen);
        menu.GetWindow().minimalSizeComputed = false;
    }
    menu.PrepareWindowLayout();
    menu.SetPositionOnScreen(onScreen);
}
