#pragma once

#include <string>
#include <string_view>

// Reads UTF-8 piece by piece. A broken or overlong sequence, or one beyond U+10FFFF, gives one U+FFFD, and
// the byte that broke it is read afresh. Bytes that begin no sequence, one that the end of the data cuts, and
// byte-order marks are dropped.
class UTF8Decoder {
  public:
    // Hands the UTF-16 units that a byte completes to `put`.
    template <class Put> void Decode(unsigned char byte, Put&& put) {
        if (expected > 0) {
            if ((byte & 0xC0) == 0x80) {
                value = value << 6 | (byte & 0x3F);
                if (--expected == 0) Complete(put);
                return;
            }
            expected = 0;
            put(char16_t(0xFFFD));
        }
        if (byte < 0x80)
            put(char16_t(byte));
        else if (byte >= 0xC0 && byte < 0xE0)
            Begin(byte & 0x1F, 1, 0x80);
        else if (byte >= 0xE0 && byte < 0xF0)
            Begin(byte & 0x0F, 2, 0x800);
        else if (byte >= 0xF0 && byte < 0xF8)
            Begin(byte & 0x07, 3, 0x10000);
    }

  private:
    void Begin(char32_t bits, int more, char32_t lowest) {
        value = bits;
        expected = more;
        least = lowest;
    }

    template <class Put> void Complete(Put&& put) {
        if (value < least || value > 0x10FFFF)
            put(char16_t(0xFFFD));
        else if (value >= 0x10000) {
            put(char16_t(0xD800 + ((value - 0x10000) >> 10)));
            put(char16_t(0xDC00 + ((value - 0x10000) & 0x3FF)));
        } else if (value != 0xFEFF)
            put(char16_t(value));
    }

    char32_t value = 0, least = 0;
    int expected = 0;
};

// Half of a surrogate pair without the other half is dropped.
void AppendUTF8(std::string& target, std::u16string_view text);
