#pragma once

#include "foundation/EkEnumerations.h"
#include "foundation/SharedValue.h"
#include "graphs/EkGraph.h"
#include "gui/EkContentData.h"
#include "values/EkValue.h"

#include <memory>

// A row of intervals with movable boundaries, such as bands between their crossovers. Each may have a value,
// shown as a bar, and labels. It works on the positions (0..1) of the values, which belong to the owner's
// settings: they may move at any time, also past each other.
//
//     graph.SetIntervals(std::move(intervals), std::move(boundaries));   // one boundary less than intervals
//     graph.OnEdit, OnBoundaryChange, OnValueChange: begin, what changed, end
class EkGraphIntervals : public EkGraph {
  public:
    // A small button in the column of its interval.
    struct Label {
        EkContentDataRef off, on;
        std::function<bool()> isOn = nullptr; // never
        EkAlignment alignment = EkAlignment::Bottom;
        bool fromTop = false;     // stacked from the top of the column, not from its bottom
        bool secondStack = false; // beside the others
    };
    struct Interval {
        EkString name;                  // at its top, if there is room
        std::unique_ptr<EkValue> value; // null: no bar
        EkColor color;                  // in place of the graph's unless its alpha is 0
        std::vector<Label> labels;
    };

    // In place of all that were there; ends a drag.
    void SetIntervals(std::vector<Interval> newIntervals,
                      std::vector<std::unique_ptr<EkValue>> newBoundaries);
    const std::vector<Interval>& GetIntervals() const { return intervals; }
    // Ascending positions of all edges, from 0 to 1: one more than intervals.
    std::vector<double> GetEdges() const;

    double baseValue = 0;                         // position at which the bars start
    bool selectable = true, deselectable = false; // by a click; by one on the selected interval
    // -1: none. Bound to a variable of the owner it is read at each paint.
    int GetSelection() const { return LoadShared(*selection); }
    void BindSelection(int32_t& variable) { selection = &variable; }

    // All carry the index of a boundary or an interval. Boundaries that were pushed aside are told too.
    EkEvent<EkOnItemParams<int>> OnBoundaryChange, OnValueChange, OnValueDoubleClick;
    EkEvent<EkOnNotifyParams> OnSelectionChange;
    EkEvent<EkOnItemParams<EkPoint>> OnRightClick; // in pixels of the editor
    EkEvent<EkOnItemParams<EkPoint>> OnLabelClick; // x: interval, y: label

    // -1: none.
    int GetIntervalAt(const EkGraphEditor& editor, int x) const;
    int GetBoundaryAt(const EkGraphEditor& editor, int x) const;

    void Paint(const EkGraphEditor& editor, EkDrawer& drawer) override;
    EkString GetHint(const EkGraphEditor& editor) const override;
    bool OnSystemEvent(EkGraphEditor& editor, const EkSystemEvent& event) override;
    std::optional<EkStdCursor> GetCursorAt(const EkGraphEditor& editor, EkPoint point) const override;
    void StoreHelp(EkXMLItem& element) const override;

  protected:
    // From one pixel to the other, over the whole height.
    virtual void DrawInterval(const EkGraphEditor& editor, EkDrawer& drawer, EkColor color, int index,
                              double left, double right);

  private:
    enum class Part { None, Boundary, Label, Handle, Value };
    struct Place {
        Part part = Part::None;
        int interval = -1, index = -1; // of the boundary or label
    };
    Place Find(const EkGraphEditor& editor, EkPoint point) const;
    bool IsOnValue(const EkGraphEditor& editor, int interval, EkPoint point) const;
    // Where the labels of an interval lie.
    std::vector<EkRect> GetLabelRects(const EkGraphEditor& editor, const EkDrawer& drawer,
                                      int interval) const;
    bool HasHandle(int interval) const; // which moves both its sides
    bool StartDrag(EkGraphEditor& editor, const Place& place, EkPoint point);
    void Click(const Place& place);
    void Drag(EkGraphEditor& editor, EkPoint point, bool fine);
    void DragHandle(EkGraphEditor& editor, EkPoint point, bool fine);
    // Moves boundaries from `first` on, and aside those that are in their way.
    void MoveBoundaries(int first, std::vector<double> wanted);
    void ChangeValue(int interval, double position);

    std::vector<Interval> intervals;
    std::vector<std::unique_ptr<EkValue>> boundaries;
    int32_t ownSelection = -1;
    int32_t* selection = &ownSelection;

    Place dragged;
    EkPoint last;
    double reach[2] = {}; // pixels from the mouse to both sides of a dragged interval
};
