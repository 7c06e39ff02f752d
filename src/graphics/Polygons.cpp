// Filled polygons of whole pixels, without soft edges.

#include "graphics/Brush.h"

#include <vector>

namespace {

// A side of the polygon from its upper to its lower end.
struct Edge {
    EkPoint top, bottom;
    int direction; // 1 when the outline runs downwards here, otherwise -1

    int GetColumn(int y) const {
        const int64_t way = int64_t(bottom.x - top.x) * (y - top.y);
        return top.x + int(way / (bottom.y - top.y));
    }
};

// Where an edge meets a row, and how far it turns the outline there: once as seen from the row's upper side,
// where edges that start on this row are missing, and once from its lower side, where those that end are.
struct Crossing {
    int x, above, below;
};

} // namespace

void EkBitmap::FillPolygon(std::span<const EkPoint> points, EkColor color, EkColorOp op) {
    const Brush brush(*this, color, op);
    if (!brush.IsVisible()) return;
    std::vector<Edge> edges;
    for (size_t i = 0; i < points.size(); ++i) {
        const EkPoint from = Limited(points[i ? i - 1 : points.size() - 1]), to = Limited(points[i]);
        const bool isDown = from.y < to.y;
        const Edge edge = isDown ? Edge{from, to, 1} : Edge{to, from, -1};
        // Flat edges lie between the ends of others.
        if (from.y != to.y && edge.top.y <= clip.y2 && edge.bottom.y >= clip.y1) edges.push_back(edge);
    }
    std::ranges::sort(edges, {}, [](const Edge& edge) { return edge.top.y; });

    std::vector<const Edge*> active;
    std::vector<Crossing> crossings;
    auto next = edges.cbegin();
    for (int y = clip.y1; y <= clip.y2 && (next != edges.cend() || !active.empty()); ++y) {
        for (; next != edges.cend() && next->top.y <= y; ++next) active.push_back(&*next);
        std::erase_if(active, [&](const Edge* edge) { return edge->bottom.y < y; });
        crossings.clear();
        for (const Edge* edge : active)
            crossings.push_back({edge->GetColumn(y), edge->top.y < y ? edge->direction : 0,
                                 edge->bottom.y > y ? edge->direction : 0});
        std::ranges::sort(crossings, {}, &Crossing::x);
        // Inside is where the outline has turned around a place on either side; each pixel is drawn once.
        int above = 0, below = 0, first = 0, drawn = clip.x1 - 1;
        for (const Crossing& crossing : crossings) {
            if (above == 0 && below == 0) first = std::max(crossing.x, drawn + 1);
            above += crossing.above;
            below += crossing.below;
            if (above != 0 || below != 0) continue;
            brush.Fill({first, y, crossing.x, y});
            drawn = std::max(drawn, crossing.x);
        }
    }
}
