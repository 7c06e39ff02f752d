/*
 * Tests the macros, parameters of the plugin that move other parameters through links. A test
 * edits a macro's settings, moves its parameter as a host would and plays some blocks, because the
 * links are followed while sound is processed. Then it reads back where the linked parameters have
 * gone. Modes differ in the way there: directly, between banks, or over time as a switch or
 * trigger. The rest covers learning, saving, random settings, texts and memory use.
 */
#include "LimiterHost.h"
#include "io/EkStoreContext.h"
#include "support/Allocations.h"
#include "support/Texts.h"

#include <gtest/gtest.h>

namespace {

// Places in the plugin's list of parameters, to be kept in step with it. The macros come after the
// 80 parameters that make the sound, and their values lie five apart.
enum { DryWet = 15, Ceiling = 14, BandTwoThreshold = 26, Macro = 80, SecondMacro = 85 };

// The sound itself is thrown away. It is played to let time pass for the macros.
void Play(LimiterHost& host, int frames) {
    LimiterHost::Sound sound = MakeNoise(frames, 0.1f);
    host.Run(sound);
}

// What moves a parameter from 0 to 1 with the macro.
MacroLinkSettings LinkTo(const EkString& name) {
    // The parameter is found by its name, which must match exactly. With the interval from 0 to 1
    // it takes the position of the macro as it is.
    MacroLinkSettings link;
    link.parameterName = name;
    link.value = 0;
    link.maxValue = 1;
    link.rangeMode = EkRangeMode::Interval;
    return link;
}

} // namespace

TEST(Macros, MoveTheirParametersInTheNextBlock) {
    LimiterHost host(48000, 64);
    auto& plugin = host.plugin;
    plugin.macros[0].Edit([](MacroSettings& macro) {
        macro.links = {LinkTo(u"Dry/wet"),     LinkTo(u"Threshold"),   LinkTo(u"Band gain 1"),
                       LinkTo(u"Band gain 2"), LinkTo(u"Band gain 3"), LinkTo(u"MultiParameter 2 - Value")};
        macro.links[1].invert = true;
        // Uses the range of the first link in place of its own, which shows below when that range
        // changes.
        macro.links[2].useFirstRange = true;
        macro.links[3].enabled = false;
        macro.links[4].shapeEnabled = true;
        // Turns the shape round, so that it falls from 1 to 0: the macro at 0.25 gives 0.75.
        macro.links[4].shape.points[0].y = 1;
        macro.links[4].shape.points[1].y = 0;
    });
    // They end in a circle: the first macro keeps the value that the second one gives it.
    plugin.macros[1].Edit([](MacroSettings& macro) {
        macro.links = {LinkTo(u"Ceiling"), LinkTo(u"MultiParameter 1 - Value")};
    });
    plugin.SetParameter(Macro, 0.25);
    // Nothing has moved yet, as no block has been played.
    EXPECT_EQ(plugin.GetParameter(DryWet), 0.2);
    Play(host, 64);
    const struct {
        int index;
        double position;
    } cases[] = {{DryWet, 0.25}, {16, 0.75},          {3, 0.25},       {4, 0.5},
                 {5, 0.75},      {SecondMacro, 0.25}, {Ceiling, 0.25}, {Macro, 0.25}};
    for (const auto& row : cases) EXPECT_DOUBLE_EQ(plugin.GetParameter(row.index), row.position) << row.index;

    // The host moves the end of the first link, which the third one shares.
    plugin.SetParameter(Macro, 1);
    // The macro is at 1, so the parameter lands on the new end of the range, 0 + 1 * 0.6. The
    // third link follows although its own end is still 1.
    plugin.SetParameter(plugin.FindParameterByName(u"MultiParameter 1 - MaxValue"), 0.6);
    Play(host, 64);
    EXPECT_DOUBLE_EQ(plugin.GetParameter(DryWet), 0.6);
    EXPECT_DOUBLE_EQ(plugin.GetParameter(3), 0.6);
    EXPECT_EQ(plugin.macros[0].GetSettings().links[0].maxValue, 0.6);
}

// Also when the host stops, moves a macro and saves at once.
TEST(Macros, HaveMovedWhatIsSaved) {
    LimiterHost host(48000, 64);
    host.plugin.macros[0].Edit([](MacroSettings& macro) { macro.links = {LinkTo(u"Dry/wet")}; });
    Play(host, 64);
    host.plugin.SetParameter(Macro, 0.75);
    // No block is played after the move, so asking for the settings has to bring the links up to
    // date.
    EXPECT_EQ(host.plugin.GetSettings().master[EkLimiterAudioEffectPlugin::DryWet], 0.75);
}

TEST(Macros, Banks) {
    LimiterHost host(48000, 64);
    auto& plugin = host.plugin;
    plugin.macros[0].Edit([](MacroSettings& macro) {
        macro.mode = EkMultiParameterMode::Banks;
        macro.links = {LinkTo(u"Dry/wet"), LinkTo(u"Threshold")};
        macro.links[1].interpolate = false;
        // The banks hold 0, 0.25, 0.5 and 0.75.
        for (MacroLinkSettings& link : macro.links)
            for (int i = 0; i < 4; ++i) link.banks[size_t(i)] = float(i) / 4;
    });
    plugin.SetParameter(Macro, 0.5);
    Play(host, 64);
    // The macro spans three steps between four banks, so 0.5 is place 1.5, half-way from 0.25 to
    // 0.5. Without interpolation the other link takes the 0.5 of a single bank.
    EXPECT_EQ(plugin.GetParameter(DryWet), 0.375);
    EXPECT_EQ(plugin.GetParameter(16), 0.5);
    plugin.SetParameter(Macro, 1);
    Play(host, 64);
    EXPECT_EQ(plugin.GetParameter(DryWet), 0.75);
    plugin.SetParameter(DryWet, 0.5);
    // Stores where the linked parameters are now, so the last bank changes from 0.75 to 0.5 for
    // this link. The macro then goes away and comes back to recall it.
    plugin.macros[0].StoreBank(3);
    plugin.SetParameter(Macro, 0);
    Play(host, 64);
    plugin.SetParameter(Macro, 1);
    Play(host, 64);
    EXPECT_EQ(plugin.GetParameter(DryWet), 0.5);
}

TEST(Macros, ASwitchTakesItsTime) {
    for (const int block : {64, 512})
        for (const int factor : {1, 2}) {
            LimiterHost host(48000, block);
            auto& plugin = host.plugin;
            // The switch must take the same time whether or not the sound is oversampled.
            plugin.SetUpsampling(factor);
            plugin.macros[0].Edit([](MacroSettings& macro) {
                macro.mode = EkMultiParameterMode::Switch;
                // A macro starts at 0.5, so it is put on the off side first and given a second to
                // arrive there.
                macro.value = 0;
                macro.links = {LinkTo(u"Dry/wet")};
            });
            plugin.SetParameter(Macro, 0);
            Play(host, 48000);
            EXPECT_EQ(plugin.GetParameter(DryWet), 0);
            plugin.SetParameter(Macro, 0.6);
            Play(host, 24000);
            // A full move takes one second, so 24000 frames bring it half-way. The macro itself
            // has snapped from 0.6 to 1 at once.
            EXPECT_NEAR(plugin.GetParameter(DryWet), 0.5, 0.002);
            EXPECT_EQ(plugin.GetParameter(Macro), 1);
            // This ends 64 frames short of the full second, and the next call goes 64 beyond it.
            // The end must fall between them for both block lengths.
            Play(host, 24000 - 64);
            EXPECT_LT(plugin.GetParameter(DryWet), 1);
            Play(host, 128);
            EXPECT_EQ(plugin.GetParameter(DryWet), 1);
            // Turned round half-way back.
            plugin.SetParameter(Macro, 0);
            Play(host, 24000);
            plugin.SetParameter(Macro, 1);
            // From half-way the return needs half a second. Had it started again from 0, it would
            // not be there yet.
            Play(host, 24000 + 128);
            EXPECT_EQ(plugin.GetParameter(DryWet), 1);
        }
}

TEST(Macros, ATriggerGoesThereAndBack) {
    LimiterHost host(48000, 64);
    auto& plugin = host.plugin;
    plugin.macros[0].Edit([](MacroSettings& macro) {
        macro.mode = EkMultiParameterMode::Trigger;
        macro.switchTime = 0.1;
        macro.links = {LinkTo(u"Dry/wet")};
    });
    plugin.SetParameter(Macro, 1);
    double highest = 0;
    // 0.1 seconds are 4800 frames, or 75 blocks. The 200 blocks leave room for the way there and
    // back, and looking after each one catches the peak.
    for (int i = 0; i < 200; ++i) {
        Play(host, 64);
        highest = std::max(highest, plugin.GetParameter(DryWet));
    }
    EXPECT_EQ(highest, 1);
    EXPECT_EQ(plugin.GetParameter(DryWet), 0);
    EXPECT_EQ(plugin.GetParameter(Macro), 0);
}

// A state may hold a value that would have set it off.
TEST(Macros, ALoadedTriggerWaitsUntilItIsMoved) {
    LimiterHost host(48000, 64);
    auto& plugin = host.plugin;
    MacroSettings settings;
    settings.mode = EkMultiParameterMode::Trigger;
    settings.switchTime = 0;
    settings.value = 0.75;
    settings.links = {LinkTo(u"Dry/wet")};
    plugin.macros[0].Load(settings);
    Play(host, 640);
    // Loading alone leaves both the macro and its parameter where they were.
    EXPECT_EQ(plugin.GetParameter(Macro), 0.75);
    EXPECT_EQ(plugin.GetParameter(DryWet), 0.2);
    plugin.SetParameter(Macro, 1);
    Play(host, 640);
    EXPECT_EQ(plugin.GetParameter(Macro), 0);
    // The trigger ends at the start of the link's range and not at the 0.2 from before. Without a
    // switch time it is done within these ten blocks.
    EXPECT_EQ(plugin.GetParameter(DryWet), 0);
}

TEST(Macros, OnlyNamedOnesAreDrawnAtRandom) {
    LimiterHost host(48000, 64);
    auto& plugin = host.plugin;
    plugin.macros[1].Edit([](MacroSettings& macro) {
        macro.name = u"Push";
        macro.links = {LinkTo(u"Dry/wet")};
    });
    plugin.GenerateRandomSettingsForMultiParameters(1);
    Play(host, 64);
    // The first macro has no name and keeps its starting value. The link of the second spans 0 to
    // 1, so its parameter must match whatever was drawn.
    EXPECT_EQ(plugin.GetParameter(Macro), 0.5);
    EXPECT_NE(plugin.GetParameter(SecondMacro), 0.5);
    EXPECT_NEAR(plugin.GetParameter(DryWet), plugin.GetParameter(SecondMacro), 1e-12);
}

TEST(Macros, LearnWhatTheUserMoves) {
    LimiterHost host(48000, 64);
    auto& plugin = host.plugin;
    // Sets the value and also reports it, as a move by the user's hand would.
    const auto edit = [&](int index, double position) {
        plugin.SetParameter(index, position);
        plugin.SendAutomation(index, position);
    };
    using enum EkMultiParameter::Learning;
    EkMultiParameter& macro = plugin.macros[0];
    macro.StartLearning(AddLinks);
    // The link gets the lowest and the highest position, 0.3 and 0.7. The last one, 0.5, plays no
    // part.
    for (const double position : {0.3, 0.7, 0.5}) edit(BandTwoThreshold, position);
    // A single position gives no range to move through, so this must not become a link.
    edit(Ceiling, 0.9); // touched only
    edit(Macro, 0.1);   // its own
    edit(Macro, 0.9);
    macro.FinishLearning();

    const auto check = [](EkHarvonelAudioEffectPlugin& present) {
        const MacroSettings settings = present.macros[0].GetSettings();
        // Stops here if the count is wrong, since the lines below read the first link.
        ASSERT_EQ(settings.links.size(), 1u);
        EXPECT_EQ(settings.links[0].parameterName, u"Band 2 - Threshold");
        EXPECT_TRUE(settings.links[0].enabled);
        EXPECT_EQ(settings.links[0].value, 0.3);
        EXPECT_EQ(settings.links[0].maxValue, 0.7);
    };
    check(plugin);
    EkXMLItem document(u"settings");
    plugin.Store(EkStoreContext::Saving(document));
    LimiterHost fresh(48000, 64);
    fresh.plugin.Store(EkStoreContext::Loading(document));
    check(fresh.plugin);
    // The loaded link must work and not just look right: at 1 it reaches the learned end of 0.7.
    fresh.plugin.SetParameter(Macro, 1);
    Play(fresh, 64);
    EXPECT_NEAR(fresh.plugin.GetParameter(BandTwoThreshold), 0.7, 1e-12);

    // Learning adds to what there is, or replaces it.
    macro.StartLearning(AddLinks);
    for (const double position : {0.1, 0.2}) edit(DryWet, position);
    macro.FinishLearning();
    EXPECT_EQ(macro.GetSettings().links.size(), 2u);
    macro.StartLearning(ReplaceLinks);
    for (const double position : {0.1, 0.2}) edit(DryWet, position);
    macro.FinishLearning();
    ASSERT_EQ(macro.GetSettings().links.size(), 1u);
    EXPECT_EQ(macro.GetSettings().links[0].parameterName, u"Dry/wet");
    // Replacing without having moved anything leaves no links at all.
    macro.StartLearning(ReplaceLinks);
    macro.FinishLearning();
    EXPECT_FALSE(macro.GetSettings().IsInUse());
}

TEST(Macros, TextsReadBack) {
    LimiterHost host;
    auto& plugin = host.plugin;
    EkMultiParameter& macro = plugin.macros[0];
    using enum EkMultiParameterValueMode;
    const struct {
        EkString parameter;
        EkMultiParameterValueMode valueMode;
        EkMultiParameterMode mode;
        double position;
        EkString text;
    } cases[] = {
        {u"Dry/wet", Percents, EkMultiParameterMode::Normal, 0.25, u"25.0%"},
        {u"Dry/wet", Percents, EkMultiParameterMode::Banks, 0.5, u"2.50"},
        {u"Input gain", ByFirstParameter, EkMultiParameterMode::Normal, 0.25, u"-12.00 dB"},
        {u"Input gain", ByFirstParameter, EkMultiParameterMode::Banks, 0.5, u"-3.00 dB"},
        {u"MultiParameter 2 - Value", ByFirstParameter, EkMultiParameterMode::Normal, 0.25, u"25.0%"},
    };
    for (const auto& row : cases) {
        macro.Edit([&](MacroSettings& settings) {
            settings.valueMode = row.valueMode;
            settings.mode = row.mode;
            settings.links = {LinkTo(row.parameter)};
            // The input gain runs from -24 to 24 dB. At 0.5 the macro is half-way between 0.3125
            // and 0.5625, which is 0.4375, and 0.4375 * 48 - 24 = -3 dB. As a plain number banks
            // count from 1, so the same place reads 1 + 0.5 * 3 = 2.50.
            for (int i = 0; i < 4; ++i) settings.links[0].banks[size_t(i)] = float(i) / 4 + 0.0625f;
        });
        EXPECT_EQ(plugin.GetParameterValueNameFrom01(Macro, row.position), row.text);
        EXPECT_NEAR(plugin.ParseParameterValueName(Macro, row.text), row.position, 1e-6);
    }
}

TEST(Macros, MoveWithoutAllocating) {
    LimiterHost host(48000, 64);
    auto& plugin = host.plugin;
    plugin.macros[0].Edit([&](MacroSettings& macro) {
        macro.links.clear();
        for (int i = 0; i < 79; ++i) macro.links.push_back(LinkTo(plugin.GetParameterID(i)));
    });
    plugin.macros[1].Edit([&](MacroSettings& macro) {
        macro.mode = EkMultiParameterMode::Trigger;
        macro.links = {LinkTo(u"Ceiling")};
    });
    LimiterHost::Sound sound = MakeNoise(64, 0.1f);
    // The first block may still allocate, so it is played before counting starts. The noise is
    // made once and reused, because making it would allocate as well.
    host.Run(sound);
    const long before = CountAllocations();
    for (int i = 0; i < 200; ++i) {
        plugin.SetParameter(Macro, i % 10 * 0.1);
        plugin.SetParameter(SecondMacro, i % 20 * 0.05);
        host.Run(sound);
    }
    EXPECT_EQ(CountAllocations(), before);
}
