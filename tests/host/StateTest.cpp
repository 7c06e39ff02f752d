/*
 * Saves the state of one plug-in instance and loads it into another, through both the VST 2 and
 * the VST 3 entry, then compares parameters, documents and sound. Both formats are driven as a
 * Plugin, so the loader function is all that tells them apart. States are compared as the text
 * that Inflate unpacks, parameter values and sound exactly, without a tolerance.
 */
#include "BuiltModule.h"
#include "Plugin.h"
#include "io/EkMemoryStream.h"
#include "io/EkXMLItem.h"

#include <gtest/gtest.h>

#include <atomic>
#include <cmath>
#include <thread>

namespace {

constexpr int frames = 256;

// A state that cannot be read fails the test but does not end it, as the check is an EXPECT.
std::string Inflate(const std::vector<uint8_t>& state) {
    EkMemoryStream stream{std::span(state)};
    EkXMLItem document;
    EXPECT_TRUE(document.LoadCompressedOrPlain(stream));
    return document.WriteToText();
}

// A second of a tone that the limiter has to work on.
std::vector<float> Play(Plugin& plugin) {
    std::vector<float> sound;
    float left[frames], right[frames];
    const float* const inputs[] = {left, right};
    float* const outputs[] = {left, right};
    // 188 blocks of 256 frames are 48128 samples, just over a second at 48000 Hz.
    for (int block = 0; block < 188; ++block) {
        for (int i = 0; i < frames; ++i)
            left[i] = right[i] = float(1.5 * std::sin(0.05 * (block * frames + i)));
        // Input and output are the same buffers, so each block overwrites its tone with the result
        // and has to be filled anew.
        plugin.Process(inputs, outputs, frames);
        sound.insert(sound.end(), left, left + frames);
    }
    return sound;
}

} // namespace

TEST(State, MovesBetweenTheFormats) {
    const auto vst2 = LoadVst2(builtModule), vst3 = LoadVst3(builtModule);
    // Scatters the values over 0 to 1: the first are 0, 0.37, 0.74 and 0.10, as 111 % 101 is 10.
    for (int i = 0; i < vst2->GetParameterCount(); ++i) vst2->SetParameter(i, (i * 37 % 101) / 100.0);
    const std::vector<uint8_t> saved = vst2->SaveState();
    ASSERT_TRUE(vst3->LoadState(saved));
    const std::vector<uint8_t> back = vst3->SaveState();
    EXPECT_EQ(Inflate(back), Inflate(saved));
    ASSERT_TRUE(vst2->LoadState(back));
    EXPECT_EQ(Inflate(vst2->SaveState()), Inflate(saved));
}

// What the host set but never played is saved all the same, also when it has just stopped.
TEST(State, HoldsWhatWasSetWithoutSound) {
    const auto plugin = LoadVst3(builtModule), other = LoadVst3(builtModule);
    plugin->SetParameter(0, 0.75);
    ASSERT_TRUE(other->LoadState(plugin->SaveState()));
    EXPECT_EQ(other->GetParameter(0), 0.75);
    Play(*plugin);
    plugin->SetParameter(0, 0.5);
    ASSERT_TRUE(other->LoadState(plugin->SaveState()));
    EXPECT_EQ(other->GetParameter(0), 0.5);
    plugin->SetParameter(0, 0.75);
    ASSERT_TRUE(other->LoadState(plugin->SaveState()));
    EXPECT_EQ(other->GetParameter(0), 0.75);
    // A state replaces what was set before it.
    other->SetParameter(0, 0.25);
    ASSERT_TRUE(other->LoadState(plugin->SaveState()));
    EXPECT_EQ(other->GetParameter(0), 0.75);
}

TEST(State, SavingDoesNotTouchTheSound) {
    for (const auto load : {LoadVst2, LoadVst3}) {
        const auto quiet = load(builtModule), busy = load(builtModule);
        quiet->Start(48000, frames);
        busy->Start(48000, frames);
        const std::vector<float> expected = Play(*quiet);
        std::atomic<bool> playing{true};
        std::atomic<int> saves{0};
        std::thread saver([&] {
            while (playing) {
                busy->SaveState();
                ++saves;
            }
        });
        while (saves == 0) std::this_thread::yield();
        // At least one save is complete by now, and the saver goes on while this plays.
        EXPECT_EQ(Play(*busy), expected);
        // Has to come before the join, or the saver's loop would not end.
        playing = false;
        saver.join();
    }
}
