#pragma once

#include "foundation/EkEnumerations.h"
#include "foundation/EkString.h"

#include <algorithm>

class EkStoreContext;

// A slot through which MIDI moves a parameter. Positions are 0..1.
struct ControllerSettings {
    // Numbers above the controllers stand for other messages.
    enum Message : int32_t { Aftertouch = 128, PitchBend, Velocity, VelocityOn };

    bool enabled = false;
    EkString parameterName;
    double value = 0, maxValue = 1, range = 1; // positions
    EkRangeMode rangeMode = EkRangeMode::Interval;
    bool invert = false;
    int32_t channel = 0; // 1..16; 0: any
    int32_t controller = 1;

    void Store(const EkStoreContext& context);
    bool operator==(const ControllerSettings&) const = default;
};

// The same for notes.
struct NoteControllerSettings {
    bool enabled = false;
    EkString parameterName;
    double value = 0, maxValue = 1; // positions
    EkNoteControllerMode mode = EkNoteControllerMode::Logarithmic;
    int32_t channel = 0; // 1..16; 0: any
    int32_t note = 48;

    void Store(const EkStoreContext& context);
    bool operator==(const NoteControllerSettings&) const = default;
};
