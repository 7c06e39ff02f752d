#include "effect/TemporaryGain.h"

#include "dsp/FloatKernels.h"

#include <algorithm>

void TemporaryGain::Prepare(double decibels, int newLongestDelay, int longestBlock) {
    longestDelay = newLongestDelay;
    ramp.Reset(decibels);
    gains.assign(size_t(longestBlock), 1.0f);
    pastGains = gains;
    LatencyDelay::Memory memory = LatencyDelay::Allocate(longestDelay, longestBlock);
    std::fill(memory.begin(), memory.end(), 1.0f);
    history = {};
    history.Exchange(memory);
    remaining = 0;
}

void TemporaryGain::Start(double decibels, int frames) {
    const auto [gain, step] = ramp.Next(decibels, frames);
    remaining = gain == 1 && step == 0 ? std::max(remaining - frames, 0) : longestDelay + frames;
    if (remaining == 0) return;
    for (int i = 0; i < frames; ++i) gains[size_t(i)] = gain + step * float(i);
    history.Write(gains.data(), frames);
}

void TemporaryGain::Apply(float* samples, int frames) const {
    if (remaining > 0) MultiplyFloats(samples, samples, gains.data(), frames);
}

void TemporaryGain::TakeBack(float* samples, int delay, int frames) {
    if (remaining == 0) return;
    history.SetLatency(delay);
    history.Read(pastGains.data(), frames);
    for (int i = 0; i < frames; ++i) samples[i] /= pastGains[size_t(i)];
}
