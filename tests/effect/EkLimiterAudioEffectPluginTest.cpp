/*
 * Checks the master engine by itself, without the plugin around it. The first test sets the
 * parameters before it applies the format and expects the final level from the first sample on.
 * The second changes them in a running engine, where a new value is marked and applied before the
 * next block glides to it.
 */
#include "effect/EkLimiterAudioEffectPlugin.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

using Engine = EkLimiterAudioEffectPlugin;

} // namespace

TEST(MasterEngine, Levels) {
    const struct {
        // With half of it wet, 1.5 becomes 0.5 * 1.5 + 0.5 * 1 = 1.25, which is then limited to 1.
        // The ceiling scales what leaves that limit: at -6 dB an input of 2 is cut to 1 and comes
        // out as 0.50119.
        double wet, harmonics, ceiling, threshold; // ceiling in dB
        float input;
        double output;
    } cases[] = {
        {0.2, 0.5, 0, 0, 0.5f, 0.54571},
        {1, 0, 0, 0, 1.5f, 1},
        {0.5, 0, 0, 0, 1.5f, 1}, // 1.25 but for the limit
        {1, 0, 0, 1, 0.75f, 0.75},
        {1, 0, 0, 1, -3, -1},
        {0.2, 0.5, -6, 0, 0.5f, 0.27351},
        {0, 0, -6, 0, 2, 0.50119},
        {1, 1, 0, 0, -9, 0}, // harmonics don't turn it over
    };
    for (const auto& row : cases) {
        Engine engine;
        engine.records[Engine::DryWet].SetValue(row.wet);
        engine.records[Engine::EvenHarmonics].SetValue(row.harmonics);
        engine.records[Engine::Ceiling].SetValue(row.ceiling);
        engine.records[Engine::Threshold].SetValue(row.threshold);
        engine.ApplyProcessingFormat(1, 48000);
        float sound[10];
        std::fill_n(sound, 10, row.input);
        float* const channel = sound;
        engine.Process(&channel, &channel, 10);
        EXPECT_NEAR(sound[0], row.output, 0.00001) << row.input;
        EXPECT_EQ(sound[9], sound[0]);
    }
}

// From one level to the next, in a straight line and on every channel.
TEST(MasterEngine, ChangesTakeOneBlock) {
    const std::pair<Engine::Parameter, double> changes[] = {{Engine::DryWet, 1},
                                                            {Engine::EvenHarmonics, 0},
                                                            {Engine::Ceiling, -12},
                                                            {Engine::Mode, 4},
                                                            {Engine::Threshold, 0.6}};
    constexpr int frames = 600;
    Engine engine;
    engine.ApplyProcessingFormat(2, 48000);
    std::vector<float> input(frames, 0.5f), left(frames), right(frames);
    const float* const inputs[] = {input.data(), input.data()};
    float* const outputs[] = {left.data(), right.data()};
    engine.Process(inputs, outputs, frames);
    for (const auto& [which, value] : changes) {
        const float before = left.back();
        engine.records[which].SetValue(value);
        engine.MarkChanged();
        engine.ApplyPendingChanges();
        engine.Process(inputs, outputs, frames);
        EXPECT_EQ(left, right);
        const std::vector<float> changing = left;
        // This block holds the new level throughout, which gives the end of the glide. Sample 0 of
        // the block before must still be at the old level, and sample 300 of 600 half-way between
        // the two.
        engine.Process(inputs, outputs, frames);
        EXPECT_NE(left[0], before) << which;
        for (size_t i = 0; i < frames; ++i)
            ASSERT_NEAR(changing[i], before + (left[0] - before) * float(i) / frames, 1e-6) << which;
    }
}
