#include "plugin/AutomationAdapter.h"

#include <cmath>

void EkAudioPlugin::AddAutomationAdapter(std::shared_ptr<AutomationAdapter> adapter) {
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
    ramps.clear();
    std::vector<EkString> names;
    for (const auto& adapter : adapters) {
        adapter->firstIndex = int(hostParameters.size());
        if (!adapter->temporary) hostParameterCount += adapter->count;
        for (int i = 0; i < adapter->count; ++i) {
            hostParameters.push_back({adapter.get(), i});
            names.push_back(
                JoinWithDash(JoinWithDash(adapter->groupPrefix, adapter->GetParameterNamePrefix(i)),
                             adapter->GetParameterName(i)));
            if (adapter->IsParameterInterpolated(i)) ramps.push_back({hostParameters.back()});
        }
    }
    parameterNames = ParameterNames(std::move(names));
    skipInterpolation = true;
}

void EkAudioPlugin::DestroyTemporaryAutomationAdapters() {
    ReinitialisationScope scope(*this);
    std::erase_if(adapters, [](const auto& adapter) { return adapter->temporary; });
    RenumberAutomationAdapters();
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
    if (std::fabs(GetParameter(index) - position) > same) SetParameter(index, position, notify);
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
    return index < 0 || size_t(index) >= hostParameters.size() ? EkString() : parameterNames.Get(index);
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

int EkAudioPlugin::FindParameterByOldName(std::u16string_view id, EkString* currentID) const {
    int index = parameterNames.Find(id);
    if (index >= 0) return index;
    index = parameterNames.FindOld(id);
    if (index >= 0 && currentID) *currentID = parameterNames.Get(index);
    return index;
}

bool EkAudioPlugin::InterpolationPrepare(int frames) {
    if (ramps.empty()) return false;
    constexpr double smallest = 0.00001;
    // A block that is not cut into parts takes its changes at once.
    const bool skip = skipInterpolation.exchange(false) || frames <= smoothingSubBlock;
    bool any = false;
    for (Ramp& ramp : ramps) {
        const auto& [adapter, index] = ramp.parameter;
        ramp.target = adapter->GetParameter(index);
        const double way = ramp.target - ramp.position;
        ramp.step = skip || std::fabs(way) <= smallest ? 0 : way / frames;
        if (ramp.step == 0) {
            ramp.position = ramp.target;
        } else {
            adapter->SetParameterInterpolation(index, true, ramp.position);
            any = true;
        }
    }
    if (any) UpdateFromParameters();
    return any;
}

void EkAudioPlugin::InterpolationProcess(int frames) {
    for (Ramp& ramp : ramps) {
        if (ramp.step == 0) continue;
        ramp.position += ramp.step * frames;
        ramp.parameter.adapter->SetParameterInterpolation(ramp.parameter.index, true, ramp.position);
    }
    UpdateFromParameters();
}

// What was set during the block is not lost: the next block ramps on to it from here.
void EkAudioPlugin::InterpolationFinish() {
    for (Ramp& ramp : ramps) {
        if (ramp.step == 0) continue;
        ramp.position = ramp.target;
        ramp.parameter.adapter->SetParameterInterpolation(ramp.parameter.index, false, ramp.target);
    }
    UpdateFromParameters();
}
