/*
 * Checks the parameters through which a host sees an equalizer: names, numbering, texts and the
 * reports of edits. A parameter's index is 7 * band + kind, both counted from 0. Positions from 0
 * to 1 written to the automation land in the bands of the processor, and edits made in the bands
 * reach the host once they are published.
 */
#include "plugin/EkEqualizerAutomation.h"
#include "support/TestModule.h"
#include "support/Texts.h"

#include <gtest/gtest.h>

TEST(EqualizerAutomation, SevenParametersForEachBand) {
    EkEqualizerProcessor equalizer;
    EkEqualizerAutomation automation(equalizer);
    EXPECT_EQ(automation.GetParameterCount(), 42);
    EXPECT_EQ(automation.GetParameterName(0), u"Equalizer band 1 - Enable 1");
    EXPECT_EQ(automation.GetParameterName(41), u"Equalizer band 6 - Harmonics semitones 6");
    automation.SetParameter(8, 0.5);
    // Index 8 is 7 * 1 + 1, so the second band changes. Its x is a decimal logarithm of the
    // frequency: halfway from 20 Hz to 20 kHz is 1.30103 + 0.5 * 3.
    EXPECT_NEAR(equalizer.bands[1].x, 2.80103, 1e-5);
    for (const auto& [position, type] : {std::pair(0.999, EkFilterType::Notch),
                                         {0.06, EkFilterType::Peak},
                                         {0.0625, EkFilterType::LowShelf}}) {
        automation.SetParameter(4, position);
        EXPECT_EQ(equalizer.bands[0].type, type);
    }
}

TEST(EqualizerAutomation, TheHostHearsOfEditsOnce) {
    struct : EkAudioPluginAdapter {
        void SendAutomation(int32_t index, double position) noexcept override {
            heard.emplace_back(index, position);
        }
        void GenerateMIDIEvent(int32_t, const uint8_t*) noexcept override {}
        std::vector<std::pair<int, double>> heard;
    } host;
    EkEqualizerProcessor equalizer;
    TestPlugin plugin;
    const auto automation = std::make_shared<EkEqualizerAutomation>(equalizer);
    automation->tag = 1; // behind the others
    // Taken before the automation is added, this count becomes the index of its first parameter,
    // because the larger tag puts it last.
    const int first = plugin.GetParameterCount();
    plugin.AddAutomationAdapter(automation);
    plugin.RenumberAutomationAdapters();
    plugin.hostAdapter = &host;
    equalizer.bands[1].y = 12;
    equalizer.bands[1].depth = 1;
    // The gain has index 7 + 2 = 9, and 12 dB on the scale from -24 to 24 is 36 / 48 = 0.75. The
    // second call finds nothing new to tell.
    for (int i = 0; i < 2; ++i) automation->PublishChangedValues(1, 2, 4);
    EXPECT_EQ(host.heard, (std::vector<std::pair<int, double>>{{first + 9, 0.75}}));
}

TEST(EqualizerAutomation, Texts) {
    struct Case {
        int kind;
        std::u16string_view text;
        double position;
    };
    EkEqualizerProcessor equalizer;
    EkEqualizerAutomation automation(equalizer);
    // In the first band the kind is also the index. For example, +3 dB is 27 / 48 = 0.5625.
    for (const auto& [kind, text, position] : {Case{0, u"Off", 0},
                                               {1, u"10.0 kHz", 0.899657},
                                               {2, u"+3.00 dB", 0.5625},
                                               {3, u"20.000000", 0},
                                               {5, u"-50.0%", 0.25},
                                               {6, u"12.00", 11 / 47.0}}) {
        EXPECT_EQ(automation.GetParameterValueNameFrom01(kind, position), text);
        EXPECT_NEAR(automation.ParseParameterValueName(kind, text), position, 1e-4) << "kind " << kind;
    }
    EXPECT_EQ(automation.GetParameterValueNameFrom01(4, 0.375), u"Low-pass (12 dB/oct)");
    // Text beyond the range is held at its end, here 24 dB.
    EXPECT_EQ(automation.ParseParameterValueName(2, u"30"), 1);
    // Q runs backwards: 20 lies at position 0 and 0.05 at position 1.
    EXPECT_EQ(automation.ParseParameterValueName(3, u"0.05"), 1);

    EkValueQ quality(equalizer.bands[0].q);
    EXPECT_EQ(quality.GetText(), u"0.71");
    EXPECT_TRUE(quality.SetText(u"20"));
    EXPECT_EQ(equalizer.bands[0].q, 0);
}
