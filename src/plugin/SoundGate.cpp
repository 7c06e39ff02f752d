/*
 * Ramps the gain in even steps, 1/240 per frame at 48 kHz, down while anyone interrupts and
 * otherwise up. The wait for new sound counts down only at gain 0.
 */
#include "plugin/SoundGate.h"

#include <algorithm>

void SoundGate::Process(float* const* sound, int channels, int frames, double sampleRate) {
    const bool closes = interruptions > 0;
    if (gain == 1 && !closes) return;
    constexpr double fadeTime = 0.005; // seconds
    const float step = float(1 / (fadeTime * sampleRate));
    for (int i = 0; i < frames; ++i) {
        if (closes)
            gain = std::max(gain - step, 0.0f);
        else if (gain > 0 || --silence < 0)
            gain = std::min(gain + step, 1.0f);
        for (int c = 0; c < channels; ++c) sound[c][i] *= gain;
    }
    shut = gain == 0;
}
