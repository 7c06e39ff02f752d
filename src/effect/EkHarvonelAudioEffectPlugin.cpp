#include "effect/EkHarvonelAudioEffectPlugin.h"

#include "effect/LimiterBalance.h"
#include "io/EkFile.h"

EkHarvonelAudioEffectPlugin::EkHarvonelAudioEffectPlugin(EkPluginSurroundings surroundings)
    : EkAudioEffectPluginToAudioPluginMultiBandAdapter(std::move(surroundings)) {
    DefineRealParameter(slope, u"Slope", {}, {}, -12, 12, -3, u"{+0.2} dB")
        .Set(EkPluginParameter::Randomisable, false)
        .tag = 30;
    AddParameter(slope);
    AddBandParameters();
    slots.fill(std::make_shared<const LimiterSettings>(ReadSettings()));
    onProgramChange.AddHandler(*this, [this](EkOnNumbersParams& program) {
        if (!IsEditorOpen()) return;
        requestedSlot = int(program.numbers[0]) % LimiterState::SlotCount;
        OnChangePreset();
    });
}

std::unique_ptr<EkHarvonelAudioEffectPlugin>
EkHarvonelAudioEffectPlugin::Create(EkPluginSurroundings surroundings) {
    auto plugin = std::make_unique<EkHarvonelAudioEffectPlugin>(std::move(surroundings));
    const EkString& folder = plugin->surroundings.makerFolder;
    if (!folder.IsEmpty()) plugin->activePresets.Load(CombinePath(folder, plugin->name + u"presets.active"));
    if (plugin->LoadDefaultSettings()) return plugin;
    try {
        plugin->LoadActivePreset();
    } catch (const EkException&) {
        // Damaged: the new instance starts without it.
    }
    plugin->slots.fill(std::make_shared<const LimiterSettings>(plugin->GetSettings()));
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
