#include "effect/EkHarvonelAudioEffectPlugin.h"

#include "effect/LimiterBalance.h"

EkHarvonelAudioEffectPlugin::EkHarvonelAudioEffectPlugin(EkPluginSurroundings surroundings)
    : EkAudioEffectPluginToAudioPluginMultiBandAdapter(std::move(surroundings)) {
    DefineRealParameter(slope, u"Slope", {}, {}, -12, 12, -3, u"{+0.2} dB")
        .Set(EkPluginParameter::Randomisable, false)
        .tag = 30;
    AddParameter(slope);
    AddBandParameters();
}

std::unique_ptr<EkHarvonelAudioEffectPlugin>
EkHarvonelAudioEffectPlugin::Create(EkPluginSurroundings surroundings) {
    auto plugin = std::make_unique<EkHarvonelAudioEffectPlugin>(std::move(surroundings));
    plugin->LoadDefaultSettings();
    return plugin;
}

void EkHarvonelAudioEffectPlugin::UpdateBalance() {
    const int count = GetBandCount();
    double points[MaximumBands - 1], thresholds[MaximumBands];
    for (int i = 0; i < count - 1; ++i) points[i] = limits[i].EffectiveValue();
    for (int i = 0; i < count; ++i)
        thresholds[i] = bands[i].engine->records[EkDynamicsAudioEffectPlugin::Threshold].EffectiveValue();
    const LimiterBalance balance(count, points, slope.EffectiveValue(), LoadShared(mode), thresholds);
    for (int i = 0; i < count; ++i)
        bands[i].engine->SetThresholdOffset(balance.thresholds[i], balance.thresholdFactor);
    outputCompensation = balance.outputGain;
}
