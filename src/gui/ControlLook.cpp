/*
 * Forwards the lookups of a drawer to the control's style, mostly adding the control and the draw
 * state held here, which can differ from the control's own after SetDrawState.
 */
#include "gui/ControlLook.h"

#include "gui/EkStyle.h"

const EkBitmap* ControlLook::GetIcon(int icon) {
    return control.GetStyle().GetIcon(EkStdIcon(icon), &control, state);
}
const EkBitmap* ControlLook::GetBitmap(int bitmap) {
    return control.GetStyle().GetBitmap(EkStdBitmap(bitmap), &control, state);
}
EkFont& ControlLook::GetFont(int font) {
    // Negative numbers mean the font set at the control.
    return control.GetStyle().GetFont(font < 0 ? control.GetFont() : EkStdFont(font), &control, state);
}
EkColor ControlLook::GetStateColor(int color) {
    return control.GetStyle().GetStateColor(EkStdColor(color), &control, state);
}
int ControlLook::GetStdSize(int size) { return control.GetStyle().GetStdSize(EkStdSize(size)); }
uint8_t ControlLook::GetStateAlpha() { return control.GetStyle().GetStateAlpha(state); }
