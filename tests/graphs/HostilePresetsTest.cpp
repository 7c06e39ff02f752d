/*
 * Feeds damaged presets to the envelope graph, the colour editor and the step sequencer. Each of
 * these tests puts its owner on the screen and calls Try, which saves the owner once, spoils that
 * text again and again, and has the owner preview and load whatever still parses. The last test
 * needs no preset and only asks for a window of extreme height.
 */
#include "GraphTest.h"
#include "graphs/colors/EkColorEditor.h"
#include "graphs/envelopes/EkEnvelopeGraph.h"
#include "graphs/envelopes/EkStepSequencerEditor.h"
#include "gui/ControlLook.h"
#include "gui/EkClipboard.h"
#include "support/HostileTrial.h"
#include "support/Mutations.h"

namespace {

struct HostileGraphPresets : GraphTest {
    // Presets as a store has them: looked at in a list, loaded and drawn.
    void Try(PresetOwner& owner, int count) {
        Mutations mutations(1);
        EkXMLItem saved(u"preset");
        owner.SavePreset(saved);
        const std::string good = saved.WriteToText();
        HostileTrial trial;
        for (int i = 0; i < GetMutationCount(count); ++i) {
            EkXMLItem preset;
            try {
                // Numbers 0, 4, 8 and so on go through DamageBytes, the three between them through
                // DamageDocument.
                preset.LoadFromText(i % 4 ? mutations.DamageDocument(good) : mutations.DamageBytes(good));
            } catch (const EkException&) {
                // A text the parser refuses never reaches the owner, so it is no trial.
                continue;
            }
            trial.Try([&] { owner.GetPresetContent(preset, editor); });
            trial.Try([&] {
                owner.LoadPreset(preset);
                user.Pass(20);
            });
        }
        // Without this the test would pass even if no damaged text had parsed and the owner had
        // seen none.
        EXPECT_GT(trial.taken, 0);
    }
};

} // namespace

TEST_F(HostileGraphPresets, OfEnvelopes) {
    EkEnvelopeGraph graph;
    EkEnvelope envelope;
    envelope.AddPointPair(0.2, 0.2);
    envelope.AddPointPair(0.5, 0.7);
    graph.SetEnvelope(envelope);
    editor.AddGraph(graph, true);
    Show();
    Try(graph, 200);
    // The graph is a local and dies before the editor of the fixture, so it has to be taken out
    // first.
    editor.RemoveGraph(graph);
}

TEST_F(HostileGraphPresets, OfColours) {
    EkColorEditor colors(&window);
    Show();
    Try(colors, 200);
}

TEST_F(HostileGraphPresets, OfSteps) {
    Show();
    EkStepSequencerEditor steps(&window, EkStepSequence(), {0, 1, 0, 1}, 0);
    steps.Show();
    Try(steps, 50);
}

// Damaged definitions ask for such.
TEST_F(GraphTest, EndlessGraphsHaveNoEndlessScales) {
    HostileTrial trial;
    EXPECT_TRUE(trial.Try([&] { Show({300, 100'000'000}); }));
}
