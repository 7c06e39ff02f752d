/*
 * Measures controls and paints them from rectangles, circles, lines and text in the default font.
 * The measures rest on two numbers per control, the border and the caption height:
 * ComputeControlSize adds them to the content and ComputeClientRect takes them off again, so both
 * must change together. PaintControl works from back to front: background and frame, then the
 * value by way of PaintValue and PaintMark, then the caption bar. What is painted is read from the
 * control on each call.
 */
#include "gui/PlainStyle.h"

#include "graphics/EkDrawer.h"
#include "gui/EkControl.h"

#include <cmath>
#include <numbers>

// PaintControl draws a frame only where this is above 0, so the types listed here get neither a
// frame nor room for one.
int PlainStyle::GetBorder(const EkControl& control) const {
    switch (control.GetControlType()) {
    case EkControlType::Empty:
    case EkControlType::NoBackground:
    case EkControlType::Static:
    case EkControlType::CheckBox:
        return 0;
    default:
        return border;
    }
}

// Zero means that there is no caption bar, and PaintControl relies on it. A line height of 14
// gives a bar of 18 pixels.
int PlainStyle::GetCaptionHeight(const EkControl& control) const {
    constexpr int space = 4;
    return control.GetCaptionType() == EkCaptionType::None ? 0 : EkFont::GetDefault().GetLineHeight() + space;
}

// The table is indexed by EkStdColor, so its order must follow the enumeration, and a new colour
// needs an entry here.
EkColor PlainStyle::GetStateColor(EkStdColor color, const EkControl* control, uint8_t state) {
    static constexpr EkColor colors[] = {0xFFE0E0E0, 0xFFB0B0B0, 0xFF4878A8, 0xFF707070, 0xFF202020,
                                         0xFFE05050, 0xFF50C050, 0xFF5080E0, 0xFFE0E0E0};
    const EkColor plain = colors[size_t(color)];
    // The two flags cancel each other out: colours are inverted when exactly one of them is set.
    // Without a control nothing is inverted.
    const bool isInverted = control && control->inverseBackground != control->invertedColours;
    // Colours after Dark keep their hue on any background. The first entry, E0 in each channel,
    // becomes 1F when inverted.
    const EkColor shown = isInverted && color <= EkStdColor::Dark
                              ? EkColor::FromRGB(255 - plain.red, 255 - plain.green, 255 - plain.blue, 255)
                              : plain;
    return shown.WithAlpha(GetStateAlpha(state));
}

// The value for disabled controls, 110, also stands in GetStdSize as AlphaDisabled; change both
// together.
uint8_t PlainStyle::GetStateAlpha(uint8_t state) { return state & DrawerStyle::Enabled ? 255 : 110; }

int PlainStyle::GetStdSize(EkStdSize size) {
    switch (size) {
    case EkStdSize::DefaultLayoutSpace:
    case EkStdSize::ContentSpaceX:
    case EkStdSize::ContentSpaceY:
        return 4;
    case EkStdSize::ContentBorderX:
    case EkStdSize::ContentBorderY:
        return 2;
    case EkStdSize::ListBoxItemHeight:
    case EkStdSize::TreeItemHeight:
        return 18;
    case EkStdSize::ListBoxItemCheckBoxSize:
    case EkStdSize::TreeItemCheckBoxSize:
    case EkStdSize::CheckBoxIconSize:
        return 12;
    case EkStdSize::AlphaEnabled:
        return 255;
    case EkStdSize::AlphaDisabled:
        return 110;
    case EkStdSize::MaxIconSizeX:
    case EkStdSize::MaxIconSizeY:
        return 16;
    case EkStdSize::HorizontalSplitterSize:
    case EkStdSize::VerticalSplitterSize:
        return 6;
    case EkStdSize::WindowBorderSizeX:
    case EkStdSize::WindowBorderSizeY:
        return border;
    // A size that isn't listed takes no room.
    default:
        return 0;
    }
}

// The border is equally wide on all sides, so the direction doesn't matter. The caption isn't
// included: with a border of 1, a length of 100 becomes 102.
int PlainStyle::AddBorders(const EkControl& control, bool, int length) {
    return length + 2 * GetBorder(control);
}
// Undoes AddBorders. The result is negative when the length is less than both borders.
int PlainStyle::RemoveBorders(const EkControl& control, bool, int length) {
    return length - 2 * GetBorder(control);
}

// With a border of 1 and a caption of 18, content of 100 by 50 needs a control of 102 by 70.
EkPoint PlainStyle::ComputeControlSize(const EkControl& control, EkPoint content) {
    const int edges = 2 * GetBorder(control);
    return {content.x + edges, content.y + edges + GetCaptionHeight(control)};
}

EkPoint PlainStyle::GetMinimalControlSize(const EkControl& control) {
    switch (control.GetControlType()) {
    case EkControlType::Tracker:
    case EkControlType::Knob: // and a dial
        return {130, 0};
    default:
        return {};
    }
}

EkPoint PlainStyle::GetDefaultControlSize(const EkControl& control) {
    switch (control.GetControlType()) {
    case EkControlType::Tracker:
        return {140, 20};
    case EkControlType::Rotator:
        return {40, 40};
    case EkControlType::Knob:
        return {120, 36};
    case EkControlType::HorizontalScrollBar:
    case EkControlType::VerticalScrollBar:
        return {12, 12};
    case EkControlType::Edit:
    case EkControlType::Switcher:
    case EkControlType::ProgressBar:
        return {80, 20};
    case EkControlType::TabSet:
    case EkControlType::MenuBar:
        return {0, 22};
    default:
        return {};
    }
}

// Counts the upper and the lower border, so this is the height of a control whose content has
// none.
EkPoint PlainStyle::GetCaptionArea(const EkControl& control) {
    return {0, GetCaptionHeight(control) + 2 * GetBorder(control)};
}

// Right and lower ends are inclusive, hence the -1. A control of 100 by 60 with a border of 1 and
// no caption has the area 0, 0 to 99, 59 and the client 1, 1 to 98, 58.
void PlainStyle::ComputeClientRect(const EkControl& control, EkRect& area, EkRect& client) {
    const EkPoint size = control.GetShownSize();
    const int edge = GetBorder(control);
    area = {0, 0, size.x - 1, size.y - 1};
    client = {edge, edge + GetCaptionHeight(control), size.x - 1 - edge, size.y - 1 - edge};
    // The dial fills a square at the left end, as wide as the control is high. With a height of 36
    // both rectangles start at x = 36, and PaintValue centres the dial at 18.
    if (control.GetControlType() == EkControlType::Knob) area.x1 = client.x1 = size.y;
    if (control.GetControlType() != EkControlType::Tracker) return;
    // A slider with a value button leaves just the button for content. PaintValue ends the bar at
    // the same rectangle, so both must go on asking the same function.
    if (const EkRect button = GetTrackerValueButtonRect(control); !button.IsEmpty()) area = client = button;
}

bool PlainStyle::HitTestControl(const EkControl& control, EkPoint point) {
    return control.visibleRect.Contains(point);
}

// The border above the bar counts as caption too, so a window can be gripped at its topmost row.
// `point` is relative to the control.
bool PlainStyle::HitTestCaption(const EkControl& control, EkPoint point) {
    return point.y < GetCaptionHeight(control) + GetBorder(control);
}

void PlainStyle::PaintControl(EkControl& control, EkDrawer& drawer) {
    constexpr EkColor windowColor = 0xFF303030, panelColor = 0xFF3A3A3A, fieldColor = 0xFF484848,
                      captionColor = 0xFF555555, lineColor = 0xFF606060, pressedColor = 0xFF5A6A7A,
                      lightColor = 0xFF525C66;
    const EkControlType type = control.GetControlType();
    const EkPoint size = control.GetShownSize();
    const EkRect area{0, 0, size.x - 1, size.y - 1};
    const int edge = GetBorder(control), state = control.GetDrawState();
    if (type != EkControlType::NoBackground && type != EkControlType::Static &&
        type != EkControlType::CheckBox) {
        EkColor color = type == EkControlType::Window                                    ? windowColor
                        : type == EkControlType::Panel || type == EkControlType::Control ? panelColor
                                                                                         : fieldColor;
        // Later tests win: pressed goes before highlighted, and that before the colour of the
        // type.
        if (state & DrawerStyle::Highlighted) color = lightColor;
        // Other controls can be in the pressed state as well, but don't show it.
        if (state & DrawerStyle::Pressed && (control.pressable || type == EkControlType::Button))
            color = pressedColor;
        drawer.FillRectangle(area, color, EkColorOp::Copy);
        if (edge > 0)
            drawer.Rectangle(area, state & DrawerStyle::Focused ? lightColor : lineColor, EkColorOp::Copy);
    }
    // After the background, which would cover it, and before the caption bar, which may cover it.
    PaintValue(control, drawer, area);
    if (const int height = GetCaptionHeight(control)) {
        // Lies inside the frame. With a border of 1 and a height of 18 it takes the rows 1 to 18,
        // and the client begins at row 19, as in ComputeClientRect.
        const EkRect bar{edge, edge, size.x - 1 - edge, edge + height - 1};
        drawer.FillRectangle(bar, captionColor, EkColorOp::Copy);
        drawer.AlignedTextOut(EkFont::GetDefault(), {bar.x1 + 4, bar.y1, bar.x2 - 4, bar.y2},
                              control.GetCaption(), EkDrawer::TextMiddle | EkDrawer::SingleLine,
                              GetStateColor(EkStdColor::Text, &control, uint8_t(state)));
    }
}

void PlainStyle::PaintMark(const EkControl& control, EkDrawer& drawer, const EkRect& area) {
    const PaintedValues values = control.GetPaintedValues();
    const int side = GetStdSize(EkStdSize::CheckBoxIconSize);
    // A mark of the control's own goes before both check box and radio button, and takes the full
    // height instead of being centred.
    if (values.ownMark)
        return drawer.DrawBitmap({0, 0, side, area.y2}, *values.ownMark, values.ownMark->GetArea(), 0,
                                 values.ownMarkAlpha);
    // Centred in the height: in a control 20 pixels high the box begins at row 4.
    const EkRect box = EkRect::FromSize(0, (area.GetHeight() - side) / 2, side, side);
    if (!values.isRadio) return PaintCheckBox(drawer, values.check, box);
    const EkPoint center{side / 2, area.GetHeight() / 2};
    drawer.Circle(center, side / 2, GetStateColor(EkStdColor::Text, &control, drawer.GetDrawState()));
    // A dot half as wide as the ring, for each state but Off.
    if (values.check != EkCheckBoxState::Off)
        drawer.FillCircle(center, side / 4, GetStateColor(EkStdColor::Text, &control, drawer.GetDrawState()));
}

void PlainStyle::PaintValue(const EkControl& control, EkDrawer& drawer, const EkRect& area) {
    const PaintedValues values = control.GetPaintedValues();
    const EkColor bar = GetStateColor(EkStdColor::Highlight, &control, drawer.GetDrawState());
    EkRect track = area;
    switch (control.GetControlType()) {
    case EkControlType::CheckBox:
        return PaintMark(control, drawer, area);
    case EkControlType::Tracker:
        if (const EkRect button = GetTrackerValueButtonRect(control); !button.IsEmpty()) {
            // The bar ends just left of the button; from here on a slider is painted like a
            // progress bar.
            track.x2 = button.x1 - 1;
            drawer.Rectangle(button, bar);
        }
        [[fallthrough]];
    case EkControlType::ProgressBar: {
        // Leaves a pixel free at both ends for the frame. In a track 100 pixels wide the room is
        // 97, so 0 to 1 spans the columns 1 to 98, and 0 to 0.5 the columns 1 to 49.
        const int room = track.GetWidth() - 3;
        return drawer.FillRectangle({1 + int(room * values.from), 1, 1 + int(room * values.to), area.y2 - 1},
                                    bar);
    }
    case EkControlType::Rotator:
    case EkControlType::Knob: {
        // Keeps clear of the edge by two more pixels: a height of 36 gives a radius of 15, if the
        // control is at least as wide.
        const int radius = (std::min(area.GetHeight(), area.GetWidth()) - 1) / 2 - 2;
        const EkPoint center{control.GetControlType() == EkControlType::Knob ? area.GetHeight() / 2
                                                                             : area.GetWidth() / 2,
                             area.GetHeight() / 2};
        // From the lower left over the top to the lower right.
        const double angle = std::numbers::pi * (1.5 * values.to - 0.25);
        drawer.Circle(center, radius, bar);
        drawer.SetLineStart({double(center.x), double(center.y)});
        // Both terms are subtracted because y grows downwards. At 0 the angle is -45 degrees,
        // which points to the lower left; at 0.5 it is 90, straight up; at 1 it is 225, the lower
        // right.
        return drawer.DrawLine({center.x - radius * std::cos(angle), center.y - radius * std::sin(angle)},
                               GetStateColor(EkStdColor::Text, &control, drawer.GetDrawState()));
    }
    case EkControlType::HorizontalScrollBar:
        // The thumb's ends come from the control in pixels and are used as they are; across the
        // bar two pixels stay free on each side.
        return drawer.FillRectangle({values.thumbStart, 2, values.thumbEnd, area.y2 - 2}, bar);
    case EkControlType::VerticalScrollBar:
        return drawer.FillRectangle({2, values.thumbStart, area.x2 - 2, values.thumbEnd}, bar);
    default:
        return;
    }
}
