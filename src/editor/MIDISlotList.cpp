/*
 * Keeps the list in step with the plug-in's slots: Update copies names and switches into the rows,
 * and OnCheckChanged writes a click back into the slot's parameter.
 */
#include "editor/MIDISlotList.h"

#include "plugin/EkAudioPlugin.h"

void MIDISlotList::Update() {
    const EkSynchronizerGuard lock(plugin.settingsLock);
    for (int i = 0; i < GetItemCount(); ++i) {
        MIDISlotRow& row = *GetItem(i);
        const EkCheckBoxState check = row.isOn->GetValue() != 0 ? EkCheckBoxState::On : EkCheckBoxState::Off;
        // Leaves unchanged rows alone, or each tick would redraw the whole list.
        if (row.name == *row.source && row.check == check) continue;
        row.name = *row.source;
        row.check = check;
        InvalidateItem(i);
    }
}

void MIDISlotList::OnCheckChanged(int index, bool notify) {
    MIDISlotRow& row = *GetItem(index);
    row.check =
        row.check == EkCheckBoxState::Off ? EkCheckBoxState::Off : EkCheckBoxState::On; // a switch has two
    row.isOn->SetValue(row.check == EkCheckBoxState::Off ? 0 : 1);
    plugin.OnRecordEdited(*row.isOn);
    EkListBoxT::OnCheckChanged(index, notify);
}
