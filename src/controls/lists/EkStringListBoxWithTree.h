#pragma once

#include "controls/lists/EkListBox.h"
#include "controls/lists/EkTreeControl.h"
#include "gui/EkPanel.h"
#include "gui/EkWindow.h"

#include <map>

class EkSplitter;

// One out of many texts that lie in groups: a tree of the groups beside the texts of the selected one.
// Without any group, one list of all.
class EkStringListBoxWithTree : public EkPanel {
  public:
    EkStringListBoxWithTree(EkControl* parent, EkString id, const EkString& rootCaption);

    // The last part is the text, those before it name its group from the top down.
    void AddItem(const EkList<EkString>& parts, int value);
    // Throws for a value that no item has.
    void SelectItem(int value);
    // Of the current row; -1 when the group has none.
    int GetChosenValue();

    EkEvent<EkOnNotifyParams> OnItemChosen; // by a double click

    void Arrange() override;

  private:
    struct Entry {
        TreeItem* group;
        EkString text;
        int value;
    };
    void FillList();
    EkStringListBox& GetShownList() { return groups.empty() ? *singleList : *list; }

    EkSplitter* const splitter;
    EkTreeControl* const tree;
    EkStringListBox *const list, *const singleList;
    EkList<Entry> entries;
    std::map<EkString, TreeItem*, EkTextLess> groups; // by their path, with '#' between the names
    std::vector<int> shownValues;                     // of the rows in the list
    bool isStale = true;
};

// Asks for one of them. OK needs a row.
//
//     auto window = std::make_unique<EkStringListBoxWithTreeWindow>(EkString(u"Selector"), caption,
//     u"Global"); window->GetItems().AddItem({u"Band 1", u"Gain"}, 7); OpenDialog(std::move(window), *this,
//     *this, [this](EkStringListBoxWithTreeWindow* closed, int result) {
//         if (result == 1) Assign(closed->GetChosenValue());
//     });
class EkStringListBoxWithTreeWindow : public EkWindow {
  public:
    EkStringListBoxWithTreeWindow(EkString id, const EkString& caption, const EkString& rootCaption);

    EkStringListBoxWithTree& GetItems() const { return *items; }
    int GetChosenValue() { return items->GetChosenValue(); }

  private:
    void OnItemChosen();

    EkStringListBoxWithTree* const items;
};
