/*
 * Sorts texts into groups and lets one be picked, with the window below as its dialog. AddItem
 * only records entries and marks the list stale; Arrange or GetChosenValue then has FillList copy
 * the entries of the selected group into the visible list. shownValues runs parallel to its rows
 * and turns a row back into a value.
 */
#include "controls/lists/EkStringListBoxWithTree.h"

#include "controls/DialogButtons.h"
#include "controls/EkSplitter.h"
#include "foundation/EkException.h"

EkStringListBoxWithTree::EkStringListBoxWithTree(EkControl* parent, EkString id, const EkString& rootCaption)
    : EkPanel(parent, std::move(id), false),
      splitter(new EkSplitter(this, u"splitter")),
      tree(new EkTreeControl(splitter, u"tree")),
      list(new EkStringListBox(splitter, u"list")),
      singleList(new EkStringListBox(this, u"listsingle")) {
    tree->SetRootItem(std::make_unique<EkTreeControlItem>(rootCaption));
    tree->minimalClientSize = list->minimalClientSize = {200, 200};
    singleList->minimalClientSize = {300, 200};
    tree->OnSelectionChange.AddHandler(*this, &EkStringListBoxWithTree::FillList);
    for (EkStringListBox* const one : {list, singleList})
        one->OnDoubleClick.AddHandler(*this, [this] { OnItemChosen.Post({this}); });
    splitter->SetCellCount({2, 1});
    splitter->SetCellControl({0, 0}, tree);
    splitter->SetCellControl({1, 0}, list);
    splitter->SetVisible(false);
    SetClientControl(singleList);
}

void EkStringListBoxWithTree::AddItem(const EkList<EkString>& parts, int value) {
    if (parts.empty()) return;
    TreeItem* group = tree->GetRootItem();
    EkString key;
    for (size_t i = 0; i + 1 < parts.size(); ++i) {
        // {"Band 1", "EQ", "Gain"} gives the keys "Band 1" and "Band 1#EQ", so equal names under
        // different parents stay apart. A single part runs no round and lands in the root.
        key = i == 0 ? parts[i] : key + u"#" + parts[i];
        TreeItem*& known = groups[key];
        if (!known) known = &group->Add(std::make_unique<EkTreeControlItem>(parts[i]));
        group = known;
    }
    entries.Add({group, parts.back(), value});
    // The first group switches from the single list to the tree with its list; GetShownList
    // follows the same test of groups.
    if (!groups.empty() && !splitter->IsVisible()) {
        singleList->SetVisible(false);
        splitter->SetVisible(true);
        SetClientControl(splitter);
    }
    isStale = true;
    tree->Actualise();
    Refresh();
}

void EkStringListBoxWithTree::Arrange() {
    if (std::exchange(isStale, false)) FillList();
    EkPanel::Arrange();
}

void EkStringListBoxWithTree::FillList() {
    const TreeItem* const group = tree->GetSelectedItem();
    EkStringListBox& shown = GetShownList();
    shown.Clear();
    shownValues.clear();
    for (const Entry& entry : entries) {
        // Texts of subgroups are left out: the group has to be the selected one itself.
        if (entry.group != group) continue;
        shown.AddItem(std::make_unique<EkStringListBoxItem>(entry.text));
        shownValues.push_back(entry.value);
    }
    shown.SetCurrentItem(0);
}

void EkStringListBoxWithTree::SelectItem(int value) {
    const auto entry = std::ranges::find(entries, value, &Entry::value);
    if (entry == entries.end()) throw EkException(u"Unknown item to set.");
    tree->OpenAncestors(*entry->group);
    tree->SetSelectedItem(entry->group);
    // Filled here at once; were isStale left set, the next Arrange would fill again and go back to
    // row 0.
    isStale = false;
    FillList();
    GetShownList().SetCurrentItem(int(std::ranges::find(shownValues, value) - shownValues.begin()));
}

int EkStringListBoxWithTree::GetChosenValue() {
    if (std::exchange(isStale, false)) FillList();
    const int row = GetShownList().GetCurrentItem();
    return row < 0 ? -1 : shownValues[size_t(row)];
}

EkStringListBoxWithTreeWindow::EkStringListBoxWithTreeWindow(EkString id, const EkString& caption,
                                                             const EkString& rootCaption)
    : EkWindow(nullptr, std::move(id), caption),
      items(new EkStringListBoxWithTree(this, u"items", rootCaption)) {
    saveSubcontrolState = false;
    SetCaptionFlags(GetCaptionFlags() & uint8_t(~HelpButton));
    SetClientControl(items);
    items->OnItemChosen.AddHandler(*this, &EkStringListBoxWithTreeWindow::OnItemChosen);
    EkButton& ok = EkOkCancelButtons(*this).ok;
    // OK doesn't close by itself but asks OnItemChosen first, as a double click does.
    ok.modalValue = EkModalValue::None;
    ok.OnClick.AddHandler(*this, &EkStringListBoxWithTreeWindow::OnItemChosen);
}

void EkStringListBoxWithTreeWindow::OnItemChosen() {
    // -1 stands for no row, so a value has to be 0 or more to be accepted here.
    if (GetChosenValue() >= 0) CloseWindow(1);
}
