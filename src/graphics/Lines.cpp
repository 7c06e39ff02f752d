// Lines between whole pixels, and between any two places.
//
// A line is walked as if there were no clip rectangle, only that the walk starts at its first visible step.

#include "graphics/Brush.h"

#include <cmath>

namespace {

// Where a line between whole pixels is after so many steps along its longer axis: the pixel on the shorter
// axis that is nearest, and how far the line is from it, -128 to 127 in 1/256 of a pixel.
class ShortAxis {
  public:
    ShortAxis(int64_t longSide, int64_t shortSide, int64_t steps)
        : longSide(longSide),
          perStep(256 * shortSide / longSide),
          remainderPerStep(256 * shortSide % longSide),
          position(shortSide * steps / longSide * 256) {
        const int64_t rest = shortSide * steps % longSide * 256;
        position += rest / longSide;
        remainder = rest % longSide;
    }
    void Step() {
        position += perStep;
        remainder += remainderPerStep;
        if (remainder < longSide) return;
        remainder -= longSide;
        ++position;
    }
    int64_t GetPixel() const { return (position + 128) >> 8; }
    // Cut towards the pixel, as all fractions here.
    int GetDistance() const {
        const int distance = int(position - GetPixel() * 256);
        return distance < 0 && remainder > 0 ? distance + 1 : distance;
    }

  private:
    const int64_t longSide, perStep, remainderPerStep;
    int64_t position, remainder; // position + remainder / longSide, in 1/256 of a pixel
};

// Shares each step of a line between the pixel on it and that pixel's neighbour across.
template <class Plot> void WalkLine(EkPoint from, EkPoint to, const EkRect& clip, const Plot& plot) {
    from = Limited(from);
    to = Limited(to);
    if (to.x < from.x) std::swap(from, to);
    const EkPoint way = to - from;
    const bool isFlat = std::abs(way.y) < std::abs(way.x);
    const int longSide = std::max(std::abs(way.x), std::abs(way.y));
    const int shortSide = std::min(std::abs(way.x), std::abs(way.y));
    // The same line with the longer axis first.
    const auto turned = [&](EkPoint point) { return isFlat ? point : EkPoint{point.y, point.x}; };
    const EkPoint start = turned(from), direction = {turned(way).x < 0 ? -1 : 1, turned(way).y < 0 ? -1 : 1};
    const EkPoint clipStart = turned({clip.x1, clip.y1}), clipEnd = turned({clip.x2, clip.y2});
    const int first = std::max(0, direction.x > 0 ? clipStart.x - start.x : start.x - clipEnd.x);
    const int last = std::min(longSide - 1, direction.x > 0 ? clipEnd.x - start.x : start.x - clipStart.x);
    const auto plotTurned = [&](int along, int64_t across, int coverage) {
        const EkPoint point = turned({start.x + direction.x * along, start.y + direction.y * int(across)});
        if (clip.Contains(point)) plot(point, coverage);
    };
    if (first <= last) {
        ShortAxis axis(longSide, shortSide, first);
        for (int along = first; along <= last; ++along, axis.Step()) {
            const int distance = axis.GetDistance(), share = std::abs(distance);
            plotTurned(along, axis.GetPixel(), 255 - share);
            if (share > 0) plotTurned(along, axis.GetPixel() + (distance > 0 ? 1 : -1), share);
        }
    }
    if (clip.Contains(to)) plot(to, 255);
}

// One sample, shared among the four pixels around it.
void PlotBetween(const Brush& brush, double x, double y) {
    const double column = std::floor(x), row = std::floor(y);
    const int right = int((x - column) * 255), below = int((y - row) * 255);
    const auto plot = [&](int dx, int dy, int coverage) {
        if (coverage > 0) brush.Plot(int(column) + dx, int(row) + dy, coverage);
    };
    plot(1, 1, (right + 1) * below >> 8);
    plot(1, 0, (right + 1) * (255 - below) >> 8);
    plot(0, 1, (256 - right) * below >> 8);
    plot(0, 0, (256 - right) * (255 - below) >> 8);
}

// Samples one pixel apart, the first at the upper end of steep lines and at the left end of all others.
void WalkPreciseLine(const Brush& brush, EkPointF from, EkPointF to) {
    const auto limited = [](EkPointF point) {
        return EkPointF{std::clamp<double>(point.x, -farthest, farthest),
                        std::clamp<double>(point.y, -farthest, farthest)};
    };
    from = limited(from);
    to = limited(to);
    if (to.x < from.x) std::swap(from, to);
    const double length = std::hypot(to.x - from.x, to.y - from.y);
    EkPointF step =
        length > 0 ? EkPointF{(to.x - from.x) / length, (to.y - from.y) / length} : EkPointF{1, 0};
    const bool isSteep = std::abs(step.x) < 0.001;
    if (isSteep && step.y < 0) {
        std::swap(from, to);
        step = {-step.x, -step.y};
    }
    // The first sample that may reach into the clip rectangle, and one behind the last. Each touches up to
    // one pixel more to the right and below; another one more covers the rounding.
    const EkRect& clip = brush.GetClip();
    double first = 0, last = length + 1;
    const auto narrow = [&](double start, double perSample, int low, int high) {
        if (std::abs(perSample) < 1e-9) return;
        const double one = (low - 2 - start) / perSample, other = (high + 2 - start) / perSample;
        first = std::max(first, std::floor(std::min(one, other)));
        last = std::min(last, std::ceil(std::max(one, other)));
    };
    narrow(from.x, step.x, clip.x1, clip.x2);
    narrow(from.y, step.y, clip.y1, clip.y2);
    for (double sample = first; sample <= last; ++sample) {
        const double x = from.x + sample * step.x, y = from.y + sample * step.y;
        if (isSteep ? y > to.y : x > to.x) break;
        PlotBetween(brush, x, y);
    }
}

} // namespace

void EkBitmap::Line(EkPoint from, EkPoint to, EkColor color, EkColorOp op) {
    const Brush brush(*this, color, op);
    if (!brush.IsVisible()) return;
    WalkLine(from, to, clip, [&](EkPoint point, int coverage) { brush.Plot(point.x, point.y, coverage); });
}

void EkBitmap::DrawDottedLine(EkPoint from, EkPoint to, EkColor even, EkColor odd) {
    const Brush brushes[] = {{*this, even, EkColorOp::Alphablend}, {*this, odd, EkColorOp::Alphablend}};
    if (!brushes[0].IsVisible()) return;
    WalkLine(from, to, clip,
             [&](EkPoint point, int) { brushes[(point.x + point.y) & 1].Plot(point.x, point.y, 255); });
}

void EkBitmap::LineTo(EkPoint point, EkColor color, EkColorOp op) {
    if (!RowKernels::For(op) || point == pen) return;
    Line(pen, point, color, op);
    pen = point;
}

void EkBitmap::PolyLine(std::span<const EkPoint> points, EkColor color, EkColorOp op) {
    if (!RowKernels::For(op) || points.empty()) return;
    pen = points[0];
    for (const EkPoint point : points) LineTo(point, color, op);
}

void EkBitmap::DrawLine(EkPointF point, EkColor color, EkColorOp op) {
    const Brush brush(*this, color, op);
    const EkPointF from = precisePen;
    const bool hasMoved = !(std::abs(from.x - point.x) < 1e-50 && std::abs(from.y - point.y) < 1e-50);
    if (!RowKernels::For(op) || !hasMoved) return;
    precisePen = point;
    const auto isFinite = [](EkPointF p) { return std::isfinite(p.x) && std::isfinite(p.y); };
    if (brush.IsVisible() && isFinite(from) && isFinite(point)) WalkPreciseLine(brush, from, point);
}
