/*
 * Reads delayed channels at one common place and crossfades when that place changes. MoveTo only
 * notes the wish; Read starts the fade once the last one is over and the delay remembers enough.
 */
#include "plugin/ReadingPoint.h"

#include "dsp/FloatKernels.h"

#include <algorithm>

void ReadingPoint::Reset(double sampleRate) {
    *this = {};
    // 480 frames at 48 kHz; at least 1, because Read divides by it.
    fadeLength = std::max(int(sampleRate * 0.01), 1);
}

void ReadingPoint::MoveTo(int samples) {
    wanted = samples;
    if (!started) place = before = samples;
}

void ReadingPoint::Read(std::span<const LatencyDelay> delays, float* const* outputs, float* scratch,
                        int frames) {
    started = true;
    if (place == before && place != wanted && delays.front().Remembers(frames, wanted)) {
        place = wanted;
        faded = 0;
    }
    for (size_t i = 0; i < delays.size(); ++i) delays[i].Read(outputs[i], frames, place);
    if (place == before) return;

    // A fade may span blocks: 480 frames in blocks of 256 take 256, then 224.
    const int now = std::min(frames, fadeLength - faded);
    const float step = 1 / float(fadeLength);
    for (size_t i = 0; i < delays.size(); ++i) {
        delays[i].Read(scratch, frames, before);
        FadeFloats(outputs[i], scratch, now, float(faded) * step, step);
    }
    faded += now;
    if (faded == fadeLength) before = place;
}
