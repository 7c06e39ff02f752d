#pragma once

#include <emmintrin.h>

#include <cmath>
#include <cstring>

// Arithmetic on four floats or two doubles at once. The compiler knows + - * / < and ?: for these types; the
// functions are those of the C library, within a few units in the last place.
using Float4 [[gnu::vector_size(16)]] = float;
using Double2 [[gnu::vector_size(16)]] = double;

extern "C" {
Float4 _ZGVbN4v_logf(Float4);
Float4 _ZGVbN4v_expf(Float4);
Float4 _ZGVbN4v_tanhf(Float4);
Float4 _ZGVbN4v_atanf(Float4);
Double2 _ZGVbN2v_log(Double2);
Double2 _ZGVbN2v_exp(Double2);
}

inline Float4 Log(Float4 value) { return _ZGVbN4v_logf(value); }
inline Float4 Exp(Float4 value) { return _ZGVbN4v_expf(value); }
inline Float4 Tanh(Float4 value) { return _ZGVbN4v_tanhf(value); }
inline Float4 Atan(Float4 value) { return _ZGVbN4v_atanf(value); }
inline Float4 Sqrt(Float4 value) { return _mm_sqrt_ps(value); }
inline Float4 Min(Float4 a, Float4 b) { return _mm_min_ps(a, b); }
inline Float4 Max(Float4 a, Float4 b) { return _mm_max_ps(a, b); }
inline Float4 Abs(Float4 value) { return _mm_andnot_ps(_mm_set1_ps(-0.0f), value); }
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
