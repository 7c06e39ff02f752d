/*
 * Keeps an index into a table of names; text and positions are turned into an index first, and Set
 * then limits it and writes only a real change to the binding.
 */
#include "values/EkValueList.h"

#include "io/EkXMLItem.h"

#include <algorithm>
#include <cmath>

// The names are built from the member, not the argument, so texts must be declared before them.
EkValueList::EkValueList(EkValueBinding<int32_t> binding, std::span<const EkString> texts)
    : binding(binding), texts(texts.begin(), texts.end()), names(this->texts, -1, -1) {
    Clamp();
    defaultIndex = Get();
}

EkValueList::EkValueList(EkValueBinding<int32_t> binding, const EkEnumNameTable& names)
    : binding(binding), names(names) {
    Clamp();
    defaultIndex = Get();
}

bool EkValueList::Set(int64_t index) {
    // Zero is applied last, so an empty table gives 0 instead of -1.
    const int limited = int(std::max<int64_t>(std::min<int64_t>(index, GetStepCount() - 1), 0));
    const bool changed = limited != Get();
    if (changed) binding.Set(limited);
    return changed;
}

bool EkValueList::Move(int index) {
    // At the last of 3 texts, asking for index 7 keeps 2 but returns true.
    const bool isOther = index != Get();
    Set(index);
    return isOther;
}

void EkValueList::LoadDefinition(const EkXMLItem& definition) {
    EkValue::LoadDefinition(definition);
    const EkString *initial = definition.FindAttribute(u"default"),
                   *value = definition.FindAttribute(u"value");
    if (initial || value) {
        // The default is read back after SetText, so a refused text leaves the present choice as
        // the default.
        SetText(initial ? *initial : *value);
        defaultIndex = Get();
        if (value) SetText(*value);
    }
}

double EkValueList::GetNormalized() const {
    return GetStepCount() > 1 ? double(Get()) / (GetStepCount() - 1) : 0;
}

bool EkValueList::SetNormalized(double position) {
    return !std::isnan(position) && Move(FromPosition(position));
}

bool EkValueList::SetText(std::u16string_view text) {
    // An empty text may be one of the owner's own; for an enumeration it means what its table says.
    const int index = texts.empty() ? names.Parse(text) : names.Find(text);
    return index >= 0 && Set(index);
}
