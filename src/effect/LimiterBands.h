#pragma once

#include "effect/DynamicsSettings.h"
#include "effect/EkDynamicsAudioEffectPlugin.h"

#include <array>

struct BandSettings {
    double gain = 0;     // dB
    double panorama = 0; // -1..1
    bool muted = false, bypassed = false;
    std::array<double, EkDynamicsAudioEffectPlugin::ParameterCount> parameters; // in the order of the records
    DynamicsSettings engine;

    BandSettings();
    // Parameters and engine alone.
    void StoreEngine(const EkStoreContext& context);
};

// The bands of the limiter as plain values: documents hold them, and whatever moves, adds or removes a band
// works on them before the plug-in takes them over.
struct LimiterBands {
    static constexpr int Maximum = 6, UsualCount = 3;
    static constexpr double LowestLimit = 1.3010299956639813, HighestLimit = LowestLimit + 3; // 20 Hz, 20 kHz

    using Limits = std::array<double, Maximum - 1>; // between the bands, log10 of Hz
    // Of so many new bands. Those that they have no use for are at the lowest end.
    static Limits GetUsualLimits(int count);

    int32_t count = UsualCount;
    Limits limits = GetUsualLimits(UsualCount);
    std::array<BandSettings, Maximum> bands;

    // New bands at the usual places. Those beyond the count stay as they are.
    void Reset(int newCount);
    // Splits a band at a frequency. The new band takes the place before or behind it, and gets the gain and
    // panorama of the old one. Gives its index.
    int Insert(int band, double limit, bool before);
    void Delete(int band);
};
