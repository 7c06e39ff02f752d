/*
 * Lets MIDI, macros and preset triggers move parameters, and shows the host the records of its
 * modules as one list. What the audio thread hears is posted as events, whose handlers, bound in
 * the constructor, do the work that needs the settings lock, the presets or the editor. A changed
 * macro sets a bit in movedMacros, and ApplyPendingChanges later takes the bits and moves the
 * parameters. While it does so, macrosThread names the thread at work, which is how a macro moved
 * by another one is told from one moved from outside.
 */
#include "effect/EkAudioEffectPluginToAudioPluginAdapter.h"

#include "plugin/AutomationAdapter.h"

using Adapter = EkAudioEffectPluginToAudioPluginAdapter;

Adapter::EkAudioEffectPluginToAudioPluginAdapter(EkPluginSurroundings surroundings)
    : EkAudioPlugin(std::move(surroundings)) {
    CreateChannelNames(1);
    receivesMIDI = true;

    // Learn takes the settings lock, so the move is posted rather than learnt here, where the
    // audio thread would have to wait.
    midiControllers.onMove = [this](int parameter, double position) {
        if (IsMacroLearning()) onMoveByMIDI.PostFromAudio({nullptr, {double(parameter), position}});
    };
    using Numbers = EkOnNumbersParams;
    onPresetStep.AddHandler(*this, [this](Numbers& step) {
        if (presetSource) presetSource->Step(int(step.numbers[0]));
    });
    onMoveByMIDI.AddHandler(*this, [this](Numbers& move) { Learn(int(move.numbers[0]), move.numbers[1]); });
    onMIDIHeard.AddHandler(*this, [this](Numbers& heard) {
        if (editorLink) editorLink->MidiHeard(int(heard.numbers[0]), int(heard.numbers[1]));
    });
    onNoteHeard.AddHandler(*this, [this](Numbers& heard) {
        if (editorLink) editorLink->NoteHeard(int(heard.numbers[0]), int(heard.numbers[1]));
    });
}

// The lists are built anew, so a later call replaces the names. Three stereo buses give In L, In
// R, Sidechain L 1, Sidechain R 1, Sidechain L 2 and Sidechain R 2. In surround the number stands
// before the channel, as in Sidechain 1 0.
void Adapter::CreateChannelNames(int buses) {
    const bool surround = GetSurround();
    channelsPerBus = surround ? 8 : 2;
    inputChannelNames.clear();
    outputChannelNames.clear();
    for (int bus = 0; bus < buses; ++bus) {
        // With two buses there is a single side chain, which goes without a number.
        const EkString number = buses > 2 ? EkString::FromInteger(bus) : EkString();
        for (int i = 0; i < channelsPerBus; ++i) {
            const EkString channel = surround ? EkString::FromInteger(i)
                                     : i == 0 ? EkString(u"L")
                                              : EkString(u"R");
            if (bus == 0) {
                inputChannelNames.Add(EkString(u"In ") + channel);
                outputChannelNames.Add(EkString(u"Out ") + channel);
                continue;
            }
            EkString name(u"Sidechain ");
            if (surround && !number.IsEmpty()) name += number + u" ";
            name += channel;
            if (!surround && !number.IsEmpty()) name += EkString(u" ") + number;
            inputChannelNames.Add(name);
        }
    }
}

std::vector<EkAudioPlugin::AutomationAdapter*> Adapter::AddModule(EkPluginHost& module,
                                                                  const EkString& groupPrefix) {
    // Only the address is kept, so the module has to stay in place as long as this object uses it.
    // It must be in the list before UpdateEffectBlockSize walks it below.
    modules.push_back({&module, groupPrefix});
    hasTemporaryParameters |= (module.GetInfo().flags & EkPluginInfo::HasTemporaryParameters) != 0;
    module.onNotice[EkPluginHost::DropTemporaryParameters] = [this](intptr_t) {
        DestroyTemporaryAutomationAdapters();
    };
    module.onNotice[EkPluginHost::RebuildParameters] = [this](intptr_t) { ActualiseParameterLinks(); };
    module.onNotice[EkPluginHost::AttachEditors] = [this](intptr_t) {
        if (hasTemporaryParameters) AttachEditors();
    };
    module.onNotice[EkPluginHost::BlockSizeChanged] = [this](intptr_t) {
        // The new limit has to stand before InitProcessing runs, and sound must not come in
        // between.
        ReinitialisationScope scope(*this);
        UpdateEffectBlockSize();
        InitProcessing();
    };
    UpdateEffectBlockSize();
    return CreateAutomationAdapters(*this, *module.GetInstance(), groupPrefix);
}

void Adapter::ActualiseParameterLinks() {
    if (!hasTemporaryParameters) return;
    {
        // The order matters: old temporary adapters go, each module gets new ones, and the list is
        // numbered again. Only then can macros drop dead links and controllers look up their
        // parameters, as both need the finished list. The editor is told after the scope has
        // ended.
        ReinitialisationScope scope(*this);
        DestroyTemporaryAutomationAdapters();
        for (const Module& module : modules)
            CreateTemporaryAdapters(*this, *module.owner->GetInstance(), module.groupPrefix);
        RenumberAutomationAdapters();
        for (EkMultiParameter& macro : macros) macro.RemoveInvalidLinks();
        midiControllers.FindParameters();
    }
    NeedUpdateEditor(EditorChange::State);
    AttachEditors();
}

// A running minimum, since the upper bound of the clamp is the result so far: modules that take
// 512 and 256 give 256. One that reports 0 counts as 1, and without modules there is no limit.
void Adapter::UpdateEffectBlockSize() {
    effectBlockSize = std::numeric_limits<int>::max();
    for (const Module& module : modules)
        effectBlockSize = std::clamp(module.owner->GetInfo().maximumBlock, 1, effectBlockSize);
}

EkAudioPlugin::AutomationAdapter& Adapter::AddParameter(EkPluginParameter& record,
                                                        std::function<void()> onChange,
                                                        const EkString& groupPrefix) {
    auto adapter = std::make_unique<ParameterBaseCustom>(record, std::move(onChange));
    adapter->groupPrefix = groupPrefix;
    // Taken before the move, which leaves the pointer empty; the reference holds as long as the
    // list keeps the adapter.
    AutomationAdapter& added = *adapter;
    AddAutomationAdapter(std::move(adapter));
    return added;
}

void Adapter::AddControllerParameters() {
    for (int i = 0; i < MacroCount; ++i) {
        EkMultiParameter& macro = macros[i];
        const EkString prefix = EkString(u"MultiParameter ") + EkString::FromInteger(i + 1);
        // Shared by the value and all mappings, so a new range moves the parameters just as a new
        // value does.
        const auto onChange = [this, i] { MarkMacro(i); };
        macroValues[i] = &AddParameter(macro.value, onChange, prefix);
        for (auto& mapping : macro.mappings)
            for (auto* record : {&mapping.value, &mapping.maxValue, &mapping.range})
                AddParameter(*record, onChange, prefix);
        // A new switching time moves nothing by itself, so it leaves no mark.
        AddParameter(macro.switchTime, {}, prefix);
    }
    for (EkMIDIController& slot : midiControllers.controllers)
        for (auto* record : {&slot.enabled, &slot.value, &slot.maxValue, &slot.range, &slot.invert})
            AddParameter(*record);
    for (EkNoteController& slot : midiControllers.notes)
        for (auto* record : {&slot.enabled, &slot.value, &slot.maxValue}) AddParameter(*record);
    AddParameter(presetTriggers.previous.parameter);
    AddParameter(presetTriggers.next.parameter);
}

// Parts of a block are kept short only while a macro travels, so that its parameters move in small
// steps. With a smoothing block of 32, modules that take 512 and a factor of 4, the part is 128
// frames; with all macros at rest it is 512.
void Adapter::PrepareBlock(int) {
    bool travels = false;
    for (int i = 0; i < MacroCount; ++i) {
        if (!macros[i].IsSwitching()) continue;
        travels = true;
        NeedUpdateEditor(*macroValues[i]);
    }
    // Oversampled sound needs no finer steps.
    smoothingSubBlock = std::min(GetSmoothingBlock(), effectBlockSize) * GetFormat().factor;
    // The factor can lift the smoothing block above what the modules take, hence the second
    // minimum: 1024 times 4 is cut back to 1024.
    subBlockLimit = travels ? std::min(effectBlockSize, smoothingSubBlock) : effectBlockSize;
}

void Adapter::PrepareForProcessingOnce(int) {
    StepPreset(presetTriggers.TakeStepBack());
    StepPreset(presetTriggers.TakeStepForward());
}

// Zero stands for no step, so callers hand on whatever the triggers return.
void Adapter::StepPreset(int direction) {
    if (direction != 0) onPresetStep.PostFromAudio({nullptr, {double(direction)}});
}

// A macro that another one moves follows at once, everything else waits for the next part of a block.
void Adapter::MarkMacro(int index) {
    // True only for a change made from within Apply or Advance on this very thread. Relaxed order
    // is enough, because a thread always sees its own last store.
    if (macrosThread.load(std::memory_order_relaxed) == std::this_thread::get_id())
        macros[index].Apply();
    else
        movedMacros.fetch_or(1u << index, std::memory_order_release);
}

void Adapter::ApplyPendingChanges() {
    // Spares most calls the exchange. A mark that is missed here stays set for the next call.
    if (movedMacros.load(std::memory_order_relaxed) == 0) return;
    // Takes all marks at once: 5 moves macros 0 and 2. A mark set after this waits for the next
    // call.
    const uint32_t moved = movedMacros.exchange(0, std::memory_order_acquire);
    macrosThread = std::this_thread::get_id();
    for (int i = 0; i < MacroCount; ++i)
        if (moved >> i & 1) macros[i].Apply();
    // The empty id equals that of no running thread, so later changes leave marks again.
    macrosThread = std::thread::id();
}

// While blocks still come, they take the marks and this only waits. It sleeps, so the audio thread
// must not call it.
void Adapter::FinishMacros() {
    while (movedMacros != 0 && !IsIdle()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    ApplyChangesWhenIdle();
}

void Adapter::AdvanceMacros(int frames) {
    for (EkMultiParameter& macro : macros) {
        if (!macro.IsSwitching()) continue;
        // Set for Advance too, so that a macro moved by a travelling one follows in the same part.
        macrosThread = std::this_thread::get_id();
        macro.Advance(frames, GetFormat().engineRate);
        macrosThread = std::thread::id();
    }
}

void Adapter::LoadMacros(const std::array<MacroSettings, MacroCount>& settings) {
    for (size_t i = 0; i < MacroCount; ++i) macros[i].Load(settings[i]);
    // Drops marks from before and from the loading itself; otherwise the next block would move
    // parameters away from their loaded places.
    movedMacros = 0;
}

void Adapter::GenerateRandomSettingsForMultiParameters(double amount) {
    for (int i = 0; i < MacroCount; ++i) {
        if (macros[i].GetSettings().name.IsEmpty()) continue;
        macros[i].value.Randomize(true, amount);
        MarkMacro(i);
    }
    SkipInterpolation();
    NeedUpdateEditor(EditorChange::State);
}

bool Adapter::IsMacroLearning() const {
    return std::any_of(macros, macros + MacroCount,
                       [](const EkMultiParameter& macro) { return macro.IsLearning(); });
}

// All macros are offered the move. Callers ask IsMacroLearning first, so the lock is taken only
// while one of them learns.
void Adapter::Learn(int parameter, double position) {
    EkSynchronizerGuard guard(settingsLock);
    for (EkMultiParameter& macro : macros) macro.Learn(parameter, position);
}

void Adapter::SendAutomation(int index, double position) {
    EkAudioPlugin::SendAutomation(index, position);
    if (IsMacroLearning()) Learn(index, position);
}

// The way that a macro learns begins where the user takes hold of the control.
void Adapter::BeginEdit(int index) {
    EkAudioPlugin::BeginEdit(index);
    if (IsMacroLearning()) Learn(index, GetParameter(index));
}

// Messages come on the audio thread, between blocks.

void Adapter::HearMessage(int channel, int number, double value) {
    midiControllers.OnMessage(channel, number, value);
    StepPreset(presetTriggers.OnMessage(channel, number, value));
    if (LoadShared(midiLearns)) onMIDIHeard.PostFromAudio({nullptr, {double(channel), double(number)}});
}

bool Adapter::ProcessMIDIController(int time, double position, int channel, int controller, double value) {
    EkAudioPlugin::ProcessMIDIController(time, position, channel, controller, value);
    // Channels count from 0 in the host's events and from 1 in controllers and triggers.
    HearMessage(channel + 1, controller, value);
    return true;
}

void Adapter::ProcessAftertouch(int time, double position, int channel, int note, double value) {
    EkAudioPlugin::ProcessAftertouch(time, position, channel, note, value);
    HearMessage(channel + 1, ControllerSettings::Aftertouch, value);
}

void Adapter::ProcessPitchBend(int time, double position, int channel, double value) {
    EkAudioPlugin::ProcessPitchBend(time, position, channel, value);
    // Brings a bend of -1..1 to the 0..1 of other controllers, so the wheel at rest gives 0.5.
    // OnPitchBend below gets the value with its sign.
    HearMessage(channel + 1, ControllerSettings::PitchBend, (value + 1) / 2);
    midiControllers.OnPitchBend(channel + 1, value);
}

void Adapter::ProcessNote(const EkNoteEvent& event) {
    EkAudioPlugin::ProcessNote(event);
    const int channel = event.channel + 1;
    midiControllers.OnMessage(channel, ControllerSettings::Velocity, event.velocity);
    // Velocity follows the end of a note too, VelocityOn only its start.
    if (event.on) midiControllers.OnMessage(channel, ControllerSettings::VelocityOn, event.velocity);
    StepPreset(presetTriggers.OnNote(channel, event.on));
    midiControllers.OnNote(event, pitchBend);
    if (!LoadShared(midiLearns)) return;
    onMIDIHeard.PostFromAudio({nullptr, {double(channel), double(ControllerSettings::VelocityOn)}});
    onNoteHeard.PostFromAudio({nullptr, {double(channel), double(event.note)}});
}
