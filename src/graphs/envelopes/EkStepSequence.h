#pragma once

#include <array>
#include <cstdint>

// A row of values without a generator behind it.
struct EkStepSequence {
    int32_t count = 0; // 0: nobody has used it yet
    std::array<float, 32> values{};
};
