/*
 * Checks the IIR crossover by sending impulses and a tone through its bands. Design sets the
 * number of bands, their frequencies and the slope, while the State given to Process carries the
 * past of the sound and may live on through new designs. The sum of the bands keeps its level but
 * not its phase, so it is compared with the input after AlignPhase and not with the input as it
 * was. GetLevel reads the level at one frequency from an impulse response.
 */
#include "dsp/EkIIRCrossover.h"

#include "dsp/FlushDenormals.h"
#include "support/Allocations.h"

#include <gtest/gtest.h>

#include <cmath>
#include <complex>
#include <numbers>

namespace {

// Holds two buffers for each band, left before right, so samples[2] is the left channel of band 1.
// The pointers lead to the buffers of this very object; a copy would still write into those of the
// original.
struct Bands {
    explicit Bands(int frames)
        : samples(2 * EkIIRCrossover::MaximumBands, std::vector<float>(size_t(frames))) {
        for (size_t i = 0; i < samples.size(); ++i) pointers[i / 2][i % 2] = samples[i].data();
    }
    std::vector<std::vector<float>> samples;
    float* pointers[EkIIRCrossover::MaximumBands][2];
};

// The Fourier sum at a single frequency, as a factor and not in dB. It is right only if the
// response has died away before the vector ends, so frames must not be made much smaller.
double GetLevel(const std::vector<float>& impulseResponse, double frequency, double sampleRate) {
    const auto step = std::polar(1.0, -2 * std::numbers::pi * frequency / sampleRate);
    std::complex<double> turn = 1, sum = 0;
    for (const float sample : impulseResponse) {
        sum += double(sample) * turn;
        turn *= step;
    }
    return std::abs(sum);
}

constexpr int frames = 1 << 14;
const double points[] = {200, 900, 3000, 9000, 20000};

} // namespace

TEST(EkIIRCrossover, BandsSumFlat) {
    FlushDenormals flush;
    auto state = std::make_unique<EkIIRCrossover::State>();
    for (const double sampleRate : {8000.0, 44100.0, 96000.0}) { // at 8 kHz three of the points lie too high
        for (int slope = 0; slope < 6; ++slope) {
            for (int count = 1; count <= EkIIRCrossover::MaximumBands; ++count) {
                SCOPED_TRACE(testing::Message()
                             << sampleRate << " Hz, slope " << slope << ", bands " << count);
                EkIIRCrossover crossover;
                crossover.Design(count, points, sampleRate, EkCrossoverType(slope));
                std::vector<float> left(frames), right(frames), aligned(frames);
                left[0] = aligned[0] = 1;
                // The right channel is the left one times -0.5, so rightSum + sum / 2 further down
                // is 0 as long as both channels are filtered alike and do not mix.
                right[0] = -0.5f;
                Bands bands(frames);
                const float* const inputs[] = {left.data(), right.data()};
                // One state serves all the designs of this test. Without clearing it, the tail of
                // the round before would run into the new impulse.
                state->FreeStates();
                crossover.Process(*state, inputs, bands.pointers, frames);
                float* const channel[] = {aligned.data(), nullptr};
                crossover.AlignPhase(*state, channel, frames);

                std::vector<float> sum(frames);
                double difference = 0;
                for (size_t i = 0; i < frames; ++i) {
                    float rightSum = 0;
                    for (int band = 0; band < count; ++band) {
                        sum[i] += bands.pointers[band][0][i];
                        rightSum += bands.pointers[band][1][i];
                    }
                    difference = std::max({difference, double(std::fabs(sum[i] - aligned[i])),
                                           double(std::fabs(rightSum + sum[i] / 2))});
                }
                EXPECT_LT(difference, 1e-6); // from the aligned channel, and from the other one
                for (double frequency = 20; frequency < sampleRate / 2; frequency *= 1.5)
                    EXPECT_NEAR(20 * std::log10(GetLevel(sum, frequency, sampleRate)), 0, 0.001) << frequency;
            }
        }
    }
}

TEST(EkIIRCrossover, BandsFallAsTheirSlopeSays) {
    const double sampleRate = 48000, point = 1000;
    for (int slope = 0; slope < 6; ++slope) {
        const int perOctave[] = {12, 24, 48, 72, 96, 120};
        EkIIRCrossover crossover;
        crossover.Design(2, &point, sampleRate, EkCrossoverType(slope));
        EkIIRCrossover::State state;
        std::vector<float> impulse(frames);
        impulse[0] = 1;
        Bands bands(frames);
        // A null output goes with the null input below: both mark the second channel as absent.
        bands.pointers[0][1] = bands.pointers[1][1] = nullptr; // a single channel
        const float* const inputs[] = {impulse.data(), nullptr};
        crossover.Process(state, inputs, bands.pointers, frames);
        for (const double frequency : {500.0, 900.0, 1000.0, 1200.0, 2000.0}) {
            const auto bent = [&](double f) { return std::tan(std::numbers::pi * f / sampleRate); };
            // At the crossover point the power is 1 and both bands have a gain of 0.5. With 24 dB
            // at 2000 Hz the tangents have a ratio of 2.009, whose fourth power is 16.3, so the
            // low band is at 1 / 17.3 = 0.058 and the high one at 0.942. The tangent follows the
            // way a bilinear transform bends the frequency axis.
            const double power = std::pow(bent(frequency) / bent(point), perOctave[slope] / 6.0);
            EXPECT_NEAR(GetLevel(bands.samples[0], frequency, sampleRate), 1 / (1 + power), 1e-4);
            EXPECT_NEAR(GetLevel(bands.samples[2], frequency, sampleRate), power / (1 + power), 1e-4);
        }
    }
}

// An automated crossover frequency, another slope, more and fewer bands, in blocks of all sizes.
TEST(EkIIRCrossover, ChangesNeitherAllocateNorBreakTheSound) {
    FlushDenormals flush;
    EkIIRCrossover crossover;
    EkIIRCrossover::State state;
    Bands bands(1000);
    std::vector<float> tone(1000);
    for (size_t i = 0; i < tone.size(); ++i) tone[i] = float(std::sin(0.05 * double(i)));
    const float* const inputs[] = {tone.data(), tone.data()};
    double moved[5];
    const long before = CountAllocations();
    for (int block = 0; block < 500; ++block) {
        // One factor moves all the points, so they stay in ascending order. It comes close to 1.5,
        // which takes 20000 to nearly 30000 Hz, above half the sample rate, and Design has to bear
        // that.
        for (int i = 0; i < 5; ++i) moved[i] = points[i] * (1 + 0.5 * std::sin(0.1 * block));
        // The number of bands changes after 50 blocks and the slope after 30, so they change apart
        // and, at block 150 for one, together.
        crossover.Design(1 + block / 50 % 6, moved, 48000, EkCrossoverType(block / 30 % 6));
        // The remainder is taken before 1 is added, so lengths run from 1 to 1000 and never exceed
        // the buffers.
        crossover.Process(state, inputs, bands.pointers, 1 + 37 * block % 1000);
        // Looks at the bands beyond the present count too, and NaN fails as well. The limit leaves
        // room above the tone's peak of 1, because each block starts the tone anew and so makes
        // the input jump.
        for (const auto& band : bands.samples)
            for (const float sample : band) ASSERT_LT(std::fabs(sample), 20);
    }
    EXPECT_EQ(CountAllocations(), before);
}
