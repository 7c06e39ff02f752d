#pragma once

#include "effect/BandSplit.h"
#include "effect/EkAudioEffectPluginToAudioPluginAdapter.h"
#include "effect/EkDynamicsAudioEffectPlugin.h"
#include "effect/EkLimiterAudioEffectPlugin.h"
#include "effect/GainRamp.h"
#include "foundation/EkEvent.h"
#include "plugin/EkPluginHost.h"

// Up to six bands with an engine each, summed through the master:
//
//     split -> band 1: gain, panorama -> engine (delays) -+-> sum -> output gain -> master
//           -> band 2: ...                                |
class EkAudioEffectPluginToAudioPluginMultiBandAdapter : public EkAudioEffectPluginToAudioPluginAdapter,
                                                         public EkEventTarget {
  public:
    static constexpr int MaximumBands = BandSplit::MaximumBands, MaximumChannels = BandSplit::MaximumChannels;

    // What the host and the editor change in place, at any time.
    struct Band {
        EkPluginParameter gain, panorama; // dB, -1..1
        bool muted = false, bypassed = false;
        std::unique_ptr<EkAudioEffectPluginHost> host;
        EkDynamicsAudioEffectPlugin* engine = nullptr;

        // Sound, under the processing lock.
        GainRamp gainRamp;
        float lastPanorama = 0;
    };
    Band bands[MaximumBands];                               // all work, also those that are not in use
    EkPluginParameter limits[MaximumBands - 1];             // between the bands, log10 of Hz
    EkPluginParameter inputGain, outputGain, temporaryGain; // dB
    EkAudioEffectPluginHost& GetMasterHost() const { return *masterHost; }
    bool masterEnabled = true;

    int GetBandCount() const { return LoadShared(bandCount); }

  protected:
    explicit EkAudioEffectPluginToAudioPluginMultiBandAdapter(EkPluginSurroundings surroundings);
    ~EkAudioEffectPluginToAudioPluginMultiBandAdapter() override;

    // In the order in which the host's list has always had them.
    void AddBandParameters();
    // Any thread: the next block derives the balance of the bands anew, and with it what depends on it.
    void MarkBalance() { marks.fetch_or(BalanceMark, std::memory_order_release); }

    void SetParameter(int index, double position, Notify notify) override;
    void UpdateFromParameters() override;
    void InitProcessing_LockedPart() override;
    int GetLatency() const override;
    void SetLatency(int samples) override;
    int QueryEffectOption() const override;
    void ApplyPendingChanges() override;
    void Process(const float* const* inputs, float* const* outputs, int frames) override;
    void ProcessOutputChannel(float* samples, int frames, int channel) override;
    double GetOutputClipLevel() const override { return master->GetCeilingGain(); }
    bool ApplyGainCompensation(double factor) override;

    // Gives the engines their thresholds, and the output its compensation. Processing.
    virtual void UpdateBalance() = 0;

    double outputCompensation = 0; // dB

  private:
    enum Mark : uint32_t { BalanceMark = 1, LimitsMark = 2 };

    BandSplit::Settings GetSplitSettings() const;
    void UpdateSplit();
    void DesignLinearPhase();

    // The stages of Process.
    void SplitBands(const float* const* inputs, int frames);
    void AdjustInput(int index, int frames);
    void AdjustOutput(float* const* sum, int frames);

    std::unique_ptr<EkAudioEffectPluginHost> masterHost;
    EkLimiterAudioEffectPlugin* master = nullptr;
    int32_t bandCount = 3;
    int32_t expandedBand = -1; // gets all frequencies; the editor mutes the others. -1: none

    EkCrossoverType crossoverType = EkCrossoverType::Slope24;
    bool linearPhase = false, fixedQ = false;
    BandSplit split;
    EkEvent<EkOnNotifyParams> onLinearPhaseWanted; // from the audio thread
    std::atomic<bool> linearPhaseWanted{false};

    std::atomic<uint32_t> marks{~0u};
    GainRamp outputRamp;
    int channels = 0;
    std::vector<float> storage;
    float* sound[MaximumBands][MaximumChannels] = {};
};
