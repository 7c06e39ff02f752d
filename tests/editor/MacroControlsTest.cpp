/*
 * Works a macro through its button and its window, and checks what reaches the parameters it is
 * linked to. Some tests let the macro learn from the user's moves, others load finished settings
 * into it. Changes of the macro show in the parameters after a block has been played and time has
 * passed, which is what Play does. The window is made on demand, so it is looked up each time.
 */
#include "LimiterEditor.h"
#include "controls/lists/EkListBox.h"
#include "graphs/colors/EkColorBox.h"

namespace {

struct MacroControlsTest : LimiterEditor {
    // Opens the menu of a control and goes down the given number of rows before Return. With 0 the
    // choice falls on the row where the menu starts.
    void Choose(EkControl& control, int rows) {
        control.OnRightClick.Post({&control});
        user.Pass(10);
        for (; rows > 0; --rows) user.KeyDown(EkKey::Down);
        user.KeyDown(EkKey::Return);
        user.KeyUp(EkKey::Return);
        user.Pass(10);
    }
    void Play() {
        host.Run(sound);
        host.plugin.Tick();
        user.Pass(50);
    }
    EkWindow* GetMacroWindow() { return FindWindow(u"MultiParameterEditor1"); }

    LimiterHost::Sound sound = MakeNoise(512, 0.01f);
    EkMultiParameter& macro = host.plugin.macros[0];
    // The editor is open by now, since the base class is complete before these members are made. A
    // missing control throws here, before the test begins.
    EkControl& button = Get(*editor, u"multiparam0");
    EkControlValue& ceiling = Get<EkControlValue>(Get(*editor, u"MasterPluginParameters"), u"OutputGain");
    const int ceilingIndex = host.plugin.FindParameterByOldName(u"Ceiling");
};

} // namespace

TEST_F(MacroControlsTest, SweepsWhatItHasLearned) {
    Enter(ceiling, u"-1 dB");
    Choose(button, 0);
    ASSERT_TRUE(macro.IsLearning());
    // The change is framed as one gesture, as when a user drags the control.
    host.plugin.BeginEdit(ceilingIndex);
    Enter(ceiling, u"-6 dB");
    host.plugin.EndEdit(ceilingIndex);
    Click(button);
    EXPECT_FALSE(macro.IsLearning());
    EXPECT_FALSE(GetMacroWindow()) << "the click only ends learning";

    EkControlValue& slider = Get<EkControlValue>(button, u"value");
    // It learned on the way from -1 dB down to -6 dB, yet 100% gives -1 dB: the range runs from
    // low to high, whichever way the user moved.
    for (const auto& [position, text] : {std::pair(u"100%", u"-1.00 dB"), std::pair(u"0%", u"-6.00 dB")}) {
        Enter(slider, position);
        Play();
        EXPECT_EQ(ceiling.GetValue()->GetText(), EkString(text));
    }
}

TEST_F(MacroControlsTest, WorkAgainWhenTheEditorClosesWhileOneLearns) {
    Choose(button, 1);
    ASSERT_TRUE(macro.IsLearning());
    // No click has ended the learning, so closing must do it, or the macro would wait on without
    // an editor.
    editor->OnClosed();
    EXPECT_FALSE(macro.IsLearning());
}

TEST_F(MacroControlsTest, LinksShowTheTextsOfTheirParameters) {
    MacroSettings settings;
    settings.links.resize(3);
    for (const auto& [link, id] : {std::pair(0, u"Ceiling"), std::pair(1, u"Band 1 - Advanced - Release")}) {
        settings.links[size_t(link)].enabled = true;
        settings.links[size_t(link)].parameterName = EkString(id);
    }
    // Link 1 alone gets a value, at the top of its range, and shows 500 ms. Links 0 and 2 show the
    // texts of their default.
    settings.links[1].value = 1;
    // Another macro can be a target too, and this link shows its text without being enabled.
    settings.links[2].parameterName = u"MultiParameter 2 - Value";
    macro.Load(settings);
    Click(button);
    auto& list = Get<EkStringListBox>(*GetMacroWindow(), u"List");
    EkValue& value = *Get<EkControlValue>(*GetMacroWindow(), u"Value").GetValue();
    const auto select = [&](int row) {
        list.SetCurrentItem(row, true);
        user.Pass(10);
        return value.GetText();
    };
    EXPECT_EQ(select(0), u"-12.00 dB");
    EXPECT_EQ(select(1), u"500 ms");
    EXPECT_EQ(select(2), u"50.0%");

    // The first one goes, the second one takes its place with all that it had.
    select(0);
    // Row 0 stays selected, so the same field now has to show the link that moved up from row 1.
    Click(Get(list, u"delete"));
    EXPECT_EQ(value.GetText(), u"500 ms");
    EXPECT_EQ(macro.mappings[0].value.GetValue(), 1) << "what the host automates";
}

// The run is stopped while it works on the first bank, so that one may keep its new gain and the
// other three must still hold 0.25.
TEST_F(MacroControlsTest, ACancelledGainRunLeavesTheOtherBanks) {
    MacroSettings settings;
    settings.mode = EkMultiParameterMode::Banks;
    settings.links[0].enabled = true;
    settings.links[0].parameterName = u"Output gain";
    settings.links[0].banks.fill(0.25f);
    macro.Load(settings);
    Click(button);
    Click(Get(*GetMacroWindow(), u"Auto-gain"));
    const LimiterHost::Sound noise = MakeNoise(4800, 0.01f);
    for (int i = 0; i < 60; ++i) {
        // Run has overwritten the sound, and measuring needs the same input level in each block.
        sound = noise;
        host.Run(sound);
        user.Pass(100);
    }
    GetMacroWindow()->GetWindow().ownedWindows.front()->Close(); // as the user's yes to "cancel" does
    user.Pass(100);
    const MacroLinkSettings link = macro.GetSettings().links[0];
    EXPECT_GT(link.banks[0], 0.3f) << "as loud as the input";
    for (size_t i = 1; i < 4; ++i) EXPECT_EQ(link.banks[i], 0.25f);
    // Neither the compensation nor the waiting cursor may stay behind when the run is cancelled.
    EXPECT_FALSE(host.plugin.GetFormat().gainCompensation);
    EXPECT_EQ(user.cursor, EkStdCursor::Arrow);
}

TEST_F(MacroControlsTest, BanksShowWhereTheValueStands) {
    MacroSettings settings;
    settings.mode = EkMultiParameterMode::Banks;
    settings.links[0].enabled = true;
    const int dryWet = host.plugin.FindParameterByOldName(u"Dry/wet");
    settings.links[0].parameterName = host.plugin.GetParameterID(dryWet);
    macro.Load(settings);
    Click(button);
    ASSERT_TRUE(GetMacroWindow());
    const auto getAlpha = [&](std::u16string_view bank) {
        return int(Get<EkColorBox>(*GetMacroWindow(), bank).alpha);
    };
    // The macro stands midway between the second and third bank, so they share the full 255 as 127
    // and 128, and the outer two get nothing.
    EXPECT_EQ(getAlpha(u"1"), 0);
    EXPECT_EQ(getAlpha(u"2"), 127);
    EXPECT_EQ(getAlpha(u"3"), 128);
    EXPECT_EQ(getAlpha(u"4"), 0);

    // The fourth bank is at the end of the way.
    Click(Get(Get(*GetMacroWindow(), u"4"), u"Load"));
    EXPECT_EQ(macro.value.GetValue(), 1);
    EXPECT_EQ(getAlpha(u"4"), 255);

    // Of a random sound, only what the macro moves.
    const std::vector<double> before = GetPositions();
    Click(Get(Get(*GetMacroWindow(), u"2"), u"Random"));
    Play();
    // The test has set no bank values, and 0.5 is what they start with.
    EXPECT_NE(macro.GetSettings().links[0].banks[1], 0.5f);
    // The macro has gone to the second bank, so the parameter must stand exactly where that bank
    // puts it.
    EXPECT_NEAR(host.plugin.GetParameter(dryWet), macro.GetSettings().links[0].banks[1], 1e-6);
    std::vector<double> after = GetPositions();
    // These two are allowed to move. They are put back in the copy so that one comparison covers
    // the other parameters.
    for (const int moved : {dryWet, host.plugin.FindParameter(macro.value)})
        after[size_t(moved)] = before[size_t(moved)];
    EXPECT_EQ(after, before);
    editor->OnClosed();
    user.Pass(10);
    EXPECT_FALSE(GetMacroWindow());
}

TEST_F(MacroControlsTest, AnAttachedControllerIsShownAndMovesIt) {
    Choose(button, 2);
    EkWindow* const midi = FindWindow(u"MIDISettings");
    ASSERT_TRUE(midi);
    const EkControl& source = Get(*midi, u"Controller");
    EXPECT_TRUE(source.IsShown());
    EXPECT_GT(source.size.x, 50);
    editor->MidiHeard(1, 20);
    // In MIDI 0xB0 is a controller change on the first channel, here of controller 20, the one the
    // editor has just heard. Its highest value, 127, must bring the macro to 1.
    const uint8_t turn[] = {0xB0, 20, 127};
    host.plugin.ProcessMIDIEvent(0, turn);
    EXPECT_EQ(macro.value.GetValue(), 1);
    EXPECT_EQ(host.plugin.FindParameter(macro.value), 80) << "as projects know it";
}
