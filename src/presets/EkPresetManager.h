#pragma once

#include "foundation/EkEvent.h"
#include "plugin/PresetSource.h"
#include "presets/PresetOwner.h"
#include "presets/PresetStore.h"

#include <functional>
#include <memory>

class EkCaptionButton;
class EkControl;
class EkException;
class PresetPlace;
class PresetWindow;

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

    PresetOwner& GetOwner() const { return owner; }
    int GetPresetIndex() const;
    void SetPresetIndex(int newIndex);
    int GetPresetCount() const;

    // ---- Loading ----
    // These throw when the store or the preset cannot be read; a preset that cannot is the current one all
    // the same, so that the next step leads on. False when there is nothing to load.

    bool LoadPresetByIndex(int newIndex);
    bool LoadPresetByOffset(int offset); // from the current one, round and round
    bool LoadRandomPreset();
    // Throws when it is gone.
    void LoadPreset(const PresetPlace& place);
    // One that the store may not have. The current preset stays.
    void ApplyPreset(const EkXMLItem& preset);
    // Mixes several presets into new settings. Returns how many it could choose from, or the square of that
    // when it mixes many; 0 when there are fewer than two. The current preset stays.
    int Randomize();

    // For the host and MIDI: nobody hears of a failure.
    void Step(int direction) override;
    int SmartRandom() override;

    // ---- Saving ----
    // What is saved becomes the current preset. Over `control` the user hears of a damaged store, which has
    // been put aside then.

    void AddPreset(EkControl& control, const PresetPlace& folder, const EkString& presetName);
    void ReplacePreset(EkControl& control, const PresetPlace& place);
    void EditStore(EkControl& control, const PresetStore::Change& change) const;

    // ---- For the user ----

    // Asks for the name of a preset, where they have names, until it gets one. `count` is how many there are.
    void AskNewPresetName(int count, EkControl& control, EkEventTarget& target,
                          std::function<void(const EkString& presetName)> ok);
    // Asks, then saves outside all folders.
    void SaveNewPreset(EkControl& control);
    // It belongs to the manager, which has one at a time.
    void ShowPresetWindow(EkControl& control);
    // The presets outside all folders, and the way to the window.
    void ShowPresetMenu(EkControl& control);

    // In the caption of a control: "Presets", and in a full row "previous" and "next". The first opens the
    // window or the menu; that button is returned.
    EkCaptionButton& AddPresetButtons(EkControl& control, bool full = true, bool menu = false);
    void AddRandomButton(EkControl& control);

    // Whether the window, when it opens, gets presets from the maker's server. Null: never.
    std::function<bool()> wantsExchange;
    // Exchanges presets now, and says what has come.
    void ExchangePresets(EkControl& control);

  private:
    template <class Choose> bool LoadChosen(Choose&& choose);
    EkXMLItem MakePreset(const EkString& presetName) const;
    void ExchangeWhenDue();
    // `done` hears how many presets came, unless the user has cancelled.
    void RunExchange(EkControl& control, EkEventTarget& target,
                     std::function<void(int added, const EkException* failure)> done);

    PresetOwner& owner;
    int32_t ownIndex = 0;
    int32_t& index;
    std::unique_ptr<PresetWindow> window;
};
