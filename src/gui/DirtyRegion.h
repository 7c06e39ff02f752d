#pragma once

#include "foundation/EkRect.h"

#include <vector>

// The part of a window that has to be shown again: a few rectangles, which may cover a little more.
class DirtyRegion {
  public:
    static constexpr size_t mostRectangles = 16;

    void Add(EkRect area);
    void Add(const DirtyRegion& other) {
        for (const EkRect& area : other.rectangles) Add(area);
    }
    void Clear() { rectangles.clear(); }
    bool IsEmpty() const { return rectangles.empty(); }
    const std::vector<EkRect>& GetRectangles() const { return rectangles; }

  private:
    std::vector<EkRect> rectangles;
};
