#pragma once

#include "editor/MIDISlotList.h"
#include "editor/ParameterBindings.h"
#include "editor/ParameterUnit.h"
#include "effect/EkHarvonelAudioEffectPlugin.h"
#include "gui/EkPanel.h"
#include "gui/EkWindow.h"

class EkButton;
class EkPresetManager;

// What controllers and notes do: 32 slots for each, and a controller that steps through the presets.
// Everything takes effect at once.
class MidiWindow final : public EkWindow {
  public:
    MidiWindow(EkControl& owner, EkHarvonelAudioEffectPlugin& plugin, EkPresetManager& presets);
    ~MidiWindow() override {
        OnClose.RemoveTarget(*this); // it closes when this part of it has gone
        EndLearning();
    }

    // Shows a slot for controllers, which learns from now on.
    void Learn(int slot);
    // What the plug-in hears while something learns.
    void MidiHeard(int channel, int number);
    void NoteHeard(int channel, int note);
    // At each tick of the editor, after one of the host's parameters has moved, and after settings were
    // loaded.
    void Update();
    void Changed(int parameter) { bindings.Changed(parameter); }
    void ActualiseAll();

  private:
    static constexpr int count = MIDIControllers::Count;
    // The settings of the selected slot, of either kind.
    struct SlotView {
        EkPanel* panel = nullptr; // with the switch of the whole feature
        MIDISlotList* list = nullptr;
        EkContainer* settings = nullptr; // made anew for each slot
        EkButton* parameter = nullptr;
        EkControl* source = nullptr; // what it listens to
        bool learns[count] = {};
        int GetSelected() const { return std::max(list->GetCurrentItem(), 0); }
    };

    EkPanel& AddFeature(EkString id, const EkString& caption, bool* isOn, const EkString& help);
    template <class Slot>
    void CreateView(SlotView& view, EkString listId, Slot (&slots)[count], void (MidiWindow::*fill)());
    template <class Slot> void AddParameterButton(SlotView& view, Slot& slot);
    EkPanel& AddMidiPanel(EkControl& parent, bool* learns);
    void AddLearnButton(EkPanel& panel, bool* learns);
    void FillController();
    void FillNote();
    void CreateTrigger();
    void ActualiseFeatures();
    bool IsLearning() const;
    void UpdateLearning();
    void EndLearning();

    EkHarvonelAudioEffectPlugin& plugin;
    ParameterBindings bindings;
    ParameterUnit controllerUnit, noteUnit;
    SlotView controllers, notes;
    EkPanel* trigger = nullptr;
    bool triggerLearns = false;
};

// The slot through which MIDI moves a parameter, a free one if there is none yet. Throws when all are in use.
int AttachMIDIController(EkHarvonelAudioEffectPlugin& plugin, const EkString& parameterName);
