#pragma once

#include <array>
#include <string_view>

// A character set of one byte a character: 00 to 7F are ASCII.
struct EightBitSet {
    std::array<std::u16string_view, 6> names; // the first one, then others for the same set
    std::array<char16_t, 128> characters;     // of the bytes 80 to FF; U+FFFD where there is none
};

extern const EightBitSet eightBitSets[27];
