/*
 * Puts rows of standard buttons at the lower edge of a window. The local Add makes each button a
 * child of the window and then hands it to the layout of the row. The kind of button brings its
 * caption, icon and result.
 */
#include "controls/DialogButtons.h"

namespace {

EkButton& Add(EkControl& window, EkLayout& layout, EkString id, EkButton::Kind kind) {
    auto* const button = new EkButton(&window, std::move(id), kind);
    layout.AddControl(*button);
    return *button;
}

} // namespace

// layout is declared first, so it is ready when the buttons are added to it. cancel is null
// without withCancel.
EkOkCancelButtons::EkOkCancelButtons(EkControl& window, bool withCancel)
    : layout(*new EkLayoutBottom(&window)),
      ok(Add(window, layout, u"okbutton", EkButton::Ok)),
      cancel(withCancel ? &Add(window, layout, u"cancelbutton", EkButton::Cancel) : nullptr) {
    ok.minimalClientSize.y = 20;
    ok.SetDefaultControl();
}

EkCloseButtonBar::EkCloseButtonBar(EkControl& window)
    : layout(*new EkLayoutBottom(&window)), close(Add(window, layout, u"closebutton", EkButton::Close)) {
    close.SetDefaultControl();
}

void AddOkCancelRow(EkControl& window, bool plain) {
    // The new row comes last in window.layouts; the rotation brings it to the front and keeps the
    // order of the others.
    auto* const row = new EkLayoutBottom(&window);
    // The first layout lies outermost.
    std::rotate(window.layouts.begin(), window.layouts.end() - 1, window.layouts.end());
    EkButton& ok = Add(window, *row, u"buttonok", EkButton::Ok);
    EkButton& cancel = Add(window, *row, u"buttoncancel", EkButton::Cancel);
    if (plain) return;
    ok.SetDefaultControl();
    cancel.SetDefaultControl();
}
