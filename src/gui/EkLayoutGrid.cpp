/*
 * Keeps controls in the cells of a table and works out row heights and column widths anew for each
 * measurement and arrangement. Controls enter at the fill position, which AddControl, SkipCells
 * and AddRow move on; fillRow may equal the row count, and the row is then made when it is needed.
 * Arrange and Measure run their steps in a fixed order, since a wrapped text trades one side for
 * the other: row heights come first, then columns, then the heights of rows that hold only such
 * texts. Heights are kept in the rows themselves, while the columns are passed along as a local
 * array.
 */
#include "gui/EkLayoutGrid.h"

#include "gui/EkControl.h"
#include "gui/ReadAttributes.h"

EkLayoutGrid::EkLayoutGrid(EkControl* owner, int columnCount, int rowCount)
    : EkLayout(owner),
      rows(size_t(std::max(rowCount, 0))),
      columnCount(std::clamp(columnCount, 1, largestColumnCount)) {}

void EkLayoutGrid::SetColumnCount(int count) {
    count = std::clamp(count, 1, largestColumnCount);
    // Collected before any is removed, because RemoveControl can erase a row and so break a loop
    // over the rows.
    EkList<EkControl*> leaving;
    for (const Row& row : rows)
        for (int column = count; column < columnCount; ++column)
            if (row.cells[size_t(column)]) leaving.Add(row.cells[size_t(column)]);
    for (EkControl* const item : leaving) RemoveControl(*item);
    columnCount = count;
    if (fillColumn >= count) ++fillRow, fillColumn = 0;
}

void EkLayoutGrid::SetRowCount(int count) {
    rows.resize(size_t(std::max(count, 0)));
    // fillRow may be one past the last row but no further, or AddControl would not see that it has
    // to add one.
    if (fillRow > GetRowCount()) fillRow = GetRowCount(), fillColumn = 0;
}

void EkLayoutGrid::AddRow() {
    fillRow = GetRowCount();
    fillColumn = 0;
    rows.emplace_back();
}

void EkLayoutGrid::SkipCells(int count) {
    // Makes the row first if the position is past the last one. With 3 columns, one row and the
    // position at column 2, skipping 2 cells ends that row, adds another and stops at its column
    // 1.
    for (; count > 0; --count) {
        if (fillRow == GetRowCount()) AddRow();
        if (++fillColumn == columnCount) ++fillRow, fillColumn = 0;
    }
}

void EkLayoutGrid::SetColumnSpan(EkControl& item, int span, bool skipCells) {
    item.columnSpan = std::max(span, 1);
    // AddControl has already stepped over the first cell, so only the others are skipped.
    if (skipCells) SkipCells(std::min(span, columnCount) - 1);
}

void EkLayoutGrid::SetCell(int column, int row, EkControl& item) {
    if (column < 0 || column >= columnCount || row < 0) throw EkException(u"Index out of range.");
    // Comes before the reference to the cell is taken, since growing the rows can move them.
    if (row >= GetRowCount()) SetRowCount(row + 1);
    EkControl*& cell = rows[size_t(row)].cells[size_t(column)];
    // The base version, because the one here could erase the emptied row and leave the reference
    // dangling.
    if (cell) EkLayout::RemoveControl(*cell);
    AppendControl(item);
    item.columnSpan = item.rowSpan = 1;
    cell = &item;
}

void EkLayoutGrid::AddControl(EkControl& item) {
    if (fillRow == GetRowCount()) AddRow();
    SetCell(fillColumn, fillRow, item);
    SkipCells(1);
}

void EkLayoutGrid::RemoveControl(EkControl& item) {
    EkLayout::RemoveControl(item);
    for (auto row = rows.begin(); row != rows.end(); ++row) {
        const auto cell = std::ranges::find(row->cells, &item);
        if (cell == row->cells.end()) continue;
        *cell = nullptr;
        if (std::ranges::any_of(row->cells, [](const EkControl* other) { return other; })) return;
        // An emptied row goes away and the later ones move up. With fillRow 3 and row 1 erased,
        // fillRow becomes 2 and still means the same row.
        const int index = int(row - rows.begin());
        if (index < fillRow)
            --fillRow;
        else if (index == fillRow)
            fillColumn = 0;
        rows.erase(row);
        return;
    }
}

void EkLayoutGrid::LoadFromXML(const EkXMLItem& element) {
    EkLayout::LoadFromXML(element);
    int columns = columnCount, rowCount = GetRowCount();
    ReadInteger(element, u"columns", columns);
    ReadInteger(element, u"rows", rowCount);
    SetColumnCount(columns);
    SetRowCount(std::min(rowCount, 10'000));
    ReadFlag(element, u"verticalfill", verticalFill);
    ReadInteger(element, u"columnspancount", columnGroupPeriod);
}

// Belongs after AddControl: SetCell sets both spans back to 1, and the cells to skip are counted
// from the position after the control.
void EkLayoutGrid::LoadControlXML(EkControl& item, const EkXMLItem& element) {
    int columns = 1;
    ReadInteger(element, u"hspan", columns);
    SetColumnSpan(item, columns, true);
    ReadInteger(element, u"vspan", item.rowSpan);
    item.rowSpan = std::max(item.rowSpan, 1);
}

int EkLayoutGrid::GetColumnSpan(const EkControl& item, int column) const {
    // Clipped at the last column: a span of 3 in column 2 of 4 counts as 2.
    return std::min(item.columnSpan, columnCount - column);
}
int EkLayoutGrid::GetRowSpan(const EkControl& item, size_t row) const {
    return std::min(item.rowSpan, int(rows.size() - row));
}

namespace {

// As it was left by the last arrangement, also where it follows from the other side.
int ShownSizeComputer(const EkControl& item, EkLayout::Axis axis) {
    return item.GetShownSize().*axis + 2 * item.layoutBorder.*axis;
}

} // namespace

// What a control in one cell needs, in a row of this height.
int EkLayoutGrid::GetCellWidth(EkControl& item, const Row& row, SizeComputer sizeOf) {
    return item.plastic ? GetPlasticLength(item, Horizontal, row.height) : sizeOf(item, Horizontal);
}

void EkLayoutGrid::MeasureRows(SizeComputer sizeOf) {
    for (size_t i = 0; i < rows.size(); ++i) {
        Row& row = rows[i];
        row.height = row.ratio = 0;
        // Stays true until a visible control of a single row that isn't plastic turns up, so an
        // empty row is plastic, too, with a height of 0.
        row.isPlastic = true;
        for (EkControl* const item : row.cells) {
            if (!item || !item->IsVisible() || GetRowSpan(*item, i) > 1) continue;
            row.isPlastic &= item->plastic;
            row.height = std::max(row.height, sizeOf(*item, Vertical));
            // Nothing stretches rows that don't fill the height, so each needs what its items have.
            if (!verticalFill && !item->plastic)
                row.height = std::max(row.height, ShownSizeComputer(*item, Vertical));
            row.ratio = std::max(row.ratio, GetRatio(*item, Vertical));
        }
    }
}

// Rows with a ratio share what the others leave.
void EkLayoutGrid::FillHeight(int height) {
    // One spacing extra, because each row that counts pays for one after it. Height 100, spacing
    // 4, a fixed row of 20 and ratios 1 and 2: 104 - 24 - 4 - 4 = 72, shared as 24 and 48.
    int64_t free = height + GetSpacing();
    int ratioSum = 0;
    for (const Row& row : rows) {
        if (row.ratio == 0 && row.height == 0) continue;
        ratioSum += row.ratio;
        free -= GetSpacing() + (row.ratio ? 0 : row.height);
    }
    for (Row& row : rows) {
        if (row.ratio == 0) continue;
        // Dividing what remains by the ratios that remain loses no pixel to rounding: 100 over
        // three equal ratios gives 33, 33 and 34.
        row.height = int(free * row.ratio / ratioSum);
        free -= row.height;
        ratioSum -= row.ratio;
    }
}

void EkLayoutGrid::WidenForSpans(Columns& columns, bool isArranging, SizeComputer sizeOf) {
    for (int first = 0; first < columnCount; ++first) {
        for (const Row& row : rows) {
            EkControl* const item = row.cells[size_t(first)];
            if (!item) continue;
            const int span = GetColumnSpan(*item, first);
            if (span < 2) continue;
            if (isArranging ? GetRatio(*item, Horizontal) > 0 : row.isPlastic || !item->IsVisible()) continue;

            const auto spanned = std::span(columns).subspan(size_t(first), size_t(span));
            int need = GetCellWidth(*item, row, sizeOf);
            int fixed = 0, ratioSum = 0, untilRatio = 0;
            for (const Column& column : spanned) {
                if (ratioSum == 0) untilRatio += column.width;
                if (column.ratio == 0) fixed += column.width;
                ratioSum += column.ratio;
            }
            if (untilRatio >= need) continue;
            if (ratioSum > 0) {
                // The stretching columns share what the fixed ones lack: a need of 100 over 40
                // fixed, with ratios 1 and 2, asks for 20 and 40.
                for (Column& column : spanned)
                    if (column.ratio > 0)
                        column.width =
                            std::max(column.width, int(int64_t(need - fixed) * column.ratio / ratioSum));
            } else {
                // Without ratios the shortfall is split evenly and the first column gets the
                // remainder: three columns of 10 and a need of 50 become 18, 16 and 16.
                need -= untilRatio;
                for (Column& column : spanned) column.width += need / span;
                spanned[0].width += need % span;
            }
        }
    }
}

void EkLayoutGrid::EqualizeGroups(Columns& columns) const {
    const int period = columnGroupPeriod;
    if (period <= 0 || period >= columnCount) return;
    for (int first = 0; first < period; ++first) {
        int widest = 0, fixed = 0, stretched = 0;
        for (int i = first; i < columnCount; i += period) {
            const Column& column = columns[size_t(i)];
            widest = std::max(widest, column.width);
            ++(column.ratio > 0 ? stretched : fixed);
        }
        if (fixed == 0 || stretched == 0) continue;
        // Only the stretching ones change. With period 2, column 0 fixed at 30 and column 2
        // stretching with 50, column 2 becomes fixed at 50 and column 0 keeps 30.
        for (int i = first; i < columnCount; i += period)
            if (Column& column = columns[size_t(i)]; column.ratio > 0) column = {widest, 0};
    }
}

// Wrapped texts alone in a row: as high as the columns make them.
void EkLayoutGrid::MeasurePlasticRows(const Columns& columns) {
    for (size_t i = 0; i < rows.size(); ++i) {
        Row& row = rows[i];
        if (!row.isPlastic) continue;
        row.height = 0;
        for (int column = 0; column < columnCount; ++column) {
            EkControl* const item = row.cells[size_t(column)];
            if (item && item->IsVisible() && item->plastic && GetRowSpan(*item, i) < 2)
                row.height = std::max(
                    row.height, GetPlasticLength(*item, Vertical, GetSpannedWidth(columns, *item, column)));
        }
    }
}

int EkLayoutGrid::GetSpannedWidth(const Columns& columns, const EkControl& item, int first) const {
    const int span = GetColumnSpan(item, first);
    int width = (span - 1) * GetSpacing();
    for (int i = first; i < first + span; ++i) width += columns[size_t(i)].width;
    return width;
}

EkLayoutGrid::Columns EkLayoutGrid::ComputeColumns(int available) {
    Columns columns{};
    for (int i = 0; i < columnCount; ++i) {
        Column& column = columns[size_t(i)];
        bool hasSpans = false;
        for (const Row& row : rows) {
            EkControl* const item = row.cells[size_t(i)];
            // A plastic row gets its height from the columns later, so it can't have a say in
            // their widths.
            if (row.isPlastic || !item) continue; // hidden controls keep their room
            const int ratio = GetRatio(*item, Horizontal);
            if (GetColumnSpan(*item, i) > 1)
                hasSpans = true;
            else if (item->plastic || ratio == 0)
                column.width = std::max(column.width, GetCellWidth(*item, row, ShownSizeComputer));
            else
                column.ratio = std::max(column.ratio, ratio);
        }
        // An empty column takes what is left beside one that has something.
        if (column.width == 0 && column.ratio == 0 &&
            (hasSpans || (i > 0 && columns[size_t(i - 1)].width > 0)))
            column.ratio = 100;
    }
    WidenForSpans(columns, true, ShownSizeComputer);
    // Must precede the sharing below: a column that becomes fixed here has to be taken from the
    // free width.
    EqualizeGroups(columns);

    int64_t free = available - (columnCount - 1) * GetSpacing();
    int ratioSum = 0;
    for (const Column& column : columns) {
        ratioSum += column.ratio;
        if (column.ratio == 0) free -= column.width;
    }
    for (Column& column : columns) {
        if (column.ratio == 0) continue;
        // A width set by fixed controls or spans is a floor. With 100 free and two equal ratios, a
        // floor of 70 in the first leaves 30 to the second.
        column.width = std::max(column.width, int(free * column.ratio / ratioSum));
        free -= column.width;
        ratioSum -= column.ratio;
    }
    return columns;
}

EkRect EkLayoutGrid::Arrange(EkControl&, const EkRect& area) {
    const int space = GetSpacing();
    MeasureRows(ShownSizeComputer);
    if (verticalFill) FillHeight(area.GetHeight());
    const Columns columns = ComputeColumns(area.GetWidth());
    MeasurePlasticRows(columns);

    int y = area.y1;
    for (size_t i = 0; i < rows.size(); ++i) {
        // A row without height takes no spacing either, and its controls are not placed.
        if (rows[i].height <= 0) continue;
        int x = area.x1;
        for (int column = 0; column < columnCount; ++column) {
            if (EkControl* const item = rows[i].cells[size_t(column)]) {
                const int span = GetRowSpan(*item, i);
                int height = (span - 1) * space;
                for (size_t row = i; row < i + size_t(span); ++row) height += rows[row].height;
                item->PlaceInCell(EkRect::FromSize(x, y, GetSpannedWidth(columns, *item, column), height));
            }
            x += columns[size_t(column)].width + space;
        }
        y += rows[i].height + space;
    }
    return {area.x1, y, area.x2, area.y2};
}

void EkLayoutGrid::Measure(EkControl&, Needs& needs, SizeComputer sizeOf) {
    const int space = GetSpacing();
    MeasureRows(sizeOf);
    Columns columns{};
    bool isEmpty = true;
    int ratioSum = 0;
    for (int i = 0; i < columnCount; ++i) {
        Column& column = columns[size_t(i)];
        for (const Row& row : rows) {
            EkControl* const item = row.cells[size_t(i)];
            if (row.isPlastic || !item || !item->IsVisible()) continue;
            isEmpty = false;
            if (GetColumnSpan(*item, i) > 1) continue;
            column.width = std::max(column.width, GetCellWidth(*item, row, sizeOf));
            if (!item->plastic) column.ratio = std::max(column.ratio, GetRatio(*item, Horizontal));
        }
        ratioSum += column.ratio;
    }
    // Rows that hold only wrapped texts don't count here, so a grid of nothing else leaves the
    // needs as they were.
    if (isEmpty) return;
    WidenForSpans(columns, false, sizeOf);

    // The free width at which every column that shares it has what it needs.
    int64_t shared = 0;
    // Widths 30 and 40 with ratios 1 and 3 need 120 to share, the larger of 30 * 4 / 1 and 40 * 4
    // / 3, and become 30 and 90.
    for (const Column& column : columns)
        if (column.ratio > 0) shared = std::max(shared, int64_t(column.width) * ratioSum / column.ratio);
    for (Column& column : columns)
        if (column.ratio > 0) column.width = int(shared * column.ratio / ratioSum);
    MeasurePlasticRows(columns);
    EqualizeGroups(columns);

    // The height starts one spacing short, because each row that counts adds one; with no such row
    // the result is raised to 0.
    int width = (columnCount - 1) * space, height = -space;
    for (const Column& column : columns) width += column.width;
    for (const Row& row : rows)
        if (row.height > 0) height += row.height + space;
    height = std::max(height, 0);
    // The height is consumed, but the width is only required, since Arrange hands on the full
    // width below the rows.
    needs.spareNear.y = needs.Consume(Vertical, height, space);
    needs.spareNear.x = needs.spareFar.x = 0;
    needs.required.x = std::max(needs.required.x, width);
}

// Only FillHeight stretches rows, and it runs only with verticalFill, so otherwise the mask lets
// less through.
int EkLayoutGrid::GetPlasticFlags() { return GetPlasticFlagsOfItems() & (verticalFill ? 3 : 1); }
