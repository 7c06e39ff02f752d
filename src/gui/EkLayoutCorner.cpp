/*
 * Lays out a frame around the rest of a client area: four corner cells, and four edge layouts that
 * keep lists of their own. LoadControlXML puts a control in a corner slot or hands it to an edge.
 * Measure and Arrange both start from GetEdgeSizes, which takes the thickness of the sides from
 * minimal sizes, so what is asked for and what is placed rest on the same numbers. Arrange places
 * the corners, then the edges between them, and returns the inside.
 */
#include "gui/EkLayoutCorner.h"

#include "foundation/Translate.h"
#include "gui/EkControl.h"
#include "gui/EkStyle.h"
#include "gui/EkWindows.h"
#include "io/EkXMLItem.h"

void EkLayoutCorner::LoadControlXML(EkControl& item, const EkXMLItem& element) {
    static constexpr EkString names[] = {u"corner0", u"corner1", u"corner2", u"corner3",
                                         u"left",    u"top",     u"right",   u"bottom"};
    static constexpr EkEnumNameTable targets(names, -1, -1);
    const int target = targets.Parse(element.GetRequiredAttribute(u"target"));
    if (target < 0) throw EkException(Translate(u"Invalid target for corner layout."));
    // The first four names are corner slots and the rest are edges: "top" parses to 5, and 5 - 4 =
    // 1 picks &top in GetEdge.
    if (target < int(corners.size())) {
        EkControl*& corner = corners[size_t(target)];
        // The control that had the corner leaves the layout first, or it would stay in the list
        // without a cell.
        if (corner) RemoveControl(*corner);
        AppendControl(item);
        item.layoutPlacement = uint8_t(EkAlignment::Center);
        corner = &item;
        return;
    }
    EkLayout& edge = GetEdge(EkLayoutSide::Side(target - int(corners.size())));
    edge.AddControl(item);
    edge.LoadControlXML(item, element);
}

EkLayout& EkLayoutCorner::GetEdge(EkLayoutSide::Side side) {
    // The order must follow the values of EkLayoutSide::Side, and so must the last four names in
    // LoadControlXML.
    EkLayout* const edges[] = {&left, &top, &right, &bottom};
    return *edges[side];
}

void EkLayoutCorner::RemoveControl(EkControl& item) {
    EkLayout::RemoveControl(item);
    // A stale pointer in a corner would still be measured and placed.
    std::ranges::replace(corners, &item, nullptr);
}

EkLayoutCorner::Edges EkLayoutCorner::GetEdgeSizes(EkControl& owner) {
    const auto measure = [&](EkLayout& edge) {
        Needs needs;
        edge.MeasureMinimal(owner, needs);
        return needs;
    };
    const Needs leftNeeds = measure(left), rightNeeds = measure(right);
    const Needs topNeeds = measure(top), bottomNeeds = measure(bottom);
    Edges edges{{leftNeeds.consumed.x, topNeeds.consumed.y},
                {rightNeeds.consumed.x, bottomNeeds.consumed.y},
                {std::max(topNeeds.required.x, bottomNeeds.required.x),
                 std::max(leftNeeds.required.y, rightNeeds.required.y)}};
    for (const int corner : {TopLeft, TopRight, BottomLeft, BottomRight}) {
        const EkControl* const item = corners[size_t(corner)];
        if (!item) continue;
        // One wide corner widens the whole column: a left edge of 30 and a bottom left control of
        // 50 give near.x = 50.
        int& width = (corner == TopLeft || corner == BottomLeft ? edges.near : edges.far).x;
        int& height = (corner == TopLeft || corner == TopRight ? edges.near : edges.far).y;
        width = std::max(width, item->minimalSize.x);
        height = std::max(height, item->minimalSize.y);
    }
    return edges;
}

EkRect EkLayoutCorner::Arrange(EkControl& owner, const EkRect& area) {
    // The same between an edge and a corner, whichever of them has controls.
    const int gap = EkWindows::Get().GetStyle().GetStdSize(EkStdSize::DefaultLayoutSpace) + space;
    const Edges edges = GetEdgeSizes(owner);
    // Both ends of a rectangle belong to it: in an area from 0 to 99 with near.x 20 and far.x 10,
    // the inside runs from 20 to 89 and the right column starts at 90.
    const EkRect inside{area.x1 + edges.near.x, area.y1 + edges.near.y, area.x2 - edges.far.x,
                        area.y2 - edges.far.y};
    const EkRect cells[] = {{area.x1, area.y1, inside.x1 - 1, inside.y1 - 1},
                            {inside.x2 + 1, area.y1, area.x2, inside.y1 - 1},
                            {area.x1, inside.y2 + 1, inside.x1 - 1, area.y2},
                            {inside.x2 + 1, inside.y2 + 1, area.x2, area.y2}};
    for (size_t i = 0; i < corners.size(); ++i)
        if (corners[i]) corners[i]->PlaceInCell(cells[i]);

    // An edge keeps the gap only from a corner that is taken; beside an empty one it runs the full
    // length of the inside.
    const auto gapAt = [&](Corner corner) { return corners[corner] ? gap : 0; };
    left.Arrange(owner, {area.x1, inside.y1 + gapAt(TopLeft), inside.x1 - 1, inside.y2 - gapAt(BottomLeft)});
    top.Arrange(owner, {inside.x1 + gapAt(TopLeft), area.y1, inside.x2 - gapAt(TopRight), inside.y1 - 1});
    right.Arrange(owner,
                  {inside.x2 + 1, inside.y1 + gapAt(TopRight), area.x2, inside.y2 - gapAt(BottomRight)});
    bottom.Arrange(owner,
                   {inside.x1 + gapAt(BottomLeft), inside.y2 + 1, inside.x2 - gapAt(BottomRight), area.y2});

    // A side without thickness costs no gap, so an empty frame returns the area unchanged.
    const auto gapBeside = [&](int size) { return size > 0 ? gap : 0; };
    return {inside.x1 + gapBeside(edges.near.x), inside.y1 + gapBeside(edges.near.y),
            inside.x2 - gapBeside(edges.far.x), inside.y2 - gapBeside(edges.far.y)};
}

// The size computer goes unused, because Arrange, too, sizes the frame by GetEdgeSizes.
void EkLayoutCorner::Measure(EkControl& owner, Needs& needs, SizeComputer) {
    const Edges edges = GetEdgeSizes(owner);
    const auto count = [&](Corner a, Corner b) { return (corners[a] ? 1 : 0) + (corners[b] ? 1 : 0); };
    const int gaps[] = {std::max(count(TopLeft, BottomLeft), count(TopRight, BottomRight)),
                        std::max(count(TopLeft, TopRight), count(BottomLeft, BottomRight))};
    const EkPoint taken = edges.near + edges.far + EkPoint{gaps[0] * GetSpacing(), gaps[1] * GetSpacing()};
    for (const Axis axis : {Horizontal, Vertical}) {
        needs.Consume(axis, taken.*axis, 0);
        needs.required.*axis = std::max(needs.required.*axis, edges.required.*axis);
    }
    needs.spareNear = needs.spareFar = {};
}

int EkLayoutCorner::GetPlasticFlags() {
    return left.GetPlasticFlags() | top.GetPlasticFlags() | right.GetPlasticFlags() |
           bottom.GetPlasticFlags();
}
