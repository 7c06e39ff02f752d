/*
 * Turns bytes into hexadecimal digits and back, for 8-bit and 16-bit characters alike. Two
 * templates do the work; the public functions only size the result or pass on the caller's memory.
 */
#include "io/Hexadecimal.h"

#include "foundation/EkException.h"

#include <array>

namespace {

constexpr char hexDigits[] = "0123456789ABCDEF";

constexpr std::array<uint8_t, 256> digitValues = [] {
    std::array<uint8_t, 256> values{};
    values.fill(0xFF);
    for (uint8_t i = 0; i < 16; ++i) {
        values[uint8_t(hexDigits[i])] = i;
        // Adding 32 turns 'A' (65) into 'a' (97), so both cases get the same value.
        if (i > 9) values[uint8_t(hexDigits[i] + 32)] = i;
    }
    return values;
}();

template <class Character> void Encode(const uint8_t* bytes, size_t count, Character* digits) {
    for (size_t i = 0; i < count; ++i) {
        digits[2 * i] = Character(hexDigits[bytes[i] >> 4]);
        digits[2 * i + 1] = Character(hexDigits[bytes[i] & 15]);
    }
}

template <class Character> void Decode(const Character* digits, size_t count, uint8_t* bytes) {
    const auto value = [](Character digit) -> unsigned {
        // A plain char can be negative and would index before the table; wider characters from 256
        // on count as no digit.
        const auto code = std::make_unsigned_t<Character>(digit);
        return code < 256 ? digitValues[code] : 0xFF;
    };
    for (size_t i = 0; i < count; ++i) {
        const unsigned high = value(digits[2 * i]), low = value(digits[2 * i + 1]);
        // One test covers both digits, as 0xFF in either keeps the result above 15: "4G" gives 4 |
        // 255 = 255. Bytes before the bad pair are already written by then.
        if ((high | low) > 15) throw EkException(u"Invalid character to be converted to a number.");
        bytes[i] = uint8_t(high << 4 | low);
    }
}

} // namespace

EkString BytesToHex(std::span<const uint8_t> bytes) {
    std::u16string digits(2 * bytes.size(), u'\0');
    Encode(bytes.data(), bytes.size(), digits.data());
    return EkString(digits);
}

std::vector<uint8_t> BytesFromHex(std::u16string_view digits) {
    std::vector<uint8_t> bytes(digits.size() / 2);
    Decode(digits.data(), bytes.size(), bytes.data());
    return bytes;
}

void WriteHexDigits(const uint8_t* bytes, size_t count, char* digits) { Encode(bytes, count, digits); }
void ReadHexDigits(const char* digits, size_t count, uint8_t* bytes) { Decode(digits, count, bytes); }
