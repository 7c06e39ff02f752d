#pragma once

#include "controls/lists/EkListBoxT.h"
#include "gui/EkWindow.h"

class EkMenu;

// A row of a menu. Its texts are plain, whatever characters they have.
class EkMenuItem : public EkObject, public RowState {
  public:
    EkMenuItem(EkContentDataRef content, int value);
    EkMenuItem(const EkString& text, std::optional<EkStdIcon> icon, int value);
    // Two lines, the first one in bold.
    EkMenuItem(const EkString& title, const EkString& text, std::optional<EkStdIcon> icon, int value);
    // The caller keeps the bitmap.
    EkMenuItem(const EkString& text, const EkBitmap& bitmap, int value);
    ~EkMenuItem() override;

    EkString GetText() const { return content->GetText(); }
    EkContentDataRef GetContent() const { return content; }

    EkContentDataRef content;
    int value;
    std::unique_ptr<EkMenu> subMenu;
    EkTypedReference data;
    EkEvent<EkOnNotifyParams> OnSelect; // the user has chosen it
};

// A menu, a window of its own that closes at a press anywhere else:
//
//     menu.AddItem(u"Copy", 1, EkStdIcon::ClipboardCopy);
//     menu.AddSeparator();
//     menu.AddSubMenu(u"Channels").AddItem(u"Left", 2);
//     menu.Open(control, *this, [this](int value) { if (value == 1) Copy(); });     // -1: nothing chosen
//
// The menu above is a member of its user. One that is made for a single use is handed over:
//
//     auto menu = std::make_unique<EkMenu>();
//     ...
//     OpenMenu(std::move(menu), control, *this, [this](int value) {...});
class EkMenu : public EkWindow {
  public:
    using Done = std::function<void(int value)>;

    explicit EkMenu(EkControl* owner = nullptr);

    EkMenuItem& AddItem(const EkString& text, int value, std::optional<EkStdIcon> icon = {});
    EkMenuItem& AddItem(std::unique_ptr<EkMenuItem> item);
    void AddSeparator();
    EkMenu& AddSubMenu(const EkString& text, std::optional<EkStdIcon> icon = {});
    void Clear();
    // Texts break their lines to fit into rows of the usual height, not into the width of the screen.
    bool keepsRowHeight = false;
    int leastColumns = 1; // more where the screen is too low for its rows
    // Its rows, their checks and which one is highlighted.
    EkListBoxT<EkMenuItem>& GetList() { return *list; }

    // At the mouse while that is over the control, else below the control. `done` hears the value of the
    // chosen row, or -1, unless the target has died.
    void Open(EkControl& control, EkEventTarget& target, Done done);
    // The same for bars of menus: the mouse still reaches the bar, which gets the keys Left and Right that
    // the menu has no use for.
    void DropDown(EkControl& bar, EkPoint onScreen, EkEventTarget& target, Done done);
    // The row that was chosen last, also in a sub-menu. Null: none.
    EkMenuItem* GetExecutedItem() const { return executed; }
    // -1: nothing was chosen.
    int GetValue() const { return executed ? executed->value : -1; }

    void ExecuteCurrent();
    void Cancel();

    // Adds a row for each "item", with a sub-menu where that has some of its own.
    void LoadFromXML(const EkXMLItem& element) override;
    bool OnSystemEvent(const EkSystemEvent& event) override;

  private:
    class List;
    friend class List;
    template <class Target>
    friend void OpenMenu(std::unique_ptr<EkMenu> menu, EkControl& control, Target& target, Done done);

    EkWindow::Done ReportValue(Done done);
    void Prepare(EkControl& control);
    void PrepareAt(EkPoint onScreen);
    EkMenu& GetRootMenu();
    // Of a row; closes what was open before.
    void ShowSubMenu(int index);
    void GoSideways(const EkSystemEvent& event);

    EkListBoxT<EkMenuItem>* const list;
    EkMenuItem* executed = nullptr;
    EkControlPointerTo<EkMenu> parentMenu, openSubMenu;
    EkControlPointer bar; // that it was opened from
};

// The menu is deleted after `done`.
template <class Target>
void OpenMenu(std::unique_ptr<EkMenu> menu, EkControl& control, Target& target, EkMenu::Done done) {
    menu->Prepare(control);
    OpenDialog(std::move(menu), control, target, [done = std::move(done)](EkMenu* closed, int result) {
        done(closed && result == 1 ? closed->GetValue() : -1);
    });
}
