/*
 * Runs each kernel beside a plain loop that does the same work, its twin, on equal copies of
 * random samples, and compares the results and the whole arrays. The arrays have guard values on
 * both sides, so access outside the samples shows up as a difference. A new kernel needs just one
 * more entry in the table of cases. Linear resampling is checked apart, against short lists of
 * exact values.
 */
#include "dsp/FloatKernels.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <functional>
#include <random>

namespace {

// Every length from 0 to 16 leaves each possible remainder after blocks of 4, 8 or 16 samples; 31
// and 511 stop one short of a full block.
constexpr int lengths[] = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 31, 64, 511};
constexpr int margin = 5; // also puts the samples off every alignment
// Far outside the samples' range of -1 to 1, so that a sum or maximum which reads one value too
// many is visibly off.
constexpr float guard = 1234.5f;

// Up to three arrays between guards, and a single result.
struct Arrays {
    std::array<std::vector<float>, 3> arrays;
    double result = 0;
    // The pointers are worked out at each call and not stored, so a copied Arrays leads to its own
    // samples.
    float* a() { return arrays[0].data() + margin; }
    float* b() { return arrays[1].data() + margin; }
    float* c() { return arrays[2].data() + margin; }
};

using Operation = std::function<void(Arrays&, int)>;

// The same operation for one sample after the other.
template <class Step> Operation Each(Step step) {
    // The step is captured by value, since the returned function outlives this call.
    return [step](Arrays& x, int n) {
        for (int i = 0; i < n; ++i) step(x, i);
    };
}

struct Case {
    const char* name;
    Operation kernel, twin;
};

const Case cases[] = {
    {"SumFloats", [](Arrays& x, int n) { x.result = SumFloats(x.a(), n); },
     Each([](Arrays& x, int i) { x.result += x.a()[i]; })},
    {"SumSquares", [](Arrays& x, int n) { x.result = SumSquares(x.a(), n); },
     Each([](Arrays& x, int i) { x.result += double(x.a()[i]) * x.a()[i]; })},
    {"MaxFloats", [](Arrays& x, int n) { x.result = n > 0 ? MaxFloats(x.a(), n) : 0; },
     [](Arrays& x, int n) { x.result = n > 0 ? *std::max_element(x.a(), x.a() + n) : 0; }},
    {"MeanAbove",
     [](Arrays& x, int n) { x.result = MeanAbove(std::vector<double>(x.a(), x.a() + n).data(), n, 0.2); },
     [](Arrays& x, int n) {
         // When nothing exceeds 0.2 the result keeps its 0 and is not divided, and the kernel has
         // to agree.
         int count = 0;
         for (int i = 0; i < n; ++i)
             if (x.a()[i] > 0.2) x.result += x.a()[i], ++count;
         if (count > 0) x.result /= count;
     }},
    {"PeakAbs", [](Arrays& x, int n) { x.result = PeakAbs(x.a(), n); },
     Each([](Arrays& x, int i) { x.result = std::max(x.result, std::fabs(double(x.a()[i]))); })},
    {"ScaleFloats", [](Arrays& x, int n) { ScaleFloats(x.a(), n, 0.3f); },
     Each([](Arrays& x, int i) { x.a()[i] *= 0.3f; })},
    {"CopyScaledFloats", [](Arrays& x, int n) { CopyScaledFloats(x.a(), x.b(), n, 0.3f); },
     Each([](Arrays& x, int i) { x.a()[i] = x.b()[i] * 0.3f; })},
    {"AddFloats", [](Arrays& x, int n) { AddFloats(x.a(), x.b(), n); },
     Each([](Arrays& x, int i) { x.a()[i] += x.b()[i]; })},
    {"AddScaledFloats", [](Arrays& x, int n) { AddScaledFloats(x.a(), x.b(), n, 0.3f); },
     Each([](Arrays& x, int i) { x.a()[i] += x.b()[i] * 0.3f; })},
    {"MultiplyFloats", [](Arrays& x, int n) { MultiplyFloats(x.a(), x.b(), x.c(), n); },
     Each([](Arrays& x, int i) { x.a()[i] = x.b()[i] * x.c()[i]; })},
    {"MixFloats", [](Arrays& x, int n) { MixFloats(x.a(), x.a(), 0.3f, x.b(), -2, n); },
     Each([](Arrays& x, int i) { x.a()[i] = x.a()[i] * 0.3f + x.b()[i] * -2; })},
    {"ClampFloats", [](Arrays& x, int n) { ClampFloats(x.a(), n, -0.4f, 0.2f); },
     Each([](Arrays& x, int i) { x.a()[i] = std::clamp(x.a()[i], -0.4f, 0.2f); })},
    {"CopyWithGainRamp", [](Arrays& x, int n) { CopyWithGainRamp(x.a(), x.a(), n, 1, 0.01f); },
     Each([](Arrays& x, int i) { x.a()[i] *= 1 + float(i) * 0.01f; })},
    {"CopyWithGainRamp, no gain", [](Arrays& x, int n) { CopyWithGainRamp(x.a(), x.b(), n, 1, 0); },
     Each([](Arrays& x, int i) { x.a()[i] = x.b()[i]; })},
    {"FadeFloats", [](Arrays& x, int n) { FadeFloats(x.a(), x.b(), n, 0.2f, 0.001f); },
     Each([](Arrays& x, int i) {
         const float share = 0.2f + float(i) * 0.001f;
         x.a()[i] = x.a()[i] * share + x.b()[i] * (1 - share);
     })},
    {"EncodeMidSide in place", [](Arrays& x, int n) { EncodeMidSide(x.a(), x.b(), x.a(), x.b(), n); },
     Each([](Arrays& x, int i) {
         // Both samples are read before either is written, as input and output are the same
         // arrays. Left 0.5 and right 0.25 give mid 0.375 and side 0.125.
         const float left = x.a()[i], right = x.b()[i];
         x.a()[i] = (left + right) / 2;
         x.b()[i] = (left - right) / 2;
     })},
    {"DecodeMidSide in place", [](Arrays& x, int n) { DecodeMidSide(x.a(), x.b(), x.a(), x.b(), n); },
     Each([](Arrays& x, int i) {
         const float mid = x.a()[i], side = x.b()[i];
         x.a()[i] = mid + side;
         x.b()[i] = mid - side;
     })},
    {"PanStereo from right to left", [](Arrays& x, int n) { PanStereo(x.a(), x.b(), n, 0.5f, -0.002f); },
     Each([](Arrays& x, int i) {
         // Positive pan moves a share of left over to right, negative pan the reverse, and left +
         // right stays the same. Pan starts at 0.5 and passes 0 at sample 250, so of all the
         // lengths only 511 reaches the other branch.
         const float pan = 0.5f - float(i) * 0.002f, left = x.a()[i], right = x.b()[i];
         x.a()[i] = pan < 0 ? left - right * pan : left * (1 - pan);
         x.b()[i] = pan < 0 ? right * (1 + pan) : right + left * pan;
     })},
};

} // namespace

TEST(FloatKernels, AgreeWithPlainLoops) {
    std::mt19937 random(1);
    std::uniform_real_distribution<float> sample(-1, 1);
    for (const int length : lengths) {
        Arrays start;
        for (auto& array : start.arrays) {
            array.assign(size_t(length + 2 * margin), guard);
            std::generate_n(array.begin() + margin, length, [&] { return sample(random); });
        }
        for (const Case& test : cases) {
            Arrays kernel = start, twin = start;
            test.kernel(kernel, length);
            test.twin(twin, length);
            // Finer than float accuracy, so the long sums have to be added up in double. Kernels
            // that only write arrays leave 0 on both sides.
            EXPECT_NEAR(kernel.result, twin.result, 1e-12) << test.name << " " << length;
            // All three arrays are compared with their margins, so inputs have to stay untouched
            // too. Near 1234.5 neighbouring floats are about 0.00012 apart, so the slightest
            // change to a guard exceeds the tolerance. An index below 0, or from the length up, is
            // a guard.
            for (size_t k = 0; k < 3; ++k)
                for (size_t i = 0; i < start.arrays[k].size(); ++i)
                    ASSERT_NEAR(kernel.arrays[k][i], twin.arrays[k][i], 1e-6)
                        << test.name << " " << length << " [" << int(i) - margin << "]";
        }
    }
}

TEST(FloatKernels, ResampleLinearKeepsBothEnds) {
    struct Case {
        std::vector<float> from, to;
    };
    // First and last value stay, and the others are spaced evenly between them: from 2 values to 5
    // the step is (2 - 1) / (5 - 1) = 0.25.
    for (const Case& test :
         {Case{{0, 1}, {0, 0.25f, 0.5f, 0.75f, 1}}, Case{{1, 2, 3, 4, 5}, {1, 3, 5}},
          Case{{1, 3, 5}, {1, 2, 3, 4, 5}}, Case{{7}, {7, 7, 7}}, Case{{1, 2, 9}, {1, 9}}}) {
        std::vector<float> values = test.from;
        // The work is done in place, so the buffer needs room for the longer of the two lengths.
        values.resize(std::max(test.from.size(), test.to.size()));
        ResampleLinearInPlace(values.data(), int(test.from.size()), int(test.to.size()));
        values.resize(test.to.size());
        EXPECT_EQ(values, test.to);
    }
}
