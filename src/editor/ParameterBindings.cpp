/*
 * Carries edits from controls into parameter records and on to the plug-in, and changes made
 * elsewhere back to the controls. While the user holds a control, OnEdit marks its binding, and
 * Changed and ActualiseAll pass it over, so that it doesn't move under the hand.
 */
#include "editor/ParameterBindings.h"

#include "controls/EkControlValue.h"
#include "controls/EkEdit.h"

void ParameterBindings::Bind(EkControl& control, EkPluginParameter& record) {
    control.enableSaveState = false;
    if (auto* const edit = dynamic_cast<EkEdit*>(&control)) // texts are no single words in memory
        control.OnChange.AddHandler(*this, [this, edit, &record] {
            // Other code that needs both locks must take them in this order, or the two could
            // block each other for good.
            const EkSynchronizerGuard settings(plugin.settingsLock), processing(plugin.processingLock);
            record.text = edit->GetText();
        });
    // Added after the handler for texts, so that the record holds the new text when the plug-in
    // hears of it.
    control.OnChange.AddHandler(*this, [this, &record] { plugin.OnRecordEdited(record); });
    if (auto* const value = dynamic_cast<EkControlValue*>(&control))
        value->OnEdit.AddHandler(*this, &ParameterBindings::OnEdit);
    // Drops the entries of controls that are gone, so the list doesn't grow with each new set of
    // controls.
    std::erase_if(bound, [](const Binding& binding) { return !binding.control; });
    bound.push_back({control, plugin.FindParameter(record)});
}

void ParameterBindings::OnEdit(const EkOnItemParams<bool>& edit) {
    for (Binding& binding : bound) {
        if (binding.control.Get() != edit.sender) continue;
        binding.isHeld = edit.item;
        // A record with index -1 is unknown to the host: it is marked as held, but no edit is
        // announced.
        if (binding.index >= 0) edit.item ? plugin.BeginEdit(binding.index) : plugin.EndEdit(binding.index);
        return;
    }
}

void ParameterBindings::Changed(int index) {
    for (const Binding& binding : bound)
        if (binding.index == index && binding.control && !binding.isHeld) binding.control->Actualise();
}

void ParameterBindings::ActualiseAll() {
    for (const Binding& binding : bound)
        if (binding.control && !binding.isHeld) binding.control->Actualise();
}
