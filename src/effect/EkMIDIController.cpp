#include "effect/EkMIDIController.h"

#include "plugin/values/EkUnit.h"

MIDIControllers::MIDIControllers() {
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
