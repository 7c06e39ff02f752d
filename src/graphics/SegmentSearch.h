#pragma once

#include <algorithm>
#include <span>

// Between which two neighbours of an ascending list a value lies: the index of the first of them. Values
// outside belong to the nearest pair. -1 for a list without a pair.
inline int SegmentSearch(std::span<const double> entries, double value) {
    const int above = int(std::ranges::upper_bound(entries, value) - entries.begin());
    return entries.size() < 2 ? -1 : std::clamp(above - 1, 0, int(entries.size()) - 2);
}
