#pragma once

#include "graphics/EkBitmap.h"
#include "graphics/RowKernels.h"

#include <algorithm>

// Coordinates beyond are drawn as if they lay here: still far outside, while sums and differences fit an int.
constexpr int farthest = 1 << 29;

inline int Limited(int coordinate) { return std::clamp(coordinate, -farthest, farthest); }
inline EkPoint Limited(EkPoint point) { return {Limited(point.x), Limited(point.y)}; }
inline EkRect Limited(const EkRect& area) {
    return {Limited(area.x1), Limited(area.y1), Limited(area.x2), Limited(area.y2)};
}

// How a shape reaches the pixels inside the clip rectangle: with one colour and one operator.
class Brush {
  public:
    Brush(EkBitmap& target, EkColor color, EkColorOp op)
        : target(target), clip(target.GetClipRect()), kernels(RowKernels::For(op)), color(color) {}

    // Whether any pixel could change.
    bool IsVisible() const { return kernels && !clip.IsEmpty(); }
    const EkRect& GetClip() const { return clip; }
    void Fill(const EkRect& area, int coverage = 255) const {
        const EkRect visible = area.Intersection(clip);
        if (visible.IsEmpty()) return;
        kernels->solid(target.GetRow(visible.y1) + visible.x1, visible.GetWidth(), visible.GetHeight(),
                       target.GetWidth(), color, coverage);
    }
    void Plot(int x, int y, int coverage) const {
        if (clip.Contains(EkPoint{x, y})) kernels->solid(target.GetRow(y) + x, 1, 1, 1, color, coverage);
    }

  private:
    EkBitmap& target;
    const EkRect clip;
    const RowKernels* kernels;
    const EkColor color;
};
