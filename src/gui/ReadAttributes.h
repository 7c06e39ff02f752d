#pragma once

#include "io/EkXMLItem.h"

// Attributes of a definition. What is missing leaves the value alone.

inline void ReadText(const EkXMLItem& element, std::u16string_view name, EkString& value) {
    if (const EkString* const text = element.FindAttribute(name)) value = *text;
}

inline void ReadInteger(const EkXMLItem& element, std::u16string_view name, int& value) {
    if (const EkString* const text = element.FindAttribute(name)) value = int(TextToInteger(*text));
}

inline void ReadReal(const EkXMLItem& element, std::u16string_view name, double& value) {
    if (const EkString* const text = element.FindAttribute(name)) value = TextToReal(*text);
}

// 0 or 1; of other numbers the lowest bit counts.
inline void ReadFlag(const EkXMLItem& element, std::u16string_view name, bool& value) {
    if (const EkString* const text = element.FindAttribute(name)) value = TextToInteger(*text) & 1;
}
