/*
 * Shows menus as windows around a single list and reports the chosen value to whoever opened them.
 * Each opening goes through PrepareAt, which forgets the last choice, measures the rows for the
 * screen and places the window. A sub-menu is a menu owned by its row and linked to its parent
 * while open. Input reaches the inner List, which calls back into the menu; a choice in a sub-menu
 * is recorded in the root, whose closing ends the whole chain. It closes with 1 for a choice and 2
 * for none.
 */
#include "controls/lists/EkMenu.h"

#include "controls/lists/EkWindowMenu.h"
#include "gui/ControlLook.h"
#include "gui/EkStyle.h"
#include "gui/EkWindows.h"
#include "gui/ReadAttributes.h"
#include "io/EkMLParser.h"
#include "richtext/EkSTML.h"

using Event = EkSystemEvent;

// ---- Rows ----

namespace {

constexpr int arrowGap = 12; // pixels beside the arrow of a sub-menu

// An icon in a column of its own, and what stands beside it.
EkString MakeRow(const EkString& icon, const EkString& cell,
                 const EkString& width = u"width=MaxStdIconSizeX") {
    // `icon` and `cell` are inserted as markup, so plain text must be escaped beforehand. An empty
    // icon still takes up its column, which keeps the texts of rows with and without icons
    // aligned.
    return u"<tr padding=0 cellspaces=0 height=100%><td valign=center " + width + u" padding=3>" + icon +
           u"</td>" + cell + u"</tr>";
}

EkContentDataRef MakeContent(const EkString& markup) {
    EkContentDataRef content;
    content->LoadSTMLText(markup);
    content->borders = EkPoint();
    return content;
}

EkString MakeIcon(std::optional<EkStdIcon> icon) {
    if (!icon) return {};
    return u"<img icon=" + GetEnumName(*icon) + u" align=center valign=center>";
}

EkString MakeCell(const EkString& text) { return u"<td valign=center>" + EscapeMarkup(text) + u"</td>"; }

} // namespace

EkMenuItem::EkMenuItem(EkContentDataRef content, int value) : content(std::move(content)), value(value) {}

EkMenuItem::EkMenuItem(const EkString& text, std::optional<EkStdIcon> icon, int value)
    : EkMenuItem(MakeContent(MakeRow(MakeIcon(icon), MakeCell(text))), value) {}

EkMenuItem::EkMenuItem(const EkString& title, const EkString& text, std::optional<EkStdIcon> icon, int value)
    : EkMenuItem(
          MakeContent(MakeRow(MakeIcon(icon), u"<td valign=center autosize=1><p><b>" + EscapeMarkup(title) +
                                                  u"</b><p>" + EscapeMarkup(text) + u"</td>")),
          value) {}

EkMenuItem::EkMenuItem(const EkString& text, const EkBitmap& bitmap, int value) : value(value) {
    auto row = std::make_unique<EkSTML>(MakeRow(u"<img number=0 align=center valign=center>", MakeCell(text),
                                                u"autosize=1")); // it may be wider than icons
    // Supplies the picture for "number=0" in the markup above.
    row->SetImage(0, &bitmap);
    content->SetPainter(std::move(row));
    content->borders = EkPoint();
}

// Defined here because the header declares EkMenuItem before EkMenu is complete, and deleting
// `subMenu` needs the complete type.
EkMenuItem::~EkMenuItem() = default;

// ---- The list in the menu ----

class EkMenu::List : public EkListBoxT<EkMenuItem> {
  public:
    explicit List(EkMenu& menu) : EkListBoxT(&menu, u"list"), menu(menu) {
        SetControlType(EkControlType::NoBackground);
        selectOnMove = skipsDisabled = true;
        savesItems = false;
        scrollBar->SetVisible(false);
    }

    // Rows are as high as the highest one, and go into more columns where the screen is too low.
    void Measure(EkPoint screen) {
        EkStyle& style = GetStyle();
        // What is left of the screen for the list, once the menu's own borders are taken off.
        const EkPoint room{style.RemoveBorders(menu, false, screen.x),
                           style.RemoveBorders(menu, true, screen.y)};
        ControlMeasurer measurer(*this);
        const EkDrawer& drawer = measurer.GetDrawer();
        // Measured anew at each opening, as rows with sub-menus may have come or gone. One such
        // row reserves the space in all rows.
        arrowWidth = 0;
        for (int i = 0; i < GetItemCount(); ++i)
            if (GetItem(i)->subMenu) arrowWidth = GetArrowWidth(drawer);
        int extra = arrowWidth;
        if (itemChecks) extra += style.GetStdSize(EkStdSize::ListBoxItemCheckBoxSize) + 2 * checkMargin;

        constexpr int edges = 4, gap = 2;
        // At least 1, because the height of a row is a divisor below.
        const int usualHeight = std::max(ScaleY(style.GetStdSize(EkStdSize::ListBoxItemHeight)), 1);
        EkPoint row{1, usualHeight};
        for (int i = 0; i < GetItemCount(); ++i) {
            const EkContentData& content = *GetItem(i)->content;
            int width = 0, height = usualHeight - gap;
            // Either the height is fixed and the width follows, or the text gets the width of the
            // screen and reports both the height and the width it really uses.
            if (menu.keepsRowHeight)
                width = content.ComputeWidthForHeight(drawer, height);
            else
                height = content.ComputeHeightForWidth(drawer, std::max(room.x - extra, 1), &width);
            row = {std::max(row.x, width + extra + edges), std::max(row.y, height + gap)};
        }
        // With 600 pixels of room and rows of 20, 30 fit. 70 rows then need (70 + 29) / 30 = 3
        // columns of (70 + 2) / 3 = 24 rows. If only 2 columns fit in the width, the rows stop at
        // 30, and the scroll bar appears because 60 places are too few for 70.
        const int fitting = std::max(room.y / row.y, 1);
        const int widest = std::max((room.x - scrollBar->size.x) / row.x, 1);
        // The lower bound is itself limited by `widest`, since std::clamp must not get a lower
        // bound above the upper one.
        const int columns =
            std::clamp((GetItemCount() + fitting - 1) / fitting, std::min(menu.leastColumns, widest), widest);
        const int rows = std::min((GetItemCount() + columns - 1) / columns, fitting);
        SetItemHeight(row.y, true);
        SetColumnCount(columns);
        scrollBar->SetVisible(rows * columns < GetItemCount());
        // GetContentSize returns this, so PrepareAt measures before it places the menu.
        needed = {row.x * columns, row.y * rows};
    }

    EkPoint GetContentSize() override { return needed; }
    int GetPlasticFlags() override { return 0; }

    bool OnSystemEvent(const Event& event) override {
        if (event.type != Event::KeyDown && event.type != Event::KeyUp)
            return EkListBoxT::OnSystemEvent(event);
        // The menu's own keys act when pressed; their release is consumed too, so it goes no
        // further.
        const bool isDown = event.type == Event::KeyDown;
        switch (event.key) {
        case EkKey::Return:
        case EkKey::Space:
            if (isDown) menu.ExecuteCurrent();
            return true;
        case EkKey::Escape:
            if (isDown) menu.Cancel();
            return true;
        case EkKey::Left:
        case EkKey::Right:
            if (isDown) menu.GoSideways(event);
            return true;
        default:
            return EkListBoxT::OnSystemEvent(event);
        }
    }

    EkStdCursor GetCursorAt(EkPoint, const EkCursor*&) override {
        return GetItemCount() > 0 ? EkStdCursor::Link : EkStdCursor::No;
    }

  protected:
    const EkControl& GetPaintedControl() const override { return menu; }

    void OnItemEvent(const Event& event, int index) override {
        const EkControlPointer self(*this);
        EkListBoxT::OnItemEvent(event, index);
        // Releasing the left button chooses the row. Other events on the current row open its
        // sub-menu, or close the open one if the row has none.
        if (event.type == Event::LeftButtonUp)
            menu.ExecuteCurrent();
        else if (index == GetCurrentItem())
            menu.ShowSubMenu(index);
    }

    void PaintItem(EkDrawer& drawer, EkContentData& content, const EkRect& area, uint8_t state,
                   int index) override {
        // The content gets the row without the arrow's strip: with x2 = 199 and an arrow width of
        // 20 it ends at 179, and the arrow fills 180 to 199.
        EkRect left = area;
        left.x2 -= arrowWidth;
        EkListBoxT::PaintItem(drawer, content, left, state, index);
        const EkBitmap* const arrow = drawer.GetIcon(int(EkStdIcon::Right));
        if (GetItem(index)->subMenu && arrow)
            drawer.DrawBitmap({left.x2 + 1, area.y1, area.x2, area.y2}, *arrow, arrow->GetArea(), 0);
    }

  private:
    static int GetArrowWidth(const EkDrawer& drawer) {
        const EkBitmap* const arrow = drawer.GetIcon(int(EkStdIcon::Right));
        return (arrow ? arrow->GetArea().GetWidth() : 0) + arrowGap;
    }

    EkMenu& menu;
    EkPoint needed;
    int arrowWidth = 0; // 0 without sub-menus
};

// ---- The menu ----

EkMenu::EkMenu(EkControl* owner) : EkWindow(owner, {}, {}), list(new List(*this)) {
    WindowData& window = GetWindow();
    window.menuWindow = true;
    window.autoSaveState = window.moveToScreenCenter = window.movable = false;
    SetControlType(EkControlType::Menu);
    SetCaptionType(EkCaptionType::None);
    SetClientControl(list);
}

EkMenuItem& EkMenu::AddItem(const EkString& text, int value, std::optional<EkStdIcon> icon) {
    return AddItem(std::make_unique<EkMenuItem>(text, icon, value));
}

EkMenuItem& EkMenu::AddItem(std::unique_ptr<EkMenuItem> item) { return list->AddItem(std::move(item)); }

void EkMenu::AddSeparator() {
    EkContentDataRef line;
    line->LoadSTMLText(u"<hline>");
    line->alignment = EkAlignment::Left;
    // Being disabled, it is passed over by ExecuteCurrent, so its value 0 is never reported.
    AddItem(std::make_unique<EkMenuItem>(std::move(line), 0)).enabled = false;
}

EkMenu& EkMenu::AddSubMenu(const EkString& text, std::optional<EkStdIcon> icon) {
    EkMenuItem& item = AddItem(text, 0, icon);
    // The row owns the sub-menu; the returned reference ends with the row, for instance at Clear.
    item.subMenu = std::make_unique<EkMenu>();
    return *item.subMenu;
}

void EkMenu::LoadFromXML(const EkXMLItem& element) {
    // Reads what concerns the list itself; the rows are made below.
    list->LoadFromXML(element);
    for (EkXMLItemIterator items(element, u"item"); const EkXMLItem* const item = items.Next();) {
        std::optional<EkStdIcon> icon;
        if (const EkString* const name = item->FindAttribute(u"icon")) icon = ParseEnum<EkStdIcon>(*name);
        int value = 0;
        ReadInteger(*item, u"id", value);
        EkMenuItem& row = AddItem(item->GetAttributeOrDefault(u"text"), value, icon);
        // Only nested items make a sub-menu, which reads its own rows the same way to any depth.
        if (!item->FindSubItem(u"item")) continue;
        row.subMenu = std::make_unique<EkMenu>();
        row.subMenu->LoadFromXML(*item);
    }
}

void EkMenu::Clear() {
    // Points into the rows, or into a sub-menu that they own, so it must not outlast them.
    executed = nullptr;
    list->Clear();
}

void EkMenu::Open(EkControl& control, EkEventTarget& target, Done done) {
    Prepare(control);
    ShowBlocking(&control, target, ReportValue(std::move(done)));
}

void EkMenu::DropDown(EkControl& owner, EkPoint onScreen, EkEventTarget& target, Done done) {
    SetStyleFrom(&owner);
    PrepareAt(onScreen);
    // Set after PrepareAt, which clears it.
    bar = owner;
    ShowModeless(&owner, target, ReportValue(std::move(done)));
}

EkWindow::Done EkMenu::ReportValue(Done done) {
    // The menu may be gone by the time this runs, so it is held by a pointer that notices. That
    // case and every result but 1 report -1.
    return [menu = EkControlPointerTo<EkMenu>(*this), done = std::move(done)](int result) {
        done(menu && result == 1 ? menu->GetValue() : -1);
    };
}

void EkMenu::Prepare(EkControl& control) {
    SetStyleFrom(&control);
    PrepareAt(GetMenuPlace(control));
}

void EkMenu::PrepareAt(EkPoint onScreen) {
    executed = nullptr;
    openSubMenu = parentMenu = nullptr;
    bar = nullptr;
    // Measured for the screen that `onScreen` lies on. The cast holds because the constructor
    // always makes a List.
    static_cast<List*>(list)->Measure(EkWindows::Get().GetSystem()->GetWorkArea(&onScreen).GetSize());
    PlaceMenu(*this, onScreen);
}

EkMenu& EkMenu::GetRootMenu() {
    EkMenu* menu = this;
    while (menu->parentMenu) menu = menu->parentMenu;
    return *menu;
}

void EkMenu::ShowSubMenu(int index) {
    EkMenuItem* const item = list->GetItem(index);
    // Closing and showing windows can run other code that deletes menus, hence pointers that
    // become null. An index of -1 has no item, so the call merely closes what is open.
    const EkControlPointerTo<EkMenu> self(*this),
        next = item && item->enabled ? item->subMenu.get() : nullptr;
    // Further mouse moves over the same row leave its sub-menu open.
    if (next.Get() == openSubMenu.Get()) return;
    // `openSubMenu` is emptied first, so whatever runs during the closing no longer finds the old
    // one.
    if (const EkControlPointerTo<EkMenu> old = std::exchange(openSubMenu, nullptr)) old->CloseWindow(2);
    if (!self || !next) return;
    next->SetStyleFrom(this);
    // At the right edge of this menu, level with the row: a menu at (100, 50) that is 120 wide,
    // with its list at y = 2 and the row at 40, gives (220, 92).
    next->PrepareAt(position +
                    EkPoint{GetShownSize().x, list->windowPosition.y + list->GetItemRect(index).y1});
    // Only after PrepareAt, which resets it; GetRootMenu climbs along this link.
    next->parentMenu = this;
    openSubMenu = next;
    next->ShowModeless(this);
    // The keys go on moving through this menu.
    if (self) Activate();
}

void EkMenu::ExecuteCurrent() {
    EkMenuItem* const item = list->GetSelectedItem();
    if (!item || !item->enabled) return;
    if (item->subMenu) return ShowSubMenu(list->GetCurrentItem());
    EkMenu& root = GetRootMenu();
    // Kept in the root, as that is the menu whose value the opener receives, and before closing,
    // since the value is read from it afterwards.
    root.executed = item;
    item->OnSelect.Post({item});
    root.CloseWindow(1);
}

void EkMenu::Cancel() {
    EkMenu& root = GetRootMenu();
    // An earlier choice must not remain for GetValue to find.
    root.executed = nullptr;
    root.CloseWindow(2);
}

// Left goes back to the parent, Right into the sub-menu; further on lie the other menus of a bar.
void EkMenu::GoSideways(const Event& event) {
    // The control that the root menu was dropped down from, not a menu. After Open it is null, and
    // keys without a use here then do nothing.
    const EkControlPointer root = GetRootMenu().bar;
    if (event.key == EkKey::Left && parentMenu) {
        // No row has the index -1, so the parent just closes this menu.
        parentMenu->ShowSubMenu(-1);
    } else if (const EkMenuItem* const item = list->GetSelectedItem();
               event.key == EkKey::Right && item && item->subMenu && item->enabled) {
        ShowSubMenu(list->GetCurrentItem());
        // ShowSubMenu leaves the keys with this menu, so the sub-menu has to be activated
        // separately, also when the mouse had already opened it.
        if (openSubMenu) openSubMenu->Activate();
    } else if (root) {
        ForwardEvent(*root, event);
    }
}

bool EkMenu::OnSystemEvent(const Event& event) {
    if (event.type == Event::WindowFocus && !event.gained) {
        // Within the chain the focus follows the mouse.
        EkMenu& root = GetRootMenu();
        // Climbs from the newly focused window through its owners. A sub-menu is owned by the menu
        // that opened it and so leads to the root; any other window ends at null, and the whole
        // menu is cancelled.
        const EkWindow* now = event.other;
        while (now && now != &root) now = now->GetOwner();
        // A root that is already hidden is left alone, since Cancel would clear the choice it
        // still has to report.
        if (!now && root.IsWindowVisible()) root.Cancel();
        return true;
    }
    if (event.type == Event::Hidden) list->SetCurrentItem(0); // it begins anew the next time
    // One that is only hidden would come back with its parent.
    if (event.type == Event::Hidden)
        if (const EkControlPointerTo<EkMenu> open = std::exchange(openSubMenu, nullptr)) open->CloseWindow(2);
    return EkWindow::OnSystemEvent(event);
}
