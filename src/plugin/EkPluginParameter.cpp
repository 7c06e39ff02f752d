/*
 * Keeps a parameter's value in the member that its type calls for, and translates it between
 * range, position, text and stored attribute. Positions, random draws and loaded numbers all end
 * in SetValue, which refuses not-a-number and limits the rest. The number and switch members are
 * shared between threads without a lock, through LoadShared and StoreShared, while smoothed is
 * plain state that Randomize and TakeRamp change under the processing lock. The Define functions
 * fill a record with plain assignments, so they have to run before other threads can reach it.
 */
#include "plugin/EkPluginParameter.h"

#include "foundation/EkFormatter.h"
#include "foundation/RandomState.h"
#include "foundation/Rounding.h"
#include "io/EkStoreContext.h"
#include "values/EkUnit.h"

#include <algorithm>
#include <cmath>

namespace {

// The order counts: FormatValue picks the word by a comparison that is 0 or 1, and ParseValue
// returns the place of the word as the value.
constexpr EkString switchNames[] = {u"Off", u"On"};

double Bend(double position, EkPluginParameter::Curve curve) {
    if (curve == EkPluginParameter::Linear) return position;
    const double square = position * position;
    return curve == EkPluginParameter::Square ? square : square * square;
}

// Undoes Bend. With FourthPower, position 0.5 bends to 0.0625, and two square roots lead back to
// 0.5.
double Straighten(double fraction, EkPluginParameter::Curve curve) {
    if (curve == EkPluginParameter::Linear) return fraction;
    const double root = std::sqrt(fraction);
    return curve == EkPluginParameter::Square ? root : std::sqrt(root);
}

} // namespace

double EkPluginParameter::GetOtherValue() const {
    switch (type) {
    case Integer:
    case Enumeration:
        return LoadShared(integer);
    case Bool:
        return LoadShared(on);
    case Group:
        return groupSwitch && LoadShared(*groupSwitch);
    default:
        return 0;
    }
}

void EkPluginParameter::SetValue(double value) {
    // Must come before the clamp, which would let not-a-number through.
    if (std::isnan(value)) return;
    const double limited = std::clamp(value, minimum, maximum);
    switch (type) {
    case Real:
        StoreShared(real, limited);
        break;
    case Integer:
    case Enumeration:
        StoreShared(integer, ToInteger(RoundHalfUp(limited)));
        break;
    case Bool:
        StoreShared(on, limited >= 0.5);
        break;
    case Group:
        if (groupSwitch) StoreShared(*groupSwitch, limited >= 0.5);
        break;
    default:
        break;
    }
}

void EkPluginParameter::SetPosition(double position) {
    if (!std::isnan(position)) SetValue(FromPosition(position));
}

double EkPluginParameter::ToPosition(double value) const {
    // Written as a negation so that an empty range and a limit that is not-a-number both leave
    // here, before the division.
    if (!(maximum > minimum)) return 0;
    return Straighten(std::clamp((value - minimum) / (maximum - minimum), 0.0, 1.0), curve);
}

double EkPluginParameter::FromPosition(double position) const {
    position = ClampNumber(position, 0, 1);
    // Each name takes the same part of the way, the first and the last one too.
    if (type == Enumeration)
        return std::clamp(RoundHalfUp(double(names.size()) * position - 0.5), minimum, maximum);
    const double value = minimum + Bend(position, curve) * (maximum - minimum);
    return type == Real ? value : RoundHalfUp(value);
}

EkString EkPluginParameter::FormatValue(double value) const {
    // A unit takes precedence over the type, here and in ParseValue, so that what is shown can
    // also be read back.
    if (unit) return unit->ToText(value);
    const int32_t whole = ToInteger(RoundHalfUp(value));
    switch (type) {
    case Real:
        return format.IsEmpty() ? EkString::FromReal(value, 6) : FormatText(format, value);
    case Integer:
        return format.IsEmpty() ? EkString::FromInteger(whole) : FormatText(format, whole);
    case Enumeration:
        return whole >= 0 && size_t(whole) < names.size() ? names[size_t(whole)] : EkString();
    case Bool:
    case Group:
        return switchNames[value >= 0.5];
    default:
        return {};
    }
}

std::optional<double> EkPluginParameter::ParseValue(std::u16string_view request) const {
    if (unit) return unit->FromText(request);
    // The place of the matching word is the value, so "on" gives 1 in any case of letters. For
    // switches a text that is neither word is then read as a number. The result is not limited
    // here; SetValue does that.
    const auto find = [&](std::span<const EkString> words) -> std::optional<double> {
        EkString typed(request);
        typed.Trim();
        for (size_t i = 0; i < words.size(); ++i)
            if (CompareTextNoCase(words[i], typed) == 0) return double(i);
        return {};
    };
    switch (type) {
    case Integer:
        return double(TextToInteger(request));
    case Enumeration:
        return find(names).value_or(0);
    case Bool:
    case Group:
        return find(switchNames).value_or(TextToReal(request));
    default:
        return TextToReal(request);
    }
}

void EkPluginParameter::Randomize(bool forced, double amount) {
    if (!forced && !Has(Randomisable)) return;
    const bool full = amount >= 1;
    const double range = maximum - minimum;
    switch (type) {
    case Real: {
        const double draw = DrawRandomFraction();
        // The move is made in positions, so the curve shapes it: from 0.5 with amount 0.1 a draw
        // between 0 and 1 lands between 0.4 and 0.6. FromPosition catches what goes past the ends.
        const double position = full ? draw : GetPosition() + amount * (2 * draw - 1);
        const double value = FromPosition(position);
        SetValue(Has(WholeNumber) ? RoundHalfUp(value) : value);
        break;
    }
    case Integer:
    case Enumeration: {
        // An enumeration of four names has a range of 3 but four choices. The floor of draw * 4
        // gives each index an equal share.
        const double draw = DrawRandomFraction(), count = type == Enumeration ? range + 1 : range;
        if (full)
            SetValue(type == Enumeration ? std::floor(draw * count) : minimum + draw * count);
        else
            SetValue(GetValue() + RoundHalfUp(amount * count * (2 * draw - 1)));
        break;
    }
    case Bool:
    case Group:
        // A switch cannot move part of the way, so a smaller amount leaves it alone.
        if (HasValue() && amount >= 0.5) SetValue(DrawRandomBits() & 1);
        break;
    default:
        break;
    }
    // Without this the next TakeRamp would glide from the old value to the drawn one; now the
    // change takes effect at once. The caller therefore needs the processing lock.
    smoothed = GetValue();
}

// Call it once for each block, with frames above 0, since it moves smoothed on to the new value.
// From 0 to 1 in 4 frames the step is 0.25 and the frames get 0, 0.25, 0.5 and 0.75; the next
// block starts at 1.
bool EkPluginParameter::TakeRamp(int frames, double& start, double& step) {
    const double value = EffectiveValue();
    const bool ramps = value != smoothed;
    start = smoothed;
    step = ramps ? (value - smoothed) / frames : 0;
    smoothed = value;
    return ramps;
}

void EkPluginParameter::Store(const EkStoreContext& context, bool inGroup) {
    EkString key = EkString(u"parameter") + id;
    if (inGroup) key.TrimRightBlanksAndDigits();
    // Has to precede the HasValue test, which a text does not pass.
    if (type == Text) return context.Text(key, text);
    if (!HasValue()) return;
    // The context works on these copies, one for each kind of attribute. The branches bring the
    // result back into value, so that one SetValue at the end serves all types.
    double value = GetValue();
    int32_t whole = int32_t(value);
    bool state = value != 0;
    switch (type) {
    case Real:
        context.Real(key, value, defaultValue);
        break;
    case Enumeration: {
        // Older documents have the index only.
        const EkString nameKey = key + u"Enum";
        // Saving writes the name alone. Loading prefers it to the index, because a name still fits
        // when the order of the entries has changed.
        if (context.saving || context.element.FindAttribute(nameKey)) {
            const EkEnumNameTable table(names, int(defaultValue), int(defaultValue));
            context.Name(nameKey, whole, table, whole);
        } else {
            context.Integer(key, whole, int32_t(defaultValue));
        }
        value = whole;
        break;
    }
    case Integer:
        context.Integer(key, whole, int32_t(defaultValue));
        value = whole;
        break;
    default:
        context.Flag(key, state, defaultValue != 0);
        value = state;
    }
    // A number from a document may lie outside today's range, and is limited here.
    if (!context.saving) SetValue(value);
}

// The base of the other Define functions, which call it first and then replace the type. Flags,
// curve and tag stay as they are, and the returned reference lets the caller go on with Set.
EkPluginParameter& DefineRealParameter(EkPluginParameter& parameter, const EkString& name, const EkString& id,
                                       const EkString& help, double minimum, double maximum,
                                       double defaultValue, const EkString& format, const EkUnit* unit) {
    parameter.type = EkPluginParameter::Real;
    parameter.name = name;
    parameter.id = id;
    parameter.help = help;
    parameter.minimum = minimum;
    parameter.maximum = maximum;
    parameter.defaultValue = std::clamp(defaultValue, minimum, maximum);
    parameter.real = parameter.smoothed = parameter.defaultValue;
    parameter.format = format;
    parameter.unit = unit;
    return parameter;
}

EkPluginParameter& DefineIntegerParameter(EkPluginParameter& parameter, const EkString& name,
                                          const EkString& id, const EkString& help, int32_t minimum,
                                          int32_t maximum, int32_t defaultValue, const EkString& format) {
    DefineRealParameter(parameter, name, id, help, minimum, maximum, defaultValue, format);
    parameter.type = EkPluginParameter::Integer;
    // Taken from the default that is already limited, not from the argument.
    parameter.integer = int32_t(parameter.defaultValue);
    return parameter;
}

// The list must not be empty: the maximum would be -1, below the minimum, and std::clamp needs
// them in order.
EkPluginParameter& DefineEnumerationParameter(EkPluginParameter& parameter, const EkString& name,
                                              const EkString& id, const EkString& help,
                                              std::span<const EkString> names, int32_t defaultValue) {
    DefineIntegerParameter(parameter, name, id, help, 0, int32_t(names.size()) - 1, defaultValue);
    parameter.type = EkPluginParameter::Enumeration;
    parameter.names = names;
    return parameter;
}

EkPluginParameter& DefineBoolParameter(EkPluginParameter& parameter, const EkString& name, const EkString& id,
                                       const EkString& help, bool defaultValue, bool captionSwitch) {
    DefineRealParameter(parameter, name, id, help, 0, 1, defaultValue);
    parameter.type = EkPluginParameter::Bool;
    parameter.on = defaultValue;
    parameter.captionSwitch = captionSwitch;
    return parameter;
}

// The record keeps only the pointer, so the switch must outlive it. Without a switch HasValue is
// false, and the group is neither stored nor randomised.
EkPluginParameter& DefineGroupParameter(EkPluginParameter& parameter, const EkString& name,
                                        const EkString& id, const EkString& help, bool joined,
                                        bool* groupSwitch) {
    DefineRealParameter(parameter, name, id, help, 0, 1, groupSwitch && *groupSwitch);
    parameter.type = EkPluginParameter::Group;
    parameter.Set(EkPluginParameter::Joined, joined);
    parameter.groupSwitch = groupSwitch;
    parameter.columns[0] = 1;
    parameter.columns[1] = parameter.columns[2] = 2;
    return parameter;
}

EkPluginParameter& DefineTextParameter(EkPluginParameter& parameter, const EkString& name, const EkString& id,
                                       const EkString& help) {
    // Range and default only fill the record here; the content is in the text member, which this
    // leaves alone.
    DefineRealParameter(parameter, name, id, help, 0, 1, 0);
    parameter.type = EkPluginParameter::Text;
    return parameter;
}
