#pragma once

#include "foundation/EkList.h"
#include "foundation/EkString.h"

#include <vector>

struct EkAttribute {
    EkString name, value;
};

// Attributes in the order of their names, which are compared without case and accents.
class EkAttributeList {
  public:
    EkAttributeList() = default;
    // As read from a document. Of names that are equal the last one counts.
    explicit EkAttributeList(std::vector<EkAttribute> unsorted);

    int GetCount() const { return int(attributes.size()); }
    bool IsEmpty() const { return attributes.empty(); }
    auto begin() const { return attributes.begin(); }
    auto end() const { return attributes.end(); }

    // Null when there is none. Valid until the list changes.
    const EkString* Find(std::u16string_view name) const;
    // The empty text when there is none.
    EkString Get(std::u16string_view name, const EkString& missing = {}) const;
    // A name that is there keeps the letters it was first set with.
    void Set(std::u16string_view name, EkString value);
    void Remove(std::u16string_view name);
    void Clear() { attributes.clear(); }

  private:
    std::vector<EkAttribute>::const_iterator Place(std::u16string_view name) const;

    std::vector<EkAttribute> attributes;
};
