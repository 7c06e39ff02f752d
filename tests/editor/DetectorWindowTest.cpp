#include "editor/windows/DetectorWindow.h"
#include "LimiterEditor.h"

// A project that the host loads while the window is open stays as it was saved, but for what the user edits.
TEST_F(LimiterEditor, TheDetectorsWindowChangesOnlyWhatIsEdited) {
    auto& panel = Get(*editor, u"BandParameters2");
    ClickCaption(*panel.GetChildren().back(), u"Settings");
    user.Pass(10);
    EkWindow* const window = FindWindow(u"AdvancedDetectorSettings");
    ASSERT_TRUE(window);
    const auto getSettings = [&] { return host.plugin.bands[1].engine->GetSettings(); };
    auto& attack = Get<EkControlValue>(*window, u"AttackMode");
    EkControl& graph = Get(*window, u"AttackShape");
    EXPECT_FALSE(graph.IsEnabled());
    host.plugin.EditBand(1, [](BandSettings& loaded) {
        loaded.engine.detector.sideChain.quadratureLevel = true;
        loaded.engine.releaseShape = EkAttackReleaseMode::Slow;
    });
    Enter(attack, u"Custom (logarithmic)");
    EXPECT_TRUE(graph.IsEnabled());
    EXPECT_EQ(getSettings().attackShape, EkAttackReleaseMode::CustomLogarithmic);
    EXPECT_EQ(getSettings().releaseShape, EkAttackReleaseMode::Slow);
    EXPECT_TRUE(getSettings().detector.sideChain.quadratureLevel);
}
