#pragma once

#include "dsp/EkDynamicsProcessorFollower.h"
#include "plugin/EkPlugin.h"
#include "plugin/LatencyDelay.h"

#include <array>

// The engine of one band: a limiter that looks ahead, with a knee and a saturation of its own.
//
//     sound -> ring --+-- delay - look-ahead --> detector --> gain
//                     |                                        |
//                     +-- delay ------------------------------ x --> output gain --> saturation
class EkDynamicsAudioEffectPlugin final : public EkAudioEffectPlugin {
  public:
    enum Parameter {
        Threshold,
        OutputGain,
        KneeSize,
        Advanced, // the group of those that follow
        Attack,
        Release,
        LookAhead, // as a multiple of the attack
        Mode,
        Character,
        Saturation,
        ParameterCount
    };

    using Records = std::array<EkPluginParameter, ParameterCount>;
    // As a new engine has them.
    static const Records& GetNewRecords();

    EkDynamicsAudioEffectPlugin();

    void SetProcessingFormat(int channels, double rate) override;
    void UpdateFromParameters() override;
    void Process(const float* const* inputs, float* const* outputs, int frames) override;

    // The look-ahead that the parameters ask for.
    int GetLatency() const override;
    // How long the sound takes through this engine. The detector looks ahead as far as that allows. Without
    // it, the sound takes just as long as the look-ahead.
    void SetDelay(int samples) { delay = samples; }
    // What came in, as late as the sound that Process made last.
    void ReadDelayed(float* const* outputs, int frames);

    // On top of the parameter, from the balance between the bands: in dB, and as a factor.
    void SetThresholdOffset(double decibels, double factor);

    Records records;

  private:
    int GetDelay() const { return delay >= 0 ? delay : GetLatency(); }

    EkDynamicsProcessorFollower follower;
    EkDynamicsProcessorFollower::EkSettings settings;
    std::vector<LatencyDelay> rings; // one for each channel
    std::vector<float> detector;     // a block for each channel
    int delay = -1;
    double thresholdOffset = 0, thresholdFactor = 1;
};
