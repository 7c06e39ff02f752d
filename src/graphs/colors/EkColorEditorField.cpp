/*
 * Renders a 256 by 256 square for two parts of a colour and a scale for the third into bitmaps,
 * and turns presses and drags on them into a new colour. The bitmaps are made anew when the colour
 * or the mode changes, so painting just copies them and adds the marks. SetColor posts nothing;
 * the mouse handler does, so an owner can pass a colour in without hearing it back.
 */
#include "graphs/colors/EkColorEditorField.h"

namespace {
constexpr int gap = 16; // between the square and the scale
constexpr int scaleStart = 256 + gap, scaleWidth = 24;
} // namespace

EkColor ColorHSV::GetColor(uint8_t alpha) const {
    EkColor color;
    color.SetHSV(parts[0], parts[1], parts[2]);
    return color.WithAlpha(alpha);
}

void ColorHSV::Follow(EkColor color) {
    int hue, saturation, value;
    color.ToHSV(hue, saturation, value);
    parts[2] = value;
    // The early return comes before hue and saturation are touched: {120, 200, 90} followed by
    // black becomes {120, 200, 0}, so raising the value again brings the old tint back.
    if (value == 0) return;
    parts[1] = saturation;
    if (saturation > 0) parts[0] = hue;
}

EkColorEditorField::EkColorEditorField(EkControl* parent, EkString id) : EkControl(parent, std::move(id)) {
    SetControlType(EkControlType::NoBackground);
    ApplyDefaultSize();
    Render();
}

void EkColorEditorField::SetColor(const ColorHSV& newColor) {
    if (color == newColor) return;
    color = newColor;
    Render();
}

void EkColorEditorField::SetMode(int newMode) {
    if (mode == newMode) return;
    mode = newMode;
    Render();
}

void EkColorEditorField::Render() {
    ColorHSV pixel = color;
    for (int y = 0; y < 256; ++y) {
        // The top row is 255, so screen rows run against the values. The part that the mode fixes
        // keeps its value from the colour.
        pixel.parts[GetPartY()] = 255 - y;
        for (int x = 0; x < 256; ++x) {
            pixel.parts[GetPartX()] = x;
            field.GetRow(y)[x] = pixel.GetColor();
        }
    }
    // Each hue is shown in full.
    pixel = mode == Hue ? ColorHSV{{0, 255, 255}} : color;
    for (int y = 0; y < 256; ++y) {
        pixel.parts[mode] = 255 - y;
        std::fill_n(scale.GetRow(y), scaleWidth, pixel.GetColor());
    }
    Invalidate();
}

void EkColorEditorField::Paint(EkDrawer& drawer) {
    const EkPoint corner = clientRect.GetPosition();
    drawer.BitBlt(EkRect::FromSize(corner.x, corner.y, 256, 256), field, {}, 255, EkColorOp::Copy);
    drawer.BitBlt(EkRect::FromSize(corner.x + scaleStart, corner.y, scaleWidth, 256), scale, {}, 255,
                  EkColorOp::Copy);
    const EkPoint place{color.parts[GetPartX()], 255 - color.parts[GetPartY()]};
    // The mark contrasts with the pixel beneath it. Reading that pixel needs parts within 0..255,
    // or the index leaves the bitmap.
    drawer.Circle(corner + place, 4, field.GetRow(place.y)[place.x].GetContrastColor());
    const int y = corner.y + 255 - color.parts[mode];
    const EkColor shape = drawer.GetStateColor(int(EkStdColor::Shape));
    const int left = corner.x + scaleStart, right = left + scaleWidth;
    drawer.FillRectangle({left - 8, y, left - 1, y}, shape);
    drawer.FillRectangle({right, y, right + 8, y}, shape);
}

bool EkColorEditorField::OnSystemEvent(const EkSystemEvent& event) {
    if (event.type != EkSystemEvent::LeftButtonDown && event.type != EkSystemEvent::MouseMove)
        return EkControl::OnSystemEvent(event);
    const EkPoint point = GetPoint(event) - clientRect.GetPosition();
    // The gap is split in the middle, at 272 - 8 = 264. This is decided at the press alone, so a
    // drag that strays across keeps changing what it began with.
    if (event.type == EkSystemEvent::LeftButtonDown) onScale = point.x >= scaleStart - gap / 2;
    if (!IsLeftDown()) return true;
    const int x = std::clamp(point.x, 0, 255), y = 255 - std::clamp(point.y, 0, 255);
    ColorHSV chosen = color;
    if (onScale) {
        chosen.parts[mode] = y;
    } else {
        chosen.parts[GetPartX()] = x;
        chosen.parts[GetPartY()] = y;
    }
    if (chosen == color) return true;
    SetColor(chosen);
    PostChangeEvent();
    return true;
}
