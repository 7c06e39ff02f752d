/*
 * Copies samples and replaces impossible ones with one integer comparison: without the sign, float
 * bits order like magnitudes, with infinities and NaN on top.
 */
#include "plugin/BlockKernels.h"

#include <bit>
#include <cstdint>

void CopySane(float* __restrict output, const float* __restrict input, int frames) {
    constexpr int32_t sign = INT32_MIN, loudest = std::bit_cast<int32_t>(1e6f);
    for (int i = 0; i < frames; ++i) {
        const int32_t bits = std::bit_cast<int32_t>(input[i]);
        output[i] = std::bit_cast<float>((bits & ~sign) > loudest ? 0 : bits) + 1e-15f;
    }
}
