/*
 * Saves the plugin's state as an XML document, loads it into the same or another instance, and
 * compares documents, parameter positions or sound. Save and Load both go through Store, where the
 * context decides the direction. SetAtRandom moves the parameters away from their defaults first,
 * so that a value which a load forgets shows up as a difference. Other tests switch between slots,
 * which takes a request and a call that carries it out, or go through files in a temporary folder.
 */
#include "LimiterHost.h"
#include "io/EkFile.h"
#include "io/EkStoreContext.h"
#include "support/Folders.h"
#include "support/Texts.h"

#include <gtest/gtest.h>

#include <cmath>
#include <thread>

namespace {

// Places in the plugin's parameter list, as SetParameter and GetParameter take them.
enum { DryWet = 15, BandTwoThreshold = 26, Slope = 79, Macro = 80 };

// Writes into a new root item each time, so two equal texts mean two equal states as far as they
// are stored.
std::string Save(EkHarvonelAudioEffectPlugin& plugin) {
    EkXMLItem settings(u"settings");
    plugin.Store(EkStoreContext::Saving(settings));
    return settings.WriteToText();
}

// Throws EkException for a document that is refused, which some tests below count on.
void Load(EkHarvonelAudioEffectPlugin& plugin, const std::string& document) {
    EkXMLItem settings;
    settings.LoadFromText(document);
    plugin.Store(EkStoreContext::Loading(settings));
}

std::vector<double> GetPositions(const EkHarvonelAudioEffectPlugin& plugin) {
    std::vector<double> positions;
    for (int i = 0; i < plugin.GetParameterCount(); ++i) positions.push_back(plugin.GetParameter(i));
    return positions;
}

// Gives steps of a thousandth with both ends included: 1500 % 1001 is 499, hence 0.499. The same
// seed gives the same positions again.
void SetAtRandom(EkHarvonelAudioEffectPlugin& plugin, unsigned seed) {
    std::mt19937 random(seed);
    for (int i = 0; i < plugin.GetParameterCount(); ++i) plugin.SetParameter(i, random() % 1001 / 1000.0);
}

} // namespace

// Older versions look for these names alone.
TEST(State, WhatIsNotInUseHasNamesOfItsOwn) {
    LimiterHost host;
    const auto getNames = [&](std::u16string_view group) {
        EkXMLItem settings(u"settings");
        host.plugin.Store(EkStoreContext::Saving(settings));
        std::string names;
        // An empty group means the root. Any other has to be in the document, since the result is
        // used without a check.
        const EkXMLItem& item = group.empty() ? settings : *settings.FindSubItem(group);
        for (const auto& each : item.GetItems()) names += each->GetName().ToUTF8() + " ";
        return names;
    };
    EXPECT_EQ(getNames({}),
              "PreviousNextPresetController master band0 band1 band2 Controllers NoteControllers "
              "MultiParameters ActivePreset Preset1 Preset2 Preset3 Preset4 Preset5 Preset6 Preset7 ");
    // A group is written even if none of its entries differs from its default. It is empty then.
    for (const char16_t* const group : {u"Controllers", u"NoteControllers", u"MultiParameters"})
        EXPECT_EQ(getNames(group), "");

    // This controller has a value but is not enabled, so it is stored under the name with "Unused"
    // in front. The next one is enabled and gets the plain name.
    host.plugin.midiControllers.controllers[1].value.SetValue(0.5);
    host.plugin.midiControllers.controllers[2].enabled.SetValue(1);
    host.plugin.midiControllers.notes[3].maxValue.SetValue(0.5);
    host.plugin.macros[0].switchTime.SetValue(2);
    EXPECT_EQ(getNames(u"Controllers"), "UnusedController1 Controller2 ");
    EXPECT_EQ(getNames(u"NoteControllers"), "UnusedNoteController3 ");
    EXPECT_EQ(getNames(u"MultiParameters"), "UnusedMultiParameter0 ");
}

TEST(State, ALoadBringsEverythingBack) {
    LimiterHost host;
    auto& plugin = host.plugin;
    const std::string document = Save(plugin);
    const std::vector<double> positions = GetPositions(plugin);
    // The document was taken before this, so the load has to undo all random positions and the
    // band count.
    SetAtRandom(plugin, 1);
    plugin.SetBandCount(6);
    EXPECT_EQ(host.toldValues, 394);
    Load(plugin, document);
    const std::vector<double> loaded = GetPositions(plugin);
    // Twelve digits are stored.
    for (size_t i = 0; i < positions.size(); ++i) EXPECT_NEAR(loaded[i], positions[i], 1e-11) << i;
    // Equal positions are not enough: the text also holds what is not a parameter, such as the
    // band count.
    EXPECT_EQ(Save(plugin), document);
    EXPECT_EQ(host.toldValues, 394); // the host knows what it has set itself
}

TEST(State, ANewInstanceTakesOverAllOfAUsedOne) {
    LimiterHost used, fresh;
    auto& plugin = used.plugin;
    plugin.SetBandCount(5);
    plugin.SetCrossover({EkCrossoverType::Slope72, true, true});
    plugin.SetUpsampling(2);
    plugin.SetChannelMode(EkChannelMode::MidSide);
    // Comes before the settings below, which would otherwise be overwritten where they are
    // parameters too.
    SetAtRandom(plugin, 2);
    plugin.mode = EkLimiterMode::AutomaticThreshold;
    plugin.bands[2].muted = plugin.bands[4].bypassed = plugin.link = true;
    // This is a copy, so the changes reach the band only through SetSettings.
    DynamicsSettings engine = plugin.bands[1].engine->GetSettings();
    engine.detector.sideChain.filtersEnabled = engine.detector.equalizerEnabled = true;
    engine.detector.attackShape.points[1].y = 3;
    engine.releaseShape = EkAttackReleaseMode::Custom;
    plugin.bands[1].engine->SetSettings(engine);
    // Takes every third slot, 11 of the 32, so used and unused entries are mixed in the document.
    for (int i = 0; i < 32; i += 3) {
        plugin.midiControllers.controllers[i].enabled.SetValue(1);
        plugin.midiControllers.SetParameter(plugin.midiControllers.controllers[i], u"Band 2 - Threshold");
        plugin.midiControllers.notes[i].enabled.SetValue(1);
        plugin.midiControllers.notes[i].mode = EkNoteControllerMode::SwitchAllOctaves;
    }
    plugin.macros[2].Edit([](MacroSettings& macro) {
        macro.name = u"Push";
        macro.mode = EkMultiParameterMode::Banks;
        macro.bankCount = 7;
        // The link and the bank changed below are the last ones, 4 of 5 and 6 of 7, so a list cut
        // short by one would be noticed.
        macro.links.resize(5);
        for (MacroLinkSettings& link : macro.links) link.parameterName = u"Ceiling";
        macro.links[4].banks[6] = 0.25f;
        macro.links[4].shape.points[0].y = 0.5;
    });
    plugin.requestedSlot = 3;
    plugin.TakeRequestedSlot();
    // Set after the slot was changed, so it belongs to slot 3 and not to the one left behind.
    plugin.SetParameter(Slope, 0.9);

    const std::string document = Save(plugin);
    Load(fresh.plugin, document);
    EXPECT_EQ(Save(fresh.plugin), document);
    // The text would not show whether the loaded settings have taken effect, so the format and the
    // latency are asked as well.
    EXPECT_EQ(fresh.plugin.GetFormat().factor, 2);
    EXPECT_EQ(fresh.plugin.GetTotalLatency(), plugin.GetTotalLatency());
}

TEST(State, WhatADocumentLacks) {
    // Mixes values out of range, unknown words, odd capitals and missing entries. None of this is
    // a reason to refuse the document.
    const char* const document = R"(<settings BandCount="1" ChannelMode="Surround" AGC="1" upsampling="99"
        Gain0="1e30" PresetIndex="-4" LimiterMode="automatic OUTPUT gain compensation" CrossoverMode="?">
        <Mute0 value="1"/><band0 parameterthreshold="nan" parameterattack="7"/><Preset2/></settings>)";
    LimiterHost host;
    auto& plugin = host.plugin;
    // Without this, a missing entry that the load leaves alone would look just like one that was
    // set to its default.
    SetAtRandom(plugin, 3);
    Load(plugin, document);
    EkXMLItem saved(u"settings");
    plugin.Store(EkStoreContext::Saving(saved));
    // Numbers are brought to the nearest limit: 99 becomes 16, -4 becomes 0 and 1e30 becomes 24. A
    // mode is found whatever its capitals, and an unknown one gives way to a default. Slots that
    // are empty or missing, here Preset2 and Preset7, show the values of the active settings.
    const struct {
        const EkXMLItem& item;
        EkString key, value;
    } cases[] = {
        {saved, u"BandCount", u"1"},
        {saved, u"ChannelMode", u"Surround"},
        {saved, u"SurroundChannelsEnable", u"11111111"},
        {saved, u"upsampling", u"16"},
        {saved, u"hqupsampling", u"1"},
        {saved, u"PresetIndex", u"0"},
        {saved, u"Version", u"328448"},
        {saved, u"Gain0", u"24"},
        {saved, u"Mute0", u"1"},
        {saved, u"LimiterSlope", u"-3"},
        {saved, u"LimiterMode", u"Automatic output gain compensation"},
        {saved, u"CrossoverMode", u"12dB/oct"},
        {saved, u"DryWetAffectsInputGain", u"0"},
        {saved, u"MaxLFOBlockSize", u""},
        {*saved.FindSubItem(u"ActivePreset"), u"Edit", u"1"},
        {*saved.FindSubItem(u"band0"), u"parameterthreshold", u"0"},
        {*saved.FindSubItem(u"band0"), u"parameterattack", u"0.1"},
        {*saved.FindSubItem(u"band0"), u"AttackMode", u"Fast"},
        {*saved.FindSubItem(u"band0"), u"ReleaseMode", u"Slow"},
        {*saved.FindSubItem(u"Preset2"), u"BandCount", u"1"},
        {*saved.FindSubItem(u"Preset7"), u"Gain0", u"24"},
    };
    for (const auto& row : cases)
        EXPECT_EQ(row.item.GetAttributeOrDefault(row.key), row.value) << row.key.ToUTF8();
}

TEST(State, ASingleBandHasItsParametersInTheRoot) {
    LimiterHost host;
    // There is neither a band count nor a band item, so the attributes of the root are taken for
    // band 0. A root without any attributes is refused instead, as the next test shows.
    Load(host.plugin, "<settings parameterthreshold='3' ReleaseMode='Slowest'/>");
    EXPECT_EQ(host.plugin.GetBandCount(), 1);
    EXPECT_EQ(host.plugin.bands[0].engine->records[0].GetValue(), 3);
    EXPECT_EQ(host.plugin.bands[0].engine->GetSettings().releaseShape, EkAttackReleaseMode::Slowest);
}

TEST(State, ForeignDocumentsChangeNothing) {
    LimiterHost host;
    SetAtRandom(host.plugin, 4);
    const std::string before = Save(host.plugin);
    for (const char* const foreign :
         {"<settings/>", "<settings BandCount='2' Gain0='3'><master/></settings>",
          "<settings><band0/><MultiParameters><MultiParameter0 Mode='Banks'><Parameter>no digits</Parameter>"
          "</MultiParameter0></MultiParameters></settings>"}) {
        // The last document fails only deep inside a macro, so nothing may be applied before all
        // of it has been read.
        EXPECT_THROW(Load(host.plugin, foreign), EkException);
        EXPECT_EQ(Save(host.plugin), before);
    }
}

TEST(State, DamagedDocumentsAreRefusedOrLimited) {
    LimiterHost host(48000, 64);
    auto& plugin = host.plugin;
    SetAtRandom(plugin, 5);
    plugin.macros[0].Edit([](MacroSettings& macro) {
        macro.links[0].enabled = true;
        macro.links[0].parameterName = u"Band 1 - Advanced - Attack";
    });
    const std::string whole = Save(plugin);
    std::mt19937 random(6);
    constexpr std::string_view odd[] = {"\"-1e999\"", "\"nan\"", "\"99999999999\"", "\"-7\"", "\"\"", "<",
                                        ">",          "/"};
    int refused = 0;
    for (int round = 0; round < 300; ++round) {
        std::string damaged = whole;
        // Starts at a random number below 20, so each round does between 1 and 20 passes.
        for (unsigned i = random() % 20; i < 20; ++i) {
            // Looks for the next attribute value after a random place. There may be none near the
            // end of the text.
            const size_t place = random() % damaged.size(), quote = damaged.find("=\"", place);
            // Replaces a value together with both its quotes: in a="12" the text from the first
            // quote to the last is four characters long. Only the first five odd strings are used
            // here, which have quotes themselves. The other branch breaks the structure, and does
            // so in every fourth round only, so that many documents can still be read.
            if (i % 8 && quote != std::string::npos)
                damaged.replace(quote + 1, damaged.find('"', quote + 2) - quote, odd[random() % 5]);
            else if (round % 4 == 0)
                damaged.replace(place, random() % 3, odd[random() % std::size(odd)]);
        }
        // Only EkException counts as a refusal. Any other exception fails the test.
        try {
            Load(plugin, damaged);
        } catch (const EkException&) {
            ++refused;
        }
        // Played after a refusal as well, since the plugin must go on with what it had.
        LimiterHost::Sound sound = MakeNoise(256, 0.5f);
        host.Run(sound);
        // A sample that is not a number fails here too, because it compares as false.
        for (const float sample : sound[0]) ASSERT_LE(std::fabs(sample), 100) << round;
    }
    // Both ends are checked: if all documents were refused or all were taken, one half of the test
    // would be idle.
    EXPECT_GT(refused, 0);
    EXPECT_LT(refused, 290);
}

TEST(State, NobodyHearsThatItIsSaved) {
    LimiterHost::Sound outputs[2];
    for (const bool saves : {false, true}) {
        LimiterHost host(48000, 64);
        // Without saving, the thread finds this set at once and ends, so both runs are built
        // alike.
        std::atomic<bool> stop{!saves};
        std::atomic<int> count{0};
        std::thread saving([&] {
            for (; !stop; ++count) Save(host.plugin);
        });
        outputs[saves] = MakeNoise(48000, 0.9f);
        host.Run(outputs[saves]);
        while (saves && count < 3) std::this_thread::yield();
        stop = true;
        saving.join();
    }
    // Compared without a tolerance, so saving may not change a single sample.
    EXPECT_EQ(outputs[0], outputs[1]);
}

TEST(State, SlotsKeepTheirSettings) {
    LimiterHost host;
    auto& plugin = host.plugin;
    plugin.link = true;
    plugin.SetParameter(BandTwoThreshold, 0.75);
    // Setting the request alone changes nothing yet. The second call carries it out.
    const auto select = [&](int slot) {
        plugin.requestedSlot = slot;
        plugin.TakeRequestedSlot();
    };
    select(1);
    EXPECT_EQ(plugin.bands[1].engine->records[0].GetValue(), 0);
    EXPECT_GE(host.toldValues, 394);
    // Changes slot 1 only. Going back must bring the -3 of the first slot, and going there again
    // this 0.
    plugin.slope.SetValue(0);
    select(plugin.GetOtherSlot());
    EXPECT_EQ(plugin.slope.GetValue(), -3);
    // The host hears of all values, but no band follows another by that.
    EXPECT_EQ(plugin.bands[0].engine->records[0].GetValue(), 0);
    EXPECT_EQ(plugin.bands[1].engine->records[0].GetValue(), 6);
    select(plugin.GetOtherSlot());
    EXPECT_EQ(plugin.slope.GetValue(), 0);
}

TEST(State, NewInstancesStartWithTheDefaultsOfTheUser) {
    TemporaryFolder folder;
    // Both instances get the same folder, which is the way the defaults reach the second one.
    const EkPluginSurroundings surroundings{EkFile::FromNative(folder.path().string()), {}, nullptr};
    const auto plugin = EkHarvonelAudioEffectPlugin::Create(surroundings);
    plugin->slope.SetValue(5);
    plugin->requestedSlot = 2;
    plugin->TakeRequestedSlot();
    // Called in slot 2, but the checks below also find the slope of slot 0, so the defaults hold
    // the slots and not just the current settings.
    plugin->SetDefaultSettingsToCurrent();
    const auto fresh = EkHarvonelAudioEffectPlugin::Create(surroundings);
    EXPECT_EQ(fresh->GetCurrentSlot(), 2);
    EXPECT_EQ(fresh->slope.GetValue(), -3);
    fresh->requestedSlot = 0;
    fresh->TakeRequestedSlot();
    EXPECT_EQ(fresh->slope.GetValue(), 5);
}

TEST(State, TheUserChoosesHowManyBandsANewInstanceHas) {
    TemporaryFolder folder;
    const EkPluginSurroundings surroundings{EkFile::FromNative(folder.path().string()), {}, nullptr};
    for (const auto& [stored, count] : {std::pair(5, 5), {99, 6}, {0, 1}}) {
        // This instance is gone at the end of the statement, so the next one can know the count
        // only from what was stored. Counts are limited to between 1 and 6.
        EkHarvonelAudioEffectPlugin(surroundings).EditGlobalConfiguration([&](EkXMLItem& configuration) {
            configuration.SetAttributeInteger(u"DefaultBandCount", stored);
        });
        EXPECT_EQ(EkHarvonelAudioEffectPlugin(surroundings).GetBandCount(), count);
    }
}

TEST(State, SlotsChangeWithoutAGap) {
    LimiterHost host(48000, 64);
    host.plugin.SetParameter(DryWet, 0);
    LimiterHost::Sound steady = MakeNoise(4800, 0.01f), changing = steady;
    LimiterHost other(48000, 64);
    other.plugin.SetParameter(DryWet, 0);
    other.plugin.SetSettings(other.plugin.GetSettings());
    host.Run(steady);
    for (int part = 0; part < 10; ++part) {
        LimiterHost::Sound piece(2);
        for (size_t c = 0; c < 2; ++c)
            piece[c].assign(changing[c].begin() + part * 480, changing[c].begin() + (part + 1) * 480);
        // Sets the settings that are already there before each piece of 480 samples. If that reset
        // a filter, a delay or a gain, the output would leave the steady one at the seam.
        other.plugin.SetSettings(other.plugin.GetSettings());
        other.Run(piece);
        for (size_t i = 0; i < 480; ++i)
            ASSERT_NEAR(piece[0][i], steady[0][size_t(part) * 480 + i], 1e-6) << part << " " << i;
    }
}

// A macro that moved a parameter has no say in what the user made of it afterwards.
TEST(State, LoadingRunsNoMacro) {
    LimiterHost host;
    auto& plugin = host.plugin;
    plugin.macros[0].Edit([](MacroSettings& macro) {
        macro.links[0].enabled = true;
        macro.links[0].parameterName = u"Dry/wet";
    });
    plugin.SetParameter(Macro, 0.7);
    LimiterHost::Sound sound = MakeNoise(512, 0.1f);
    // The macro moves its parameter while sound is played, so a block is needed before the check.
    host.Run(sound);
    EXPECT_NE(plugin.GetParameter(DryWet), 0.2);
    plugin.SetParameter(DryWet, 0.4);
    const std::string document = Save(plugin);
    // Makes the load move the macro from 0.1 back to 0.7. If that counted as a move by hand, the
    // next block would overwrite the 0.4.
    plugin.SetParameter(Macro, 0.1);
    Load(plugin, document);
    host.Run(sound);
    EXPECT_EQ(plugin.GetParameter(DryWet), 0.4);
    EXPECT_EQ(plugin.GetParameter(Macro), 0.7);
}
