/*
 * Paints edge lines, then a vertical gradient in what they leave, then the static content on top.
 * Each colour comes from a shade, which is either a colour of its own or a standard one made
 * brighter or darker. A press posts the change event and is still reported as unhandled.
 */
#include "controls/EkPanelGradient.h"

#include <algorithm>

namespace {

EkColor GetColor(const EkDrawer& drawer, const EkPanelGradient::Shade& shade) {
    // Otherwise the standard colour is scaled and each part limited: with a factor of 1.5, 100
    // becomes 150 and 200 stops at 255. Alpha isn't scaled.
    if (shade.own.alpha != 0) return shade.own;
    const EkColor color = drawer.GetStateColor(shade.index);
    const auto scaled = [&](int part) { return int(std::clamp(float(part) * shade.factor, 0.f, 255.f)); };
    return EkColor::FromRGB(scaled(color.red), scaled(color.green), scaled(color.blue), color.alpha);
}

} // namespace

EkPanelGradient::EkPanelGradient(EkControl* parent, EkString id, EkContentDataRef content)
    : EkStatic(parent, std::move(id), std::move(content)) {
    SetControlType(EkControlType::NoBackground);
    layoutRatio = {100, 100};
}

EkPanelGradient::EkPanelGradient(EkControl* parent, EkString id, EkContentDataRef content, EkColor topColor,
                                 EkColor bottomColor, int border)
    : EkPanelGradient(parent, std::move(id), std::move(content)) {
    top.own = topColor;
    bottom.own = bottomColor;
    EkContentData& own = GetContentPointer().MakeUnique();
    own.textColor = -1;
    own.ownColor = 0xFFFFFFFF;
    // A negative border keeps the borders that the content came with.
    if (border >= 0) own.borders = {border, border};
}

void EkPanelGradient::Paint(EkDrawer& drawer) {
    EkRect area = layoutRect;
    const auto drawLine = [&](const Shade& shade, const EkRect& line) {
        // The index alone decides whether there is a line, so a colour of its own needs an index
        // of 0 or more as well. The result counts as 0 or 1, the pixel by which the area shrinks.
        if (shade.index >= 0) drawer.FillRectangle(line, GetColor(drawer, shade));
        return shade.index >= 0;
    };
    // The order settles the corners: the left line takes both of its own, and each later line only
    // gets what is left.
    area.x1 += drawLine(leftLine, {area.x1, area.y1, area.x1, area.y2});
    area.y1 += drawLine(topLine, {area.x1, area.y1, area.x2, area.y1});
    area.x2 -= drawLine(rightLine, {area.x2, area.y1, area.x2, area.y2});
    area.y2 -= drawLine(bottomLine, {area.x1, area.y2, area.x2, area.y2});
    drawer.FillRectangleGradient(area, GetColor(drawer, top).WithAlpha(255),
                                 GetColor(drawer, bottom).WithAlpha(255), EkDrawer::Direction::Vertical);
    EkStatic::Paint(drawer);
}

// The press goes on to whatever lies below.
bool EkPanelGradient::OnSystemEvent(const EkSystemEvent& event) {
    if (event.type != EkSystemEvent::LeftButtonDown) return EkStatic::OnSystemEvent(event);
    PostChangeEvent();
    return false;
}

EkStdCursor EkPanelGradient::GetCursorAt(EkPoint point, const EkCursor*& custom) {
    return passive ? EkStatic::GetCursorAt(point, custom) : EkStdCursor::Link;
}
