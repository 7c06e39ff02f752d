#include "gui/PlainStyle.h"

#include "graphics/EkDrawer.h"
#include "gui/EkControl.h"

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

int PlainStyle::GetCaptionHeight(const EkControl& control) const {
    constexpr int space = 4;
    return control.GetCaptionType() == EkCaptionType::None ? 0 : EkFont::GetDefault().GetLineHeight() + space;
}

EkColor PlainStyle::GetStateColor(EkStdColor color, const EkControl*, uint8_t state) {
    static constexpr EkColor colors[] = {0xFFE0E0E0, 0xFFB0B0B0, 0xFF4878A8, 0xFF707070, 0xFF202020,
                                         0xFFE05050, 0xFF50C050, 0xFF5080E0, 0xFFE0E0E0};
    return colors[size_t(color)].WithAlpha(GetStateAlpha(state));
}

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
    default:
        return 0;
    }
}

int PlainStyle::AddBorders(const EkControl& control, bool, int length) {
    return length + 2 * GetBorder(control);
}
int PlainStyle::RemoveBorders(const EkControl& control, bool, int length) {
    return length - 2 * GetBorder(control);
}

EkPoint PlainStyle::ComputeControlSize(const EkControl& control, EkPoint content) {
    const int edges = 2 * GetBorder(control);
    return {content.x + edges, content.y + edges + GetCaptionHeight(control)};
}

EkPoint PlainStyle::GetCaptionArea(const EkControl& control) {
    return {0, GetCaptionHeight(control) + 2 * GetBorder(control)};
}

void PlainStyle::ComputeClientRect(const EkControl& control, EkRect& area, EkRect& client) {
    const EkPoint size = control.GetShownSize();
    const int edge = GetBorder(control);
    area = {0, 0, size.x - 1, size.y - 1};
    client = {edge, edge + GetCaptionHeight(control), size.x - 1 - edge, size.y - 1 - edge};
}

bool PlainStyle::HitTestControl(const EkControl& control, EkPoint point) {
    return control.visibleRect.Contains(point);
}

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
        if (state & DrawerStyle::Highlighted) color = lightColor;
        if (state & DrawerStyle::Pressed && control.pressable) color = pressedColor;
        drawer.FillRectangle(area, color, EkColorOp::Copy);
        if (edge > 0)
            drawer.Rectangle(area, state & DrawerStyle::Focused ? lightColor : lineColor, EkColorOp::Copy);
    }
    if (const int height = GetCaptionHeight(control)) {
        const EkRect bar{edge, edge, size.x - 1 - edge, edge + height - 1};
        drawer.FillRectangle(bar, captionColor, EkColorOp::Copy);
        drawer.AlignedTextOut(EkFont::GetDefault(), {bar.x1 + 4, bar.y1, bar.x2 - 4, bar.y2},
                              control.GetCaption(), EkDrawer::TextMiddle | EkDrawer::SingleLine,
                              GetStateColor(EkStdColor::Text, &control, uint8_t(state)));
    }
}
