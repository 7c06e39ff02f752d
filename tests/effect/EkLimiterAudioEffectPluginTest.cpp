#include "effect/EkLimiterAudioEffectPlugin.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

using Engine = EkLimiterAudioEffectPlugin;

} // namespace

TEST(MasterEngine, Levels) {
    const struct {
        double wet, harmonics, ceiling, threshold; // ceiling in dB
        float input;
        double output;
    } cases[] = {
        {0.2, 0.5, 0, 0, 0.5f, 0.54571},  {1, 0, 0, 0, 1.5f, 1},
        {0.5, 0, 0, 0, 1.5f, 1}, // 1.25 but for the limit
        {1, 0, 0, 1, 0.75f, 0.75},        {1, 0, 0, 1, -3, -1},
        {0.2, 0.5, -6, 0, 0.5f, 0.27351}, {0, 0, -6, 0, 2, 0.50119},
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
