/*
 * Checks peak, gain reduction and loudness meters with computed tones, without a sound device or a
 * real clock. Attach hands a sink to the callback of the fixture, Play writes blocks into that
 * sink and calls Update once for each 50 ms of sound, and the tests then read bars and texts out
 * of the meters' child controls. Play uses the sink without a test for null, so Open has to come
 * first. The last two tests go other ways: one compares painted pixels, the other feeds the sink
 * from a second thread.
 */
#include "controls/EkButton.h"
#include "dsp/FlushDenormals.h"
#include "graphs/meters/MeterItems.h"
#include "gui/EkWindow.h"
#include "support/StubWindowSystem.h"

#include <gtest/gtest.h>

#include <mutex>
#include <numbers>
#include <random>
#include <thread>

namespace {

// A plug-in whose sound the test makes, and meters that look at it every 50 ms of that sound.
struct MetersTest : testing::Test {
    ~MetersTest() override { EkWindows::Get().SetStyle(nullptr); }
    static void TearDownTestSuite() { EkWindows::Get().Close(); }

    // May be called again with another format after Detach. The time in now is not set back, so
    // the meters see it only grow.
    void Open(double newRate = 48000, int newBlock = 480) {
        rate = newRate;
        block = newBlock;
        meters.SetFormat(rate, 2);
        meters.Attach();
        meters.Update(now);
    }

    // A stereo tone of 1 kHz; amplitudes and gains are factors.
    void Play(double amplitude, double seconds, double gain = 1) {
        std::vector<float> samples(size_t(std::max(block, 1)));
        // Counted in whole frames, the last block taking the rest: 1.34 s at 44100 Hz are 59094
        // frames, which makes 923 blocks of 64 and one of 22.
        for (int64_t rest = std::llround(seconds * rate); rest > 0;) {
            const int frames = int(std::min<int64_t>(rest, block));
            // The frame number runs on from one Play to the next, so the tone has no jump in its
            // phase where only the level should change.
            for (int i = 0; i < frames; ++i)
                samples[size_t(i)] =
                    float(amplitude * std::sin(2 * std::numbers::pi * 1000 * double(frame + i) / rate));
            const float* const channels[] = {samples.data(), samples.data()};
            sink->Samples(channels, 2, frames);
            for (int c = 0; c < 2; ++c) sink->Gain(c, gain, frames);
            rest -= frames;
            frame += frames;
            played += frames / rate;
            // A loop, since a block can be longer than 50 ms: 8192 frames at 48000 Hz last 0.171
            // s, which gives three updates in a row and carries 0.021 s over to the next block.
            while (played >= 0.05) {
                played -= 0.05;
                meters.Update(now += 0.05);
            }
        }
    }
    // The text of the value button, or an empty one if the meter has no child of that id. The cast
    // is unchecked and relies on that child being an EkButton.
    static EkString GetText(EkControl& meter) {
        for (EkControl* const child : meter.GetChildren())
            if (child->GetId() == u"Content") return static_cast<EkButton*>(child)->GetContent()->GetText();
        return {};
    }
    // The ranges of the first channel's bar. This is a reference into the bar, so a caller may
    // keep it and see later values, but only while the bar lives. With no bar there is nothing to
    // refer to, hence the exception.
    static const std::vector<EkBarMeter::Range*>& GetRanges(EkControl& meter) {
        for (EkControl* const child : meter.GetChildren())
            if (child->GetId() == u"Channel0") return static_cast<EkBarMeter*>(child)->ranges;
        throw std::logic_error("no bar");
    }

    FlushDenormals flush;
    StubWindowSystem& user = StubWindowSystem::Open();
    EkWindow window{nullptr, {}, u"Title"};
    MeterSink* sink = nullptr;
    EkPeakMeter meters{{.bars = 8, .valueButton = true},
                       [this](int, MeterSink* attached) { sink = attached; }};
    double rate = 48000, now = 100, played = 0;
    int block = 480;
    int64_t frame = 0;
};

// Decibels to a factor of amplitude: -20 gives 0.1.
double ToGain(double level) { return std::pow(10, level / 20); }

// ShortTerm is 101 and Integrated 102. These numbers go to Choose as they are, so the order
// matters.
enum { Momentary = 100, ShortTerm, Integrated };

} // namespace

// Signals of EBU Tech 3341.
TEST_F(MetersTest, LoudnessAgreesWithTheStandard) {
    struct Piece {
        double level, seconds; // dBFS
    };
    struct Signal {
        int measure, repeats;
        double expected; // LU
        std::vector<Piece> pieces;
    };
    // Expected values count from -23: a steady tone at -33 gives -10. The alternating signals
    // repeat over 3 s (1.34 + 1.66) and 0.4 s (0.18 + 0.22), as long as the windows of the two
    // measures, so a full window holds one whole cycle wherever it starts. For the shorter one the
    // mean power is 0.45 * 0.01 + 0.55 * 0.001 = 0.00505, or -22.97 dB.
    const Signal signals[] = {
        {Momentary, 1, 0, {{-23, 20}}},
        {ShortTerm, 1, 0, {{-23, 20}}},
        {Integrated, 1, 0, {{-23, 20}}},
        {Integrated, 1, -10, {{-33, 20}}},
        {Integrated, 1, 0, {{-36, 10}, {-23, 60}, {-36, 10}}},
        {Integrated, 1, 0, {{-72, 10}, {-36, 10}, {-23, 60}, {-36, 10}, {-72, 10}}},
        {Integrated, 1, 0, {{-26, 20}, {-20, 20.1}, {-26, 20}}},
        {ShortTerm, 5, 0, {{-20, 1.34}, {-30, 1.66}}},
        {Momentary, 25, 0, {{-20, 0.18}, {-30, 0.22}}},
        // The quieter half is gated away.
        {Integrated, 1, 3, {{-20, 20}, {-31.7, 20}}},
    };
    auto& meter = static_cast<EkPeakMeter::LoudnessMeter&>(meters.AddLoudnessMeter(&window, u"LU", 0));
    // The blocks last 10 ms, 1.5 ms and 43 ms, so none of them spans two updates.
    for (const auto& [sampleRate, frames] : {std::pair(48000.0, 480), {44100.0, 64}, {96000.0, 4096}}) {
        Open(sampleRate, frames);
        for (const Signal& signal : signals) {
            // One meter serves all signals, and the integrated value would otherwise still contain
            // the previous one.
            meter.Reset();
            meter.Choose(signal.measure);
            for (int i = 0; i < signal.repeats; ++i)
                for (const auto& [level, seconds] : signal.pieces) Play(ToGain(level), seconds);
            EXPECT_NEAR(meter.GetLoudness(), signal.expected, 0.1) << sampleRate << " " << &signal - signals;
        }
        EXPECT_EQ(GetText(meter), u"3.0");
        meters.Detach();
    }
}

TEST_F(MetersTest, PeaksFallAndAreHeld) {
    EkControl& meter = meters.AddPeakMeter(&window, u"In", 0);
    Open();
    const auto& ranges = GetRanges(meter);
    Play(0.25, 0.05);
    // The bar shows the square root of the amplitude: 0.25 stands at 0.5, and its level is 20 *
    // log10(0.25) = -12.04 dB.
    EXPECT_NEAR(ranges[0]->to, 0.5, 0.001) << "half the bar";
    EXPECT_EQ(GetText(meter), u"-12.0");
    Play(0, 0.3);
    // As the bar shows a root, 40 * log10 of its ratio gives decibels. After 0.3 s of silence the
    // power has to be down to 1/e, which is -4.34 dB.
    EXPECT_NEAR(40 * std::log10(ranges[0]->to / 0.5), -4.34, 0.1);
    Play(0, 1.6);
    // The second range is the held peak. It still stands after 0.3 + 1.6 = 1.9 s of silence and
    // has to be gone after 2.1 s.
    EXPECT_NEAR(ranges[1]->to, 0.5, 0.001);
    Play(0, 0.2);
    EXPECT_LT(ranges[1]->to, 0.01);

    // The host sends nothing any more.
    Play(0.25, 0.05);
    // Updates without samples: for the first 0.5 s the bar has to stay, and after another 5 s it
    // has to be down.
    for (int i = 0; i < 10; ++i) meters.Update(now += 0.05);
    EXPECT_NEAR(ranges[0]->to, 0.5, 0.001) << "a block may be long";
    for (int i = 0; i < 100; ++i) meters.Update(now += 0.05);
    EXPECT_LT(ranges[0]->to, 0.01);
}

TEST_F(MetersTest, LongBlocksMoveNothing) {
    EkControl& meter = meters.AddPeakMeter(&window, u"In", 0);
    Open(48000, 8192);
    Play(0.5, 1);
    const double level = GetRanges(meter)[0]->to;
    for (int i = 0; i < 20; ++i) {
        // One block per round, followed by three or four updates. Those that find no new sound
        // must not let the bar sink.
        Play(0.5, 8192 / 48000.0);
        EXPECT_NEAR(GetRanges(meter)[0]->to, level, 1e-4);
    }
}

TEST_F(MetersTest, BrokenSoundLeavesBarsThatRecover) {
    EkControl& in = meters.AddPeakMeter(&window, u"In", 0);
    EkControl& reduction = meters.AddGainReductionMeter(&window, u"R", 0, EkStdColor::Red);
    auto& loudness = static_cast<EkPeakMeter::LoudnessMeter&>(meters.AddLoudnessMeter(&window, u"LU", 0));
    Open();
    Play(0.5, 0.1, 0.5);
    // A gain of 0.5 is 20 * log10(0.5) = -6.02 dB.
    EXPECT_EQ(GetText(reduction), u"-6.02");
    // Infinite samples and a gain of 0, whose logarithm is infinite too, go through the meters for
    // 0.1 s.
    Play(std::numeric_limits<double>::infinity(), 0.1, 0);
    EXPECT_EQ(GetRanges(reduction)[0]->from, 0) << "all is taken away";
    // Ten seconds of good sound have to bring the meters back; one infinite or undefined value
    // left in a running sum would stay there for good.
    Play(0.5, 10);
    EXPECT_NEAR(GetRanges(in)[0]->to, std::sqrt(0.5), 0.001);
    EXPECT_GT(GetRanges(reduction)[0]->from, 0.9);
    EXPECT_TRUE(std::isfinite(loudness.GetLoudness()));
    EXPECT_GT(loudness.GetLoudness(), 0);
}

TEST_F(MetersTest, AClickClearsWhatWasHighest) {
    EkControl& first = meters.AddPeakMeter(&window, u"In", 0);
    EkControl& second = meters.AddPeakMeter(&window, u"Out", 0);
    Open();
    // Posts the click straight to the value button, as the window is never shown here, and gives
    // it 10 ms to arrive.
    const auto click = [&](EkControl& meter, uint8_t keys) {
        user.modifiers = keys;
        for (EkControl* const child : meter.GetChildren())
            if (child->GetId() == u"Content") child->OnClick.Post({child});
        user.Pass(10);
    };
    Play(0.5, 0.1);
    const EkString full = GetText(first), silence = u"silence";
    // With Ctrl only the clicked meter is cleared; the plain click on the first one below clears
    // the second as well.
    click(first, EkSystemEvent::Ctrl);
    EXPECT_EQ(GetText(first), silence);
    EXPECT_EQ(GetText(second), full);
    click(first, 0);
    EXPECT_EQ(GetText(second), silence) << "also while nothing plays";
}

// Only cells that change are painted, and the bar looks as if all of it had been.
TEST_F(MetersTest, BarsAreWholeAfterEveryChange) {
    // A fixed seed, so a round that fails can be repeated.
    std::mt19937 random(7);
    const auto draw = [&](double least, double most) {
        return std::uniform_real_distribution(least, most)(random);
    };
    EkBarMeter::Range level({{EkStdColor::Shape, 0.8}, EkStdColor::Red}), held({EkStdColor::Blue});
    window.minimalClientSize = {200, 150};
    window.Show();
    for (const EkPoint size : {EkPoint{9, 120}, {150, 8}}) {
        EkBarMeter bar(&window, u"bar");
        bar.position = {20, 20};
        bar.size = size;
        // The bar holds pointers, so both ranges are declared before it and outlive it.
        bar.ranges = {&level, &held};
        for (int round = 0; round < 200; ++round) {
            // The pitch goes 2, 3, 4, 5, for 50 rounds each, and the whole window is refreshed at
            // each of these changes.
            bar.pitch = 2 + round / 50;
            if (round % 50 == 0) window.Refresh();
            level.shown = draw(0, 1) < 0.9;
            // The start can lie behind the end and the end beyond 1, so reversed and overlong
            // ranges are drawn as well.
            level.Set(draw(0, 0.3), draw(0, 1.1));
            if (round % 3 == 0) held.Set(draw(0, 1), level.to);
            bar.Update();
            user.Pass(20);
            // The first picture has grown out of the partial painting of the rounds so far, the
            // second is copied anew. The alpha of the first is made opaque before they are
            // compared.
            EkBitmap inParts = window.GetWindow().system->bitmap, whole;
            inParts.SetAlpha(255);
            EkWindows::Get().CopyWindowBitmap(window, whole);
            ASSERT_TRUE(std::ranges::equal(inParts.GetPixels(), whole.GetPixels())) << "round " << round;
        }
    }
}

// The plug-in holds its processing lock while a sink is exchanged and while it plays.
TEST_F(MetersTest, TheEditorOpensAndClosesWhileSoundPlays) {
    std::mutex processing;
    // The callback takes the lock the audio thread holds for a whole block, so a sink is exchanged
    // only between two blocks.
    EkPeakMeter shown({.bars = 2}, [&](int, MeterSink* attached) {
        const std::lock_guard lock(processing);
        sink = attached;
    });
    shown.AddPeakMeter(&window, u"In", 0);
    shown.AddLoudnessMeter(&window, u"LU", 0);
    std::atomic<bool> ends{false};
    std::thread audio([&] {
        const std::vector<float> samples(480, 0.5f);
        const float* const channels[] = {samples.data(), samples.data()};
        while (!ends) {
            const std::lock_guard lock(processing);
            // The thread may run before the first Attach, when the sink is still null.
            if (sink) sink->Samples(channels, 2, 480);
        }
    });
    for (int i = 0; i < 200; ++i) {
        shown.Attach();
        // Update runs without the lock, at the same time as Samples; this is the overlap the test
        // is after.
        for (int tick = 0; tick < 5; ++tick) shown.Update(now += 0.05);
        shown.Detach();
    }
    // The thread uses locals of this test, so it has to end before they go; a std::thread
    // destroyed without join would also end the program.
    ends = true;
    audio.join();
}
