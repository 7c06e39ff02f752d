#include "controls/DialogButtons.h"

namespace {

EkButton& Add(EkControl& window, EkLayout& layout, EkString id, EkButton::Kind kind) {
    auto* const button = new EkButton(&window, std::move(id), kind);
    layout.AddControl(*button);
    return *button;
}

} // namespace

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
    auto* const row = new EkLayoutBottom(&window);
    // The first layout lies outermost.
    std::rotate(window.layouts.begin(), window.layouts.end() - 1, window.layouts.end());
    const auto add = [&](EkString id, EkStdIcon icon, EkModalValue result) {
        auto* const button = new EkButton(&window, std::move(id), EkContentDataRef::ConstructImage(icon));
        button->modalValue = result;
        row->AddControl(*button);
        if (!plain) button->SetDefaultControl();
    };
    add(u"buttonok", EkStdIcon::OK, EkModalValue::Ok);
    add(u"buttoncancel", EkStdIcon::Cancel, EkModalValue::Cancel);
}
