/*
 * Keeps the latest values in a ring along with their running sum. All three ways of adding go
 * through Add, which takes the old values out of the sum, lets `write` replace them and adds the
 * new ones. SetLength must come first, as it creates the ring.
 */
#include "dsp/EkRunningMean.h"

#include "dsp/FloatKernels.h"

void EkRunningMean::SetLength(double length) {
    // Fractions are cut off, 2.7 to 2, and at least one slot remains, so the reciprocal stays
    // finite.
    ring.assign(length >= 1 ? size_t(length) : 1, 0.0f);
    position = 0;
    sum = sumSinceStart = 0;
    reciprocal = 1.0 / double(ring.size());
}

// `write` fills so many slots with the values from an index on.
template <class Write> void EkRunningMean::Add(int count, Write write) {
    const int length = int(ring.size());
    // Values that would be pushed out within this call are skipped: of 10 values for 4 slots, only
    // those from index 6 on are written.
    for (int done = std::max(count - length, 0); done < count;) {
        const int now = std::min(count - done, length - position);
        float* const slots = ring.data() + position;
        sum -= SumFloats(slots, now);
        write(slots, done, now);
        const double added = SumFloats(slots, now);
        sum += added;
        sumSinceStart += added;
        done += now;
        position += now;
        if (position == length) {
            position = 0;
            // Adding and subtracting piles up rounding errors. After a full round the second sum
            // covers the whole ring without any subtraction, so it replaces the first.
            sum = sumSinceStart;
            sumSinceStart = 0;
        }
    }
}

void EkRunningMean::AddBlock(const float* values, int count) {
    Add(count, [=](float* slots, int from, int now) { std::copy_n(values + from, now, slots); });
}

void EkRunningMean::AddMeanSquares(const float* samples, int count) {
    Add(count,
        [=](float* slots, int from, int now) { MultiplyFloats(slots, samples + from, samples + from, now); });
}

void EkRunningMean::AddSilence(int count) {
    Add(count, [](float* slots, int, int now) { std::fill_n(slots, now, 0.0f); });
}
