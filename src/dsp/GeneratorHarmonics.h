#pragma once

#include "dsp/EkAudioSampleBuffer.h"
#include "dsp/EkSignalGenerator.h"

// The harmonics of a signal generator, computed from its settings: a timbre drawn from a seed, mixed with
// what a recording consists of, and changed by the post-processor. Equal settings give equal harmonics.
struct EkGeneratorHarmonics {
    std::array<float, EkSignalGeneratorSettings::maximumHarmonics> magnitudes, phases;
    // One period of the recording, stretched to `periodLength`; empty when there is none.
    std::vector<float> period;
    double sampleRate = 0;
    EkString text; // what became of the recording, for the user
};

// The recording may be null. Takes up to 2 ms with one, a hundredth of that without.
EkGeneratorHarmonics ComputeHarmonics(const EkSignalGeneratorSettings& settings,
                                      const EkAudioSampleBuffer* recording);
