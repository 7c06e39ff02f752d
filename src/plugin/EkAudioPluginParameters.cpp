#include "plugin/AutomationAdapter.h"

#include <cmath>

void EkAudioPlugin::AddAutomationAdapter(std::unique_ptr<AutomationAdapter> adapter) {
    adapter->owner = this;
    adapters.push_back(std::move(adapter));
}

void EkAudioPlugin::RenumberAutomationAdapters() {
    ReinitialisationScope scope(*this);
    std::stable_sort(adapters.begin(), adapters.end(), [](const auto& a, const auto& b) {
        return std::pair(a->temporary, a->tag) < std::pair(b->temporary, b->tag);
    });
    hostParameters.clear();
    hostParameterCount = 0;
    for (const auto& adapter : adapters) {
        adapter->firstIndex = int(hostParameters.size());
        if (!adapter->temporary) hostParameterCount += adapter->count;
        for (int i = 0; i < adapter->count; ++i) hostParameters.push_back({adapter.get(), i});
    }
}

void EkAudioPlugin::DestroyTemporaryAutomationAdapters() {
    ReinitialisationScope scope(*this);
    std::erase_if(adapters, [](const auto& adapter) { return adapter->temporary; });
    hostParameters.resize(size_t(hostParameterCount));
}

EkAudioPlugin::AutomationAdapter* EkAudioPlugin::FindAdapter(int& index) const {
    if (index < 0 || size_t(index) >= hostParameters.size()) return nullptr;
    const HostParameter& parameter = hostParameters[size_t(index)];
    index = parameter.index;
    return parameter.adapter;
}

void EkAudioPlugin::SetParameter(int index, double position, Notify notify) {
    if (AutomationAdapter* const adapter = FindAdapter(index)) adapter->SetParameter(index, position, notify);
}

void EkAudioPlugin::SetParameterIfChanged(int index, double position, Notify notify) {
    constexpr double same = 1e-7;
    AutomationAdapter* const adapter = FindAdapter(index);
    if (adapter && std::fabs(adapter->GetParameter(index) - position) > same)
        adapter->SetParameter(index, position, notify);
}

double EkAudioPlugin::GetParameter(int index) const {
    const AutomationAdapter* const adapter = FindAdapter(index);
    return adapter ? adapter->GetParameter(index) : 0;
}

EkString EkAudioPlugin::GetParameterName(int index) const {
    const AutomationAdapter* const adapter = FindAdapter(index);
    return adapter ? adapter->GetParameterName(index) : EkString();
}

EkString EkAudioPlugin::GetParameterID(int index) const {
    const AutomationAdapter* const adapter = FindAdapter(index);
    if (!adapter) return {};
    return JoinWithDash(JoinWithDash(adapter->groupPrefix, adapter->GetParameterNamePrefix(index)),
                        adapter->GetParameterName(index));
}

EkString EkAudioPlugin::GetParameterValueName(int index) const {
    const AutomationAdapter* const adapter = FindAdapter(index);
    return adapter ? adapter->GetParameterValueName(index) : EkString();
}

EkString EkAudioPlugin::GetParameterValueNameFrom01(int index, double position) const {
    const AutomationAdapter* const adapter = FindAdapter(index);
    return adapter ? adapter->GetParameterValueNameFrom01(index, position) : EkString();
}

double EkAudioPlugin::ParseParameterValueName(int index, std::u16string_view text) const {
    const AutomationAdapter* const adapter = FindAdapter(index);
    return adapter ? adapter->ParseParameterValueName(index, text) : 0;
}

EkString EkAudioPlugin::GetParameterUnitsName(int index) const {
    const AutomationAdapter* const adapter = FindAdapter(index);
    return adapter ? adapter->GetParameterUnitsName(index) : EkString();
}

EkPluginParameter::Type EkAudioPlugin::GetParameterType(int index) const {
    const AutomationAdapter* const adapter = FindAdapter(index);
    return adapter ? adapter->GetParameterType(index) : EkPluginParameter::Real;
}

double EkAudioPlugin::GetParameterDefaultValue(int index) const {
    const AutomationAdapter* const adapter = FindAdapter(index);
    return adapter ? adapter->GetParameterDefaultValue(index) : 0.5;
}

void EkAudioPlugin::SendAllParametersToHost() {
    if (!hostAdapter) return;
    for (int i = 0; i < GetParameterCount(); ++i) hostAdapter->SendAutomation(i, GetParameter(i));
}

int EkAudioPlugin::FindParameterByName(std::u16string_view id) const {
    for (int i = 0; i < int(hostParameters.size()); ++i)
        if (CompareTextNoCase(GetParameterID(i), id) == 0) return i;
    return -1;
}

int EkAudioPlugin::FindParameterByOldName(std::u16string_view id, EkString*) const {
    return FindParameterByName(id);
}

bool EkAudioPlugin::InterpolationPrepare(int) { return false; }
void EkAudioPlugin::InterpolationProcess(int) {}
void EkAudioPlugin::InterpolationFinish() {}

EkPoint EkAudioPlugin::GetDefaultSize() const { return {}; }
