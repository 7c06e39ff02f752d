#pragma once

#include <cmath>
#include <cstdint>
#include <limits>

// Halves go up: 2.5 gives 3, -2.5 gives -2.
inline double RoundHalfUp(double value) {
    const double below = std::floor(value);
    return value - below >= 0.5 ? below + 1 : below;
}

// The whole part, within the range of the integer; not-a-number gives 0. A plain cast is undefined for both.
template <class Integer = int32_t, class Real = double> constexpr Integer ToInteger(Real value) {
    using Limits = std::numeric_limits<Integer>;
    if (value != value) return 0;
    if (value >= Real(Limits::max())) return Limits::max();
    if (value <= Real(Limits::min())) return Limits::min();
    return Integer(value);
}

// As std::clamp, but not-a-number gives the lower limit in place of passing through.
constexpr double ClampNumber(double value, double low, double high) {
    if (!(value > low)) return low;
    return value < high ? value : high;
}
