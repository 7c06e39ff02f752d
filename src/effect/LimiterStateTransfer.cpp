/*
 * Copies the plug-in's state from its live members into plain values and back. The Read and Take
 * functions do the copying and take no lock themselves; Store, GetSettings and SetSettings wrap
 * them in settingsLock or a ReinitialisationScope. Writing a document, reading one and looking up
 * names work on a local copy before or after that, so they don't hold up the members. A member
 * that is added to one direction has to be added to the other.
 */
#include "effect/EkHarvonelAudioEffectPlugin.h"
#include "io/EkStoreContext.h"

using Product = EkHarvonelAudioEffectPlugin;

// Settings and state between the plug-in's members and plain values.

LimiterSettings Product::ReadSettings() const {
    LimiterSettings settings;
    settings.slope = slope.GetValue();
    settings.mode = LoadShared(mode);
    settings.crossover = GetCrossover();
    settings.bands = GetBands();
    settings.inputGain = inputGain.GetValue();
    settings.outputGain = outputGain.GetValue();
    settings.temporaryGain = temporaryGain.GetValue();
    settings.link = LoadShared(link);
    settings.editPanorama = editPanorama;
    settings.dryWetAffectsInputGain = dryWetAffectsInputGain;
    settings.dryWetAffectsInputPan = dryWetAffectsInputPan;
    settings.masterEnabled = LoadShared(masterEnabled);
    // The index alone ties a value to its parameter, so TakeSettings has to walk the same records
    // in the same order.
    for (size_t i = 0; i < settings.master.size(); ++i)
        settings.master[i] = masterModule->GetInfo().parameters[i].GetValue();
    midiControllers.GetSettings(settings.controllers, settings.noteControllers);
    for (size_t i = 0; i < MacroCount; ++i) settings.macros[i] = macros[i].GetSettings();
    settings.editActivePreset = editActivePreset;
    settings.activePreset = activePreset;
    settings.preset = LoadShared(presetIndex);
    return settings;
}

// Slope, mode, gains and master values aren't written directly: TakeBands gets them as a function
// along with the crossover and the bands, and it decides when they are written.
void Product::TakeSettings(const LimiterSettings& settings) {
    midiControllers.SetSettings(settings.controllers, settings.noteControllers);
    LoadMacros(settings.macros);
    TakeBands(settings.crossover, settings.bands, [&] {
        slope.SetValue(settings.slope);
        StoreShared(mode, settings.mode);
        inputGain.SetValue(settings.inputGain);
        outputGain.SetValue(settings.outputGain);
        temporaryGain.SetValue(settings.temporaryGain);
        StoreShared(masterEnabled, settings.masterEnabled);
        for (size_t i = 0; i < settings.master.size(); ++i)
            masterModule->GetInfo().parameters[i].SetValue(settings.master[i]);
        // Follows the last SetValue, so that whatever the mark sets off finds all master values in
        // place.
        masterModule->GetInstance()->MarkChanged();
    });
    StoreShared(link, settings.link);
    StoreShared(editPanorama, settings.editPanorama);
    dryWetAffectsInputGain = settings.dryWetAffectsInputGain;
    dryWetAffectsInputPan = settings.dryWetAffectsInputPan;
    StoreShared(editActivePreset, settings.editActivePreset);
    StoreShared(activePreset, settings.activePreset);
    StoreShared(presetIndex, settings.preset);
}

LimiterState Product::ReadState() const {
    LimiterState state;
    state.upsampling = requested.factor;
    state.linearPhaseUpsampling = requested.linearPhase;
    state.gainCompensation = requested.gainCompensation;
    state.channelMode = requested.mode;
    state.surroundChannels = requested.surroundChannels;
    state.version = settingsVersion;
    state.controllersEnabled = LoadShared(midiControllers.enabled);
    state.noteControllersEnabled = LoadShared(midiControllers.notesEnabled);
    state.triggerEnabled = LoadShared(presetTriggers.enabled);
    state.triggerController = LoadShared(presetTriggers.controller);
    state.triggerChannel = LoadShared(presetTriggers.channel);
    state.stepBack = presetTriggers.previous.parameter.GetValue();
    state.stepForward = presetTriggers.next.parameter.GetValue();
    state.bypassed = IsBypassed();
    state.smoothingBlock = GetSmoothingBlock();
    state.settings = ReadSettings();
    state.slot = currentSlot;
    // Copies eight pointers, not eight sets of settings, which keeps the time under the lock
    // short. The entry of the current slot may be old; its values are in state.settings.
    state.slots = slots;
    return state;
}

void Product::TakeState(const LimiterState& state) {
    requested.factor = state.upsampling;
    requested.linearPhase = state.linearPhaseUpsampling;
    requested.gainCompensation = state.gainCompensation;
    requested.mode = state.channelMode;
    requested.surroundChannels = state.surroundChannels;
    settingsVersion = state.version;
    StoreShared(midiControllers.enabled, state.controllersEnabled);
    StoreShared(midiControllers.notesEnabled, state.noteControllersEnabled);
    StoreShared(presetTriggers.enabled, state.triggerEnabled);
    StoreShared(presetTriggers.controller, state.triggerController);
    StoreShared(presetTriggers.channel, state.triggerChannel);
    presetTriggers.SetPositions(state.stepBack, state.stepForward);
    SetBypass(state.bypassed);
    SetSmoothingBlock(state.smoothingBlock);
    TakeSettings(state.settings);
    // With both slots alike, no change of slot is left waiting from before. -1 is no index of a
    // slot, so nothing refers back to the slots that are replaced below.
    StoreShared(currentSlot, state.slot);
    StoreShared(requestedSlot, state.slot);
    previousSlot = -1;
    slots = state.slots;
}

void Product::Store(const EkStoreContext& context) {
    if (context.saving) {
        FinishMacros();
        LimiterState state;
        {
            // Held for the copy alone. The document is written from the copy after the lock is
            // released.
            EkSynchronizerGuard guard(settingsLock);
            state = ReadState();
        }
        state.Store(context);
    } else {
        // Filled apart from the plug-in: when Store throws, no member has changed yet and the old
        // sound goes on.
        LimiterState state;
        state.Store(context);
        state.settings.UpdateNames(*this);
        // Lasts to the end of this branch, so it covers both the new values and the InitProcessing
        // that works from them.
        ReinitialisationScope scope(*this);
        TakeState(state);
        InitProcessing();
    }
    EkAudioPlugin::Store(context);
}

LimiterSettings Product::GetSettings() {
    FinishMacros();
    EkSynchronizerGuard guard(settingsLock);
    return ReadSettings();
}

// Taken by value, because UpdateNames changes the names in it. That happens before the lock, which
// then covers the copying only.
void Product::SetSettings(LimiterSettings settings) {
    settings.UpdateNames(*this);
    {
        EkSynchronizerGuard guard(settingsLock);
        TakeSettings(settings);
    }
    // Calls the host and the editor, which may ask for values in return, so the lock has to be
    // released by now.
    TellOfSettings();
}

void Product::TellOfSettings() {
    FitLatency();
    UpdateLatency();
    // New settings can change any parameter, so the host gets them all instead of a list of
    // differences.
    SendAllParametersToHost();
    NeedUpdateEditor(EditorChange::State);
}

void Product::SaveSettings(EkXMLItem& element) { GetSettings().Store(EkStoreContext::Saving(element)); }

void Product::LoadSettings(EkXMLItem& element) {
    LimiterSettings settings;
    settings.Store(EkStoreContext::Loading(element));
    SetSettings(std::move(settings));
}
