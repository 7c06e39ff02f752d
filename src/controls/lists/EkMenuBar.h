#pragma once

#include "controls/lists/EkMenu.h"

struct EkOnMenuParams {
    EkObject* sender = nullptr;
    EkMenu* menu = nullptr;   // null for an item of the bar that has none
    EkObject* item = nullptr; // an EkMenuItem, or the item of the bar
    EkEventProcessor* processor = nullptr;
};

// A row of items that drop down a menu each, or act as buttons:
//
//     <menubar>
//      <item text="File"><item text="Open" icon="load" id="1"/><item text="Recent"><item .../></item></item>
//      <item text="Help"/>
//     </menubar>
class EkMenuBar : public EkControl {
  public:
    struct Item : EkObject {
        EkContentDataRef content;
        std::unique_ptr<EkMenu> menu; // null: a button
        bool enabled = true;
        EkTypedReference data;
        EkEvent<EkOnNotifyParams> OnClick; // of a button

      private:
        friend class EkMenuBar;
        int width = 0;
    };

    explicit EkMenuBar(EkControl* parent, EkString id = {});

    Item& AddItem(EkContentDataRef content, std::unique_ptr<EkMenu> menu = nullptr);
    const EkList<std::unique_ptr<Item>>& GetItems() const { return items; }
    EkRect GetItemRect(int index);
    int GetItemAt(EkPoint point); // -1: none
    int GetActiveItem() const { return active; }
    void SetActiveItem(int index); // -1: none

    EkEvent<EkOnMenuParams> OnMenu; // something was chosen

    void LoadFromXML(const EkXMLItem& element) override;
    EkPoint GetContentSize() override;
    void Paint(EkDrawer& drawer) override;
    bool OnSystemEvent(const EkSystemEvent& event) override;
    EkStdCursor GetCursorAt(EkPoint point, const EkCursor*& custom) override;

  private:
    int MeasureItems();
    void OnMouse(const EkSystemEvent& event);
    void OpenItemMenu(int index);
    void OnMenuClosed(EkMenu* menu, int value);

    EkList<std::unique_ptr<Item>> items;
    int active = -1;
    bool opensMenus = false; // moving across the bar opens one after the other
    EkControlPointerTo<EkMenu> openMenu;
};
