#include "plugin/ApplyRangeMode.h"

#include <algorithm>

double ApplyRangeMode(double x, double base, double maximum, double range, EkRangeMode mode, bool invert) {
    if (invert) x = -x;
    const double way = (x + 1) / 2, half = range / 2;
    switch (mode) {
    case EkRangeMode::UpAndDown: // the base stays the centre, near an edge the swing gets smaller
        return base + x * std::min({half, base, 1 - base});
    case EkRangeMode::FullRange: // the swing keeps its size and moves away from an edge
        return std::max(half, std::min(base, 1 - half)) + x * half;
    case EkRangeMode::UpOnly:
        return base + way * std::min(range, 1 - base);
    case EkRangeMode::DownOnly:
        return base - way * std::min(range, base);
    case EkRangeMode::Interval:
        return base + way * (maximum - base);
    }
    return base;
}
