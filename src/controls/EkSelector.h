#pragma once

#include "gui/EkControl.h"
#include "values/EkValueBinding.h"

#include "controls/EkControlValue.h"

// Cells of equal size side by side, one of which is selected: the steps of a value, or contents of the
// owner's. Posts OnChange when the user selects another.
class EkSelector : public EkControl {
  public:
    explicit EkSelector(EkControl* parent, EkString id = {}, EkEditedValue value = {});

    bool vertical = false;
    bool gradientSelection = false; // in place of a flat one
    bool alwaysTinted = false;      // also without the focus

    // Takes its steps for the cells.
    void SetValue(EkEditedValue newValue);
    void AddItem(EkContentDataRef content);
    int GetItemCount() const { return int(items.size()); }

    // Limited to the cells there are: the owner may have changed what is bound.
    int GetSelected() const;
    void SetSelected(int index, bool notify = false);
    // Shows and changes the owner's variable, which outlives the selector.
    void BindSelected(EkValueBinding<int32_t> binding);

    EkRect GetItemRect(int index) const;
    int GetItemAt(EkPoint point) const; // -1 for none

    EkPoint GetContentSize() override;
    void Arrange() override;
    void Actualise() override;
    void Paint(EkDrawer& drawer) override;
    bool OnSystemEvent(const EkSystemEvent& event) override;
    EkStdCursor GetCursorAt(EkPoint, const EkCursor*&) override { return EkStdCursor::Link; }
    bool StoreState(EkXMLItem& element) override;
    void LoadState(const EkXMLItem& element) override;

  private:
    void SetHovered(int index);

    std::vector<EkContentDataRef> items;
    EkValueBinding<int32_t> selected = 0;
    int hovered = -1;
    EkEditedValue value;
};
