/*
 * Gives the adapters' parameters one continuous run of indices and routes each call by index to
 * the adapter that owns it. Renumbering rebuilds the index lists, the ramps and the published list
 * of names together, so it has to follow a change to the adapters before the new indices hold.
 * Permanent parameters come first and are looked up without a lock; temporary ones follow and are
 * reached under processingLock. The interpolation methods at the end glide parameters across an
 * audio block: prepare, then a step between parts, then finish.
 */
#include "plugin/AutomationAdapter.h"

#include <cmath>

// The adapter has no valid index until RenumberAutomationAdapters runs. The owner is set first
// because the move leaves the local pointer null.
void EkAudioPlugin::AddAutomationAdapter(std::shared_ptr<AutomationAdapter> adapter) {
    adapter->owner = this;
    adapters.push_back(std::move(adapter));
}

void EkAudioPlugin::RenumberAutomationAdapters() {
    ReinitialisationScope scope(*this);
    // False sorts before true, so permanent adapters precede temporary ones, and within each group
    // the tag decides. The stable sort keeps adapters with equal tags in the order they were
    // added.
    std::stable_sort(adapters.begin(), adapters.end(), [](const auto& a, const auto& b) {
        return std::pair(a->temporary, a->tag) < std::pair(b->temporary, b->tag);
    });
    std::vector<HostParameter> host;
    temporaryParameters.clear();
    ramps.clear();
    std::vector<EkString> names;
    for (const auto& adapter : adapters) {
        // Names gathered so far equal indices used so far. Permanent adapters with 3 and 2
        // parameters start at 0 and 3, and a temporary one after them at 5.
        adapter->firstIndex = int(names.size());
        for (int i = 0; i < adapter->count; ++i) {
            const HostParameter parameter{adapter.get(), i};
            (adapter->temporary ? temporaryParameters : host).push_back(parameter);
            names.push_back(
                JoinWithDash(JoinWithDash(adapter->groupPrefix, adapter->GetParameterNamePrefix(i)),
                             adapter->GetParameterName(i)));
            if (adapter->IsParameterInterpolated(i)) ramps.push_back({parameter});
        }
    }
    // While temporary ones come and go, others are reading this list.
    if (host != hostParameters) hostParameters = std::move(host);
    // Built before locking, so readers wait just for the pointer assignment. Those who hold the
    // previous list keep it alive.
    const auto fresh = std::make_shared<const ParameterNames>(std::move(names));
    {
        std::lock_guard guard(parameterNamesLock);
        parameterNames = fresh;
    }
    // Rebuilt ramps have lost their positions, so the next block jumps to the current values
    // instead of gliding from a meaningless start.
    skipInterpolation = true;
}

void EkAudioPlugin::DestroyTemporaryAutomationAdapters() {
    // One scope spans both steps: until the renumbering, temporaryParameters and ramps can still
    // hold raw pointers to the erased adapters.
    ReinitialisationScope scope(*this);
    std::erase_if(adapters, [](const auto& adapter) { return adapter->temporary; });
    RenumberAutomationAdapters();
}

template <class Result, class Call> Result EkAudioPlugin::Ask(int index, Result none, Call call) const {
    // The cast turns a negative index into a huge one, so a single comparison sends both negative
    // and too large indices to the slower path, which returns `none` if nothing matches.
    if (size_t(index) >= hostParameters.size()) return AskTemporary(index, none, call);
    const HostParameter& parameter = hostParameters[size_t(index)];
    return call(*parameter.adapter, parameter.index);
}

// Apart from the above, which would otherwise pay for the lock.
template <class Result, class Call>
[[gnu::noinline]] Result EkAudioPlugin::AskTemporary(int index, Result none, Call call) const {
    // Held during the call as well as the lookup, since the list stores raw adapter pointers. With
    // 5 permanent parameters, index 6 is place 1 here.
    EkSynchronizerGuard guard(processingLock);
    const size_t place = size_t(index) - hostParameters.size();
    if (index < 0 || place >= temporaryParameters.size()) return none;
    return call(*temporaryParameters[place].adapter, temporaryParameters[place].index);
}

void EkAudioPlugin::SetParameter(int index, double position, Notify notify) {
    Ask(index, false, [=](AutomationAdapter& adapter, int own) {
        adapter.SetParameter(own, position, notify);
        return true;
    });
}

void EkAudioPlugin::SetParameterIfChanged(int index, double position, Notify notify) {
    constexpr double same = 1e-7;
    // Moving from 0.5 to 0.50000005 is ignored, while 0.500001 is passed on. A NaN position
    // compares false and is dropped.
    if (std::fabs(GetParameter(index) - position) > same) SetParameter(index, position, notify);
}

double EkAudioPlugin::GetParameter(int index) const {
    return Ask(index, 0.0, [](const auto& adapter, int own) { return adapter.GetParameter(own); });
}

EkString EkAudioPlugin::GetParameterName(int index) const {
    return Ask(index, EkString(), [](const auto& adapter, int own) { return adapter.GetParameterName(own); });
}

EkString EkAudioPlugin::GetParameterValueName(int index) const {
    return Ask(index, EkString(),
               [](const auto& adapter, int own) { return adapter.GetParameterValueName(own); });
}

EkString EkAudioPlugin::GetParameterValueNameFrom01(int index, double position) const {
    return Ask(index, EkString(), [&](const auto& adapter, int own) {
        return adapter.GetParameterValueNameFrom01(own, position);
    });
}

double EkAudioPlugin::ParseParameterValueName(int index, std::u16string_view text) const {
    return Ask(index, 0.0,
               [&](const auto& adapter, int own) { return adapter.ParseParameterValueName(own, text); });
}

EkString EkAudioPlugin::GetParameterUnitsName(int index) const {
    return Ask(index, EkString(),
               [](const auto& adapter, int own) { return adapter.GetParameterUnitsName(own); });
}

EkPluginParameter::Type EkAudioPlugin::GetParameterType(int index) const {
    return Ask(index, EkPluginParameter::Real,
               [](const auto& adapter, int own) { return adapter.GetParameterType(own); });
}

double EkAudioPlugin::GetParameterDefaultValue(int index) const {
    return Ask(index, 0.5,
               [](const auto& adapter, int own) { return adapter.GetParameterDefaultValue(own); });
}

int EkAudioPlugin::FindParameter(const EkPluginParameter& record) {
    EkSynchronizerGuard guard(settingsLock);
    // Records are matched by address, not by content, and the result is the first index of the
    // adapter.
    for (const auto& adapter : adapters)
        if (adapter->GetRecord() == &record) return adapter->GetFirstIndex();
    return -1;
}

void EkAudioPlugin::OnRecordEdited(const EkPluginParameter& record) {
    const int index = FindParameter(record);
    if (index < 0) return;
    Ask(index, false, [](AutomationAdapter& adapter, int) {
        adapter.OnRecordEdited();
        return true;
    });
    // Read after the adapter has handled the edit, and sent for its first parameter alone.
    SendAutomation(index, GetParameter(index));
}

void EkAudioPlugin::SendAllParametersToHost() {
    if (!hostAdapter) return;
    for (int i = 0; i < GetParameterCount(); ++i) hostAdapter->SendAutomation(i, GetParameter(i));
}

std::shared_ptr<const ParameterNames> EkAudioPlugin::GetParameterNames() const {
    std::lock_guard guard(parameterNamesLock);
    return parameterNames;
}

EkString EkAudioPlugin::GetParameterID(int index) const {
    // One snapshot serves both the range check and the lookup, so a renumbering in between cannot
    // make them disagree.
    const auto names = GetParameterNames();
    return index >= 0 && index < names->GetCount() ? names->Get(index) : EkString();
}

int EkAudioPlugin::FindParameterByOldName(std::u16string_view id, EkString* currentID) const {
    const auto names = GetParameterNames();
    int index = names->Find(id);
    if (index >= 0) return index;
    index = names->FindSimilar(id);
    // Written for a similar match alone; after an exact match or none, the caller's string stays
    // as it was.
    if (index >= 0 && currentID) *currentID = names->Get(index);
    return index;
}

bool ResolveParameterReference(EkString& id, const EkAudioPluginAutomation& parameters) {
    const int index = parameters.FindParameterByName(id);
    if (index >= 0 && parameters.CanParameterBeAutomated(index)) return true;
    // On failure the caller's id is replaced by that of the first parameter, and false tells that
    // this happened.
    id = parameters.GetParameterID(0);
    return false;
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
        // The step is per frame, and 0 also marks a ramp as idle for the other two methods. From
        // 0.2 to 0.6 in 512 frames it is 0.00078125, so a part of 128 frames advances the position
        // by 0.1.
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
        // Runs between parts but not after the last one. In that example, four parts play at 0.2,
        // 0.3, 0.4 and 0.5.
        ramp.position += ramp.step * frames;
        ramp.parameter.adapter->SetParameterInterpolation(ramp.parameter.index, true, ramp.position);
    }
    UpdateFromParameters();
}

// What was set during the block is not lost: the next block ramps on to it from here.
void EkAudioPlugin::InterpolationFinish() {
    for (Ramp& ramp : ramps) {
        if (ramp.step == 0) continue;
        // Setting the target directly covers the last part's missing step and removes rounding
        // errors. The step stays nonzero until the next prepare.
        ramp.position = ramp.target;
        ramp.parameter.adapter->SetParameterInterpolation(ramp.parameter.index, false, ramp.target);
    }
    UpdateFromParameters();
}
