/*
 * Writes and reads a value as one attribute and converts between step numbers and positions, with
 * the range left to the derived classes.
 */
#include "values/EkValue.h"

#include "foundation/Rounding.h"
#include "io/EkXMLItem.h"

void EkStorable::Store(EkXMLItem& item) const { item.SetAttribute(name, GetValueString()); }

void EkStorable::Load(const EkXMLItem& item) {
    if (const EkString* text = item.FindAttribute(name))
        SetValueString(*text);
    else
        SetDefault();
}

void EkValue::LoadDefinition(const EkXMLItem& definition) {
    if (const EkString* id = definition.FindAttribute(u"id")) name = *id;
}

double EkValue::StepToPosition(int step) const {
    const int count = GetStepCount();
    return count > 1 ? double(step) / (count - 1) : 0;
}

int EkValue::GetStep() const {
    const int count = GetStepCount();
    // Undoes StepToPosition: of 5 steps, number 3 lies at 0.75, and 0.75 * 4 is 3 again.
    return count > 1 ? ToInteger(RoundHalfUp(GetNormalized() * (count - 1))) : 0;
}
