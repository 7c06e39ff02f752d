#pragma once

#include "foundation/EkException.h"
#include "foundation/EkString.h"

#include <cstddef>
#include <span>

// The names of one enumeration, indexed by value, and the way back from a word to its value.
// Words are compared without case. What an empty or an unknown word means belongs to the table.
class EkEnumNameTable {
  public:
    // An unknown word gives `unknown`.
    constexpr EkEnumNameTable(std::span<const EkString> names, int empty, int unknown)
        : names(names), empty(empty), unknown(unknown) {}
    // An unknown word throws this message, with the word in place of "{0}".
    constexpr EkEnumNameTable(std::span<const EkString> names, int empty, const EkString& message)
        : names(names), empty(empty), message(&message) {}

    int GetCount() const { return int(names.size()); }
    // Empty for a value without a name.
    EkString GetName(int value) const {
        return value >= 0 && value < GetCount() ? names[size_t(value)] : EkString();
    }
    int Parse(std::u16string_view text) const;
    // -1 when no name is equal.
    int Find(std::u16string_view text) const;

  private:
    std::span<const EkString> names;
    int empty = 0, unknown = 0;
    const EkString* message = nullptr;
};
