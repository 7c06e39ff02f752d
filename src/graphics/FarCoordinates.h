#pragma once

#include "foundation/EkRect.h"

#include <algorithm>

// Coordinates beyond are drawn as if they lay here: still far outside, while sums and differences fit an int.
constexpr int farthest = 1 << 29;

inline int Limited(int coordinate) { return std::clamp(coordinate, -farthest, farthest); }
inline EkPoint Limited(EkPoint point) { return {Limited(point.x), Limited(point.y)}; }
inline EkRect Limited(const EkRect& area) {
    return {Limited(area.x1), Limited(area.y1), Limited(area.x2), Limited(area.y2)};
}
