#pragma once

#include "foundation/EkEvent.h"
#include "plugin/PresetSource.h"
#include "presets/PresetOwner.h"
#include "presets/PresetStore.h"

#include <memory>

class EkCaptionButton;
class EkWindow;

// The presets of one owner: loads and mixes them, saves new ones, and has the buttons for all that.
//
//     class Lamp : public EkControl, PresetOwner {
//         EkPresetManager presets{*this, u"Lamp"};          // behind what the owner's functions use
//         void SavePreset(EkXMLItem& preset) override { preset.SetAttributeInteger(u"level", level); }
//         void LoadPreset(EkXMLItem& preset) override { … }
//     };
//     presets.AddPresetButtons(*this);                      // [Presets][<][>] in the caption
//     presets.OnPresetLoaded.AddHandler(*this, &Lamp::Refresh);
//
// Presets are numbered in the order of the store. The number of the current one is kept here, or in a place
// that the owner saves with its settings; -1: there is none.
class EkPresetManager final : public EkEventTarget, public PresetSource {
  public:
    EkPresetManager(PresetOwner& owner, EkString name, int32_t* index = nullptr);
    ~EkPresetManager() override;

    const EkString name;
    const PresetStore store;
    EkEvent<EkOnNotifyParams> OnPresetLoaded; // posted

    int GetPresetIndex() const;
    void SetPresetIndex(int newIndex);
    int GetPresetCount() const;
    PresetOwner& GetOwner() const { return owner; }

    // These throw when the store or the preset cannot be read; a preset that cannot is the current one all
    // the same, so that the next step leads on. False when there is nothing to load.
    bool LoadPresetByIndex(int newIndex);
    bool LoadPresetByOffset(int offset); // from the current one, round and round
    bool LoadRandomPreset();
    void ApplyPreset(const EkXMLItem& preset);
    // Mixes several presets into new settings. Returns how many it could choose from, or the square of that
    // when it mixes many; 0 when there are fewer than two. The current preset stays.
    int Randomize();

    // The owner's settings as a preset, ready for the store.
    EkXMLItem MakePreset(const EkString& presetName) const;

    // For the host and MIDI: nobody hears of a failure.
    void Step(int direction) override;
    int SmartRandom() override;

    // In the caption of a control: "Presets", and in a full row "previous" and "next". With a menu, "Presets"
    // shows the presets outside folders first. Returns that button.
    EkCaptionButton& AddPresetButtons(EkControl& control, bool full = true, bool menu = false);
    void AddRandomButton(EkControl& control);

  private:
    template <class Choose> bool LoadChosen(Choose&& choose);

    PresetOwner& owner;
    int32_t ownIndex = 0;
    int32_t& index;
};
