#include "foundation/EkEnumNameTable.h"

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
    EkString complaint(message);
    complaint.ReplaceNoCase(u"{0}", text);
    throw EkException(complaint);
}
