/*
 * Keeps the newest samples in a ring and reads blocks back from a distance behind the write
 * position.
 */
#include "plugin/LatencyDelay.h"

#include <algorithm>

void LatencyDelay::Exchange(Memory& other) {
    std::rotate_copy(memory.begin(), memory.begin() + std::ptrdiff_t(position), memory.end(), other.begin());
    // The sound now begins at 0, oldest first. Going from 4 to 6 places, writing continues at 4;
    // at equal size it wraps to 0.
    position = memory.size() % other.size();
    memory.swap(other);
}

void LatencyDelay::Write(const float* input, int frames) {
    const size_t count = size_t(frames), first = std::min(count, memory.size() - position);
    std::copy_n(input, first, memory.data() + position);
    std::copy_n(input + first, count - first, memory.data());
    position = Wrap(position + count);
    known = std::min(known + count, memory.size());
}

void LatencyDelay::Read(float* output, int frames, int earlier) const {
    const size_t count = size_t(frames);
    // Adding the size first keeps the unsigned difference from going below zero, provided frames
    // and earlier together fit the ring.
    const size_t place = Wrap(position + memory.size() - count - size_t(earlier));
    const size_t first = std::min(count, memory.size() - place);
    std::copy_n(memory.data() + place, first, output);
    std::copy_n(memory.data(), count - first, output + first);
}
