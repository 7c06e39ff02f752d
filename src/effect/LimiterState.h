#pragma once

#include "effect/BandSplit.h"
#include "effect/ControllerSettings.h"
#include "effect/EkLimiterAudioEffectPlugin.h"
#include "effect/LimiterBands.h"
#include "effect/MacroSettings.h"
#include "plugin/EkAudioPluginAutomation.h"

#include <memory>

// Everything that a document of the plug-in holds, as plain values: they are read, checked and changed here,
// and the plug-in takes them over at once. Slots, presets and band edits work on them too.
//
// What a document lacks is as in a new plug-in, whatever was there before. One that holds no settings of a
// limiter throws, and numbers come into their range.
//
// Hosts want every parameter back, also those of bands, MIDI slots and macros that are not in use. A document
// has them where they differ from a new plug-in's, and older versions pass over them.

// What presets and slots hold.
struct LimiterSettings {
    static constexpr int ControllerCount = 32, MacroCount = 4;
    using Controllers = std::array<ControllerSettings, ControllerCount>;
    using NoteControllers = std::array<NoteControllerSettings, ControllerCount>;

    double slope = -3; // dB between 20 Hz and 20 kHz
    EkLimiterMode mode = EkLimiterMode::Manual;

    CrossoverSettings crossover;
    LimiterBands bands;
    double inputGain = 0, outputGain = 0, temporaryGain = 0; // dB
    bool link = false;                                       // an edit of one band changes all
    bool editPanorama = false;
    bool dryWetAffectsInputGain = true, dryWetAffectsInputPan = true; // kept, but never used

    bool masterEnabled = true;
    std::array<double, EkLimiterAudioEffectPlugin::ParameterCount> master; // in the order of its records

    Controllers controllers;
    NoteControllers noteControllers;
    std::array<MacroSettings, MacroCount> macros;
    bool editActivePreset = false; // the full editor is open
    int32_t activePreset = 0, preset = 0;

    LimiterSettings();
    void Store(const EkStoreContext& context);
    // Parameters that are named as older versions did get their present names. That takes its time, so it
    // comes before the sound waits for the settings.
    void UpdateNames(const EkAudioPluginAutomation& parameters);
};

// The MIDI slots alone, as presets of them have them.
void StoreControllers(const EkStoreContext& context, LimiterSettings::Controllers& controllers,
                      LimiterSettings::NoteControllers& noteControllers);

struct LimiterState {
    static constexpr int SlotCount = 8; // A to H
    static constexpr int32_t PresentVersion = 0x70a00;

    int32_t upsampling = 1;
    bool linearPhaseUpsampling = true, gainCompensation = false;
    int32_t version = PresentVersion;
    EkChannelMode channelMode = EkChannelMode::LeftRight;
    std::array<bool, 8> surroundChannels = {true, true, true, true, true, true, true, true};
    bool controllersEnabled = false, noteControllersEnabled = false;
    bool triggerEnabled = false; // a controller steps through the presets
    int32_t triggerController = 0, triggerChannel = 0;
    double stepBack = 0, stepForward = 0; // positions of the parameters that do the same
    bool bypassed = false;
    int32_t smoothingBlock = 32; // frames while a macro moves

    LimiterSettings settings;
    int32_t slot = 0; // that the settings belong to
    // Never changed in place, so that slots and copies share them. The present one is out of date.
    std::array<std::shared_ptr<const LimiterSettings>, SlotCount> slots;

    void Store(const EkStoreContext& context);
};
