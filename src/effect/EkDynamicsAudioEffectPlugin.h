#pragma once

#include "dsp/EkSoftClipCurve.h"
#include "effect/DynamicsSettings.h"
#include "plugin/EkPlugin.h"
#include "plugin/ReadingPoint.h"

#include <array>
#include <vector>

// The engine of one band: a limiter that looks ahead, with a knee and a saturation of its own.
//
//     sound -> delays --+-- delay - look-ahead --> detector --> gain
//                       |                                        |
//                       +-- delay ------------------------------ x --> saturation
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
    void StoreSettings(const EkStoreContext& context) override;
    // At most info.maximumBlock frames. Allocates nothing.
    void Process(const float* const* inputs, float* const* outputs, int frames) override;

    // The look-ahead that the parameters ask for.
    int GetLatency() const override;
    // How long the sound takes through this engine, so that bands stay together. The detector looks ahead as
    // far as that allows. Without it, the sound takes just as long as the look-ahead.
    void SetDelay(int samples) { delay = samples; }
    int GetLongestDelay() const { return longestDelay; }

    void PublishGains() override;

    // What comes out; a change takes one block. The detector always runs, so that nobody hears it start.
    enum class Output { Processed, Delayed, Silent };
    void SetOutput(Output wanted) { output = wanted; }

    // On top of the parameter, from the balance between the bands: in dB, and as a factor.
    void SetThresholdOffset(double decibels, double factor);

    const DynamicsSettings& GetSettings() const { return settings; }
    // Allocates. Under the processing lock.
    void SetSettings(const DynamicsSettings& newSettings);

    Records records;

  private:
    const float* const* ReadDelays(const float* const* inputs, float* const* outputs, int frames);
    void Saturate(float* samples, int frames);
    void MixOutput(float* processed, float* delayed, int frames);

    DynamicsSettings settings;
    double thresholdOffset = 0, thresholdFactor = 1;

    std::vector<LatencyDelay> delays; // one for each channel
    ReadingPoint soundPoint, detectorPoint;
    int delay = -1, longestDelay = 0;
    int lookAhead = 0; // what GetLatency gave when the parameters last changed

    EkDynamicsProcessorFollower follower;
    EkDynamicsProcessorFollower::EkSettings detection;

    struct SaturationAmount {
        float share = 0, limit = 1;
        bool operator==(const SaturationAmount&) const = default;
    };
    const EkSoftClipCurve saturationCurve;
    SaturationAmount saturation, previousSaturation;
    Output output = Output::Processed, previousOutput = Output::Processed;
    bool started = false; // otherwise the next block takes everything without a ramp

    std::vector<float> memory; // of the blocks below
    float *ahead[EkDynamicsProcessorFollower::MaximumChannels] = {},
          *unprocessed[EkDynamicsProcessorFollower::MaximumChannels] = {};
    float *scratch = nullptr, *bent = nullptr;
};
