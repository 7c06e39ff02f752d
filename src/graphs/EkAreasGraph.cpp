/*
 * Keeps a list of coloured, named areas, stores them as XML and paints them as translucent
 * rectangles. Horizontally an area spans two limits on the graph's axis; vertically it takes up a
 * number of rows, counted from the bottom or the top edge. Storing and painting hold the same
 * lock, so a picture never shows a half-loaded list. Painting goes through the areas twice, as the
 * rows in use must be known before any area can be placed.
 */
#include "graphs/EkAreasGraph.h"

#include "foundation/Rounding.h"
#include "graphs/EkGraphEditor.h"
#include "io/EkStoreContext.h"

#include <climits>

void EkAreasGraph::Area::Store(const EkStoreContext& context) {
    const auto storeLimit = [&](std::u16string_view key, EkValue& limit) {
        EkXMLItem& item = context.element.GetOrAddSubItem(key);
        context.saving ? limit.Store(item) : limit.Load(item);
    };
    storeLimit(u"Min", minimum);
    storeLimit(u"Max", maximum);
    // The colour passes through text in both directions, and is parsed again after saving, too.
    EkString text = color.ToText();
    context.Text(u"Color", text);
    color = EkColor::FromText(text);
    context.Integer(u"Enabled", enabled, 1);
    // Keeps the two lowest bits: 5 becomes 1, and 4 becomes 0, which Paint leaves out.
    enabled &= 3;
    context.Integer(u"Row", row, row);
    context.Integer(u"Height", height, height);
    constexpr int mostRows = 1000;
    // With both values in these ranges, an area ends at row 2000 at most, so the sums in Paint
    // stay small. A height of at least 1 keeps it from vanishing.
    row = std::clamp(row, -mostRows, mostRows);
    height = std::clamp(height, 1, mostRows);
    context.Text(u"Name", name, name);
}

void EkAreasGraph::Store(const EkStoreContext& context) {
    using enum EkStoreContext::Omission;
    {
        const EkSynchronizerGuard guard(&lock);
        if (context.saving) {
            for (const auto& area : areas)
                area->Store(EkStoreContext::Saving(context.element.AppendSubItem(u"Item")));
        } else {
            // Loading replaces the areas, it does not add to them.
            areas.clear();
            EkXMLItemIterator items(context.element, u"Item");
            while (EkXMLItem* const item = items.Next())
                areas.Add(std::make_unique<Area>())->Store(EkStoreContext::Loading(*item));
        }
        context.Integer(u"RowHeight", rowHeight, 20, OmitDefault);
        context.Flag(u"FromTop", fromTop, false, OmitDefault);
        context.Flag(u"InvertRows", invertRows, false, OmitDefault);
        context.Flag(u"MaximizeRows", maximizeRows, false, OmitDefault);
        context.Real(u"Alpha", alpha, 0.5, OmitDefault);
        rowHeight = std::clamp(rowHeight, 1, 1000);
        alpha = ClampNumber(alpha, 0, 1);
    }
}

void EkAreasGraph::Paint(const EkGraphEditor& editor, EkDrawer& drawer) {
    const EkSynchronizerGuard guard(&lock);
    const EkRect& graph = editor.GetGraphArea();
    const EkClipScope clip(drawer, graph);
    int lowest = INT_MAX, end = INT_MIN;
    for (const auto& area : areas) {
        if (!area->enabled) continue;
        lowest = std::min(lowest, area->row);
        end = std::max(end, area->row + area->height);
    }
    // Without an enabled area the starting values remain, and this holds.
    if (lowest >= end) return;

    // Pixels per row, upwards when positive. Five used rows in a graph 200 high get 40 each when
    // maximized.
    double pitch = maximizeRows ? double(graph.GetHeight()) / (end - lowest) : drawer.ScaleY(rowHeight);
    if (fromTop) pitch = -pitch;
    const int start = fromTop ? graph.y1 : graph.y2;
    const int opacity = int(alpha * 255);
    const GraphView view = editor.GetView(*this);
    for (const auto& area : areas) {
        if (!area->enabled) continue;
        // Mirrored within the used rows: of rows 0 to 5, the end excluded, an area at row 1 with
        // height 2 moves to row 2.
        int row = invertRows ? end + lowest - area->row - area->height : area->row;
        // Otherwise row 0 stays at the edge, and negative rows fall outside the clip.
        if (maximizeRows) row -= lowest;
        const auto [x1, x2] = std::minmax({int(view.ToPixelX(area->minimum.GetNormalized())),
                                           int(view.ToPixelX(area->maximum.GetNormalized()))});
        // Both edges are rounded from row numbers, not from a rounded height, so areas in
        // adjoining rows meet without a gap. A negative pitch swaps the edges, which minmax puts
        // right.
        const auto [y1, y2] = std::minmax(
            {start - int(RoundHalfUp(row * pitch)), start - int(RoundHalfUp((row + area->height) * pitch))});
        // The area's own alpha scales the common opacity: 255 leaves it as it is, 127 halves it.
        drawer.FillRectangle({x1, y1, x2, y2}, area->color.WithAlpha(opacity * (area->color.alpha + 1) >> 8));

        // Much lighter or darker than the area.
        int hue, saturation, value;
        area->color.ToHSV(hue, saturation, value);
        // The area's own alpha is left out here, so the frame of a fully transparent area can
        // still be seen.
        EkColor outline = area->color.WithAlpha(opacity);
        // A value of 100 goes up to 255, one of 200 down to 20.
        outline.SetHSV(hue, saturation, value < 128 ? std::min(value + 180, 255) : std::max(value - 180, 0));
        drawer.Rectangle({x1, y1, x2, y2}, outline);
        // The areas are translucent: their names must be legible on what lies below.
        drawer.AlignedTextOut(drawer.GetFont(int(EkStdFont::Small)), {x1 + 3, y1 + 1, x2 - 1, y2 - 1},
                              area->name, EkDrawer::TextBottom, drawer.GetStateColor(int(EkStdColor::Text)));
    }
}
