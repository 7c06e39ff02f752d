/*
 * Paints controls from the textures in the style data. PaintControl works in the control's own
 * coordinates, draws the window texture first where the type has one, and then hands over to the
 * painter for the control type. Those painters read state and values from the control and leave
 * the choice of image and opacity to the texture. The functions for rows, trees, tabs and
 * splitters get their area from the caller and take the state from the drawer. Rectangles include
 * their last column and row, hence the many steps of one.
 */
#include "graphics/EkDrawer.h"
#include "gui/EkControl.h"
#include "styles/CaptionRow.h"
#include "styles/EkTexturedStyle.h"
#include "styles/StyleData.h"

#include <cmath>
#include <numbers>

namespace {

// From the lower left over the top to the lower right.
double GetDialAngle(const DialTexture& texture, double value) {
    // With the default baseAngle of about 45 degrees, 0 gives -45, 0.5 gives 90 and 1 gives 225
    // degrees. The users of the angle negate both cosine and sine, which turns these into lower
    // left, top and lower right where y grows downwards.
    return (2 * std::numbers::pi - 2 * texture.baseAngle) * value + texture.baseAngle - std::numbers::pi / 2;
}

// Where the pointer of a dial lies from its centre.
EkPoint GetPointerOffset(const DialTexture& texture, EkPoint radius, double value) {
    const double angle = GetDialAngle(texture, value);
    return {int(int(radius.x * -std::cos(angle)) * texture.pointerRatio),
            int(int(radius.y * -std::sin(angle)) * texture.pointerRatio)};
}

// On the edge of the dial, as far as the value goes: it can be read from afar, like a slider.
void DrawArc(const DialTexture& texture, EkDrawer& drawer, EkPoint center, EkPoint size,
             const PaintedValues& values) {
    constexpr double edge = 0.91, step = 0.1; // of the radius; radians
    const double from = GetDialAngle(texture, values.from), to = GetDialAngle(texture, values.to);
    // At least one segment, because the loop divides by count; an empty range then gives two equal
    // points. The full sweep at the default baseAngle is 4.71 radians and takes 48 segments.
    const int count = std::max(int(std::ceil((to - from) / step)), 1);
    const EkColor color = drawer.GetStateColor(int(EkStdColor::Highlight));
    std::vector<EkPointF> points;
    for (const double inset : {0.0, 0.6, 1.2}) { // lines are a pixel wide
        points.clear();
        for (int i = 0; i <= count; ++i) {
            const double angle = from + (to - from) * i / count;
            points.push_back({center.x - (size.x * edge / 2 - inset) * std::cos(angle),
                              center.y - (size.y * edge / 2 - inset) * std::sin(angle)});
        }
        drawer.DrawLineStrip(points, color);
    }
}

// As large as the room allows.
EkPoint FitInto(EkPoint size, EkPoint room) {
    if (size.x <= 0 || size.y <= 0) return size;
    // The tighter direction decides: 40 x 20 in a room of 100 x 40 has the ratios 0.4 and 0.5, so
    // the scale is 2 and the result 80 x 40. Small images grow as well. The room counts as at
    // least 1 to keep the ratios finite.
    const double scale =
        1 / std::max(double(size.x) / std::max(room.x, 1), double(size.y) / std::max(room.y, 1));
    return {int(size.x * scale), int(size.y * scale)};
}

EkColor Fade(EkColor color, float factor) {
    return color.WithAlpha(int(std::clamp(color.alpha * factor, 0.f, 255.f)));
}

} // namespace

void EkTexturedStyle::PaintControl(EkControl& control, EkDrawer& drawer) {
    const EkPoint size = control.GetShownSize();
    const EkRect area = EkRect::FromSize(0, 0, size.x, size.y);
    const uint8_t state = control.GetDrawState();
    const StyleData& data = *look.data;
    // Comes first, since what the switch paints has to lie on top of it.
    if (const WindowTexture* const window = FindWindowTexture(control.GetControlType()))
        PaintWindow(control, drawer, *window, area);
    switch (control.GetControlType()) {
    case EkControlType::Window: {
        const WindowData& window = control.GetWindow();
        if (!control.IsRoot() || !(window.resizableX || window.resizableY)) return;
        const EkColor grip = drawer.GetStateColor(int(EkStdColor::Shape));
        const EkPoint corner[] = {
            {size.x - 7, size.y - 3}, {size.x - 3, size.y - 3}, {size.x - 3, size.y - 7}};
        // Keeps about 70 percent of the alpha: 255 becomes (45900 + 180) >> 8 = 180.
        return drawer.FillPolygon(corner, grip.WithAlpha((grip.alpha * 180 + 180) >> 8));
    }
    case EkControlType::Button:
        return data.button.Paint(drawer, area, state);
    case EkControlType::CaptionButton:
        return data.captionButton.Paint(drawer, area, state);
    case EkControlType::CheckBox:
        return PaintCheck(control, drawer, area);
    case EkControlType::Tracker:
    case EkControlType::ProgressBar:
        return PaintBar(control, drawer, area);
    case EkControlType::Rotator:
    case EkControlType::Knob:
        return PaintDial(control, drawer, area);
    case EkControlType::HorizontalScrollBar:
    case EkControlType::VerticalScrollBar: {
        const bool isHorizontal = control.GetControlType() == EkControlType::HorizontalScrollBar;
        const ScrollBarTexture& bar = isHorizontal ? data.horizontalScrollBar : data.verticalScrollBar;
        const auto [start, end] =
            std::pair(control.GetPaintedValues().thumbStart, control.GetPaintedValues().thumbEnd);
        bar.track.Paint(drawer, area, state);
        return bar.thumb.Paint(
            drawer, isHorizontal ? EkRect{start, 0, end, area.y2} : EkRect{0, start, area.x2, end}, state);
    }
    case EkControlType::TabSet:
        return data.tabSet.background.Paint(drawer, area, state);
    case EkControlType::MenuBar:
        return data.menuBar.background.Paint(drawer, area, state);
    default:
        return;
    }
}

// ---- Windows and captions ----

void EkTexturedStyle::PaintWindow(EkControl& control, EkDrawer& drawer, const WindowTexture& window,
                                  const EkRect& area) {
    const uint8_t state = control.GetDrawState();
    const CaptionTexture* const caption = window.GetCaption(control.GetCaptionType());
    // GetCaption gives null for a type outside its three sizes; the body then fills the whole area
    // and no text is painted.
    if (!caption) return window.body.Paint(drawer, area, state);
    const EkRect strip{area.x1, area.y1, area.x2, area.y1 + caption->imageHeight - 1};
    const auto paintStrip = [&] {
        caption->Select(state).PaintStrip(drawer, strip, caption->SelectAlpha(state));
    };
    // In this branch the two parts share no row, so the body doesn't shine through a translucent
    // strip. In the other the body lies under the strip and must be painted before it.
    if (caption->backgroundStartsBelow) {
        paintStrip();
        window.body.Paint(drawer, {area.x1, strip.y2 + 1, area.x2, area.y2}, state);
    } else {
        window.body.Paint(drawer, area, state);
        paintStrip();
    }
    PaintCaptionText(control, drawer, *caption);
}

void EkTexturedStyle::PaintCaptionText(EkControl& control, EkDrawer& drawer, const CaptionTexture& caption) {
    const CaptionRow* const row = CaptionRow::Find(control);
    if (!row || !row->GetPanel()) return;
    // Beside the buttons, and the whole row.
    const EkPoint at = row->GetPanel()->position + EkPoint{0, caption.textOffset};
    const EkRect room = row->GetPanel()->clientRect.Moved(at), whole = row->GetPanel()->layoutRect.Moved(at);
    const EkColor color = Fade(caption.textColor, GetAlphaFactor(control.GetDrawState()));

    const EkContentDataRef shown = control.GetCaptionContent();
    // A copy, so that the caption's font, colour and alignment are not written into the control's
    // own content.
    EkContentData content = *shown;
    content.font = int(caption.font);
    content.textColor = -1;
    content.ownColor = color;
    content.alignment = EkAlignment::Left; // in the middle of the height, also rich text
    EkRect area = room;
    // Centred in the whole row if that stays clear of the buttons, else in the room beside them.
    // In a row of 300 whose first 240 are the room, a text of 100 starts at 100. One of 200 would
    // reach 250 and so starts at 20 instead. One of 260 gets the room from its left edge and is
    // cut by the clip.
    if (caption.isTextCentered) {
        const auto center = [](EkRect rect, int width) {
            const int space = (rect.GetWidth() - width) / 2;
            return EkRect{rect.x1 + space, rect.y1, rect.x2 - space, rect.y2};
        };
        const int width = content.ComputeSize(drawer).x;
        if (width <= whole.GetWidth()) area = center(whole, width);
        if (!room.Contains(area)) area = width <= room.GetWidth() ? center(room, width) : room;
    }
    // Limits the sides only: the height is that of the whole drawer, so a text moved by textOffset
    // is not cut at the edges of its row.
    const EkClipScope clip(drawer, {room.x1, 0, room.x2, drawer.GetHeight() - 1}); // not over the buttons
    if (content.text && content.image.index() == 0)
        drawer.AlignedTextOut(GetFont(caption.font, &control, 0), area, *content.text,
                              EkDrawer::TextMiddle | EkDrawer::SingleLine, color, caption.textOp);
    else
        content.Draw(drawer, area);
}

// ---- Values ----

void EkTexturedStyle::PaintBar(const EkControl& control, EkDrawer& drawer, EkRect area) {
    const bool isTracker = control.GetControlType() == EkControlType::Tracker;
    const BarTexture& texture = isTracker ? look.data->tracker : look.data->progressBar;
    const PaintedValues values = control.GetPaintedValues();
    const uint8_t state = control.GetDrawState();
    // The value button takes the right end, and the bar must be shortened before its length is
    // computed, or the values would run on beneath the button. With the button at 80, its texture
    // starts at 79 and the bar ends at 78.
    if (isTracker)
        if (const EkRect button = GetTrackerValueButtonRect(control); !button.IsEmpty()) {
            texture.valueButton.Paint(drawer, {button.x1 - 1, area.y1, button.x2, area.y2}, state);
            area.x2 = button.x1 - 2;
        }
    // Counts on an area that starts at 0. With x2 = 100 and a border of 2 the length is 96, so the
    // values 0, 0.5 and 1 give the columns 2, 50 and 98.
    const int length = area.x2 - 2 * texture.borderSize;
    const int first = int(length * values.from) + texture.borderSize,
              last = int(length * values.to) + texture.borderSize;
    // The part is laid out over the full area and only clipped to its columns, so its corners and
    // pattern stand still while the value moves.
    const auto paintColumns = [&](const Texture& part, int from, int to) {
        const EkClipScope clip(drawer, {from, area.y1, to, area.y2});
        // The columns can be empty: without a border and from a value of 0, the left piece of the
        // track would end at -1.
        if (!drawer.GetClipRect().IsEmpty()) part.Paint(drawer, area, state);
    };
    // Without isFilledOverTrack the track is left out under the filled part, which shows when that
    // is translucent. With 2 to 50 filled, the track covers 0 to 1 and 51 to the end.
    if (texture.isFilledOverTrack) {
        texture.track.Paint(drawer, area, state);
    } else {
        paintColumns(texture.track, area.x1, first - 1);
        paintColumns(texture.track, last + 1, area.x2);
    }
    paintColumns(texture.filled, first, last);
}

void EkTexturedStyle::PaintDial(const EkControl& control, EkDrawer& drawer, const EkRect& area) {
    const bool isKnob = control.GetControlType() == EkControlType::Knob;
    const DialTexture& texture = isKnob ? look.data->knob : look.data->rotator;
    const uint8_t state = control.GetDrawState();
    const EkPoint natural = texture.dial.GetNormal().GetBitmapSize();
    // A knob has its dial at the left, a rotator the room for its value below.
    const EkPoint room{isKnob ? ScaleX(natural.x) : area.GetWidth(), area.GetHeight()};
    const EkPoint size = FitInto(natural, room);
    const int below = isKnob ? 0 : texture.value.GetNormal().size.y;
    const EkPoint center{room.x / 2, (area.GetHeight() - below) / 2};
    texture.dial.Paint(drawer, EkRect::FromSize(center.x - size.x / 2, center.y - size.y / 2, size.x, size.y),
                       state);
    // After the dial but before arc and pointer, which would otherwise be covered by it.
    if (isKnob) texture.value.Paint(drawer, area, state);
    DrawArc(texture, drawer, center, size, control.GetPaintedValues());

    EkPoint pointer = texture.pointer.GetNormal().GetBitmapSize();
    // The room for a knob's dial is scaled, so its pointer is scaled too; a rotator's pointer
    // keeps the size of its bitmap.
    if (isKnob) pointer = {ScaleX(pointer.x), ScaleY(pointer.y)};
    const EkPoint at =
        center + GetPointerOffset(texture, {size.x / 2, size.y / 2}, control.GetPaintedValues().to);
    texture.pointer.Paint(
        drawer, EkRect::FromSize(at.x - pointer.x / 2, at.y - pointer.y / 2, pointer.x, pointer.y), state);
}

void EkTexturedStyle::PaintCheck(const EkControl& control, EkDrawer& drawer, const EkRect& area) {
    const PaintedValues values = control.GetPaintedValues();
    const CheckTexture& texture = values.isRadio ? look.data->radioButton : look.data->checkBox;
    const uint8_t state = control.GetDrawState();
    texture.box.Paint(drawer, area, state);
    const EkRect mark{0, 0, GetStdSize(EkStdSize::CheckBoxIconSize), area.y2};
    if (values.ownMark)
        return drawer.DrawBitmap(mark, *values.ownMark, values.ownMark->GetArea(), 0, values.ownMarkAlpha);
    // A check value past the last mark shows the last one instead of reading beyond the array.
    const Texture& shown = texture.marks[std::min(size_t(values.check), texture.marks.size() - 1)];
    shown.Select(state).PaintCentered(drawer, mark, shown.SelectAlpha(state));
}

// ---- Parts of lists, trees, tabs and panes ----

void EkTexturedStyle::PaintCheckBox(EkDrawer& drawer, EkCheckBoxState state, const EkRect& area) {
    const EkBitmap& picture =
        look.data->rowCheckBoxes[std::min(size_t(state), look.data->rowCheckBoxes.size() - 1)];
    // The state is the drawer's, as no control is passed in. The product is capped at 255, the
    // highest opacity.
    const float alpha = GetAlphaFactor(drawer.GetDrawState()) * look.data->rowCheckBoxAlpha;
    drawer.StretchBlt(area, picture, picture.GetArea(), int(std::min(alpha, 255.f)));
}

void EkTexturedStyle::PaintItemBackground(const EkControl& control, EkDrawer& drawer, const EkRect& area,
                                          bool selected, bool current) {
    const RowTexture& texture =
        control.GetControlType() == EkControlType::Menu ? look.data->menuRow : look.data->listRow;
    if (selected) texture.selected.Paint(drawer, area, drawer.GetDrawState());
    if (current) texture.current.Paint(drawer, area, drawer.GetDrawState());
}

void EkTexturedStyle::PaintTreeExpander(const EkControl&, EkDrawer& drawer, const EkRect& area,
                                        bool expanded) {
    const float factor = GetAlphaFactor(drawer.GetDrawState());
    const EkColor line = Fade(look.data->tree.line, factor), fill = Fade(look.data->tree.fill, factor);
    const int inset = look.data->tree.crossInset;
    const EkPoint center{(area.x1 + area.x2) / 2, (area.y1 + area.y2) / 2};
    const int radius = area.GetWidth() / 2 - 2;
    drawer.FillCircle(center, radius, fill);
    drawer.Circle(center, radius, line);
    drawer.MoveTo({area.x1 + inset, center.y});
    drawer.LineTo({area.x2 - inset - 1, center.y}, line);
    // The level stroke alone is a minus; the upright one makes it a plus while the branch is
    // closed.
    if (expanded) return;
    drawer.MoveTo({center.x, area.y1 + inset});
    drawer.LineTo({center.x, area.y2 - inset - 1}, line);
}

void EkTexturedStyle::PaintTreeLine(const EkControl&, EkDrawer& drawer, EkPoint from, EkPoint to) {
    const EkColor line = Fade(look.data->tree.line, GetAlphaFactor(drawer.GetDrawState()));
    drawer.DrawDottedLine(from, to, line, line.WithAlpha((line.alpha + 1) / 2));
}

void EkTexturedStyle::PaintTab(const EkControl&, EkDrawer& drawer, const EkRect& area, bool selected) {
    const ItemTexture& texture = look.data->tabSet;
    (selected ? texture.selectedItem : texture.item).Paint(drawer, area, drawer.GetDrawState());
}

void EkTexturedStyle::PaintMenuBarItem(const EkControl&, EkDrawer& drawer, const EkRect& area,
                                       bool selected) {
    const ItemTexture& texture = look.data->menuBar;
    (selected ? texture.selectedItem : texture.item).Paint(drawer, area, drawer.GetDrawState());
}

void EkTexturedStyle::PaintSplitterBar(const EkControl&, EkDrawer& drawer, const EkRect& area, bool upright,
                                       bool pressed) {
    // Only the bar that is itself held may look pressed, so the bit that comes with the drawer's
    // state is dropped and set again from the argument.
    const int state = drawer.GetDrawState() & ~DrawerStyle::Pressed;
    (upright ? look.data->uprightSplitter : look.data->levelSplitter)
        .Paint(drawer, area, uint8_t(state | (pressed ? DrawerStyle::Pressed : 0)));
}
