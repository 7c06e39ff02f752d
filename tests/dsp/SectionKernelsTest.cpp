/*
 * Runs two filter chains one after the other and then both in a single call, and expects the same
 * output to the last bit. Each way has filter states of its own, while the section settings are
 * shared. The first chain takes the front half of the arrays, the second starts at longest.
 */
#include "dsp/SectionKernels.h"

#include <gtest/gtest.h>

#include <vector>

// Two chains that run together do what each of them does alone, with registers of either width.
TEST(SectionKernels, ChainsRunTogetherAsAlone) {
    // 67 is odd, so frames are left over after blocks of 2 or 4.
    constexpr int frames = 67, longest = 4;
    EkAudioFilters::Filter sections[2 * longest];
    for (int i = 0; i < 2 * longest; ++i)
        sections[i].SetParameters(i % 2 ? EkFilterType::LowPass : EkFilterType::AllPass, 0, 300 * (i + 1),
                                  48000, 0.7);
    std::vector<StereoFrame> sound(frames);
    for (int i = 0; i < frames; ++i) sound[size_t(i)] = {i % 7 - 3.0, i % 5 - 2.0};

    for (const bool wide : {false, true})
        for (int first = 1; first <= longest; ++first)
            for (int second = 1; second <= std::min(first, 2); ++second) {
                if (wide && !hasWideRegisters) continue;
                SCOPED_TRACE(testing::Message() << first << " and " << second << " sections, wide: " << wide);
                EkIIRFilter alone[2 * longest], together[2 * longest];
                // The second block starts from the states the first one left, so those have to be
                // right too.
                for (int block = 0; block < 2; ++block) {
                    auto high = sound, low = sound, bothHigh = sound, bothLow = sound;
                    RunSections(sections, alone, first, high.data(), frames);
                    RunSections(sections + longest, alone + longest, second, low.data(), frames);
                    // The second chain overwrites bothLow, which the first chain also reads, so
                    // each frame has to be read before it is replaced.
                    RunSectionsTogether(
                        {sections, together, first, bothLow.data(), bothHigh.data()},
                        {sections + longest, together + longest, second, bothLow.data(), bothLow.data()},
                        frames, wide);
                    for (size_t i = 0; i < frames; ++i) {
                        EXPECT_EQ(high[i].left, bothHigh[i].left);
                        EXPECT_EQ(high[i].right, bothHigh[i].right);
                        EXPECT_EQ(low[i].left, bothLow[i].left);
                        EXPECT_EQ(low[i].right, bothLow[i].right);
                    }
                }
            }
}
