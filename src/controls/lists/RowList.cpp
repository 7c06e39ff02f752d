/*
 * Shows rows in one or more columns, with scrolling, selection, check boxes and moving by mouse;
 * the rows come through GetItemCount, GetRow and GetItemContent. A change of settings only marks
 * the layout stale; UpdateLayout then fixes current, anchor and columns and has FitPage work out
 * the page, so code that reads first, page or the columns needs it to have run. With uniform rows,
 * items run across the columns and places are computed; otherwise they run down and FillPage
 * records their cells. Mouse and keys lead to OnItemEvent, which applies the selection rules, and
 * the scroll bar to SetFirstVisible.
 */
#include "controls/lists/RowList.h"

#include "foundation/Translate.h"
#include "gui/ControlLook.h"
#include "gui/EkLayoutSide.h"
#include "gui/EkStyle.h"
#include "gui/ReadAttributes.h"

using Event = EkSystemEvent;

void RowState::LoadFromXML(const EkXMLItem& element) {
    // Present values go in as defaults. The last two bits pick the state, so 3 means On like 1,
    // and 5 & 3 = 1 does too.
    int state = int(check);
    ReadInteger(element, u"check", state);
    constexpr EkCheckBoxState states[] = {EkCheckBoxState::Off, EkCheckBoxState::On, EkCheckBoxState::Grayed,
                                          EkCheckBoxState::On};
    check = states[state & 3];
    const auto read = [&](std::u16string_view name, bool& flag) {
        int value = flag;
        ReadInteger(element, name, value);
        flag = value != 0;
    };
    read(u"hascheckbox", hasCheckBox);
    read(u"enabled", enabled);
    read(u"selected", selected);
}

RowList::RowList(EkControl* parent, EkString id)
    : EkControl(parent, std::move(id)),
      scrollBar(new EkScrollBar(this, u"VScrollBar", EkScrollBar::Vertical)),
      itemHeight(GetStyle().GetStdSize(EkStdSize::ListBoxItemHeight)) {
    SetControlType(EkControlType::ListBox);
    showPressed = false;
    // The bar and the list move each other; SetFirstVisible ends the circle by returning when
    // nothing changes.
    scrollBar->OnChange.AddHandler(*this, [this] { SetFirstVisible(scrollBar->GetPosition()); });
    (new EkLayoutRight(this))->AddControl(*scrollBar);
    ApplyDefaultSize();
}

void RowList::LoadFromXML(const EkXMLItem& element) {
    EkControl::LoadFromXML(element);
    ReadFlag(element, u"multiselect", multiSelection);
    ReadFlag(element, u"selectonmove", selectOnMove);
    ReadFlag(element, u"itemchecks", itemChecks);
    ReadFlag(element, u"itemmovable", itemsMovable);
    ReadExtent(element, u"itemheight", itemHeight);
    ReadExtent(element, u"columncount", columnCount);
    ReadExtent(element, u"columnwidth", columnWidth);
    ReadFlag(element, u"computecolumncount", computesColumnCount);
    ReadExtent(element, u"minvisiblerows", minimalVisibleRows);
    Actualise();
    int selected = -1;
    ReadInteger(element, u"selected", selected);
    SetCurrentItem(selected);
}

void RowList::SetItemHeight(int height, bool inPixels) {
    itemHeight = height;
    isHeightInPixels = inPixels;
    Actualise();
}
void RowList::SetColumnCount(int count) {
    columnCount = count;
    Actualise();
}
void RowList::SetColumnWidth(int width) {
    columnWidth = width;
    Actualise();
}
void RowList::SetComputeColumnCount(bool compute) {
    computesColumnCount = compute;
    Actualise();
}

int RowList::GetColumnCount() {
    UpdateLayout();
    return columnCount;
}

int RowList::GetItemHeight() const {
    // 0 stands for rows that have their own heights. Otherwise at least 1, since FillPage and
    // GetItemAt divide by it.
    if (!HasUniformRows()) return 0;
    return std::max(isHeightInPixels ? itemHeight : ScaleY(itemHeight), 1);
}

EkPoint RowList::GetContentSize() {
    const int box = GetStyle().GetStdSize(EkStdSize::ListBoxItemCheckBoxSize) + 2 * checkMargin;
    return {box * std::max(columnCount, 1), GetItemHeight() * minimalVisibleRows};
}

// ---- Which rows are seen ----

void RowList::Actualise() {
    isStale = true;
    Invalidate();
}

void RowList::Arrange() {
    EkControl::Arrange();
    isStale = true;
}

void RowList::UpdateLayout() {
    // The flag drops first: ScrollToItem below calls back in here and has to return at once.
    if (!std::exchange(isStale, false)) return;
    // An empty list keeps current and anchor at 0; GetCurrentItem turns that into -1.
    const int last = std::max(GetItemCount() - 1, 0);
    current = std::clamp(current, 0, last);
    anchor = std::clamp(anchor, 0, last);
    // Only goes forward, and stops at the last row even if that is disabled.
    if (skipsDisabled)
        while (current < last && !GetRow(current).enabled) ++current;

    const int width = clientRect.GetWidth();
    // One of the two follows from the other: at a width of 300, columns of 90 give 3, while a
    // count of 4 gives columns of 75.
    if (computesColumnCount)
        columnCount = width / std::max(columnWidth, 1);
    else
        columnWidth = width / std::max(columnCount, 1);
    columnCount = std::max(columnCount, 1);
    columnWidth = std::max(columnWidth, 1);
    FitPage();
    // With multiple selection, the current row gets selected when no other is.
    if (multiSelection && IsValidIndex(current) && GetFirstSelectedIndex() < 0)
        GetRow(current).selected = true;
    // The test for room comes first, so a scroll that is due waits until the list has some.
    if (!clientRect.IsEmpty() && std::exchange(isScrollDue, false)) ScrollToItem(current);
}

// Works out the page from the first visible row on, and tells the scroll bar.
void RowList::FitPage() {
    const int count = GetItemCount();
    page = FillPage(first);
    // Of 10 rows, with first 8 and 2 full ones: from 7, 3 fit and reach the end, so first becomes
    // 7; from 6, 3 reach only row 8, so it stays at 7.
    if (!HasUniformRows())
        // An end of the list that leaves room takes earlier rows along.
        while (first > 0 && first + page.full >= count) {
            Page earlier = FillPage(first - 1);
            if (first - 1 + earlier.full < count) break;
            page = std::move(earlier);
            --first;
        }
    const bool fillsRows = HasUniformRows() && columnCount > 1;
    scrollBar->step = fillsRows ? columnCount : 1; // a whole row
    // Rounded up to whole rows: 10 items in 4 columns give 12.
    const int last = fillsRows ? (count + columnCount - 1) / columnCount * columnCount : count - 1;
    if (count == 0) {
        scrollBar->SetRange(0, 0, 0, 1);
        first = 0;
        return;
    }
    scrollBar->SetRange(0, last, first, std::max(page.full, 1));
    // The bar may have limited the position; it is read back, taken down to the start of a row,
    // and the page filled again if it differs.
    const int limited =
        fillsRows ? scrollBar->GetPosition() / columnCount * columnCount : scrollBar->GetPosition();
    if (limited == first) return;
    first = limited;
    page = FillPage(first);
}

RowList::Page RowList::FillPage(int start) {
    Page filled;
    const int height = std::max(clientRect.GetHeight(), 0), count = GetItemCount();
    if (HasUniformRows()) {
        const int rowHeight = GetItemHeight();
        // At a height of 105, with rows of 20 and 3 columns, 15 items are full and 18 shown, the
        // last 3 cut off. The page may reach past the last item, so callers check the index too.
        filled.full = height / rowHeight * columnCount;
        filled.shown = filled.full > 0 && height % rowHeight ? filled.full + columnCount : filled.full;
        return filled;
    }
    // Columns are filled from the top; only in the last one may a row be cut off.
    int column = 0, y = clientRect.y1;
    for (int i = start; i < count && y <= clientRect.y2; ++i) {
        const int rowHeight = std::max(MeasureItemHeight(i), 1);
        // A row that doesn't fit goes to the next column unless it is the first in its own, where
        // it would fit no better. With 2 columns 100 high and rows of 40, two go to the first
        // column, two to the second, and a fifth is cut off there: full 4, shown 5.
        if (y + rowHeight - 1 > clientRect.y2 && y > clientRect.y1 && column + 1 < columnCount) {
            ++column;
            y = clientRect.y1;
        }
        filled.cells.push_back(
            EkRect::FromSize(clientRect.x1 + column * columnWidth, y, columnWidth, rowHeight));
        y += rowHeight;
        if (y - 1 <= clientRect.y2) ++filled.full;
        if (y > clientRect.y2 && column + 1 < columnCount) {
            ++column;
            y = clientRect.y1;
        }
    }
    // A row higher than the list counts as full, so ClampFirst lets the last one be the first
    // visible.
    filled.full = std::max(filled.full, 1);
    filled.shown = int(filled.cells.size());
    return filled;
}

int RowList::MeasureItemHeight(int index) {
    ControlMeasurer measurer(*this);
    const EkDrawer& drawer = measurer.GetDrawer();
    int width = columnWidth;
    if (HasCheckBoxAt(index))
        width -= GetStyle().GetStdSize(EkStdSize::ListBoxItemCheckBoxSize) + 2 * checkMargin;
    const EkContentDataRef content = GetItemContent(index);
    // Where the check box leaves no width, the height is measured without one.
    return width > 0 ? content->ComputeHeightForWidth(drawer, width) : content->ComputeHeight(drawer);
}

int RowList::GetFirstVisible() {
    UpdateLayout();
    return first;
}

// The last page is full, if there is one.
int RowList::ClampFirst(int index) const {
    const int count = GetItemCount();
    if (HasUniformRows() && columnCount > 1) {
        index = index / columnCount * columnCount;
        // 10 items, 4 columns and 8 full: 8 + 8 is more than 14, so 8 becomes (4 + 10 - 8) / 4 * 4
        // = 4, and items 4 to 9 make up the last page.
        if (index + page.full > count + columnCount)
            index = (columnCount + count - page.full) / columnCount * columnCount;
    } else {
        index = std::min(index, count - page.full);
    }
    return std::clamp(index, 0, std::max(count - 1, 0));
}

void RowList::SetFirstVisible(int index) {
    UpdateLayout();
    index = ClampFirst(index);
    if (index == first) return;
    first = index;
    FitPage();
    Invalidate();
    OnScroll.Post({this});
}

void RowList::ScrollToItem(int index) {
    UpdateLayout();
    if (GetItemCount() == 0) return;
    // Before it has any room, a list can't know what will be seen.
    if (clientRect.IsEmpty()) {
        isScrollDue = true;
        return;
    }
    index = std::clamp(index, 0, GetItemCount() - 1);
    if (page.full <= 0 || index < first) return SetFirstVisible(index);
    if (index < first + page.full) return;
    const int step = HasUniformRows() ? columnCount : 1;
    int before = first;
    // The row becomes the last full one: for row 12 with 5 full, the start is 12 - 5 + 1 = 8. In 4
    // columns with 8 full, item 14 gives 10, which ClampFirst takes down to 8.
    SetFirstVisible(index - page.full + step);
    // How many rows are seen depends on which ones, where each has its own height.
    while (index >= first + page.full && first > before) {
        // Unless first has grown, the loop ends, so a row that can't be shown in full doesn't keep
        // it running.
        before = first;
        SetFirstVisible(first + step);
    }
}

EkRect RowList::GetItemRect(int index) {
    UpdateLayout();
    const int place = index - first;
    if (!IsValidIndex(index) || place < 0 || place >= page.shown) return {};
    if (!HasUniformRows()) return page.cells[size_t(place)];
    const int height = GetItemHeight();
    return EkRect::FromSize(clientRect.x1 + place % columnCount * columnWidth,
                            clientRect.y1 + place / columnCount * height, columnWidth, height);
}

EkRect RowList::GetCheckBoxRect(int index) {
    const EkRect cell = GetItemRect(index);
    if (cell.IsEmpty()) return cell;
    const int size = GetStyle().GetStdSize(EkStdSize::ListBoxItemCheckBoxSize);
    return EkRect::FromSize(cell.x1 + checkMargin, cell.y1 + cell.GetHeight() / 2 - size / 2, size, size);
}

// Takes the nearest row for a point outside, so that a drag beyond the edges reaches rows further
// on; -1 comes only from an empty list. Callers that need a real hit test the client area
// themselves.
int RowList::GetItemAt(EkPoint point) {
    UpdateLayout();
    const int count = GetItemCount();
    if (count == 0) return -1;
    const int column = std::clamp((point.x - clientRect.x1) / columnWidth, 0, columnCount - 1);
    const int y = point.y - clientRect.y1;
    int index = first;
    if (HasUniformRows()) {
        // Above the list y is negative: -25 with rows of 20 gives -1, one row before the first
        // visible.
        index += y / GetItemHeight() * columnCount + column;
    } else if (page.cells.empty() || y < 0) {
        // Rows outside the page have no cells, so the height of the first visible one serves as an
        // estimate.
        index += y / std::max(MeasureItemHeight(first), 1);
    } else if (point.y > clientRect.y2) {
        index += page.shown + (point.y - clientRect.y2) / std::max(MeasureItemHeight(first), 1);
    } else {
        const int left = clientRect.x1 + column * columnWidth;
        int place = 0;
        // Cells come column by column, so the last match is the lowest one that starts above the
        // point in its column, or in an earlier column if that one is empty.
        for (int i = 0; i < page.shown; ++i)
            if (const EkRect& cell = page.cells[size_t(i)]; cell.x1 <= left && cell.y1 <= point.y) place = i;
        index += place;
    }
    return std::clamp(index, 0, count - 1);
}

void RowList::InvalidateItem(int index) {
    if (const EkRect cell = GetItemRect(index); !cell.IsEmpty()) InvalidateRect(cell);
}

// ---- Selection and checks ----

int RowList::FindItemByText(std::u16string_view text) const {
    if (text.empty()) return -1;
    // An exact match wins even when it lies after one that differs only in case.
    int folded = -1;
    for (int i = 0; i < GetItemCount(); ++i) {
        const EkString known = GetItemText(i);
        if (known == text) return i;
        if (folded < 0 && CompareTextNoCase(known, text) == 0) folded = i;
    }
    return folded;
}

int RowList::GetCurrentItem() {
    UpdateLayout();
    return GetItemCount() > 0 ? current : -1;
}

void RowList::SetCurrentItem(int index, bool notify) {
    UpdateLayout();
    // Asking for the current row again does nothing and notifies nobody, but leaves the anchor
    // where it was.
    if (!IsValidIndex(index) || index == current) return;
    InvalidateItem(current);
    current = anchor = index;
    InvalidateItem(current);
    ScrollToItem(current);
    if (notify) OnSelectionChange.Post({this});
}

bool RowList::IsItemSelected(int index) {
    // With single selection the flags of the rows don't count, only current.
    return multiSelection ? IsValidIndex(index) && GetRow(index).selected : index == GetCurrentItem();
}

void RowList::SetItemSelected(int index, bool selected, bool notify) {
    if (!multiSelection || !IsValidIndex(index) || GetRow(index).selected == selected) return;
    GetRow(index).selected = selected;
    InvalidateItem(index);
    if (notify) OnSelectionChange.Post({this});
}

void RowList::SelectAll(bool selected, bool notify) {
    if (!multiSelection) return;
    // Disabled rows are included, unlike in SetCheckOfSelected.
    for (int i = 0; i < GetItemCount(); ++i) GetRow(i).selected = selected;
    Invalidate();
    if (notify) OnSelectionChange.Post({this});
}

int RowList::GetFirstSelectedIndex() {
    for (int i = 0; i < GetItemCount(); ++i)
        if (GetRow(i).selected) return i;
    return -1;
}

void RowList::SetItemCheck(int index, EkCheckBoxState state, bool notify) {
    if (!IsValidIndex(index) || GetRow(index).check == state) return;
    GetRow(index).check = state;
    InvalidateItem(index);
    OnCheckChanged(index, notify);
}

void RowList::SetCheckOfSelected(EkCheckBoxState state, bool notify) {
    if (!multiSelection) return;
    for (int i = 0; i < GetItemCount(); ++i)
        if (GetRow(i).selected && GetRow(i).enabled) SetItemCheck(i, state, notify);
}

void RowList::ToggleCheck(int index, bool notify) {
    if (!IsValidIndex(index)) return;
    // Grayed goes to Off like On does. In a multi-selection, the rows selected along with this one
    // get its new state rather than each being switched.
    const RowState row = GetRow(index);
    const EkCheckBoxState state =
        row.check == EkCheckBoxState::Off ? EkCheckBoxState::On : EkCheckBoxState::Off;
    if (multiSelection && row.selected)
        SetCheckOfSelected(state, notify);
    else if (row.enabled)
        SetItemCheck(index, state, notify);
}

void RowList::ClearSelectionAndChecks() {
    for (int i = 0; i < GetItemCount(); ++i) {
        GetRow(i).check = EkCheckBoxState::Off;
        GetRow(i).selected = false;
    }
    // The next UpdateLayout selects the current row again if several may be selected.
    Actualise();
}

// ---- Mouse and keys ----

bool RowList::OnSystemEvent(const Event& event) {
    if (GetItemCount() == 0) return EkControl::OnSystemEvent(event);
    UpdateLayout();
    switch (event.type) {
    case Event::LeftButtonDown:
        return OnPress(event);
    case Event::LeftButtonUp:
        return OnRelease(event);
    case Event::MouseMove:
        if (selectOnMove) return OnPress(event);
        // The release may have happened outside, unseen by OnRelease.
        if (isDragging && !IsLeftDown()) isDragging = false;
        if (isDragging && itemsMovable) DragTo(GetItemAt(GetPoint(event)));
        return true;
    case Event::MouseWheel:
        return OnWheel(event);
    case Event::KeyDown:
        return OnKeyDown(event) || EkControl::OnSystemEvent(event);
    case Event::KeyUp:
        return OnKeyUp(event) || EkControl::OnSystemEvent(event);
    default:
        return EkControl::OnSystemEvent(event);
    }
}

bool RowList::OnPress(const Event& event) {
    const EkPoint point = GetPoint(event);
    isDragging = hasMoved = false;
    if (!clientRect.Contains(point)) return EkControl::OnSystemEvent(event);
    const int index = GetItemAt(point);
    const bool isPress = event.type == Event::LeftButtonDown;
    // A press on the check box neither selects the row nor starts a drag.
    if (isPress && HasCheckBoxAt(index) && GetCheckBoxRect(index).Contains(point)) {
        ToggleCheck(index, true);
    } else if (!skipsDisabled || GetRow(index).enabled) {
        isDragging = isPress;
        OnItemEvent(event, index);
    }
    return true;
}

bool RowList::OnRelease(const Event& event) {
    isDragging = false;
    if (std::exchange(hasMoved, false)) OnMoveFinished.Post({this});
    const EkPoint point = GetPoint(event);
    if (!clientRect.Contains(point)) return EkControl::OnSystemEvent(event);
    if (const int index = GetItemAt(point); index == current) OnItemEvent(event, index);
    return true;
}

bool RowList::OnWheel(const Event& event) {
    if (scrollBar->IsShown()) return scrollBar->OnSystemEvent(event);
    // Without a bar the wheel moves the current row; a step past the ends is dropped by
    // OnItemEvent.
    if (!selectOnMove)
        OnItemEvent(event, current - event.GetWheelSteps() * (HasUniformRows() ? columnCount : 1));
    return true;
}

bool RowList::OnKeyDown(const Event& event) {
    const int step = HasUniformRows() ? columnCount : 1;
    switch (event.key) {
    case EkKey::Return:
        // Return switches the selection, or else the check box; only a list with neither passes it
        // to OnEnterKey, whose answer becomes that of the key.
        if (multiSelection)
            SetItemSelected(current, !GetRow(current).selected, true);
        else if (HasCheckBoxAt(current))
            ToggleCheck(current, true);
        else
            return OnEnterKey.Post({this});
        return true;
    case EkKey::Space:
        if (!HasCheckBoxAt(current)) return false;
        ToggleCheck(current, true);
        return true;
    case EkKey::PageUp:
        GoTo(event, current - page.shown, -1);
        return true;
    case EkKey::PageDown:
        GoTo(event, current + page.shown, 1);
        return true;
    case EkKey::Home:
        // The last argument says which way to go on from a disabled row: from the ends, inwards.
        GoTo(event, 0, 1);
        return true;
    case EkKey::End:
        GoTo(event, GetItemCount() - 1, -1);
        return true;
    case EkKey::Up:
        GoTo(event, current - step, -step);
        return true;
    case EkKey::Down:
        GoTo(event, current + step, step);
        return true;
    case EkKey::Left:
        GoToColumn(event, -1);
        return true;
    case EkKey::Right:
        GoToColumn(event, 1);
        return true;
    case 'A':
        if (!multiSelection || !(event.modifiers & Event::Ctrl)) return false;
        SelectAll(true, true);
        return true;
    default:
        return false;
    }
}

bool RowList::OnKeyUp(const Event& event) {
    if (event.key == EkKey::Return)
        return multiSelection || HasCheckBoxAt(current) || OnEnterKey.WantsEvent({this});
    if (event.key == EkKey::Space) return HasCheckBoxAt(current);
    // Counts on the paging, Home, End and arrow codes lying between PageUp and Down.
    return event.key >= EkKey::PageUp && event.key <= EkKey::Down;
}

void RowList::GoTo(const Event& event, int index, int step) {
    // When no enabled row is left that way, the index runs off the list and OnItemEvent ignores
    // it.
    if (skipsDisabled)
        while (IsValidIndex(index) && !GetRow(index).enabled) index += step;
    OnItemEvent(event, index);
}

void RowList::GoToColumn(const Event& event, int direction) {
    if (columnCount < 2) return;
    if (HasUniformRows()) return GoTo(event, current + direction, direction);
    // Items run down the columns here, so the neighbour is found by a point one column aside at
    // the same height. From the outer columns it goes to the first or last row shown instead.
    const EkRect cell = GetItemRect(current);
    if (direction < 0 && cell.x1 < clientRect.x1 + columnWidth) return GoTo(event, first, 1);
    if (direction > 0 && cell.x2 > clientRect.x2 - columnWidth)
        return GoTo(event, first + page.shown - 1, -1);
    const int x = (cell.x1 + cell.x2) / 2 + direction * columnWidth;
    GoTo(event, GetItemAt({x, cell.y1}), direction);
}

void RowList::OnItemEvent(const Event& event, int index) {
    if (event.type == Event::LeftButtonUp || !IsValidIndex(index)) return;
    if (!multiSelection) return SetCurrentItem(index, true);
    const bool isOther = index != current;
    // Ctrl keeps the other rows, and so does a press on the current one, so that several can then
    // be dragged.
    if (isOther && !(event.modifiers & Event::Ctrl)) SelectAll(false);
    if (event.modifiers & Event::Shift) {
        // Runs from the anchor, which stays: with it at 3, Shift on 6 selects 3 to 6, and Shift on
        // 1 then 1 to 3.
        for (int i = std::min(index, anchor); i <= std::max(index, anchor); ++i) SetItemSelected(i, true);
        InvalidateItem(current);
        // Not through SetCurrentItem, which would move the anchor along.
        current = index;
    } else {
        const bool switches = event.modifiers & Event::Ctrl;
        if (switches || isOther) SetItemSelected(index, !switches || !GetRow(index).selected);
        SetCurrentItem(index);
        // SetCurrentItem returns early for the current row, but after a Shift range the anchor
        // still lies at the other end.
        anchor = index;
    }
    InvalidateItem(index);
    OnSelectionChange.Post({this});
}

// Selected rows go together and keep their order; the ends of the list stop them one after the other.
void RowList::DragTo(int target) {
    const int count = GetItemCount(), distance = target - current;
    if (target < 0 || distance == 0) return;
    if (!multiSelection) {
        MoveItem(current, target);
    } else if (distance < 0) {
        // Goes from the end the rows move towards, so a move doesn't shift those still to come.
        // Rows 1 and 2, dragged by -2, go to 0 and 1: free holds the next place, and keeps the
        // second from landing on the first.
        for (int i = 0, free = 0; i < count; ++i)
            if (GetRow(i).selected) {
                free = std::max(free, i + distance);
                MoveItem(i, free++);
            }
    } else {
        // The mirror image: of 6 rows, 3 and 4 dragged by 2 go to 4 and 5, the last first.
        for (int i = count - 1, free = count - 1; i >= 0; --i)
            if (GetRow(i).selected) {
                free = std::min(free, i + distance);
                MoveItem(i, free--);
            }
    }
    current = anchor = target;
    // Rows with their own heights have changed places, so the page is refilled before scrolling.
    Actualise();
    ScrollToItem(target);
    OnItemsMoved.Post({this});
    hasMoved = true;
}

EkStdCursor RowList::GetCursorAt(EkPoint point, const EkCursor*& custom) {
    const int index = GetItemAt(point);
    if (!HasCheckBoxAt(index) || !GetCheckBoxRect(index).Contains(point))
        return EkControl::GetCursorAt(point, custom);
    return GetRow(index).enabled ? EkStdCursor::Link : EkStdCursor::No;
}

// ---- Painting ----

void RowList::Paint(EkDrawer& drawer) {
    UpdateLayout();
    const EkClipScope clip(drawer, clientRect);
    if (GetItemCount() == 0 && !emptyText.IsEmpty()) {
        const EkContentDataRef hint =
            EkContentDataRef::ConstructText(emptyText, EkDrawer::TextCentered | EkDrawer::TextMiddle);
        hint->textAlpha = 160;
        return hint->Draw(drawer, clientRect);
    }
    const EkRect seen = drawer.GetClipRect();
    // page.shown may count places past the last item in uniform lists.
    for (int i = first; i < std::min(first + page.shown, GetItemCount()); ++i) {
        const EkRect cell = GetItemRect(i);
        if (cell.Intersection(seen).IsEmpty()) continue;
        const EkClipScope rowClip(drawer, cell);
        PaintRow(drawer, cell, i);
    }
}

void RowList::PaintRow(EkDrawer& drawer, const EkRect& cell, int index) {
    const RowState row = GetRow(index);
    const bool isCurrent = index == current;
    uint8_t state = GetDrawState();
    if (!row.enabled) state &= uint8_t(~DrawerStyle::Enabled);
    // The state is put back at the end, so a disabled row doesn't affect the next thing drawn.
    const uint8_t saved = drawer.GetDrawState();
    drawer.SetDrawState(state);
    EkStyle& style = GetStyle();
    style.PaintItemBackground(GetPaintedControl(), drawer, cell,
                              row.selected || (isCurrent && !multiSelection), isCurrent);
    EkRect area = cell;
    if (HasCheckBoxAt(index)) {
        const EkRect box = GetCheckBoxRect(index);
        style.PaintCheckBox(drawer, row.check, box);
        area.x1 = box.x2 + checkMargin;
    }
    PaintItem(drawer, *GetItemContent(index), area, state, index);
    drawer.SetDrawState(saved);
}

void RowList::PaintItem(EkDrawer& drawer, EkContentData& content, const EkRect& area, uint8_t state, int) {
    drawer.SetDrawState(state);
    content.Draw(drawer, {area.x1 + 2, area.y1, area.x2 - 2, area.y2});
}

// ---- What is kept with the window ----

bool RowList::StoreState(EkXMLItem& element) {
    bool hasStored = EkControl::StoreState(element);
    if (!savesItems || GetItemCount() == 0) return hasStored;
    // Rows are stored by their text, so the state survives a change of order; a row without text
    // can't be found again and is left out.
    if (const EkString text = GetItemText(GetCurrentItem()); !text.IsEmpty()) {
        element.SetAttribute(u"selected", text);
        hasStored = true;
    }
    for (int i = 0; i < GetItemCount(); ++i) {
        const RowState& row = GetRow(i);
        const bool isChecked = itemChecks && row.check != EkCheckBoxState::Off;
        const bool isSelected = multiSelection && row.selected;
        const EkString text = isChecked || isSelected ? GetItemText(i) : EkString();
        if (text.IsEmpty()) continue;
        EkXMLItem& item = element.AppendSubItem(u"item");
        item.SetAttribute(u"id", text);
        if (isChecked) item.SetAttributeInteger(u"check", int(row.check));
        if (isSelected) item.SetAttributeInteger(u"selected", 1);
        hasStored = true;
    }
    return hasStored;
}

void RowList::LoadState(const EkXMLItem& element) {
    EkControl::LoadState(element);
    if (!savesItems) return;
    // Only checked or selected rows were stored, so the rest is reset first.
    ClearSelectionAndChecks();
    SetCurrentItem(FindItemByText(element.GetAttributeOrDefault(u"selected")), true);
    if (!itemChecks && !multiSelection) return;
    for (EkXMLItemIterator items(element, u"item"); const EkXMLItem* const item = items.Next();) {
        const int index = FindItemByText(item->GetAttributeOrDefault(u"id"));
        if (index < 0) continue;
        RowState saved;
        saved.LoadFromXML(*item);
        // Only the check and the selection are taken; enabled and hasCheckBox of the row stay.
        if (HasCheckBoxAt(index)) SetItemCheck(index, saved.check, true);
        SetItemSelected(index, saved.selected, true);
    }
}

void RowList::StoreHelp(EkXMLItem& element) const {
    EkControl::StoreHelp(element);
    element.SetAttribute(u"controlname",
                         multiSelection ? Translate(u"Multi-selection listbox") : Translate(u"Listbox"));
    const auto add = [&](const EkString& line) {
        element.AppendSubItem(u"controlitem").SetText(Translate(line));
    };
    add(u"<control>Left mouse button</control> selects an item. If you click on a check-box, the item will "
        u"be "
        u"checked/unchecked.");
    if (itemsMovable)
        add(u"<control>Left mouse button drag</control> changes the order of items by moving selected "
            u"item(s).");
    add(u"<control>Mouse-wheel</control> scrolls the view.");
    add(u"<control>Arrow keys</control>, <control>page-up</control> and <control>page-down</control> move "
        u"the "
        u"selection.");
    add(u"<control>Space</control> checks or unchecks selected item(s).");
    add(u"<control>Home</control> key selects the first item, <control>End</control> selects the last one.");
    // What follows holds for multiple selection only.
    if (!multiSelection) return;
    add(u"<control>Click with Ctrl</control> switches items selection state.");
    add(u"<control>Click with Shift</control> selects all items from the clicked one to the selected one.");
}
