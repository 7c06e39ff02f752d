#pragma once

#include "effect/ControllerSettings.h"
#include "plugin/EkAudioPluginAutomation.h"
#include "plugin/EkMIDIProcessor.h"

#include <array>
#include <functional>

// A slot through which MIDI moves a parameter. The host can automate its numbers; the editor changes all of
// it in place, but names through SetParameter.
struct EkMIDIController {
    EkPluginParameter enabled, value, maxValue, range, invert;
    EkString parameterName;      // under the lock for settings
    int32_t parameterIndex = -1; // in the host's list; -1: it drives nothing
    EkRangeMode rangeMode = EkRangeMode::Interval;
    int32_t channel = 0; // 1..16; 0: any
    int32_t controller = 1;
};

// The same for notes.
struct EkNoteController {
    EkPluginParameter enabled, value, maxValue;
    EkString parameterName;
    int32_t parameterIndex = -1;
    EkNoteControllerMode mode = EkNoteControllerMode::Logarithmic;
    int32_t channel = 0; // 1..16; 0: any
    int32_t note = 48;
    int32_t lastNote = -1; // that tuned the parameter; only the audio thread knows it
};

// All slots of a plug-in, of which they know no more than its list of parameters.
class MIDIControllers {
  public:
    static constexpr int Count = 32;
    using Settings = std::array<ControllerSettings, Count>;
    using NoteSettings = std::array<NoteControllerSettings, Count>;

    explicit MIDIControllers(EkAudioPluginAutomation& parameters);

    // --- Audio thread. Channels are 1..16, values 0..1.

    // A controller or another message that has a number.
    void OnMessage(int channel, int number, double value);
    void OnNote(const EkNoteEvent& note, double bend);
    // Tunes the held notes anew; -1..1 semitones.
    void OnPitchBend(int channel, double bend);
    // After an interruption, in which the ends of notes may have been lost.
    void ForgetHeldNotes() { heldNotes = 0; }
    // Hears what was moved; may be empty.
    std::function<void(int parameter, double position)> onMove;

    // --- Under the lock for settings.

    template <class Slot> void SetParameter(Slot& slot, const EkString& name) {
        slot.parameterName = name;
        StoreShared(slot.parameterIndex, name.IsEmpty() ? -1 : parameters.FindParameterByOldName(name));
    }
    // After the list of parameters has changed.
    void FindParameters() {
        for (EkMIDIController& slot : controllers) SetParameter(slot, slot.parameterName);
        for (EkNoteController& slot : notes) SetParameter(slot, slot.parameterName);
    }
    void GetSettings(Settings& settings, NoteSettings& noteSettings) const;
    void SetSettings(const Settings& settings, const NoteSettings& noteSettings);

    bool enabled = false, notesEnabled = false;
    EkMIDIController controllers[Count];
    EkNoteController notes[Count];

  private:
    void Move(int parameter, double position);
    void Tune(const EkNoteController& slot, double bend);

    EkAudioPluginAutomation& parameters;
    int heldNotes = 0;
};
