#pragma once

#include "effect/LimiterState.h"
#include "plugin/EkPluginParameter.h"

// A slot through which a MIDI controller moves a parameter. The host can automate its numbers.
struct EkMIDIController {
    EkPluginParameter enabled, value, maxValue, range, invert;
    EkString parameterName;
    int32_t parameterIndex = -1; // in the host's list; -1: it drives nothing
    EkRangeMode rangeMode = EkRangeMode::Interval;
    int32_t channel = 0;    // 1..16; 0: any
    int32_t controller = 1; // 0..127, and above that other messages
};

// The same for notes.
struct EkNoteController {
    EkPluginParameter enabled, value, maxValue;
    EkString parameterName;
    int32_t parameterIndex = -1;
    EkNoteControllerMode mode = EkNoteControllerMode::Logarithmic;
    int32_t channel = 0; // 1..16; 0: any
    int32_t note = 48;
};

// All slots of a plug-in.
struct MIDIControllers {
    static constexpr int Count = LimiterSettings::ControllerCount;

    MIDIControllers();

    bool enabled = false, notesEnabled = false;
    EkMIDIController controllers[Count];
    EkNoteController notes[Count];
};
