#pragma once

#include "controls/lists/RowList.h"

// An item of a tree, which owns its children. The tree control finds out itself what is shown of them.
class TreeItem : public EkObject, public RowState {
  public:
    virtual EkString GetText() const = 0; // by which its state is kept
    virtual EkContentDataRef GetContent() const = 0;
    // Asked before it is drawn; those that find their children only when they are opened look for one here.
    virtual bool HasChildren() { return !children.empty(); }
    // It was opened, or closed: the moment to make children, or to drop them.
    virtual void OnOpen() {}
    virtual void OnClose() {}

    TreeItem* GetParent() const { return parent; }
    const EkList<std::unique_ptr<TreeItem>>& GetChildren() const { return children; }
    // Also itself.
    bool IsInside(const TreeItem& branch) const;
    int GetLevel() const; // 0 for the root

    // Whoever changes what a control shows calls its Actualise.
    TreeItem& Insert(int index, std::unique_ptr<TreeItem> child);
    template <class Item> Item& Add(std::unique_ptr<Item> child) {
        Item& added = *child;
        Insert(children.GetCount(), std::move(child));
        return added;
    }

    bool isOpen = true;

  protected:
    void ClearChildren() { children.Clear(); }

  private:
    friend class RowTree;

    TreeItem* parent = nullptr;
    EkList<std::unique_ptr<TreeItem>> children;
    int row = -1; // among all that are shown
};

// Shows a tree of items, one row each: indented, with lines and boxes that open and close a branch. The user
// selects one item. EkTreeControlT gives items and events their type.
//
// Whoever changes items or settings calls Actualise. That costs nothing: what is shown is worked out when
// somebody asks for it.
class RowTree : public EkControl {
  public:
    RowTree(EkControl* parent, EkString id);

    // ---- Settings ----

    bool itemChecks = false;
    bool showRoot = true; // else its children are the top level
    bool drawLines = true;
    int minimalVisibleRows = 2;
    void SetItemHeight(int height); // scaled by the style
    int GetItemHeight() const;

    // ---- Items ----

    TreeItem* GetRootItem() const { return root.get(); }
    void SetRootItem(std::unique_ptr<TreeItem> item); // null empties the tree
    // When the selection goes too, the row above gets it.
    void RemoveItem(TreeItem& item, bool notify = false);
    // Without regard to case and accents when there is no exact one; null without any.
    static TreeItem* FindChildByText(const TreeItem& parent, std::u16string_view text);

    // The first row, unless something else was selected. Null only in an empty tree.
    TreeItem* GetSelectedItem();
    void SetSelectedItem(TreeItem* item, bool notify = false);
    void ToggleOpen(TreeItem& item);
    void OpenAncestors(TreeItem& item);
    void ToggleCheck(TreeItem& item);

    // ---- Rows ----

    // All that open branches show, also outside the view.
    const std::vector<TreeItem*>& GetShownItems();
    TreeItem* GetFirstVisible();
    void SetFirstVisible(TreeItem* item);
    void ScrollToItem(TreeItem* item);
    TreeItem* GetItemAt(int y);               // null below the last one
    EkRect GetItemRect(const TreeItem& item); // empty outside the view
    void InvalidateItem(const TreeItem* item);

    EkEvent<EkOnNotifyParams> OnSelectionChange, OnScroll;

    void LoadFromXML(const EkXMLItem& element) override;
    EkPoint GetContentSize() override { return {0, GetItemHeight() * minimalVisibleRows}; }
    int GetPlasticFlags() override { return StretchesX | StretchesY; }
    void Arrange() override;
    void Actualise() override;
    void Paint(EkDrawer& drawer) override;
    bool OnSystemEvent(const EkSystemEvent& event) override;
    EkStdCursor GetCursorAt(EkPoint point, const EkCursor*& custom) override;
    bool StoreState(EkXMLItem& element) override;
    void LoadState(const EkXMLItem& element) override;
    void StoreHelp(EkXMLItem& element) const override;
    bool HasTypeHelp() const override { return true; }

  protected:
    virtual void OnCheckChanged(TreeItem& /*item*/) {}
    virtual void OnOpenChanged(TreeItem& /*item*/) {}
    virtual void OnSelected() {} // by anybody, or by default
    void CloseBranch(TreeItem& item);
    virtual void PaintItem(EkDrawer& drawer, const EkRect& area, TreeItem& item);
    virtual bool StoreItemState(TreeItem& item, EkXMLItem& element);
    virtual void LoadItemState(TreeItem& item, const EkXMLItem& element);

    // Items may be about to go: no posted event may still carry one.
    virtual void OnItemsGone() {}

  private:
    void UpdateLayout();
    void Mark(TreeItem* item);
    void AddRows(TreeItem& item);
    int GetRow(const TreeItem* item);
    int GetPageRows() const { return std::max(clientRect.GetHeight(), 0) / GetItemHeight(); }
    int GetContentX(const TreeItem& item) const;
    bool HasCheckBox(const TreeItem& item) const { return itemChecks && item.hasCheckBox; }
    // Whose box lies at a point; null: no one's.
    TreeItem* FindCheckBox(EkPoint point);
    TreeItem* FindExpander(EkPoint point);
    void PaintLines(EkDrawer& drawer, const EkRect& area, TreeItem& item);
    bool OnPress(const EkSystemEvent& event);
    bool OnKeyDown(const EkSystemEvent& event);
    void SelectRow(int row);
    void ResetItemStates(TreeItem& item);
    TreeItem& ResolvePath(const EkXMLItem& element, std::u16string_view name);

    EkScrollBar* const scrollBar;
    int itemHeight;
    const int checkBoxSize;

    std::unique_ptr<TreeItem> root;
    std::vector<TreeItem*> rows; // that open branches show
    TreeItem *selected = nullptr, *top = nullptr;
    bool isStale = true, wasSeen = false;
};
