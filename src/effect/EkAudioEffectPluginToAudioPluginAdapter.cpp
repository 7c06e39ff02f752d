#include "effect/EkAudioEffectPluginToAudioPluginAdapter.h"

#include "plugin/AutomationAdapter.h"

EkAudioEffectPluginToAudioPluginAdapter::EkAudioEffectPluginToAudioPluginAdapter(
    EkPluginSurroundings surroundings)
    : EkAudioPlugin(std::move(surroundings)) {
    inputChannelNames = {u"In L", u"In R"};
    outputChannelNames = {u"Out L", u"Out R"};
    receivesMIDI = true;
}

EkAudioPlugin::AutomationAdapter& EkAudioEffectPluginToAudioPluginAdapter::AddParameter(
    EkPluginParameter& record, std::function<void()> onChange, const EkString& groupPrefix) {
    auto adapter = std::make_unique<ParameterBaseCustom>(record, std::move(onChange));
    adapter->groupPrefix = groupPrefix;
    AutomationAdapter& added = *adapter;
    AddAutomationAdapter(std::move(adapter));
    return added;
}

void EkAudioEffectPluginToAudioPluginAdapter::AddControllerParameters() {
    for (int i = 0; i < LimiterSettings::MacroCount; ++i) {
        EkMultiParameter& macro = macros[i];
        const EkString prefix = EkString(u"MultiParameter ") + EkString::FromInteger(i + 1);
        AddParameter(macro.value, {}, prefix);
        for (auto& mapping : macro.mappings)
            for (auto* record : {&mapping.value, &mapping.maxValue, &mapping.range})
                AddParameter(*record, {}, prefix);
        AddParameter(macro.switchTime, {}, prefix);
    }
    for (EkMIDIController& slot : midiControllers.controllers)
        for (auto* record : {&slot.enabled, &slot.value, &slot.maxValue, &slot.range, &slot.invert})
            AddParameter(*record);
    for (EkNoteController& slot : midiControllers.notes)
        for (auto* record : {&slot.enabled, &slot.value, &slot.maxValue}) AddParameter(*record);
    AddParameter(presetTriggers.previous);
    AddParameter(presetTriggers.next);
}

void EkAudioEffectPluginToAudioPluginAdapter::PrepareBlock(int) {
    subBlockLimit = effectBlockSize;
    smoothingSubBlock = smoothingBlockSize;
}
