#include "effect/EkMIDIController.h"

#include "plugin/ApplyRangeMode.h"
#include "values/EkUnit.h"

#include <cmath>

namespace {

// Whether a slot is to hear this.
template <class Slot> bool Hears(const Slot& slot, int channel) {
    const int wanted = LoadShared(slot.channel);
    return slot.enabled.GetValue() != 0 && (wanted == 0 || wanted == channel);
}

// Where the pitch lies between 20 Hz and 20 kHz.
double GetPosition(double note, EkNoteControllerMode mode) {
    const double frequency = 440 * std::exp2(0.25 + (note - 60) / 12);
    return mode == EkNoteControllerMode::Linear ? (frequency - 20) / 19980 : (std::log10(frequency / 20)) / 3;
}

} // namespace

MIDIControllers::MIDIControllers(EkAudioPluginAutomation& parameters) : parameters(parameters) {
    // Behind everything that the sound is made of.
    constexpr int32_t tag = 0x49;
    const auto finish = [&](EkPluginParameter& record, const EkString& group, const EkString& prefix) {
        record.name = prefix + record.name;
        record.group = group;
        record.tag = tag;
    };
    for (int i = 0; i < Count; ++i) {
        EkMIDIController& slot = controllers[i];
        const EkString prefix = EkString(u"Controller ") + EkString::FromInteger(i + 1) + u" ";
        DefineBoolParameter(slot.enabled, u"Enabled", {}, {}, false);
        DefineRealParameter(slot.value, u"Value", {}, {}, 0, 1, 0, {}, &EkUnits::Percents);
        DefineRealParameter(slot.maxValue, u"MaxValue", {}, {}, 0, 1, 1, {}, &EkUnits::Percents);
        DefineRealParameter(slot.range, u"Range", {}, {}, 0, 1, 1, {}, &EkUnits::Percents);
        DefineBoolParameter(slot.invert, u"Invert", {}, {}, false);
        for (auto* record : {&slot.enabled, &slot.value, &slot.maxValue, &slot.range, &slot.invert})
            finish(*record, u"MIDI controllers", prefix);

        EkNoteController& note = notes[i];
        const EkString notePrefix = EkString(u"Note controller ") + EkString::FromInteger(i + 1) + u" ";
        DefineBoolParameter(note.enabled, u"Enabled", {}, {}, false);
        DefineRealParameter(note.value, u"Value", {}, {}, 0, 1, 0, {}, &EkUnits::Percents);
        DefineRealParameter(note.maxValue, u"MaxValue", {}, {}, 0, 1, 1, {}, &EkUnits::Percents);
        for (auto* record : {&note.enabled, &note.value, &note.maxValue})
            finish(*record, u"MIDI note controllers", notePrefix);
    }
}

void MIDIControllers::Move(int parameter, double position) {
    if (parameter < 0) return;
    parameters.SetParameter(parameter, position);
    if (onMove) onMove(parameter, position);
}

void MIDIControllers::OnMessage(int channel, int number, double value) {
    if (!LoadShared(enabled)) return;
    for (const EkMIDIController& slot : controllers)
        if (Hears(slot, channel) && LoadShared(slot.controller) == number)
            Move(LoadShared(slot.parameterIndex),
                 ApplyRangeMode(2 * value - 1, slot.value.GetValue(), slot.maxValue.GetValue(),
                                slot.range.GetValue(), LoadShared(slot.rangeMode),
                                slot.invert.GetValue() != 0));
}

void MIDIControllers::Tune(const EkNoteController& slot, double bend) {
    const double from = slot.value.GetValue(), to = slot.maxValue.GetValue();
    Move(LoadShared(slot.parameterIndex),
         from + GetPosition(slot.lastNote + bend, LoadShared(slot.mode)) * (to - from));
}

void MIDIControllers::OnNote(const EkNoteEvent& event, double bend) {
    heldNotes = std::max(heldNotes + (event.on ? 1 : -1), 0);
    if (!LoadShared(notesEnabled)) return;
    for (EkNoteController& slot : notes) {
        if (!Hears(slot, event.channel + 1)) continue;
        const int parameter = LoadShared(slot.parameterIndex), way = event.note - LoadShared(slot.note);
        const double off = slot.value.GetValue(), on = slot.maxValue.GetValue();
        using enum EkNoteControllerMode;
        switch (const EkNoteControllerMode mode = LoadShared(slot.mode)) {
        case Linear:
        case Logarithmic:
            if (!event.on) break;
            slot.lastNote = event.note;
            Tune(slot, bend);
            break;
        case OnOff:
        case OnOffAllOctaves:
            if (mode == OnOff ? way == 0 : way % 12 == 0) Move(parameter, event.on ? on : off);
            break;
        case Switch:
        case SwitchAllOctaves:
            if (event.on && (mode == Switch ? way == 0 : way % 12 == 0))
                Move(parameter, parameters.GetParameter(parameter) < 0.5 ? on : off);
            break;
        }
    }
}

void MIDIControllers::OnPitchBend(int channel, double bend) {
    if (!LoadShared(notesEnabled) || heldNotes == 0) return;
    for (const EkNoteController& slot : notes)
        if (slot.lastNote >= 0 && Hears(slot, channel) &&
            LoadShared(slot.mode) <= EkNoteControllerMode::Logarithmic)
            Tune(slot, bend);
}

void MIDIControllers::GetSettings(Settings& settings, NoteSettings& noteSettings) const {
    for (size_t i = 0; i < Count; ++i) {
        const EkMIDIController& slot = controllers[i];
        settings[i] = {slot.enabled.GetValue() != 0, slot.parameterName,       slot.value.GetValue(),
                       slot.maxValue.GetValue(),     slot.range.GetValue(),    LoadShared(slot.rangeMode),
                       slot.invert.GetValue() != 0,  LoadShared(slot.channel), LoadShared(slot.controller)};
        const EkNoteController& note = notes[i];
        noteSettings[i] = {note.enabled.GetValue() != 0, note.parameterName,    note.value.GetValue(),
                           note.maxValue.GetValue(),     LoadShared(note.mode), LoadShared(note.channel),
                           LoadShared(note.note)};
    }
}

void MIDIControllers::SetSettings(const Settings& settings, const NoteSettings& noteSettings) {
    for (size_t i = 0; i < Count; ++i) {
        EkMIDIController& slot = controllers[i];
        const ControllerSettings& wanted = settings[i];
        slot.enabled.SetValue(wanted.enabled);
        SetParameter(slot, wanted.parameterName);
        slot.value.SetValue(wanted.value);
        slot.maxValue.SetValue(wanted.maxValue);
        slot.range.SetValue(wanted.range);
        StoreShared(slot.rangeMode, wanted.rangeMode);
        slot.invert.SetValue(wanted.invert);
        StoreShared(slot.channel, wanted.channel);
        StoreShared(slot.controller, wanted.controller);

        EkNoteController& note = notes[i];
        const NoteControllerSettings& wantedNote = noteSettings[i];
        note.enabled.SetValue(wantedNote.enabled);
        SetParameter(note, wantedNote.parameterName);
        note.value.SetValue(wantedNote.value);
        note.maxValue.SetValue(wantedNote.maxValue);
        StoreShared(note.mode, wantedNote.mode);
        StoreShared(note.channel, wantedNote.channel);
        StoreShared(note.note, wantedNote.note);
    }
}
