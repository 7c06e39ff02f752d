#pragma once

#include "dsp/EkEnvelope.h"

#include <array>
#include <vector>

// How a link maps the macro's value.
struct MacroLinkPositions {
    double value = 0.5, maxValue = 0.5, range = 1;

    // The number ends the names.
    void Store(const EkStoreContext& context, double missingMaximum, const EkString& number = {});
    bool operator==(const MacroLinkPositions&) const = default;
};

// What a macro does to one parameter.
struct MacroLinkSettings : MacroLinkPositions {
    static constexpr int MaximumBanks = 32;

    bool enabled = true;
    EkString parameterName;
    EkRangeMode rangeMode = EkRangeMode::UpAndDown;
    bool invert = false;
    bool useFirstRange = false; // these numbers are those of the macro's first link
    bool shapeEnabled = false;
    EkEnvelope shape;                      // bends the macro's value before it is mapped
    bool interpolate = true;               // between the banks
    std::array<float, MaximumBanks> banks; // a position for each

    MacroLinkSettings();
    // At a bank counted from 0, or between two.
    double GetBankValue(double bank) const;
    void Store(const EkStoreContext& context, int bankCount);
    bool operator==(const MacroLinkSettings&) const = default;
};

struct MacroSettings {
    // More than there are parameters. Documents may not ask the audio thread for any amount of work.
    static constexpr size_t MaximumLinks = 1000;
    // The host automates the positions of the first links, also of those that there aren't.
    static constexpr size_t HostLinks = 4;

    bool enabled = false;
    EkString name, group, information;
    EkMultiParameterMode mode = EkMultiParameterMode::Normal;
    EkMultiParameterValueMode valueMode = EkMultiParameterValueMode::Percents;
    double switchTime = 1;                  // seconds
    double value = 0.5, defaultValue = 0.5; // positions
    int32_t bankCount = 4;                  // 2..32
    std::vector<MacroLinkSettings> links;   // never empty: a new macro has one that is disabled
    std::array<MacroLinkPositions, HostLinks> missingLinks; // only those behind the last link count

    MacroSettings();
    bool IsInUse() const { return links.size() > 1 || links[0].enabled; }
    // Of one of the links that the host automates.
    MacroLinkPositions& GetPositions(size_t link) {
        return link < links.size() ? links[link] : missingLinks[link];
    }
    void Store(const EkStoreContext& context);
    bool operator==(const MacroSettings&) const = default;
};
