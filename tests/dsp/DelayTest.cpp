/*
 * Checks a delay line, a sample queue and a running mean against results worked out by hand or by
 * counting. Blocks of random length from fixed seeds are fed in, so that their borders fall at
 * changing places. The delay gets its memory from Reserve before SetLength and Process, and
 * Process must not allocate.
 */
#include "dsp/Delay.h"
#include "dsp/EkArrayQueue.h"
#include "dsp/EkRunningMean.h"
#include "foundation/EkException.h"
#include "support/Allocations.h"

#include <gtest/gtest.h>

#include <numeric>
#include <random>

TEST(Delay, DelaysByItsLengthWhateverTheBlocks) {
    std::mt19937 random(1);
    for (const int length : {1, 2, 15, 16, 100, 128, 1000}) {
        for (const bool inPlace : {false, true}) {
            EkAudioFilters::Delay delay;
            delay.Reserve(1000);
            delay.SetLength(length);
            std::vector<float> input(5000), output(5000);
            std::iota(input.begin(), input.end(), 1.0f);
            const long before = CountAllocations();
            for (int done = 0; done < 5000;) {
                // Blocks of 0 to 699 frames, so the delay is at times shorter and at times longer
                // than the block.
                const int now = std::min(int(random() % 700), 5000 - done);
                if (inPlace) std::copy_n(input.data() + done, now, output.data() + done);
                delay.Process((inPlace ? output : input).data() + done, output.data() + done, now);
                done += now;
            }
            EXPECT_EQ(CountAllocations(), before);
            // Input i holds i + 1, so a 0 can only be the silence before the first sample. With
            // length 2, output 2 is input 0, which is 1.
            for (int i = 0; i < 5000; ++i)
                ASSERT_EQ(output[size_t(i)], i < length ? 0 : float(i - length + 1)) << length << " at " << i;
        }
    }
}

TEST(Delay, ANewLengthStretchesTheSoundInside) {
    EkAudioFilters::Delay delay;
    delay.Reserve(5);
    delay.SetLength(5);
    const float before[] = {9, 9, 1, 2, 3, 4, 5}, silence[5] = {};
    float out[7];
    delay.Process(before, out, 7);
    // The delay now holds 1 to 5. Shrinking to 3 takes the places 0, 2 and 4; growing back to 5
    // also reads halfway between 1, 3 and 5. SetLength tells whether the length changed.
    EXPECT_TRUE(delay.SetLength(3));
    EXPECT_FALSE(delay.SetLength(3));
    delay.Process(silence, out, 3);
    EXPECT_EQ((std::vector(out, out + 3)), (std::vector<float>{1, 3, 5}));
    delay.Process(std::vector<float>{1, 3, 5}.data(), out, 3);
    EXPECT_TRUE(delay.SetLength(1000)); // no longer than reserved
    delay.Process(silence, out, 5);
    EXPECT_EQ((std::vector(out, out + 5)), (std::vector<float>{1, 2, 3, 4, 5}));
}

TEST(EkArrayQueue, KeepsTheOrderWhileItGrowsAndWraps) {
    std::mt19937 random(1);
    EkArrayQueue queue;
    int written = 0, read = 0;
    for (int round = 0; round < 2000; ++round) {
        std::vector<float> in(random() % 50);
        for (float& sample : in) sample = float(written++);
        queue.Append(in.data(), int(in.size()));
        // About 24 samples go in per round and 22 are asked for, so the queue grows; from round
        // 1000 on it is up to 59, and the queue drains.
        std::vector<float> out(
            std::min(size_t(queue.GetCount()), size_t(random() % (round < 1000 ? 45 : 60))));
        queue.Read(out.data(), int(out.size()));
        for (const float sample : out) ASSERT_EQ(sample, float(read++));
        ASSERT_EQ(queue.GetCount(), written - read);
    }
    queue.Clear();
    queue.PushRepeated(7, 3);
    queue.Discard(1);
    float out[3];
    // A read of more than there is throws and takes nothing.
    EXPECT_THROW(queue.Read(out, 3), EkException);
    EXPECT_EQ(queue.GetCount(), 2);
    queue.Read(out, 2);
    EXPECT_EQ(out[1], 7);
}

TEST(EkRunningMean, FollowsTheLastValues) {
    EkRunningMean mean;
    // Cut to 2 values: after 10, 2 and 4 the mean is (2 + 4) / 2 = 3.
    mean.SetLength(2.9);
    const float values[] = {10, 2, 4, 8};
    mean.AddBlock(values, 2);
    EXPECT_EQ(mean.GetMean(), 6);
    mean.AddBlock(values + 2, 1);
    EXPECT_EQ(mean.GetMean(), 3);
    mean.AddBlock(values, 4);
    EXPECT_EQ(mean.GetMean(), 6);
    mean.AddMeanSquares(values + 1, 1);
    EXPECT_EQ(mean.GetMean(), 6); // 8 and 2 * 2
    mean.AddSilence(1);
    EXPECT_EQ(mean.GetMean(), 2);
}

// What is left of loud sound when silence has come must not be a rounding error, least of all a negative one.
TEST(EkRunningMean, ForgetsLoudSoundWithoutATrace) {
    std::mt19937 random(1);
    for (int seed = 0; seed < 20; ++seed) {
        EkRunningMean mean;
        mean.SetLength(1000);
        float block[37];
        for (int i = 0; i < 300; ++i) {
            // Values up to 2^21, spread over some twenty powers of two, make a plain running sum
            // lose low bits.
            for (float& value : block) value = std::ldexp(float(random()), int(random() % 20) - 30);
            mean.AddBlock(block, 1 + int(random() % 37));
        }
        for (int i = 0; i < 100; ++i) {
            mean.AddSilence(1 + int(random() % 37));
            ASSERT_GE(mean.GetMean(), 0);
        }
        // About 1900 silent samples have passed through a window of 1000, so exactly 0 must be
        // left.
        EXPECT_EQ(mean.GetMean(), 0);
    }
}
