#include "foundation/EkEnumNameTable.h"

int EkEnumNameTable::Find(std::u16string_view text) const {
    for (size_t i = 0; i < names.size(); ++i)
        if (CompareTextNoCase(names[i], text) == 0) return int(i);
    return -1;
}

int EkEnumNameTable::Parse(std::u16string_view text) const {
    if (text.empty()) return empty;
    const int value = Find(text);
    if (value >= 0) return value;
    if (!message) return unknown;
    EkString complaint = *message;
    complaint.ReplaceNoCase(u"{0}", text);
    throw EkException(complaint);
}
