#pragma once

#include "foundation/EkException.h"
#include "foundation/EkString.h"

#include <cstddef>
#include <span>

// The names of one enumeration, indexed by value, and the way back from a word to its value.
// Words are compared without case. What an empty or an unknown word means belongs to the table.
class EkEnumNameTable {
  public:
    // An unknown word gives `unknown`. Only the first `count` names can be chosen and read back.
    constexpr EkEnumNameTable(std::span<const EkString> names, int empty, int unknown, int count = -1)
        : names(names), count(count < 0 ? int(names.size()) : count), empty(empty), unknown(unknown) {}
    // An unknown word throws this message, a text of the program, with the word in place of "{0}".
    constexpr EkEnumNameTable(std::span<const EkString> names, int empty, std::u16string_view message)
        : names(names), count(int(names.size())), empty(empty), message(message) {}

    int GetCount() const { return count; }
    // Empty for a value without a name.
    EkString GetName(int value) const {
        return value >= 0 && size_t(value) < names.size() ? names[size_t(value)] : EkString();
    }
    int Parse(std::u16string_view text) const;
    // -1 when no name is equal.
    int Find(std::u16string_view text) const;

  private:
    std::span<const EkString> names;
    int count = 0, empty = 0, unknown = 0;
    std::u16string_view message;
};
