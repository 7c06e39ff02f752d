#pragma once

#include "effect/BandSplit.h"
#include "effect/EkAudioEffectPluginToAudioPluginAdapter.h"
#include "effect/EkLimiterAudioEffectPlugin.h"
#include "effect/GainRamp.h"
#include "effect/LimiterBands.h"
#include "effect/PhaseAlignment.h"
#include "effect/TemporaryGain.h"
#include "plugin/EkPluginHost.h"
#include "plugin/MeterSink.h"

// Up to six bands with an engine each, summed through the master.
//
// The public members belong to the user: the host and the editor change them in place, at any time.
class EkAudioEffectPluginToAudioPluginMultiBandAdapter : public EkAudioEffectPluginToAudioPluginAdapter {
  public:
    static constexpr int MaximumBands = LimiterBands::Maximum, MaximumChannels = 8;

    struct Band {
        EkPluginParameter gain, panorama; // dB, -1..1
        bool muted = false, bypassed = false;
        PresetSource* presets = nullptr; // for the engine alone
        std::unique_ptr<EkAudioEffectPluginHost> module;
        EkDynamicsAudioEffectPlugin* engine = nullptr;
        std::vector<AutomationAdapter*> parameters; // of the engine's records; null for those without one
    };
    Band bands[MaximumBands];                   // all of them work, also those that are not in use
    EkPluginParameter limits[MaximumBands - 1]; // between the bands, log10 of Hz
    EkPluginParameter inputGain, outputGain, temporaryGain; // dB
    bool masterEnabled = true;
    bool link = false;         // what the user does to one band happens to all
    bool editPanorama = false; // in place of the gains
    int32_t selectedBand = 1;
    int32_t expandedBand = -1; // gets all frequencies and is alone to be heard; -1: none
    std::unique_ptr<EkAudioEffectPluginHost> masterModule;

    int GetBandCount() const { return LoadShared(bandCount); }
    // Whether it is the only one to be heard.
    bool IsSolo(int band) const;
    const CrossoverSettings& GetCrossover() const { return crossover; }

    // --- For the editor, which holds no lock.

    // After it has changed members in place.
    void OnGlobalChange() { Mark(LimitsMark | BalanceMark); }
    void SetCrossover(const CrossoverSettings& settings);
    void SetBandCount(int count); // new bands
    // Splits a band at a limit, log10 of Hz.
    void InsertBand(int band, double limit, bool before);
    void DeleteBand(int band);
    // A solo takes an expansion along; one that others are to be heard beside ends.
    void SetBandMuted(int band, bool on);
    void SetBandSolo(int band, bool on);
    // Or back, when it is expanded already.
    void ExpandBand(int band);
    // Any change of the bands as a whole.
    void EditBands(const std::function<void(LimiterBands&)>& edit);
    // Any change of one band, also at each step of a drag. The host hears of parameters that have changed.
    void EditBand(int band, const std::function<void(BandSettings&)>& change);
    // The engine's settings as panels and presets of a single band keep them; those of the master for -1.
    void StoreBand(int band, const EkStoreContext& context);
    // What the band editor copies and pastes: how many bands there are and where, and which are off. Throws
    // for a number of bands that cannot be.
    void WriteBandLayout(EkXMLItem& element);
    void ReadBandLayout(EkXMLItem& element);
    // After it has moved a limit, or a band's gain or panorama: tell the host too.
    void OnCrossoverEdited(int limit);
    void OnBandGainEdited(int band);
    void ResetBandGainOrPanorama(int band);
    void GenerateRandomSettings(double amount);
    // From mixed presets, where there are some. Gives their number.
    int GenerateRandomSettingsSmart();

    enum Meter { InputMeter, OutputMeter, GainMeter, SaturationMeter, FirstBandMeter };
    // Null when there is nobody to see it.
    void SetMeter(int meter, MeterSink* sink);

    void SetParameter(int index, double position, Notify notify = Notify::Dependents) override;
    void SendAutomation(int index, double position) override;
    void BeginEdit(int index) override;
    void EndEdit(int index) override;
    void OnRecordEdited(const EkPluginParameter& record) override;
    bool CanParameterBeAutomated(int index) const override;
    bool ApplyGainCorrection(double factor) override;

  protected:
    explicit EkAudioEffectPluginToAudioPluginMultiBandAdapter(EkPluginSurroundings surroundings);
    ~EkAudioEffectPluginToAudioPluginMultiBandAdapter() override;

    // In the order in which the host's list has always had them.
    void AddBandParameters();
    // Settings lock.
    LimiterBands GetBands() const;
    // Settings lock. The sound waits while the values are taken over, and while `more` takes what belongs to
    // them. Call FitLatency afterwards.
    void TakeBands(const CrossoverSettings& kind, const LimiterBands& values,
                   const std::function<void()>& more = {});

    // Gives the engines their thresholds, and the output its compensation. Processing.
    virtual void UpdateBalance() = 0;
    double outputCompensation = 0; // dB

    void UpdateFromParameters() override;
    void InitProcessing_LockedPart() override;
    int GetLatency() const override;
    void SetLatency(int samples) override;
    int GetTail() const override;
    void ApplyPendingChanges() override;
    void Process(const float* const* inputs, float* const* outputs, int frames) override;
    bool LetChannelsRest(int sounding) override;
    void ProcessOutputChannels(float* const* samples, int count, int frames) override;
    double GetOutputClipLevel() const override { return masterSounds ? master->GetCeilingGain() : -1; }

  private:
    void EditSplit(const std::function<void(CrossoverSettings&, LimiterBands&)>& edit);
    // Settings and processing. The filters for them are the caller's matter.
    void SetBands(const LimiterBands& wanted);
    void SetBand(int band, const BandSettings& wanted);
    BandSettings GetBand(int band) const;
    // When another band is to be heard, too.
    void EndExpansion();

    // What the next block has to derive anew.
    enum Marks : uint32_t { BalanceMark = 1, LimitsMark = 2 };
    void Mark(uint32_t which) { marks.fetch_or(which, std::memory_order_release); }

    void UpdateSplit();
    BandSplit::Settings GetSplitSettings(const CrossoverSettings& kind, int count,
                                         const double* points) const;
    BandSplit::Settings GetSplitSettings() const;
    // For each pair of channels, which all have the same. Null for recursive filters.
    static constexpr int MaximumPairs = MaximumChannels / 2;
    using LinearPhases = std::array<std::unique_ptr<BandSplit::LinearPhase>, MaximumPairs>;
    LinearPhases CreateLinearPhase(const BandSplit::Settings& settings) const;
    void ExchangeLinearPhase(LinearPhases& filters);
    void DesignLinearPhase();
    void DesignRecursive();
    bool IsLinearPhase() const { return splits[0].IsLinearPhase(); }
    // Of the host's list: the band and the record of an engine's parameter, -1 for all others.
    std::pair<int, int> FindBandParameter(int index) const;
    // Whether an edit of one band changes all.
    bool IsLinked() const;
    template <class Call> void ForSameInOtherBands(int index, Call&& call) const;

    // The stages of Process.
    bool IsAtRest(const float* const* inputs, int frames);
    bool HaveGainsReturned(int first);
    void ProcessSound(const float* const* inputs, float* const* outputs, int frames);
    void CountSoundingBands(int frames);
    void SplitBands(const float* const* inputs, int frames);
    void Expand(float* const* whole, int frames);
    void AdjustInput(int band, int frames);
    void Limit(int band, int frames);
    void SumBands(float* const* sum, int frames);
    void AdjustOutput(float* const* sum, int frames);
    void ProcessMaster(float* const* sum, int frames);
    // For the meters.
    void ShowSamples(int meter, const float* const* samples, int frames);
    void ShowReduction(const float* const* sum, int frames);

    EkLimiterAudioEffectPlugin* master = nullptr;
    AutomationAdapter *limitAdapters[MaximumBands - 1], *gainAdapters[MaximumBands],
        *panoramaAdapters[MaximumBands], *outputGainAdapter = nullptr;
    int32_t bandCount = 0;
    CrossoverSettings crossover;
    std::atomic<uint32_t> marks{0};
    EkEvent<EkOnNotifyParams> onLinearPhaseWanted; // from the audio thread
    std::atomic<bool> linearPhaseWanted{false};

    // Sound, under the processing lock.
    BandSplit splits[MaximumPairs]; // of each pair of channels
    int pairs = 1;                  // that are in use
    PhaseAlignment alignment;       // of the channels that pass by
    TemporaryGain temporary;
    struct Ramps {
        GainRamp gain;
        float panorama = 0; // at the end of the last block
    };
    Ramps bandRamps[MaximumBands];
    GainRamp outputRamp;
    int channels = 0; // that sound: all, or fewer while the last ones rest
    int bandDelay = 0;
    // As the last block ended with them.
    int splitBands = 0;
    int soundingBands = 0; // also those that are gone, until their delays are empty
    int framesToEnd = 0;   // until then
    int expanded = -1;
    bool masterSounds = true;
    double silentSeconds = 0; // since the last sound came in
    std::vector<float> storage;
    float* sound[MaximumBands][MaximumChannels] = {};
    MeterSink* meters[FirstBandMeter + MaximumBands] = {};
    bool showsMeters = false; // any of them
};
