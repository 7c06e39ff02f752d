/*
 * Gives each band the difference of two neighbouring low-passes as its kernel and leaves the
 * filtering to the block filter. In the sum of all bands the low-passes cancel, and a single 1 at
 * the centre remains: a pure delay.
 */
#include "dsp/EkLinearPhaseCrossover.h"

#include "dsp/FIRDesign.h"
#include "dsp/FloatKernels.h"

#include <algorithm>

namespace {
constexpr int transformSize = 4096, tapCount = 1025;
// 3072 - 2048 = 1024, as the filter's hop makes up the rest of the latency. Kernels then have 2 *
// 1024 + 1 = 2049 taps, the most SetKernel takes.
constexpr int center = EkLinearPhaseCrossover::Latency - transformSize / 2;
} // namespace

EkLinearPhaseCrossover::EkLinearPhaseCrossover(int newBandCount, const double* frequencies, double sampleRate,
                                               bool fixedQ)
    : bandCount(std::clamp(newBandCount, 1, MaximumBands)), filter(transformSize, bandCount) {
    // Each band is what its low-pass lets through beyond that of the band below.
    std::vector<float> below(2 * center + 1), upTo(below.size()), band(below.size());
    for (int i = 0; i < bandCount; ++i) {
        std::fill(upTo.begin(), upTo.end(), 0.0f);
        if (i == bandCount - 1) {
            // The top band gets all that is left, so its low-pass lets everything through.
            upTo[center] = 1;
        } else {
            const auto taps =
                DesignLowPass(frequencies[i], sampleRate, tapCount, fixedQ ? frequencies[i] : 0);
            std::copy(taps.begin(), taps.end(), upTo.begin() + center - tapCount / 2);
        }
        MixFloats(band.data(), upTo.data(), 1, below.data(), -1, int(band.size()));
        filter.SetKernel(i, band.data(), int(band.size()));
        below.swap(upTo);
    }
}
