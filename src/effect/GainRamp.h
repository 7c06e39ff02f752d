#pragma once

#include <cmath>

// A gain that never jumps: each block starts with the factor that the last one ended with.
class GainRamp {
  public:
    struct Ramp {
        float start, step; // frame i is multiplied by start + step * i
        bool IsUnity() const { return start == 1 && step == 0; }
    };

    Ramp Next(double newDecibels, int frames) {
        const float start = factor;
        Reset(newDecibels);
        return {start, (factor - start) / float(frames)};
    }

    void Reset(double newDecibels) {
        if (newDecibels == decibels) return;
        decibels = newDecibels;
        factor = float(std::pow(10, decibels * 0.05));
    }

  private:
    double decibels = 0;
    float factor = 1;
};
