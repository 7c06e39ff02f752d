/*
 * Lets ProcessPresets work on a store of three random presets while sound is played. The work goes
 * on as sound runs through the plug-in and the editor's time passes, so Play does both in turn.
 * Afterwards each preset is loaded and its gain measured; with silence the store must stay as it
 * was.
 */
#include "editor/PluginPresets.h"

#include "../effect/LimiterHost.h"
#include "gui/EkWindow.h"
#include "presets/PresetElements.h"
#include "support/StubWindowSystem.h"

#include <gtest/gtest.h>

#include <numeric>

namespace {

double GetPower(const LimiterHost::Sound& sound) {
    return std::inner_product(sound[0].begin(), sound[0].end(), sound[0].begin(), 0.0);
}

struct ProcessPresets : testing::Test {
    ProcessPresets() {
        editor->Show();
        user.Pass(100);
        // Starts from an empty store, so that indices 0 to 2 are the presets added below.
        presets.GetPlugin().store.Edit([](EkXMLItem& root) {
            root.ClearItems();
            return true;
        });
        for (int i = 0; i < 3; ++i) {
            host.plugin.GenerateRandomSettings(1);
            presets.GetPlugin().AddPreset(*editor, PresetPlace(), EkString::FromInteger(i));
        }
    }
    static void TearDownTestSuite() { EkWindows::Get().Close(); }

    // In tenths of a second; returns the last one's gain in dB.
    double Play(int tenths, const LimiterHost::Sound& sound) {
        double gain = 0;
        for (int i = 0; i < tenths; ++i) {
            LimiterHost::Sound played = sound;
            host.Run(played);
            user.Pass(100);
            // A ratio of powers: four times the input's power is about 6 dB. Silence gives no
            // useful ratio, so its test ignores the result.
            gain = 10 * std::log10(GetPower(played) / GetPower(sound));
        }
        return gain;
    }
    std::string GetStore() { return presets.GetPlugin().store.Read().WriteToText(); }

    StubWindowSystem& user = StubWindowSystem::Open();
    std::unique_ptr<EkWindow> editor = std::make_unique<EkWindow>(nullptr, EkString(), EkString(u"Editor"));
    LimiterHost host;
    PluginPresets presets{host.plugin};
    const LimiterHost::Sound noise = MakeNoise(4800, 0.1f);
};

} // namespace

TEST_F(ProcessPresets, MakesEachAsLoudAsItsInput) {
    const LimiterSettings before = host.plugin.GetSettings();
    presets.ProcessPresets(*editor);
    // 17 seconds, in which all three presets must be finished.
    Play(170, noise);
    EXPECT_EQ(EkWindows::Get().GetWindows().GetCount(), 1) << "it has ended";
    // Trying out the presets must not leave the plug-in with another gain.
    EXPECT_EQ(host.plugin.GetSettings().outputGain, before.outputGain);
    for (int i = 0; i < 3; ++i) {
        presets.GetPlugin().LoadPresetByIndex(i);
        // Four seconds let the level settle; just the last tenth is measured.
        EXPECT_NEAR(Play(40, noise), 0, 1) << i;
    }
}

TEST_F(ProcessPresets, ChangesNothingInSilence) {
    const std::string before = GetStore();
    presets.ProcessPresets(*editor);
    Play(170, MakeNoise(4800, 0));
    EXPECT_EQ(GetStore(), before);
}
