/*
 * Checks the equalizer in three layers: the model as it is saved and loaded, the filters that
 * Design computes from it, and the processor that runs them over sound. Places on the frequency
 * axis are powers of ten, so 2 is 100 Hz and 3 is 1000 Hz, and heights are in dB. The processor
 * takes a change through SetModel or, with its lock held, through UpdateFilters; the sounding
 * thread then calls BeginBlock ahead of Process.
 */
#include "dsp/EkEqualizerProcessor.h"

#include "dsp/FlushDenormals.h"
#include "support/Texts.h"

#include <gtest/gtest.h>

#include <atomic>
#include <cmath>
#include <numbers>
#include <thread>

TEST(EkEqualizer, NewOneAsADocument) {
    EkEqualizerBase equalizer;
    EkXMLItem item(u"Eq");
    equalizer.Store(EkStoreContext::Saving(item));
    const auto& points = item.GetRequiredSubItem(u"Graph").GetItems();
    ASSERT_EQ(points.size(), 6u);
    // In a new equalizer band 3 alone is on, and the attribute is written just for the five that
    // are off.
    for (size_t i = 0; i < 6; ++i) EXPECT_EQ(points[i]->FindAttribute(u"enabled") != nullptr, i != 3);
    const EkAttributeList& band = points[3]->GetAttributes();
    // Ten to the power of 3.0153 is about 1036 Hz.
    EXPECT_EQ(band.Get(u"x"), u"3.01531570995");
    EXPECT_EQ(band.Get(u"q"), u"0.707107");
    EXPECT_EQ(band.Get(u"type"), u"Peak");
    EXPECT_EQ(points[0]->GetAttributeOrDefault(u"type"), u"LowShelf");
    EXPECT_EQ(points[5]->GetAttributeOrDefault(u"type"), u"HighShelf");
}

TEST(EkEqualizer, SavesAndLoads) {
    EkEqualizerBase saved;
    saved.highPass = 2;
    saved.highPassSlope = EkHighPassSlope::HP24;
    BandPoint& band = saved.bands[1];
    band.enabled = true;
    band.type = EkFilterType::LowPass6;
    band.order = 3;
    band.depth = -0.5;
    band.harmonics[2] = false;
    EkXMLItem item(u"Eq");
    saved.Store(EkStoreContext::Saving(item));
    EXPECT_EQ(item.GetAttributeOrDefault(u"HighPassF"), u"2");
    EXPECT_EQ(item.GetAttributeOrDefault(u"HighPassType"), u"HP 24");

    EkEqualizerBase loaded;
    loaded.Store(EkStoreContext::Loading(item));
    EXPECT_EQ(loaded.highPassSlope, EkHighPassSlope::HP24);
    EXPECT_EQ(loaded.bands[1].type, EkFilterType::LowPass6);
    EXPECT_EQ(loaded.bands[1].order, 3);
    EXPECT_FALSE(loaded.bands[1].harmonics[2]);
    EXPECT_TRUE(loaded.bands[1].harmonics[3]);
    EkXMLItem again(u"Eq");
    loaded.Store(EkStoreContext::Saving(again));
    // Comparing the whole text also covers fields that are not checked one by one above, such as
    // depth.
    EXPECT_EQ(again.WriteToText(), item.WriteToText());

    // Bands that a document lacks are off, whatever was there; wild values are limited.
    item.LoadFromText("<a><Graph><point x='99' q='-5' type='notch' Order='1000000' Harmonics.MaxCount='0'>"
                      "<Harmonics Item1='0'><Item2 value='0'/></Harmonics></point></Graph></a>");
    // Type names are read whatever their case, and harmonics both from an attribute, Item1, and
    // from an item with a value, Item2. Band 1 was switched on by the first loading and band 3 is
    // on from the start, so the last check sees both cases.
    loaded.Store(EkStoreContext::Loading(item));
    EXPECT_EQ(loaded.bands[0].x, EkEqualizerBase::HighestX);
    EXPECT_EQ(loaded.bands[0].q, 1);
    EXPECT_EQ(loaded.bands[0].type, EkFilterType::Notch);
    EXPECT_EQ(loaded.bands[0].order, 9);
    EXPECT_EQ(loaded.bands[0].maximalCount, 1);
    EXPECT_FALSE(loaded.bands[0].harmonics[1] || loaded.bands[0].harmonics[2]);
    EXPECT_FALSE(loaded.bands[1].enabled || loaded.bands[3].enabled);
}

TEST(EkEqualizer, Harmonics) {
    EkEqualizerBase equalizer;
    BandPoint& band = equalizer.bands[3];
    band.x = 2;
    band.y = 6;
    band.depth = 1;
    EqualizerFilters filters;
    equalizer.Design(filters, 48000);
    // Refers into filters, so it shows the result of the latest Design without being fetched
    // again.
    const EqualizerFilters::Band& designed = filters.bands[3];
    // Each section doubles the frequency: 100, 200 and so on up to 100 * 128 = 12800. The next
    // one, 25600, would lie above half the sample rate, 24000, so there are eight.
    ASSERT_EQ(designed.sectionCount, 8);
    EXPECT_NEAR(designed.sections[7].frequency, 12800, 1e-6);
    EXPECT_NEAR(20 * std::log10(std::abs(designed.sections[7].GetResponse(12800))), 6, 1e-6);

    // Linear harmonics are multiples of 100 Hz. harmonics[0] stands for 200 Hz and not for the
    // band itself, so section 1 lies at 300 Hz, and with a depth of 0 one section remains although
    // harmonics[0] is still off.
    band.harmonics[0] = false;
    band.linear = true;
    equalizer.Design(filters, 48000);
    ASSERT_EQ(designed.sectionCount, 16);
    EXPECT_NEAR(designed.sections[1].frequency, 300, 1e-6);
    EXPECT_GT(designed.sections[1].q, designed.sections[0].q);

    band.depth = 0;
    equalizer.Design(filters, 48000);
    EXPECT_EQ(designed.sectionCount, 1);
}

TEST(EkEqualizer, CutsAndListening) {
    EkEqualizerBase equalizer;
    EqualizerFilters filters;
    equalizer.highPass = 2;
    equalizer.highPassSlope = EkHighPassSlope::HP24;
    equalizer.Design(filters, 48000);
    // The corner lies at -3.01 dB. 10 Hz is a decade below it, or 3.32 octaves, and at 24 dB each
    // that makes 80 dB.
    EXPECT_NEAR(filters.GetResponse(100), -3.01, 0.005);
    EXPECT_NEAR(filters.GetResponse(10), -80, 0.1);
    EXPECT_EQ(filters.lowPass.sectionCount, 0);

    // A peak alone: what it adds at its centre is what it lifts to.
    equalizer.autoListen = true;
    equalizer.selectedBand = 3;
    equalizer.bands[3].x = 3;
    // The high pass at 100 Hz is still set, but a decade above its corner it would cost only some
    // 4e-8 dB, far less than the tolerance below.
    equalizer.bands[3].y = 6;
    equalizer.Design(filters, 48000);
    EXPECT_NEAR(filters.GetResponse(1000), 6, 1e-6);
    EXPECT_LT(filters.GetResponse(100), -10);

    equalizer.listening = true;
    equalizer.Design(filters, 48000);
    EXPECT_NEAR(filters.GetResponse(equalizer.listeningFrequency), 0, 1e-6);
    EXPECT_LT(filters.GetResponse(20), -10);
}

// Whoever sets all bands to the same place hears the sound again after having set them back.
TEST(EkEqualizer, NothingIsTooLoud) {
    EkEqualizerBase steep;
    // Six shelves of 24 dB in one place already make 144 dB, and at full depth their harmonics
    // come on top. Samples may grow huge but must stay finite, because the same state goes on to
    // serve the ordinary model.
    for (BandPoint& band : steep.bands) {
        band.enabled = true;
        band.type = EkFilterType::HighShelf;
        band.x = 2;
        band.y = 24;
        band.depth = 1;
        band.semitones = 1;
    }
    EkEqualizerProcessor equalizer;
    EkEqualizerProcessor::State state;
    std::vector<float> sound(48000, 0.5f);
    float* const channels[] = {sound.data(), nullptr};
    for (const EkEqualizerBase& model : {steep, EkEqualizerBase()}) {
        equalizer.SetModel(model);
        equalizer.BeginBlock();
        equalizer.Process(state, channels, int(sound.size()));
        for (const float sample : sound) ASSERT_TRUE(std::isfinite(sample));
        sound.assign(sound.size(), 0.5f);
    }
    // The pass before may still contain the way back from the loud filters; this one must end at
    // the level of the input.
    equalizer.Process(state, channels, int(sound.size()));
    EXPECT_NEAR(sound.back(), 0.5, 1e-6);
}

// One thread drags a band while another one filters.
TEST(EkEqualizer, ChangesWhileItSounds) {
    EkEqualizerProcessor equalizer;
    equalizer.SetProcessingFormat(48000);
    std::atomic<bool> done = false;
    std::thread hand([&] {
        for (int i = 0; i <= 5000; ++i) {
            // Held over both the change of the band and UpdateFilters, so that nobody who takes
            // the lock meets a band that is half changed.
            const EkSynchronizerGuard guard(equalizer.lock);
            BandPoint& band = equalizer.bands[3];
            band.x = EkEqualizerBase::LowestX + 3 * i / 5000.0;
            band.y = 24;
            band.depth = 1;
            equalizer.UpdateFilters();
        }
        done = true;
    });
    const FlushDenormals flush;
    EkEqualizerProcessor::State state;
    float left[64], right[64], highest = 0;
    float* const channels[] = {left, right};
    // Goes on until the other thread is done, but for at least 1000 blocks in case that one
    // finishes early. The sine repeats after 48 samples, which is 1000 Hz, so the remainder keeps
    // its argument small.
    for (int64_t time = 0; !done || time < 64 * 1000;) {
        for (int i = 0; i < 64; ++i, ++time)
            left[i] = right[i] = float(std::sin(2 * std::numbers::pi * double(time % 48) / 48));
        equalizer.BeginBlock();
        equalizer.Process(state, channels, 64);
        // std::max would drop a NaN, as comparing with it is false. Whatever is not finite
        // therefore counts as 1e30, which breaks the limit of 1e9 below.
        for (const float sample : left)
            highest = std::max(highest, std::isfinite(sample) ? std::abs(sample) : 1e30f);
    }
    hand.join();
    EXPECT_GT(highest, 0.9);
    EXPECT_LT(highest, 1e9);
}
