/*
 * Keeps attributes in a vector sorted by name, without duplicates, so that lookups are binary
 * searches. The constructor establishes that order; Set and Remove keep it by working at the
 * position Place finds. Sorting and searching both use CompareTextNoCase, since a search by
 * another order would miss entries.
 */
#include "io/EkAttributeList.h"

#include <algorithm>

EkAttributeList::EkAttributeList(std::vector<EkAttribute> unsorted) : attributes(std::move(unsorted)) {
    const auto less = [](const EkAttribute& a, const EkAttribute& b) {
        return CompareTextNoCase(a.name, b.name) < 0;
    };
    // True for equal names too, so that a duplicate also sends the list through the sorting below.
    const auto notRising = [&](const EkAttribute& a, const EkAttribute& b) { return !less(a, b); };
    // What this system wrote is in order already.
    if (std::adjacent_find(attributes.begin(), attributes.end(), notRising) == attributes.end()) return;
    // Reversed, the last of equal names comes first; the stable sort keeps it there and unique
    // spares it: a=1, B=2, A=3 becomes A=3, B=2.
    std::reverse(attributes.begin(), attributes.end());
    std::stable_sort(attributes.begin(), attributes.end(), less);
    // Written out again, the others would come to count.
    const auto rest = std::unique(attributes.begin(), attributes.end(),
                                  [&](const auto& a, const auto& b) { return !less(a, b); });
    attributes.erase(rest, attributes.end());
}

// Gives the first entry not below the name: the match, or where it would be inserted, perhaps the
// end.
std::vector<EkAttribute>::const_iterator EkAttributeList::Place(std::u16string_view name) const {
    return std::lower_bound(attributes.begin(), attributes.end(), name,
                            [](const EkAttribute& attribute, std::u16string_view key) {
                                return CompareTextNoCase(attribute.name, key) < 0;
                            });
}

const EkString* EkAttributeList::Find(std::u16string_view name) const {
    const auto place = Place(name);
    return place != attributes.end() && CompareTextNoCase(place->name, name) == 0 ? &place->value : nullptr;
}

EkString EkAttributeList::Get(std::u16string_view name, const EkString& missing) const {
    const EkString* const value = Find(name);
    return value ? *value : missing;
}

void EkAttributeList::Set(std::u16string_view name, EkString value) {
    const auto place = attributes.begin() + (Place(name) - attributes.begin());
    if (place != attributes.end() && CompareTextNoCase(place->name, name) == 0)
        place->value = std::move(value);
    else
        attributes.insert(place, {EkString(name), std::move(value)});
}

void EkAttributeList::Remove(std::u16string_view name) {
    if (Find(name)) attributes.erase(Place(name));
}
