/*
 * Keeps the delayed sound in a ring made of the first `length` slots of the storage, where
 * `position` is the oldest sample. Each slot is read and then overwritten, so a sample comes out
 * `length` frames later.
 */
#include "dsp/Delay.h"

#include "dsp/FloatKernels.h"

#include <algorithm>

void EkAudioFilters::Delay::Reserve(int largestLength) {
    storage.assign(size_t(std::max(largestLength, 1)), 0.0f);
    length = 1;
    position = 0;
}

bool EkAudioFilters::Delay::SetLength(int newLength) {
    newLength = std::clamp(newLength, 1, GetLargestLength());
    if (newLength == length) return false;
    // The oldest sample goes to the front.
    std::rotate(storage.begin(), storage.begin() + position, storage.begin() + length);
    position = 0;
    ResampleLinearInPlace(storage.data(), length, newLength);
    length = newLength;
    return true;
}

void EkAudioFilters::Delay::Clear() { std::fill(storage.begin(), storage.end(), 0.0f); }

// Works in runs up to the end of the ring: length 4, position 3 and 6 frames give runs of 1, 4 and
// 1.
void EkAudioFilters::Delay::Process(const float* input, float* output, int frames) {
    while (frames > 0) {
        const int now = std::min(frames, length - position);
        float* const slots = storage.data() + position;
        // In place, copying would overwrite the input before it was stored.
        if (input == output) {
            std::swap_ranges(slots, slots + now, output);
        } else {
            std::copy_n(slots, now, output);
            std::copy_n(input, now, slots);
        }
        position = position + now == length ? 0 : position + now;
        input += now;
        output += now;
        frames -= now;
    }
}
