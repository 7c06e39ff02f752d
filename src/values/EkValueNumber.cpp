/*
 * Does the arithmetic for numbers with a range, for whole and real types alike. Text, keys, the
 * wheel, positions and definitions each produce a number, which goes to Set. Set asks the virtual
 * Limit and writes to the binding at most once, only when the result differs, so no number passes
 * through the binding before it is limited. Derived classes change the outcome through Limit and
 * FromPosition without touching the rest.
 */
#include "values/EkValueNumber.h"

#include "foundation/EkFormatter.h"
#include "foundation/Rounding.h"
#include "io/EkXMLItem.h"

#include <algorithm>
#include <cmath>
#include <type_traits>

namespace {

template <class Number> constexpr bool IsInteger = std::is_integral_v<Number>;

// Holds each value of the number exactly, and sums without overflow.
template <class Number> using Wide = std::conditional_t<IsInteger<Number>, long double, double>;

template <class Number> Number Narrow(Wide<Number> value) {
    if constexpr (IsInteger<Number>)
        return ToInteger<Number>(value);
    else
        return Number(value);
}

template <class Number> Number ReadNumber(std::u16string_view text) {
    if constexpr (IsInteger<Number>)
        return Narrow<Number>(TextToInteger(text));
    else
        return Number(TextToReal(text));
}

} // namespace

template <class Number> EkValueNumber<Number>::EkValueNumber(EkValueBinding<Number> binding, Number minimum,
                                                             Number maximum, const EkUnit* unit)
    : minimum(minimum), maximum(maximum), unit(unit), binding(binding) {
    // Also corrects a variable that starts outside the range: 5 in a range of 0 to 1 becomes 1,
    // and so does the default.
    Set(Get());
    defaultValue = binding.Get(); // as it was given, unless it is a variable
    increment = Narrow<Number>((Wide<Number>(maximum) - minimum) / 1000);
    // Whole numbers need this: a thousandth of 0 to 127 narrows to 0, and keys would do nothing.
    // Equal ends come here too.
    if (increment <= 0) increment = 1;
    maximumIncrement = Narrow<Number>(Wide<Number>(increment) * 10);
}

template <class Number> void EkValueNumber<Number>::SetIncrements(Number fine, Number coarse) {
    const Number smaller = Narrow<Number>((Wide<Number>(maximum) - minimum) / 100);
    increment = std::min(fine, smaller);
    maximumIncrement = smaller < fine ? smaller * 10 : coarse;
}

template <class Number> Number EkValueNumber<Number>::Limit(Number number) const {
    if (number > maximum) number = maximum;
    return number >= minimum ? number : minimum; // not-a-number too
}

template <class Number> bool EkValueNumber<Number>::Set(Number number) {
    number = Limit(number);
    const bool changed = number != Get();
    if (changed) binding.Set(number);
    return changed;
}

template <class Number> bool EkValueNumber<Number>::Move(Number number) {
    // Compared before limiting: asking for 2 in a range that ends at 1 returns true while the
    // value stays at 1.
    const bool isOther = number != Get();
    Set(number);
    return isOther;
}

template <class Number> EkString EkValueNumber<Number>::GetValueString() const {
    if constexpr (IsInteger<Number>)
        return EkString::FromInteger(Get());
    else
        return EkString::FromReal(Get(), 6);
}

template <class Number> void EkValueNumber<Number>::SetValueString(std::u16string_view text) {
    if (!text.empty()) Set(ReadNumber<Number>(text));
}

template <class Number> void EkValueNumber<Number>::Store(EkXMLItem& item) const {
    if constexpr (IsInteger<Number>)
        item.SetAttributeInteger(name, Get());
    else if constexpr (std::is_same_v<Number, float>)
        item.SetAttributeFloat(name, Get());
    else
        item.SetAttributeReal(name, Get());
}

template <class Number> void EkValueNumber<Number>::LoadDefinition(const EkXMLItem& definition) {
    EkValue::LoadDefinition(definition);
    const auto read = [&](std::u16string_view attribute, Number& number) {
        const EkString* text = definition.FindAttribute(attribute);
        if (text) number = ReadNumber<Number>(*text);
        return text != nullptr;
    };
    // The range is read before anything is set, as Set limits by it; without a new value the old
    // one is brought into the new range.
    read(u"min", minimum);
    read(u"max", maximum);
    Number value = Get();
    if (read(u"default", defaultValue)) value = defaultValue;
    // A value without a default serves as both: value 5 alone makes the default 5, beside default
    // 3 it leaves that at 3.
    if (read(u"value", value) && !definition.FindAttribute(u"default")) defaultValue = value;
    Set(value);
    read(u"inc", increment);
    // Keeps the cap from falling below the fine step: inc 20 over a former cap of 10 gives 20,
    // otherwise each key would move by 10.
    if (!read(u"maxinc", maximumIncrement)) maximumIncrement = std::max(increment, maximumIncrement);
    if (const EkString* text = definition.FindAttribute(u"format")) format = *text;
}

template <class Number> const EkCharFilter::Interface& EkValueNumber<Number>::GetCharFilter() const {
    if (unit) return EkCharFilter::AllFilter; // "8 kHz", "50% left", "C#4"
    return IsInteger<Number> ? EkCharFilter::IntegerFilter : EkCharFilter::FloatFilter;
}

template <class Number> EkString EkValueNumber<Number>::Format(Number number) const {
    return unit ? unit->ToText(double(number)) : FormatText(format, number);
}

template <class Number> bool EkValueNumber<Number>::SetText(std::u16string_view text) {
    if (unit) {
        const std::optional<double> number = unit->FromText(text);
        return number && Set(Narrow<Number>(*number));
    }
    EkString trimmed(text);
    trimmed.Trim();
    EkTextScan scan(format, trimmed);
    if (scan.GetCount() != 1) return false;
    std::conditional_t<IsInteger<Number>, int64_t, double> number = 0;
    if constexpr (IsInteger<Number>)
        scan.ReadInt64(number);
    else
        scan.ReadReal(number);
    return Set(Narrow<Number>(number));
}

template <class Number> bool EkValueNumber<Number>::Increment(int direction, int acceleration) {
    double factor = std::ldexp(1.0, acceleration);
    if (IsInteger<Number>) factor = std::trunc(factor);
    // With a fine step of 1 and a cap of 10, acceleration 3 moves by 8, and 4 by 10 instead of 16.
    const auto step = std::min<Wide<Number>>(factor * Wide<Number>(increment), maximumIncrement);
    return Set(Narrow<Number>(Get() + direction * step));
}

template <class Number> bool EkValueNumber<Number>::Step(int count) {
    // For whole numbers a count of 3 still moves one step, 8 moves two and -8 two back.
    Wide<Number> steps = count;
    // One notch of a wheel brings several counts, which whole numbers would rush through.
    if (IsInteger<Number> && count != 0)
        steps = std::copysign(std::max(std::trunc(std::fabs(steps) / 4), Wide<Number>(1)), steps);
    return Set(Narrow<Number>(Get() + steps * increment));
}

template <class Number> double EkValueNumber<Number>::GetNormalized() const {
    if (minimum == maximum) return 0;
    const Wide<Number> first = minimum;
    return std::clamp(double((Get() - first) / (maximum - first)), 0.0, 1.0);
}

template <class Number> Number EkValueNumber<Number>::FromPosition(double position) const {
    const Wide<Number> first = minimum;
    // No more exact than the position is: 0.155 of 100 is 15.5, which counts as 16.
    const double way = double(maximum - first) * position;
    // Rounds the distance from the minimum, not the number itself: from -10 to 10, position 0.265
    // is 5.3 along, so 5, which gives -5. Treating -4.7 the same way would give -4.
    return Narrow<Number>(first + (IsInteger<Number> ? std::trunc(way + 0.5) : way));
}

template <class Number> bool EkValueNumber<Number>::SetNormalized(double position) {
    // Limit would turn not-a-number into the minimum, so it is refused here and the value stays.
    return !std::isnan(position) && Move(FromPosition(position));
}

template <class Number> int EkValueNumber<Number>::GetStepCount() const {
    // Both ends count: 0 to 127 has 128 steps.
    return IsInteger<Number> ? ToInteger(Wide<Number>(maximum) - minimum + 1) : 0;
}

// The template's bodies are not in the header, so a further number type needs its own line here to
// link.
template class EkValueNumber<double>;
template class EkValueNumber<float>;
template class EkValueNumber<int16_t>;
template class EkValueNumber<int32_t>;
template class EkValueNumber<int64_t>;
