#pragma once

#include "effect/EkHarvonelAudioEffectPlugin.h"
#include "gui/EkWindow.h"
#include "values/EkValueNumber.h"

class EkButton;
class EkTracker;
class MultiParameterEditor;
class ParameterBindings;

// The macros in an editor: a button for each, which opens its window, with its value below and a menu that
// lets it learn. The windows stay open while the editor is built anew.
class MacroControls final : public EkEventTarget {
  public:
    using Plugin = EkHarvonelAudioEffectPlugin;
    MacroControls(Plugin& plugin, EkWindow& editor) : plugin(plugin), editor(editor) {}

    // Into an empty container.
    void CreateMultiParameterButtons(EkControl& container, ParameterBindings& bindings);
    // After a name, a mode or links have changed.
    void ActualiseMultiParameterButtons();
    // After all settings have changed: also the open windows.
    void Actualise();
    // The parameter with this index in the host's list has moved.
    void Changed(int parameter);
    // The editor is no longer seen: nothing learns on behind the user's back.
    void Close();

    // For macros that are switches. A trigger never stays on.
    static bool IsOn(const EkMultiParameter& macro);
    static void Toggle(Plugin& plugin, EkMultiParameter& macro);

    // Gives the macro a slot for a MIDI controller.
    std::function<void(int index)> attachController;

  private:
    struct Row {
        EkButton *button = nullptr, *switchButton = nullptr;
        EkTracker* slider = nullptr;
        EkValueNumber<double>* value = nullptr; // of the slider
        int parameter = -1;                     // in the host's list
        bool isOn = false;                      // what the switch shows
    };

    void AddButton(EkControl& container, EkLayout& row, int index, ParameterBindings& bindings);
    void UpdateMultiParameterControls(int index);
    MultiParameterEditor* GetWindow(int index) const; // null while it is closed
    void OpenMultiParameterEditor(int index);
    void ShowLearnMenu(int index, EkControl& control);
    void ExecuteMenuCommand(int index, int command);
    void StartLearning(int index, EkMultiParameter::Learning kind);
    void FinishLearning(int index);
    void Reorder(int from, int to);

    Plugin& plugin;
    EkWindow& editor;
    Row rows[Plugin::MacroCount];
    EkWindowPointer windows[Plugin::MacroCount];
};
