#pragma once

#include "dsp/EkEnvelope.h"

#include <array>
#include <vector>

// What a macro does to one parameter.
struct MacroLinkSettings {
    static constexpr int MaximumBanks = 32;

    bool enabled = true;
    EkString parameterName;
    double value = 0.5, maxValue = 0.5, range = 1; // positions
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
};

struct MacroSettings {
    // More than there are parameters. Documents may not ask the audio thread for any amount of work.
    static constexpr size_t MaximumLinks = 1000;

    bool enabled = false;
    EkString name, group, information;
    EkMultiParameterMode mode = EkMultiParameterMode::Normal;
    EkMultiParameterValueMode valueMode = EkMultiParameterValueMode::Percents;
    double switchTime = 1;                  // seconds
    double value = 0.5, defaultValue = 0.5; // positions
    int32_t bankCount = 4;                  // 2..32
    std::vector<MacroLinkSettings> links;   // never empty: a new macro has one that is disabled

    MacroSettings();
    bool IsInUse() const { return links.size() > 1 || links[0].enabled; }
    void Store(const EkStoreContext& context);
};
