#pragma once

#include "dsp/EkEnvelopeComputer.h"
#include "effect/EkAudioEffectPluginToAudioPluginAdapter.h"
#include "graphs/generator/EkSignalGeneratorPresets.h"
#include "plugin/EkEqualizerAutomation.h"
#include "presets/EkPresetManagerPluginGroupBase.h"

// An equaliser with a tremolo behind it, whose shape is a signal generator, bent by a curve. The product has
// none of them, so this is where they, and the editors of models, are seen at work in hosts.
class TryoutEffect final : public EkAudioEffectPlugin {
  public:
    enum Parameter { Tremolo, Depth, Rate, ParameterCount };

    TryoutEffect();
    void SetProcessingFormat(int channels, double rate) override;
    void Process(const float* const* inputs, float* const* outputs, int frames) override;
    void StoreSettings(const EkStoreContext& context) override;
    void OnParameterChange(int index) override {
        if (index < 0) MarkChanged(); // a model
    }
    void UpdateFromParameters() override { responseComputer.BuildItems(response); }

    EkPluginParameter records[ParameterCount];
    EkEqualizerProcessor equalizer;
    EkEqualizerAutomation equalizerAutomation{equalizer};
    EkSignalGenerator shape;
    EkSignalGeneratorPresets shapePresets{shape};
    EkEnvelope response; // the level for each height of the shape, both 0..1

  private:
    EkPresetManagerPluginGroupBase tremoloPresets{*this, Tremolo, u"TryoutTremolo"};
    EkPluginSpecialParameter models[3];
    EkEnvelopeComputer responseComputer;
    bool hasTremolo = true;
    EkEqualizerProcessor::State state{};
    double phase = 0; // of the tremolo, in periods
};

class TryoutPlugin final : public EkAudioEffectPluginToAudioPluginAdapter {
  public:
    explicit TryoutPlugin(EkPluginSurroundings surroundings);

    void UpdateFromParameters() override { effect.UpdateFromParameters(); }
    // Draws on the presets of the models, too.
    void Randomize();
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
