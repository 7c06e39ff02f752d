#pragma once

#include "dsp/FloatKernels.h"

#include <cmath>

// A gain in dB that never jumps: each block starts with the factor that the last one ended with.
class GainRamp {
  public:
    // Takes the new value without a ramp.
    void Reset(double newDecibels) {
        if (newDecibels == decibels) return;
        decibels = newDecibels;
        factor = float(std::pow(10, decibels * 0.05));
    }

    float GetFactor() const { return factor; }
    bool IsUnity() const { return factor == 1; }

    void Apply(double newDecibels, float* const* sound, int channels, int frames) {
        const float start = factor;
        Reset(newDecibels);
        if (start == 1 && IsUnity()) return;
        for (int c = 0; c < channels; ++c)
            CopyWithGainRamp(sound[c], sound[c], frames, start, (factor - start) / float(frames));
    }

  private:
    double decibels = 0;
    float factor = 1;
};
