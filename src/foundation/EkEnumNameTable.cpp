/*
 * Finds a word's value by linear search, so the first of several equal names wins, and settles
 * what an empty or unknown word gives.
 */
#include "foundation/EkEnumNameTable.h"

#include "foundation/EkFormatter.h"

int EkEnumNameTable::Find(std::u16string_view text) const {
    for (int i = 0; i < count; ++i)
        if (CompareTextNoCase(names[size_t(i)], text) == 0) return i;
    return -1;
}

int EkEnumNameTable::Parse(std::u16string_view text) const {
    if (text.empty()) return empty;
    const int value = Find(text);
    if (value >= 0) return value;
    if (message.empty()) return unknown;
    throw EkException(FormatText(message, text));
}
