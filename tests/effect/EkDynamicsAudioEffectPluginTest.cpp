/*
 * Plays levels, impulses, steps and tones through the dynamics engine and compares the result with
 * numbers worked out beforehand. Band wraps an engine with one channel: a test changes its records
 * or calls its setters, and Play lets the engine take the changes over before each block that it
 * processes. The engine keeps its state between calls of Play, so one sound follows the other
 * without a gap. The last tests check that changes need no memory and may come from another
 * thread.
 */
#include "effect/EkDynamicsAudioEffectPlugin.h"

#include "dsp/FlushDenormals.h"
#include "io/EkXMLItem.h"
#include "support/Allocations.h"

#include <gtest/gtest.h>

#include <atomic>
#include <cmath>
#include <numbers>
#include <random>
#include <thread>

namespace {

using Engine = EkDynamicsAudioEffectPlugin;
using Sound = std::vector<float>;

// A band with one channel, as another module would use it.
struct Band : FlushDenormals {
    Engine engine;

    void Start(double rate = 48000) { engine.ApplyProcessingFormat(1, rate); }

    // Cuts the sound into blocks, the last of which may be shorter: 250 frames become 100, 100 and
    // 50. An empty sound gives an empty one without a call of the engine.
    Sound Play(const Sound& input, int block = 100) {
        Sound output(input.size());
        for (size_t start = 0; start < input.size(); start += size_t(block)) {
            const float* const from = &input[start];
            float* const to = &output[start];
            engine.ApplyPendingChanges();
            engine.Process(&from, &to, std::min(block, int(input.size() - start)));
        }
        return output;
    }
    // A tenth of a second at 48000 Hz is time enough for the gain to come to rest, so the last
    // sample shows the final level.
    float Settle(float level) { return Play(Sound(4800, level)).back(); }

    // For changes while the band plays: writing the record is not enough, MarkChanged also
    // announces it for the next block.
    void Set(Engine::Parameter which, double value) {
        engine.records[which].SetValue(value);
        engine.MarkChanged();
    }
};

Sound MakeTone(int frames, double frequency) {
    Sound tone(size_t(frames), 0.0f);
    // The phase always counts at 48000 Hz, whatever rate the band was started with.
    for (int i = 0; i < frames; ++i)
        tone[size_t(i)] = 0.5f * float(std::cos(2 * std::numbers::pi * frequency * i / 48000));
    return tone;
}

// The longest way between two samples that follow each other.
double GetSteepest(const Sound& sound) {
    double steepest = 0;
    for (size_t i = 1; i < sound.size(); ++i)
        steepest = std::max(steepest, std::abs(double(sound[i]) - sound[i - 1]));
    return steepest;
}

} // namespace

TEST(DynamicsEngine, HoldsTheThresholdAndLetsGo) {
    Band band;
    band.Start();
    EXPECT_NEAR(band.Settle(1.5f), 1, 1e-6);
    const Sound quiet = band.Play(Sound(100, 0.1f));
    // The gain is still coming back from the loud sound. One sample later it has to be exactly 1,
    // not just close to it.
    EXPECT_LT(quiet[6], 0.1f);
    for (size_t i = 7; i < 100; ++i) ASSERT_EQ(quiet[i], 0.1f) << i;
}

TEST(DynamicsEngine, Levels) {
    // An offset of -2.5 dB is a level of 0.7499, where 0.9 ends up. An input of 0.7 lies just
    // below and is still turned down a little, by a different amount in each mode. A threshold of
    // 10 dB is a level of 3.16228, so 0.1 passes unchanged and 20 is held there.
    const struct {
        int mode;
        double offset, threshold; // dB
        float input;
        double output;
    } cases[] = {
        {1, -2.5, 0, 0.9f, 0.7499},
        {0, -2.5, 0, 0.7f, 0.6887},
        {1, -2.5, 0, 0.7f, 0.6912},
        {2, -2.5, 0, 0.7f, 0.6932},
        // Above full scale.
        {0, 0, 10, 0.1f, 0.1},
        {1, 0, 10, 0.1f, 0.1},
        {2, 0, 10, 0.1f, 0.1},
        {0, 0, 10, 20, 3.16228},
        {1, 0, 10, 20, 3.16228},
        {2, 0, 10, 20, 3.16228},
    };
    for (const auto& row : cases) {
        Band band;
        band.engine.records[Engine::Mode].SetValue(row.mode);
        band.engine.records[Engine::Threshold].SetValue(row.threshold);
        band.engine.SetThresholdOffset(row.offset, 1);
        band.Start();
        EXPECT_NEAR(band.Settle(row.input), row.output, 0.00005) << "mode " << row.mode << ", " << row.input;
    }
}

TEST(DynamicsEngine, AnImpulseComesOutWhenTold) {
    // The latency is attack times look-ahead times rate, rounded: 0.0033 * 1 * 220500 = 727.65
    // gives 728. A delay that was set takes the place of the latency, even when it is shorter:
    // with 100 instead of 480 the impulse from frame 10 comes out at 110.
    const struct {
        double attack, lookAhead, rate;
        int latency, delay; // -1: nobody delays the band further
    } cases[] = {{0, 4, 48000, 0, -1},     {0.01, 2, 44100, 882, -1},  {0.0033, 1, 44100 * 5, 728, -1},
                 {0.1, 4, 8000, 3200, -1}, {0.01, 1, 48000, 480, 700}, {0.01, 1, 48000, 480, 100}};
    for (const auto& row : cases) {
        Band band;
        band.engine.records[Engine::Attack].SetValue(row.attack);
        band.engine.records[Engine::LookAhead].SetValue(row.lookAhead);
        band.Start(row.rate);
        EXPECT_EQ(band.engine.GetLatency(), row.latency);
        band.engine.SetDelay(row.delay);
        Sound impulse(4000);
        impulse[10] = 0.25f;
        const Sound output = band.Play(impulse);
        const int place = 10 + (row.delay < 0 ? row.latency : row.delay);
        EXPECT_EQ(output[size_t(place)], 0.25f) << place;
    }
}

// A limiter with a slow attack only works when its detector hears the sound early, and just so early.
TEST(DynamicsEngine, LooksAheadByItsOwnTimeWhateverTheDelay) {
    Sound step(4000);
    std::fill(step.begin() + 1000, step.end(), 2.0f);
    Sound outputs[2];
    for (const int i : {0, 1}) {
        Band band;
        band.engine.records[Engine::Attack].SetValue(0.005);
        band.engine.records[Engine::LookAhead].SetValue(4);
        band.Start();
        // The band's own latency is 0.005 * 4 * 48000 = 960 frames. With 1960 the same sound has
        // to come out exactly 1000 frames later, which fails if the detector's lead changes along
        // with the delay.
        band.engine.SetDelay(i == 0 ? -1 : 1960);
        outputs[i] = band.Play(step);
    }
    EXPECT_LT(*std::max_element(outputs[0].begin(), outputs[0].end()), 1.05f);
    for (size_t i = 0; i < 2000; ++i) ASSERT_EQ(outputs[0][i], outputs[1][i + 1000]) << i;
}

TEST(DynamicsEngine, BypassedBandsKeepThePace) {
    Band band;
    band.Start();
    band.engine.SetDelay(100);
    const Sound tone = MakeTone(500, 1000);
    // About 0.25, so the tone with its peak of 0.5 would be limited if the delayed output were
    // processed at all.
    band.engine.records[Engine::Threshold].SetValue(-12);
    band.engine.SetOutput(Engine::Output::Delayed);
    Sound output = band.Play(tone);
    for (size_t i = 100; i < 500; ++i) ASSERT_EQ(output[i], tone[i - 100]);
    band.engine.SetOutput(Engine::Output::Silent);
    // Lets the change to silence run out, so that the next tone has to give exact zeros.
    band.Play(tone);
    EXPECT_EQ(band.Play(tone), Sound(500));
}

// Then a tone would be steeper than it is before and after.
TEST(DynamicsEngine, ChangesDoNotClick) {
    using Change = void (*)(Band&, bool on);
    // Each entry switches one setting between two values. A jump in the gain or in the delay would
    // show as a large step between neighbouring samples.
    const std::pair<const char*, Change> changes[] = {
        {"threshold", [](Band& band, bool on) { band.Set(Engine::Threshold, on ? -12 : 12); }},
        {"offset", [](Band& band, bool on) { band.engine.SetThresholdOffset(on ? -12 : 0, 1); }},
        {"output gain", [](Band& band, bool on) { band.Set(Engine::OutputGain, on ? -6 : 0); }},
        {"saturation", [](Band& band, bool on) { band.Set(Engine::Saturation, on); }},
        {"attack", [](Band& band, bool on) { band.Set(Engine::Attack, on ? 0.02 : 0.0123); }},
        {"delay", [](Band& band, bool on) { band.engine.SetDelay(on ? 1234 : 0); }},
        {"bypass",
         [](Band& band, bool on) {
             band.engine.SetOutput(on ? Engine::Output::Delayed : Engine::Output::Processed);
         }},
        {"mute",
         [](Band& band, bool on) {
             band.engine.SetOutput(on ? Engine::Output::Silent : Engine::Output::Processed);
         }},
    };
    const Sound tone = MakeTone(4800, 200); // ends where it begins
    for (const auto& [name, change] : changes) {
        Band band;
        band.engine.records[Engine::Threshold].SetValue(-6);
        band.Start();
        // Begins with the setting switched off and a tone already played, so that the first change
        // is not mixed up with the start of the sound.
        change(band, false);
        band.Play(tone);
        Sound all;
        double steepest = 0; // while nothing changes
        for (const bool on : {true, false, true, false}) {
            change(band, on);
            // The change falls into the first tone, and the second shows how steep the sound is at
            // rest in that state. The two are played in this order.
            const Sound changing = band.Play(tone, 480), steady = band.Play(tone, 480);
            steepest = std::max(steepest, GetSteepest(steady));
            all.insert(all.end(), changing.begin(), changing.end());
            all.insert(all.end(), steady.begin(), steady.end());
        }
        // Joined together, the tones also show a step at the border between two of them.
        EXPECT_LT(GetSteepest(all), 1.2 * steepest) << name;
    }
}

TEST(DynamicsEngine, SettingsInADocument) {
    Engine saved, loaded;
    DynamicsSettings settings;
    settings.attackShape = EkAttackReleaseMode::Custom;
    settings.customShape = true;
    settings.detector.sideChain.quadratureLevel = true;
    settings.detector.attackShape.points[0].y = 2.5;
    saved.SetSettings(settings);
    EkXMLItem document(u"band0"), old(u"band0");
    saved.SaveSettings(document);
    EkXMLItem read;
    // Goes through the text, so that writing and parsing are tested as well.
    ASSERT_TRUE(read.LoadFromText(document.WriteToText()));
    loaded.LoadSettings(read);
    EXPECT_EQ(loaded.GetSettings().attackShape, EkAttackReleaseMode::Custom);
    EXPECT_EQ(loaded.GetSettings().releaseShape, EkAttackReleaseMode::Fast);
    EXPECT_TRUE(loaded.GetSettings().customShape);
    EXPECT_TRUE(loaded.GetSettings().detector.sideChain.quadratureLevel);
    EXPECT_EQ(loaded.GetSettings().detector.attackShape.points[0].y, 2.5);
    // The flag is kept, but a band without a curve would play noise at full level.
    Band band;
    band.engine.LoadSettings(read);
    band.Start();
    EXPECT_EQ(band.Settle(0.001f), 0.001f);

    // This document has nothing but an attack mode. Quick is read as Fast, the release that is not
    // mentioned becomes Slow although it was Fast before, and the points of the curve stay as they
    // were.
    old.SetAttribute(u"AttackMode", u"Quick");
    loaded.LoadSettings(old);
    EXPECT_EQ(loaded.GetSettings().attackShape, EkAttackReleaseMode::Fast);
    EXPECT_EQ(loaded.GetSettings().releaseShape, EkAttackReleaseMode::Slow);
    EXPECT_EQ(loaded.GetSettings().detector.attackShape.points[0].y, 2.5);
}

TEST(DynamicsEngine, AutomationNeedsNoMemory) {
    Band band;
    band.Start();
    std::mt19937 random(1);
    const auto draw = [&] { return double(random()) / random.max(); };
    float sound[64], *const channel = sound;
    // Counted from here, because starting the band may allocate.
    const long before = CountAllocations();
    for (int block = 0; block < 20000; ++block) {
        for (float& sample : sound) sample = float(4 * draw() - 2);
        band.engine.records[size_t(block % Engine::ParameterCount)].SetPosition(draw());
        band.engine.SetThresholdOffset(24 * draw() - 12, 1);
        band.engine.SetOutput(Engine::Output(int(draw() * 3)));
        // From -5000 to 25000 frames, so that the negative values, which set no delay, come up
        // too.
        band.engine.SetDelay(int(draw() * 30000) - 5000);
        band.engine.ApplyPendingChanges();
        band.engine.Process(&channel, &channel, 64);
        // Written so that it also fails for a sample that is not a number, since such a comparison
        // is false.
        for (const float sample : sound) ASSERT_TRUE(std::abs(sample) < 200) << sample;
    }
    EXPECT_EQ(CountAllocations(), before);
}

// Modules of the maker drive the engine by commands, from any thread.
TEST(DynamicsEngine, ParametersChangeWhileSoundRuns) {
    const auto call = [](EkPlugin* engine, int command, EkServiceArguments&& arguments) {
        return RunPluginInterface<Engine>(engine, command, &arguments);
    };
    // Without an engine the command makes one and returns its address as a number. It belongs to
    // the test until DestroyCommand.
    auto* const engine = reinterpret_cast<Engine*>(call(nullptr, EkPlugin::GetInstanceCommand, {}));
    const double rate = 48000;
    call(engine, Engine::SetFormatCommand, EkServiceArguments(1, &rate));
    std::atomic<bool> done{false};
    std::thread host([&] {
        for (int i = 0; i < 2000; ++i) {
            engine->records[Engine::Attack].SetPosition(i % 10 / 10.0);
            call(engine, EkPlugin::ParameterChangedCommand, EkServiceArguments(int(Engine::Attack)));
        }
        done = true;
    });
    const auto play = [&] {
        float sound[64], *const channel = sound;
        std::fill_n(sound, 64, 3.0f);
        call(engine, Engine::ProcessCommand, EkServiceArguments(nullptr, &channel, &channel, 64));
        // However the attack moves meanwhile, the engine must not make the input of 3 louder.
        EXPECT_LE(std::abs(sound[63]), 3);
    };
    while (!done) play();
    host.join();
    // About 1.3 seconds in which nothing changes any more, so the gain settles.
    for (int block = 0; block < 1000; ++block) play();
    // Bringing 3 down to 1 takes a gain of about 0.33.
    EXPECT_LT(engine->info.gains[0], 0.5) << "they see how much it limits";
    call(engine, EkPlugin::DestroyCommand, {});
}
