/*
 * Measures the effect from outside: sound goes in through a host, and what comes out is checked
 * for level, delay and clicks. TransparentHost turns Dry/wet to 0 and lets silence run after a
 * change, so an impulse or a tone shows only what the band split and the look-ahead do to it. The
 * later tests change settings between blocks or from another thread, and look for steps or bends
 * in a sine. Look-ahead is set through the Attack record in seconds, so latencies follow from it
 * and the sample rate.
 */
#include "LimiterHost.h"
#include "dsp/FloatKernels.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cmath>
#include <complex>
#include <numbers>
#include <thread>

namespace {

// FirstLimit and DryWet are places in the plugin's own parameter list, while Attack is an index
// into the records of one band's engine. They must not be swapped.
enum { FirstLimit = 9, DryWet = 15, Attack = EkDynamicsAudioEffectPlugin::Attack };

// Sound that nothing limits or saturates passes unchanged but for its phase.
struct TransparentHost : LimiterHost {
    explicit TransparentHost(double rate = 48000) : LimiterHost(rate), rate(rate) {
        plugin.SetParameter(DryWet, 0);
    }

    // Ends with a stretch of silence, so a measurement can follow at once. Settings changed
    // directly on the plugin need their own call of Rest.
    void Configure(int bandCount, const CrossoverSettings& crossover) {
        plugin.SetBandCount(bandCount);
        plugin.SetCrossover(crossover);
        Rest();
    }

    // Until whatever was changed has come into effect, and older sound is gone.
    void Rest() {
        // 8192 frames are about 171 ms at 48 kHz and half that at 96 kHz.
        Sound silence(2, std::vector<float>(8192));
        Run(silence);
    }

    // In dB, between 20 Hz and 20 kHz.
    double GetRipple() {
        // The impulse answer has to fit into these 32768 frames, since what comes later is missing
        // from the sum.
        constexpr int length = 1 << 15;
        constexpr float level = 0.001f;
        Sound sound(2, std::vector<float>(length));
        sound[0][0] = sound[1][0] = level;
        Run(sound);
        double ripple = 0;
        // The steps grow by a tenth, which gives 73 frequencies, the last near 19.1 kHz.
        for (double frequency = 20; frequency <= 20000; frequency *= 1.1) {
            // This is the Fourier sum at one frequency: the phase turns by the same angle for
            // every sample. An impulse that is merely delayed still sums to its own level, which
            // gives 0 dB, so delay does not count as ripple.
            const auto turn = std::polar(1.0, -2 * std::numbers::pi * frequency / rate);
            std::complex<double> sum = 0, phase = 1;
            for (const float sample : sound[1]) {
                sum += phase * double(sample);
                phase *= turn;
            }
            // The absolute value makes a dip count as much as a peak. A ripple of 0.01 dB is a
            // change in level of about 0.12 percent.
            ripple = std::max(ripple, std::fabs(20 * std::log10(std::abs(sum) / level)));
        }
        return ripple;
    }

    // When an impulse on both sides is heard.
    int GetPeakTime() {
        // The impulse sits in frame 0, so the index of the peak is the delay in samples. A delay
        // of 8192 or more would not be seen.
        Sound sound(2, std::vector<float>(8192));
        sound[0][0] = sound[1][0] = 0.001f;
        Run(sound);
        const auto& left = sound[0];
        // This takes the highest sample, not the largest by amount, so the impulse has to keep its
        // sign.
        return int(std::max_element(left.begin(), left.end()) - left.begin());
    }

    // Has to be the rate that the base was given, because GetRipple turns frequencies into angles
    // with it.
    const double rate;
};

} // namespace

TEST(Split, AddsUpFlat) {
    for (const double rate : {48000.0, 96000.0}) {
        TransparentHost host(rate);
        for (int bandCount = 1; bandCount <= 6; ++bandCount) {
            // Walks through the crossover types by number, so a type placed after Slope120 would
            // not be covered here.
            for (int type = 0; type <= int(EkCrossoverType::Slope120); ++type) {
                host.Configure(bandCount, {EkCrossoverType(type), false, false});
                EXPECT_LT(host.GetRipple(), 0.01) << rate << " " << bandCount << " " << type;
            }
            // Linear phase is tried with one slope only, but with both values of the last flag.
            for (const bool fixedQ : {false, true}) {
                host.Configure(bandCount, {EkCrossoverType::Slope24, true, fixedQ});
                EXPECT_LT(host.GetRipple(), 0.01) << rate << " " << bandCount << " linear " << fixedQ;
            }
        }
    }
}

TEST(Split, BandsStayTogetherWhateverTheirLookAhead) {
    TransparentHost host;
    host.Configure(6, {});
    const int early = host.GetPeakTime();
    auto& band = host.plugin.bands[1];
    // Only one band looks ahead, by 0.005 s or 240 samples at 48 kHz. The other five have to be
    // delayed as much, or the sum would no longer be flat.
    band.engine->records[Attack].SetValue(0.005);
    // The record was written directly, so the latency is fitted by hand before it is asked for.
    host.plugin.FitLatency();
    EXPECT_EQ(host.plugin.GetTotalLatency(), 240);
    host.Rest();
    // A bypassed band must keep its delay, or it would arrive 240 samples before the others.
    for (const bool bypassed : {false, true}) {
        band.bypassed = bypassed;
        EXPECT_LT(host.GetRipple(), 0.01) << bypassed;
        EXPECT_EQ(host.GetPeakTime(), early + 240);
    }
}

TEST(Split, AnExpandedBandIsTheWholeSound) {
    for (const bool linearPhase : {false, true}) {
        TransparentHost host;
        host.Configure(4, {EkCrossoverType::Slope24, linearPhase});
        // The second call with the same band takes the expansion back, and the sum has to be flat
        // in both states.
        host.plugin.ExpandBand(2);
        host.plugin.bands[0].muted = false;
        host.Rest();
        EXPECT_LT(host.GetRipple(), 0.01);
        host.plugin.ExpandBand(2);
        host.Rest();
        EXPECT_LT(host.GetRipple(), 0.01);
    }
}

TEST(Split, LatencyIsTheWayOfAnImpulse) {
    // Latencies are in samples at the host's rate, whatever the factor. The attack of 0.0033 s is
    // 158.4 samples at 48 kHz, so the last two cases test a latency that does not come out whole
    // by itself. A single band needs no split and has no latency even with linear phase.
    const struct {
        int factor;
        double attack; // seconds
        bool linearPhase;
        int bandCount, latency;
    } cases[] = {
        {1, 0, false, 3, 0},        {2, 0, false, 3, 768}, {4, 0, false, 1, 384}, {8, 0, false, 3, 768},
        {16, 0, false, 3, 384},     {1, 0, true, 6, 3072}, {2, 0, true, 6, 2304}, {4, 0, true, 2, 1152},
        {8, 0, true, 6, 1152},      {16, 0, true, 6, 576}, {1, 0, true, 1, 0},    {5, 0.0033, false, 2, 1388},
        {5, 0.0033, true, 6, 2002},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(testing::Message() << row.factor << " " << row.attack << " " << row.linearPhase);
        TransparentHost host;
        host.Configure(row.bandCount, {EkCrossoverType::Slope24, row.linearPhase});
        host.plugin.bands[0].engine->records[Attack].SetValue(row.attack);
        // Comes after the attack is set. The host must have been told the latency when this
        // returns, as no block is played before the check.
        host.plugin.SetUpsampling(row.factor);
        EXPECT_EQ(host.toldLatency, row.latency);
        // Bypass must not shorten the way, or the sound would jump against other tracks.
        for (const bool bypassed : {false, true}) {
            host.plugin.SetBypass(bypassed);
            EXPECT_EQ(host.GetPeakTime(), row.latency) << bypassed;
        }
    }
}

// Hosts play on for so long after the last sound.
TEST(Split, TellsItsTail) {
    const struct {
        int factor, bandCount;
        bool linearPhase;
        int tail;
    } cases[] = {{1, 1, false, 0}, {1, 3, false, 4096}, {1, 3, true, 4098}, {4, 3, false, 17408}};
    for (const auto& row : cases) {
        TransparentHost host;
        host.Configure(row.bandCount, {EkCrossoverType::Slope24, row.linearPhase});
        // The silence in Configure ran with the former factor, so the tail has to follow the new
        // one without a block being played.
        host.plugin.SetUpsampling(row.factor);
        EXPECT_EQ(host.plugin.GetTailSamples(), row.tail);
    }
}

// The channel that is left out comes back in step with the one that is split.
TEST(Split, BothSidesStayAlikeWhenOneIsLimited) {
    TransparentHost host;
    host.plugin.SetChannelMode(EkChannelMode::Left);
    for (const int bandCount : {2, 3, 4})
        for (int type = 0; type <= int(EkCrossoverType::Slope120); ++type)
            for (const bool linearPhase : {false, true}) {
                host.Configure(bandCount, {EkCrossoverType(type), linearPhase});
                LimiterHost::Sound sound = MakeNoise(20000, 0.1f);
                // Both sides get the same noise, so a difference in the output comes from how the
                // two channels are treated.
                sound[1] = sound[0];
                host.Run(sound);
                // Compared from the first sample on, which works because Configure has let older
                // sound run out.
                for (size_t i = 0; i < sound[0].size(); ++i)
                    ASSERT_NEAR(sound[0][i], sound[1][i], 0.0001) << bandCount << " " << type << " " << i;
            }
}

TEST(Split, ANewLatencyReachesTheHostWithoutAGap) {
    TransparentHost host;
    LimiterHost::Sound tone(2, std::vector<float>(480));
    // One block is 10 ms, exactly one period of the 100 Hz tone.
    host.block = 480;
    double place = 0, largestStep = 0;
    float last = 0;
    // Plays at least 100 blocks, so the sound after the change is heard too, and gives up after
    // 300 if no latency was told.
    for (int block = 0; block < 300 && (host.toldLatency == 0 || block < 100); ++block) {
        // A look-ahead of 0.01 s makes the 480 samples expected below. The record is written
        // without a call of FitLatency, so the plugin has to notice the change itself while it
        // plays and ticks.
        if (block == 20) host.plugin.bands[2].engine->records[Attack].SetValue(0.01);
        for (size_t i = 0; i < 480; ++i)
            tone[0][i] = tone[1][i] = 0.1f * float(std::sin(place += 2 * std::numbers::pi * 100 / 48000));
        host.Run(tone);
        for (const float sample : tone[0]) {
            // The first three blocks are left out, but their last sample is kept, so the step into
            // the fourth block counts.
            if (block > 2) largestStep = std::max(largestStep, std::fabs(double(sample) - last));
            last = sample;
        }
        host.plugin.Tick();
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    EXPECT_EQ(host.toldLatency, 480);
    // The tone itself rises by 0.0013 from sample to sample.
    EXPECT_LT(largestStep, 0.004);
}

// The host asks for the latency of a bounce before it begins.
TEST(Split, ABounceKeepsItsLatency) {
    TransparentHost host;
    // The block setup comes before InitProcessing, and the attack is changed only after both, when
    // processing has been prepared with a latency of 0.
    host.plugin.SetBlockSetup(host.block, true);
    host.plugin.InitProcessing();
    host.plugin.bands[2].engine->records[Attack].SetValue(0.01);
    const auto tick = [&] {
        host.plugin.Tick();
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    };
    for (int block = 0; block < 50; ++block) {
        LimiterHost::Sound noise = MakeNoise(host.block, 0.1f);
        host.Run(noise);
        tick();
    }
    EXPECT_EQ(host.plugin.GetTotalLatency(), 0);
    // This is the plugin's own Rest, not the one of the host that plays silence. The new latency
    // may be told only from here on, and up to 1000 ticks of 5 ms are allowed for it.
    host.plugin.Rest();
    for (int i = 0; i < 1000 && host.toldLatency == 0; ++i) tick();
    EXPECT_EQ(host.toldLatency, 480);
}

TEST(Split, EditsDoNotClick) {
    using Edit = void (*)(EkHarvonelAudioEffectPlugin&);
    // The edits run in this order on one plugin and build on each other: "back" undoes "expanded",
    // and "heard again" undoes "bypassed". Moving a row changes what the others test.
    const std::pair<const char*, Edit> edits[] = {
        {"limit", [](auto& plugin) { plugin.SetParameter(FirstLimit, 1); }}, // from 200 Hz to 20 kHz
        {"slope",
         [](auto& plugin) {
             plugin.SetCrossover({EkCrossoverType::Slope72, plugin.GetCrossover().linearPhase});
         }},
        {"more bands", [](auto& plugin) { plugin.SetBandCount(6); }},
        {"fewer bands", [](auto& plugin) { plugin.SetBandCount(4); }},
        {"expanded", [](auto& plugin) { plugin.ExpandBand(1); }},
        {"back", [](auto& plugin) { plugin.ExpandBand(1); }},
        {"without master", [](auto& plugin) { plugin.masterEnabled = false; }},
        {"with master", [](auto& plugin) { plugin.masterEnabled = true; }},
        {"bypassed", [](auto& plugin) { plugin.SetBypass(true); }},
        {"heard again", [](auto& plugin) { plugin.SetBypass(false); }},
    };
    using enum EkChannelMode;
    for (const auto& [linearPhase, mode] : {std::pair(false, LeftRight), {true, LeftRight}, {false, Left}}) {
        LimiterHost host;
        host.plugin.SetChannelMode(mode);
        host.plugin.SetCrossover({EkCrossoverType::Slope24, linearPhase});
        for (auto& band : host.plugin.bands) band.engine->records[Attack].SetValue(0.005);
        host.plugin.FitLatency();
        double place = 0;
        std::vector<float> sound; // of the right channel
        const auto play = [&] {
            // 9640 samples are 60 periods of 160 and 40 samples more, so the edits fall by turns
            // on zero crossings and on peaks of the sine.
            LimiterHost::Sound tone(2, std::vector<float>(9640)); // ends a quarter of a wave further on
            for (size_t i = 0; i < tone[0].size(); ++i)
                tone[0][i] = tone[1][i] = 0.1f * float(std::sin(place += 2 * std::numbers::pi / 160));
            host.Run(tone);
            sound.insert(sound.end(), tone[1].begin(), tone[1].end());
        };
        // Played without a check, since the sound starts here.
        play();
        for (const auto& [name, edit] : edits) {
            // The last two samples stay, so that a bend right at the edit is measured as well.
            sound.erase(sound.begin(), sound.end() - 2);
            edit(host.plugin);
            play();
            // The tone itself bends by 0.00017 from sample to sample.
            EXPECT_LT(GetSharpestBend(sound), 0.002) << name << ", linear phase " << linearPhase << int(mode);
        }
    }
}

// Nothing that they played before is left in their delays.
TEST(Split, BandsComeBackEmpty) {
    LimiterHost host;
    auto& plugin = host.plugin;
    const auto play = [&](int bandCount, float level) {
        plugin.EditBands([&](LimiterBands& bands) {
            bands.Reset(bandCount);
            // A look-ahead of 0.1 s leaves plenty of noise in the delays of the bands.
            for (BandSettings& band : bands.bands) band.parameters[Attack] = 0.1;
        });
        LimiterHost::Sound sound = MakeNoise(24000, level);
        host.Run(sound);
        return std::fabs(*std::max_element(sound[0].begin(), sound[0].end()));
    };
    // Shows that the noise does come through, as the silence below would prove nothing otherwise.
    // Three bands then play silence, and the bands that were away must return without the old
    // noise.
    EXPECT_GT(play(6, 0.5f), 0.5);
    play(3, 0);
    EXPECT_LT(play(6, 0), 1e-9);
}

// Some changes start the sound anew. It fades out before, and in again after.
TEST(Split, InterruptionsDoNotClick) {
    using Edit = void (*)(EkHarvonelAudioEffectPlugin&);
    const std::pair<const char*, Edit> edits[] = {
        {"linear phase",
         [](auto& plugin) {
             plugin.SetCrossover({EkCrossoverType::Slope24, true});
         }},
        {"slot with recursive filters",
         [](auto& plugin) {
             plugin.requestedSlot = 1;
             plugin.TakeRequestedSlot();
         }},
        {"gain compensation", [](auto& plugin) { plugin.SetGainCompensation(true); }},
        {"oversampling", [](auto& plugin) { plugin.SetUpsampling(4); }},
        {"one channel", [](auto& plugin) { plugin.SetChannelMode(EkChannelMode::Mid); }},
        {"state",
         [](auto& plugin) {
             EkXMLItem state;
             plugin.Store(EkStoreContext::Saving(state));
             plugin.Store(EkStoreContext::Loading(state));
         }},
    };
    using Clock = std::chrono::steady_clock;
    using namespace std::chrono_literals;
    // One host serves all edits, so each starts from the state that the edits before it have left.
    LimiterHost host(48000, 480);
    double place = 0;
    for (const auto& [name, edit] : edits) {
        std::vector<float> sound;
        std::atomic<int> blocks{0};
        std::atomic<bool> edited{false};
        Clock::duration longestPause{};
        std::thread player([&] {
            LimiterHost::Sound tone(2, std::vector<float>(480));
            Clock::time_point last = Clock::now();
            // As long as nothing is edited, left does not go down. Afterwards each block takes one
            // off, so 50 more blocks follow the edit.
            for (int left = 50; left > 0; left -= edited, ++blocks) {
                for (size_t i = 0; i < tone[0].size(); ++i)
                    tone[0][i] = tone[1][i] = 0.1f * float(std::sin(place += 2 * std::numbers::pi / 160));
                host.Run(tone);
                sound.insert(sound.end(), tone[1].begin(), tone[1].end());
                std::this_thread::sleep_for(1ms);
                longestPause = std::max(longestPause, Clock::now() - last);
                last = Clock::now();
            }
        });
        while (blocks < 50) std::this_thread::sleep_for(1ms);
        // Runs on this thread while the other one plays, which is what the fades have to cope
        // with.
        edit(host.plugin);
        edited = true;
        // The sound and the longest pause are plain variables of the player, so they may be read
        // only after it has ended.
        player.join();
        // Without a block for 100 ms nothing seems to play. A busy machine comes that far.
        EXPECT_TRUE(GetSharpestBend(sound) < 0.002 || longestPause > 50ms) << name;
        // The last block holds three periods of the tone, so its peak shows that the sound has
        // come back, to at least half the 0.1 that went in.
        EXPECT_GT(PeakAbs(sound.data() + sound.size() - 480, 480), 0.05f) << name;
    }
}
