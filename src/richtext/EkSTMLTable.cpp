/*
 * Lays out table cells side by side in a row and draws them. Fixed cells get their width first,
 * then the others divide what is left by percent, and only then can the heights be measured. The
 * results stay in the cells as computedWidth, percent and contentHeight, and Draw uses them
 * without working them out again. GetHeight with the final width therefore has to be the last
 * measuring call before Draw, as GetExtent may overwrite computedWidth for another width.
 */
#include "richtext/EkSTMLTable.h"

#include "io/EkAttributeList.h"

namespace {

// The number is hexadecimal and only its low byte counts: "80" gives 128 and "100" gives 0.
void ReadAlpha(const EkAttributeList& attributes, std::u16string_view name, int& alpha) {
    if (const EkString* const text = attributes.Find(name)) alpha = uint8_t(TextToInteger(*text, 16));
}

// Sums are made in 64 bits and cut here, so that adding a few results stays within an int.
int Limited(int64_t length) { return int(std::clamp<int64_t>(length, 0, EkSTMLItem::longest)); }

// The whole of which so many percent are needed.
int64_t GetWhole(int64_t part, int percent) { return (part * 100 + percent - 1) / percent; }

} // namespace

void EkSTMLTableCell::ReadAttributes(const EkAttributeList& attributes) {
    if (const EkString* const text = attributes.Find(u"width")) width = EkSTMLSize(*text);
    if (const EkString* const text = attributes.Find(u"valign"))
        vertical = EkVerticalObjectLayout(std::max(NamesOf(vertical).Find(*text), 0));
    ReadNumber(attributes, u"padding", padding);
    int automatic = 0;
    ReadNumber(attributes, u"autosize", automatic);
    autosize = automatic != 0;
    ReadNumber(attributes, u"border", border);
    ReadAlpha(attributes, u"borderalpha", borderAlpha);
    ReadBackground(attributes);
}

int EkSTMLTableCell::GetHeight(const EkSTMLDrawContext& context, int width, int limit) {
    const int margins = 2 * GetMargin();
    // Kept without the margins, because Draw places the content by it.
    contentHeight = EkSTMLContainer::GetHeight(context, width - margins, std::max(limit - margins, 0));
    return Limited(int64_t(contentHeight) + margins);
}

int EkSTMLTableCell::GetExtent(const EkSTMLDrawContext& context, int width, int& used) {
    const int margins = 2 * GetMargin();
    const int64_t height = EkSTMLContainer::GetExtent(context, width - margins, used);
    used = Limited(int64_t(used) + margins);
    return Limited(height + margins);
}

int EkSTMLTableCell::GetMinimalWidth(const EkSTMLDrawContext& context) {
    int64_t needed = EkSTMLContainer::GetMinimalWidth(context);
    // A percentage sets no minimum, as the width it is a share of is unknown here. Margins come on
    // top of a given width: 100 with a margin of 5 makes 110.
    if (width.kind != EkSTMLSize::Percent) needed = std::max<int64_t>(needed, width.GetWidth(context.drawer));
    return Limited(needed + 2 * GetMargin());
}

int EkSTMLTableCell::GetMinimalHeight(const EkSTMLDrawContext& context) {
    return Limited(int64_t(EkSTMLContainer::GetMinimalHeight(context)) + 2 * GetMargin());
}

void EkSTMLTableCell::Draw(EkSTMLDrawContext& context, const EkRect& area, bool inverted) {
    inverted = DrawBackground(context, area, inverted, border, borderAlpha);
    const int margin = GetMargin();
    EkRect inside = {area.x1 + margin, area.y1 + margin, area.x2 - margin, area.y2 - margin};
    // One less, as corners are inclusive: a content height of 20 centred in an area from 0 to 99
    // starts at 49 - 9 = 40 and ends at 59. The maximum below keeps content that is too high from
    // starting above the margin.
    const int height = contentHeight - 1;
    if (vertical == EkVerticalObjectLayout::Center)
        inside.y1 = std::max(inside.y1, (area.y1 + area.y2) / 2 - height / 2);
    if (vertical == EkVerticalObjectLayout::Bottom) inside.y1 = std::max(inside.y1, inside.y2 - height);
    DrawChildren(context, inside, inverted);
}

void EkSTMLTableRow::ReadAttributes(const EkAttributeList& attributes) {
    if (const EkString* const text = attributes.Find(u"height")) height = EkSTMLSize(*text);
    ReadNumber(attributes, u"padding", padding);
    ReadNumber(attributes, u"cellspaces", space);
    ReadNumber(attributes, u"border", border);
    ReadAlpha(attributes, u"borderalpha", borderAlpha);
}

// Also sets the percent of the sharing cells through DistributeFreePercent, so it has to run
// before any percent is read.
int64_t EkSTMLTableRow::ComputeFixedWidths(const EkSTMLDrawContext& context) {
    int64_t sum = 0;
    for (const auto& cell : cells) {
        if (cell->IsShare()) continue;
        if (cell->autosize)
            cell->GetExtent(context, unlimited, cell->computedWidth);
        else
            cell->computedWidth = cell->width.GetWidth(context.drawer);
        cell->computedWidth += 2 * cell->GetMargin();
        sum += cell->computedWidth;
    }
    DistributeFreePercent();
    return sum;
}

// Sharing cells without a percentage split what the others leave of 100. Beside a cell of 50,
// three of them get 16, 17 and 17, since each division is by the cells still open. If the given
// percentages reach 100, they get 0.
void EkSTMLTableRow::DistributeFreePercent() {
    int left = 100, sharing = 0;
    for (const auto& cell : cells) {
        if (!cell->IsShare()) continue;
        cell->percent = cell->width.value;
        left -= cell->percent;
        sharing += cell->percent == 0;
    }
    left = std::max(left, 0);
    for (const auto& cell : cells)
        if (cell->IsShare() && cell->percent == 0) left -= cell->percent = left / sharing--;
}

// Percentages are of what the fixed cells leave, not of the whole row: with a width of 500 and 200
// fixed, 50% is 150.
void EkSTMLTableRow::ComputeCellWidths(const EkSTMLDrawContext& context, int64_t width) {
    const int64_t left = std::max<int64_t>(width - ComputeFixedWidths(context), 0);
    for (const auto& cell : cells)
        if (cell->IsShare()) cell->computedWidth = int(left * cell->percent / 100);
}

int EkSTMLTableRow::GetHeight(const EkSTMLDrawContext& context, int width, int limit) {
    const int margins = 2 * GetMargin();
    ComputeCellWidths(context, width - GetRoomBetween());
    int64_t needed = 0;
    for (const auto& cell : cells)
        needed = std::max<int64_t>(
            needed, cell->GetHeight(context, cell->computedWidth, std::max(limit - margins, 0)));
    // A given height can make the row higher than its highest cell needs, but not lower.
    return height.GetHeight(context.drawer, Limited(needed + margins), limit);
}

int EkSTMLTableRow::GetExtent(const EkSTMLDrawContext& context, int width, int& used) {
    // With a fixed height the width passed in plays no part.
    if (HasFixedHeight()) {
        used = GetMinimalWidth(context);
        return height.GetHeight(context.drawer);
    }
    ComputeCellWidths(context, width - GetRoomBetween());
    // All shares have to fit at once, so the cell that needs the largest whole decides: 61 pixels
    // at 30% need 204, as 30% of 203 would round down to 60. Cells with 0 percent are left out, as
    // they would divide by zero.
    int64_t sum = GetRoomBetween(), widestShare = 0, needed = 0;
    for (const auto& cell : cells) {
        int cellWidth = 0;
        needed = std::max<int64_t>(needed, cell->GetExtent(context, cell->computedWidth, cellWidth));
        if (!cell->IsShare())
            sum += cell->computedWidth;
        else if (cell->percent > 0)
            widestShare = std::max(widestShare, GetWhole(cellWidth, cell->percent));
    }
    used = Limited(sum + widestShare);
    return Limited(needed + 2 * GetMargin());
}

int EkSTMLTableRow::GetMinimalWidth(const EkSTMLDrawContext& context) {
    const int64_t fixed = ComputeFixedWidths(context);
    int64_t widestShare = 0;
    for (const auto& cell : cells)
        if (cell->IsShare() && cell->percent > 0)
            widestShare = std::max(widestShare, GetWhole(cell->GetMinimalWidth(context), cell->percent));
    return Limited(fixed + widestShare + GetRoomBetween());
}

int EkSTMLTableRow::GetMinimalHeight(const EkSTMLDrawContext& context) {
    if (HasFixedHeight()) return height.GetHeight(context.drawer);
    int highest = 0;
    for (const auto& cell : cells) highest = std::max(highest, cell->GetMinimalHeight(context));
    return Limited(int64_t(highest) + 2 * GetMargin());
}

void EkSTMLTableRow::Draw(EkSTMLDrawContext& context, const EkRect& area, bool inverted) {
    inverted = DrawBackground(context, area, inverted, border, borderAlpha);
    const int margin = GetMargin();
    int x = area.x1 + margin;
    for (const auto& cell : cells) {
        if (x > area.x2) break;
        // Each cell gets the full inner height of the row and aligns its content in it by itself.
        cell->Draw(context, {x, area.y1 + margin, x + cell->computedWidth - 1, area.y2 - margin}, inverted);
        x += cell->computedWidth + space;
    }
}

bool EkSTMLTableRow::CanWrap() const {
    return std::ranges::any_of(cells, [](const auto& cell) { return cell->CanWrap(); });
}
