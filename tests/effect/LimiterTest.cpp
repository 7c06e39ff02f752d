/*
 * Tests the whole limiter by its sound: bands, crossover, oversampling, master and meters. Most
 * tests make a tone or noise, run it through a LimiterHost, which replaces it with the output, and
 * measure the result. Others run two hosts that differ in one respect, such as block length or
 * sleep, and compare their outputs sample by sample. Settings made before the first block act from
 * the start, while later ones need time to settle, so many checks look at the end of a sound.
 */
#include "LimiterHost.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

namespace {

using Sound = LimiterHost::Sound;
using Engine = EkDynamicsAudioEffectPlugin;
// Places in the plugin's list of parameters, to be kept in step with it. DryWet follows Ceiling
// and is 15.
enum { Temporary = 2, Ceiling = 14, DryWet };

Sound MakeTone(int frames, double frequency, float level) {
    Sound sound(2, std::vector<float>(size_t(frames)));
    for (int i = 0; i < frames; ++i)
        sound[0][size_t(i)] = sound[1][size_t(i)] =
            level * float(std::sin(2 * std::numbers::pi * frequency * i / 48000));
    return sound;
}

// Of the second half, in dB over that of the input.
double GetGain(LimiterHost& host, const Sound& input) {
    // The plugin works in place, so the input is copied to have both for comparison. The first
    // half is left out to let the gain settle. The left channel must not be silent in the second
    // half, or the division is by zero.
    Sound output = input;
    host.Run(output);
    double in = 0, out = 0;
    for (size_t i = input[0].size() / 2; i < input[0].size(); ++i) {
        in += input[0][i] * input[0][i];
        out += output[0][i] * output[0][i];
    }
    return 10 * std::log10(out / in);
}

} // namespace

TEST(Limiter, ANewInstanceColoursAndTheCompensationMakesUpForTheBands) {
    LimiterHost host;
    // At -60 dB the tone stays far below the thresholds, so the gain measured is that of the
    // colouring and not of any limiting.
    const Sound tone = MakeTone(48000, 1000, 0.001f);
    const double gain = GetGain(host, tone);
    EXPECT_NEAR(gain, 0.94, 0.005);
    host.plugin.mode = EkLimiterMode::AutomaticOutput;
    host.plugin.OnGlobalChange();
    EXPECT_NEAR(GetGain(host, tone) - gain, -6.08, 0.005);
}

TEST(Limiter, ThereIsNoCeilingWithoutTheMaster) {
    for (const int factor : {1, 2}) {
        LimiterHost host;
        host.plugin.SetUpsampling(factor);
        host.plugin.SetParameter(Ceiling, 0); // -24 dB
        host.plugin.masterEnabled = false;
        // The tone peaks at -6 dB, so a ceiling of -24 dB would show as a large loss. Both factors
        // are tried because oversampled sound is cut at the ceiling in its own way.
        EXPECT_NEAR(GetGain(host, MakeTone(48000, 1000, 0.5f)), 0, 0.01) << factor;
    }
}

// Worked out by hand: the first of three bands has its threshold at -2.5 dB.
TEST(Limiter, LimitsWhatIsSteady) {
    LimiterHost host;
    // Without the wet part of the master, the bands alone shape the result. -2.5 dB is 10^(-2.5 /
    // 20) = 0.7499, where 0.9 ends up. 0.7 is still below that but already comes out a little
    // lower, and 0.1 is left as it is.
    host.plugin.SetParameter(DryWet, 0);
    for (const auto& [input, output] : {std::pair(0.9f, 0.7499f), {0.7f, 0.6912f}, {0.1f, 0.1f}}) {
        Sound sound(2, std::vector<float>(48000, input));
        host.Run(sound);
        EXPECT_NEAR(sound[0].back(), output, 0.0001);
        EXPECT_EQ(sound[1].back(), sound[0].back());
    }
}

TEST(Limiter, MetersShowWhatItDoes) {
    struct Meter final : MeterSink {
        double gain = -1, level = -1; // of the last block, on the left
        void Gain(int channel, double lowest, int) override {
            if (channel == 0) gain = lowest;
        }
        void Samples(const float* const* channels, int, int frames) override {
            level = channels[0][frames - 1];
        }
    };
    LimiterHost host;
    auto& plugin = host.plugin;
    using Plugin = EkHarvonelAudioEffectPlugin;
    Meter meters[Plugin::FirstBandMeter + 3];
    for (int i = 0; i < int(std::size(meters)); ++i) plugin.SetMeter(i, &meters[i]);
    const auto play = [&] {
        Sound sound(2, std::vector<float>(48000, 2.0f)); // all of it in the first band
        host.Run(sound);
        return sound[0].back();
    };
    const float output = play();
    // The band brings 2 down to 0.7499, a gain of about 0.375. That is below the limit of the
    // master, whose own meter therefore stays at 1.
    const double limited = 0.7499 / 2;
    EXPECT_EQ(meters[Plugin::InputMeter].level, 2);
    EXPECT_EQ(meters[Plugin::OutputMeter].level, output);
    EXPECT_NEAR(meters[Plugin::GainMeter].gain, limited, 0.0001);
    EXPECT_EQ(meters[Plugin::SaturationMeter].gain, 1);
    EXPECT_NEAR(meters[Plugin::FirstBandMeter].gain, limited, 0.0001);
    EXPECT_NEAR(meters[Plugin::FirstBandMeter].level, 2, 0.0001);
    EXPECT_EQ(meters[Plugin::FirstBandMeter + 1].gain, 1);

    plugin.bands[0].bypassed = true;
    play();
    // With the band bypassed the full 2 reaches the master, which halves it to 1. The reduction
    // moves from one meter to the other.
    EXPECT_EQ(meters[Plugin::GainMeter].gain, 1);
    EXPECT_NEAR(meters[Plugin::SaturationMeter].gain, 0.5, 0.0001);

    // After a while of silence it rests, and they get nothing.
    for (int i = 0; i < 2; ++i) {
        // The first round gives the plugin time to fall asleep. In the second the mark of -1 must
        // survive, as no block may reach the meter any more.
        meters[Plugin::InputMeter].level = -1;
        Sound silence(2, std::vector<float>(4 * 48000));
        host.Run(silence);
    }
    EXPECT_EQ(meters[Plugin::InputMeter].level, -1);
    play();
    EXPECT_EQ(meters[Plugin::InputMeter].level, 2);
    // The meters are destroyed before the host, which was declared first, so the plugin has to let
    // go of them here.
    for (int i = 0; i < int(std::size(meters)); ++i) plugin.SetMeter(i, nullptr);
}

TEST(Limiter, NobodyHearsTheTemporaryGain) {
    for (const bool linearPhase : {false, true}) {
        Sound outputs[2];
        for (const bool moves : {false, true}) {
            LimiterHost host(48000, 64);
            host.plugin.SetParameter(DryWet, 0);
            host.plugin.bands[0].engine->records[Engine::Attack].SetValue(0.01);
            host.plugin.SetCrossover({EkCrossoverType::Slope24, linearPhase});
            for (int part = 0; part < 20; ++part) {
                // Steps through 0, 0.25, 0.5 and 0.75 again and again. The tone is quiet, so that
                // limiting doesn't add a difference of its own.
                if (moves) host.plugin.SetParameter(Temporary, part % 4 * 0.25);
                // 4800 frames hold ten whole cycles of 100 Hz, so the parts join without a jump
                // although each starts at phase 0.
                Sound tone = MakeTone(4800, 100, 0.01f);
                host.Run(tone);
                // Here the first index is the part and not the channel.
                outputs[moves].push_back(tone[0]);
            }
        }
        for (size_t part = 0; part < 20; ++part)
            for (size_t i = 0; i < 4800; ++i)
                ASSERT_NEAR(outputs[0][part][i], outputs[1][part][i], 1e-5) << part << " " << i;
    }
}

// Oversampled sound is cut at the ceiling, but not what was still made below a higher one.
TEST(Limiter, ACeilingFallsWithoutAClick) {
    LimiterHost host;
    host.plugin.SetUpsampling(4);
    const auto play = [&] {
        Sound tone = MakeTone(48000, 200, 0.5f); // bends by 0.0003 from sample to sample
        host.Run(tone);
        return tone[0];
    };
    play();
    // Half of the range is -12 dB, or 0.25, well under the peaks of 0.5. The last tenth of a
    // second must have come down, and the way there must stay smooth.
    host.plugin.SetParameter(Ceiling, 0.5);
    const std::vector<float> falling = play();
    EXPECT_LT(*std::max_element(falling.end() - 4800, falling.end()), 0.4f);
    EXPECT_LT(GetSharpestBend(falling), 0.002);

    // Without the master the peaks return to 0.5. Switching it on again lowers the ceiling on
    // sound that is already on its way, which must not click either.
    host.plugin.masterEnabled = false;
    play();
    host.plugin.masterEnabled = true;
    EXPECT_LT(GetSharpestBend(play()), 0.002);
}

// Silent tracks cost next to nothing. Sound that nobody can hear keeps the other instance awake.
TEST(Limiter, WakesUpAsIfItHadNeverSlept) {
    Sound outputs[2];
    for (const bool sleeps : {false, true}) {
        LimiterHost host;
        Sound tone = MakeTone(48000, 200, 2), pause(2, std::vector<float>(4 * 48000, sleeps ? 0 : 1e-9f));
        host.Run(tone);
        host.Run(pause);
        // The output has replaced the pause. A sleeping plugin leaves exact zeros in the last
        // block, while the other one still passes on its faint sound.
        EXPECT_EQ(std::count(pause[0].end() - host.block, pause[0].end(), 0) == host.block, sleeps);
        // Changed during sleep, these must be in force when the sound returns, with no glide left
        // over.
        for (const int parameter : {0, 3, 9, 19}) host.plugin.SetParameter(parameter, 0.7);
        // Run has overwritten the pause, so it is filled anew. Both channels get the same length,
        // since Run takes the length from the first.
        pause[0].assign(48000, sleeps ? 0 : 1e-9f);
        pause[1] = pause[0];
        host.Run(pause);
        outputs[sleeps] = MakeTone(4800, 200, 0.5f);
        host.Run(outputs[sleeps]);
    }
    for (size_t i = 0; i < 4800; ++i) ASSERT_NEAR(outputs[0][0][i], outputs[1][0][i], 1e-6) << i;
}

// From the first sample on.
TEST(Limiter, BlocksOfAnyLengthSoundAlike) {
    std::vector<float> outputs[2];
    for (const bool isLong : {false, true}) {
        LimiterHost host(48000, isLong ? 1500 : 64);
        auto& plugin = host.plugin;
        plugin.SetBandCount(6);
        plugin.bands[1].muted = plugin.bands[2].bypassed = true;
        for (auto& band : plugin.bands) {
            band.engine->records[Engine::Saturation].SetValue(0.5);
            band.engine->records[Engine::Attack].SetValue(0.001);
        }
        plugin.SetParameter(Ceiling, 0.5);
        // Starts afresh with the settings in place. A change that glides over one block would take
        // 64 frames in one host and 1500 in the other.
        plugin.InitProcessing();
        Sound noise = MakeNoise(9600, 1);
        host.Run(noise);
        outputs[isLong] = noise[0];
    }
    for (size_t i = 0; i < 9600; ++i) ASSERT_NEAR(outputs[0][i], outputs[1][i], 1e-5) << i;
}

// Every parameter that makes the sound, moved as hosts do it.
TEST(Limiter, AutomationEndsWhereSettingsBegin) {
    const Sound noise = MakeNoise(24000, 2);
    for (int index = 0; index <= 79; ++index) {
        std::vector<float> outputs[2];
        for (const bool moves : {false, true}) {
            LimiterHost host;
            host.plugin.mode = EkLimiterMode::AutomaticOutput;
            host.plugin.OnGlobalChange(); // with the first block
            const auto play = [&] {
                Sound sound = noise;
                host.Run(sound);
                return sound[0];
            };
            // One host has already played when the parameter moves, the other gets it before its
            // first block. Both then play the noise once to settle and once more to be compared.
            if (moves) play();
            host.plugin.SetParameterIfChanged(index, 0.4);
            host.plugin.Tick();
            play();
            outputs[moves] = play();
        }
        for (size_t i = 20000; i < 24000; ++i)
            ASSERT_NEAR(outputs[0][i], outputs[1][i], 0.001) << index << " " << i;
    }
}

TEST(Limiter, EverySettingGivesFiniteSoundBelowTheCeiling) {
    for (const double rate : {8000.0, 22050.0, 48000.0, 192000.0})
        for (int round = 0; round < 20; ++round) {
            LimiterHost host(rate);
            auto& plugin = host.plugin;
            // Linear phase comes in every fourth round, and the last flag is set in half of those.
            // The type and the number of bands both follow the round modulo 6, so a type meets the
            // same number each time.
            plugin.SetCrossover({EkCrossoverType(round % 6), round % 4 == 3, round % 8 == 7});
            plugin.SetBandCount(round % 6 + 1);
            plugin.SetUpsampling(round % 5 == 4 ? 4 : 1);
            // Seeded with the round, so a failure can be repeated.
            std::mt19937 random{unsigned(round)};
            for (int part = 0; part < 10; ++part) {
                for (int i = 0; i < 79; ++i) plugin.SetParameter(i, double(random() % 1001) / 1000);
                Sound sound = MakeNoise(4096, part % 2 ? 4.0f : 0.5f);
                // One bad sample in each channel of each part must not stay in the filters or
                // gains and spoil what follows.
                sound[0][7] = std::numeric_limits<float>::infinity();
                sound[1][9] = std::numeric_limits<float>::quiet_NaN();
                host.Run(sound);
                // A position of 0.5 means -12 dB, a limit of 0.251. The first 2048 frames are not
                // checked, as the settings have just jumped. A NaN fails the comparison too, so
                // this also proves that the sound is finite.
                const double ceiling = std::pow(10, (plugin.GetParameter(14) * 24 - 24) / 20);
                for (const auto& channel : sound)
                    for (size_t i = 2048; i < channel.size(); ++i)
                        ASSERT_LE(std::fabs(channel[i]), ceiling * 1.00001)
                            << rate << " " << round << " " << i;
            }
        }
}
