#pragma once

#include "dsp/Delay.h"
#include "dsp/EkRunningMean.h"
#include "dsp/KWeighting.h"

// Automatic gain compensation: scales the output so that it is as loud as the input was. For the first two
// seconds it only lowers.
class EkAGCProcessor {
  public:
    static constexpr int MaximumChannels = 8;

    static constexpr double usualWindow = 0.4; // seconds

    // Allocates and clears. The input is delayed by the latency of what stands between the two measurements,
    // which cover the last `window` seconds.
    void Prepare(double sampleRate, int channels, int latency, int largestLatency,
                 double window = usualWindow);
    // Limited to the largest one. Keeps the sound in the delay.
    void SetLatency(int latency);

    // Before and after processing. All but the first so many channels are silent; these are an even number,
    // or all.
    void MeasureInput(const float* const* inputs, int frames, int sounding = MaximumChannels);
    void ApplyToOutput(float* const* outputs, int frames, int sounding = MaximumChannels);
    // The linear gain that makes both alike; 1 in silence, which says nothing about it.
    double GetGain() const { return measuredGain; }

  private:
    // Adds what the channels weigh to a mean.
    void Measure(const float* const* sound, int count, int frames, bool delayed, EkLoudnessPrefilter* states,
                 EkRunningMean& mean);

    int channels = 0, latency = 0, windowFrames = 0;
    int holdFrames = 0;                        // as long as nothing is boosted
    double measuredGain = 1, previousGain = 0; // the second one at the end of the last block
    KWeighting weighting;
    EkLoudnessPrefilter inputStates[MaximumChannels / 2], outputStates[MaximumChannels / 2]; // of pairs
    EkAudioFilters::Delay delays[MaximumChannels];
    EkRunningMean inputMean, outputMean;
};
