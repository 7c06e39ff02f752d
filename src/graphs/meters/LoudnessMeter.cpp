/*
 * Turns the energies of 10 ms hops into one loudness in LU. Measure writes them into a ring, whose
 * newest hops give the momentary and short-term means; integrated mode passes on means of ten hops
 * instead. UpdateDisplay then turns the power into bar and text, and the menu switches mode and
 * weighting.
 */
#include "controls/lists/EkMenu.h"
#include "foundation/Rounding.h"
#include "foundation/Translate.h"
#include "graphs/meters/MeterItems.h"

#include <numeric>

using LoudnessMeter = EkPeakMeter::LoudnessMeter;

namespace {

constexpr double lowest = -36, highest = 18; // LU

// In LU: 0 is -23 LUFS.
double ToLoudness(double power) { return 10 * std::log10(std::max(power, 1e-20)) - 0.691 + 23; }
// The place on the bar: -36 LU and less give 0, 0 LU gives 36 / 54 = 0.667, 18 LU and more give 1.
double GetPlace(double loudness) { return ClampNumber((loudness - lowest) / (highest - lowest), 0, 1); }

constexpr int firstMode = 100, prefilter = 1000; // values in the menu

} // namespace

LoudnessMeter::LoudnessMeter(EkPeakMeter& owner, EkControl* parent, const EkString& caption, int source,
                             bool switchable)
    : Item(owner, parent, caption, source, 1),
      switchable(switchable),
      // What is meant to be is green.
      valueRange({{EkStdColor::Shape, GetPlace(-1)}, {EkStdColor::Green, GetPlace(1)}, EkStdColor::Red}),
      maximumRange(valueRange) {
    bars[0]->ranges = {&valueRange, &maximumRange};
}

void LoudnessMeter::Measure(const MeterReading& reading, const MeterReading&) {
    for (const auto& [weighted, plain] : reading.hops) {
        // What was measured before the weighting went off has no plain value.
        hops[hopCount++ % hops.size()] = weights || plain == 0 ? weighted : plain;
        // Looks after each hop and not once per tick, so a short maximum between two ticks is not
        // missed.
        if (mode != Integrated) {
            loudest = std::max(loudest, GetPower());
        } else if (!reading.isMadeUp) {
            collected += weighted;
            // Ten hops go on as one mean of 100 ms. Fewer wait here for the next reading.
            if (++collectedHops < 10) continue;
            integrated.AddHop(collected / collectedHops);
            collected = collectedHops = 0;
        }
    }
}

// Goes back from the hop written last. Adding the size keeps the index from falling below 0 at the
// start. Slots cleared by Reset count as silence, so the mean climbs as the window fills. `count`
// must not exceed the ring.
double LoudnessMeter::GetMean(int count) const {
    double sum = 0;
    for (int i = 1; i <= count; ++i) sum += hops[(hopCount + hops.size() - size_t(i)) % hops.size()];
    return sum / count;
}

double LoudnessMeter::GetPower() const {
    switch (mode) {
    case Momentary:
        return GetMean(4 * MeterCounter::HopsPerSecond / 10);
    case ShortTerm:
        return GetMean(3 * MeterCounter::HopsPerSecond);
    default:
        return integrated.GetPower();
    }
}

double LoudnessMeter::GetLoudness() const { return ToLoudness(maximum); }

void LoudnessMeter::UpdateDisplay() {
    // Here `maximum` is the present power, not the highest, which is in `loudest`. GetLoudness
    // reads it, so it is set first.
    maximum = GetPower();
    valueRange.Set(0, GetPlace(GetLoudness()));
    const double place = GetPlace(ToLoudness(loudest));
    maximumRange.shown = mode != Integrated;
    maximumRange.Set(place, place);
    Item::UpdateDisplay();
}

EkString LoudnessMeter::GetValueText() const {
    const double loudness = GetLoudness();
    // Power 0 is raised to 1e-20, which makes -200 - 0.691 + 23 = -177.7 LU and so shows the word.
    return loudness < -100 ? Translate(u"silence") : EkString::FromReal(loudness, 1);
}

void LoudnessMeter::Reset() {
    hops = {};
    ResetMaximum();
}

void LoudnessMeter::ResetMaximum() {
    Item::ResetMaximum();
    // Hops still waiting for their ten go too, or old sound would enter the new integration.
    loudest = collected = collectedHops = 0;
    integrated.Reset();
}

void LoudnessMeter::ShowMenu(EkControl& clicked) {
    if (!switchable) return;
    auto menu = std::make_unique<EkMenu>();
    const auto add = [&](const EkString& title, const EkString& text, bool isOn, int value) {
        menu->AddItem(std::make_unique<EkMenuItem>(
            Translate(title), Translate(text), isOn ? EkStdIcon::CheckBoxOn : EkStdIcon::CheckBoxOff, value));
    };
    add(u"Momentary loudness", u"Uses 0.4 seconds integration window", mode == Momentary,
        firstMode + Momentary);
    add(u"Short-term loudness", u"Uses 3 seconds integration window", mode == ShortTerm,
        firstMode + ShortTerm);
    add(u"Integrated loudness", u"Infinite integration with gating", mode == Integrated,
        firstMode + Integrated);
    menu->AddSeparator();
    add(u"Prefiltering", u"Enables the EBU standard prefiltering", weights, prefilter);
    OpenMenu(std::move(menu), clicked, *this, [this](int value) { Choose(value); });
}

void LoudnessMeter::Choose(int value) {
    // Has to be tested first, since 1000 also lies above `firstMode`.
    if (value == prefilter) {
        weights = !weights;
    } else if (value >= firstMode) {
        // A maximum over one window cannot be compared with that of another.
        loudest = 0;
        mode = Mode(value - firstMode);
    }
}
