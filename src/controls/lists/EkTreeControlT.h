/*
 * Gives RowTree a typed face: items go out and events are posted as Item pointers by static_cast,
 * which holds only while the tree contains nothing but Items.
 */
#pragma once

#include "controls/lists/RowTree.h"

// A tree whose items are all of one class, derived from TreeItem.
template <class Item> class EkTreeControlT : public RowTree {
  public:
    using RowTree::RowTree;

    Item* GetRootItem() const { return static_cast<Item*>(RowTree::GetRootItem()); }
    Item* GetSelectedItem() { return static_cast<Item*>(RowTree::GetSelectedItem()); }

    EkEvent<EkOnItemParams<Item*>> OnItemCheck;
    EkEvent<EkOnItemParams<Item*>> OnItemOpen; // or closed

  protected:
    void OnCheckChanged(TreeItem& item) override { OnItemCheck.Post({this, static_cast<Item*>(&item)}); }
    void OnOpenChanged(TreeItem& item) override { OnItemOpen.Post({this, static_cast<Item*>(&item)}); }
    // Posted events carry raw item pointers, so those still waiting are cancelled.
    void OnItemsGone() override {
        OnItemCheck.CancelPosted();
        OnItemOpen.CancelPosted();
    }
};
