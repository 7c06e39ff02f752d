// Rectangles, rounded rectangles and circles.
//
// Every shape is laid out as if there were no clip rectangle; the brush leaves out what lies outside.

#include "graphics/Brush.h"

#include <cmath>

namespace {

// The centres of the four corner arcs: left or right, top or bottom. Those of a circle are one point.
struct Corners {
    int left, top, right, bottom;
};

// An outline passes between two pixels of a column: `outer` beyond the curve with this coverage, the next one
// inwards with the rest.
struct ArcStep {
    int outer, coverage;

    ArcStep(int64_t radius, int64_t step) {
        const float reach = float(std::sqrt(double(radius * radius - step * step)));
        outer = int(reach + 1);
        coverage = int(255 - (float(outer) - reach) * 255);
    }
};

class ArcWalk {
  public:
    ArcWalk(const Brush& brush, const Corners& corners, int radius)
        : brush(brush), corners(corners), radius(radius) {}

    // From the axes to the diagonal, all four corners at once; steps whose pixels are all outside are passed
    // over.
    void Draw() const {
        int last = std::max(1, int(radius * 0.7071) - 2);
        while (ArcStep(radius, last).outer > last + 1) ++last;
        for (int step = NextVisible(1); step <= last; step = NextVisible(step + 1)) {
            const auto [outer, coverage] = ArcStep(radius, step);
            // On the diagonal the two halves of an arc meet in one pixel, which is drawn once.
            const bool isBeforeDiagonal = step < last;
            const bool isBesideDiagonal = outer > step;
            Plot(step, outer, coverage);
            if (isBesideDiagonal) {
                Plot(outer, step, coverage);
                Plot(step, outer - 1, 255 - coverage);
            }
            if (isBeforeDiagonal) Plot(outer - 1, step, 255 - coverage);
        }
    }

  private:
    void Plot(int across, int down, int coverage) const {
        brush.Plot(corners.right + across, corners.bottom + down, coverage);
        brush.Plot(corners.right + across, corners.top - down, coverage);
        brush.Plot(corners.left - across, corners.bottom + down, coverage);
        brush.Plot(corners.left - across, corners.top - down, coverage);
    }
    // The next step that puts a pixel into a visible column or row.
    int NextVisible(int step) const {
        const EkRect& clip = brush.GetClip();
        int next = radius + 1;
        const auto consider = [&](int first, int last) {
            if (step <= last) next = std::min(next, std::max(step, first));
        };
        consider(clip.x1 - corners.right, clip.x2 - corners.right);
        consider(corners.left - clip.x2, corners.left - clip.x1);
        consider(clip.y1 - corners.bottom, clip.y2 - corners.bottom);
        consider(corners.top - clip.y2, corners.top - clip.y1);
        return next;
    }

    const Brush& brush;
    const Corners& corners;
    const int radius;
};

// Full up to the radius, fading out over the next pixel.
int EdgeCoverage(int radius, int64_t across, int64_t down) {
    const float distance = float(std::sqrt(double(across * across + down * down)));
    return int(std::clamp(float(radius) - distance + 1, 0.f, 1.f) * 255);
}

// The rows at both ends of a filled shape are soft in each pixel of their arcs, all others at their two ends.
// `roundness` is what a row gets beyond the exact arc before it is cut to whole pixels.
void FillArcs(const Brush& brush, const Corners& corners, int radius, float roundness) {
    const EkRect& clip = brush.GetClip();
    const auto fillRow = [&](int y, int down) {
        const double middle = std::abs(down) - 0.5;
        const float square = float(double(int64_t(radius) * radius) - middle * middle);
        const int reach = int(float(std::sqrt(double(square))) + roundness);
        const int first = corners.left - reach, last = corners.right + reach;
        const auto plot = [&](int x, int across) { brush.Plot(x, y, EdgeCoverage(radius, across, down)); };
        if (std::abs(down) < radius) {
            plot(first, reach);
            brush.Fill({first + 1, y, last - 1, y});
            plot(last, reach);
            return;
        }
        for (int x = std::max(first, clip.x1); x <= std::min(corners.left - 1, clip.x2); ++x)
            plot(x, corners.left - x);
        brush.Fill({corners.left, y, corners.right - 1, y});
        for (int x = std::max(corners.right, clip.x1); x <= std::min(last, clip.x2); ++x)
            plot(x, x - corners.right);
    };
    for (int y = std::max(corners.top - radius, clip.y1); y <= std::min(corners.top - 1, clip.y2); ++y)
        fillRow(y, y - corners.top);
    for (int y = std::max(corners.bottom, clip.y1); y <= std::min(corners.bottom + radius, clip.y2); ++y)
        fillRow(y, y - corners.bottom);
}

int GetLargestRadius(const EkRect& area) {
    return std::min((area.x2 - area.x1) / 2, (area.y2 - area.y1) / 2);
}

Corners GetCorners(const EkRect& area, int radius) {
    return {area.x1 + radius, area.y1 + radius, area.x2 - radius, area.y2 - radius};
}

} // namespace

void EkBitmap::FillRectangle(const EkRect& area, EkColor color, EkColorOp op) {
    // An opaque fill writes the exact colour, where blending would take a level off.
    if (op == EkColorOp::Alphablend && color.alpha == 255) op = EkColorOp::Copy;
    const Brush brush(*this, color, op);
    if (brush.IsVisible()) brush.Fill(area);
}

// The sides lie between the upper and the lower row. Where two edges are the same pixels they are drawn
// twice.
void EkBitmap::Rectangle(const EkRect& area, EkColor color, EkColorOp op) {
    HSpan(area.x1, area.y1, area.x2, color, op);
    HSpan(area.x1, area.y2, area.x2, color, op);
    const auto [top, bottom] = std::minmax({Limited(area.y1), Limited(area.y2)});
    if (bottom - top < 2) return;
    VSpan(area.x1, top + 1, bottom - 1, color, op);
    VSpan(area.x2, top + 1, bottom - 1, color, op);
}

void EkBitmap::HSpan(int x1, int y, int x2, EkColor color, EkColorOp op) {
    const Brush brush(*this, color, op);
    if (brush.IsVisible()) brush.Fill({std::min(x1, x2), y, std::max(x1, x2), y});
}

void EkBitmap::VSpan(int x, int y1, int y2, EkColor color, EkColorOp op) {
    const Brush brush(*this, color, op);
    if (brush.IsVisible()) brush.Fill({x, std::min(y1, y2), x, std::max(y1, y2)});
}

void EkBitmap::ModulateHorizontalSpan(int x1, int y, int x2, EkColor color, uint8_t alpha) {
    ModulateArea({std::min(x1, x2), y, std::max(x1, x2), y}, color, alpha);
}

void EkBitmap::ModulateVerticalSpan(int x, int y1, int y2, EkColor color, uint8_t alpha) {
    ModulateArea({x, std::min(y1, y2), x, std::max(y1, y2)}, color, alpha);
}

void EkBitmap::ModulateArea(const EkRect& area, EkColor color, uint8_t alpha) {
    const Brush brush(*this, color, EkColorOp::Modulate);
    if (!brush.IsVisible()) return;
    brush.Fill(area);
    const EkRect visible = area.Intersection(clip);
    for (int y = visible.y1; y <= visible.y2; ++y)
        for (int x = visible.x1; x <= visible.x2; ++x) GetRow(y)[x].alpha = alpha;
}

void EkBitmap::RoundRectangle(const EkRect& area, int radius, EkColor color, EkColorOp op) {
    const Brush brush(*this, color, op);
    const EkRect whole = Limited(area);
    radius = std::min(radius, GetLargestRadius(whole));
    if (!brush.IsVisible() || radius < 0 || whole.IsEmpty()) return;
    const Corners corners = GetCorners(whole, radius);
    brush.Fill({corners.left, whole.y1, corners.right - 1, whole.y1});
    brush.Fill({corners.left, whole.y2, corners.right - 1, whole.y2});
    brush.Fill({whole.x1, corners.top, whole.x1, corners.bottom - 1});
    brush.Fill({whole.x2, corners.top, whole.x2, corners.bottom - 1});
    brush.Plot(corners.right, whole.y2, 255);
    brush.Plot(corners.right, whole.y1, 255);
    brush.Plot(whole.x2, corners.bottom, 255);
    brush.Plot(whole.x1, corners.bottom, 255);
    if (radius > 0) ArcWalk(brush, corners, radius).Draw();
}

void EkBitmap::FillRoundRectangle(const EkRect& area, int radius, EkColor color, EkColorOp op) {
    const Brush brush(*this, color, op);
    const EkRect whole = Limited(area);
    radius = std::min(radius, GetLargestRadius(whole));
    if (!brush.IsVisible() || radius < 0 || whole.IsEmpty()) return;
    if (radius == 0) return brush.Fill(whole);
    const Corners corners = GetCorners(whole, radius);
    brush.Fill({whole.x1, corners.top, whole.x2, corners.bottom - 1});
    FillArcs(brush, corners, radius, 0.99f);
}

void EkBitmap::Circle(EkPoint center, int radius, EkColor color, EkColorOp op) {
    const Brush brush(*this, color, op);
    if (!brush.IsVisible()) return;
    const auto [x, y] = Limited(center);
    radius = std::abs(Limited(radius));
    brush.Plot(x, y + radius, 255);
    brush.Plot(x, y - radius, 255);
    brush.Plot(x + radius, y, 255);
    brush.Plot(x - radius, y, 255);
    if (radius > 0) ArcWalk(brush, {x, y, x, y}, radius).Draw();
}

void EkBitmap::FillCircle(EkPoint center, int radius, EkColor color, EkColorOp op) {
    const Brush brush(*this, color, op);
    const auto [x, y] = Limited(center);
    radius = Limited(radius);
    if (brush.IsVisible() && radius > 0) FillArcs(brush, {x, y, x, y}, radius, 0.5f);
}
