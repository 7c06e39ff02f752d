/*
 * Lays out a row of labels, tracks one active item and drops down its menu below the bar.
 * MeasureItems stores the item widths from which GetItemRect derives positions, and painting, hit
 * tests and menu placement go through GetItemRect. Mouse and keys end in SetActiveItem, which
 * closes the menu of the former item, repaints and has OpenItemMenu drop the next one if
 * opensMenus is set. A closing menu reports to OnMenuClosed, which compares it with openMenu to
 * tell a real end from a switch to a neighbour.
 */
#include "controls/lists/EkMenuBar.h"

#include "gui/ControlLook.h"
#include "gui/EkStyle.h"
#include "io/EkXMLItem.h"

using Event = EkSystemEvent;

EkMenuBar::EkMenuBar(EkControl* parent, EkString id) : EkControl(parent, std::move(id)) {
    SetControlType(EkControlType::MenuBar);
    ApplyDefaultSize();
}

EkMenuBar::Item& EkMenuBar::AddItem(EkContentDataRef content, std::unique_ptr<EkMenu> menu) {
    auto item = std::make_unique<Item>();
    item->content = std::move(content);
    item->menu = std::move(menu);
    Item& added = *items.Add(std::move(item));
    Refresh();
    return added;
}

void EkMenuBar::LoadFromXML(const EkXMLItem& element) {
    EkControl::LoadFromXML(element);
    for (EkXMLItemIterator all(element, u"item"); const EkXMLItem* const item = all.Next();) {
        std::unique_ptr<EkMenu> menu;
        // One element serves twice: its sub-items make the menu, its own attributes the label.
        // Without sub-items the pointer stays null and the item is a button.
        if (item->FindSubItem(u"item")) {
            menu = std::make_unique<EkMenu>();
            menu->LoadFromXML(*item);
        }
        EkContentDataRef content =
            EkContentDataRef::ConstructText({}, EkDrawer::TextMiddle | EkDrawer::SingleLine);
        content.LoadFromXML(*item);
        AddItem(std::move(content), std::move(menu));
    }
}

// Returns the height of the highest one.
int EkMenuBar::MeasureItems() {
    ControlMeasurer measurer(*this);
    int height = 0;
    for (const auto& item : items) {
        const EkPoint size = item->content->ComputeSize(measurer.GetDrawer());
        item->width = size.x;
        height = std::max(height, size.y);
    }
    return height;
}

EkPoint EkMenuBar::GetContentSize() {
    if (items.empty()) return {};
    // Measuring comes first, since GetItemRect adds up the stored widths, which are 0 until then.
    const int height = MeasureItems();
    return {GetItemRect(items.GetCount() - 1).x2 + 1 - clientRect.x1, height};
}

// Neighbours overlap like tabs.
EkRect EkMenuBar::GetItemRect(int index) {
    // With widths 40 and 30, sides of 10 together and an overlap of 4, item 1 starts at 40 + 10 -
    // 4 = 46 and ends at 46 + 30 + 10 - 1 = 85, both edges included.
    EkStyle& style = GetStyle();
    const int sides =
        style.GetStdSize(EkStdSize::MenuBarLeftSize) + style.GetStdSize(EkStdSize::MenuBarRightSize);
    int x = clientRect.x1;
    for (int i = 0; i < index; ++i)
        x += items[size_t(i)]->width + sides - style.GetStdSize(EkStdSize::MenuBarOverlapSize);
    return {x, clientRect.y1, x + items[size_t(index)]->width + sides - 1, clientRect.y2};
}

int EkMenuBar::GetItemAt(EkPoint point) {
    // Where two items overlap, the left one wins.
    for (int i = 0; i < items.GetCount(); ++i)
        if (GetItemRect(i).Contains(point)) return i;
    return -1;
}

void EkMenuBar::Paint(EkDrawer& drawer) {
    const EkClipScope clip(drawer, clientRect);
    const auto paint = [&](int index) {
        const Item& item = *items[size_t(index)];
        EkRect area = GetItemRect(index);
        const uint8_t state = drawer.GetDrawState();
        if (!item.enabled) drawer.SetDrawState(state & uint8_t(~DrawerStyle::Enabled));
        GetStyle().PaintMenuBarItem(*this, drawer, {area.x1, 0, area.x2, GetShownSize().y - 1},
                                    index == active);
        area.x1 += GetStyle().GetStdSize(EkStdSize::MenuBarLeftSize);
        area.x2 -= GetStyle().GetStdSize(EkStdSize::MenuBarRightSize);
        item.content->Draw(drawer, area);
        drawer.SetDrawState(state);
    };
    for (int i = 0; i < items.GetCount(); ++i)
        if (i != active) paint(i);
    if (active >= 0) paint(active); // above its neighbours
}

void EkMenuBar::SetActiveItem(int index) {
    if (index >= items.GetCount()) return;
    // openMenu is emptied before the window closes, so OnMenuClosed doesn't take this for a choice
    // or an end, and opensMenus stays set. Staying on the same item closes its menu only once
    // opensMenus is off, as after a second press.
    if (index != active || !opensMenus)
        if (const EkControlPointerTo<EkMenu> old = std::exchange(openMenu, nullptr)) old->CloseWindow(2);
    hasOpenPopupMenu = openMenu;
    if (index != active) {
        active = index;
        Invalidate();
        PostChangeEvent();
    }
    OpenItemMenu(index);
}

void EkMenuBar::OpenItemMenu(int index) {
    // A menu still open blocks here, so a mouse move within the same item doesn't drop it again.
    if (!opensMenus || index < 0 || openMenu || !items[size_t(index)]->enabled || !items[size_t(index)]->menu)
        return;
    EkMenu& menu = *items[size_t(index)]->menu;
    openMenu = menu;
    hasOpenPopupMenu = true;
    const EkPoint corner = GetScreenPosition();
    menu.DropDown(
        *this, {corner.x + GetItemRect(index).x1, corner.y + GetShownSize().y}, *this,
        [this, closed = EkControlPointerTo<EkMenu>(menu)](int value) { OnMenuClosed(closed, value); });
}

// One that made room for the next is not the end of it.
void EkMenuBar::OnMenuClosed(EkMenu* menu, int value) {
    if (!menu || menu != openMenu) return;
    openMenu = nullptr;
    hasOpenPopupMenu = opensMenus = false;
    // Closed without a choice, the item stays active, but moving along the bar opens nothing more.
    if (value != -1 || menu->GetExecutedItem()) {
        OnMenu.Post({this, menu, menu->GetExecutedItem()});
        SetActiveItem(-1);
    }
}

void EkMenuBar::OnMouse(const Event& event) {
    const bool isPress = event.type == Event::LeftButtonDown;
    // Only x counts: the height is taken from the middle of the bar.
    const int index = GetItemAt({GetPoint(event).x, (clientRect.y1 + clientRect.y2) / 2});
    if (isPress) opensMenus = !opensMenus;
    // A press on the item whose menu is open has just turned opensMenus off, so SetActiveItem
    // closes that menu.
    if (index < 0 || items[size_t(index)]->menu || !isPress) return SetActiveItem(index);
    Item& button = *items[size_t(index)];
    if (button.enabled) {
        button.OnClick.Post({&button});
        OnMenu.Post({this, nullptr, &button});
    }
    opensMenus = false;
    SetActiveItem(-1);
}

bool EkMenuBar::OnSystemEvent(const Event& event) {
    const bool isMine = event.key == EkKey::Return || event.key == EkKey::Left || event.key == EkKey::Right;
    switch (event.type) {
    case Event::LeftButtonDown:
    case Event::MouseMove:
        OnMouse(event);
        return true;
    case Event::MouseLeave:
        if (!HasFocus() && !opensMenus) SetActiveItem(-1);
        break;
    case Event::KeyDown:
        if (isMine && event.key == EkKey::Return) {
            opensMenus = true;
            OpenItemMenu(active);
        } else if (isMine) {
            // No wrap at the ends: Right on the last item stays there, and with none active, Left
            // gives -2 and so item 0.
            SetActiveItem(std::clamp(active + (event.key == EkKey::Left ? -1 : 1), 0, items.GetCount() - 1));
        }
        if (isMine) return true;
        [[fallthrough]];
    case Event::FocusGained:
        if (active < 0) SetActiveItem(0);
        break;
    case Event::KeyUp:
        // Return, Left and Right are consumed on release too, so that the base class sees neither
        // half.
        if (isMine) return true;
        break;
    case Event::FocusLost:
        SetActiveItem(-1);
        break;
    default:
        break;
    }
    return EkControl::OnSystemEvent(event);
}

EkStdCursor EkMenuBar::GetCursorAt(EkPoint point, const EkCursor*& custom) {
    const int index = GetItemAt(point);
    return index >= 0 && items[size_t(index)]->enabled ? EkStdCursor::Link
                                                       : EkControl::GetCursorAt(point, custom);
}
