/*
 * Checks oversampling and the linear phase crossover. After Configure, a context takes each block
 * through Upsample, some work from GetInputs to GetOutputs at the higher rate, and Downsample.
 * RoundTrip does so with a plain copy as the work, which leaves the effect of the two filters
 * alone to be measured. The crossover is judged by the sum of its bands, which must be the input
 * moved by Latency, and by what its State still remembers when the number of bands changes.
 */
#include "dsp/EkProcessingContext.h"

#include "dsp/EkLinearPhaseCrossover.h"
#include "dsp/FlushDenormals.h"
#include "support/Allocations.h"

#include <gtest/gtest.h>

#include <cmath>
#include <complex>
#include <numbers>
#include <random>

namespace {

// Takes the frequency divided by the sample rate, so callers must divide by the rate at which the
// response was recorded. As with other sums of this kind, the response has to end within the
// vector.
double GetLevel(const std::vector<float>& response, double turnsPerSample) { // dB
    const auto step = std::polar(1.0, -2 * std::numbers::pi * turnsPerSample);
    std::complex<double> turn = 1, sum = 0;
    for (const float sample : response) {
        sum += double(sample) * turn;
        turn *= step;
    }
    return 20 * std::log10(std::abs(sum));
}

// Up and down again, in blocks.
std::vector<float> RoundTrip(EkProcessingContext& context, int factor, const std::vector<float>& input,
                             int block) {
    std::vector<float> output(input.size());
    const long before = CountAllocations();
    for (size_t done = 0; done < input.size(); done += size_t(block)) {
        // The last block may be shorter: 20000 samples in blocks of 64 leave 32.
        const int now = std::min(block, int(input.size() - done));
        const float* const from = input.data() + done;
        float* const to = output.data() + done;
        // The context expects an array with a pointer for each channel; with one channel, the
        // address of that pointer will do.
        context.Upsample(&from, now);
        std::copy_n(context.GetInputs()[0], now * factor, context.GetOutputs()[0]);
        context.Downsample(&to, now);
    }
    EXPECT_EQ(CountAllocations(), before);
    return output;
}

constexpr double hostRate = 44100;

} // namespace

TEST(EkProcessingContext, LatencyAndResponseOfEveryFactor) {
    FlushDenormals flush;
    for (int factor = 2; factor <= 16; ++factor) {
        for (const bool linearPhase : {true, false}) {
            SCOPED_TRACE(testing::Message() << factor << (linearPhase ? " linear" : " minimum"));
            EkProcessingContext context;
            // One channel, and blocks of up to 8192 frames, as RoundTrip hands over the whole
            // impulse at once.
            context.Configure({hostRate, factor, linearPhase, 1, 8192});
            std::vector<float> impulse(8192);
            impulse[0] = 1;
            const auto response = RoundTrip(context, factor, impulse, 8192);
            if (linearPhase) {
                // The latency counts samples at the higher rate. Four times 44100 is 176400 and
                // five times is 220500, so the longer latency begins at factor 5. There 6144 / 5 =
                // 1228.8, and the peak is expected at sample 1229 of the host's rate.
                EXPECT_EQ(context.GetLatency(), hostRate * factor > 200000 ? 6144 : 1536);
                const auto peak = std::max_element(response.begin(), response.end()) - response.begin();
                EXPECT_EQ(peak, std::lround(double(context.GetLatency()) / factor));
                for (const double frequency : {20.0, 1000.0, 10000.0, 19000.0, 20000.0})
                    EXPECT_NEAR(GetLevel(response, frequency / hostRate), 0, 0.01) << frequency;
            } else {
                // Without linear phase there is no latency to report, but each direction costs
                // 3.01 dB at 20 kHz, where the linear one stays within 0.01 dB.
                EXPECT_EQ(context.GetLatency(), 0);
                EXPECT_NEAR(GetLevel(response, 1000 / hostRate), 0, 0.01);
                EXPECT_NEAR(GetLevel(response, 20000 / hostRate), -6.02, 0.01); // once up, once down
            }
        }
    }
}

TEST(EkProcessingContext, WhatIsMadeAboveTheHostsRangeStaysOut) {
    for (const int factor : {2, 3, 8}) {
        EkProcessingContext context;
        constexpr int frames = 8192;
        context.Configure({hostRate, factor, true, 1, frames});
        std::vector<float> sound(frames);
        const float* const input = sound.data();
        float* const output = sound.data();
        context.Upsample(&input, frames);
        // Overwrites what would be the processed sound with a tone of 30000 Hz. If Downsample let
        // it through, it would fold down to 44100 - 30000 = 14100 Hz.
        for (int i = 0; i < frames * factor; ++i)
            context.GetOutputs()[0][i] =
                float(std::sin(2 * std::numbers::pi * 30000 * i / (hostRate * factor)));
        context.Downsample(&output, frames);
        // The beginning is left out, because a tone that starts suddenly contains other
        // frequencies that rightly pass. The latency itself is at most 768 samples here, 1536 / 2
        // or 6144 / 8.
        for (size_t i = 4096; i < frames; ++i) ASSERT_LT(std::fabs(sound[i]), 1e-6); // -120 dB
    }
}

TEST(EkProcessingContext, BlocksLeaveNoTrace) {
    std::mt19937 random(1);
    std::vector<float> noise(20000);
    for (float& sample : noise) sample = float(random()) / 4294967296.0f;
    for (const int factor : {2, 3, 16}) {
        for (const bool linearPhase : {true, false}) {
            std::vector<float> expected;
            // The first length gives the reference, and the others must match it to the last bit.
            // Each context is configured for just the length it gets, so that setting must not
            // change the sound either.
            for (const int block : {5000, 64, 1}) {
                EkProcessingContext context;
                context.Configure({hostRate, factor, linearPhase, 1, block});
                const auto output = RoundTrip(context, factor, noise, block);
                if (expected.empty()) expected = output;
                EXPECT_EQ(output, expected) << factor << " " << linearPhase << " " << block;
            }
        }
    }
}

TEST(EkLinearPhaseCrossover, BandsAddUpToTheDelayedSound) {
    constexpr int frames = 8192;
    const double points[] = {100, 1000, 5000, 10000, 20000};
    std::vector<float> impulse(frames);
    impulse[0] = 1;
    std::vector<std::vector<float>> bands(EkLinearPhaseCrossover::MaximumBands, std::vector<float>(frames));
    const float* const inputs[] = {impulse.data(), nullptr};
    float* pointers[EkLinearPhaseCrossover::MaximumBands][2] = {};
    for (size_t i = 0; i < bands.size(); ++i) pointers[i][0] = bands[i].data();
    EkLinearPhaseCrossover::State state;
    // At 22050 Hz the point at 20000 lies above half the sample rate, and the bands must add up
    // all the same.
    for (const double sampleRate : {22050.0, 48000.0, 384000.0}) {
        for (const bool fixedQ : {false, true}) {
            for (int count = 2; count <= EkLinearPhaseCrossover::MaximumBands; ++count) {
                EkLinearPhaseCrossover crossover(count, points, sampleRate, fixedQ);
                // Preparing may allocate, processing may not, so the count is taken between the
                // two.
                crossover.Prepare(state);
                const long before = CountAllocations();
                crossover.Process(state, inputs, pointers, frames);
                EXPECT_EQ(CountAllocations(), before);
                for (size_t i = 0; i < frames; ++i) {
                    float sum = 0;
                    for (int band = 0; band < count; ++band) sum += bands[size_t(band)][i];
                    // The comparison yields 1 at the latency and 0 elsewhere, which is the impulse
                    // itself, only later.
                    ASSERT_NEAR(sum, i == EkLinearPhaseCrossover::Latency, 1e-6)
                        << sampleRate << " " << count;
                }
                if (sampleRate != 48000 || count != 3) continue;
                // With points at 100 and 1000 Hz, each of these frequencies lies well inside one
                // of the three bands, so a level above -10 dB is expected just where frequency and
                // band have the same index.
                const double inside[] = {20, 400, 20000};
                for (size_t band = 0; band < 3; ++band)
                    for (size_t i = 0; i < 3; ++i) {
                        const double level = GetLevel(bands[band], inside[i] / sampleRate);
                        EXPECT_EQ(level > -10, i == band) << fixedQ << " " << band << " " << inside[i];
                    }
            }
        }
    }
}

// Bands are added while sound plays: the new ones must not bring back what they heard when they last existed.
TEST(EkLinearPhaseCrossover, NewBandsStartFromSilence) {
    const double points[] = {100, 1000, 5000, 10000, 20000};
    EkLinearPhaseCrossover six(6, points, 48000, false), two(2, points, 48000, false);
    EkLinearPhaseCrossover::State state;
    six.Prepare(state);
    // Filled with 1, so that a band nobody writes to cannot pass for silence.
    std::vector<std::vector<float>> bands(6, std::vector<float>(8000, 1.0f));
    float* pointers[6][2] = {};
    for (size_t i = 0; i < 6; ++i) pointers[i][0] = bands[i].data();
    std::mt19937 random(1);
    std::vector<float> noise(8000), silence(8000);
    for (float& sample : noise) sample = float(random()) / 4294967296.0f;
    const float *const loud[] = {noise.data(), nullptr}, *const quiet[] = {silence.data(), nullptr};
    six.Process(state, loud, pointers, 8000);
    // Two bands run empty here while the memory of the other four could still hold the noise. This
    // runs on the state that was prepared for six.
    two.Process(state, quiet, pointers, 8000);
    six.Process(state, quiet, pointers, 8000);
    // Compared with exact zeros, so even a faint remainder of the noise fails.
    for (const auto& band : bands) EXPECT_EQ(band, silence);
}
