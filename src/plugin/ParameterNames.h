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

    std::vector<EkString> names;
    Table byName, byPlainName; // the latter without dashes
};
