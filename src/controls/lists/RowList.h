#pragma once

#include "controls/EkScrollBar.h"
#include "gui/EkContentData.h"

// What each row of a list, a menu or a tree has.
struct RowState {
    EkCheckBoxState check = EkCheckBoxState::Off;
    bool hasCheckBox = true; // seen where the control shows them
    bool enabled = true;
    bool selected = false; // where several can be

    void LoadFromXML(const EkXMLItem& element);
};

// Shows rows in one or more columns. The user selects, checks, scrolls and reorders them. It doesn't know
// where rows come from: EkListBoxT holds its own.
//
// Whoever changes rows or settings calls Actualise. That costs nothing: the places of rows are worked out
// when somebody asks for them.
class RowList : public EkControl {
  public:
    RowList(EkControl* parent, EkString id);

    // ---- Settings ----

    bool multiSelection = false;
    bool selectOnMove = false;  // the row under the mouse becomes the current one
    bool itemChecks = false;    // check boxes are shown
    bool itemsMovable = false;  // by dragging
    bool skipsDisabled = false; // a disabled row never becomes the current one
    bool savesItems = true;     // with the window: selection and checks, by the texts of the rows
    int minimalVisibleRows = 2;
    int checkMargin = 4; // on both sides of a check box
    EkString emptyText;  // stands there while there are no rows

    // 0: each row is as high as its content. The style scales it, unless it is in pixels.
    void SetItemHeight(int height, bool inPixels = false);
    void SetColumnCount(int count);
    void SetColumnWidth(int width);
    // As many columns of that width as there is room for, in place of a fixed number.
    void SetComputeColumnCount(bool compute);
    int GetColumnCount();
    int GetItemHeight() const;
    bool HasUniformRows() const { return itemHeight != 0; }

    // ---- Rows ----

    virtual int GetItemCount() const = 0;
    bool IsValidIndex(int index) const { return index >= 0 && index < GetItemCount(); }
    virtual EkString GetItemText(int index) const = 0;
    // Exactly, else without regard to case and accents; -1 without such a row.
    int FindItemByText(std::u16string_view text) const;

    // The one that the keys move: in a single selection, the selected one. -1 without rows.
    int GetCurrentItem();
    void SetCurrentItem(int index, bool notify = false);

    // Several rows are selected only where `multiSelection` says so.
    bool IsItemSelected(int index);
    void SetItemSelected(int index, bool selected, bool notify = false);
    void SelectAll(bool selected, bool notify = false);
    int GetFirstSelectedIndex(); // -1 without one

    EkCheckBoxState GetItemCheck(int index) { return GetRow(index).check; }
    void SetItemCheck(int index, EkCheckBoxState state, bool notify = false);
    void SetCheckOfSelected(EkCheckBoxState state, bool notify = false);
    // A selected row takes the others that are selected along.
    void ToggleCheck(int index, bool notify = false);
    void ClearSelectionAndChecks();

    // ---- Places ----
    // Empty for rows that aren't seen.

    int GetFirstVisible();
    void SetFirstVisible(int index);
    void ScrollToItem(int index);
    EkRect GetItemRect(int index);
    EkRect GetCheckBoxRect(int index);
    // The nearest one, also for points outside; -1 without rows.
    int GetItemAt(EkPoint point);
    void InvalidateItem(int index);

    EkEvent<EkOnNotifyParams> OnSelectionChange, OnScroll;
    EkEvent<EkOnNotifyParams> OnItemsMoved;   // at each step of a drag
    EkEvent<EkOnNotifyParams> OnMoveFinished; // when it ends
    EkEvent<EkOnNotifyParams> OnEnterKey;     // where it neither selects nor checks

    void LoadFromXML(const EkXMLItem& element) override;
    EkPoint GetContentSize() override;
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
    virtual RowState& GetRow(int index) = 0;
    virtual EkContentDataRef GetItemContent(int index) = 0;
    virtual void MoveItem(int from, int to) = 0;
    // A check has changed. `notify`: tell the others.
    virtual void OnCheckChanged(int /*index*/, bool /*notify*/) {}
    // The one that tells the style what kind of list this is.
    virtual const EkControl& GetPaintedControl() const { return *this; }
    virtual void PaintRow(EkDrawer& drawer, const EkRect& cell, int index);
    virtual void PaintItem(EkDrawer& drawer, EkContentData& content, const EkRect& area, uint8_t state,
                           int index);
    // What a press, a release or a key does to a row, which may be none.
    virtual void OnItemEvent(const EkSystemEvent& event, int index);

    EkScrollBar* const scrollBar;

  private:
    // What is seen from some row on. Rows of their own heights also have their cells.
    struct Page {
        int shown = 0, full = 0; // full: not cut off
        std::vector<EkRect> cells;
    };
    void UpdateLayout();
    void FitPage();
    Page FillPage(int start);
    int MeasureItemHeight(int index);
    int ClampFirst(int index) const;

    bool OnPress(const EkSystemEvent& event);
    bool OnRelease(const EkSystemEvent& event);
    bool OnWheel(const EkSystemEvent& event);
    bool OnKeyDown(const EkSystemEvent& event);
    bool OnKeyUp(const EkSystemEvent& event);
    bool HasCheckBoxAt(int index) { return itemChecks && IsValidIndex(index) && GetRow(index).hasCheckBox; }
    // To a row, or the next enabled one in steps of `step` where disabled ones are skipped.
    void GoTo(const EkSystemEvent& event, int index, int step);
    void GoToColumn(const EkSystemEvent& event, int direction);
    void DragTo(int target);

    int itemHeight, columnCount = 1, columnWidth = 10;
    bool isHeightInPixels = false, computesColumnCount = false;

    int current = 0, anchor = 0; // the anchor is the other end of a selection with Shift
    int first = 0;               // in the upper left corner
    Page page;
    bool isStale = true, isScrollDue = false; // to the current row
    bool isDragging = false, hasMoved = false;
};
