#pragma once

#include "dsp/EkFFTBlockFilter.h"

// Splits sound into up to six bands without touching its phase. The bands add up to exactly the delayed
// input.
class EkLinearPhaseCrossover {
  public:
    static constexpr int MaximumBands = 6;
    // In samples, for every number of bands from two on.
    static constexpr int Latency = 3072;

    using State = EkFFTBlockFilter::State;

    // Takes a millisecond and allocates: design one aside and swap it in between two blocks. States stay
    // valid as long as the number of bands does. `fixedQ` widens the transitions with the frequency.
    EkLinearPhaseCrossover(int bandCount, const double* frequencies, double sampleRate, bool fixedQ);

    int GetBandCount() const { return bandCount; }
    void Prepare(State& state) const { state.Prepare(filter); }

    // One channel. The input may be one of the bands.
    void Process(State& state, const float* input, float* const* bands, int frames) {
        filter.Process(state, input, bands, frames);
    }

  private:
    int bandCount;
    EkFFTBlockFilter filter;
};
