#pragma once

#include "io/EkXMLItem.h"

#include <algorithm>
#include <climits>

// Attributes of a definition. What is missing leaves the value alone.

inline void ReadText(const EkXMLItem& element, std::u16string_view name, EkString& value) {
    if (const EkString* const text = element.FindAttribute(name)) value = *text;
}

inline void ReadInteger(const EkXMLItem& element, std::u16string_view name, int& value) {
    if (const EkString* const text = element.FindAttribute(name))
        value = int(std::clamp<int64_t>(TextToInteger(*text), INT_MIN, INT_MAX));
}

// A length, or how many of them: more than any screen has room for, but their products can't overflow.
inline void ReadExtent(const EkXMLItem& element, std::u16string_view name, int& value) {
    ReadInteger(element, name, value);
    value = std::clamp(value, -30'000, 30'000);
}

inline void ReadReal(const EkXMLItem& element, std::u16string_view name, double& value) {
    if (const EkString* const text = element.FindAttribute(name)) value = TextToReal(*text);
}

// 0 or 1; of other numbers the lowest bit counts.
inline void ReadFlag(const EkXMLItem& element, std::u16string_view name, bool& value) {
    if (const EkString* const text = element.FindAttribute(name)) value = TextToInteger(*text) & 1;
}
