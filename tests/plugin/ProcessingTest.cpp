/*
 * Plays sound through a plug-in the way a host does and checks latency, bypass, channel routing,
 * block lengths, buffers of different kinds and set-up during playback. Host prepares the plug-in,
 * passes it blocks, receives its reports of latency and fails a test when processing allocates
 * memory. Most of the expected samples follow from simple effects: a delay set in the module's
 * record, an inversion or a gain. Changes of format or mode come from the test between blocks, or
 * from a second thread while blocks are running.
 */
#include "support/Allocations.h"
#include "support/Becomes.h"
#include "support/TestModule.h"

#include <gtest/gtest.h>
#include <sys/mman.h>

#include <cmath>
#include <limits>
#include <random>
#include <thread>

namespace {

constexpr double rate = 48000;

// Runs a plug-in as a host does: arrays of 128 pointers, blocks of its own size. The audio thread never
// allocates.
struct Host : EkAudioPluginAdapter {
    explicit Host(TestPlugin& plugin, int longestBlock = 512) : plugin(plugin) {
        // The adapter is connected first, so that a latency reported during the set-up already
        // arrives here.
        plugin.hostAdapter = this;
        plugin.SetSampleRate(rate);
        plugin.SetBlockSetup(longestBlock, false);
        plugin.InitProcessing();
    }

    using Sound = std::vector<std::vector<float>>; // [channel]

    // Changes the sound in place.
    void Run(Sound& sound, int start, int frames, bool replacing = true) {
        // Slots beyond the channels of the sound stay null, which stands for a channel that the
        // host did not connect.
        float* pointers[EkAudioPlugin::slotCount] = {};
        for (size_t c = 0; c < sound.size(); ++c) pointers[c] = sound[c].data() + start;
        const long before = CountAllocations();
        plugin.ProcessAudio(pointers, pointers, frames, replacing);
        EXPECT_EQ(CountAllocations(), before);
    }

    void SendAutomation(int32_t, double) noexcept override {}
    void GenerateMIDIEvent(int32_t, const uint8_t*) noexcept override {}
    void ReportLatency() noexcept override {
        toldLatency = plugin.GetTotalLatency();
        // Whoever tells the host holds no lock: a host may answer from another thread.
        std::thread([this] { EkAudioPlugin::ReinitialisationScope scope(plugin); }).join();
    }

    TestPlugin& plugin;
    // Starts at -1, which no latency can be, so a missing report shows. Atomic, so that a report
    // may come from another thread while a test waits for it.
    std::atomic<int> toldLatency{-1};
};

// The fixed seed gives the same noise in each run, and the two channels differ, so exchanged
// channels would show.
Host::Sound Noise(int frames, unsigned seed = 1) {
    std::mt19937 random(seed);
    std::uniform_real_distribution<float> level(-0.5f, 0.5f);
    Host::Sound sound(2, std::vector<float>(size_t(frames)));
    for (auto& channel : sound)
        for (float& sample : channel) sample = level(random);
    return sound;
}

void SetDelay(TestPlugin& plugin, int frames) {
    plugin.module.records[TestModule::DelayFrames].SetValue(frames);
}

} // namespace

TEST(Processing, SoundComesWhenTheHostIsTold) {
    // The module's delay counts upsampled frames. At factor 4 its 256 frames are 64 of the host's,
    // which is the whole latency with the recursive filter; with linear phase the filters bring it
    // to 448.
    const struct {
        int factor;
        bool linearPhase;
        int told;
    } cases[] = {{1, true, 256},  {2, true, 896}, {4, true, 448},
                 {5, true, 1280}, {8, true, 800}, {4, false, 64}};
    for (const auto& row : cases) {
        SCOPED_TRACE(row.factor);
        TestPlugin plugin;
        SetDelay(plugin, 256);
        Host host(plugin);
        plugin.SetLinearPhaseUpsampling(row.linearPhase);
        plugin.SetUpsampling(row.factor);
        EXPECT_EQ(plugin.GetTotalLatency(), row.told);
        EXPECT_EQ(host.toldLatency, row.told);
        // The bypassed sound must be just as late as the processed one, since the host is told one
        // latency for both.
        for (const bool bypassed : {false, true}) {
            plugin.SetBypass(bypassed);
            Host::Sound sound(2, std::vector<float>(4096));
            sound[0][600] = 1; // after the block in which the bypass fades
            for (int start = 0; start < 4096; start += 512) host.Run(sound, start, 512);
            const auto peak = std::max_element(sound[0].begin(), sound[0].end()) - sound[0].begin();
            // The recursive filter has no latency, but smears the impulse a little.
            EXPECT_NEAR(peak, 600 + row.told, row.linearPhase || bypassed ? 0 : 9) << bypassed;
        }
    }
}

TEST(Processing, BypassNeitherSkipsNorRepeatsSound) {
    TestPlugin plugin;
    SetDelay(plugin, 300);
    Host host(plugin);
    constexpr int frames = 100'000;
    Host::Sound sound(2, std::vector<float>(frames));
    // Each frame carries its own number, which a float holds exactly up to 2^24, so a skipped or
    // repeated frame shows at once.
    for (auto& channel : sound)
        for (int i = 0; i < frames; ++i) channel[size_t(i)] = float(i + 1);
    std::mt19937 random(7);
    for (int start = 0; start < frames;) {
        const int block = std::min(int(random() % 400) + 1, frames - start);
        plugin.SetBypass(random() & 1);
        host.Run(sound, start, block);
        start += block;
    }
    // Effect and bypass carry the same delayed sound here, so the fades between them must not
    // change it either.
    for (int i = 0; i < frames; ++i) ASSERT_EQ(sound[1][size_t(i)], float(std::max(i + 1 - 300, 0))) << i;
}

// The effect inverts what it gets; the other channel of a pair passes by with the same delay.
TEST(Processing, ChannelModes) {
    constexpr float a = 0.5f, b = 0.125f;
    // In Mid mode only the half sum is inverted. With a middle of 0.3125 and a side of 0.1875,
    // left becomes -0.3125 + 0.1875 = -b and right becomes -0.3125 - 0.1875 = -a. Side mode
    // inverts the other part, which exchanges the channels.
    const struct {
        EkChannelMode mode;
        float left, right;
    } cases[] = {
        {EkChannelMode::LeftRight, -a, -b},
        {EkChannelMode::Left, -a, b},
        {EkChannelMode::Right, a, -b},
        {EkChannelMode::Mid, -b, -a},
        {EkChannelMode::Side, b, a},
        {EkChannelMode::MidSide, -a, -b},
        {EkChannelMode::LeftRightNegative, -a, b},
        {EkChannelMode::Surround, -a, -b},
    };
    // The host's input lies in memory that cannot be written.
    constexpr int frames = 512;
    void* const pages =
        mmap(nullptr, 2 * frames * sizeof(float), PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    float* const input = static_cast<float*>(pages);
    std::fill_n(input, frames, a);
    std::fill_n(input + frames, frames, b);
    // Only after filling: from here on a write to the input ends the test with a memory fault.
    mprotect(pages, 2 * frames * sizeof(float), PROT_READ);

    for (const auto& row : cases) {
        SCOPED_TRACE(int(row.mode));
        TestPlugin plugin;
        SetDelay(plugin, 100);
        plugin.module.records[TestModule::Inverted].SetValue(1);
        Host host(plugin);
        plugin.SetChannelMode(row.mode);
        const float* inputs[EkAudioPlugin::slotCount] = {input, input + frames};
        std::vector<float> left(frames), right(frames);
        float* outputs[EkAudioPlugin::slotCount] = {left.data(), right.data()};
        plugin.ProcessAudio(inputs, outputs, frames, true);
        // With a delay of 100, frame 99 is the last silent one and frame 100 the first with sound.
        EXPECT_NEAR(left[99], 0, 1e-6);
        EXPECT_NEAR(left[100], row.left, 1e-6);
        EXPECT_NEAR(right[99], 0, 1e-6);
        EXPECT_NEAR(right[100], row.right, 1e-6);
    }
    munmap(pages, 2 * frames * sizeof(float));
}

TEST(Processing, SurroundLeavesDisabledChannelsAlone) {
    TestPlugin plugin(1, 8);
    SetDelay(plugin, 10);
    plugin.module.records[TestModule::Inverted].SetValue(1);
    Host host(plugin);
    plugin.SetSurroundChannels({true, false, true, true, false, true, true, true});
    plugin.SetChannelMode(EkChannelMode::Surround);
    // Two of the eight channels are switched off, so the engine works on six.
    EXPECT_EQ(plugin.GetFormat().engineChannels, 6);
    Host::Sound sound(8, std::vector<float>(64));
    for (int c = 0; c < 8; ++c) std::fill(sound[size_t(c)].begin(), sound[size_t(c)].end(), float(c + 1));
    host.Run(sound, 0, 64);
    for (int c = 0; c < 8; ++c) {
        // The channels that are switched off keep their sign but still wait the same 10 frames, or
        // they would run ahead of the others.
        const bool left = c == 1 || c == 4;
        EXPECT_EQ(sound[size_t(c)][20], left ? float(c + 1) : -float(c + 1)) << c;
        EXPECT_NEAR(sound[size_t(c)][9], 0, 1e-6) << c;
    }
}

TEST(Processing, OnlyTheSecondChannelReadsTheFirst) {
    TestPlugin plugin(1, 8);
    Host host(plugin);
    std::vector<float> in(64, 0.25f);
    // Filled with 1, so an output that was left untouched would not pass for silence.
    std::vector<std::vector<float>> out(8, std::vector<float>(64, 1.0f));
    // Channels 0 and 2 have inputs, and channel 1 borrows that of channel 0. The missing inputs
    // from 3 on have to sound as silence.
    const float* inputs[EkAudioPlugin::slotCount] = {in.data(), nullptr, in.data()};
    float* outputs[EkAudioPlugin::slotCount] = {};
    for (size_t c = 0; c < 8; ++c) outputs[c] = out[c].data();
    plugin.ProcessAudio(inputs, outputs, 64, true);
    for (size_t c = 0; c < 8; ++c) EXPECT_NEAR(out[c][9], c < 3 ? 0.25 : 0, 1e-12) << c;
}

TEST(Processing, BlocksOfAnyLengthSoundTheSame) {
    constexpr int frames = 480'000;
    const Host::Sound noise = Noise(frames);
    for (const int factor : {1, 2, 3}) {
        Host::Sound whole = noise, cut = noise;
        for (Host::Sound* sound : {&whole, &cut}) {
            TestPlugin plugin;
            SetDelay(plugin, 77);
            Host host(plugin, 1024);
            plugin.SetUpsampling(factor);
            plugin.SetChannelMode(EkChannelMode::Mid);
            std::mt19937 random(3);
            for (int start = 0; start < frames;) {
                // One run uses steady blocks of 512, the other random ones from 1 to 4096, some of
                // them longer than the 1024 that were announced. The results must be equal to the
                // last bit.
                const int block = std::min(sound == &whole ? 512 : int(random() % 4096) + 1, frames - start);
                host.Run(*sound, start, block);
                start += block;
            }
        }
        EXPECT_EQ(whole, cut) << factor;
    }
}

TEST(Processing, HostBuffersOfAllKinds) {
    TestPlugin plugin(2); // with a side chain
    Host host(plugin);
    std::vector<float> in(64, 0.25f), out(64, 1.0f), other(64, 1.0f);
    in[3] = std::numeric_limits<float>::quiet_NaN();
    in[4] = std::numeric_limits<float>::infinity();
    // A null argument leaves that output unconnected. Only the first input is given.
    const auto run = [&](std::vector<float>* left, std::vector<float>* right, bool replacing) {
        const float* inputs[EkAudioPlugin::slotCount] = {in.data()}; // the second one reads the first
        float* outputs[EkAudioPlugin::slotCount] = {left ? left->data() : nullptr,
                                                    right ? right->data() : nullptr};
        plugin.ProcessAudio(inputs, outputs, 64, replacing);
    };
    run(&out, &other, false); // adds
    EXPECT_EQ(out[0], 1.25f);
    EXPECT_EQ(other[0], 1.25f);
    // The NaN and the infinity were replaced by silence, so adding them leaves the 1 that was
    // there.
    EXPECT_EQ(out[3], 1);
    EXPECT_EQ(out[4], 1);
    run(&out, nullptr, true);
    EXPECT_EQ(out[0], 0.25f);
    run(nullptr, &other, true); // no main output: nothing happens
    EXPECT_EQ(other[0], 1.25f);

    plugin.SetBypass(true);
    run(&out, &other, false);
    // The bypass adds as well: 0.25 from the run before plus 0.25 from the input.
    EXPECT_EQ(out[0], 0.5f);
    plugin.SetBypass(false);

    plugin.SetChannelCounts(1, 2);
    run(&out, &other, true);
    EXPECT_EQ(other[0], 0.25f);

    const int blocks = plugin.module.blocks;
    plugin.module.MarkChanged();
    // Cleared after the mark, so the single update counted below is the one that the empty block
    // triggered. A block without frames applies changes but must not reach the module as sound.
    plugin.module.updates = 0;
    plugin.ProcessAudio(nullptr, nullptr, 0, true);
    EXPECT_EQ(plugin.module.updates, 1);
    EXPECT_EQ(plugin.module.blocks, blocks);
}

TEST(Processing, ASecondOutputHasNothingToPassByWith) {
    // Gives the plug-in a second stereo output and fills it with a copy of the first.
    struct TwoOutputs : TestPlugin {
        TwoOutputs() {
            for (int i = 0; i < 2; ++i) outputChannelNames.Add(u"Second out");
        }
        void Process(const float* const* inputs, float* const* outputs, int frames) override {
            TestPlugin::Process(inputs, outputs, frames);
            for (int c = 0; c < 2; ++c) std::copy_n(outputs[c], frames, outputs[busStride + c]);
        }
    } plugin;
    Host host(plugin);
    std::vector<float> in(64, 0.25f), out(64), second(64);
    const float* inputs[EkAudioPlugin::slotCount] = {in.data(), in.data()};
    float* outputs[EkAudioPlugin::slotCount] = {out.data(), out.data()};
    // The host connects only the second channel of the second output. Process writes to both
    // channels, so the plug-in has to supply a buffer for the other one.
    outputs[EkAudioPlugin::busStride + 1] = second.data();
    plugin.ProcessAudio(inputs, outputs, 64, true);
    EXPECT_EQ(second[63], 0.25f);
    plugin.SetBypass(true);
    for (int i = 0; i < 2; ++i) plugin.ProcessAudio(inputs, outputs, 64, true); // the first one fades
    EXPECT_EQ(out[63], 0.25f);
    // The bypass can pass an input on only to the main output; the second one falls silent.
    EXPECT_EQ(second[63], 0);
}

TEST(Processing, SetUpWhilePlayingNeverGivesWrongSound) {
    TestPlugin plugin;
    Host host(plugin, 64);
    std::atomic<bool> stop{false};
    std::thread setter([&] {
        while (!stop) plugin.InitProcessing();
    });
    bool heard = false, wrong = false;
    Host::Sound sound(2, std::vector<float>(64));
    // The setter may keep the plug-in silent for long, so after 20,000 rounds the loop goes on
    // until some sound was heard, with an upper limit that keeps it from running forever.
    for (int round = 0; round < 20'000 || (!heard && round < 10'000'000); ++round) {
        for (auto& channel : sound) std::fill(channel.begin(), channel.end(), 0.5f);
        host.Run(sound, 0, 64);
        // It fades out and in around each new set-up.
        wrong |= sound[0] != sound[1] || std::any_of(sound[0].begin(), sound[0].end(),
                                                     [](float s) { return !(s >= 0 && s <= 0.5f); });
        heard |= sound[0][0] > 0;
    }
    stop = true;
    setter.join();
    EXPECT_FALSE(wrong);
    EXPECT_TRUE(heard);
}

TEST(Processing, ALatencyThatMovesIsFittedWhileSoundRuns) {
    TestPlugin plugin;
    SetDelay(plugin, 100);
    Host host(plugin, 64);
    EXPECT_EQ(host.toldLatency, 100);
    SetDelay(plugin, 3000);
    plugin.Tick();
    // One tick notices the new delay, but the old latency stays in force until the plug-in is set
    // up again, so the host is not surprised in mid-sound.
    EXPECT_EQ(plugin.GetTotalLatency(), 100);
    // The new set-up may take several ticks, so they are repeated until the report arrives.
    EXPECT_TRUE(Becomes([&] { return host.toldLatency == 3000; }, [&] { plugin.Tick(); }));
    for (const bool bypassed : {false, true}) {
        plugin.SetBypass(bypassed);
        Host::Sound sound(2, std::vector<float>(6400));
        sound[1][10] = 1;
        for (int start = 0; start < 6400; start += 64) host.Run(sound, start, 64);
        // The impulse at frame 10 comes out 3000 frames later at full height, with and without
        // bypass.
        EXPECT_EQ(sound[1][3010], 1) << bypassed;
    }
}

TEST(Processing, LongBlocksAreCutAndTheSongGoesOn) {
    struct Recording : TestPlugin {
        // The limit is set before each block and cuts 512 frames into 200, 200 and 112.
        void PrepareBlock(int) override { subBlockLimit = 200; }
        void Process(const float* const* inputs, float* const* outputs, int frames) override {
            parts.push_back({frames, songPosition});
            TestPlugin::Process(inputs, outputs, frames);
        }
        std::vector<std::pair<int, double>> parts; // length and quarter notes
    } plugin;
    Host host(plugin);
    // Recording must not allocate, because Run counts allocations during processing.
    plugin.parts.reserve(10);
    plugin.tempo = 60;
    plugin.songPosition = 8;
    const Host::Sound noise = Noise(512);
    Host::Sound sound = noise;
    host.Run(sound, 0, 512);
    ASSERT_EQ(plugin.parts.size(), 3u);
    for (int i = 0; i < 3; ++i) {
        EXPECT_EQ(plugin.parts[size_t(i)].first, i < 2 ? 200 : 112);
        // At a tempo of 60 a second holds one quarter note, so a part of 200 frames moves the song
        // by 200 / 48000.
        EXPECT_DOUBLE_EQ(plugin.parts[size_t(i)].second, 8 + i * 200 / rate);
    }
    EXPECT_EQ(sound, noise);
}

TEST(Processing, AnEffectThatFailsLeavesSilence) {
    struct Failing : TestPlugin {
        void Process(const float* const*, float* const*, int) override { throw EkException(u"Broken."); }
    } plugin;
    Host host(plugin);
    Host::Sound sound = Noise(64);
    SetExceptionReporter(nullptr); // reports take memory
    host.Run(sound, 0, 64);
    // The exception is caught inside ProcessAudio and counted once. The buffer, which still held
    // the noise of the input, must be cleared.
    EXPECT_EQ(TakeCaughtExceptionCount(), 1);
    EXPECT_EQ(sound, Host::Sound(2, std::vector<float>(64)));
}

TEST(Processing, GainCompensationKeepsTheLoudness) {
    TestPlugin plugin;
    plugin.module.records[TestModule::Gain].SetValue(12);
    Host host(plugin);
    plugin.SetGainCompensation(true);
    const Host::Sound noise = Noise(48'000);
    Host::Sound sound = noise;
    // Only whole blocks are played, 93 of them up to frame 47,616, so the sample checked at 47,000
    // has been processed.
    for (int start = 0; start + 512 <= 48'000; start += 512) host.Run(sound, start, 512);
    // The measured gain is the factor that undoes the 12 dB, about 0.251. The late sample gives
    // the measurement time to settle.
    EXPECT_NEAR(plugin.GetMeasuredGain(), std::pow(10, -12 / 20.0), 0.001);
    EXPECT_NEAR(sound[0][47'000] / noise[0][47'000], 1, 0.01);
}
