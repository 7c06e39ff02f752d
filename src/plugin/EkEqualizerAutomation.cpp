/*
 * Presents the bands of an equaliser to the host as one flat list of parameters with positions
 * from 0 to 1. A table holds, for each kind of parameter, the functions that turn a field of a
 * band into a position or text and back. The index is split in two: the quotient by `kindCount`
 * selects the band, the remainder the row of the table. Reads copy the band under the equaliser's
 * lock, while writes change and clamp it in place. `published` keeps the positions last known to
 * the host, so that edits by the user send on only what differs.
 */
#include "plugin/EkEqualizerAutomation.h"

#include "foundation/EkFormatter.h"
#include "foundation/Rounding.h"

#include <cmath>

namespace {

constexpr double lowestX = EkEqualizerBase::LowestX, rangeX = EkEqualizerBase::HighestX - lowestX;
constexpr double highestGain = EkEqualizerBase::HighestGain;

// One of the parameters that every band has. Positions are 0..1.
struct KindOfParameter {
    EkString name;
    bool interpolated;
    double (*getPosition)(const BandPoint& band);
    void (*setPosition)(BandPoint& band, double position);
    EkString (*toText)(const BandPoint& band);
    void (*setNumber)(BandPoint& band, std::u16string_view text);
};

// The rows must stand in the order of `EkEqualizerAutomation::Kind`, since the remainder of an
// index picks them; the assertion below checks only their number. A position need not come back as
// it was set: for the type, 0.3 becomes 8 * 0.3 = 2.4, is rounded to 2 and reads back as 0.25. For
// the semitones, 0 stands for 1 and 1 for 48.
const KindOfParameter kinds[] = {
    {u"Enable ", false, [](const BandPoint& band) { return band.enabled ? 1.0 : 0.0; },
     [](BandPoint& band, double position) { band.enabled = position >= 0.5; },
     [](const BandPoint& band) { return band.enabled ? EkString(u"On") : EkString(u"Off"); },
     [](BandPoint& band, std::u16string_view text) { band.enabled = (TextToInteger(text) & 0xFF) != 0; }},
    {u"Frequency ", true, [](const BandPoint& band) { return (band.x - lowestX) / rangeX; },
     [](BandPoint& band, double position) { band.x = lowestX + position * rangeX; },
     [](const BandPoint& band) { return Log10FrequencyToText(band.x); },
     [](BandPoint& band, std::u16string_view text) {
         // Text that yields no frequency gives the lowest one instead of an error.
         band.x = EkUnits::Log10Frequency.FromText(text).value_or(lowestX);
     }},
    {u"Gain ", true, [](const BandPoint& band) { return (band.y + highestGain) / (2 * highestGain); },
     [](BandPoint& band, double position) { band.y = highestGain * (2 * position - 1); },
     [](const BandPoint& band) { return FormatText(u"{+0.2} dB", band.y); },
     [](BandPoint& band, std::u16string_view text) { band.y = TextToReal(text); }},
    {u"Q ", true, [](const BandPoint& band) { return band.q; },
     [](BandPoint& band, double position) { band.q = position; },
     [](const BandPoint& band) { return EkString::FromReal(band.GetQuality(), 6); },
     [](BandPoint& band, std::u16string_view text) {
         band.q = BandPoint::WidthFromQuality(TextToReal(text));
     }},
    {u"Type ", false, [](const BandPoint& band) { return int(band.type) * 0.125; },
     [](BandPoint& band, double position) { band.type = EkFilterType(ToInteger(RoundHalfUp(8 * position))); },
     [](const BandPoint& band) { return FilterTypeToText(band.type); },
     [](BandPoint& band, std::u16string_view) { band.type = EkFilterType::Peak; }},
    {u"Harmonics ", true, [](const BandPoint& band) { return (band.depth + 1) / 2; },
     [](BandPoint& band, double position) { band.depth = 2 * position - 1; },
     [](const BandPoint& band) { return PercentsToText(band.depth); },
     [](BandPoint& band, std::u16string_view text) { band.depth = TextToReal(text) / 100; }},
    {u"Harmonics semitones ", true, [](const BandPoint& band) { return (band.semitones - 1) / 47; },
     [](BandPoint& band, double position) { band.semitones = 1 + 47 * position; },
     [](const BandPoint& band) { return FormatText(u"{0.02}", band.semitones); },
     [](BandPoint& band, std::u16string_view text) { band.semitones = TextToReal(text); }},
};
constexpr int kindCount = EkEqualizerAutomation::KindCount;
static_assert(std::size(kinds) == kindCount);

// Lets a number hold the width of a band while the user reads and types its quality; both
// directions use the conversions of `BandPoint`.
const class : public EkUnit {
    EkString ToText(double width) const override {
        return FormatText(u"{0;.2}", BandPoint::QualityFromWidth(width));
    }
    std::optional<double> FromText(std::u16string_view text) const override {
        return BandPoint::WidthFromQuality(TextToReal(text));
    }
} qualityUnit;

// With seven kinds, index 9 is row 2, the gain, of band 9 / 7 = 1, which is shown as band 2.
const KindOfParameter& GetKind(int index) { return kinds[index % kindCount]; }

} // namespace

// Names are looked up by the number of the type, so their order must follow the enum. Only the
// low-pass and high-pass types get a slope: a 12 dB type run twice reads "(24 dB/oct)", a 6 dB
// type run three times "(18 dB/oct)".
EkString FilterTypeToText(EkFilterType type, std::u16string_view separator, int times) {
    static constexpr EkString names[] = {u"Peak",     u"Low-shelf", u"High-shelf", u"Low-pass", u"High-pass",
                                         u"Low-pass", u"High-pass", u"Band-pass",  u"Notch"};
    // A number outside the table takes the nearest entry, so -1 reads as "Peak" and 20 as "Notch".
    const EkString& name = names[std::clamp(int(type), 0, int(std::size(names)) - 1)];
    const bool first = type == EkFilterType::LowPass6 || type == EkFilterType::HighPass6;
    if (!first && type != EkFilterType::LowPass && type != EkFilterType::HighPass) return name;
    return FormatText(u"{0}{2}({1} dB/oct)", name, (first ? 6 : 12) * times, separator);
}

FilterTypeUses GetFilterTypeUses(EkFilterType type) {
    switch (type) {
    case EkFilterType::Peak:
    case EkFilterType::LowShelf:
    case EkFilterType::HighShelf:
        return {.gain = true, .quality = true};
    case EkFilterType::LowPass:
    case EkFilterType::HighPass:
        return {.quality = true, .order = true};
    case EkFilterType::LowPass6:
    case EkFilterType::HighPass6:
        return {.order = true};
    default:
        return {.quality = true};
    }
}

EkEqualizerAutomation::EkEqualizerAutomation(EkEqualizerProcessor& equalizer) : equalizer(equalizer) {
    count = EkEqualizerBase::BandCount * kindCount;
    // The starting positions are the baseline for `PublishChangedValues`. They are stored without
    // being sent, so the host hears only of later differences.
    for (int i = 0; i < count; ++i) published.push_back(GetParameter(i));
}

// Returns a copy, so that callers convert it to a position or text after the lock is released.
BandPoint EkEqualizerAutomation::GetBand(int index) const {
    const EkSynchronizerGuard guard(equalizer.lock);
    return equalizer.bands[index / kindCount];
}

// `Notify::Nobody` stops after the band and `published` are up to date: neither the filters nor
// the editor are then refreshed.
void EkEqualizerAutomation::SetParameter(int index, double position, Notify notify) {
    {
        const EkSynchronizerGuard guard(equalizer.lock);
        BandPoint& band = equalizer.bands[index / kindCount];
        GetKind(index).setPosition(band, position);
        // Clamping comes before the position is read back, so `published` holds what the band
        // really took and not what was asked for.
        band.Clamp();
        // Who sets it need not be told.
        published[size_t(index)] = GetKind(index).getPosition(band);
        if (notify == Notify::Nobody) return;
        equalizer.UpdateFilters();
    }
    // The owner is called after the lock is released, so its work doesn't run while the equaliser
    // is held.
    if (GetOwner()) GetOwner()->NeedUpdateEditor(*this);
}

double EkEqualizerAutomation::GetParameter(int index) const {
    return GetKind(index).getPosition(GetBand(index));
}

EkString EkEqualizerAutomation::GetParameterName(int index) const {
    const EkString number = EkString::FromInteger(index / kindCount + 1);
    return JoinWithDash(u"Equalizer band " + number, GetKind(index).name + number);
}

EkString EkEqualizerAutomation::GetParameterValueName(int index) const {
    return GetKind(index).toText(GetBand(index));
}

// Works on a fresh band and so needs no lock and leaves the equaliser alone. The same clamping as
// in `SetParameter` makes the text match what setting this position would show.
EkString EkEqualizerAutomation::GetParameterValueNameFrom01(int index, double position) const {
    BandPoint band;
    GetKind(index).setPosition(band, position);
    band.Clamp();
    return GetKind(index).toText(band);
}

double EkEqualizerAutomation::ParseParameterValueName(int index, std::u16string_view text) const {
    BandPoint band;
    GetKind(index).setNumber(band, text);
    band.Clamp();
    return GetKind(index).getPosition(band);
}

bool EkEqualizerAutomation::IsParameterInterpolated(int index) const { return GetKind(index).interpolated; }

// `first` and `last` are values of `Kind`, both included: band 1 from `Gain` to `Quality` covers
// the indices 9 and 10.
void EkEqualizerAutomation::PublishChangedValues(int band, int first, int last) {
    if (!GetOwner()) return;
    for (int i = band * kindCount + first; i <= band * kindCount + last; ++i) {
        double position;
        {
            // Comparing and storing must be one step, or a `SetParameter` in between could be
            // overwritten in `published`. `GetParameter` takes this lock again, so it has to let
            // the same thread in twice.
            const EkSynchronizerGuard guard(equalizer.lock);
            position = GetParameter(i);
            // The new position is stored either way; an equal one ends this round without sending.
            if (std::exchange(published[size_t(i)], position) == position) continue;
        }
        // Sent outside the lock, one parameter at a time.
        SendAutomationValue(i, position);
    }
}

EkValueQ::EkValueQ(double& width) : EkValueNumber(&width, 0, 1, &qualityUnit) {
    // Resetting the value gives the width of a fresh band.
    defaultValue = BandPoint().q;
}
