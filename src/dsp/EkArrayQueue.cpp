/*
 * Keeps samples in a circular buffer: `start` is the slot of the oldest one, and the `count`
 * samples from there run on at slot 0 past the end. Writers make room first and then raise
 * `count`; reading copies and then discards.
 */
#include "dsp/EkArrayQueue.h"

#include "foundation/EkException.h"

#include <algorithm>

void EkArrayQueue::Reserve(int capacity) {
    const int old = int(ring.size());
    if (capacity <= old) return;
    // The samples that had wrapped go on behind the old end.
    const int wrapped = std::max(start + count - old, 0);
    // At least doubling leaves room for all that wrapped: with 8 slots, start 6 and count 5, slots
    // 0..2 are copied to 8..10.
    ring.resize(size_t(std::max(capacity, 2 * old)));
    std::copy_n(ring.begin(), wrapped, ring.begin() + old);
}

// The ring must not be empty, nor `frames` larger than it. With 8 slots, 5 frames from 14 are
// slots 6..7, then 0..2.
template <class Copy> void EkArrayQueue::ForEachPiece(int from, int frames, Copy copy) {
    const int size = int(ring.size());
    const int first = from % size, untilEnd = std::min(frames, size - first);
    copy(ring.data() + first, 0, untilEnd);
    copy(ring.data(), untilEnd, frames - untilEnd);
}

void EkArrayQueue::Append(const float* samples, int frames) {
    if (frames < 1) return;
    Reserve(count + frames);
    ForEachPiece(start + count, frames,
                 [=](float* slots, int done, int now) { std::copy_n(samples + done, now, slots); });
    count += frames;
}

void EkArrayQueue::PushRepeated(float value, int frames) {
    if (frames < 1) return;
    Reserve(count + frames);
    ForEachPiece(start + count, frames, [=](float* slots, int, int now) { std::fill_n(slots, now, value); });
    count += frames;
}

void EkArrayQueue::Read(float* samples, int frames) {
    if (frames < 1) return;
    if (frames > count) throw EkException(u"Not enough data in the queue.");
    ForEachPiece(start, frames,
                 [=](float* slots, int done, int now) { std::copy_n(slots, now, samples + done); });
    Discard(frames);
}

void EkArrayQueue::Discard(int frames) {
    frames = std::clamp(frames, 0, count);
    // Also keeps the modulo below away from a ring without slots.
    if (frames == 0) return;
    start = (start + frames) % int(ring.size());
    count -= frames;
}
