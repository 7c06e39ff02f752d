#pragma once

#include "effect/BandSplit.h"
#include "effect/EkLimiterAudioEffectPlugin.h"
#include "effect/LimiterBands.h"

#include <vector>

// Everything that a document of the plug-in holds, as plain values: they are read, checked and changed here,
// and the plug-in takes them over at once. Slots, presets and band edits work on them too.

// A slot through which MIDI moves a parameter.
struct ControllerSettings {
    bool enabled = false;
    EkString parameterName;
    double value = 0, maxValue = 1, range = 1; // positions
    EkRangeMode rangeMode = EkRangeMode::Interval;
    bool invert = false;
    int32_t channel = 0;    // 1..16; 0: any
    int32_t controller = 1; // 0..127, and above that other messages
};

struct NoteControllerSettings {
    bool enabled = false;
    EkString parameterName;
    double value = 0, maxValue = 1; // positions
    EkNoteControllerMode mode = EkNoteControllerMode::Logarithmic;
    int32_t channel = 0; // 1..16; 0: any
    int32_t note = 48;
};

// What a macro does to one parameter.
struct MacroLinkSettings {
    static constexpr int MaximumBanks = 33;

    bool enabled = true;
    EkString parameterName;
    double value = 0.5, maxValue = 0.5, range = 1; // positions
    EkRangeMode rangeMode = EkRangeMode::UpAndDown;
    bool invert = false, useFirstRange = false, shapeEnabled = false;
    EkEnvelope shape;
    bool interpolate = true; // between the banks
    std::array<float, MaximumBanks> banks;

    MacroLinkSettings() { banks.fill(0.5f); }
};

struct MacroSettings {
    bool enabled = false;
    EkString name, group, information;
    EkMultiParameterMode mode = EkMultiParameterMode::Normal;
    EkMultiParameterValueMode valueMode = EkMultiParameterValueMode::Percents;
    double switchTime = 1;                  // seconds
    double value = 0.5, defaultValue = 0.5; // positions
    int32_t bankCount = 4;
    std::vector<MacroLinkSettings> links;
};

// What presets and slots hold.
struct LimiterSettings {
    static constexpr int ControllerCount = 32, MacroCount = 4;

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

    std::array<ControllerSettings, ControllerCount> controllers;
    std::array<NoteControllerSettings, ControllerCount> noteControllers;
    std::array<MacroSettings, MacroCount> macros;
    bool editActivePreset = false; // the full editor is open
    int32_t activePreset = 0, preset = 0;
};

struct LimiterState {
    static constexpr int SlotCount = 8;

    int32_t upsampling = 1;
    bool linearPhaseUpsampling = true, gainCompensation = false;
    int32_t version = 0x70a00;
    EkChannelMode channelMode = EkChannelMode::LeftRight;
    bool controllersEnabled = false, noteControllersEnabled = false;
    bool triggerEnabled = false; // a controller steps through the presets
    int32_t triggerController = 0, triggerChannel = 0;
    bool bypassed = false;
    int32_t smoothingBlock = 32; // frames while a macro moves

    LimiterSettings settings;
    int32_t slot = 0; // that the settings belong to
    std::array<LimiterSettings, SlotCount> slots;
};
