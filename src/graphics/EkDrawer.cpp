/*
 * Builds the composite drawing calls from simpler ones: line strips, fitted bitmaps, aligned text
 * and gradients. Most compute a geometry or a colour and pass the caller's coordinates on to the
 * drawer's own BitBlt, StretchBlt, DrawLine or FillRectangle. Text goes straight to the target
 * bitmap instead, so AlignedTextOut has to apply Placed and the operator for views itself.
 */
#include "graphics/EkDrawer.h"

#include "graphics/EkTextLayout.h"

#include <algorithm>

EkBitmap& EkDrawer::GetNothing() {
    // One shared object, created at the first call. Callers receive it by reference, so whatever
    // one does to it the others see.
    static EkBitmap nothing;
    return nothing;
}

// Without a style the number is ignored.
EkFont& EkDrawer::GetFont(int font) const { return style ? style->GetFont(font) : EkFont::GetDefault(); }

std::vector<EkPoint> EkDrawer::Moved(std::span<const EkPoint> points) const {
    std::vector<EkPoint> moved(points.begin(), points.end());
    for (EkPoint& point : moved) point = Placed(point);
    return moved;
}

void EkDrawer::DrawLineStrip(std::span<const EkPointF> points, EkColor color, EkColorOp op) {
    // Also guards points[0] against an empty list.
    if (points.size() < 2) return;
    SetLineStart(points[0]);
    for (const EkPointF point : points.subspan(1)) DrawLine(point, color, op);
}

// All lengths here are one less than the number of pixels.
void EkDrawer::DrawBitmap(const EkRect& area, const EkBitmap& bitmap, const EkRect& part, int layout,
                          int opacity, EkColorOp op) {
    // The part comes from style files.
    const int64_t partWidth = int64_t(part.x2) - part.x1, partHeight = int64_t(part.y2) - part.y1;
    const int64_t areaWidth = area.x2 - area.x1, areaHeight = area.y2 - area.y1;
    // A part or area only one pixel wide or high has length 0 and draws nothing. This also keeps
    // the divisions below from dividing by zero.
    if (partWidth <= 0 || partHeight <= 0 || areaWidth <= 0 || areaHeight <= 0) return;
    int64_t width = partWidth, height = partHeight;
    if (partWidth > areaWidth || partHeight > areaHeight) {
        // Shrinks to fit with the proportions kept, but never enlarges. Cross-multiplying compares
        // the ratios without fractions: a part of 200 x 100 in an area of 100 x 80 is limited by
        // width and becomes 100 x 50.
        const bool heightLimits = areaHeight * partWidth < areaWidth * partHeight;
        width = heightLimits ? areaHeight * partWidth / partHeight : areaWidth;
        height = heightLimits ? areaHeight : areaWidth * partHeight / partWidth;
    }
    // The fill flags override the fitted size one side at a time, so proportions may be lost.
    if (layout & FillWidth) width = areaWidth;
    if (layout & FillHeight) height = areaHeight;
    // The start flag wins over the end flag, and with neither the picture is centred. The size
    // never exceeds the room, so the offset is not negative.
    const auto place = [&](int first, int64_t room, int64_t size, int atStart, int atEnd) {
        return first + int(layout & atStart ? 0 : layout & atEnd ? room - size : (room - size) / 2);
    };
    const int x = place(area.x1, areaWidth, width, Left | FillWidth, Right);
    const int y = place(area.y1, areaHeight, height, Top | FillHeight, Bottom);
    const EkRect drawn = {x, y, x + int(width), y + int(height)};
    if (width == partWidth && height == partHeight)
        BitBlt(drawn, bitmap, part.GetPosition(), opacity, op);
    else
        StretchBlt(drawn, bitmap, part, opacity, op);
}

void EkDrawer::AlignedTextOut(const EkFont& font, const EkRect& area, std::u16string_view text, int layout,
                              EkColor color, EkColorOp op) {
    if (color.alpha == 0) return;
    if (isView) op = EkColorOp::Alphablend;
    const EkRect target = Placed(area);
    const EkTextLayout lines(font, text, area.GetWidth(), layout);
    // The shadow fades with the text: alpha 127 halves textShadow. It is drawn first in the
    // inverted colour, so that the text covers it, and is left out for line heights of 10 or less.
    const int shadow = (color.alpha + 1) * textShadow >> 8;
    if (shadow > 0 && font.GetLineHeight() > 10)
        lines.Draw(*this->target, target.Moved(1, 1),
                   EkColor::FromRGB(255 - color.red, 255 - color.green, 255 - color.blue, shadow), op);
    lines.Draw(*this->target, target, color, op);
}

void EkDrawer::FillRectangleGradient(const EkRect& area, EkColor first, EkColor last, Direction direction,
                                     EkColorOp op) {
    if (area.IsEmpty()) return;
    const bool isHorizontal = direction == Direction::Horizontal;
    // Only visible lines are drawn, but weights are measured from the start of the whole area, so
    // a clipped repaint gets the same colours.
    const EkRect visible = area.Intersection(GetClipRect());
    const int start = isHorizontal ? area.x1 : area.y1;
    // At least 1, because an area one pixel long would divide by zero.
    const int64_t length = std::max(1, (isHorizontal ? area.x2 : area.y2) - start);
    for (int i = isHorizontal ? visible.x1 : visible.y1; i <= (isHorizontal ? visible.x2 : visible.y2); ++i) {
        const int weight = int(255 * int64_t(i - start) / length);
        const auto mixed = [&](int from, int to) { return ((255 - weight) * from + weight * to) >> 8; };
        const EkColor color = EkColor::FromRGB(mixed(first.red, last.red), mixed(first.green, last.green),
                                               mixed(first.blue, last.blue), mixed(first.alpha, last.alpha));
        FillRectangle(isHorizontal ? EkRect{i, area.y1, i, area.y2} : EkRect{area.x1, i, area.x2, i}, color,
                      op);
    }
}

void EkDrawer::FillRectangleGradientMirrored(const EkRect& area, EkColor first, EkColor last,
                                             Direction direction, EkColorOp op) {
    EkRect half = area, otherHalf = area;
    if (direction == Direction::Vertical)
        otherHalf.y1 = (half.y2 = (area.y1 + area.y2) / 2) + 1;
    else
        otherHalf.x1 = (half.x2 = (area.x1 + area.x2) / 2) + 1;
    FillRectangleGradient(half, first, last, direction, op);
    FillRectangleGradient(otherHalf, last, first, direction, op);
}
