/*
 * Gives stepped and logarithmic numbers their own rounding and position formulas, which the
 * inherited Set and SetNormalized then apply.
 */
#include "values/EkUnitValues.h"

#include "foundation/Rounding.h"
#include "io/EkXMLItem.h"

#include <algorithm>
#include <cmath>

EkValueStepDouble::EkValueStepDouble(EkValueBinding<double> binding, double step, double minimum,
                                     double maximum, const EkUnit* unit)
    : EkValueNumber(binding, minimum, maximum, unit), step(step) {
    SetIncrements(step, 10 * step);
}

double EkValueStepDouble::Limit(double number) const {
    // The range limits last, so its ends stay reachable: with step 0.3 and maximum 1, 1.1 becomes
    // 1.2, then 1.
    return EkValueNumber::Limit(step > 0 ? RoundHalfUp(number / step) * step : number);
}

void EkValueStepDouble::LoadDefinition(const EkXMLItem& definition) {
    // Comes first because the inherited part already sets the value, which Limit rounds.
    if (const EkString* text = definition.FindAttribute(u"step")) step = TextToReal(*text);
    EkValueNumber::LoadDefinition(definition);
}

double EkValueFrequency::GetNormalized() const {
    // From 20 to 20000, 200 lies at log(10) / log(1000), a third.
    return minimum == maximum ? 1 : std::log(Get() / minimum) / std::log(maximum / minimum);
}

double EkValueFrequency::FromPosition(double position) const {
    return minimum * std::pow(maximum / minimum, position);
}

bool EkValueFrequency::Step(int count) {
    return SetNormalized(std::clamp(GetNormalized() + count * 0.001, 0.0, 1.0));
}
