/*
 * Presses marks in the settings window as a user would and reads the result from the plug-in, then
 * goes the other way: a value set in the plug-in must appear in the editor.
 */
#include "LimiterEditor.h"
#include "controls/EkCheckBox.h"

namespace {

struct SettingsWindowTest : LimiterEditor {
    // On the round mark, left of the text.
    void PressMark(EkControl& box) {
        user.Pass(1000);
        // In window coordinates, 4 pixels from the left edge and at half height: in a box 20 high
        // that is (4, 10).
        user.MoveTo(box.GetRoot().GetWindowOrigin() + box.windowPosition + EkPoint{4, box.size.y / 2});
        user.Press(WindowInput::Left);
        user.Release(WindowInput::Left);
        user.Pass(10);
    }
};

} // namespace

TEST_F(SettingsWindowTest, WhatIsMarkedTakesEffect) {
    editor->ShowSettings();
    user.Pass(100);
    EkWindow& window = *FindWindow(u"Settings");
    // The hybrid kind comes twice, so that it is also chosen after a kind without fixed Q and has
    // to set it again.
    constexpr struct {
        std::u16string_view id;
        bool linearPhase, fixedQ;
    } kinds[] = {{u"hybridcrossover", true, true},
                 {u"lpcrossover", true, false},
                 {u"hybridcrossover", true, true},
                 {u"analogcrossover", false, true}};
    for (const auto& kind : kinds) {
        PressMark(Get(window, kind.id));
        EXPECT_TRUE(Get<EkCheckBox>(window, kind.id).IsChecked());
        EXPECT_EQ(host.plugin.GetCrossover().linearPhase, kind.linearPhase);
        EXPECT_EQ(host.plugin.GetCrossover().fixedQ, kind.fixedQ);
    }
    PressMark(*Get(window, u"Modulator").GetChildren().back());
    EXPECT_EQ(host.plugin.GetSmoothingBlock(), 1);
}

TEST_F(SettingsWindowTest, ProjectsMayHaveAnyFactorOfOversampling) {
    host.plugin.SetUpsampling(3);
    user.Pass(100);
    EXPECT_EQ(Get<EkControlValue>(*editor, u"upsampling").GetValue()->GetText(), u"3x");
}
