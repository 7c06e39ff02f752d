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

    // All channels in ascending order, each with the same number of frames, at most six seconds. The last one
    // moves the time on.
    void FeedChannel(int channel, const float* samples, int frames);

    // The weighted mean square; 0 while nothing was loud enough. May be read from any thread.
    double GetPower() const { return power.load(std::memory_order_relaxed); }

  private:
    void FinishHop(unsigned hop);

    // A block is four hops long and starts one hop after the last one, so the energy of hops is all it needs.
    static constexpr int HopsPerBlock = 4, PendingHops = 64;

    struct Channel {
        EkLoudnessPrefilter state;
        unsigned hop = 0; // how many are complete
        int position = 0; // in the next one
    };

    KWeighting weighting;
    Channel channels[MaximumChannels];
    int channelCount = 0, hopLength = 0;
    double hops[PendingHops] = {}; // energy, summed over the channels
    std::vector<double> blocks;    // power; a ring
    size_t blockCount = 0;         // since the last reset
    double loudSum = 0;            // of all blocks that weren't silent
    double loudCount = 0;
    std::atomic<double> power{0};
};
