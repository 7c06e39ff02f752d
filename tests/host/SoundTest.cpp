/*
 * Plays the same music through two instances with equal settings, one of them getting 300 frames
 * of huge values and NaN. Its output must stay bounded throughout, and match the healthy one again
 * once the damage has had time to fade.
 */
#include "BuiltModule.h"
#include "Loop.h"
#include "State.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

// Another plug-in before this one may fail and send anything.
TEST(Sound, WhatIsNoSoundLeavesNoTrace) {
    constexpr int frames = 256, second = 48000 / frames;
    const Sound music = MakeSwells(48000, 1.5);
    Sound broken = music;
    // Frames 3000 to 3299 fall into blocks 11 and 12, and both channels are hit.
    for (size_t i = 3000; i < 3300; ++i)
        for (auto& channel : broken.channels)
            channel[i] = i % 3 == 0 ? 3e38f : i % 3 == 1 ? -1e30f : std::numeric_limits<float>::quiet_NaN();
    const struct {
        const char *setting, *value;
    } cases[] = {{"upsampling", "1"}, {"upsampling", "4"}, {"LinearPhaseCrossover", "1"}, {"AGC", "1"}};
    for (const auto& [setting, value] : cases) {
        const auto plugin = LoadVst2(builtModule), healthy = LoadVst2(builtModule);
        for (Plugin* const each : {plugin.get(), healthy.get()}) {
            SetSetting(*each, setting, value);
            each->Start(48000, frames);
        }
        Loop loop(*plugin, broken, frames), expected(*healthy, music, frames);
        // The blocks up to the end of the damage, the latency and one second to recover. Without
        // latency that is 12 + 1 + 0 + 187 = 200, so blocks 201 to 249 are compared.
        const int gone = 3300 / frames + 1 + plugin->GetLatency() / frames + second;
        for (int block = 0; block < gone + 50; ++block) {
            loop.PlayBlock();
            expected.PlayBlock();
            for (int i = 0; i < frames; ++i) {
                const float sample = loop.GetBlock()[0][size_t(i)];
                // NaN fails this comparison too, so none may come out even during the damage.
                ASSERT_LT(std::fabs(sample), 4) << setting << ", block " << block;
                if (block > gone) {
                    ASSERT_NEAR(sample, expected.GetBlock()[0][size_t(i)], 1e-4) << setting;
                }
            }
        }
    }
}
