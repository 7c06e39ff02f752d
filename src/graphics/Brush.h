#pragma once

#include "graphics/EkBitmap.h"
#include "graphics/FarCoordinates.h"
#include "graphics/RowKernels.h"

#include <algorithm>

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
