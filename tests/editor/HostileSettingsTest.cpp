/*
 * Saves a good preset, damages its text and applies what can still be parsed to a plug-in that
 * plays with its editor open. The same trial serves the presets of the plug-in, of a band and of
 * the controllers, each through its own manager.
 */
#include "../effect/LimiterHost.h"
#include "editor/EkCustomEditor.h"
#include "editor/PluginPresets.h"
#include "gui/EkClipboard.h"
#include "support/HostileTrial.h"
#include "support/Mutations.h"
#include "support/StubWindowSystem.h"

namespace {

struct HostileSettings : testing::Test {
    static void TearDownTestSuite() { EkWindows::Get().Close(); }

    // Presets of one kind, loaded and played with an open editor.
    void Try(EkPresetManager& manager, int count) {
        EkCustomEditor editor(host.plugin, presets);
        editor.CreateContents();
        editor.Show();
        // The editor is built and shown before it hears that it is open, and gets time to settle
        // before anything is saved.
        editor.OnOpened();
        user.Pass(100);
        EkXMLItem saved(u"preset");
        manager.GetOwner().SavePreset(saved);
        const std::string good = saved.WriteToText();
        HostileTrial trial;
        for (int i = 0; i < GetMutationCount(count); ++i) {
            EkXMLItem preset;
            try {
                preset.LoadFromText(i % 4 ? mutations.DamageDocument(good) : mutations.DamageBytes(good));
            } catch (const EkException&) {
                // Text that can't be parsed never reaches the manager, so it doesn't count as a
                // trial.
                continue;
            }
            trial.Try([&] {
                manager.ApplyPreset(preset);
                // Run overwrites its sound, so the noise is kept for the next round.
                auto sound = noise;
                host.Run(sound);
                host.plugin.Tick();
                user.Pass(50);
                for (const float sample : sound[0]) ASSERT_LT(std::fabs(sample), 200) << "number " << i;
            });
        }
        EXPECT_GT(trial.taken, 0);
    }

    StubWindowSystem& user = StubWindowSystem::Open();
    LimiterHost host;
    // Stands below the host because it is made from the host's plug-in and must go before it.
    PluginPresets presets{host.plugin};
    const LimiterHost::Sound noise = MakeNoise(1024, 0.5F);
    Mutations mutations{1};
};

} // namespace

TEST_F(HostileSettings, OfThePlugin) {
    // Random settings put more than the defaults into the saved text, and the fixed seed makes
    // them the same in each run.
    host.plugin.GenerateRandomSettings(1);
    Try(presets.GetPlugin(), 30);
}
TEST_F(HostileSettings, OfABand) {
    host.plugin.GenerateRandomSettings(1);
    Try(presets.GetBand(1), 30);
}
TEST_F(HostileSettings, OfControllers) { Try(presets.GetControllers(), 30); }
