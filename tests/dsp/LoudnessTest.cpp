/*
 * Checks the loudness chain from its filter up to the gain it leads to. The K-weighting is
 * compared with the standard's response, then the energy measurement with the sum of squares of
 * sound that was really weighted. On top of these, a helper plays noise through the gain
 * compensation with a delay between its two measurements, as a plugin with latency would cause.
 * The processor has to see MeasureInput before ApplyToOutput for each block.
 */
#include "dsp/EkAGCProcessor.h"
#include "dsp/FloatKernels.h"
#include "dsp/FlushDenormals.h"
#include "dsp/WeightedEnergy.h"
#include "support/Allocations.h"

#include <gtest/gtest.h>

#include <cmath>
#include <complex>
#include <numbers>
#include <random>

using std::numbers::pi;

TEST(KWeighting, AgreesWithTheTableOfTheStandard) {
    // ITU-R BS.1770-4, tables 1 and 2, for 48 kHz: b0, b1, b2, a1, a2.
    const double standard[2][5] = {
        {1.53512485958697, -2.69169618940638, 1.19839281085285, -1.69065929318241, 0.73248077421585},
        {1.0, -2.0, 1.0, -1.99004745483398, 0.99007225036621}};
    FlushDenormals flush;
    std::vector<float> response(48000);
    // A single 1 followed by zeros turns the output into the filter's impulse response, here one
    // second of it.
    response[0] = 1;
    EkLoudnessPrefilter state;
    KWeighting(48000).Process(state, response.data(), response.data(), int(response.size()));
    for (const double frequency : {50.0, 100.0, 500.0, 997.0, 2000.0, 5000.0, 15000.0, 20000.0}) {
        // One sample of delay at this frequency. Powers of it evaluate both the table's
        // polynomials and, through turn, the spectrum of the impulse response.
        const auto z = std::polar(1.0, -2 * pi * frequency / 48000);
        std::complex<double> expected = 1, sum = 0, turn = 1;
        for (const auto& [b0, b1, b2, a1, a2] : standard)
            expected *= (b0 + z * (b1 + z * b2)) / (1.0 + z * (a1 + z * a2));
        for (const float sample : response) {
            sum += double(sample) * turn;
            turn *= z;
        }
        EXPECT_NEAR(20 * std::log10(std::abs(sum) / std::abs(expected)), 0, 0.01) << frequency;
    }
}

// It never makes the weighted sound, but has to know how much there would be of it.
TEST(WeightedEnergy, IsThatOfTheWeightedSound) {
    FlushDenormals flush;
    for (const bool wide : {false, true})
        for (const double rate : {8000.0, 44100.0, 48000.0, 768000.0}) {
            if (wide && !WeightedEnergy::isWide) continue;
            const KWeighting weighting(rate);
            const WeightedEnergy energy(weighting, int(rate / 100), wide);
            // The length is asked for and not assumed to be the requested hundredth of a second.
            const int frames = energy.GetPieceLength();
            std::vector<float> low(size_t(frames), 0.0f), high = low, weighted = low;
            // These pointers stay valid because the vectors are refilled in place and keep their
            // size.
            const float* const channels[] = {low.data(), high.data()};
            WeightedEnergy::State states[2];
            EkLoudnessPrefilter plain[2];
            for (int piece = 0; piece < 50; ++piece) {
                for (int i = 0; i < frames; ++i) {
                    // Time runs on across pieces, so the sound has no break and the filter states
                    // carry over.
                    const double time = (piece * frames + i) / rate;
                    low[size_t(i)] = float(0.3 + 0.5 * std::sin(2 * pi * 40 * time));
                    high[size_t(i)] = float(0.01 * std::sin(2 * pi * 3000 * time));
                }
                // Starts at 0 for each piece, while states and plain run on. The channels differ
                // widely in level, so mixing them up would show.
                double measured[2] = {};
                energy.Add(states, channels, measured);
                for (int c = 0; c < 2; ++c) {
                    weighting.Process(plain[c], channels[c], weighted.data(), frames);
                    const double expected = SumSquares(weighted.data(), frames);
                    ASSERT_NEAR(measured[c] / expected, 1, 1e-3) << rate << " " << wide << " " << piece;
                }
            }
        }
}

namespace {

// Plays blocks of noise or silence through the gain compensation and returns the gain of the last one.
class Compensation {
  public:
    // Begins with latency samples of silence, so what goes in comes out that much later.
    explicit Compensation(int latency) : waiting(size_t(latency), 0.0f) {
        processor.Prepare(48000, 2, latency, 48000);
    }

    // The outputLevel is a factor on the delayed input, not a level of its own: 0.5 makes the
    // output half as loud and calls for a gain of 2. The gain is read from the last sample, after
    // ApplyToOutput divided by before, and is 0 if that sample was silent.
    double Play(int frames, float inputLevel, float outputLevel, float ownNoise = 0) {
        std::vector<float> left(static_cast<size_t>(frames)), right(left.size());
        float* const channels[] = {left.data(), right.data()};
        for (float& sample : left) sample = inputLevel * GetNoise();
        right = left;
        waiting.insert(waiting.end(), left.begin(), left.end());
        // Counted after the insertion, which may allocate. Until the second count only the
        // processor could add to it, as erase just moves samples down.
        const long before = CountAllocations();
        processor.MeasureInput(channels, frames);
        for (size_t i = 0; i < left.size(); ++i)
            left[i] = right[i] = waiting[i] * outputLevel + ownNoise * GetNoise();
        waiting.erase(waiting.begin(), waiting.begin() + frames);
        const float last = left.back();
        processor.ApplyToOutput(channels, frames);
        EXPECT_EQ(CountAllocations(), before);
        for (const float sample : left) EXPECT_TRUE(std::isfinite(sample));
        EXPECT_EQ(left, right);
        return last == 0 ? 0 : left.back() / last;
    }

  private:
    float GetNoise() { return std::uniform_real_distribution<float>(-1, 1)(random); }

    EkAGCProcessor processor;
    std::vector<float> waiting; // what is between the two measurements
    std::mt19937 random{1};
};

} // namespace

TEST(EkAGCProcessor, MakesTheOutputAsLoudAsTheInput) {
    FlushDenormals flush;
    for (const int latency : {0, 3000}) {
        Compensation compensation(latency);
        // 200 blocks of 480 are two seconds, in which the gain stays at 1 although the output is
        // too quiet. Two blocks later it has to be 2.
        for (int block = 0; block < 200; ++block) {
            const double gain = compensation.Play(480, 0.5f, 0.5f);
            if (block > 10) { // it has faded in, and raises nothing yet
                ASSERT_NEAR(gain, 1, 1e-5) << block;
            }
        }
        compensation.Play(480, 0.5f, 0.5f);
        EXPECT_NEAR(compensation.Play(480, 0.5f, 0.5f), 2, 1e-4);
        for (int block = 0; block < 100; ++block) compensation.Play(480, 0.5f, 2);
        EXPECT_NEAR(compensation.Play(480, 0.5f, 2), 0.5, 1e-4);
        // The first beat after a pause is no louder than the others, nor after an output that was switched
        // off.
        for (const auto& [pause, start] : {std::pair(0.0f, 0.5), {0.5f, 1.0}}) {
            // Either the input pauses for two seconds, or it goes on while the output is off. The
            // first is to keep the gain of 0.5, the second to come back at 1.
            for (int block = 0; block < 200; ++block) compensation.Play(480, pause, pause > 0 ? 0 : 2);
            // 7 * 480 = 3360 samples of silence push everything older out of the delay of 3000.
            for (int block = 0; block < 7; ++block) compensation.Play(480, 0, 0);
            // Brings the beat to the end of the delay, so that the next single sample is its first
            // in the output. Skipped at latency 0, as Play needs at least one sample.
            if (latency > 0) compensation.Play(latency, 0.5f, 2);
            EXPECT_NEAR(compensation.Play(1, 0.5f, 2), start, 1e-4);
            for (int block = 0; block < 100; ++block)
                ASSERT_LT(compensation.Play(480, 0.5f, 2), start + 1e-4) << block;
        }
        for (int block = 0; block < 100; ++block) compensation.Play(480, 0.001f, 1000);
        // Equal loudness would take 0.001.
        EXPECT_NEAR(compensation.Play(480, 0.001f, 1000), 0.01, 1e-6); // the lowest gain
    }
}

// A reverb rings on after its input has stopped.
TEST(EkAGCProcessor, SilenceAfterLoudSoundStaysFinite) {
    FlushDenormals flush;
    Compensation compensation(0);
    // The remainder is taken before the 1 is added, so blocks have 1 to 700 samples: 1, 38, 75 and
    // so on. Play itself checks for finite samples and allocations.
    for (int block = 0; block < 500; ++block) compensation.Play(1 + 37 * block % 700, 1, 1);
    for (int block = 0; block < 500; ++block) compensation.Play(1 + 37 * block % 700, 0, 0, 0.001f);
}
