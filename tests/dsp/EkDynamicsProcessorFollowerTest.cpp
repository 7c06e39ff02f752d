/*
 * Feeds known signals to a level follower and checks the sound that comes out. The detector input
 * gives a level, attack and release smooth it, the curve turns it into an output level, and the
 * ratio of the two is the gain on the sound. Many expectations are formulas for one time constant,
 * after which 1/e of the way is left. SetFormat comes first and names a block size that no call
 * here exceeds; Configure then passes in settings, also between blocks. The side chain is tested
 * alone for clicks, and the options for saving and loading.
 */
#include "dsp/EkDynamicsProcessorFollower.h"

#include "dsp/FlushDenormals.h"
#include "support/Allocations.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <random>

namespace {

using Settings = EkDynamicsProcessorFollower::EkSettings;
using enum EkAttackReleaseMode;

void AddPoint(EkEnvelope& envelope, double x, double y, double smoothing = 0) {
    EkEnvelopePoint& point = envelope.points.emplace_back();
    point.x = x;
    point.y = y;
    point.smoothingLeft = point.smoothingRight = smoothing;
}

// Output equals input up to the threshold and stays level above it: 0.5 gives the points (0, 0),
// (0.5, 0.5) and (1, 0.5). Above 1 the last point moves along with the threshold, so x never
// falls.
EkEnvelope MakeLimiterCurve(double threshold, double knee) {
    EkEnvelope curve;
    AddPoint(curve, 0, 0);
    AddPoint(curve, threshold, threshold, knee);
    AddPoint(curve, std::max(threshold, 1.0), threshold);
    return curve;
}

// Plays one block through the detector, in place.
void Play(EkDynamicsProcessorFollower& follower, std::vector<float>& left, std::vector<float>& right) {
    float* const sound[] = {left.data(), right.data()};
    follower.Process(sound, sound, int(left.size()));
}

// The followed level, read from the gain: a curve of one point gives the same output for every level.
class LevelReader {
  public:
    // The settings are a copy, so the added point doesn't reach the caller's curve.
    explicit LevelReader(Settings settings) {
        follower.SetFormat(48000, 1, 4800, 1);
        AddPoint(settings.curve, 0, 0.5);
        follower.Configure(settings);
    }
    // The detector hears the input while the gain works on a row of ones. The last sample is then
    // 0.5 / level, which is turned round to give the level. Frames must be from 1 to 4800, and the
    // follower keeps its state from one call to the next.
    double Read(double input, int frames) {
        const auto size = size_t(frames);
        std::vector<float> detector(size, float(input)), sound(size, 1.0f);
        const float* const from = detector.data();
        float* const to = sound.data();
        follower.Process(&from, &to, frames);
        return 0.5 / sound.back();
    }
    EkDynamicsProcessorFollower follower;
};

} // namespace

TEST(EkDynamicsProcessorFollower, HoldsSoundAtTheThreshold) {
    const FlushDenormals flush;
    for (const auto domain : {TransferCurve::Linear, TransferCurve::Squared, TransferCurve::Logarithmic})
        // At once; then so fast that it makes no difference, on the two other ways through the code.
        for (const auto& [attack, shape] :
             {std::pair(0.0, Fast), std::pair(1e-5, Fast), std::pair(1e-5, Extreme)}) {
            EkDynamicsProcessorFollower follower;
            follower.SetFormat(48000, 2, 100);
            Settings settings;
            // 1e-5 seconds is about half a sample, so 100 samples are some 200 time constants.
            settings.attack = attack;
            settings.attackShape = shape;
            // Without a link each channel has its own gain, here 0.5 and 0.25. The meter reports
            // the smaller.
            settings.link = 0;
            settings.curveDomain = domain;
            settings.curve = MakeLimiterCurve(0.5, 0);
            follower.Configure(settings);
            std::vector<float> left(100, 1.0f), right(100, -2.0f);
            Play(follower, left, right);
            EXPECT_NEAR(left[99], 0.5, 2e-6);
            EXPECT_NEAR(right[99], -0.5, 2e-6);
            EXPECT_NEAR(follower.GetMeterGain(1), 0.25, 1e-6);
        }
}

TEST(EkDynamicsProcessorFollower, ReleaseShapes) {
    // Levels after one release time on the way from 1 to 0.1. Shape 1 works on the values, 0.1 +
    // 0.9 / e = 0.4311; shape 0 on squares, sqrt(0.01 + 0.99 / e) = 0.6117; shape 3 on logarithms.
    const double levels[] = {0.6117, 0.4311, 0.3224, 0.2333, 0.2005, 0.1797};
    for (int shape = 0; shape < 6; ++shape) {
        Settings settings;
        settings.attack = 0;
        settings.release = 0.01;
        settings.releaseShape = EkAttackReleaseMode(shape);
        LevelReader reader(settings);
        reader.Read(1, 1000);
        EXPECT_NEAR(reader.Read(0.1, 480), levels[shape], 0.00006) << "shape " << shape;
    }
}

// After the attack time 1 - 1/e of the way is done, each shape on its own scale.
TEST(EkDynamicsProcessorFollower, AttackShapes) {
    const double left = std::exp(-1);
    // From 0.1 to 1 this gives 1 - 0.9 / e = 0.669. Callers convert to the scale of the shape
    // before and back after.
    const auto blend = [&](double from, double to) { return to + (from - to) * left; };
    const std::pair<EkAttackReleaseMode, double> levels[] = {
        {Slowest, std::exp(blend(std::log(0.1), 0))},
        {Slow, std::pow(blend(std::sqrt(0.1), 1), 2)},
        {Fast, blend(0.1, 1)},
        {Fastest, std::sqrt(blend(0.01, 1))},
        // A speed of 1 at every distance.
        {Custom, blend(0.1, 1)},
        {CustomLogarithmic, std::exp(blend(std::log(0.1), 0))},
    };
    for (const auto& [shape, level] : levels) {
        Settings settings;
        settings.attack = 0.01;
        settings.attackShape = shape;
        LevelReader reader(settings);
        // A second at 0.1 lets the level settle there before the jump to 1.
        for (int i = 0; i < 10; ++i) reader.Read(0.1, 4800);
        EXPECT_NEAR(reader.Read(1, 480), level, 1e-5) << "shape " << int(shape);
    }
}

// Where nothing is smoothed the level falls at once, however far.
TEST(EkDynamicsProcessorFollower, SilenceIsALevel) {
    for (int shape = 0; shape < 8; ++shape) {
        Settings settings;
        settings.attack = settings.release = 0;
        settings.attackShape = Slowest;
        settings.releaseShape = EkAttackReleaseMode(shape);
        LevelReader reader(settings);
        // A level of 0 is minus infinity on a logarithmic scale, yet the follower must reach it
        // and leave it again. To read it within 1e-4 the output has to reach 5000.
        for (const double level : {100.0, 0.0, 1.0})
            EXPECT_NEAR(reader.Read(level, 10), level, 1e-4) << "shape " << shape;
    }
}

// From a long loud or quiet stretch into silence: the first samples still fall with the time reached there.
TEST(EkDynamicsProcessorFollower, ReleaseTimeMovesWithTheLevel) {
    struct Case {
        AttackReleaseSettings::ReleaseMode mode;
        // Release times in seconds, expected after a long stretch above and below the threshold.
        // Manual stays at the set time and Opto is slower when quiet; the others are slower when
        // loud.
        double loud, quiet;
    };
    for (const auto& [mode, loud, quiet] : {Case{AttackReleaseSettings::Manual, 0.1, 0.1},
                                            {AttackReleaseSettings::Automatic, 0.1, 0.001},
                                            {AttackReleaseSettings::AutomaticFast, 0.1, 0.001},
                                            {AttackReleaseSettings::Linear1, 0.1, 0.001},
                                            {AttackReleaseSettings::Linear2, 0.1, 0.001},
                                            {AttackReleaseSettings::Opto, 0.001, 0.1}}) {
        Settings settings;
        settings.releaseMode = mode;
        // On a release, Slow works on the plain values, so the way to 0 is a plain exponential.
        settings.releaseShape = Slow;
        settings.release = 0.1;
        settings.threshold = 0.5;
        for (const auto& [level, time] : {std::pair(1.0, loud), std::pair(0.4, quiet)}) {
            LevelReader reader(settings);
            // Two seconds, so that a release time that moves with the level has arrived.
            for (int i = 0; i < 20; ++i) reader.Read(level, 4800);
            // 16 samples are a third of a millisecond. With a time of 0.001 the level 0.4 falls to
            // 0.4 * exp(-1/3) = 0.287.
            EXPECT_NEAR(reader.Read(0, 16), level * std::exp(-16 / (48000 * time)), 1e-4)
                << "mode " << mode << ", level " << level;
        }
    }
}

TEST(EkDynamicsProcessorFollower, MeansHoldsAndLinks) {
    Settings settings;
    settings.attack = 0;
    settings.release = 0;
    settings.releaseShape = Slow;
    // 480 samples at 48 kHz. The mean is taken over squares: 120 ones give 0.25, whose root is
    // 0.5.
    settings.rmsLength = 0.01;
    LevelReader window(settings);
    window.Read(0, 4800);
    EXPECT_NEAR(window.Read(1, 120), 0.5, 1e-6); // a quarter of the window
    EXPECT_NEAR(window.Read(1, 480), 1, 1e-6);

    LevelReader exponential(settings);
    EkDynamicsProcessorFollower::EkOptions options;
    // Without the true window the mean of the squares nears its goal exponentially, and after one
    // length 1 - 1/e of the way is done.
    options.trueRMS = false;
    exponential.follower.SetOptions(options);
    // The reader added its point to its own copy. This one stays in settings and also serves the
    // bare follower below, whose curve is therefore 0.5 at every level too.
    AddPoint(settings.curve, 0, 0.5);
    exponential.follower.Configure(settings);
    EXPECT_NEAR(exponential.Read(1, 480), std::sqrt(1 - std::exp(-1)), 1e-5);

    settings.rmsLength = 0;
    settings.peakHold = 0.01;
    LevelReader hold(settings);
    hold.Read(1, 10);
    EXPECT_NEAR(hold.Read(0, 480), std::exp(-0.5), 1e-5); // squares fall to 1/e

    // Half a link: 0.75 of a channel's own square and 0.25 of the other's.
    settings.peakHold = 0;
    for (const double link : {0.5, 1.0}) {
        settings.link = link;
        EkDynamicsProcessorFollower follower;
        follower.SetFormat(48000, 2, 8);
        follower.Configure(settings);
        std::vector<float> left(8, 0.8f), right(8, 0.0f);
        Play(follower, left, right);
        // The output is 0.8 * 0.5 / level, solved here for the level. At full link both squares
        // weigh half, and the right one is 0, so 0.8 * sqrt(0.5) is left.
        EXPECT_NEAR(0.8 * 0.5 / left[7], 0.8 * std::sqrt(link == 1 ? 0.5 : 0.75), 1e-6);
    }
}

TEST(EkDynamicsProcessorFollower, NewCurveFadesIn) {
    for (const auto domain : {TransferCurve::Linear, TransferCurve::Squared}) {
        EkDynamicsProcessorFollower follower;
        follower.SetFormat(48000, 2, 100);
        Settings settings;
        settings.attack = settings.release = 0;
        settings.link = 0;
        settings.curveDomain = domain;
        settings.curve = MakeLimiterCurve(0.5, 0);
        follower.Configure(settings);
        std::vector<float> left(100, 1.0f), right = left;
        Play(follower, left, right);
        // Half the threshold and twice the gain give 0.5 for the loud channel at both ends of the
        // fade.
        settings.curve = MakeLimiterCurve(0.25, 0);
        settings.outputGain = 2;
        follower.Configure(settings);
        // The second call must keep the curve last heard as the start of the fade, not the one
        // just given.
        follower.Configure(settings); // before anything was heard
        left.assign(100, 1.0f);
        right.assign(100, 0.1f);
        Play(follower, left, right);
        // The fade has to blend the finished gains. Blending threshold and output gain apart would
        // give 0.375 * 1.5 = 0.5625 halfway.
        for (int i = 0; i < 100; ++i) EXPECT_NEAR(left[size_t(i)], 0.5, 1e-6);
        // Below both thresholds only the gain moves.
        settings.outputGain = 1;
        follower.Configure(settings);
        right.assign(100, 0.1f);
        left = right;
        Play(follower, left, right);
        // The gain runs from 2 to 1 in a straight line over the block: 0.1 * 2 at its start, 0.1 *
        // 1.5 in the middle.
        EXPECT_NEAR(right[0], 0.2, 1e-6);
        EXPECT_NEAR(right[50], 0.15, 1e-6);
    }
}

TEST(EkDynamicsProcessorFollower, BlocksOfAnyLengthSoundAlike) {
    for (const double attack : {0.0, 0.0005})
        for (const int channels : {1, 2, 3}) {
            std::vector<std::vector<float>> whole(3, std::vector<float>(2000));
            std::mt19937 random(1);
            for (std::vector<float>& channel : whole)
                for (float& sample : channel) sample = float(random()) / 1e9f - 2;
            // Copied before anything is played, since Process overwrites its input here.
            auto pieces = whole;
            Settings settings;
            settings.attack = attack;
            settings.link = 0;
            settings.curveDomain = TransferCurve::Squared;
            settings.curve = MakeLimiterCurve(0.5, 1);
            EkDynamicsProcessorFollower once, often;
            once.SetFormat(48000, channels, 2000);
            once.Configure(settings);
            often.SetFormat(48000, channels, 31);
            often.Configure(settings);
            float* const all[] = {whole[0].data(), whole[1].data(), whole[2].data()};
            once.Process(all, all, 2000);
            // Lengths run from 1 to 31 and start over, so borders fall at many places; min cuts
            // the last one to what is left.
            for (int start = 0, length = 1; start < 2000; start += length, length = length % 31 + 1) {
                length = std::min(length, 2000 - start);
                float* const part[] = {&pieces[0][size_t(start)], &pieces[1][size_t(start)],
                                       &pieces[2][size_t(start)]};
                often.Process(part, part, length);
            }
            for (size_t k = 0; k < 3; ++k)
                for (size_t i = 0; i < 2000; ++i) ASSERT_NEAR(whole[k][i], pieces[k][i], 3e-6) << i;
        }
}

TEST(EkDynamicsProcessorFollower, QuadratureLevelOfATone) {
    const FlushDenormals flush;
    EkDynamicsProcessorFollower::EkOptions options;
    // listen puts the detector signal out instead of the sound. For a tone of height 1 this is a
    // nearly steady level, where the tone itself would swing between -1 and 1.
    options.listen = options.sideChain.filtersEnabled = options.sideChain.quadratureLevel = true;
    EkDynamicsProcessorFollower follower;
    follower.SetFormat(44100, 1, 44100);
    follower.SetOptions(options);
    std::vector<float> tone(44100);
    for (size_t i = 0; i < tone.size(); ++i)
        tone[i] = float(std::sin(2 * std::numbers::pi * 1000 * double(i) / 44100));
    float* const sound = tone.data();
    follower.Process(&sound, &sound, 44100);
    // The first half second is left out, so that the filters have settled.
    const auto [low, high] = std::minmax_element(tone.begin() + 22050, tone.end());
    EXPECT_GT(*low, 0.84);
    EXPECT_LT(*high, 0.94);
}

// New filters start from nothing, which is no burst of sound.
TEST(EkSideChain, SwitchesFiltersWithoutAClick) {
    constexpr int block = 64;
    constexpr double rate = 48000;
    for (const bool quadrature : {false, true}) {
        EkSideChain chain;
        chain.SetFormat(rate, block);
        // Runs on through all calls of listen, so the tone has no jump of its own that could look
        // like a click.
        int time = 0;
        // The highest value of so many blocks of a low tone.
        const auto listen = [&](int blocks) {
            float highest = 0, sound[2][block], heard[2][block];
            const float* const inputs[] = {sound[0], sound[1]};
            float* const outputs[] = {heard[0], heard[1]};
            for (; blocks > 0; --blocks) {
                for (int i = 0; i < block; ++i, ++time)
                    sound[0][i] = sound[1][i] =
                        float(0.5 * std::cos(2 * std::numbers::pi * 60 * time / rate));
                chain.Process(inputs, outputs, 2, block);
                for (const float value : heard[1]) highest = std::max(highest, std::abs(value));
            }
            return highest;
        };
        const float before = listen(100);
        EkSideChain::Settings settings;
        (quadrature ? settings.quadratureLevel : settings.psychoAcousticPrefilter) = true;
        chain.SetSettings(settings);
        // 1920 samples, more than two periods of 60 Hz, taken right after the switch. A click
        // would rise above both steady levels.
        const float during = listen(30);
        const float after = listen(100);
        EXPECT_LT(during, std::max(before, after) * 1.02) << quadrature;
        // Switching off is a change too. After these 30 blocks the chain has to report itself
        // inactive.
        chain.SetSettings({});
        EXPECT_LT(listen(30), std::max(before, after) * 1.02) << quadrature;
        EXPECT_FALSE(chain.IsActive());
    }
}

TEST(EkDynamicsProcessorFollower, OptionsInADocument) {
    EkDynamicsProcessorFollower::EkOptions saved, loaded;
    saved.trueRMS = false;
    saved.sideChain.quadratureLevel = true;
    saved.equalizerEnabled = true;
    saved.equalizer.bands[2].y = 3;
    saved.attackShape.points[1].y = 3.5;
    EkXMLItem item(u"band0");
    // Store works in both directions, as the context says. The curves have a call of their own, so
    // both calls are needed to carry everything over.
    saved.Store(EkStoreContext::Saving(item));
    saved.StoreShapes(EkStoreContext::Saving(item));
    loaded.Store(EkStoreContext::Loading(item));
    loaded.StoreShapes(EkStoreContext::Loading(item));
    EXPECT_FALSE(loaded.trueRMS);
    EXPECT_TRUE(loaded.sideChain.quadratureLevel && loaded.equalizerEnabled);
    EXPECT_EQ(loaded.equalizer.bands[2].y, 3);
    EXPECT_EQ(loaded.attackShape.points[1].y, 3.5);

    // What is missing stays, but for the curves.
    EkXMLItem empty(u"band0");
    // loaded still holds the values read before, which is how the next lines tell keeping from
    // resetting.
    loaded.Store(EkStoreContext::Loading(empty));
    loaded.StoreShapes(EkStoreContext::Loading(empty));
    EXPECT_TRUE(loaded.sideChain.quadratureLevel);
    EXPECT_TRUE(loaded.attackShape.points.empty());
    EXPECT_EQ(loaded.attackShape.maxY, 4);
}

// As the limiter does it while its parameters are automated; a minute of sound.
TEST(EkDynamicsProcessorFollower, NewSettingsInEveryBlockNeedNoMemory) {
    const FlushDenormals flush;
    EkDynamicsProcessorFollower follower;
    follower.SetFormat(48000, 2, 64);
    Settings settings;
    settings.link = 0;
    settings.curve = MakeLimiterCurve(0.5, 1);
    std::vector<float> left(64), right(64);
    std::mt19937 random(1);
    // Counted from before the first Configure, so SetFormat has to reserve all that later settings
    // need.
    const long before = CountAllocations();
    for (int block = 0; block < 45000; ++block) {
        for (size_t i = 0; i < 64; ++i) left[i] = right[i] = float(random()) / 2e9f - 1;
        // From 0.2 to 1.19. The points are changed in place, so the test itself allocates nothing.
        const double threshold = 0.2 + block % 100 / 100.0;
        settings.curve.points[1].x = settings.curve.points[1].y = settings.curve.points[2].y = threshold;
        settings.curve.points[2].x = std::max(threshold, 1.0);
        settings.attack = block % 3 * 0.001;
        settings.attackShape = EkAttackReleaseMode(block % 8);
        // Changes every 8 blocks, and the domain every 64, so 192 blocks go through each pair of
        // shapes in each domain.
        settings.releaseShape = EkAttackReleaseMode(block / 8 % 8);
        settings.curveDomain = TransferCurve::Domain(block / 64 % 3);
        follower.Configure(settings);
        Play(follower, left, right);
        // The sum is infinite or NaN as soon as either channel is.
        for (size_t i = 0; i < 64; ++i) ASSERT_TRUE(std::isfinite(left[i] + right[i]));
    }
    EXPECT_EQ(CountAllocations(), before);
}
