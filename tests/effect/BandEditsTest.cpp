/*
 * Checks edits of the limiter's bands, such as inserting, deleting, soloing, linking and copying
 * them, and what the host hears of them. The tests start from a fresh plug-in, which has three
 * bands with limits at 200 and 2000 Hz. Mark gives these bands different thresholds, so that
 * GetLimits and GetThresholds show afterwards which band went where. Two tests let a second thread
 * save or edit while the first one goes on.
 */
#include "LimiterHost.h"

#include <gtest/gtest.h>

#include <cmath>
#include <map>
#include <thread>

namespace {

using Engine = EkDynamicsAudioEffectPlugin;

// Limits are kept as base 10 logarithms of the frequency: about 2.301 gives 200. Rounding takes
// away the error of the way back. There is one limit less than bands, so a single band gives an
// empty list.
std::vector<int> GetLimits(const EkHarvonelAudioEffectPlugin& plugin) {
    std::vector<int> limits;
    for (int i = 0; i < plugin.GetBandCount() - 1; ++i)
        limits.push_back(int(std::lround(std::pow(10, plugin.limits[i].GetValue()))));
    return limits;
}

// Reads the bands in use only. The array holds more: other tests look at bands[3] while three are
// in use.
std::vector<double> GetThresholds(const EkHarvonelAudioEffectPlugin& plugin) {
    std::vector<double> thresholds;
    for (int i = 0; i < plugin.GetBandCount(); ++i)
        thresholds.push_back(plugin.bands[i].engine->records[Engine::Threshold].GetValue());
    return thresholds;
}

// Three bands with thresholds of 1, 2 and 3 dB, the first one bypassed and 6 dB up.
void Mark(EkHarvonelAudioEffectPlugin& plugin) {
    for (int i = 0; i < 3; ++i) plugin.bands[i].engine->records[Engine::Threshold].SetValue(i + 1);
    plugin.bands[0].gain.SetValue(6);
    plugin.bands[0].bypassed = true;
}

} // namespace

TEST(BandEdits, Insert) {
    // The frequency cuts the band in two, and before tells on which side of the cut the new one
    // lies. Cutting band 0 at 50 Hz gives the thresholds 0, 1, 2, 3 when it lies before and 1, 0,
    // 2, 3 when it lies after; the 0 is the new band. The new band is selected in both cases.
    const struct {
        int band;
        double frequency;
        bool before;
        std::vector<int> limits;
        std::vector<double> thresholds;
        int selected;
    } cases[] = {
        {0, 50, true, {50, 200, 2000}, {0, 1, 2, 3}, 0},
        {0, 50, false, {50, 200, 2000}, {1, 0, 2, 3}, 1},
        {1, 500, true, {200, 500, 2000}, {1, 0, 2, 3}, 1},
        {2, 8000, false, {200, 2000, 8000}, {1, 2, 3, 0}, 3},
    };
    for (const auto& row : cases) {
        EkHarvonelAudioEffectPlugin plugin;
        Mark(plugin);
        plugin.InsertBand(row.band, std::log10(row.frequency), row.before);
        EXPECT_EQ(GetLimits(plugin), row.limits);
        EXPECT_EQ(GetThresholds(plugin), row.thresholds);
        EXPECT_EQ(plugin.selectedBand, row.selected);
        // Mark bypassed band 0, but a band cut from it doesn't take that over.
        EXPECT_FALSE(plugin.bands[row.selected].bypassed);
        // The new band is as loud as the one that it was cut from.
        EXPECT_EQ(plugin.bands[row.selected].gain.GetValue(), row.band == 0 ? 6 : 0);
    }
}

TEST(BandEdits, Delete) {
    // A band goes together with its upper limit: 0 takes 200 Hz along and 1 takes 2000 Hz. The
    // last band has no upper limit, so its lower one goes, which is 2000 Hz again.
    const std::map<int, std::pair<std::vector<int>, std::vector<double>>> cases = {
        {0, {{2000}, {2, 3}}}, {1, {{200}, {1, 3}}}, {2, {{200}, {1, 2}}}};
    for (const auto& [band, rest] : cases) {
        EkHarvonelAudioEffectPlugin plugin;
        Mark(plugin);
        plugin.DeleteBand(band);
        EXPECT_EQ(GetLimits(plugin), rest.first) << band;
        EXPECT_EQ(GetThresholds(plugin), rest.second) << band;
    }
}

TEST(BandEdits, TheHostHearsOfEditsInPlace) {
    struct Host : LimiterHost {
        void SendAutomation(int32_t index, double) noexcept override { told.push_back(index); }
        std::vector<int> told;
    } host;
    auto& plugin = host.plugin;
    const auto expect = [&](std::initializer_list<const char16_t*> names) {
        std::vector<int> indices;
        for (const char16_t* const name : names) indices.push_back(plugin.FindParameterByName(name));
        // Emptying the list here makes each call see just the edits since the one before. The
        // order of the messages counts too.
        EXPECT_EQ(std::exchange(host.told, {}), indices);
    };
    plugin.OnCrossoverEdited(1);
    expect({u"Band limit 2"});
    // Editing the gain reports the panorama of the band as well, while the reset below reports
    // only the one that it changed.
    plugin.OnBandGainEdited(2);
    expect({u"Band gain 3", u"Band panorama 3"});
    for (const bool panorama : {false, true}) {
        plugin.editPanorama = panorama;
        EkPluginParameter& edited = panorama ? plugin.bands[1].panorama : plugin.bands[1].gain;
        edited.SetValue(1);
        plugin.ResetBandGainOrPanorama(1);
        EXPECT_EQ(edited.GetValue(), 0);
        expect({panorama ? u"Band panorama 2" : u"Band gain 2"});
    }
}

TEST(BandEdits, OneBandAloneIsSolo) {
    EkHarvonelAudioEffectPlugin plugin;
    const auto getSolo = [&] {
        std::vector<bool> solo;
        for (int i = 0; i < plugin.GetBandCount(); ++i) solo.push_back(plugin.IsSolo(i));
        return solo;
    };
    plugin.SetBandSolo(1, true);
    EXPECT_EQ(getSolo(), (std::vector{false, true, false}));
    // Solo is read from the mutes: band 1 loses it as soon as another band sounds, though nobody
    // called SetBandSolo.
    plugin.bands[0].muted = false;
    EXPECT_EQ(getSolo(), (std::vector{false, false, false}));
    // A band without others is not solo, even though no other band sounds.
    plugin.SetBandCount(1);
    EXPECT_EQ(getSolo(), (std::vector{false}));
}

TEST(BandEdits, AnotherSoloTakesTheExpansionAlong) {
    EkHarvonelAudioEffectPlugin plugin;
    plugin.ExpandBand(2);
    plugin.SetBandSolo(1, true);
    EXPECT_EQ(plugin.expandedBand, 1);
    EXPECT_TRUE(plugin.IsSolo(1));
    // Unmuting band 0 ends the solo of band 1, and the expansion that came with it ends too.
    plugin.SetBandMuted(0, false);
    EXPECT_EQ(plugin.expandedBand, -1);
}

TEST(BandEdits, ControlsEditRecordsInPlace) {
    LimiterHost host;
    auto& plugin = host.plugin;
    EkPluginParameter& threshold = plugin.bands[1].engine->records[Engine::Threshold];
    EXPECT_EQ(plugin.FindParameter(threshold), plugin.FindParameterByName(u"Band 2 - Threshold"));
    // Two have the same name.
    EkPluginParameter &macro = plugin.macros[0].value, &link = plugin.macros[0].mappings[0].value;
    // The search has to go by the object itself, because the name would find the same one of the
    // two each time.
    EXPECT_EQ(plugin.FindParameter(link), plugin.FindParameter(macro) + 1);
    EXPECT_EQ(plugin.FindParameter(EkPluginParameter()), -1);

    plugin.macros[0].Edit([](MacroSettings& settings) {
        settings.links[0].enabled = true;
        settings.links[0].parameterName = u"Band 2 - Threshold";
    });
    const double before = threshold.GetValue();
    macro.SetPosition(1);
    plugin.OnRecordEdited(macro);
    // An amplitude of 0, so the block is silent and the threshold can only move because of the
    // macro.
    auto sound = MakeNoise(512, 0);
    host.Run(sound);
    EXPECT_NE(threshold.GetValue(), before);
    EXPECT_EQ(host.toldValues, 1);
}

// Its settings are no single words: saving copies them while sound, editor and host go on.
TEST(BandEdits, ABandIsEditedWhileTheHostSaves) {
    LimiterHost host;
    auto& plugin = host.plugin;
    EkXMLItem band(u"band"), master(u"master");
    plugin.EditBand(0, [](BandSettings& values) { values.parameters[Engine::Threshold] = -7; });
    EXPECT_EQ(host.toldValues, 1);
    plugin.StoreBand(0, EkStoreContext::Saving(band));
    plugin.StoreBand(-1, EkStoreContext::Saving(master));
    std::atomic<bool> ends{false};
    std::thread saving([&] {
        while (!ends) {
            EkXMLItem state(u"settings");
            plugin.Store(EkStoreContext::Saving(state));
        }
    });
    for (int i = 0; i < 50; ++i) {
        // Band 1 gets the settings of band 0 again and again while the other thread copies the
        // state. In the end both have -7, and band 2 keeps its 0.
        plugin.StoreBand(1, EkStoreContext::Loading(band));
        plugin.StoreBand(-1, EkStoreContext::Loading(master));
    }
    ends = true;
    saving.join();
    EXPECT_EQ(GetThresholds(plugin), (std::vector<double>{-7, -7, 0}));
}

TEST(BandEdits, LinkedBandsFollow) {
    LimiterHost host;
    auto& plugin = host.plugin;
    const int second = plugin.FindParameterByName(u"Band 2 - Threshold");
    // The value is set first, since the position that is sent is read back from the parameter.
    const auto edit = [&](double value) {
        plugin.bands[1].engine->records[Engine::Threshold].SetValue(value);
        plugin.SendAutomation(second, plugin.GetParameter(second));
    };
    edit(3);
    EXPECT_EQ(GetThresholds(plugin), (std::vector<double>{0, 3, 0}));
    plugin.link = true;
    edit(-6);
    // The others take the value itself and not the difference: from 3 to -6 is -9, which would put
    // the bands at 0 to -9.
    EXPECT_EQ(GetThresholds(plugin), (std::vector<double>{-6, -6, -6}));
    EXPECT_EQ(plugin.bands[3].engine->records[Engine::Threshold].GetValue(), 0);
}

TEST(BandEdits, OnlyBandsInUseAreAutomated) {
    EkHarvonelAudioEffectPlugin plugin;
    const int fourth = plugin.FindParameterByName(u"Band 4 - Threshold");
    EXPECT_FALSE(plugin.CanParameterBeAutomated(fourth));
    EXPECT_TRUE(plugin.CanParameterBeAutomated(plugin.FindParameterByName(u"Band 3 - Threshold")));
    EXPECT_TRUE(plugin.CanParameterBeAutomated(0));
    plugin.SetBandCount(4);
    EXPECT_TRUE(plugin.CanParameterBeAutomated(fourth));
}

TEST(BandEdits, RandomSettingsKeepTheBandsInOrder) {
    EkHarvonelAudioEffectPlugin plugin;
    plugin.SetBandCount(6);
    for (int round = 0; round < 20; ++round) {
        // Gives the dice something to reset; otherwise the check for 0 below would prove nothing
        // after the first round.
        plugin.bands[2].gain.SetValue(3);
        plugin.GenerateRandomSettings(1);
        const auto limits = GetLimits(plugin);
        EXPECT_TRUE(std::is_sorted(limits.begin(), limits.end()));
        EXPECT_EQ(plugin.bands[2].gain.GetValue(), 0);
        EXPECT_EQ(plugin.GetParameter(0), 0.5); // the input gain is not the dice's business
    }
}

TEST(BandEdits, SmartRandomSettingsOfTheBandsInUse) {
    EkHarvonelAudioEffectPlugin plugin;
    plugin.GenerateRandomSettingsSmart();
    for (const double threshold : GetThresholds(plugin)) EXPECT_NE(threshold, 0);
    EXPECT_EQ(plugin.bands[3].engine->records[Engine::Threshold].GetValue(), 0);
}

TEST(BandEdits, TheLayoutIsCopiedWithoutTheSettings) {
    EkHarvonelAudioEffectPlugin plugin, other;
    plugin.SetBandCount(6);
    plugin.bands[5].muted = plugin.bands[1].bypassed = true;
    EkXMLItem layout(u"layout");
    plugin.WriteBandLayout(layout);
    // The base 10 logarithm of 8000, written with twelve digits.
    EXPECT_EQ(layout.GetAttributeOrDefault(u"Limit"), u"3.90308998699");
    EXPECT_EQ(layout.GetAttributeOrDefault(u"ute"), u"1");
    EXPECT_EQ(layout.GetAttributeOrDefault(u"andBypass"), u"1");
    Mark(other);
    other.ReadBandLayout(layout);
    EXPECT_EQ(GetLimits(other), GetLimits(plugin));
    EXPECT_TRUE(other.bands[5].muted && other.bands[1].bypassed && !other.bands[0].bypassed);
    EXPECT_EQ(GetThresholds(other), (std::vector<double>{1, 2, 3, 0, 0, 0}));

    // The document asks for too many bands and changes a second attribute. Loading has to fail
    // before it takes over anything, so six bands and the mute are still there.
    layout.SetAttribute(u"BandCount", u"7");
    layout.SetAttribute(u"ute", u"0");
    EXPECT_THROW(other.ReadBandLayout(layout), EkException);
    EXPECT_EQ(other.GetBandCount(), 6);
    EXPECT_TRUE(other.bands[5].muted);
}

TEST(BandEdits, SettingsMoveFromBandToBand) {
    EkHarvonelAudioEffectPlugin plugin;
    Mark(plugin);
    DynamicsSettings shape;
    shape.releaseShape = EkAttackReleaseMode::Slowest;
    // The shapes are no records: setting them leaves the threshold of 3 in this band, which band 0
    // then gets through the document.
    plugin.bands[2].engine->SetSettings(shape);
    EkXMLItem settings(u"Settings");
    plugin.bands[2].engine->SaveSettings(settings);
    plugin.bands[0].engine->LoadSettings(settings);
    EXPECT_EQ(GetThresholds(plugin), (std::vector<double>{3, 2, 3}));
    EXPECT_EQ(plugin.bands[0].engine->GetSettings().releaseShape, EkAttackReleaseMode::Slowest);
}

TEST(BandEdits, TheMeasuredGainCorrectsTheOutput) {
    EkHarvonelAudioEffectPlugin plugin;
    EXPECT_TRUE(plugin.ApplyGainCorrection(0.5));
    // Half the level is 20 * log10(0.5) = -6.0206 dB.
    EXPECT_NEAR(plugin.outputGain.GetValue(), -6.0206, 0.0001);
}

// While the sound runs.
TEST(BandEdits, SoundGoesOnInEverySetUp) {
    LimiterHost host(48000, 64);
    host.plugin.SetCrossover({EkCrossoverType::Slope24, true});
    std::atomic<bool> stop{false};
    std::thread editor([&] {
        for (int i = 0; !stop; ++i) {
            // Counts from 1 to 6. A band is inserted only right after the count was set to 1 or 4,
            // so there is room for it. When the count is 1, the insertion comes before a deletion,
            // so band 1 exists by then.
            host.plugin.SetBandCount(i % 6 + 1);
            if (i % 3 == 0) host.plugin.InsertBand(0, 2, true);
            if (i % 5 == 0) host.plugin.DeleteBand(1);
            EkEventProcessor::GetGlobal().ProcessAll();
        }
    });
    for (int block = 0; block < 5000; ++block) {
        LimiterHost::Sound sound = MakeNoise(64, 0.5f);
        host.plugin.SetParameter(9 + block % 5, block % 100 * 0.01);
        host.Run(sound);
        for (const float sample : sound[0]) ASSERT_LE(std::fabs(sample), 1);
    }
    stop = true;
    editor.join();
}
