/*
 * Checks the FFT block filter against the plain sum in Convolve, and after it the low pass design
 * and the signal windows. Filter runs a filter in blocks of random lengths, with or without a
 * change of rate, and collects one output for each kernel. Outputs arrive late by GetLatency, so
 * the sum is taken that many samples earlier. The State belongs to the caller and is prepared
 * before the first block, because Process must not allocate.
 */
#include "dsp/EkFFTBlockFilter.h"

#include "dsp/FIRDesign.h"
#include "foundation/EkException.h"
#include "support/Allocations.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numeric>
#include <random>

namespace {

// The seed makes the noise repeatable: the same seed with another length begins with the same
// samples.
std::vector<float> MakeNoise(size_t length, unsigned seed) {
    std::mt19937 random(seed);
    std::uniform_real_distribution<float> sample(-1, 1);
    std::vector<float> noise(length);
    std::generate(noise.begin(), noise.end(), [&] { return sample(random); });
    return noise;
}

// Runs it in blocks of changing lengths, the input on the right and something else on the left. Without
// allocating.
std::vector<std::vector<float>> Filter(EkFFTBlockFilter& filter, const std::vector<float>& input, int kernels,
                                       double outputRate, int longestBlock) {
    EkFFTBlockFilter::State state;
    state.Prepare(filter, kernels);
    // Frames count samples on the slower side. With an outputRate of 0.25, 2000 input samples are
    // 500 frames, each taking four samples and giving one. The rates in use are powers of two, so
    // the products below are exact before int cuts them off; other factors could end up a sample
    // short.
    const double inputRate = outputRate < 1 ? 1 / outputRate : 1;
    outputRate = std::max(outputRate, 1.0);
    const int frames = int(double(input.size()) / inputRate);
    std::vector<std::vector<float>> outputs(size_t(kernels), std::vector<float>(size_t(frames * outputRate)));
    // The input backwards on the left would be heard in the right outputs if channels got mixed.
    // The left outputs of all kernels share one buffer that is not looked at.
    std::vector<float> left(input.rbegin(), input.rend()), unused(outputs[0].size());
    float* pointers[2][2] = {{unused.data()}, {unused.data()}};
    std::mt19937 random(1);
    // Prepare and the buffers above may allocate; from here on the count must stand still.
    const long before = CountAllocations();
    for (int done = 0; done < frames;) {
        const int now = std::min(frames - done, int(random() % unsigned(longestBlock)) + 1);
        const int from = int(done * inputRate), to = int(done * outputRate);
        const float* const inputs[] = {left.data() + from, input.data() + from};
        for (size_t i = 0; i < outputs.size(); ++i) pointers[i][1] = outputs[i].data() + to;
        filter.Process(state, inputs, pointers, now);
        done += now;
    }
    EXPECT_EQ(CountAllocations(), before);
    return outputs;
}

// Sum of taps times input, as it stands in the books.
double Convolve(const std::vector<float>& input, const std::vector<float>& taps, int at) {
    double sum = 0;
    // Input before its start and behind its end counts as silence, so a negative place gives 0.
    // That is what the filter must deliver until its latency has passed.
    for (int i = 0; i < int(taps.size()); ++i)
        if (at - i >= 0 && at - i < int(input.size())) sum += double(taps[size_t(i)]) * input[size_t(at - i)];
    return sum;
}

} // namespace

TEST(EkFFTBlockFilter, ConvolvesWithEachKernel) {
    const auto input = MakeNoise(2000, 1);
    // 129 taps are half of 256 plus one. The second kernel is shorter, and the two must not
    // disturb each other.
    const std::vector<float> kernels[] = {MakeNoise(129, 2), MakeNoise(40, 3)};
    EkFFTBlockFilter filter(256, 2);
    for (int i = 0; i < 2; ++i) filter.SetKernel(i, kernels[i].data(), int(kernels[i].size()));
    const auto outputs = Filter(filter, input, 2, 1, 300);
    for (size_t k = 0; k < 2; ++k)
        for (int i = 0; i < 2000; ++i)
            ASSERT_NEAR(outputs[k][size_t(i)], Convolve(input, kernels[k], i - filter.GetLatency()), 1e-4);
    // Equal to the last bit, not just near: the lengths of the caller's blocks must leave no trace
    // in the result, be it single samples or up to all at once.
    EXPECT_EQ(outputs, Filter(filter, input, 2, 1, 1));
    EXPECT_EQ(outputs, Filter(filter, input, 2, 1, 2000));
}

TEST(EkFFTBlockFilter, ChangesTheRateByTheWay) {
    const auto taps = MakeNoise(129, 2);
    for (const int factor : {2, 4, 16}) {
        SCOPED_TRACE(factor);
        const auto low = MakeNoise(500, 1), high = MakeNoise(size_t(500 * factor), 1);
        std::vector<float> stuffed(high.size());
        // The reference for raising the rate: zeros between the samples, and the samples
        // multiplied by factor, because the zeros lower the level by as much. The tolerance
        // further down grows along with it.
        for (size_t i = 0; i < low.size(); ++i) stuffed[i * size_t(factor)] = low[i] * float(factor);

        EkFFTBlockFilter up(256, 1, EkFFTBlockFilter::Rate::Up, factor);
        up.SetKernel(0, taps.data(), int(taps.size()));
        const auto raised = Filter(up, low, 1, factor, 70)[0];
        ASSERT_EQ(raised.size(), stuffed.size());
        for (int i = 0; i < int(raised.size()); ++i)
            ASSERT_NEAR(raised[size_t(i)], Convolve(stuffed, taps, i - up.GetLatency()), 1e-4 * factor);

        EkFFTBlockFilter down(256, 1, EkFFTBlockFilter::Rate::Down, factor);
        down.SetKernel(0, taps.data(), int(taps.size()));
        const auto lowered = Filter(down, high, 1, 1.0 / factor, 70)[0];
        ASSERT_EQ(lowered.size(), low.size());
        // The latency counts samples of the faster side in both directions, so it is subtracted
        // after i has been multiplied by factor.
        for (int i = 0; i < int(lowered.size()); ++i)
            ASSERT_NEAR(lowered[size_t(i)], Convolve(high, taps, i * factor - down.GetLatency()), 1e-4);
    }
}

TEST(FIRDesign, TapsThatATransitionDoesNotNeedAreZero) {
    const auto taps = DesignLowPass(1000, 48000, 1024, 1000);
    ASSERT_EQ(taps.size(), 1025);
    const auto isZero = [](float tap) { return tap == 0; };
    const auto first = std::find_if_not(taps.begin(), taps.end(), isZero);
    const auto last = std::find_if_not(taps.rbegin(), taps.rend(), isZero);
    // 601 / 2 is 300 in whole numbers, so 212 zeros stand at either end and 601 of the 1025 taps
    // are left around the centre, 512.
    EXPECT_EQ(first - taps.begin(), 512 - 601 / 2); // 180 / (1000 / 48000 * 14.357) = 601.8
    EXPECT_EQ(last - taps.rbegin(), 512 - 601 / 2);
    // The middle tap of a low pass is twice the cutoff over the sample rate, about 0.0417. The sum
    // of the taps is the gain at 0 Hz.
    EXPECT_NEAR(taps[512], 2 * 1000 / 48000.0, 1e-6);
    EXPECT_NEAR(std::accumulate(taps.begin(), taps.end(), 0.0), 1, 1e-4);
}

TEST(EkSignalWindow, ShapesAreThoseOfTheTextbook) {
    struct Case {
        EkSignalWindowType type;
        float first, quarter, middle; // of nine points
    };
    // Lanczos is sin(x) / x here with x = 1 at the edge, without a factor of pi: 0.84147 is
    // sin(1). Gauss falls to exp(-3.125) = 0.04394 at the edge and has a quarter of that exponent
    // halfway.
    for (const Case& test :
         {Case{EkSignalWindowType::Rectangular, 1, 1, 1},
          Case{EkSignalWindowType::Hamming, 0.07672f, 0.53836f, 1},
          Case{EkSignalWindowType::Hann, 0, 0.5f, 1}, Case{EkSignalWindowType::Blackman, 0, 0.34f, 1},
          Case{EkSignalWindowType::Cosine, 0, 0.70711f, 1},
          Case{EkSignalWindowType::Lanczos, 0.84147f, 0.95885f, 1},
          Case{EkSignalWindowType::Bartlett, 0, 0.5f, 1},
          Case{EkSignalWindowType::Gauss, 0.04394f, 0.45783f, 1}}) {
        const EkSignalWindow window(9, test.type);
        EXPECT_NEAR(window.values[0], test.first, 1e-5) << int(test.type);
        EXPECT_NEAR(window.values[2], test.quarter, 1e-5) << int(test.type);
        EXPECT_NEAR(window.values[4], test.middle, 1e-5) << int(test.type);
    }
    // Kaiser's formula takes 8.7 from the 60 dB, hence 51.3. With eight values the peak falls on
    // index 4 rather than between 3 and 4.
    const EkSignalWindow kaiser(8, EkSignalWindowType::Kaiser, false, 60);
    EXPECT_NEAR(kaiser.values[0], 1 / std::cyl_bessel_i(0.0, 0.1102 * 51.3), 1e-6);
    EXPECT_EQ(kaiser.values[4], 1);
    // The two halves must add up to exactly 1, as a crossfade needs it.
    const EkSignalWindow complement(8, EkSignalWindowType::Hann, true);
    for (size_t i = 0; i < 4; ++i) EXPECT_EQ(complement.values[i], 1 - complement.values[4 + i]);
    EXPECT_THROW(EkSignalWindow(8, EkSignalWindowType(9)), EkException);
}
