/*
 * Turns the parameter records and models of a module into host parameters and carries changes
 * between them. A position that comes in is written to the record first, and then OnChange tells
 * the record's owner. In the other direction SendAutomation reads a position through the plug-in
 * and sends it under the adapter's place in the plug-in's list. The functions at the end build the
 * adapters of a module, and the order of building fixes the index under which the module hears of
 * a change.
 */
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

int EkAudioPlugin::AutomationAdapter::SendAllAutomation() const {
    if (!owner) return 0;
    for (int i = 0; i < count; ++i) SendAutomation(i);
    return count;
}

ParameterMainBase::ParameterMainBase(EkPluginParameter& record, EkString groupName)
    : record(record), groupName(std::move(groupName)) {
    tag = record.tag;
}

// The record has its new value before OnChange runs, so whoever is told can read it there. Other
// kinds of notification reach OnChange too, and each subclass decides what to do with them.
void ParameterMainBase::SetParameter(int, double position, Notify notify) {
    record.SetPosition(position);
    if (notify == Notify::Dependents)
        OnRecordEdited();
    else
        OnChange(notify);
}

void ParameterMainBase::OnRecordEdited() {
    OnChange(Notify::Dependents);
    if (GetOwner()) GetOwner()->NeedUpdateEditor(*this);
}

EkString ParameterMainBase::GetParameterNamePrefix(int) const {
    return JoinWithDash(JoinWithDash(namePrefix, JoinWithDash(record.section, record.group)), groupName);
}

// Text that gives no value falls back on the present one, so a typing error leaves the parameter
// where it is.
double ParameterMainBase::ParseParameterValueName(int, std::u16string_view text) const {
    return record.ToPosition(record.ParseValue(text).value_or(record.GetValue()));
}

EkPluginParameter::Type ParameterMainBase::GetParameterType(int) const {
    return record.type == EkPluginParameter::Group ? EkPluginParameter::Bool : record.type;
}

// A linear share of the range: from -20 to 20 a default of 10 gives 0.75. Switches and records
// with an empty range get the middle, which also avoids a division by 0; the negated comparison
// catches limits that are not numbers as well.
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

namespace {

// One for each record of the module, null for those that are no parameters, and then those of its models.
std::vector<std::shared_ptr<EkAudioPlugin::AutomationAdapter>> MakeAdapters(EkPlugin& module,
                                                                            const EkString& groupPrefix) {
    // The size of this list is the module index of the next record, so records without an adapter
    // need their null entry. Without it all later ones would report under a wrong index.
    std::vector<std::shared_ptr<EkAudioPlugin::AutomationAdapter>> made;
    const auto add = [&](std::shared_ptr<EkAudioPlugin::AutomationAdapter> adapter, bool temporary) {
        adapter->groupPrefix = groupPrefix;
        adapter->temporary = temporary;
        made.push_back(std::move(adapter));
    };
    EkString groupName;
    const auto addRecord = [&](EkPluginParameter& record, bool temporary) {
        const bool visible = record.Has(EkPluginParameter::HostVisible);
        // The old group name goes before a new one is set, so one record can end a group and start
        // the next.
        if (record.Has(EkPluginParameter::EndsGroup)) groupName.Clear();
        if (visible && record.type == EkPluginParameter::Button)
            throw EkException(u"Invalid plugin parameter type.");
        if (visible && record.type == EkPluginParameter::Group) groupName = record.name;
        if (visible && record.HasValue())
            add(std::make_shared<ParameterBase>(record, module, int(made.size()), groupName), temporary);
        else
            made.push_back(nullptr);
    };
    const EkPluginInfo& info = module.info;
    const bool hasTemporary = info.flags & EkPluginInfo::HasTemporaryParameters;
    for (EkPluginParameter& record : info.parameters) addRecord(record, false);
    if (hasTemporary)
        for (EkPluginParameter* record : info.temporaryParameters) addRecord(*record, true);

    // In a module with temporary parameters the lasting models count as temporary too, so
    // CreateTemporaryAdapters hands them over again together with the rest.
    const auto addModel = [&](const EkPluginSpecialParameter& special) {
        for (auto& adapter : CreateSpecialAdapters(module, special)) add(std::move(adapter), hasTemporary);
    };
    for (const EkPluginSpecialParameter& special : info.specialParameters) addModel(special);
    if (hasTemporary)
        for (const EkPluginSpecialParameter* special : info.temporarySpecialParameters) addModel(*special);
    return made;
}

} // namespace

std::vector<EkAudioPlugin::AutomationAdapter*>
CreateAutomationAdapters(EkAudioPlugin& plugin, EkPlugin& module, const EkString& groupPrefix) {
    // This has to come before MakeAdapters, because a generator copies the lock pointer from the
    // module while its blocks are made.
    module.parameterLock = &plugin.processingLock;
    std::vector<EkAudioPlugin::AutomationAdapter*> ofRecords;
    for (auto& adapter : MakeAdapters(module, groupPrefix)) {
        // The lasting records come first in the list, so the size test leaves out temporary
        // records and models. The pointer is taken before the adapter is moved away.
        if (ofRecords.size() < module.info.parameters.size()) ofRecords.push_back(adapter.get());
        if (adapter) plugin.AddAutomationAdapter(std::move(adapter));
    }
    return ofRecords;
}

// The lasting adapters are built here as well and then dropped, because they keep the numbering:
// after 10 lasting records the first temporary one gets module index 10.
void CreateTemporaryAdapters(EkAudioPlugin& plugin, EkPlugin& module, const EkString& groupPrefix) {
    for (auto& adapter : MakeAdapters(module, groupPrefix))
        if (adapter && adapter->temporary) plugin.AddAutomationAdapter(std::move(adapter));
}
