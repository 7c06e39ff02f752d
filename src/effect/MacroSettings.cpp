/*
 * Reads and writes macros and their links, with one Store for both directions so that names and
 * fallbacks can't drift apart. MacroSettings::Store handles the macro's own values first, because
 * the mode and the bank count decide what each link stores, then the links, and last the positions
 * of links that the host automates but that don't exist. Numbers are clamped right after they are
 * read, since the mapping code relies on their ranges.
 */
#include "effect/MacroSettings.h"

#include "foundation/Rounding.h"
#include "io/EkStoreContext.h"

#include <cstring>

using enum EkStoreContext::Omission;

MacroLinkSettings::MacroLinkSettings() {
    shape.AddPointPair(0, 1);
    // The array has no initial values of its own, and Store and the comparison read all 32
    // entries, also those beyond the bank count.
    banks.fill(0.5f);
}

// Expects 0 to bankCount - 1. With 0.2 in bank 2 and 0.6 in bank 3, 2.25 gives 0.2 + 0.4 * 0.25 =
// 0.3. At the last entry `after` stays on it instead of leaving the array.
double MacroLinkSettings::GetBankValue(double bank) const {
    if (!interpolate) return banks[size_t(RoundHalfUp(bank))];
    const size_t before = size_t(bank), after = std::min(before + 1, banks.size() - 1);
    return banks[before] + (banks[after] - banks[before]) * (bank - double(before));
}

MacroSettings::MacroSettings() : links(1) { links[0].enabled = false; }

void MacroLinkPositions::Store(const EkStoreContext& context, double missingMaximum, const EkString& number) {
    const auto store = [&](std::u16string_view name, double& position, double fallback) {
        context.Real(EkString(name) + number, position, fallback, OmitDefault);
        position = ClampNumber(position, 0, 1);
    };
    store(u"Value", value, 0.5);
    store(u"MaxValue", maxValue, missingMaximum);
    store(u"Range", range, 1);
}

// Without banks the count is 0.
void MacroLinkSettings::Store(const EkStoreContext& context, int bankCount) {
    context.Flag(u"ParameterEnabled", enabled, true, OmitDefault);
    context.Text(u"ParameterName", parameterName);
    MacroLinkPositions::Store(context, 1); // unlike a new link
    int32_t mode = int32_t(rangeMode);
    context.Integer(u"FullRange", mode, 0);
    rangeMode = EkRangeMode(mode);
    context.Flag(u"Invert", invert, false, OmitDefault);
    context.Flag(u"UseFirstRange", useFirstRange, false, OmitDefault);
    context.Flag(u"ShapeEnabled", shapeEnabled, false, OmitDefault);
    // Without a stored shape there is nothing to bend with, so the flag is dropped whatever the
    // document says.
    if (context.saving || context.element.FindSubItem(u"Shape"))
        shape.Store(context.Item(u"Shape"));
    else
        shapeEnabled = false;
    if (bankCount == 0) return;

    context.Flag(u"Interpolate", interpolate, true, OmitDefault);
    uint8_t bytes[sizeof banks];
    const size_t size = size_t(bankCount) * sizeof banks[0];
    // The copy back takes all 32 floats. With 4 banks only the first 16 bytes belong to the
    // document, and the others have to hold what was there before.
    std::memcpy(bytes, banks.data(), sizeof bytes);
    if (context.saving) {
        context.element.SetBinaryValue({bytes, size}, false);
    } else {
        context.element.GetBinaryValueInto({bytes, size}, false);
        std::memcpy(banks.data(), bytes, sizeof bytes);
        for (float& position : banks) position = float(ClampNumber(position, 0, 1));
    }
}

void MacroSettings::Store(const EkStoreContext& context) {
    context.Text(u"Name", name, {}, OmitDefault);
    context.Flag(u"Enabled", enabled, false, OmitDefault);
    context.Text(u"Group", group, {}, OmitDefault);
    context.Text(u"Info", information, {}, OmitDefault);
    context.Name(u"Mode", mode, EkMultiParameterMode::Normal);
    context.Name(u"ValueMode", valueMode, EkMultiParameterValueMode::Percents);
    context.Real(u"SwitchTime", switchTime, 1, OmitDefault);
    context.Real(u"Value", value, value);
    context.Real(u"DefaultValue", defaultValue, 0.5, OmitDefault);
    const bool hasBanks = mode == EkMultiParameterMode::Banks;
    if (hasBanks) context.Integer(u"BankCount", bankCount, 4, OmitDefault);
    switchTime = ClampNumber(switchTime, 0, 60);
    value = ClampNumber(value, 0, 1);
    defaultValue = ClampNumber(defaultValue, 0, 1);
    // Has to come before the links: the upper limit keeps their bytes within the buffer, and at
    // least 2 banks keep bankCount - 1, a divisor in the value texts, above 0.
    bankCount = std::clamp(bankCount, 2, MacroLinkSettings::MaximumBanks);

    constexpr EkString item = u"Parameter";
    const int storedBanks = hasBanks ? bankCount : 0;
    if (context.saving) {
        // The element may hold links of an earlier save, and appending would add to them.
        context.element.RemoveSubItems(item);
        for (MacroLinkSettings& link : links)
            link.Store(EkStoreContext::Saving(context.element.AppendSubItem(item)), storedBanks);
    } else {
        links.clear();
        EkXMLItemIterator items(context.element, item);
        for (EkXMLItem* next; links.size() < MaximumLinks && (next = items.Next());)
            links.emplace_back().Store(EkStoreContext::Loading(*next), storedBanks);
        // Some documents have a single link, as attributes of the macro itself.
        if (links.empty()) links.emplace_back().Store(context, storedBanks);
    }
    // Needs the final link count. With 2 links, the positions of the third and fourth are
    // attributes of the macro that end in 3 and 4, such as Value3.
    for (size_t i = links.size(); i < HostLinks; ++i)
        missingLinks[i].Store(context, MacroLinkPositions().maxValue, EkString::FromInteger(int(i) + 1));
}
