/*
 * Works out one threshold offset for each band from the band count and the slope, and what undoes
 * the level that the bands add up to.
 */
#include "effect/LimiterBalance.h"

#include <algorithm>
#include <cmath>

LimiterBalance::LimiterBalance(int bandCount, const double* limits, double slope, EkLimiterMode mode,
                               const double* userThresholds) {
    // The more bands, the more they add up to.
    constexpr double bases[] = {0, -3, -5, -6, -6.7, -7.2};
    constexpr double decades = 3, lowest = 1.3010299956639813, highest = lowest + decades; // 20 Hz, 20 kHz

    const double base = bases[bandCount - 1] - std::min(slope, 0.0);
    double sum = 0;
    for (int i = 0; i < bandCount; ++i) {
        const double low = i == 0 ? lowest : limits[i - 1], high = i < bandCount - 1 ? limits[i] : highest;
        // With two bands split at 1000 Hz and a slope of 6, the middles of the bands give -1.3 and
        // 1.7 dB.
        thresholds[i] = base + slope * ((low + high) / 2 - lowest) / decades;
        sum += std::pow(10, (thresholds[i] + userThresholds[i]) * 0.05);
    }
    if (mode == EkLimiterMode::AutomaticOutput) outputGain = -20 * std::log10(sum);
    if (mode == EkLimiterMode::AutomaticThreshold) thresholdFactor = 1 / sum;
}
