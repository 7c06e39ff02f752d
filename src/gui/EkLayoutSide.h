#pragma once

#include "gui/EkLayout.h"

// Controls in a row or in a column, in the order in which they were added. What the fixed ones leave is
// shared by the others in the proportion of their layout ratios.
class EkLayoutSideBase : public EkLayout {
  public:
    void LoadControlXML(EkControl& item, const EkXMLItem& element) override;

  protected:
    using EkLayout::EkLayout;

    // What the visible controls need along the row or column.
    struct Stack {
        int count = 0, ratioSum = 0;
        int fixed = 0;            // lengths that are given, and the space behind every control
        int plasticFixed = 0;     // lengths that follow from the other side
        int plasticStretched = 0; // the same of controls that stretch as well
    };
    // Gives the plastic controls the length that goes with the other side.
    Stack Collect(Axis along, int across, SizeComputer sizeOf) const;
    void Place(Axis along, const EkRect& area, int fixed, int ratioSum) const;
    // With which every control has the size that it asks for.
    int GetMinimalLength(Axis along, int fixed, int ratioSum, SizeComputer sizeOf) const;
    // -1 without a visible control.
    int GetWidestChild(Axis axis, SizeComputer sizeOf) const;
    // In a column, a collapsed control has the height of its caption, whatever its ratio.
    static bool Stretches(const EkControl& item, Axis along);
};

// A column or a row at one edge of the area.
class EkLayoutSide : public EkLayoutSideBase {
  public:
    enum Side { Left, Top, Right, Bottom };

    EkLayoutSide(EkControl* owner, Side side) : EkLayoutSideBase(owner), side(side) {}

    EkRect Arrange(EkControl& owner, const EkRect& area) override;
    void Measure(EkControl& owner, Needs& needs, SizeComputer sizeOf) override;
    void MeasureMinimal(EkControl& owner, Needs& needs) override;
    int GetPlasticFlags() override;

  private:
    bool IsRow() const { return side == Top || side == Bottom; }
    Axis Along() const { return IsRow() ? Horizontal : Vertical; }
    Axis Across() const { return IsRow() ? Vertical : Horizontal; }
    void MeasureOnlyPlasticItem(int length) const;

    const Side side;
};

class EkLayoutLeft : public EkLayoutSide {
  public:
    explicit EkLayoutLeft(EkControl* owner) : EkLayoutSide(owner, Left) {}
};
class EkLayoutTop : public EkLayoutSide {
  public:
    explicit EkLayoutTop(EkControl* owner) : EkLayoutSide(owner, Top) {}
};
class EkLayoutRight : public EkLayoutSide {
  public:
    explicit EkLayoutRight(EkControl* owner) : EkLayoutSide(owner, Right) {}
};
class EkLayoutBottom : public EkLayoutSide {
  public:
    explicit EkLayoutBottom(EkControl* owner) : EkLayoutSide(owner, Bottom) {}
};

// A row or a column that fills the whole area and leaves nothing to those after it.
class EkLayoutClient : public EkLayoutSideBase {
  public:
    EkLayoutClient(EkControl* owner, Axis along) : EkLayoutSideBase(owner), along(along) {}

    EkRect Arrange(EkControl& owner, const EkRect& area) override;
    void Measure(EkControl& owner, Needs& needs, SizeComputer sizeOf) override;
    int GetPlasticFlags() override;

  private:
    const Axis along;
};

class EkLayoutHorizontal : public EkLayoutClient {
  public:
    explicit EkLayoutHorizontal(EkControl* owner) : EkLayoutClient(owner, Horizontal) {}
};
class EkLayoutVertical : public EkLayoutClient {
  public:
    explicit EkLayoutVertical(EkControl* owner) : EkLayoutClient(owner, Vertical) {}
};
