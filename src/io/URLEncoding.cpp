/*
 * Escapes text for URLs character by character, with the path and value functions each passing
 * Encoded their own test for what may stay plain.
 */
#include "io/URLEncoding.h"

#include "foundation/UTF8.h"
#include "io/Hexadecimal.h"

namespace {

template <class Plain> EkString Encoded(std::u16string_view text, Plain&& isPlain) {
    EkString result;
    for (char16_t c : text) {
        if (isPlain(c)) {
            result += c;
            continue;
        }
        const auto low = uint8_t(c);
        result += u'%';
        result += BytesToHex({&low, 1}).View();
    }
    return result;
}

} // namespace

EkString EkURLEncodePath(std::u16string_view text) {
    // As a signed byte, 128 to 255 turn negative, so one comparison catches them along with 0 to
    // 32: 233 becomes -23 and is escaped.
    return Encoded(text, [](char16_t c) { return int8_t(c) > 32; });
}

EkString EkURLEncodeValue(std::u16string_view text) {
    return Encoded(text, [](char16_t c) {
        return (c >= u'a' && c <= u'z') || (c >= u'A' && c <= u'Z') || (c >= u'0' && c <= u'9');
    });
}

std::u16string UTF8AsCharacters(std::u16string_view text) {
    std::string bytes;
    AppendUTF8(bytes, text);
    std::u16string characters;
    for (const char byte : bytes) characters += char16_t(uint8_t(byte));
    return characters;
}
