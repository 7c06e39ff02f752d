#include "plugin/AutomationAdapter.h"

#include "foundation/RandomState.h"
#include "plugin/SpecialParameters.h"

#include <cmath>

void EkAudioPlugin::AutomationAdapter::SetParameterIfChanged(int index, double position, Notify notify) {
    if (GetParameter(index) != position) SetParameter(index, position, notify);
}

void EkAudioPlugin::AutomationAdapter::Randomize(double amount) {
    if (!IsRandomizable()) return;
    for (int i = 0; i < count; ++i) {
        const double draw = DrawRandomFraction();
        const double position = amount < 1 ? GetParameter(i) + (2 * draw - 1) * amount : draw;
        SetParameter(i, std::clamp(position, 0.0, 1.0), Notify::Nobody);
    }
}

void EkAudioPlugin::AutomationAdapter::SendAutomation(int index) const {
    if (owner) SendAutomationValue(index, owner->GetParameter(firstIndex + index));
}

void EkAudioPlugin::AutomationAdapter::SendAutomationValue(int index, double position) const {
    if (owner) owner->SendAutomation(firstIndex + index, position);
}

void EkAudioPlugin::AutomationAdapter::SendAutomationValueWithChange(int index, double position) const {
    constexpr double nudge = 1e-10;
    SendAutomationValue(index, position > nudge ? position - nudge : position + nudge);
    SendAutomationValue(index, position);
}

int EkAudioPlugin::AutomationAdapter::SendAllAutomation() const {
    if (!owner) return 0;
    for (int i = 0; i < count; ++i) SendAutomation(i);
    return count;
}

ParameterMainBase::ParameterMainBase(EkPluginParameter& record, EkString groupName)
    : record(record), groupName(std::move(groupName)) {
    tag = record.tag;
}

void ParameterMainBase::SetParameter(int, double position, Notify notify) {
    record.SetPosition(position);
    OnChange(notify);
    if (notify == Notify::Dependents && GetOwner()) GetOwner()->NeedUpdateEditor(*this);
}

EkString ParameterMainBase::GetParameterNamePrefix(int) const {
    return JoinWithDash(JoinWithDash(namePrefix, JoinWithDash(record.section, record.group)), groupName);
}

double ParameterMainBase::ParseParameterValueName(int, std::u16string_view text) const {
    return record.ToPosition(record.ParseValue(text).value_or(record.GetValue()));
}

EkPluginParameter::Type ParameterMainBase::GetParameterType(int) const {
    return record.type == EkPluginParameter::Group ? EkPluginParameter::Bool : record.type;
}

double ParameterMainBase::GetParameterDefaultValue(int) const {
    if (GetParameterType(0) == EkPluginParameter::Bool || !(record.maximum > record.minimum)) return 0.5;
    return (record.defaultValue - record.minimum) / (record.maximum - record.minimum);
}

bool ParameterMainBase::IsParameterInterpolated(int) const {
    return record.Has(EkPluginParameter::Smoothed) &&
           (record.type == EkPluginParameter::Real || record.type == EkPluginParameter::Integer);
}

void ParameterMainBase::SetParameterInterpolation(int, bool running, double position) {
    StoreShared(record.interpolated, record.FromPosition(position));
    StoreShared(record.interpolating, running);
}

void ParameterBase::OnChange(Notify notify) {
    if (notify != Notify::Dependents) return;
    module.OnParameterChange(moduleIndex);
    if (record.Has(EkPluginParameter::FullUpdate)) module.MarkChanged();
}

std::vector<EkAudioPlugin::AutomationAdapter*>
CreateAutomationAdapters(EkAudioPlugin& plugin, EkPlugin& module, const EkString& groupPrefix) {
    module.parameterLock = &plugin.processingLock;
    std::vector<EkAudioPlugin::AutomationAdapter*> made;
    EkString groupName;
    const auto add = [&](EkPluginParameter& record, bool temporary) {
        made.push_back(nullptr);
        if (record.Has(EkPluginParameter::EndsGroup)) groupName.Clear();
        if (!record.Has(EkPluginParameter::HostVisible)) return;
        if (record.type == EkPluginParameter::Button) throw EkException(u"Invalid plugin parameter type.");
        if (record.type == EkPluginParameter::Group) groupName = record.name;
        if (!record.HasValue()) return;
        auto adapter = std::make_unique<ParameterBase>(record, module, int(made.size()) - 1, groupName);
        adapter->groupPrefix = groupPrefix;
        adapter->temporary = temporary;
        made.back() = adapter.get();
        plugin.AddAutomationAdapter(std::move(adapter));
    };
    const bool hasTemporary = module.info.flags & EkPluginInfo::HasTemporaryParameters;
    for (EkPluginParameter& record : module.info.parameters) add(record, false);
    if (hasTemporary)
        for (EkPluginParameter* record : module.info.temporaryParameters) add(*record, true);

    const auto addModel = [&](const EkPluginSpecialParameter& special) {
        for (auto& adapter : CreateSpecialAdapters(module, special)) {
            adapter->groupPrefix = groupPrefix;
            adapter->temporary = hasTemporary;
            plugin.AddAutomationAdapter(std::move(adapter));
        }
    };
    for (const EkPluginSpecialParameter& special : module.info.specialParameters) addModel(special);
    if (hasTemporary)
        for (const EkPluginSpecialParameter* special : module.info.temporarySpecialParameters)
            addModel(*special);
    return made;
}
