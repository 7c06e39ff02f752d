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

struct Crossing {
    int x, direction;
};

struct Span {
    int first, last;
};

// What lies inside on one row: from where the outline has turned around a place to where it has not.
void AddSpans(std::vector<Crossing>& crossings, std::vector<Span>& spans) {
    std::ranges::sort(crossings, {}, &Crossing::x);
    int winding = 0, first = 0;
    for (const Crossing& crossing : crossings) {
        if (winding == 0) first = crossing.x;
        winding += crossing.direction;
        if (winding == 0) spans.push_back({first, crossing.x});
    }
}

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
    std::vector<Crossing> above, below;
    std::vector<Span> spans;
    auto next = edges.cbegin();
    for (int y = clip.y1; y <= clip.y2 && (next != edges.cend() || !active.empty()); ++y) {
        for (; next != edges.cend() && next->top.y <= y; ++next) active.push_back(&*next);
        std::erase_if(active, [&](const Edge* edge) { return edge->bottom.y < y; });
        // Both end rows belong to an edge. So that edges which meet on this row don't count twice, it is
        // taken once as the end of what lies above and once as the start of what lies below.
        for (const Edge* edge : active) {
            const Crossing crossing = {edge->GetColumn(y), edge->direction};
            if (edge->top.y < y) above.push_back(crossing);
            if (edge->bottom.y > y) below.push_back(crossing);
        }
        AddSpans(above, spans);
        AddSpans(below, spans);
        std::ranges::sort(spans, {}, &Span::first);
        for (int drawn = clip.x1 - 1; const Span& span : spans) {
            brush.Fill({std::max(span.first, drawn + 1), y, span.last, y});
            drawn = std::max(drawn, span.last);
        }
        above.clear();
        below.clear();
        spans.clear();
    }
}
