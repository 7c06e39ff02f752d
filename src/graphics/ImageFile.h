#pragma once

#include "foundation/EkStream.h"

#include <algorithm>
#include <vector>

// Pictures from outside may have so many pixels a side: a file of a few bytes can claim any size.
constexpr int largestImageSide = 4096;

// The rest of the stream, as far as a picture of the largest size can reach uncompressed.
inline std::vector<uint8_t> ReadImageFile(EkStream& stream) {
    constexpr size_t most = size_t(largestImageSide) * largestImageSide * 4 + 4096;
    std::vector<uint8_t> bytes;
    for (size_t part = 1 << 14; part > 0; part = std::min(bytes.size(), most - bytes.size())) {
        const size_t before = bytes.size();
        bytes.resize(before + part);
        const auto count = size_t(stream.Read(&bytes[before], int64_t(part)));
        bytes.resize(before + count);
        if (count < part) break;
    }
    return bytes;
}
