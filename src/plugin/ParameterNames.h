#pragma once

#include "foundation/EkString.h"

#include <map>
#include <vector>

// Finds host parameters by their full names, which settings and projects store. Case does not matter, and of
// equal names the first one is found.
class ParameterNames {
  public:
    ParameterNames() = default;
    explicit ParameterNames(std::vector<EkString> names);

    int GetCount() const { return int(names.size()); }
    const EkString& Get(int index) const { return names[size_t(index)]; }
    // -1 when there is none. The names of the first band may come without "Band 1".
    int Find(std::u16string_view name) const { return Find(byName, name); }
    // Also understands how older versions wrote the names.
    int FindOld(std::u16string_view name) const;
    // And takes the most similar one at last.
    int FindSimilar(std::u16string_view name) const;

  private:
    using Table = std::map<EkString, int, EkTextLess>;
    static int Find(const Table& table, std::u16string_view name);
    bool MayBeKnown(std::u16string_view name) const { return !name.empty() && name.size() <= longestName; }

    // A word of a name, by number: words that are the same, and those that differ in case alone. -1: no name
    // has it.
    struct Word {
        int same, alike;
    };
    using Words = std::vector<Word>;
    struct CompareExactly {
        bool operator()(const EkString& a, const EkString& b) const { return EkString::Compare(a, b) < 0; }
    };

    std::vector<EkString> names;
    size_t longestName = 0;    // letters; longer texts of a damaged document would only cost time
    Table byName, byPlainName; // the latter without dashes
    std::vector<Words> words;  // of each name
    std::map<EkString, int, CompareExactly> sameWords;
    Table alikeWords;
};
