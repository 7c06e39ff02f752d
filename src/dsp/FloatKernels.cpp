/*
 * Loops over arrays of samples for sums, peaks, gains, fades, stereo work and stretching. They
 * stand alone, apart from Sum, which does the work of SumFloats and SumSquares. The reductions
 * take blocks in SSE2 registers, loaded without need for alignment, and then the leftover values
 * one by one. Ramps compute their gain or pan from the sample's index instead of adding up steps,
 * so rounding errors don't pile up.
 */
#include "dsp/FloatKernels.h"

#include <emmintrin.h>

#include <algorithm>
#include <cmath>
#include <cstring>

// The compiler turns the element-wise loops into vector code by itself. It may not do so with sums and peaks,
// whose result depends on the order, so those are written out.

namespace {

// Sums in double precision, four values at a time.
template <class Term> double Sum(const float* values, int count, Term term) {
    // Of six values, 0 and 1 go into `low`, 2 and 3 into `high`, and the leftover 4 and 5 into the
    // first lane of `low`.
    __m128d low = _mm_setzero_pd(), high = _mm_setzero_pd();
    int i = 0;
    for (; i + 4 <= count; i += 4) {
        const __m128 four = _mm_loadu_ps(values + i);
        low += term(_mm_cvtps_pd(four));
        high += term(_mm_cvtps_pd(_mm_movehl_ps(four, four)));
    }
    // The other lane holds 0 here, so `term` has to turn 0 into 0.
    for (; i < count; ++i) low += term(_mm_set_sd(values[i]));
    low += high;
    return low[0] + low[1];
}

} // namespace

double SumFloats(const float* values, int count) {
    return Sum(values, count, [](__m128d x) { return x; });
}

double SumSquares(const float* values, int count) {
    return Sum(values, count, [](__m128d x) { return x * x; });
}

float MaxFloats(const float* values, int count) {
    // Reads a value before any check, so the count must be at least 1.
    __m128 four = _mm_set1_ps(values[0]);
    int i = 0;
    // _mm_max_ps returns its second operand when either is NaN. With the running maximum second, a
    // NaN in a block is passed over; only one in values[0] stays until the end.
    for (; i + 4 <= count; i += 4) four = _mm_max_ps(_mm_loadu_ps(values + i), four);
    float highest = std::max({four[0], four[1], four[2], four[3]});
    for (; i < count; ++i) highest = std::max(highest, values[i]);
    return highest;
}

float PeakAbs(const float* values, int count) {
    // Only the sign bit is set in each lane, and andnot clears it, which gives the absolute value.
    const __m128 sign = _mm_set1_ps(-0.0f);
    __m128 a = _mm_setzero_ps(), b = a;
    int i = 0;
    for (; i + 8 <= count; i += 8) {
        // The running peak stands second here too, so that a NaN can't replace it.
        a = _mm_max_ps(_mm_andnot_ps(sign, _mm_loadu_ps(values + i)), a);
        b = _mm_max_ps(_mm_andnot_ps(sign, _mm_loadu_ps(values + i + 4)), b);
    }
    a = _mm_max_ps(a, b);
    float peak = std::max({a[0], a[1], a[2], a[3]});
    for (; i < count; ++i) peak = std::max(peak, std::fabs(values[i]));
    return peak;
}

double MeanAbove(const double* values, int count, double threshold) {
    const __m128d limit = _mm_set1_pd(threshold), one = _mm_set1_pd(1);
    __m128d sum = _mm_setzero_pd(), number = sum;
    int i = 0;
    for (; i + 2 <= count; i += 2) {
        // A lane of the mask is all ones or all zeros, so it keeps a value and its count or clears
        // both. For 1, 5, 3 and threshold 2, the pair adds 5, the leftover adds 3, and the mean is
        // 8 / 2 = 4.
        const __m128d two = _mm_loadu_pd(values + i), above = _mm_cmpgt_pd(two, limit);
        sum += _mm_and_pd(above, two);
        number += _mm_and_pd(above, one);
    }
    if (i < count && values[i] > threshold) {
        sum[0] += values[i];
        number[0] += 1;
    }
    const double total = number[0] + number[1];
    return total > 0 ? (sum[0] + sum[1]) / total : 0;
}

void ScaleFloats(float* values, int count, float factor) {
    for (int i = 0; i < count; ++i) values[i] *= factor;
}

void CopyScaledFloats(float* destination, const float* source, int count, float factor) {
    for (int i = 0; i < count; ++i) destination[i] = source[i] * factor;
}

void AddFloats(float* destination, const float* source, int count) {
    for (int i = 0; i < count; ++i) destination[i] += source[i];
}

void AddScaledFloats(float* destination, const float* source, int count, float factor) {
    for (int i = 0; i < count; ++i) destination[i] += source[i] * factor;
}

void MultiplyFloats(float* destination, const float* a, const float* b, int count) {
    for (int i = 0; i < count; ++i) destination[i] = a[i] * b[i];
}

void MixFloats(float* destination, const float* a, float factorA, const float* b, float factorB, int count) {
    for (int i = 0; i < count; ++i) destination[i] = a[i] * factorA + b[i] * factorB;
}

void ClampFloats(float* values, int count, float lowest, float highest) {
    for (int i = 0; i < count; ++i) {
        // A NaN fails this comparison and becomes `lowest`.
        const float raised = values[i] > lowest ? values[i] : lowest;
        values[i] = raised < highest ? raised : highest;
    }
}

void CopyWithGainRamp(float* destination, const float* source, int count, float gain, float step) {
    if (step == 0 && gain == 1) {
        // memcpy must not get overlapping arrays, and a negative count would turn into a huge
        // size.
        if (destination != source && count > 0)
            std::memcpy(destination, source, size_t(count) * sizeof(float));
        return;
    }
    for (int i = 0; i < count; ++i) destination[i] = source[i] * (gain + float(i) * step);
}

void FadeFloats(float* destination, const float* before, int count, float share, float step) {
    for (int i = 0; i < count; ++i)
        destination[i] = before[i] + (destination[i] - before[i]) * (share + float(i) * step);
}

void EncodeMidSide(float* mid, float* side, const float* left, const float* right, int count) {
    for (int i = 0; i < count; ++i) {
        // Both are read before either is written, since the outputs may be the inputs.
        const float l = left[i], r = right[i];
        mid[i] = (l + r) * 0.5f;
        side[i] = (l - r) * 0.5f;
    }
}

void DecodeMidSide(float* left, float* right, const float* mid, const float* side, int count) {
    for (int i = 0; i < count; ++i) {
        const float m = mid[i], s = side[i];
        left[i] = m + s;
        right[i] = m - s;
    }
}

void PanStereo(float* left, float* right, int count, float pan, float step) {
    for (int i = 0; i < count; ++i) {
        const float p = pan + float(i) * step;
        // At most one of the two is above 0. With pan 0.25 and 1 on both sides, the left becomes
        // 0.75 and the right 1.25, so the sum stays 2.
        const float toLeft = p < 0 ? -p : 0.0f, toRight = p > 0 ? p : 0.0f;
        const float l = left[i], r = right[i];
        left[i] = l * (1 - toRight) + r * toLeft;
        right[i] = r * (1 - toLeft) + l * toRight;
    }
}

// The array must have room for the larger of the two counts.
void ResampleLinearInPlace(float* values, int count, int newCount) {
    // A single new value would make the step below divide by zero.
    if (newCount < 2 || count == newCount || count < 1) return;
    if (count == 1) {
        std::fill_n(values, newCount, values[0]);
        return;
    }
    // From 3 values to 5 the step is 0.5, and 0, 2, 4 become 0, 1, 2, 3, 4.
    const double step = double(count - 1) / (newCount - 1);
    const auto between = [=](int i) {
        const double x = i * step;
        const int k = int(x);
        return float((1 - (x - k)) * values[k] + (x - k) * values[k + 1]);
    };
    // Each direction reads every value before it is overwritten.
    const float last = values[count - 1];
    if (newCount < count) {
        // Squeezing reads at or beyond the place it writes, so it runs upwards.
        for (int i = 1; i < newCount - 1; ++i) values[i] = between(i);
        values[newCount - 1] = last;
    } else {
        values[newCount - 1] = last;
        // Stretching reads at or before the place it writes, so it runs downwards.
        for (int i = newCount - 2; i > 0; --i) values[i] = between(i);
    }
}
