/*
 * Runs the gain measurement on a plug-in that is too loud, with noise playing and the editor's
 * time passing in turn. One test lets it finish and expects equal loudness, the other destroys the
 * editor midway and expects the old gain back.
 */
#include "editor/RunAGCMeasurement.h"

#include "../effect/LimiterHost.h"
#include "effect/LimiterState.h"
#include "gui/EkWindow.h"
#include "support/StubWindowSystem.h"

#include <gtest/gtest.h>

#include <numeric>

namespace {

struct GainRunTest : testing::Test {
    GainRunTest() {
        editor->Show();
        user.Pass(100);
        // Makes the output more than 6 dB louder than the input, which the measurement has to
        // remove.
        host.plugin.ApplyGainCorrection(2);
    }
    static void TearDownTestSuite() { EkWindows::Get().Close(); }

    // Sound for each tenth of a second, in which the editor is pumped once. Returns the last part's gain in
    // dB.
    double Play(int tenths) {
        double gain = 0;
        for (int i = 0; i < tenths; ++i) {
            // A copy, because Run overwrites it and the noise is still needed for the comparison.
            LimiterHost::Sound sound = noise;
            host.Run(sound);
            user.Pass(100);
            const auto power = [](const LimiterHost::Sound& s) {
                return std::inner_product(s[0].begin(), s[0].end(), s[0].begin(), 0.0);
            };
            gain = 10 * std::log10(power(sound) / power(noise));
        }
        return gain;
    }

    StubWindowSystem& user = StubWindowSystem::Open();
    std::unique_ptr<EkWindow> editor = std::make_unique<EkWindow>(nullptr, EkString(), EkString(u"Editor"));
    LimiterHost host;
    const LimiterHost::Sound noise = MakeNoise(4800, 0.01f);
};

} // namespace

TEST_F(GainRunTest, MakesTheOutputAsLoudAsTheInput) {
    EXPECT_GT(Play(5), 6);
    RunAGCMeasurement(host.plugin, *editor);
    Play(20);
    EXPECT_FALSE(host.plugin.HasGainCompensation()) << "the user's own setting, which the host may save now";
    // After 4.5 seconds in all, the compensation used for measuring must be off again.
    Play(25);
    EXPECT_FALSE(host.plugin.GetFormat().gainCompensation);
    EXPECT_NEAR(Play(5), 0, 0.1);
}

TEST_F(GainRunTest, EndsWithTheEditor) {
    const double before = Play(5);
    RunAGCMeasurement(host.plugin, *editor);
    Play(5);
    editor.reset();
    // One more tenth lets the plug-in take up the change before the gain is measured.
    Play(1);
    EXPECT_FALSE(host.plugin.GetFormat().gainCompensation);
    EXPECT_NEAR(Play(5), before, 0.1) << "as it was";
}
