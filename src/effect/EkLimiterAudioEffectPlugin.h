#pragma once

#include "dsp/EkSoftClipCurve.h"
#include "effect/GainRamp.h"
#include "plugin/EkPlugin.h"

#include <array>

// The master: saturates the sum of the bands and keeps it below the ceiling. It has no latency.
class EkLimiterAudioEffectPlugin final : public EkAudioEffectPlugin {
  public:
    enum Parameter { Ceiling, DryWet, Threshold, EvenHarmonics, Mode, ParameterCount };

    using Records = std::array<EkPluginParameter, ParameterCount>;
    // As a new engine has them.
    static const Records& GetNewRecords();

    EkLimiterAudioEffectPlugin();

    void SetProcessingFormat(int channels, double rate) override;
    void UpdateFromParameters() override;
    void Process(const float* const* inputs, float* const* outputs, int frames) override;

    // No output is higher; a linear gain.
    double GetCeilingGain() const { return ceiling.GetFactor(); }

    Records records;

  private:
    EkSoftClipCurve curve, previousCurve; // the second one fades out within a block
    bool fading = false, started = false;
    GainRamp ceiling;
};
