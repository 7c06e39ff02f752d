#pragma once

#include "controls/lists/EkListBoxT.h"
#include "effect/EkMIDIController.h"
#include "foundation/Translate.h"

class EkAudioPlugin;

// A slot through which MIDI moves a parameter: its name, and a check box that is its switch.
struct MIDISlotRow : RowState {
    EkString GetText() const { return name; }
    EkContentDataRef GetContent() const {
        return EkContentDataRef::ConstructText(name.IsEmpty() ? Translate(u"None") : name,
                                               EkDrawer::TextMiddle | EkDrawer::SingleLine);
    }

    EkString name; // of the parameter that it drives
    EkPluginParameter* isOn = nullptr;
    const EkString* source = nullptr; // of the name: under the lock for settings
};

// The slots for controllers, or those for notes.
class MIDISlotList : public EkListBoxT<MIDISlotRow> {
  public:
    template <class Slot, size_t count>
    MIDISlotList(EkControl* parent, EkString id, EkAudioPlugin& plugin, Slot (&slots)[count])
        : EkListBoxT(parent, std::move(id)), plugin(plugin) {
        itemChecks = true;
        savesItems = false; // the check marks are the plug-in's settings
        minimalClientSize.x = 150;
        for (Slot& slot : slots) {
            auto row = std::make_unique<MIDISlotRow>();
            row->isOn = &slot.enabled;
            row->source = &slot.parameterName;
            AddItem(std::move(row));
        }
        Update();
    }

    // What others have changed; called at each tick of the editor. A state may be loading on another thread.
    void Update();

  protected:
    void OnCheckChanged(int index, bool notify) override;

  private:
    EkAudioPlugin& plugin;
};
