#pragma once

#include "foundation/EkEnumerations.h"
#include "io/EkXMLItem.h"

#include <span>

// Saves settings into an element or loads them from it. Every routine that stores takes one context and is
// written once for both directions, so that saving and loading can never disagree about a key:
//
//     void Band::Store(const EkStoreContext& context) {
//         context.Real(u"Gain", gain, 0);
//         context.Flag(u"Muted", muted, false, EkStoreContext::OmitDefault);
//     }
//
//     band.Store(EkStoreContext::Saving(element));
//
// Loading gives the fallback for a missing attribute, and finite numbers whatever the text. Whether they make
// sense is for the caller to check: the document may come from anywhere.
class EkStoreContext {
  public:
    enum Omission { Always, OmitDefault }; // whether saving leaves out a value that equals the fallback

    static EkStoreContext Saving(EkXMLItem& element) { return {true, element}; }
    static EkStoreContext Loading(EkXMLItem& element) { return {false, element}; }

    const bool saving;
    EkXMLItem& element;

    void Integer(std::u16string_view key, int32_t& value, int32_t fallback, Omission omission = Always) const;
    void Real(std::u16string_view key, double& value, double fallback, Omission omission = Always) const;
    // Written as 0 or 1.
    void Flag(std::u16string_view key, bool& value, bool fallback, Omission omission = Always) const;
    void Text(std::u16string_view key, EkString& value, const EkString& fallback = {},
              Omission omission = Always) const;
    // Several numbers as attributes "Item0", "Item1" and so on. Older documents have elements of these names,
    // with the number as "value". Bytes that are 0 are left out.
    void Numbers(std::u16string_view prefix, std::span<float> values) const;
    void Bytes(std::u16string_view prefix, std::span<uint8_t> values) const;
    // A value of an enumeration, written as its name.
    void Name(std::u16string_view key, int32_t& value, const EkEnumNameTable& names, int32_t fallback,
              Omission omission = Always) const;
    template <class Enumeration> void Name(std::u16string_view key, Enumeration& value, Enumeration fallback,
                                           Omission omission = Always) const {
        int32_t number = int32_t(value);
        Name(key, number, NamesOf(value), int32_t(fallback), omission);
        value = Enumeration(number);
    }

    // The same direction in a sub-element. Saving adds it when it is missing; loading then reads fallbacks.
    EkStoreContext Item(std::u16string_view name) const { return {saving, element.GetOrAddSubItem(name)}; }

  private:
    const EkString* FindNumbered(const EkString& key) const;
    // Null when the attribute is missing.
    const EkString* Find(std::u16string_view key) const { return element.FindAttribute(key); }
    // True when the value is to be written; otherwise the attribute is gone.
    bool Writes(std::u16string_view key, bool isFallback, Omission omission) const;
};
