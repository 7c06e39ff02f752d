#pragma once

#include "foundation/EkString.h"

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

// Two upper-case digits a byte, the high half first.
EkString BytesToHex(std::span<const uint8_t> bytes);
// Either case; an odd last digit is ignored. Anything else throws "Invalid character to be converted ...".
std::vector<uint8_t> BytesFromHex(std::u16string_view digits);
// Same, from and to plain memory: `count` bytes and twice as many digits.
void WriteHexDigits(const uint8_t* bytes, size_t count, char* digits);
void ReadHexDigits(const char* digits, size_t count, uint8_t* bytes);
