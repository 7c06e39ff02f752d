#pragma once

#include "gui/EkLayoutSide.h"

#include <array>

// A frame: a column or row of controls along each edge, and a control in each corner.
class EkLayoutCorner : public EkLayout {
  public:
    explicit EkLayoutCorner(EkControl* owner) : EkLayout(owner) {}

    // Does nothing: only GetEdge and the element of a control say where it goes.
    void AddControl(EkControl&) override {}
    // Its "target" is "corner0" to "corner3" (top left, top right, bottom left, bottom right), "left", "top",
    // "right" or "bottom".
    void LoadControlXML(EkControl& item, const EkXMLItem& element) override;
    // The row or column along it.
    EkLayout& GetEdge(EkLayoutSide::Side side);
    void RemoveControl(EkControl& item) override;
    EkRect Arrange(EkControl& owner, const EkRect& area) override;
    void Measure(EkControl& owner, Needs& needs, SizeComputer sizeOf) override;
    int GetPlasticFlags() override;

  private:
    enum Corner { TopLeft, TopRight, BottomLeft, BottomRight };
    struct Edges {
        EkPoint near, far; // widths of the columns and heights of the rows
        EkPoint required;  // by what stands along them
    };
    Edges GetEdgeSizes(EkControl& owner);

    EkLayoutVertical left{nullptr}, right{nullptr};
    EkLayoutHorizontal top{nullptr}, bottom{nullptr};
    std::array<EkControl*, 4> corners{};
};
