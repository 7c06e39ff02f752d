/*
 * Gives the plain default look for parts of controls that a style may override, and the geometry
 * of sliders and scroll bars. The painting methods use the colours of the drawer's current state,
 * which GetColor fades by a given alpha. The positions on a slider depend on its value button: the
 * track ends just before it.
 */
#include "gui/EkStyle.h"

#include "graphics/EkDrawer.h"
#include "gui/EkControl.h"

namespace {

EkColor GetColor(const EkDrawer& drawer, EkStdColor color, int alpha = 255) {
    const EkColor shown = drawer.GetStateColor(int(color));
    // Multiplies the two alphas, with 255 as neutral: 90 with an opaque colour stays 90, and 100
    // with alpha 127 gives 100 * 128 >> 8 = 50.
    return shown.WithAlpha(uint8_t(alpha * (shown.alpha + 1) >> 8));
}

void PaintBox(EkDrawer& drawer, const EkRect& area, bool isOn) {
    if (isOn) drawer.FillRectangle(area, GetColor(drawer, EkStdColor::Shape, 90));
    drawer.Rectangle(area, GetColor(drawer, EkStdColor::Light));
}

constexpr int valueButtonWidth = 64;

} // namespace

double EkStyle::GetTrackerValueAt(const EkControl& tracker, int x) {
    const EkRect button = GetTrackerValueButtonRect(tracker);
    // The track runs from column 1 to `last`: with a width of 102 and no button, x 1 gives 0 and x
    // 100 gives 1. The lower limit of 1 below keeps a very narrow slider from dividing by zero.
    const int last = (button.IsEmpty() ? tracker.GetShownSize().x : button.x1) - 2;
    return double(x - 1) / std::max(last - 1, 1);
}

EkRect EkStyle::GetTrackerValueButtonRect(const EkControl& tracker) {
    const EkPoint size = tracker.GetShownSize();
    const int width = ScaleX(valueButtonWidth);
    // With an unscaled button of 64 the slider must be at least 84 wide, as 1.3 * 64 is 83.2.
    if (!tracker.GetPaintedValues().hasValueButton || size.x < 1.3 * width) return {};
    return {size.x - width, 0, size.x - 1, size.y - 1};
}

EkStyle::ScrollBarSizes EkStyle::GetScrollBarSizes(const EkControl&) { return {0, 20}; }

void EkStyle::PaintCheckBox(EkDrawer& drawer, EkCheckBoxState state, const EkRect& area) {
    drawer.Rectangle(area, GetColor(drawer, EkStdColor::Light));
    constexpr int gap = 3;
    const EkRect mark{area.x1 + gap, area.y1 + gap, area.x2 - gap, area.y2 - gap};
    const int alpha = state == EkCheckBoxState::Grayed ? 100 : 255;
    if (state != EkCheckBoxState::Off) drawer.FillRectangle(mark, GetColor(drawer, EkStdColor::Shape, alpha));
}

void EkStyle::PaintItemBackground(const EkControl&, EkDrawer& drawer, const EkRect& area, bool selected,
                                  bool current) {
    if (selected) drawer.FillRectangle(area, GetColor(drawer, EkStdColor::Shape, 60));
    // A current row that is not selected gets no mark.
    if (selected && current) drawer.Rectangle(area, GetColor(drawer, EkStdColor::Shape, 150));
}

void EkStyle::PaintTreeExpander(const EkControl&, EkDrawer& drawer, const EkRect& area, bool expanded) {
    const EkColor color = GetColor(drawer, EkStdColor::Text);
    const EkPoint center{(area.x1 + area.x2) / 2, (area.y1 + area.y2) / 2};
    drawer.Rectangle(area, color);
    drawer.FillRectangle({area.x1 + 2, center.y, area.x2 - 2, center.y}, color);
    // The upright bar turns the minus into a plus.
    if (!expanded) drawer.FillRectangle({center.x, area.y1 + 2, center.x, area.y2 - 2}, color);
}

void EkStyle::PaintTreeLine(const EkControl&, EkDrawer& drawer, EkPoint from, EkPoint to) {
    drawer.MoveTo(from);
    drawer.LineTo(to, GetColor(drawer, EkStdColor::Text, 100));
}

void EkStyle::PaintTab(const EkControl&, EkDrawer& drawer, const EkRect& area, bool selected) {
    PaintBox(drawer, area, selected);
}

void EkStyle::PaintMenuBarItem(const EkControl&, EkDrawer& drawer, const EkRect& area, bool selected) {
    if (selected) PaintBox(drawer, area, true);
}

void EkStyle::PaintSplitterBar(const EkControl&, EkDrawer& drawer, const EkRect& area, bool, bool pressed) {
    PaintBox(drawer, area, pressed);
}
