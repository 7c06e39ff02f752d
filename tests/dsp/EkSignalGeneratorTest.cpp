/*
 * Builds one period of sound from settings and compares it with sines and with values computed by
 * hand. The tests write straight into the generator's settings, call Update and then read the
 * wave, whose phase is counted in periods. A custom sample goes the other way and comes out as
 * magnitudes and phases. The pitch detector is fed sines and saws of known frequency, with a new
 * object for each sound.
 */
#include "dsp/EkSignalGenerator.h"
#include "dsp/EkPitchDetectorFFT.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <numbers>
#include <random>

using std::numbers::pi;

namespace {

// What differs from a sine, at most.
double DifferenceFromSine(const EkWaveTable& wave, double phase = 0) {
    // Both t and phase are in periods, not radians. Two periods are scanned so that GetValue also
    // has to wrap arguments of 1 and above.
    double largest = 0;
    for (double t = 0; t < 2; t += 0.0003)
        largest = std::max(largest, std::abs(wave.GetValue(t) - std::sin(2 * pi * (t + phase))));
    return largest;
}

} // namespace

TEST(EkSignalGenerator, MakesAndTakesApartASine) {
    EkSignalGenerator generator;
    EXPECT_LT(DifferenceFromSine(generator.GetWave()), 1e-5);
    // The setting moves the wave the opposite way: -0.25 gives sin(2 pi (t + 0.25)), hence the
    // positive phase in the check.
    generator.settings.phase = -0.25;
    generator.Update();
    EXPECT_LT(DifferenceFromSine(generator.TakeWave(), 0.25), 1e-5);

    generator.SetCustomSample(generator.GetWave().values.data());
    const EkSignalGeneratorSettings& settings = generator.settings;
    EXPECT_EQ(settings.magnitudes[0], 1);
    for (size_t h = 1; h < settings.magnitudes.size(); ++h) EXPECT_LT(settings.magnitudes[h], 0.001);
    EXPECT_NEAR(settings.phases[0], 0.25, 1e-5);
    EXPECT_LT(DifferenceFromSine(generator.GetWave(), 0.25), 1e-4);
}

// One setting each, and values of the period worked out by hand.
TEST(EkSignalGenerator, ShapesFollowTheirSettings) {
    using Settings = EkSignalGeneratorSettings;
    // Each change starts from default settings, which give a sine. The saw case at 0.25 is the
    // mean of 1 - 2t = 0.5 and 1 - t = 0.75, so 0.625.
    const struct {
        void (*change)(Settings& settings);
        std::vector<std::pair<double, double>> values; // phase and value
    } cases[] = {
        {[](Settings& s) { s.shapePosition = 12.5; }, {{0.25, 0.625}, {0.75, -0.125}}}, // saw and full saw
        {[](Settings& s) { s.envelopeDepth = 1; }, {{0.125, 0.5}, {0.25, 1}, {0.5, 0}, {0.75, -1}}},
        {[](Settings& s) { s.stepDepth = 1; }, {{0.06, 1}, {0.18, -1}, {0.99, -1}}},
        {[](Settings& s) {
             s.stepDepth = 1;
             // A single step fills the whole period and falls from 1 to -1, so a quarter of the
             // way gives 0.5.
             s.stepItemCount = 1;
             s.stepValues[0] = 1;
             s.stepTypes[0] = 2; // linear down
         },
         {{0.25, 0.5}, {0.75, -0.5}}},
        {[](Settings& s) {
             s.shapePosition = 1;
             s.skew = 1;
         },
         {{0.25, 0.25}, {0.5, 0}, {0.75, -0.25}}}, // a quarter reads from 0.4375
        {[](Settings& s) {
             s.shapePosition = 1;
             // The triangle's first half is stretched to 0.75 of the period: 0.375 reads from
             // 0.25, the peak, and 0.875 from 0.75, the trough.
             s.halve = 0.5;
         },
         {{0.375, 1}, {0.75, 0}, {0.875, -1}}},
        {[](Settings& s) {
             // Index 0 is the second harmonic. The sum is brought back to a peak of 1: at 0.25 it
             // is 1 + 0, and 1 / 1.7602 = 0.5681.
             s.harmonicAmounts[0] = 1; // sin x + sin 2x, whose peak is 1.7602
         },
         {{0.25, 0.5681}, {0.5, 0}, {0.75, -0.5681}}},
        {[](Settings& s) {
             s.shapePosition = 11;
             s.smoothness = 1;
         },
         {{0.25, 1}, {0.5, 0}, {0.75, -1}}},
        {[](Settings& s) {
             s.amplitudeTransformEnable = true;
             s.amplitudeTransform.points[0].y = 1;
         },
         {{0.25, 1}, {0.5, 1}, {0.75, 1}}},
    };
    int number = 0;
    for (const auto& [change, values] : cases) {
        EkSignalGenerator generator;
        change(generator.settings);
        generator.Update();
        ++number;
        for (const auto& [phase, value] : values)
            EXPECT_NEAR(generator.GetWave().GetValue(phase), value, 0.005) << number << " at " << phase;
    }
}

// Settings come from documents: the sanitizer sees what they reach.
TEST(EkSignalGenerator, AnySettingsGiveAFiniteShape) {
    std::mt19937 random(1);
    const double numbers[] = {0, 1, -1, 0.5, 1e-60, 1e300, -1e300, NAN, INFINITY, 15, 1.0000001};
    const auto draw = [&] { return numbers[random() % std::size(numbers)]; };
    const auto drawInteger = [&] {
        return std::array{0, 1, 32, 33, 257, -1, INT32_MAX, INT32_MIN}[random() % 8];
    };
    // Kept for all rounds, so what earlier rounds and Randomize leave behind mixes with the new
    // draws.
    EkSignalGenerator generator;
    for (int i = 0; i < 500; ++i) {
        EkSignalGeneratorSettings& s = generator.settings;
        s.mode = EkSignalGeneratorMode(random() % 4);
        for (double* value :
             {&s.shapePosition, &s.smoothness, &s.envelopeDepth, &s.stepDepth, &s.customSampleDepth, &s.phase,
              &s.skew, &s.fullSkew, &s.halve, &s.harmonicAmounts[1], &s.harmonicPhases[1]})
            *value = draw();
        s.customSampleEnabled = random() % 2;
        s.stepItemCount = drawInteger();
        s.harmonicCount = drawInteger();
        for (uint8_t& type : s.stepTypes) type = uint8_t(random());
        s.stepValues[3] = s.magnitudes[3] = s.phases[3] = s.customSample[3] = float(draw());
        s.transformEnable = s.amplitudeTransformEnable = random() % 2;
        s.transform.points[0].y = draw();
        generator.Update();
        for (const float value : generator.GetWave().values) ASSERT_TRUE(std::isfinite(value));
        s.Randomize(draw());
        EXPECT_TRUE(std::isfinite(s.harmonicity) && std::abs(s.harmonicity) <= 1);
    }
}

TEST(EkPitchDetectorFFT, HearsSinesAndSaws) {
    constexpr int rate = 44100;
    std::vector<float> sound(rate / 5);
    for (double frequency = 55; frequency < 1500; frequency *= 1.1)
        for (const bool saw : {false, true}) {
            for (size_t i = 0; i < sound.size(); ++i) {
                double value = 0;
                // Harmonics stop below half the rate, or they would fold back as other tones; at
                // 55 Hz that leaves 400 of them.
                for (int h = 1; h == 1 || (saw && h * frequency < rate / 2.0); ++h)
                    value += std::sin(2 * pi * h * frequency * double(i) / rate) / h;
                sound[i] = float(value / 2);
            }
            EkPitchDetectorFFT detector(rate);
            detector.Process(sound.data(), int(sound.size()));
            EXPECT_NEAR(detector.GetPitch() / frequency, 1, 0.0003)
                << frequency << (saw ? " Hz, saw" : " Hz");
        }
    // A rate of 90 can carry nothing above 45 Hz. There, as with silence, a pitch of 0 is
    // expected.
    EkPitchDetectorFFT silent(rate), slow(90);
    const std::vector<float> silence(rate);
    silent.Process(silence.data(), rate);
    slow.Process(sound.data(), int(sound.size()));
    EXPECT_EQ(silent.GetPitch() + slow.GetPitch(), 0);
}
