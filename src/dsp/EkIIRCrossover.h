#pragma once

#include "dsp/EkAudioFilters.h"

struct StereoFrame;

// Splits sound into up to six bands that sum flat: their sum has the level of the input and the phase of the
// all-passes of all crossover points.
//
// All bands come at once, out of a tree. v is the input; from the highest point k down to 0, band k + 1 is
// the high-pass of v at k through the all-passes of the points below, and v becomes its low-pass at k. What
// remains is band 0.
class EkIIRCrossover {
  public:
    static constexpr int MaximumBands = 6;

  private:
    static constexpr int MaximumPoints = MaximumBands - 1;
    // Sections of an all-pass, and of each of the two passes of a low-pass or high-pass.
    static constexpr int MaximumOrder = 5;

    // The sections of all chains; their history has the same shape.
    template <class Section> struct Chains {
        Section low[MaximumPoints][2 * MaximumOrder];
        Section high[MaximumPoints][(2 + MaximumPoints - 1) * MaximumOrder]; // and the all-passes below
        Section alignment[MaximumPoints * MaximumOrder];                     // the all-passes of all points
    };

  public:
    // What the filters remember of one pair of channels.
    class State {
      public:
        void FreeStates() { *this = {}; }

      private:
        friend class EkIIRCrossover;
        Chains<EkIIRFilter> history;
        int bandCount = 0, order = 0, passes = 0; // of the crossover that wrote it
    };

    // `frequencies` holds bandCount - 1 values in Hz. Moving them keeps the sound going; another number of
    // bands or another slope lets all filters start from silence.
    void Design(int bandCount, const double* frequencies, double sampleRate, EkCrossoverType slope);
    int GetBandCount() const { return bandCount; }

    // bands[band][channel]. For a single channel the second one is null, in `inputs` and in `bands`.
    // The input may be one of the bands.
    void Process(State& state, const float* const inputs[2], float* const bands[][2], int frames) const;

    // Gives one or two channels that were not split the phase of the summed bands, in place.
    void AlignPhase(State& state, float* const channels[2], int frames) const;

  private:
    void Adopt(State& state) const;
    // Moves the sound above a point out of `rest` into `band`.
    void SplitPoint(State& state, int point, StereoFrame* rest, StereoFrame* band, int frames) const;

    int bandCount = 1;
    int order = 1, passes = 1; // sections of each filter, and how often low-pass and high-pass run
    Chains<EkAudioFilters::Filter> sections;
};
