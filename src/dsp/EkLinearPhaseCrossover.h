#pragma once

#include "dsp/EkFFTBlockFilter.h"

// Splits sound into up to six bands without touching its phase. The bands add up to exactly the delayed
// input.
class EkLinearPhaseCrossover {
  public:
    static constexpr int MaximumBands = 6;
    // In samples, for any number of bands.
    static constexpr int Latency = 3072;

    using State = EkFFTBlockFilter::State;

    // `frequencies` holds bandCount - 1 values in Hz. With `fixedQ` a transition is as wide as its frequency
    // is high, otherwise all are as steep as possible. Takes about a millisecond and allocates: design one
    // aside and swap it in between two blocks.
    EkLinearPhaseCrossover(int bandCount, const double* frequencies, double sampleRate, bool fixedQ);

    int GetBandCount() const { return bandCount; }
    // Allocates and clears. A state serves crossovers of any number of bands, one after the other.
    void Prepare(State& state) const { state.Prepare(filter, MaximumBands); }
    void TakeOver(State& state) const { filter.TakeOver(state); }

    // bands[band][channel]; one of them may be the input. For a single channel the second pointers are null.
    void Process(State& state, const float* const inputs[2], float* const bands[][2], int frames) {
        filter.Process(state, inputs, bands, frames);
    }

  private:
    int bandCount;
    EkFFTBlockFilter filter;
};
