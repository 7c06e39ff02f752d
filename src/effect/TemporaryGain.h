#pragma once

#include "effect/GainRamp.h"
#include "plugin/LatencyDelay.h"

#include <vector>

// A gain in front of the limiters that is taken back behind them: they work harder, but the sound stays as
// loud. What comes out late is divided by the gain that it went in with.
class TemporaryGain {
  public:
    void Prepare(double decibels, int longestDelay, int longestBlock);

    // These three in each block, in this order.
    void Start(double decibels, int frames);
    void Apply(float* const* sound, int channels, int frames) const;
    void TakeBack(float* const* sound, int channels, int delay, int frames);

  private:
    GainRamp ramp;
    LatencyDelay history;     // of the gain
    std::vector<float> gains; // of this block, then of the one that comes out
    int longestDelay = 0;
    int remaining = 0; // frames until nothing comes out that had another gain than 1
};
