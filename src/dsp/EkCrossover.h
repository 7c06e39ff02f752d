#pragma once

#include "dsp/EkAudioFilters.h"

// Splits sound into up to six bands that sum flat: their sum has the phase of the all-passes of all
// crossover points and the level of the input.
//
// All bands come at once, out of a tree. v is the input; from the highest point k down to 0, band k + 1 is
// the high-pass of v at k through the all-passes of the points below, and v becomes its low-pass at k. What
// remains is band 0.
class EkCrossover {
  public:
    static constexpr int MaximumBands = 6, MaximumPoints = MaximumBands - 1, MaximumSections = 5;

    // What the filters remember of one pair of channels.
    class State {
      public:
        void FreeStates() { *this = {}; }

      private:
        friend class EkCrossover;
        using Chain = EkIIRFilter[MaximumSections];
        Chain lowPass[MaximumPoints][2], highPass[MaximumPoints][2], allPass[MaximumPoints][MaximumPoints];
        Chain alignment[MaximumPoints];
    };

    // `frequencies` holds bandCount - 1 values in Hz. The states stay valid: a moving crossover doesn't
    // click.
    void Design(int bandCount, const double* frequencies, double sampleRate, EkCrossoverType slope);
    int GetBandCount() const { return bandCount; }

    // bands[band][channel]. A single channel passes null for the second one, in `inputs` and in `bands`.
    // The input may be one of the bands.
    void Process(State& state, const float* const inputs[2], float* const bands[][2], int frames) const;

    // Gives a channel that was not split the phase of the summed bands.
    void AlignPhase(State& state, float* samples, int frames) const;

  private:
    using Chain = EkAudioFilters::Filter[MaximumSections];

    int bandCount = 1;
    int sectionCount = 0, passCount = 0; // of each chain; how often a low-pass or high-pass is run
    Chain lowPass[MaximumPoints], highPass[MaximumPoints], allPass[MaximumPoints];
};
