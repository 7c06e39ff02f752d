/*
 * Provides colours and backgrounds for items, and the container that stacks its items from top to
 * bottom. Measuring and drawing are separate passes: GetHeight stores a height in each entry, and
 * DrawChildren places the items by it, so GetHeight has to run first with the same width. The
 * other measuring methods leave the entries as they are. Whether content appears inverted is
 * decided by the background and passed down to the children.
 */
#include "richtext/EkSTMLItem.h"

#include "io/EkAttributeList.h"

namespace {

EkColor Inverted(EkColor color) {
    return EkColor::FromRGB(255 - color.red, 255 - color.green, 255 - color.blue, color.alpha);
}

} // namespace

// Keeps hue and saturation and mirrors the brightness: a value of 200 becomes 55, so a light red
// turns into a dark one.
EkColor InvertValue(EkColor color) {
    int hue, saturation, value;
    color.ToHSV(hue, saturation, value);
    color.SetHSV(hue, saturation, 255 - value);
    return color;
}

EkColor EkSTMLDrawContext::GetInk(bool inverted) const {
    const EkColor ink = drawer.GetStateColor(int(EkStdColor::Text));
    return inverted ? Inverted(ink) : ink;
}

void EkSTMLDrawContext::FillGradient(const EkRect& area, EkColor color) {
    // Shifts the brightest channel by 16 towards the middle of the range and scales the others
    // with it, which keeps the hue: 200, 100, 50 gives 184, 92, 46. Black has nothing to scale and
    // would divide by zero, so it gets 16 in each channel.
    const int brightest = std::max({color.red, color.green, color.blue});
    const int other = brightest >= 128 ? brightest - 16 : brightest + 16;
    const auto scaled = [&](int channel) { return brightest ? channel * other / brightest : other; };
    const EkColor middle =
        EkColor::FromRGB(scaled(color.red), scaled(color.green), scaled(color.blue), color.alpha);
    drawer.FillRectangleGradientMirrored(area, color, middle, EkDrawer::Direction::Vertical);
}

void EkSTMLItem::ReadBackground(const EkAttributeList& attributes) {
    invert = TextToInteger(attributes.Get(u"invert")) != 0;
    fillAlpha = uint8_t(TextToInteger(attributes.Get(u"fillalpha"), 16));
    if (const EkString* const color = attributes.Find(u"fill")) fill = EkColor::FromText(*color);
}

bool EkSTMLItem::DrawBackground(EkSTMLDrawContext& context, EkRect area, bool inverted, int border,
                                int borderAlpha) const {
    const EkColor ink = context.GetInk(inverted);
    // Adding 1 lets opaque ink keep `alpha` exactly: 256 * 128 >> 8 is 128. With an ink alpha of
    // 127 it becomes 64.
    const auto withAlpha = [&](int alpha) { return ink.WithAlpha((ink.alpha + 1) * alpha >> 8); };
    // Goes before border and fills, which are then left out. The area is filled with ink and the
    // content flips, so an inverted item inside another looks normal again.
    if (invert) {
        context.FillGradient(area, withAlpha(255));
        return !inverted;
    }
    for (; border > 0 && !area.IsEmpty(); --border) {
        context.drawer.Rectangle(area, withAlpha(borderAlpha));
        // Each turn draws a frame one pixel wide and shrinks the area, so a fill below covers only
        // what is inside the border.
        area = {area.x1 + 1, area.y1 + 1, area.x2 - 1, area.y2 - 1};
    }
    if (fillAlpha > 0) {
        context.FillGradient(area, withAlpha(fillAlpha));
        return inverted;
    }
    if (fill.alpha == 0) return inverted;
    context.FillGradient(area, inverted ? InvertValue(fill) : fill);
    return false;
}

int EkSTMLContainer::GetHeight(const EkSTMLDrawContext& context, int width, int limit) {
    int64_t sum = 0;
    for (Entry& entry : items) {
        // Each item is told what the ones above have left of the limit, and 0 once it is used up.
        // The 64-bit sum can't overflow, even with many items of the greatest height.
        entry.height =
            std::min(longest, entry.item->GetHeight(context, width, int(std::max<int64_t>(limit - sum, 0))));
        sum += entry.height;
    }
    return int(std::min<int64_t>(sum, limit));
}

int EkSTMLContainer::GetExtent(const EkSTMLDrawContext& context, int width, int& used) {
    int64_t sum = 0;
    used = 0;
    for (Entry& entry : items) {
        int itemWidth = 0;
        sum += entry.item->GetExtent(context, width, itemWidth);
        used = std::max(used, itemWidth);
    }
    return int(std::min<int64_t>(sum, longest));
}

int EkSTMLContainer::GetMinimalWidth(const EkSTMLDrawContext& context) {
    int widest = 0;
    for (Entry& entry : items) widest = std::max(widest, entry.item->GetMinimalWidth(context));
    return widest;
}

int EkSTMLContainer::GetMinimalHeight(const EkSTMLDrawContext& context) {
    int64_t sum = 0;
    for (Entry& entry : items) sum += entry.item->GetMinimalHeight(context);
    return int(std::min<int64_t>(sum, longest));
}

void EkSTMLContainer::Draw(EkSTMLDrawContext& context, const EkRect& area, bool inverted) {
    // The background comes first, as it lies below the children and determines their inversion.
    DrawChildren(context, area, DrawBackground(context, area, inverted));
}

void EkSTMLContainer::DrawChildren(EkSTMLDrawContext& context, EkRect area, bool inverted) {
    constexpr int overhang = 100; // of letters, at most
    const int end = context.drawer.GetClipRect().y2 + overhang;
    for (const Entry& entry : items) {
        if (area.y1 > end) break;
        // Both edges belong to the area: from 10, a height of 20 reaches to 29, and the next item
        // starts at 30.
        area.y2 = area.y1 + entry.height - 1;
        entry.item->Draw(context, area, inverted);
        area.y1 += entry.height;
    }
}

bool EkSTMLContainer::CanWrap() const {
    return std::ranges::any_of(items, [](const Entry& entry) { return entry.item->CanWrap(); });
}
