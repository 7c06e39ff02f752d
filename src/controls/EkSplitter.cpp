/*
 * Lays out child controls in a grid and lets the user drag the bars between columns and rows. The
 * sizes are kept as fractions of pixels in one list per direction; arranging first collects the
 * minima, then fits the sizes to the room and places the controls. Painting and hit testing add up
 * the same sizes and bars, so the three must change together. A press remembers the bars under the
 * pointer, each move shifts size between the two neighbours of a bar, and a release, leaving or
 * hiding ends the drag.
 */
#include "controls/EkSplitter.h"

#include "controls/StoreTypeHelp.h"
#include "graphics/EkDrawer.h"
#include "gui/EkStyle.h"
#include "gui/ReadAttributes.h"

#include <numeric>

using Event = EkSystemEvent;

EkSplitter::EkSplitter(EkControl* parent, EkString id, bool bordered)
    : EkPanel(parent, std::move(id), bordered) {
    if (!bordered) SetControlType(EkControlType::NoBackground);
    passive = false;
    hoverHighlight = true;
    freeChildrenExtendMinimalSize = false;
    ApplyDefaultSize();
}

void EkSplitter::SetCellCount(EkPoint count) {
    count = {std::max(count.x, 0), std::max(count.y, 0)};
    // Filled while columns still has the old count, which GetCell uses for its index. From 2 to 3
    // columns, the cell in column 1 of row 1 moves from index 3 to 4. Resizing the columns first
    // would read the wrong cells.
    EkList<EkControlPointer> kept(size_t(count.x) * size_t(count.y));
    for (int row = 0; row < std::min(count.y, rows.GetCount()); ++row)
        for (int column = 0; column < std::min(count.x, columns.GetCount()); ++column)
            kept[size_t(row * count.x + column)] = GetCell(column, row);
    cells = std::move(kept);
    columns.resize(size_t(count.x));
    rows.resize(size_t(count.y));
    // The remembered bars may not exist in the new grid.
    StopDragging();
    Refresh();
}

void EkSplitter::SetCellControl(EkPoint cell, EkControl* control) {
    // A cell outside the grid is ignored, so SetCellCount has to come first.
    if (!EkRect{0, 0, columns.GetCount() - 1, rows.GetCount() - 1}.Contains(cell)) return;
    GetCell(cell.x, cell.y) = control;
    if (!control) return;
    control->ComputeMinimalSize();
    // The ratio replaces the size of the whole column and row, so the last control set there
    // decides. After an arrangement the other sizes are pixels, and the ratio is weighed against
    // those.
    columns[size_t(cell.x)].size = control->layoutRatio.x;
    rows[size_t(cell.y)].size = control->layoutRatio.y;
}

int EkSplitter::GetBarSize(bool betweenColumns) const {
    return GetStyle().GetStdSize(betweenColumns ? EkStdSize::VerticalSplitterSize
                                                : EkStdSize::HorizontalSplitterSize);
}

void EkSplitter::UpdateMinima() {
    const auto getMinimum = [&](int column, int row) {
        const EkControl* const control = GetCell(column, row);
        return control ? control->minimalSize : EkPoint{1, 1};
    };
    // Start again from 0, so that a column can become narrower when its control needs less than
    // before.
    for (Part& part : columns) part.minimum = 0;
    for (Part& part : rows) part.minimum = 0;
    for (int row = 0; row < rows.GetCount(); ++row)
        for (int column = 0; column < columns.GetCount(); ++column) {
            int &width = columns[size_t(column)].minimum, &height = rows[size_t(row)].minimum;
            // One more than the largest control needs: widths of 50 and 80 in a column give 81. An
            // empty cell counts as 1 and so gives 2. Hidden controls count too.
            width = std::max(width, getMinimum(column, row).x + 1);
            height = std::max(height, getMinimum(column, row).y + 1);
        }
}

EkPoint EkSplitter::GetContentSize() {
    UpdateMinima();
    const auto sum = [](const Parts& parts, int barSize) {
        // Minima of 81 and 41 with a bar of 4 make 126. The max keeps an empty grid from counting
        // a negative bar.
        return std::accumulate(parts.begin(), parts.end(), barSize * std::max(parts.GetCount() - 1, 0),
                               [](int length, const Part& part) { return length + part.minimum; });
    };
    return {sum(columns, GetBarSize(true)), sum(rows, GetBarSize(false))};
}

int EkSplitter::GetPlasticFlags() {
    int flags = 0;
    // One visible control with a ratio above 0 is enough to make the whole splitter stretch in
    // that direction.
    for (const EkControlPointer& control : cells)
        if (control && control->IsVisible())
            flags |=
                (control->layoutRatio.x > 0 ? StretchesX : 0) | (control->layoutRatio.y > 0 ? StretchesY : 0);
    return flags;
}

// In proportion, but none smaller than it has to be if there is room for all.
void EkSplitter::Distribute(int length, Parts& parts) {
    length = std::max(length, 0);
    double sum = 0;
    // Sizes below 1 count as 1, so a ratio of 0 still gets a share and the sum isn't 0 as long as
    // there are parts.
    for (const Part& part : parts) sum += std::max(part.size, 1.0);
    // Sizes that already fill the length are left as they are, to the fraction. Otherwise weights
    // of 1 and 3 on 400 pixels become 100 and 300. The upper limit is at least 1, so the clamp
    // stays valid when there is no room.
    if (sum != length)
        for (Part& part : parts)
            part.size = std::clamp(std::max(part.size, 1.0) * length / sum, 1.0, std::max(length, 1) * 1.0);

    int missing = 0, spare = 0;
    for (const Part& part : parts) {
        // Counts whole pixels: a part less than one pixel short isn't missing anything.
        const int more = int(part.size - part.minimum);
        (more < 0 ? missing : spare) += std::abs(more);
    }
    // If the minima don't fit together, the plain proportions stay and some parts are smaller than
    // their minimum.
    if (missing == 0 || missing > spare) return;
    for (Part& part : parts) {
        const int more = int(part.size - part.minimum);
        if (more < 0) {
            part.size = part.minimum;
        } else {
            // The first parts with something to spare give first, until the need is met. Sizes 100
            // and 300 with minima 150 and 50: 50 are missing, the second gives them, and the
            // result is 150 and 250.
            const int given = std::min(more, missing);
            part.size -= given;
            missing -= given;
        }
    }
}

void EkSplitter::Arrange() {
    EkPanel::Arrange();
    // Distribute reads the minima, so they have to be up to date before it runs.
    UpdateMinima();
    const int barWidth = GetBarSize(true), barHeight = GetBarSize(false);
    Distribute(clientRect.GetWidth() - (columns.GetCount() - 1) * barWidth, columns);
    Distribute(clientRect.GetHeight() - (rows.GetCount() - 1) * barHeight, rows);
    // Positions add up as fractions and each edge is rounded down on its own, so the rounding
    // doesn't pile up. Two columns of 100.5 with a bar of 4 run from 0 to 99 and from 104 to 204.
    // Cells count from 0, while Paint starts at the corner of clientRect.
    double x = 0;
    for (int column = 0; column < columns.GetCount(); ++column) {
        const double width = columns[size_t(column)].size;
        double y = 0;
        for (int row = 0; row < rows.GetCount(); ++row) {
            const double height = rows[size_t(row)].size;
            if (EkControl* const control = GetCell(column, row))
                control->PlaceInCell({int(x), int(y), int(x + width) - 1, int(y + height) - 1});
            y += height + barHeight;
        }
        x += width + barWidth;
    }
}

void EkSplitter::Paint(EkDrawer& drawer) {
    const auto paint = [&](const Parts& parts, bool upright, const Bar& dragged) {
        const int thickness = GetBarSize(upright);
        double at = upright ? clientRect.x1 : clientRect.y1;
        // The last part has no bar after it.
        for (int i = 0; i + 1 < parts.GetCount(); ++i) {
            at += parts[size_t(i)].size;
            const EkRect bar = upright
                                   ? EkRect{int(at), clientRect.y1, int(at) + thickness - 1, clientRect.y2}
                                   : EkRect{clientRect.x1, int(at), clientRect.x2, int(at) + thickness - 1};
            GetStyle().PaintSplitterBar(*this, drawer, bar, upright, i == dragged.index);
            at += thickness;
        }
    };
    paint(columns, true, draggedColumn);
    // Rows come second, so at a crossing their bars are painted over those of the columns.
    paint(rows, false, draggedRow);
}

// ---- Dragging ----

EkSplitter::Bar EkSplitter::FindBar(const Parts& parts, int barSize, int position) {
    double at = 0;
    for (int i = 0; i + 1 < parts.GetCount(); ++i) {
        at += parts[size_t(i)].size;
        // Rounds as the painting does. After a part of 100.5, a bar of 4 covers 100 to 103, and
        // position 102 is found with offset 2.
        if (position >= int(at) && position < int(at) + barSize) return {i, position - int(at)};
        at += barSize;
    }
    return {};
}

void EkSplitter::HitTest(EkPoint point, Bar& column, Bar& row) const {
    // Cleared first, so a point outside leaves no bar from before. At a crossing both are found,
    // and the drag then moves both.
    column = row = {};
    if (!clientRect.Contains(point)) return;
    column = FindBar(columns, GetBarSize(true), point.x - clientRect.x1);
    row = FindBar(rows, GetBarSize(false), point.y - clientRect.y1);
}

// The parts on both sides keep their sum.
void EkSplitter::MoveBar(Parts& parts, int barSize, const Bar& bar, int position) {
    // No bar in this direction. The caller can thus pass both directions without asking which one
    // is dragged.
    if (bar.index < 0 || bar.index + 1 >= parts.GetCount()) return;
    double start = 0;
    for (int i = 0; i < bar.index; ++i) start += parts[size_t(i)].size + barSize;
    Part &before = parts[size_t(bar.index)], &after = parts[size_t(bar.index) + 1];
    const double sum = before.size + after.size;
    // The offset keeps the grabbed pixel of the bar under the pointer. Parts of 100 and 200, the
    // second with a minimum of 180, offset 2, pointer at 150: 148 is wanted, 300 - 180 = 120 is
    // the limit, so they become 120 and 180. If both minima can't be kept, the outer max favours
    // the part before the bar.
    before.size =
        std::max(std::min(position - bar.offset - start, sum - after.minimum), double(before.minimum));
    after.size = sum - before.size;
}

void EkSplitter::StopDragging() {
    if (draggedColumn.index < 0 && draggedRow.index < 0) return;
    draggedColumn = draggedRow = {};
    Invalidate();
}

bool EkSplitter::OnSystemEvent(const Event& event) {
    switch (event.type) {
    case Event::LeftButtonDown:
    case Event::LeftDoubleClick:
        // A press beside the bars clears both, so the moves after it drag nothing.
        HitTest(GetPoint(event), draggedColumn, draggedRow);
        Invalidate();
        return true;
    case Event::MouseMove: {
        if (draggedColumn.index < 0 && draggedRow.index < 0) break;
        // A release outside the window may have been lost.
        if (!(event.modifiers & Event::LeftButton) || !IsEnabledInTree()) {
            StopDragging();
            break;
        }
        // FindBar and MoveBar count from the corner of clientRect.
        const EkPoint point = GetPoint(event) - clientRect.GetPosition();
        MoveBar(columns, GetBarSize(true), draggedColumn, point.x);
        MoveBar(rows, GetBarSize(false), draggedRow, point.y);
        Refresh();
        return true;
    }
    case Event::LeftButtonUp:
        StopDragging();
        return true;
    case Event::MouseLeave:
    case Event::Hidden:
        StopDragging();
        break;
    default:
        break;
    }
    return EkPanel::OnSystemEvent(event);
}

EkStdCursor EkSplitter::GetCursorAt(EkPoint point, const EkCursor*& custom) {
    // During a drag the dragged bars decide, even when a minimum holds them back and the pointer
    // is no longer over them.
    Bar column = draggedColumn, row = draggedRow;
    if (column.index < 0 && row.index < 0) HitTest(point, column, row);
    if (column.index >= 0 && row.index >= 0) return EkStdCursor::Size;
    if (column.index >= 0) return EkStdCursor::ArrowLeftRight;
    if (row.index >= 0) return EkStdCursor::ArrowUpDown;
    return EkPanel::GetCursorAt(point, custom);
}

// ---- Documents ----

void EkSplitter::LoadFromXML(const EkXMLItem& element) {
    // The base loads first, since the cells below are filled from the children present by then.
    EkPanel::LoadFromXML(element);
    // -1 stands for not given and leaves the control type alone.
    int background = -1;
    EkPoint count{1, 1};
    ReadInteger(element, u"background", background);
    if (background >= 0) SetControlType(background ? EkControlType::Control : EkControlType::NoBackground);
    ReadInteger(element, u"columns", count.x);
    ReadInteger(element, u"rows", count.y);
    // Keeps a document from asking for a grid of unreasonable size. Negative counts become 0 in
    // SetCellCount.
    constexpr int most = 1000;
    SetCellCount({std::min(count.x, most), std::min(count.y, most)});
    const auto& children = GetChildren();
    // Children fill the grid row by row: with 2 columns, child 3 goes to column 1 of row 1.
    // Without columns there are no cells, so the loop doesn't run and nothing is divided by 0.
    for (size_t i = 0; i < std::min(children.size(), cells.size()); ++i)
        SetCellControl({int(i) % columns.GetCount(), int(i) / columns.GetCount()}, children[i]);
}

bool EkSplitter::StoreState(EkXMLItem& element) {
    EkPanel::StoreState(element);
    // LoadState reads the same names, row0, row1 and columns0, columns1, so both have to change
    // together.
    for (int i = 0; i < rows.GetCount(); ++i)
        element.SetAttributeReal(EkString(u"row") + EkString::FromInteger(i), rows[size_t(i)].size);
    for (int i = 0; i < columns.GetCount(); ++i)
        element.SetAttributeReal(EkString(u"columns") + EkString::FromInteger(i), columns[size_t(i)].size);
    return true;
}

// The grid must have its counts already; sizes for further columns or rows aren't read. The stored
// pixels serve as weights at the next arrangement: 100 and 300 in a length of 200 become 50 and
// 150.
void EkSplitter::LoadState(const EkXMLItem& element) {
    EkPanel::LoadState(element);
    for (int i = 0; i < rows.GetCount(); ++i)
        ReadReal(element, EkString(u"row") + EkString::FromInteger(i), rows[size_t(i)].size);
    for (int i = 0; i < columns.GetCount(); ++i)
        ReadReal(element, EkString(u"columns") + EkString::FromInteger(i), columns[size_t(i)].size);
}

void EkSplitter::StoreHelp(EkXMLItem& element) const {
    EkPanel::StoreHelp(element);
    StoreTypeHelp(element, u"Splitter",
                  u"Splitter is typically used to subdivide an area between multiple editors. ",
                  {u"<control>Drag a separator</control> to resize a row or column.",
                   u"<control>Drag a crossing of two separators</control> to resize all affected rows and "
                   u"columns."});
}
