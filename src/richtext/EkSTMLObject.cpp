/*
 * Turns attributes from markup into sizes and colours, and measures and draws the parts of a
 * document that are no text: lines, filled boxes, value bars and bitmaps. Each ReadAttributes
 * override first lets EkSTMLObject take size and alignment, then reads its own attributes.
 * GetObjectSize gives the smallest size, from which both the layout and Draw start, so that they
 * agree. Draw fits that size into its area, aligns and clips it, and hands the result to
 * DrawObject.
 */
#include "richtext/EkSTMLObject.h"

#include "io/EkAttributeList.h"
#include "richtext/EkSTML.h"

namespace {

constexpr int largestNumber = 10000, wholePercent = 100;

int ReadSize(std::u16string_view text, int largest) {
    return int(std::clamp<int64_t>(TextToInteger(text), 0, largest));
}

void ReadColor(const EkAttributeList& attributes, std::u16string_view name, EkColor& color) {
    if (const EkString* const text = attributes.Find(name)) color = EkColor::FromText(*text);
}

void ReadReal(const EkAttributeList& attributes, std::u16string_view name, double& value) {
    if (const EkString* const text = attributes.Find(name)) value = TextToReal(*text);
}

// Without the attribute the layout keeps its value; an unknown name gives the first entry of the
// enumeration.
template <class Layout>
void ReadLayout(const EkAttributeList& attributes, std::u16string_view name, Layout& layout) {
    if (const EkString* const text = attributes.Find(name))
        layout = Layout(std::max(NamesOf(Layout()).Find(*text), 0));
}

// What is needed wins over everything else. With 20 needed in a room of 200, 50% gives 100, 300
// pixels are cut to 200 and 10 pixels grow to 20; with 250 needed all three give 250. The product
// is made in 64 bits, as a large room times 100 could overflow an int.
int GetLength(const EkSTMLSize& size, int asked, int needed, int room) {
    if (!size.IsGiven()) return needed;
    if (size.kind == EkSTMLSize::Percent) return std::max(needed, int(int64_t(room) * size.value / 100));
    return std::max(needed, std::min(room, asked));
}

} // namespace

// The first character decides: a digit starts a number, and anything else is looked up as the name
// of a standard size, with the first one for unknown names. A percent sign behind the digit makes
// it a percentage, capped at 100. Empty text leaves the size not given, and so does "0".
EkSTMLSize::EkSTMLSize(std::u16string_view text) {
    if (text.empty()) return;
    if (text[0] < u'0' || text[0] > u'9') {
        kind = Standard;
        value = std::max(NamesOf(EkStdSize()).Find(text), 0);
    } else {
        kind = text.find(u'%') != text.npos ? Percent : Pixels;
        value = ReadSize(text, kind == Percent ? wholePercent : largestNumber);
    }
}

int EkSTMLSize::GetWidth(const EkDrawer& drawer, int needed, int room) const {
    return GetLength(*this, GetWidth(drawer), needed, room);
}

int EkSTMLSize::GetHeight(const EkDrawer& drawer, int needed, int room) const {
    return GetLength(*this, GetHeight(drawer), needed, room);
}

void ReadNumber(const EkAttributeList& attributes, std::u16string_view name, int& value) {
    if (const EkString* const text = attributes.Find(name)) value = ReadSize(*text, largestNumber);
}

void EkSTMLObject::ReadAttributes(const EkAttributeList& attributes) {
    if (const EkString* const text = attributes.Find(u"width")) width = EkSTMLSize(*text);
    if (const EkString* const text = attributes.Find(u"height")) height = EkSTMLSize(*text);
    ReadLayout(attributes, u"align", horizontal);
    ReadLayout(attributes, u"valign", vertical);
}

// A percentage cannot count here, as it is a share of the height that is still being worked out;
// Draw applies it once the area is known.
int EkSTMLObject::GetHeight(const EkSTMLDrawContext& context, int, int) {
    const int needed = GetObjectSize(context).y;
    return height.kind == EkSTMLSize::Percent ? needed : std::max(needed, height.GetHeight(context.drawer));
}

int EkSTMLObject::GetExtent(const EkSTMLDrawContext& context, int, int& used) {
    const EkPoint size = GetObjectSize(context);
    used = size.x;
    return size.y;
}

void EkSTMLObject::Draw(EkSTMLDrawContext& context, const EkRect& area, bool inverted) {
    const EkPoint needed = GetObjectSize(context);
    const int w = width.GetWidth(context.drawer, needed.x, area.GetWidth());
    const int h = height.GetHeight(context.drawer, needed.y, area.GetHeight());
    int x = area.x1, y = area.y1;
    // Corners are inclusive, hence the + 1 below: a width of 20 in an area from 0 to 99 starts at
    // 80 on the right. An object that fills the area or is wider starts at its left edge.
    if (w < area.GetWidth()) {
        if (horizontal == EkHorizontalObjectLayout::Center) x = (area.x1 + area.x2 - w) / 2;
        if (horizontal == EkHorizontalObjectLayout::Right) x = area.x2 - w + 1;
    }
    if (h < area.GetHeight()) {
        if (vertical == EkVerticalObjectLayout::Center) y = (area.y1 + area.y2 - h) / 2;
        if (vertical == EkVerticalObjectLayout::Bottom) y = area.y2 - h + 1;
    }
    DrawObject(context, EkRect::FromSize(x, y, w, h).Intersection(area), inverted);
}

void EkSTMLLine::ReadAttributes(const EkAttributeList& attributes) {
    EkSTMLObject::ReadAttributes(attributes);
    ReadNumber(attributes, u"size", size);
    if (const EkString* const name = attributes.Find(u"color")) color = int(ParseEnum<EkStdColor>(*name));
    ReadNumber(attributes, u"alpha", alpha);
    // Keeps the low eight bits, as DrawObject multiplies by it and shifts by 8: 255 stays, 256
    // becomes 0.
    alpha &= 255;
    ReadNumber(attributes, u"hspace", horizontalSpace);
    ReadNumber(attributes, u"vspace", verticalSpace);
}

void EkSTMLLine::DrawObject(EkSTMLDrawContext& context, const EkRect& area, bool inverted) {
    EkColor shown = context.GetColor(color);
    // Scales one alpha by the other; the + 1 lets a full 255 leave the other unchanged, as 256 *
    // 200 >> 8 is 200.
    shown = shown.WithAlpha((shown.alpha + 1) * alpha >> 8);
    if (inverted) shown = EkColor::FromRGB(255 - shown.red, 255 - shown.green, 255 - shown.blue, shown.alpha);
    const int top = (area.y1 + area.y2 - size) / 2;
    context.drawer.FillRectangle({area.x1 + horizontalSpace, top, area.x2 - horizontalSpace, top + size - 1},
                                 shown);
}

void EkSTMLRectangle::ReadAttributes(const EkAttributeList& attributes) {
    EkSTMLObject::ReadAttributes(attributes);
    ReadColor(attributes, u"color", color);
    ReadColor(attributes, u"bordercolor", borderColor);
}

// The filling stays inside the border of one pixel, so a translucent filling does not tint it. A
// border with alpha 0 leaves the whole area to the filling.
void EkSTMLRectangle::DrawObject(EkSTMLDrawContext& context, const EkRect& area, bool) {
    EkRect inside = area;
    if (borderColor.alpha > 0) {
        context.drawer.Rectangle(area, borderColor);
        inside = {area.x1 + 1, area.y1 + 1, area.x2 - 1, area.y2 - 1};
    }
    context.drawer.FillRectangle(inside, color);
}

void EkSTMLIndicator::ReadAttributes(const EkAttributeList& attributes) {
    EkSTMLObject::ReadAttributes(attributes);
    ReadColor(attributes, u"color", color);
    ReadColor(attributes, u"bordercolor", borderColor);
    ReadReal(attributes, u"value", value);
    ReadReal(attributes, u"min", minimum);
    ReadReal(attributes, u"max", maximum);
    ReadReal(attributes, u"middle", middle);
}

void EkSTMLIndicator::DrawObject(EkSTMLDrawContext& context, const EkRect& area, bool) {
    // Maps a value to a column: with limits 0 and 200, 150 lies at three quarters, which is column
    // 85 in an area from 10 to 110. Values beyond the limits stay at the ends.
    const auto place = [&](double at) {
        // Written so that limits which are equal or the wrong way round show the start.
        const double part = maximum > minimum ? std::clamp((at - minimum) / (maximum - minimum), 0., 1.) : 0;
        return area.x1 + int((area.x2 - area.x1) * part);
    };
    const int from = place(middle), to = place(value);
    if (color.alpha > 0)
        context.FillGradient({std::min(from, to), area.y1 + 1, std::max(from, to), area.y2 - 1}, color);
    // The mark at the middle has the colour of the border and is left out along with it.
    if (borderColor.alpha == 0) return;
    context.drawer.Rectangle({area.x1 + 1, area.y1 + 1, area.x2 - 1, area.y2 - 1}, borderColor);
    context.drawer.FillRectangle({from - 1, area.y1 + 2, from + 1, area.y2 - 2}, borderColor);
}

// A later source replaces an earlier one: bitmap wins over icon, icon over number, and number over
// id.
void EkSTMLImage::ReadAttributes(const EkAttributeList& attributes) {
    EkSTMLObject::ReadAttributes(attributes);
    if (const EkString* const id = attributes.Find(u"id")) source = Number{id->ToFourCC()};
    if (const EkString* const number = attributes.Find(u"number"))
        source = Number{uint32_t(TextToInteger(*number))};
    if (const EkString* const name = attributes.Find(u"icon")) source = ParseEnum<EkStdIcon>(*name);
    if (const EkString* const name = attributes.Find(u"bitmap")) source = ParseEnum<EkStdBitmap>(*name);
}

const EkBitmap* EkSTMLImage::FindBitmap(const EkSTMLDrawContext& context) const {
    if (const auto* const number = std::get_if<Number>(&source))
        return context.document.FindImage(number->value, context.drawer);
    if (const auto* const icon = std::get_if<EkStdIcon>(&source)) return context.drawer.GetIcon(int(*icon));
    if (const auto* const bitmap = std::get_if<EkStdBitmap>(&source))
        return context.drawer.GetBitmap(int(*bitmap));
    return nullptr;
}

EkPoint EkSTMLImage::GetObjectSize(const EkSTMLDrawContext& context) const {
    const EkBitmap* const bitmap = FindBitmap(context);
    return bitmap ? EkPoint{bitmap->GetWidth(), bitmap->GetHeight()} : EkPoint{};
}

// The whole bitmap is stretched to the area, so width and height attributes may change its
// proportions, and an area that Draw has clipped squeezes it.
void EkSTMLImage::DrawObject(EkSTMLDrawContext& context, const EkRect& area, bool) {
    if (const EkBitmap* const bitmap = FindBitmap(context))
        context.drawer.StretchBlt(area, *bitmap, bitmap->GetArea(), context.drawer.GetStateAlpha());
}
