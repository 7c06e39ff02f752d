#include "plugin/BlockKernels.h"

#include <bit>
#include <cstdint>

void CopyFinite(float* __restrict output, const float* __restrict input, int frames) {
    constexpr uint32_t exponent = 0x7f800000; // all ones: infinite or not a number
    for (int i = 0; i < frames; ++i) {
        const uint32_t bits = std::bit_cast<uint32_t>(input[i]);
        output[i] = std::bit_cast<float>((bits & exponent) == exponent ? 0 : bits) + 1e-15f;
    }
}
