#pragma once

#include <emmintrin.h>

#include <cmath>
#include <cstring>

// Arithmetic on four floats or two doubles at once. The compiler knows + - * / < and ?: for these types; the
// functions are right within a few units in the last place.
using Float4 [[gnu::vector_size(16)]] = float;
using Double2 [[gnu::vector_size(16)]] = double;

extern "C" {
Float4 _ZGVbN4v_tanhf(Float4);
Float4 _ZGVbN4v_atanf(Float4);
Double2 _ZGVbN2v_log(Double2);
Double2 _ZGVbN2v_exp(Double2);
}

inline Float4 Tanh(Float4 value) { return _ZGVbN4v_tanhf(value); }
inline Float4 Atan(Float4 value) { return _ZGVbN4v_atanf(value); }
inline Float4 Sqrt(Float4 value) { return _mm_sqrt_ps(value); }
inline Float4 Min(Float4 a, Float4 b) { return _mm_min_ps(a, b); }
inline Float4 Max(Float4 a, Float4 b) { return _mm_max_ps(a, b); }
inline Float4 Abs(Float4 value) { return _mm_andnot_ps(_mm_set1_ps(-0.0f), value); }
inline Float4 CopySign(Float4 level, Float4 sign) {
    return _mm_or_ps(level, _mm_and_ps(_mm_set1_ps(-0.0f), sign));
}

// Logarithms and exponentials are most of what a detector does. Those of the C library take a third longer,
// and a loop that calls them loses its registers.

// Of positive numbers that are not denormal.
inline Float4 Log(Float4 value) {
    // value = (1 + f) * 2^exponent, with f between -1/3 and 1/3.
    const __m128i bits = _mm_castps_si128(value), twoThirds = _mm_set1_epi32(0x3f2aaaab);
    const __m128i exponent = _mm_srai_epi32(_mm_sub_epi32(bits, twoThirds), 23);
    const Float4 f = Float4(_mm_castsi128_ps(_mm_sub_epi32(bits, _mm_slli_epi32(exponent, 23)))) - 1;
    const Float4 square = f * f, low = -0.49999833f + f * 0.33338043f,
                 middle = -0.25014341f + f * 0.19784345f,
                 high = -0.16307449f + f * 0.17194307f - square * 0.15918624f;
    return f + (square * (low + square * (middle + square * high)) + _mm_cvtepi32_ps(exponent) * 0.69314718f);
}

// Limited to what a float can hold.
inline Float4 Exp(Float4 value) {
    value = Min(Max(value, Float4{} - 87), Float4{} + 88);
    // value = exponent * log 2 + rest. The first part of log 2 is exact after the product.
    const __m128i exponent = _mm_cvtps_epi32(value * 1.44269504f);
    const Float4 whole = _mm_cvtepi32_ps(exponent);
    const Float4 rest = (value - whole * 0.693145752f) - whole * 1.42860677e-06f, square = rest * rest;
    const Float4 low = 0.49999148f + rest * 0.16666457f, high = 0.041898277f + rest * 0.0083746407f;
    const Float4 power = 1 + (rest + square * (low + square * high));
    return _mm_castsi128_ps(_mm_add_epi32(_mm_castps_si128(power), _mm_slli_epi32(exponent, 23)));
}

inline Double2 Log(Double2 value) { return _ZGVbN2v_log(value); }
inline Double2 Exp(Double2 value) { return _ZGVbN2v_exp(value); }
inline Double2 Sqrt(Double2 value) { return _mm_sqrt_pd(value); }

// The one-value forms, for code that is written once for both.
inline double Tanh(double value) { return std::tanh(value); }
inline double Atan(double value) { return std::atan(value); }
inline double Min(double a, double b) { return a < b ? a : b; }
inline double Max(double a, double b) { return a > b ? a : b; }

// output[i] = function(input[i]), four at a time. Both may be one buffer.
template <class Function>
void MapFloats(const float* input, float* output, int count, const Function& function) {
    int i = 0;
    for (; i + 4 <= count; i += 4) _mm_storeu_ps(output + i, function(Float4(_mm_loadu_ps(input + i))));
    if (i >= count) return;
    Float4 rest = {};
    std::memcpy(&rest, input + i, size_t(count - i) * sizeof(float));
    rest = function(rest);
    std::memcpy(output + i, &rest, size_t(count - i) * sizeof(float));
}
