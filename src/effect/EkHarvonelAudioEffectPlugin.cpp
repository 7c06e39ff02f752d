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
        StoreShared(requestedSlot, int(program.numbers[0]) % LimiterState::SlotCount);
        TakeRequestedSlot();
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

void EkHarvonelAudioEffectPlugin::TakeRequestedSlot() {
    FinishMacros();
    const int32_t wanted = std::clamp(LoadShared(requestedSlot), 0, LimiterState::SlotCount - 1);
    if (wanted == GetCurrentSlot()) return;
    LimiterSettings settings = *GetSlot(wanted);
    settings.UpdateNames(*this);
    {
        EkSynchronizerGuard guard(settingsLock);
        const auto present = std::make_shared<const LimiterSettings>(ReadSettings());
        TakeSettings(settings);
        slots[size_t(currentSlot)] = present;
        previousSlot = currentSlot;
        StoreShared(currentSlot, wanted);
    }
    TellOfSettings();
}

std::shared_ptr<const LimiterSettings> EkHarvonelAudioEffectPlugin::GetSlot(int index) {
    if (index == GetCurrentSlot()) return std::make_shared<const LimiterSettings>(GetSettings());
    EkSynchronizerGuard guard(settingsLock);
    return slots.at(size_t(index));
}

void EkHarvonelAudioEffectPlugin::MoveToSlot(int index, std::shared_ptr<const LimiterSettings> kept) {
    {
        EkSynchronizerGuard guard(settingsLock);
        if (index == currentSlot) return;
        slots.at(size_t(currentSlot)) = std::move(kept);
        previousSlot = currentSlot;
        StoreShared(requestedSlot, index);
        StoreShared(currentSlot, index);
    }
    NeedUpdateEditor(EditorChange::State);
}

int EkHarvonelAudioEffectPlugin::GetOtherSlot() const {
    if (previousSlot >= 0) return previousSlot;
    return currentSlot == 1 ? 0 : 1;
}

void EkHarvonelAudioEffectPlugin::ProcessProgramChange(int time, double position, int channel, int program) {
    EkAudioPlugin::ProcessProgramChange(time, position, channel, program);
    onProgramChange.PostFromAudio({nullptr, {double(program)}});
}

// MIDI moves the macros of a ready-made sound where the user has no slots of his own. They are not switched
// on.
static void AssignDefaultMultiParameterControllers(LimiterSettings& settings) {
    const auto assign = [](ControllerSettings& slot, int macro) {
        slot.parameterName = EkString(u"MultiParameter ") + EkString::FromInteger(macro + 1);
        slot.value = 0;
        slot.maxValue = 1;
        slot.rangeMode = EkRangeMode::Interval;
    };
    if (!settings.controllers[0].enabled) assign(settings.controllers[0], 0);
    size_t next = 1;
    for (int i = 0; i < LimiterSettings::MacroCount; ++i) {
        if (!settings.macros[size_t(i)].IsInUse()) continue;
        ControllerSettings& slot = settings.controllers[next];
        if (!slot.enabled) {
            assign(slot, i);
            slot.controller = 20 + int32_t(next);
        }
        ++next;
    }
}

void EkHarvonelAudioEffectPlugin::LoadActivePreset() {
    EkXMLItem document;
    if (!activePresets.Read(activePreset, document)) return;
    LimiterSettings settings;
    settings.Store(EkStoreContext::Loading(document));
    AssignDefaultMultiParameterControllers(settings);
    settings.activePreset = activePreset;
    settings.editActivePreset = false;
    SetSettings(std::move(settings));
}
