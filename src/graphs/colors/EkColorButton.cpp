/*
 * Shows a colour in a framed button, and lets the derived button change it in a dialog around an
 * EkColorEditor. The colour is read and written through BoundColor, so it may be the button's own
 * or a variable of the owner, and only its own is saved with the state. The dialog edits a copy:
 * each change there is carried back to the button, and a dismissed dialog puts the first colour
 * back.
 */
#include "graphs/colors/EkColorButton.h"

#include "controls/DialogButtons.h"
#include "foundation/Translate.h"
#include "graphs/colors/EkColorEditor.h"
#include "gui/EkCaptionButton.h"
#include "gui/EkWindow.h"
#include "io/EkXMLItem.h"

EkColorButton::EkColorButton(EkControl* parent, EkString id, BoundColor color)
    : EkButton(parent, std::move(id), EkString()), color(color) {}

void EkColorButton::SetColor(EkColor newColor) {
    if (color.Get() == newColor) return;
    color.Set(newColor);
    Invalidate();
}

void EkColorButton::BindColor(BoundColor newColor) {
    color = newColor;
    Invalidate();
}

void EkColorButton::LoadFromXML(const EkXMLItem& element) {
    EkButton::LoadFromXML(element);
    if (const EkString* const text = element.FindAttribute(u"color")) SetColor(EkColor::FromText(*text));
}

void EkColorButton::Paint(EkDrawer& drawer) {
    constexpr int border = 4;
    const EkRect area = GetContentRect();
    const EkRect face{area.x1 + border, area.y1 + border, area.x2 - border, area.y2 - border};
    const EkColor shape = drawer.GetStateColor(int(EkStdColor::Shape));
    drawer.Rectangle(face, shape);
    // The colour's own alpha is replaced by that of the frame, so even a fully transparent colour
    // can be seen here.
    drawer.FillRectangle({face.x1 + 1, face.y1 + 1, face.x2 - 1, face.y2 - 1},
                         GetColor().WithAlpha(shape.alpha));
}

bool EkColorButton::StoreState(EkXMLItem& element) {
    const bool stored = EkButton::StoreState(element);
    if (color.IsOwn()) element.SetAttribute(u"color", GetColor().ToText());
    return stored || color.IsOwn();
}

void EkColorButton::LoadState(const EkXMLItem& element) {
    EkButton::LoadState(element);
    const EkString* const text = element.FindAttribute(u"color");
    if (text && color.IsOwn()) SetColor(EkColor::FromText(*text));
}

namespace {

class SelectColorWindow final : public EkWindow {
  public:
    SelectColorWindow(EkColorSelectButton& button)
        : EkWindow(&button, button.GetId() + u"Editor", Translate(u"Select a color")),
          editor(*new EkColorEditor(this, u"editor", button.GetColor())) {
        editor.enableSaveState = false;
        SetClientControl(&editor);
        captionButtons = std::move(editor.captionButtons); // the editor has no caption here
        const EkOkCancelButtons buttons(*this);
    }
    EkColorEditor& editor;
};

} // namespace

void EkColorSelectButton::Click(EkPoint point) {
    EkButton::Click(point);
    // Captured by value below, because Click returns while the window is still open.
    const EkColor before = GetColor();
    const auto take = [this](EkColor chosen) {
        // Without a difference no event is posted, for instance on cancelling before anything was
        // changed.
        if (chosen == GetColor()) return;
        SetColor(chosen);
        PostChangeEvent();
    };
    auto& window = OpenDialog(std::make_unique<SelectColorWindow>(*this), *this, *this,
                              [take, before](SelectColorWindow*, int result) {
                                  // Any result but 1 brings back the colour from before the window
                                  // was opened.
                                  if (result != 1) take(before);
                              });
    window.editor.OnChange.AddHandler(*this, [take, &window] { take(window.editor.GetColor()); });
}
