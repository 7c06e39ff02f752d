#pragma once

#include "gui/EkControl.h"
#include "plugin/EkAudioPlugin.h"

#include <vector>

// Keeps controls and the parameter records that they edit in step with each other and with the host:
//
//     bindings.Bind(knob, plugin.outputGain);     // after the knob was made for that record
//     ...
//     bindings.Changed(index);                    // from EkEditor::Changed: the host, MIDI or a macro moved
//     it
class ParameterBindings final : public EkEventTarget {
  public:
    explicit ParameterBindings(EkAudioPlugin& plugin) : plugin(plugin) {}

    // The record outlives the control. The window's file doesn't keep it: it belongs to the project.
    void Bind(EkControl& control, EkPluginParameter& record);
    // For what is no control, such as a button in a caption: the record was edited.
    void Tell(const EkPluginParameter& record) { plugin.OnRecordEdited(record); }
    // And the control around it, which shows that others have changed the record.
    void Watch(EkControl& control, const EkPluginParameter& record) {
        bound.push_back({control, plugin.FindParameter(record)});
    }
    // Shows the parameter of this index in the host's list again, unless the user holds its control.
    void Changed(int index);
    // After settings were loaded.
    void ActualiseAll();
    // Before the controls go.
    void Clear() { bound.clear(); }

  private:
    struct Binding {
        EkControlPointer control;
        int index; // of the host's parameter; -1: it isn't one
        bool isHeld = false;
    };
    void OnEdit(const EkOnItemParams<bool>& edit);

    EkAudioPlugin& plugin;
    std::vector<Binding> bound;
};
