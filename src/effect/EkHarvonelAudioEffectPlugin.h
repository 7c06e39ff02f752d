#pragma once

#include "effect/ActivePresets.h"
#include "effect/EkAudioEffectPluginToAudioPluginMultiBandAdapter.h"
#include "effect/LimiterState.h"

// The product: a multiband limiter whose bands keep a balance, with eight slots of settings, A to H.
class EkHarvonelAudioEffectPlugin final : public EkAudioEffectPluginToAudioPluginMultiBandAdapter {
  public:
    explicit EkHarvonelAudioEffectPlugin(EkPluginSurroundings surroundings = {});
    ~EkHarvonelAudioEffectPlugin() override { Unbind(); }
    // Ready to play, with the settings that the user starts with.
    static std::unique_ptr<EkHarvonelAudioEffectPlugin> Create(EkPluginSurroundings surroundings);

    EkPluginParameter slope; // dB between 20 Hz and 20 kHz
    EkLimiterMode mode = EkLimiterMode::Manual;

    // --- The whole state, as the host keeps it. Loading throws for what holds no settings of a limiter, and
    // then changes nothing; so do the other ways to load.
    void Store(const EkStoreContext& context) override;

    // --- For presets, slots and the clipboard: all but what belongs to the instance. Without any lock. Sound
    // goes on, and the host hears the values.
    LimiterSettings GetSettings();
    void SetSettings(LimiterSettings settings);
    void SaveSettings(EkXMLItem& element);
    void LoadSettings(EkXMLItem& element);

    // --- Slots. The present settings belong to the current one.
    int32_t requestedSlot = 0; // by the editor, which then calls TakeRequestedSlot
    void TakeRequestedSlot();
    int GetCurrentSlot() const { return LoadShared(currentSlot); }
    // What a slot holds; for the current one the present settings.
    std::shared_ptr<const LimiterSettings> GetSlot(int index);
    // The present settings go on in another slot, and the one that they leave gets `kept`.
    void MoveToSlot(int index, std::shared_ptr<const LimiterSettings> kept);
    // Where the button "A/B" goes.
    int GetOtherSlot() const;
    void ProcessProgramChange(int time, double position, int channel, int program) override;

    // --- Ready-made settings, as the file has them.
    ActivePresets activePresets;
    void LoadActivePreset();
    int32_t activePreset = 0;
    bool editActivePreset = false; // the full editor is open

    int32_t presetIndex = 0; // of the last preset that was loaded from the store

  private:
    using Slots = decltype(LimiterState::slots);

    void UpdateBalance() override;

    // Settings lock.
    LimiterSettings ReadSettings() const;
    void TakeSettings(const LimiterSettings& settings);
    LimiterState ReadState() const;
    // All three.
    void TakeState(const LimiterState& state);
    // With none: what follows a change of the settings while sound runs.
    void TellOfSettings();

    Slots slots;
    int32_t currentSlot = 0, previousSlot = -1;
    // For documents only.
    int32_t settingsVersion = LimiterState::PresentVersion;
    bool dryWetAffectsInputGain = true, dryWetAffectsInputPan = true;
    EkEvent<EkOnNumbersParams> onProgramChange; // from the audio thread
};
