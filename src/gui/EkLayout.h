#pragma once

#include "foundation/EkList.h"
#include "foundation/EkObject.h"
#include "foundation/EkRect.h"

class EkControl;
class EkXMLItem;

// Places some children of a control. A control has a list of layouts: each takes its part of the client area
// and leaves the rest to the next one. Layouts take no lock; their callers hold the window's.
class EkLayout : public EkObject {
  public:
    // Most of what a layout does is the same for both directions. `size.*along` is a width or a height.
    using Axis = int EkPoint::*;
    static constexpr Axis Horizontal = &EkPoint::x, Vertical = &EkPoint::y;
    static constexpr Axis Other(Axis axis) { return axis == Horizontal ? Vertical : Horizontal; }

    // How large an item counts, with its borders.
    using SizeComputer = int (*)(const EkControl& item, Axis axis);
    // Once the layout is done with it. What follows from the other side counts as its minimum.
    static int CurrentSizeComputer(const EkControl& item, Axis axis);
    static int MinimalSizeComputer(const EkControl& item, Axis axis);

    // What the layouts of a control need, each adding its part.
    struct Needs {
        EkPoint consumed;            // by columns and rows at the edges, with spacing
        EkPoint required;            // by what lies inside, beyond that
        EkPoint spareNear, spareFar; // the last spacing at each edge, in vain when nothing lies inside

        // Takes a column or row from what is required inside; returns how much of the spacing is spare.
        int Consume(Axis across, int size, int spacing);
    };

    // The owner deletes it.
    explicit EkLayout(EkControl* owner);
    ~EkLayout() override;

    virtual void LoadFromXML(const EkXMLItem& element);
    // What an element of an item says to the layout that holds it.
    virtual void LoadControlXML(EkControl& /*item*/, const EkXMLItem& /*element*/) {}
    virtual void AppendControl(EkControl& item);
    virtual void RemoveControl(EkControl& item);
    virtual void AddControl(EkControl& item);
    virtual void DetachControl(EkControl& item) { RemoveControl(item); }
    void InsertControl(int index, EkControl& item);

    // Returns what it leaves.
    virtual EkRect Arrange(EkControl& /*owner*/, const EkRect& area) { return area; }
    virtual void Measure(EkControl& /*owner*/, Needs& /*needs*/, SizeComputer /*sizeOf*/) {}
    virtual void MeasureMinimal(EkControl& owner, Needs& needs) {
        Measure(owner, needs, MinimalSizeComputer);
    }
    virtual void MeasureCurrent(EkControl& owner, Needs& needs) {
        Measure(owner, needs, CurrentSizeComputer);
    }
    // Bits of EkControl::PlasticFlags.
    virtual int GetPlasticFlags() { return 0; }

    const EkList<EkControl*>& GetItems() const { return items; }

    int space = 0;                 // between items, besides the style's
    EkPoint defaultBorder{-1, -1}; // for each item that is added; -1 leaves its own

  protected:
    int GetSpacing() const; // 0 without items
    // The directions in which a visible item both may and can stretch.
    int GetPlasticFlagsOfItems() const;
    static int GetRatio(const EkControl& item, Axis axis);
    // The length of an item that trades it for the other side, in a cell that is so wide across.
    static int GetPlasticLength(EkControl& item, Axis along, int across);

    EkList<EkControl*> items;
};
