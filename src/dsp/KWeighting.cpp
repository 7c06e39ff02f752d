/*
 * Sets both filter stages for one sample rate; Process then only reads them and keeps what changes
 * in the caller's state.
 */
#include "dsp/KWeighting.h"

#include <cmath>

KWeighting::KWeighting(double sampleRate) {
    stages[0].SetParameters(EkFilterType::HighShelf, 4, 1501.5, sampleRate, 0.7072);
    stages[1].SetParameters(EkFilterType::HighPass, 0, 38.05, sampleRate, 0.5);
    // The standard's own high-pass doesn't quite reach 1.
    const double gain = std::pow(10, 0.00216);
    // Scaling just the b coefficients raises the output by about 0.5 percent and leaves the
    // feedback alone.
    for (double* const value : {&stages[1].b0, &stages[1].b1, &stages[1].b2}) *value *= gain;
}
