/*
 * Start computes the gains of a block and records them in a delay line, Apply multiplies by them,
 * and TakeBack divides by those recorded `delay` frames earlier. All three share the gains buffer
 * and the count in remaining.
 */
#include "effect/TemporaryGain.h"

#include <algorithm>

void TemporaryGain::Prepare(double decibels, int newLongestDelay, int longestBlock) {
    longestDelay = newLongestDelay;
    ramp.Reset(decibels);
    gains.assign(size_t(longestBlock), 1.0f);
    LatencyDelay::Memory memory = LatencyDelay::Allocate(longestDelay, longestBlock);
    // Frames from before the first block divide by 1.
    std::fill(memory.begin(), memory.end(), 1.0f);
    history = {};
    history.Exchange(memory);
    remaining = 0;
}

void TemporaryGain::Start(double decibels, int frames) {
    const bool wasUnity = ramp.IsUnity();
    if (remaining == 0 && wasUnity && decibels == 0) return;
    float* const values = gains.data();
    std::fill_n(values, frames, 1.0f);
    ramp.Apply(decibels, &values, 1, frames);
    // With a longest delay of 1000 and blocks of 256, a changed block sets 1256; unity blocks then
    // count down 1000, 744, 488, 232, 0.
    remaining = wasUnity && ramp.IsUnity() ? std::max(remaining - frames, 0) : longestDelay + frames;
    if (remaining > 0) history.Write(values, frames);
}

void TemporaryGain::Apply(float* const* sound, int channels, int frames) const {
    for (int c = 0; c < channels && remaining > 0; ++c)
        MultiplyFloats(sound[c], sound[c], gains.data(), frames);
}

void TemporaryGain::TakeBack(float* const* sound, int channels, int delay, int frames) {
    if (remaining == 0) return;
    history.SetLatency(delay);
    // Overwrites the gains that Apply needs, so Apply must come first.
    history.Read(gains.data(), frames);
    for (int c = 0; c < channels; ++c)
        for (int i = 0; i < frames; ++i) sound[c][i] /= gains[size_t(i)];
}
