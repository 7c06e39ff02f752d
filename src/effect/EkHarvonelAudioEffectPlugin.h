#pragma once

#include "effect/EkAudioEffectPluginToAudioPluginMultiBandAdapter.h"

// The product: a multiband limiter whose bands keep a balance.
class EkHarvonelAudioEffectPlugin final : public EkAudioEffectPluginToAudioPluginMultiBandAdapter {
  public:
    explicit EkHarvonelAudioEffectPlugin(EkPluginSurroundings surroundings = {});
    // Ready to play, with the settings that the user starts with.
    static std::unique_ptr<EkHarvonelAudioEffectPlugin> Create(EkPluginSurroundings surroundings);

    EkPluginParameter slope; // dB between 20 Hz and 20 kHz
    EkLimiterMode mode = EkLimiterMode::Manual;

  private:
    void UpdateBalance() override;
};
