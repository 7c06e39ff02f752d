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
    // How large an item counts, with its borders.
    class SizeComputer {
      public:
        virtual int GetWidth(const EkControl& item) const = 0;
        virtual int GetHeight(const EkControl& item) const = 0;

      protected:
        ~SizeComputer() = default;
    };

    // What the layouts of a control need, each adding its part.
    struct Needs {
        EkPoint consumed;            // by columns and rows at the edges, with spacing
        EkPoint required;            // by what lies inside, beyond that
        EkPoint spareNear, spareFar; // the last spacing at each edge, in vain when nothing lies inside
    };

    // The owner deletes it.
    explicit EkLayout(EkControl* owner);
    ~EkLayout() override;

    virtual void LoadFromXML(EkXMLItem& element);
    // What an element of an item says to the layout that holds it.
    virtual void LoadControlXML(EkControl& /*item*/, EkXMLItem& /*element*/) {}
    virtual void AppendControl(EkControl& item);
    virtual void RemoveControl(EkControl& item);
    virtual void AddControl(EkControl& item);
    virtual void DetachControl(EkControl& item) { RemoveControl(item); }
    void InsertControl(int index, EkControl& item);

    // Returns what it leaves.
    virtual EkRect Arrange(EkControl& /*owner*/, const EkRect& area) { return area; }
    virtual void Measure(EkControl& /*owner*/, Needs& /*needs*/, const SizeComputer& /*sizes*/) {}
    virtual void MeasureMinimal(EkControl& owner, Needs& needs);
    virtual void MeasureCurrent(EkControl& owner, Needs& needs);
    virtual int GetPlasticFlags() { return 0; }

    const EkList<EkControl*>& GetItems() const { return items; }

  protected:
    int GetSpacing() const; // of the style, with the own `space`

    EkList<EkControl*> items;
    int space = 0;
    EkPoint defaultBorder{-1, -1}; // for each item that is added; -1 leaves its own
};
