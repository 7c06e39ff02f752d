#pragma once

#include "dsp/KWeighting.h"

#include <atomic>
#include <vector>

// The loudness of everything heard since the last reset, after ITU-R BS.1770: the mean power of overlapping
// blocks of 0.4 s, without those that are silent or far below the others. Remembers one hour.
class EkAudioIntegratedLoudnessComputer {
  public:
    static constexpr int MaximumChannels = 8;

    // Allocates and resets.
    void Prepare(double sampleRate, int channels);
    void Reset();

    // All channels in ascending order, each with the same number of frames; the last one moves the time on.
    void FeedChannel(int channel, const float* samples, int frames);
    void Feed(const float* const* channels, int frames);

    // The weighted mean square; 0 while nothing was loud enough. May be read from any thread.
    double GetPower() const { return power.load(std::memory_order_relaxed); }

  private:
    void FinishBlock();

    KWeighting weighting;
    EkLoudnessPrefilter states[MaximumChannels];
    std::atomic<double> power{0};
};
