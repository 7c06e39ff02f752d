/*
 * Drives a module through numbered commands whose arguments lie in slots. The audio class answers
 * the commands for sound and leaves the rest to the general one. Saving and loading share one pass
 * over the parameter records, with the direction held by the context. Loading settings and
 * changing the format end alike: the derived state is recomputed, then the smoothed values jump to
 * their targets. Both of these, and the processing of a block, run under the parameter lock.
 */
#include "plugin/EkPlugin.h"

#include "foundation/RandomState.h"
#include "io/EkStoreContext.h"
#include "plugin/EkPluginHost.h"
#include "plugin/PresetSource.h"
#include "values/EkUnit.h"

#include <cmath>

// The command decides how each slot is read, as a number or a pointer. `GetInstanceCommand` has no
// case, since `RunPluginInterface` answers it before coming here.
intptr_t EkPlugin::Dispatch(int32_t command, EkServiceArguments& arguments) {
    switch (command) {
    case AttachHostCommand:
        return reinterpret_cast<intptr_t>(AttachHost(
            arguments.Pointer<void>(0), reinterpret_cast<EkServiceFunction>(arguments.slots[1].value)));
    case DestroyCommand: {
        // Whoever holds the lock is inside the module.
        EkSynchronizer& lock = *parameterLock;
        { EkSynchronizerGuard last(lock); }
        delete this;
        return 0;
    }
    case GetInfoCommand:
        return reinterpret_cast<intptr_t>(&info);
    case InitializeCommand:
        Initialize();
        return 0;
    case ParameterChangedCommand: {
        const intptr_t index = arguments.slots[0].value;
        OnParameterChange(int(index));
        // An index outside the list, such as -1, asks for a full update; testing it first also
        // keeps the lookup in range. Other parameters cause one only if they carry the flag.
        if (index < 0 || size_t(index) >= info.parameters.size() ||
            info.parameters[size_t(index)].Has(EkPluginParameter::FullUpdate)) {
            EkSynchronizerGuard guard(parameterLock);
            UpdateFromParameters();
        }
        return 0;
    }
    case AttachPanelCommand:
        OnPanelAttached(arguments.Pointer<void>(0));
        return 0;
    case DetachPanelCommand:
        OnPanelDetached(arguments.Pointer<void>(0));
        return 0;
    case SaveSettingsCommand:
        SaveSettings(*arguments.Pointer<EkXMLItem>(0));
        return 0;
    case LoadSettingsCommand:
        LoadSettings(*arguments.Pointer<EkXMLItem>(0));
        return 0;
    case HostCommand13:
        OnHostCommand13();
        return 0;
    case QueryValueCommand:
        return QueryHostValue(arguments.Pointer<void>(0));
    case RandomizeCommand:
        GenerateRandomSettings(*arguments.Pointer<double>(0));
        return 0;
    case HostCommand20:
        return OnHostCommand20(arguments.slots[0].value, arguments.slots[1].value);
    default:
        return -1;
    }
}

EkPlugin* EkPlugin::AttachHost(void* newHost, EkServiceFunction callback) {
    host = newHost;
    hostCallback = callback;
    return this;
}

// Without this, values would glide from their old state to the new one after a load or a change of
// format.
void EkPlugin::ResetParameterSmoothing() {
    for (EkPluginParameter& parameter : info.parameters) parameter.smoothed = parameter.EffectiveValue();
}

// The records come before the module's own settings, so `StoreSettings` finds the parameters
// already loaded.
void EkPlugin::StoreRecords(const EkStoreContext& settings) {
    for (EkPluginParameter& parameter : info.parameters) parameter.Store(settings);
    StoreSettings(settings);
}

void EkPlugin::SaveSettings(EkXMLItem& element) { StoreRecords(EkStoreContext::Saving(element)); }

void EkPlugin::LoadSettings(EkXMLItem& element) {
    EkSynchronizerGuard guard(parameterLock);
    StoreRecords(EkStoreContext::Loading(element));
    // The hook runs between reading and deriving, so that changes it makes to the parameters still
    // count in the update.
    OnSettingsLoaded();
    UpdateFromParameters();
    ResetParameterSmoothing();
}

// The span starts with the given record and ends before the next group. With groups at 0 and 5
// among nine records, 0 gives records 0 to 4 and 5 gives 5 to 8. An index out of range gives an
// empty span, so saving or loading it touches no record.
std::span<EkPluginParameter> EkPlugin::GetGroup(int first) const {
    const auto& all = info.parameters;
    if (first < 0 || size_t(first) >= all.size()) return {};
    size_t end = size_t(first) + 1;
    while (end < all.size() && all[end].type != EkPluginParameter::Group) ++end;
    return all.subspan(size_t(first), end - size_t(first));
}

// Unlike `SaveSettings`, this leaves out `StoreSettings`, as only the records of the group are
// wanted.
void EkPlugin::SaveParameterGroup(int first, EkXMLItem& element) {
    for (EkPluginParameter& parameter : GetGroup(first))
        parameter.Store(EkStoreContext::Saving(element), true);
}

void EkPlugin::LoadParameterGroup(int first, EkXMLItem& element) {
    {
        EkSynchronizerGuard guard(parameterLock);
        for (EkPluginParameter& parameter : GetGroup(first))
            parameter.Store(EkStoreContext::Loading(element), true);
        OnSettingsLoaded();
        UpdateFromParameters();
        ResetParameterSmoothing();
    }
    // The lock is released by now, so the host can call back into the module without finding it
    // held here.
    EkServiceArguments none;
    CallHost(EkPluginHost::GroupLoaded, none); // which shows them anew
}

void EkPlugin::GenerateRandomSettings(double amount) {
    for (EkPluginParameter& parameter : info.parameters) parameter.Randomize(false, amount);
    // Smaller amounts vary the parameters only and leave generators and the like as they are.
    if (amount >= 1) RandomizeSpecialParameters();
    UpdateFromParameters();
}

void EkPlugin::RandomizeSpecialParameters() {
    for (EkPluginSpecialParameter& special : info.specialParameters) {
        // A divisor of 4 gives a chance of one in four. Zero and negative ones count as 1, which
        // avoids a division by zero and always chooses.
        const bool chosen = DrawRandomWord() % uint32_t(std::max(special.randomDivisor, 1)) == 0;
        // The comparison relies on the order of the enum: it admits `Generator` and
        // `HarmonicsGenerator` alone.
        if (chosen && special.type <= EkPluginSpecialParameter::HarmonicsGenerator && special.presets)
            special.presets->SmartRandom();
    }
}

// Does not recompute the derived state, in contrast to `GenerateRandomSettings`.
void EkPlugin::RandomizeParameterPresets() {
    for (EkPluginParameter& parameter : info.parameters)
        if (parameter.presets) parameter.presets->SmartRandom();
}

intptr_t EkAudioEffectPlugin::Dispatch(int32_t command, EkServiceArguments& arguments) {
    switch (command) {
    case SetFormatCommand: {
        EkSynchronizerGuard guard(parameterLock);
        ApplyProcessingFormat(int(arguments.slots[0].value), *arguments.Pointer<double>(1));
        return 0;
    }
    case ProcessCommand: {
        // Held for the whole block, so that no load or change of format through these commands can
        // fall in the middle of it.
        EkSynchronizerGuard guard(parameterLock);
        Process(arguments.Pointer<const float* const>(1), arguments.Pointer<float* const>(2),
                int(arguments.slots[3].value));
        PublishGains();
        return 0;
    }
    case CanProcessCommand:
        return CanProcess();
    case GetLatencyCommand:
        return GetLatency();
    case AudioCommand104:
        OnAudioCommand104(arguments.slots[0].value);
        return 0;
    case QueryOptionCommand:
        return GetTail();
    case ProcessUpdateCommand:
        ProcessUpdate();
        return 0;
    case AudioCommand107:
        OnAudioCommand107();
        return 0;
    default:
        // The commands above start at 100, clear of the numbers of the general ones.
        return EkPlugin::Dispatch(command, arguments);
    }
}

void EkAudioEffectPlugin::ApplyProcessingFormat(int channels, double rate) {
    // The format comes first, since what is derived from the parameters may depend on the sample
    // rate.
    SetProcessingFormat(channels, rate);
    UpdateFromParameters();
    ResetParameterSmoothing();
}

// Three scales are understood: linear gain as it is, square roots by squaring, and anything else
// as decibels, where -20 gives 10^-1 = 0.1.
bool EkAudioEffectPlugin::GetGainRamp(EkPluginParameter& parameter, int frames, double factor, double& start,
                                      double& step) {
    const bool linear = parameter.unit == &EkUnits::Gain;
    const auto toGain = [&](double value) {
        if (linear) return value;
        return parameter.unit == &EkUnits::SquareRootGain ? value * value : std::pow(10, value * 0.05);
    };
    double value, change;
    const bool ramps = parameter.TakeRamp(1, value, change);
    start = toGain(value) * factor;
    // The ramp is straight in linear gain, not in decibels. From 0 to -20 dB over 100 frames the
    // step is (0.1 - 1) / 100 = -0.009; frame 99 has 0.109, and 0.1 itself would fall on the first
    // frame after the block.
    step = ramps ? (toGain(value + change) * factor - start) / frames : 0;
    return ramps;
}

// Works in place on the sounding channels only. The ramp is taken once and shared, so that all of
// them move together.
void EkAudioEffectPlugin::ApplyGain(EkPluginParameter& parameter, float* const* channels, int frames,
                                    double factor) {
    double start, step;
    const bool ramps = GetGainRamp(parameter, frames, factor, start, step);
    // A steady gain of exactly 1, as 0 dB gives with a factor of 1, would change nothing.
    if (!ramps && start == 1) return;
    for (int c = 0; c < channelCount; ++c)
        for (int i = 0; i < frames; ++i) channels[c][i] *= float(start + step * i);
}
