/*
 * Checks where the generator's harmonics come from and how its settings survive in XML.
 * ComputeHarmonics makes a series from the seed and the shaping settings, or from a recording when
 * it gets one that is long enough. The document tests store settings, load them into another
 * generator and store them again, expecting the same text. Hand-written documents then show how
 * out-of-range counts, alternative spellings and damaged data are handled.
 */
#include "dsp/GeneratorHarmonics.h"

#include "foundation/EkException.h"
#include "io/EkXMLItem.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstdio>

namespace {

void ExpectValues(const EkHarmonicValues& values, std::initializer_list<float> expected) {
    // Only as many values as are listed get compared; the rest of the series goes unchecked.
    size_t h = 0;
    for (const float value : expected) EXPECT_NEAR(values[h++], value, 0.0001) << "harmonic " << h;
}

// Starts at 0, rises to 1 and jumps to -1 in the middle of each period. At 220 Hz and 48000
// samples a second a period is 218.18 samples.
EkAudioSampleBuffer MakeSaw(double frequency, double rate, int frames) {
    EkAudioSampleBuffer sound;
    sound.sampleRate = rate;
    sound.Allocate(1, frames);
    for (int i = 0; i < frames; ++i)
        sound.channels[0][size_t(i)] = float(2 * std::fmod(i * frequency / rate + 0.5, 1) - 1);
    return sound;
}

} // namespace

// Worked out by a script of its own from the description of the series.
TEST(GeneratorHarmonics, FollowTheirSeed) {
    EkSignalGeneratorSettings settings;
    settings.seed = 1;
    // Without a recording the series still comes from the seed, and the text says why.
    const EkGeneratorHarmonics plain = ComputeHarmonics(settings, nullptr);
    ExpectValues(plain.magnitudes, {0.7574f, 1, 0, 0.3185f, 0.0322f});
    ExpectValues(plain.phases, {0, 0.3135f, 0.5500f, 0.6601f});
    EXPECT_EQ(plain.text, u"Sample not loaded or too short.");

    // The seed is unchanged, so the differences come from these settings alone: the fourth
    // harmonic goes from 0.3185 to 1, the fifth from 0.0322 to 0.
    settings.sharpen = settings.noise = 0.3;
    settings.clean = 0.1;
    settings.compress = 0.2;
    settings.harmonize = 0.5;
    ExpectValues(ComputeHarmonics(settings, nullptr).magnitudes, {0.7707f, 1, 0, 1, 0, 0.3745f});
}

TEST(GeneratorHarmonics, HearARecording) {
    EkSignalGeneratorSettings settings;
    const EkAudioSampleBuffer saw = MakeSaw(220, 48000, 96000);
    const EkGeneratorHarmonics heard = ComputeHarmonics(settings, &saw);
    EXPECT_EQ(heard.period.size(), size_t(periodLength));
    double pitch = 0;
    int length = 0;
    // The wording is part of the test: sscanf stops at the first letter that differs, and pitch
    // and length would keep their 0.
    ASSERT_EQ(std::sscanf(heard.text.ToUTF8().c_str(),
                          "Sample analyzed successfuly.\nDetected pitch %lfHz, length of a period %d", &pitch,
                          &length),
              2);
    EXPECT_NEAR(pitch, 220, 0.1);
    // The 218.18 samples of a period, rounded up.
    EXPECT_EQ(length, 219);
    // The harmonics of a saw fall as 1 / n, so each has to be weaker than the one before.
    for (size_t h = 1; h < 100; ++h) EXPECT_LT(heard.magnitudes[h], heard.magnitudes[h - 1]) << h;

    // Lengths on both sides of 8192 and just below its double. Nothing is expected of the result;
    // the calls only have to come back.
    for (const int frames : {1, 8191, 8192, 8193, 16383}) {
        const EkAudioSampleBuffer brief = MakeSaw(30, 48000, frames);
        ComputeHarmonics(settings, &brief);
    }
}

TEST(GeneratorSettings, AreKeptInDocuments) {
    EkSignalGenerator generator, other;
    EkSignalGeneratorSettings& settings = generator.settings;
    settings.shapePosition = 3.25;
    settings.harmonicAmounts[2] = -0.5;
    settings.harmonicPhases[2] = 1;
    settings.stepItemCount = 4;
    settings.stepTypes[3] = 17;
    settings.stepBaseLowest = false;
    settings.transformEnable = true;
    for (const EkSignalGeneratorMode mode :
         {EkSignalGeneratorMode::Normal, EkSignalGeneratorMode::Harmonics}) {
        settings.mode = mode;
        settings.magnitudes[7] = 0.625f;
        settings.harmonize = 0.25;
        settings.sampleFilePath = u"/voice \"1\".wav";
        EkXMLItem first(u"preset"), second(u"preset");
        generator.StoreSettings(first);
        // If the second call added to the element instead of replacing, this text would differ
        // from the one that other stores once.
        generator.StoreSettings(first); // nothing doubles
        other.LoadSettings(first);
        other.StoreSettings(second);
        EXPECT_EQ(first.WriteToText(), second.WriteToText());
        EXPECT_EQ(other.settings.mode, mode);
    }
    // A setting missing from both texts would go unnoticed above, so two values are compared
    // directly. Both modes have been through by now, so either document may have carried them.
    EXPECT_EQ(other.settings.harmonicPhases[2], 1);
    EXPECT_EQ(other.settings.magnitudes[7], 0.625f);
}

TEST(GeneratorSettings, AreReadFromAnywhere) {
    EkSignalGenerator generator;
    const auto load = [&](const char* text) {
        EkXMLItem element;
        element.LoadFromText(text);
        generator.LoadSettings(element);
    };
    // Items may be attributes or child elements and count from 0, while Harmonic3 lands at index
    // 1, as the amounts begin with the second harmonic. Smoothness and the step count are brought
    // into range.
    load("<preset Smoothness='1.7'><Step StepItemCount='100000' Item3='0.25'>"
         "<Item2 value='0.5'/></Step><Operations Harmonic3='0.5'/></preset>");
    const EkSignalGeneratorSettings& settings = generator.settings;
    EXPECT_EQ(settings.smoothness, 1);
    EXPECT_EQ(settings.stepItemCount, 32);
    EXPECT_EQ(settings.stepValues[2], 0.5f);
    EXPECT_EQ(settings.stepValues[3], 0.25f);
    EXPECT_EQ(settings.harmonicAmounts[1], 0.5);

    // zlib.compress(struct.pack("<2f", 1, 0.5)).hex().upper()
    load("<preset Mode='Harmonics'><Harmonics Count='2' "
         "Seed='7'><Magnitudes>789C636068B0676060B00700048200FF</Magnitudes>"
         "<Phases>789C636068B0676060B00700048200FF</Phases></Harmonics></preset>");
    EXPECT_EQ(settings.seed, 7u);

    // A copy, as settings refers to the generator that the next load works on.
    const EkHarmonicValues before = settings.magnitudes;
    // The new seed is readable and only the magnitudes are broken, so an 8 afterwards would mean
    // that values were applied before all of them had been read.
    EXPECT_THROW(load("<preset Mode='Harmonics'><Harmonics Count='200' Seed='8'>"
                      "<Magnitudes>789C</Magnitudes></Harmonics></preset>"),
                 EkException);
    EXPECT_EQ(settings.seed, 7u) << "refused as a whole";
    EXPECT_EQ(settings.magnitudes, before);
}
