#pragma once

#include "dsp/EkSignalGenerator.h"
#include "effect/EkAudioEffectPluginToAudioPluginAdapter.h"
#include "plugin/EkEqualizerAutomation.h"
#include "presets/EkPresetManagerPluginGroupBase.h"

// An equaliser with a tremolo behind it, whose shape is a signal generator. The product has neither, so this
// is where both, and the editors of models, are seen at work in hosts.
class TryoutEffect final : public EkAudioEffectPlugin {
  public:
    enum Parameter { Tremolo, Depth, Rate, ParameterCount };

    TryoutEffect();
    void SetProcessingFormat(int channels, double rate) override;
    void Process(const float* const* inputs, float* const* outputs, int frames) override;
    void StoreSettings(const EkStoreContext& context) override;

    EkPluginParameter records[ParameterCount];
    EkEqualizerProcessor equalizer;
    EkEqualizerAutomation equalizerAutomation{equalizer};
    EkSignalGenerator shape;

  private:
    EkPresetManagerPluginGroupBase tremoloPresets{*this, Tremolo, u"TryoutTremolo"};
    EkPluginSpecialParameter models[2];
    bool hasTremolo = true;
    EkEqualizerProcessor::State state{};
    double phase = 0; // of the tremolo, in periods
};

class TryoutPlugin final : public EkAudioEffectPluginToAudioPluginAdapter {
  public:
    explicit TryoutPlugin(EkPluginSurroundings surroundings);

    void UpdateFromParameters() override { effect.UpdateFromParameters(); }
    void Store(const EkStoreContext& context) override;

    EkAudioEffectPluginHost& GetEffectHost() { return *effectHost; }
    TryoutEffect& GetEffect() { return effect; }

  protected:
    void InitProcessing_LockedPart() override;
    void ApplyPendingChanges() override;
    void Process(const float* const* inputs, float* const* outputs, int frames) override;

  private:
    std::unique_ptr<EkAudioEffectPluginHost> effectHost;
    TryoutEffect& effect;
};
