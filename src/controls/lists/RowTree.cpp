#include "controls/lists/RowTree.h"

#include "foundation/Translate.h"
#include "gui/EkLayoutSide.h"
#include "gui/EkStyle.h"
#include "gui/ReadAttributes.h"

using Event = EkSystemEvent;

namespace {

// Pixels, before the style scales them. Each level has a column for the lines and boxes of its children.
constexpr int leftMargin = 2, indent = 14;
constexpr int lineOffset = 5; // from the left edge of the column
constexpr int lineGap = 4;    // between a line and what it points to
constexpr int expanderSize = 9, checkGap = 4;

} // namespace

// ---- Items ----

bool TreeItem::IsInside(const TreeItem& branch) const {
    const TreeItem* item = this;
    while (item && item != &branch) item = item->parent;
    return item;
}

int TreeItem::GetLevel() const {
    int level = 0;
    for (const TreeItem* item = parent; item; item = item->parent) ++level;
    return level;
}

TreeItem& TreeItem::Insert(int index, std::unique_ptr<TreeItem> child) {
    child->parent = this;
    return *children[size_t(children.Insert(index, std::move(child)))];
}

TreeItem* RowTree::FindChildByText(const TreeItem& parent, std::u16string_view text) {
    if (text.empty()) return nullptr;
    TreeItem* folded = nullptr;
    for (const auto& child : parent.children) {
        const EkString known = child->GetText();
        if (known == text) return child.get();
        if (!folded && CompareTextNoCase(known, text) == 0) folded = child.get();
    }
    return folded;
}

// ---- The control ----

RowTree::RowTree(EkControl* parent, EkString id)
    : EkControl(parent, std::move(id)),
      scrollBar(new EkScrollBar(this, u"VScrollBar", EkScrollBar::Vertical)),
      itemHeight(GetStyle().GetStdSize(EkStdSize::TreeItemHeight)),
      checkBoxSize(GetStyle().GetStdSize(EkStdSize::TreeItemCheckBoxSize)) {
    SetControlType(EkControlType::TreeControl);
    showPressed = false;
    scrollBar->OnChange.AddHandler(*this, [this] {
        const auto& shown = GetShownItems();
        if (size_t(scrollBar->GetPosition()) < shown.size())
            SetFirstVisible(shown[size_t(scrollBar->GetPosition())]);
    });
    (new EkLayoutRight(this))->AddControl(*scrollBar);
    ApplyDefaultSize();
}

void RowTree::LoadFromXML(const EkXMLItem& element) {
    EkControl::LoadFromXML(element);
    ReadFlag(element, u"showroot", showRoot);
    ReadFlag(element, u"itemchecks", itemChecks);
    ReadExtent(element, u"itemheight", itemHeight);
    ReadExtent(element, u"minvisiblerows", minimalVisibleRows);
    Actualise();
}

void RowTree::SetItemHeight(int height) {
    itemHeight = height;
    Actualise();
}

int RowTree::GetItemHeight() const { return std::max(ScaleY(itemHeight), 1); }

void RowTree::SetRootItem(std::unique_ptr<TreeItem> item) {
    OnItemsGone();
    selected = top = nullptr;
    root = std::move(item);
    Actualise();
}

void RowTree::RemoveItem(TreeItem& item, bool notify) {
    TreeItem* const parent = item.parent;
    if (!parent) {
        SetRootItem(nullptr);
        if (notify) OnSelectionChange.Post({this});
        return;
    }
    const int row = GetRow(&item);
    if (selected && selected->IsInside(item))
        SetSelectedItem(row > 0 ? rows[size_t(row - 1)] : parent, notify);
    if (top && top->IsInside(item)) top = nullptr;
    OnItemsGone();
    std::erase_if(parent->children, [&](const auto& child) { return child.get() == &item; });
    Actualise();
}

// ---- What is shown ----

void RowTree::Actualise() {
    isStale = true;
    Invalidate();
}

void RowTree::Arrange() {
    EkControl::Arrange();
    isStale = true;
}

void RowTree::AddRows(TreeItem& item) {
    item.row = int(rows.size());
    rows.push_back(&item);
    if (item.isOpen)
        for (const auto& child : item.children) AddRows(*child);
}

void RowTree::UpdateLayout() {
    if (!std::exchange(isStale, false)) return;
    rows.clear();
    if (root && showRoot) AddRows(*root);
    if (root && !showRoot)
        for (const auto& child : root->children) AddRows(*child);
    const bool isDefault = !selected && !rows.empty();
    if (isDefault) Mark(rows.front());

    const int page = GetPageRows(), count = int(rows.size());
    if (page == 0) return;
    int first = std::max(GetRow(top), 0);
    // Nobody has scrolled yet: the selection must be seen.
    if (const int row = GetRow(selected); row >= 0 && (isDefault || !std::exchange(wasSeen, true)))
        first = std::clamp(first, row - page + 1, row);
    first = std::clamp(first, 0, std::max(count - page, 0));
    top = count > 0 ? rows[size_t(first)] : nullptr;
    scrollBar->SetRange(0, std::max(count - 1, 0), first, page);
}

const std::vector<TreeItem*>& RowTree::GetShownItems() {
    UpdateLayout();
    return rows;
}

// -1 when it isn't among those that open branches show.
int RowTree::GetRow(const TreeItem* item) {
    UpdateLayout();
    const bool isShown =
        item && item->row >= 0 && size_t(item->row) < rows.size() && rows[size_t(item->row)] == item;
    return isShown ? item->row : -1;
}

TreeItem* RowTree::GetFirstVisible() {
    UpdateLayout();
    return top;
}

void RowTree::SetFirstVisible(TreeItem* item) {
    UpdateLayout();
    if (!item || item == top || (item == root.get() && !showRoot)) return;
    top = item;
    OpenAncestors(*item);
    OnScroll.Post({this});
}

void RowTree::ScrollToItem(TreeItem* item) {
    if (!item) return;
    const int row = GetRow(item), first = GetRow(top), page = GetPageRows();
    if (row < first)
        SetFirstVisible(item);
    else if (page > 0 && row >= first + page)
        SetFirstVisible(rows[size_t(row - page + 1)]);
}

TreeItem* RowTree::GetItemAt(int y) {
    const int row = std::max(GetRow(GetFirstVisible()), 0) + (y - clientRect.y1) / GetItemHeight();
    return row >= 0 && size_t(row) < rows.size() ? rows[size_t(row)] : nullptr;
}

EkRect RowTree::GetItemRect(const TreeItem& item) {
    const int row = GetRow(&item) - std::max(GetRow(GetFirstVisible()), 0), height = GetItemHeight();
    if (GetRow(&item) < 0 || row < 0 || row > GetPageRows()) return {};
    return EkRect::FromSize(clientRect.x1, clientRect.y1 + row * height, clientRect.GetWidth(), height);
}

void RowTree::InvalidateItem(const TreeItem* item) {
    if (!item) return;
    if (const EkRect area = GetItemRect(*item); !area.IsEmpty()) InvalidateRect(area);
}

// ---- Selection and branches ----

TreeItem* RowTree::GetSelectedItem() {
    UpdateLayout();
    return selected;
}

void RowTree::SetSelectedItem(TreeItem* item, bool notify) {
    if (item == selected) return;
    InvalidateItem(selected);
    Mark(item);
    InvalidateItem(selected);
    if (notify) OnSelectionChange.Post({this});
}

void RowTree::ToggleOpen(TreeItem& item) {
    if (!item.HasChildren()) return;
    if (item.isOpen) {
        CloseBranch(item);
    } else {
        item.isOpen = true;
        item.OnOpen();
        Actualise();
        // As much of the branch as there is room for.
        if (!item.children.empty()) ScrollToItem(item.children.back().get());
        ScrollToItem(&item);
    }
    Actualise();
    OnOpenChanged(item);
}

void RowTree::CloseBranch(TreeItem& item) {
    if (selected && selected != &item && selected->IsInside(item)) Mark(&item);
    if (top && top != &item && top->IsInside(item)) top = nullptr;
    item.isOpen = false;
    const int count = item.children.GetCount();
    item.OnClose();
    if (item.children.GetCount() < count) OnItemsGone();
    Actualise();
}

void RowTree::Mark(TreeItem* item) {
    selected = item;
    OnSelected();
}

void RowTree::OpenAncestors(TreeItem& item) {
    for (TreeItem* parent = item.parent; parent; parent = parent->parent) parent->isOpen = true;
    Actualise();
}

void RowTree::ToggleCheck(TreeItem& item) {
    if (!item.enabled) return;
    item.check = item.check == EkCheckBoxState::Off ? EkCheckBoxState::On : EkCheckBoxState::Off;
    InvalidateItem(&item);
    OnCheckChanged(item);
}

// ---- Mouse and keys ----

bool RowTree::OnSystemEvent(const Event& event) {
    if (!root) return EkControl::OnSystemEvent(event);
    UpdateLayout();
    switch (event.type) {
    case Event::LeftButtonDown:
    case Event::LeftDoubleClick:
        return OnPress(event) || EkControl::OnSystemEvent(event);
    case Event::MouseWheel:
        if (scrollBar->IsShown()) return scrollBar->OnSystemEvent(event);
        if (const int steps = event.GetWheelSteps(); steps && selected)
            SelectRow(GetRow(selected) + (steps > 0 ? -1 : 1));
        return true;
    case Event::KeyDown:
        return OnKeyDown(event) || EkControl::OnSystemEvent(event);
    case Event::KeyUp:
        return event.key == EkKey::Return || event.key == EkKey::Up || event.key == EkKey::Down ||
               (event.key >= EkKey::Space && event.key <= EkKey::Home) || EkControl::OnSystemEvent(event);
    default:
        return EkControl::OnSystemEvent(event);
    }
}

bool RowTree::OnPress(const Event& event) {
    const EkPoint point = GetPoint(event);
    if (!clientRect.Contains(point)) return false;
    if (TreeItem* const checked = FindCheckBox(point)) {
        ToggleCheck(*checked);
    } else if (TreeItem* const branch = FindExpander(point)) {
        ToggleOpen(*branch);
    } else if (TreeItem* const item = GetItemAt(point.y)) {
        SetSelectedItem(item, true);
        if (event.type == Event::LeftDoubleClick) ToggleOpen(*item);
    }
    return true;
}

bool RowTree::OnKeyDown(const Event& event) {
    const int row = GetRow(selected), last = int(rows.size()) - 1, page = GetPageRows();
    switch (event.key) {
    case EkKey::Space:
        if (selected && HasCheckBox(*selected)) {
            ToggleCheck(*selected);
            return true;
        }
        [[fallthrough]];
    case EkKey::Return:
        if (selected) ToggleOpen(*selected);
        return true;
    case EkKey::PageUp:
        if (selected) SelectRow(std::max(row - page, 0));
        return true;
    case EkKey::PageDown:
        if (selected) SelectRow(std::min(row + page, last));
        return true;
    case EkKey::End:
        SelectRow(last);
        if (selected) SetFirstVisible(selected);
        return true;
    case EkKey::Home:
        SelectRow(0);
        return true;
    case EkKey::Up:
        if (selected) SelectRow(row - 1);
        return true;
    case EkKey::Down:
        if (selected) SelectRow(row + 1);
        return true;
    default:
        return false;
    }
}

// Above the first row of a tree without its root lies the root.
void RowTree::SelectRow(int row) {
    if (row < (showRoot ? 0 : -1) || row >= int(rows.size())) return;
    TreeItem* const item = row < 0 ? root.get() : rows[size_t(row)];
    SetSelectedItem(item, true);
    if (row >= 0) ScrollToItem(item);
}

int RowTree::GetContentX(const TreeItem& item) const {
    return clientRect.x1 + (item.GetLevel() + showRoot) * ScaleX(indent) + ScaleX(leftMargin);
}

TreeItem* RowTree::FindCheckBox(EkPoint point) {
    TreeItem* const item = GetItemAt(point.y);
    if (!item || !HasCheckBox(*item)) return nullptr;
    const int x = GetContentX(*item);
    return point.x >= x && point.x <= x + checkBoxSize ? item : nullptr;
}

TreeItem* RowTree::FindExpander(EkPoint point) {
    TreeItem* const item = GetItemAt(point.y);
    if (!item || !item->HasChildren()) return nullptr;
    const int end = GetContentX(*item);
    return point.x >= end - ScaleX(indent) && point.x <= end ? item : nullptr;
}

EkStdCursor RowTree::GetCursorAt(EkPoint point, const EkCursor*& custom) {
    const bool isBox = clientRect.Contains(point) && (FindCheckBox(point) || FindExpander(point));
    return isBox ? EkStdCursor::Link : EkControl::GetCursorAt(point, custom);
}

// ---- Painting ----

void RowTree::Paint(EkDrawer& drawer) {
    UpdateLayout();
    const EkClipScope clip(drawer, clientRect);
    const EkRect seen = drawer.GetClipRect();
    const int first = std::max(GetRow(top), 0);
    for (int i = first; i < std::min(first + GetPageRows() + 1, int(rows.size())); ++i) {
        const EkRect area = GetItemRect(*rows[size_t(i)]);
        if (area.Intersection(seen).IsEmpty()) continue;
        const EkClipScope rowClip(drawer, area);
        PaintItem(drawer, {area.x1 + 2, area.y1, area.x2 - 2, area.y2}, *rows[size_t(i)]);
    }
}

void RowTree::PaintItem(EkDrawer& drawer, const EkRect& area, TreeItem& item) {
    const uint8_t saved = drawer.GetDrawState();
    drawer.SetDrawState(item.enabled ? GetDrawState() : GetDrawState() & uint8_t(~DrawerStyle::Enabled));
    const bool isSelected = &item == selected;
    GetStyle().PaintItemBackground(*this, drawer, area, isSelected && item.enabled, isSelected);
    if (drawLines) PaintLines(drawer, area, item);
    EkRect rest = area;
    rest.x1 = GetContentX(item);
    if (HasCheckBox(item)) {
        const int y = area.y1 + area.GetHeight() / 2 - checkBoxSize / 2;
        const EkRect box = EkRect::FromSize(rest.x1, y, checkBoxSize, checkBoxSize);
        GetStyle().PaintCheckBox(drawer, item.check, box);
        rest.x1 = box.x2 + ScaleX(checkGap);
    }
    item.GetContent()->Draw(drawer, rest);
    drawer.SetDrawState(saved);
}

void RowTree::PaintLines(EkDrawer& drawer, const EkRect& area, TreeItem& item) {
    const auto isLast = [](const TreeItem& one) {
        return !one.parent || one.parent->children.back().get() == &one;
    };
    EkStyle& style = GetStyle();
    const int contentX = GetContentX(item), middle = (area.y1 + area.y2) / 2;
    const int column = ScaleX(indent), size = ScaleX(expanderSize), half = size / 2;
    int x = contentX - column + ScaleX(lineOffset);
    style.PaintTreeLine(*this, drawer, {x, area.y1}, {x, isLast(item) ? middle : area.y2});
    style.PaintTreeLine(*this, drawer, {x, middle}, {contentX - ScaleX(lineGap), middle});
    if (item.HasChildren())
        style.PaintTreeExpander(*this, drawer,
                                EkRect{x - half, middle - half, x - half + size, middle - half + size},
                                item.isOpen);
    for (const TreeItem* above = item.parent; above && (showRoot || above->parent); above = above->parent) {
        x -= column;
        if (!isLast(*above)) style.PaintTreeLine(*this, drawer, {x, area.y1}, {x, area.y2});
    }
}

// ---- What is kept with the window ----

namespace {

void StorePath(const TreeItem* item, EkXMLItem& element, const EkString& name) {
    std::vector<EkString> path;
    for (; item && item->GetParent(); item = item->GetParent())
        if (EkString text = item->GetText(); !text.IsEmpty()) path.push_back(std::move(text));
    EkXMLItem& stored = element.AppendSubItem(name);
    for (; !path.empty(); path.pop_back()) stored.AppendSubItem(u"item").SetAttribute(u"id", path.back());
}

} // namespace

bool RowTree::StoreState(EkXMLItem& element) {
    bool hasStored = EkControl::StoreState(element);
    if (!root) return hasStored;
    StorePath(GetSelectedItem(), element, u"selected");
    StorePath(GetFirstVisible(), element, u"firstvisible");
    if (!showRoot) root->isOpen = true;
    StoreItemState(*root, element);
    return true;
}

// Only what is open can have children that were never looked for.
bool RowTree::StoreItemState(TreeItem& item, EkXMLItem& element) {
    bool hasStored = false;
    if (itemChecks && item.check != EkCheckBoxState::Off) {
        element.SetAttributeInteger(u"check", 1);
        hasStored = true;
    }
    if (item.isOpen) {
        element.SetAttributeInteger(u"open", 1);
        hasStored = true;
    } else if (!itemChecks) {
        return hasStored;
    }
    for (const auto& child : item.children) {
        const EkString text = child->GetText();
        if (text.IsEmpty()) continue;
        EkXMLItem& stored = element.AppendSubItem(u"item");
        stored.SetAttribute(u"id", text);
        if (StoreItemState(*child, stored))
            hasStored = true;
        else
            stored.Delete();
    }
    return hasStored;
}

void RowTree::LoadState(const EkXMLItem& element) {
    EkControl::LoadState(element);
    if (!root) return;
    selected = top = nullptr;
    OnItemsGone();
    ResetItemStates(*root);
    LoadItemState(*root, element);
    Actualise();
    Mark(&ResolvePath(element, u"selected"));
    top = &ResolvePath(element, u"firstvisible");
    if (top == root.get() && !showRoot) top = nullptr;
    wasSeen = true;
    OnSelectionChange.Post({this});
}

void RowTree::ResetItemStates(TreeItem& item) {
    item.check = EkCheckBoxState::Off;
    item.isOpen = false;
    item.OnClose();
    for (const auto& child : item.children) ResetItemStates(*child);
}

void RowTree::LoadItemState(TreeItem& item, const EkXMLItem& element) {
    RowState saved;
    saved.LoadFromXML(element);
    if (itemChecks) item.check = saved.check;
    int open = 0;
    ReadInteger(element, u"open", open);
    item.isOpen = open != 0;
    if (item.isOpen) item.OnOpen();
    for (EkXMLItemIterator items(element, u"item"); const EkXMLItem* const stored = items.Next();)
        if (TreeItem* const child = FindChildByText(item, stored->GetAttributeOrDefault(u"id")))
            LoadItemState(*child, *stored);
}

// As far as the names still lead.
TreeItem& RowTree::ResolvePath(const EkXMLItem& element, std::u16string_view name) {
    TreeItem* item = root.get();
    const EkXMLItem* const path = element.FindSubItem(name);
    if (!path) return *item;
    for (EkXMLItemIterator items(*path, u"item"); const EkXMLItem* const step = items.Next();) {
        TreeItem* const child = FindChildByText(*item, step->GetAttributeOrDefault(u"id"));
        if (!child) break;
        item = child;
    }
    return *item;
}

void RowTree::StoreHelp(EkXMLItem& element) const {
    EkControl::StoreHelp(element);
    element.SetAttribute(u"controlname", Translate(u"Tree-control"));
    for (const EkString& line : {
             EkString(
                 u"<control>Left mouse button</control> selects an item. If you click on a check-box, the "
                 u"item will be checked/unchecked."),
             EkString(
                 u"<control>Mouse-wheel</control>, <control>up</control> and <control>down</control> arrow "
                 u"keys, <control>page-up</control> and <control>page-down</control> move the selection."),
             EkString(u"<control>Enter</control> opens/closes selected item."),
             EkString(u"<control>Space</control> checks or unchecks selected item."),
             EkString(
                 u"<control>Home</control> key selects the topmost item, <control>End</control> selects the "
                 u"last one."),
         })
        element.AppendSubItem(u"controlitem").SetText(Translate(line));
}
