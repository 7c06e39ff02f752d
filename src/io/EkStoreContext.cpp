/*
 * Moves single settings between variables and the attributes of one XML element, in the direction
 * fixed by the context. When saving, methods with an omission choice ask Writes first, which lets
 * the value through or removes the attribute. When loading, a missing attribute gives the
 * fallback, or 0 in Numbers and Bytes. An omitted value therefore comes back only if the caller
 * names the same fallback in both directions.
 */
#include "io/EkStoreContext.h"

#include <algorithm>
#include <limits>

// The element may still hold the attribute from an earlier save. Without the removal, a value that
// went from 3 back to its fallback 0 would load as 3 again.
bool EkStoreContext::Writes(std::u16string_view key, bool isFallback, Omission omission) const {
    if (!isFallback || omission == Always) return true;
    element.RemoveAttribute(key);
    return false;
}

void EkStoreContext::Integer(std::u16string_view key, int32_t& value, int32_t fallback,
                             Omission omission) const {
    if (saving) {
        if (Writes(key, value == fallback, omission)) element.SetAttributeInteger(key, value);
        return;
    }
    const EkString* const text = Find(key);
    using Limits = std::numeric_limits<int32_t>;
    // A parsed 3000000000 ends at the limit 2147483647 instead of wrapping to a negative number.
    value =
        text ? int32_t(std::clamp<int64_t>(TextToInteger(*text), Limits::min(), Limits::max())) : fallback;
}

void EkStoreContext::Real(std::u16string_view key, double& value, double fallback, Omission omission) const {
    if (saving) {
        if (Writes(key, value == fallback, omission)) element.SetAttributeReal(key, value);
        return;
    }
    const EkString* const text = Find(key);
    value = text ? TextToReal(*text) : fallback;
}

void EkStoreContext::Flag(std::u16string_view key, bool& value, bool fallback, Omission omission) const {
    int32_t number = value;
    Integer(key, number, fallback, omission);
    // Any number but 0 loads as true, so 2 does too. Saving leaves the caller's variable alone.
    if (!saving) value = number != 0;
}

void EkStoreContext::Text(std::u16string_view key, EkString& value, const EkString& fallback,
                          Omission omission) const {
    if (saving) {
        if (Writes(key, value == fallback, omission)) element.SetAttribute(key, value);
        return;
    }
    value = element.GetAttributeOrDefault(key, fallback);
}

const EkString* EkStoreContext::FindNumbered(const EkString& key) const {
    // The element form wins over an attribute of the same name. Such an element without a value
    // attribute throws instead of giving 0.
    const EkXMLItem* const old = element.FindSubItem(key);
    return old ? &old->GetRequiredAttribute(u"value") : Find(key);
}

void EkStoreContext::Numbers(std::u16string_view prefix, std::span<float> values) const {
    for (size_t i = 0; i < values.size(); ++i) {
        const EkString key = EkString(prefix) + EkString::FromInteger(int64_t(i));
        if (saving) {
            element.SetAttributeFloat(key, values[i]);
        } else {
            const EkString* const text = FindNumbered(key);
            values[i] = text ? float(TextToReal(*text)) : 0;
        }
    }
}

void EkStoreContext::Bytes(std::u16string_view prefix, std::span<uint8_t> values) const {
    for (size_t i = 0; i < values.size(); ++i) {
        const EkString key = EkString(prefix) + EkString::FromInteger(int64_t(i));
        if (saving) {
            if (Writes(key, values[i] == 0, OmitDefault)) element.SetAttributeInteger(key, values[i]);
        } else {
            const EkString* const text = FindNumbered(key);
            values[i] = text ? uint8_t(TextToInteger(*text)) : 0;
        }
    }
}

void EkStoreContext::Name(std::u16string_view key, int32_t& value, const EkEnumNameTable& names,
                          int32_t fallback, Omission omission) const {
    if (saving) {
        if (Writes(key, value == fallback, omission)) element.SetAttribute(key, names.GetName(value));
        return;
    }
    const EkString* const text = Find(key);
    value = text ? names.Parse(*text) : fallback;
}
