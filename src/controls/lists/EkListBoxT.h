/*
 * Stores the rows for RowList, which asks for them by index through the virtual methods. Adding,
 * removing, clearing and sorting end with Actualise. Rows are held by pointer, so their addresses
 * survive sorting and moving, and references to them hold until the row is removed.
 */
#pragma once

#include "controls/lists/RowList.h"
#include "foundation/Ownership.h"

// A list that owns its rows. An item is a RowState that has GetText() and GetContent().
template <class Item> class EkListBoxT : public RowList {
  public:
    using RowList::RowList;

    int GetItemCount() const override { return items.GetCount(); }
    Item& AddItem(std::unique_ptr<Item> item) {
        Item& added = *items.Add(std::move(item));
        Actualise();
        return added;
    }
    // Null outside the list.
    Item* GetItem(int index) const { return IsValidIndex(index) ? items[size_t(index)].get() : nullptr; }
    Item* GetSelectedItem() { return GetItem(GetCurrentItem()); }
    int GetIndex(const Item* item) const {
        const auto found = std::ranges::find(items, item, [](const auto& known) { return known.get(); });
        return found == items.end() ? -1 : int(found - items.begin());
    }
    void RemoveItem(int index) {
        if (!IsValidIndex(index)) return;
        // A posted event carries the bare pointer to its row, so it must be withdrawn before the
        // row is deleted.
        OnItemCheck.CancelPosted(items[size_t(index)].get());
        items.RemoveAt(index);
        Actualise();
    }
    void RemoveItem(const Item* item) { RemoveItem(GetIndex(item)); }
    void Clear() {
        OnItemCheck.CancelPosted();
        items.Clear();
        Actualise();
    }
    // The current row goes along.
    template <class Less> void Sort(Less less) {
        const auto isBefore = [&](const auto& a, const auto& b) { return less(*a, *b); };
        if (std::ranges::is_sorted(items, isBefore)) return;
        // Remembered by address, because sorting changes the indices. Without a current row this
        // is null, GetIndex finds nothing, and -1 keeps it that way.
        const Item* const current = GetSelectedItem();
        items.Sort(isBefore);
        SetCurrentItem(GetIndex(current));
        Actualise();
    }
    EkString GetItemText(int index) const override { return items[size_t(index)]->GetText(); }

    EkEvent<EkOnItemParams<Item*>> OnItemCheck;

  protected:
    RowState& GetRow(int index) override { return *items[size_t(index)]; }
    EkContentDataRef GetItemContent(int index) override { return items[size_t(index)]->GetContent(); }
    void MoveItem(int from, int to) override { items.Move(from, to); }
    void OnCheckChanged(int index, bool notify) override {
        // The event is posted with the row's address, which is why RemoveItem and Clear cancel it.
        if (notify) OnItemCheck.Post({this, items[size_t(index)].get()});
    }

  private:
    EkList<std::unique_ptr<Item>> items;
};
