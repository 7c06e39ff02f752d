/*
 * Turns a macro's value into text and back. ValueUnit picks the form from the stored settings: the
 * text of the first linked parameter, the number of a bank or percents. For the first of these,
 * FirstLink maps the value as the link does and lets the parameter name the result; the way back
 * searches for a macro value that maps to the wanted position.
 */
#include "dsp/EkEnvelopeComputer.h"
#include "effect/EkMultiParameter.h"
#include "plugin/ApplyRangeMode.h"

#include <cmath>

// A macro shows its value in percents, as the number of a bank, or as what its first parameter becomes.
class EkMultiParameter::FirstLink {
  public:
    // Keeps a reference to the settings, so the caller has to hold them for as long as this lives.
    // The link is a copy because its positions are replaced below. It is declared before `shape`
    // and `parameter`, which are built from it.
    FirstLink(const EkMultiParameter& macro, const MacroSettings& settings)
        : parameters(macro.parameters),
          settings(settings),
          link(settings.links[0]),
          shape(link.shape),
          parameter(link.parameterName.IsEmpty() ? -1
                                                 : parameters.FindParameterByOldName(link.parameterName)) {
        // Replaces only value, maxValue and range by the present ones; banks, shape and modes stay
        // as stored.
        static_cast<MacroLinkPositions&>(link) = macro.mappings[0].Get();
    }

    // Macros could ask each other for ever.
    bool HasText() const {
        // Refuses a link without a parameter and one whose parameter ID starts with the macros'
        // prefix. Both then show percents or a bank number.
        return parameter >= 0 && parameters.GetParameterID(parameter).FindNoCase(u"MultiParameter ") != 0;
    }
    EkString ToText(double value) { return parameters.GetParameterValueNameFrom01(parameter, Map(value)); }

    // The macro's value that gives the parameter's text, when there is one.
    std::optional<double> FromText(std::u16string_view text) {
        const double wanted = parameters.ParseParameterValueName(parameter, text);
        return HasBanks() ? FindInBanks(wanted) : Invert(wanted);
    }

  private:
    bool HasBanks() const { return settings.mode == EkMultiParameterMode::Banks; }

    double Map(double value) {
        // Stretches 0..1 over the gaps between banks: with 4 banks, 0.5 becomes 1.5, halfway
        // between the second and the third.
        if (HasBanks()) return link.GetBankValue((settings.bankCount - 1) * value);
        if (link.shapeEnabled) value = shape.GetValue(value);
        return ApplyRangeMode(2 * value - 1, link.value, link.maxValue, link.range, link.rangeMode,
                              link.invert);
    }

    // Takes the first pair of neighbours that encloses the position. With 4 banks that start with
    // 0.2 and 0.6, 0.5 lies 0.75 into the first gap, which gives 0.75 / 3 = 0.25. Equal neighbours
    // give the first of them, as the division would be 0 / 0.
    std::optional<double> FindInBanks(double wanted) const {
        for (int i = 1; i < settings.bankCount; ++i) {
            const double from = link.banks[size_t(i) - 1], to = link.banks[size_t(i)];
            if (wanted < std::min(from, to) || wanted > std::max(from, to)) continue;
            return (i - 1 + (to == from ? 0 : (wanted - from) / (to - from))) / (settings.bankCount - 1);
        }
        return {};
    }

    // Halves the range until both ends practically meet, going by whether the mapping rises or
    // falls from 0 to 1. A bent shape need not keep to one direction and the position may be out
    // of reach, so an end counts only if it maps back to the wanted position.
    std::optional<double> Invert(double wanted) {
        constexpr double close = 1e-8;
        double low = 0, high = 1;
        const bool rises = Map(1) >= Map(0);
        for (int i = 0; i < 64; ++i) {
            const double middle = (low + high) / 2;
            (Map(middle) < wanted) == rises ? low = middle : high = middle;
        }
        for (const double found : {low, high})
            if (std::fabs(Map(found) - wanted) < close) return found;
        return {};
    }

    const EkAudioPluginAutomation& parameters;
    const MacroSettings& settings;
    MacroLinkSettings link;
    EkEnvelopeComputer shape;
    const int parameter;
};

EkString EkMultiParameter::ValueUnit::ToText(double value) const {
    const auto settings = macro.GetStored();
    if (settings->valueMode == EkMultiParameterValueMode::ByFirstParameter)
        if (FirstLink first(macro, *settings); first.HasText()) return first.ToText(value);
    if (settings->mode != EkMultiParameterMode::Banks) return PercentsToText(value);
    // Banks count from 1 for the user: with 4 of them, 0.5 shows as 2.5, and FromText turns 2.5
    // back into 1.5 / 3 = 0.5.
    return EkString::FromReal(value * (settings->bankCount - 1) + 1, 2);
}

std::optional<double> EkMultiParameter::ValueUnit::FromText(std::u16string_view text) const {
    const auto settings = macro.GetStored();
    if (settings->valueMode == EkMultiParameterValueMode::ByFirstParameter)
        if (FirstLink first(macro, *settings); first.HasText()) return first.FromText(text);
    if (settings->mode != EkMultiParameterMode::Banks) return EkUnits::Percents.FromText(text);
    return (TextToReal(text) - 1) / (settings->bankCount - 1);
}
