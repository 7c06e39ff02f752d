#pragma once

#include "foundation/EkEnumerations.h"

// How the limits of the bands relate to each other: the slope tilts them along the frequency, and what the
// bands may add up to can be made up for.
struct LimiterBalance {
    static constexpr int MaximumBands = 6;

    double thresholds[MaximumBands] = {}; // dB on top of those that the user sets
    double thresholdFactor = 1;           // on all of them
    double outputGain = 0;                // dB

    // The limits between the bands are log10 of Hz, the slope is in dB between 20 Hz and 20 kHz, and the
    // user's thresholds are in dB.
    LimiterBalance(int bandCount, const double* limits, double slope, EkLimiterMode mode,
                   const double* userThresholds);
};
