#pragma once

#include "dsp/EkAudioFilters.h"

// What the weighting remembers, for one or two channels.
struct EkLoudnessPrefilter {
    EkIIRFilter stages[2];

    void FreeStates() { *this = {}; }
};

// The frequency weighting of ITU-R BS.1770: how loud a head in a room hears the sound.
class KWeighting {
  public:
    explicit KWeighting(double sampleRate = 44100);

    // Input and output may be the same.
    void Process(EkLoudnessPrefilter& state, const float* input, float* output, int frames) const {
        FilterChannel(stages, state.stages, 2, input, output, frames);
    }
    void Process(EkLoudnessPrefilter& state, const float* const inputs[2], float* const outputs[2],
                 int frames) const {
        FilterChannels(stages, state.stages, 2, inputs, outputs, frames);
    }

    // A high shelf and a high-pass.
    const EkAudioFilters::Filter (&GetStages() const)[2] { return stages; }

  private:
    EkAudioFilters::Filter stages[2];
};
