#pragma once

#include "dsp/EkAttackReleaseProcessor.h"
#include "dsp/EkRunningMean.h"
#include "dsp/EkSideChain.h"
#include "dsp/TransferCurve.h"

#include <vector>

// The detector of a dynamics engine: it follows the level of one signal, looks the level up in a transfer
// curve and scales another signal by the gain that comes out.
//
// It delays nothing: whoever looks ahead hands in the sound later than the detector's signal.
// SetFormat and SetOptions allocate; everything else may run on the audio thread, one thread at a time.
class EkDynamicsProcessorFollower {
  public:
    static constexpr int MaximumChannels = EkSideChain::MaximumChannels;

    // What follows from an engine's parameters. Times in seconds, levels and gains as factors.
    struct EkSettings {
        double attack = 0.001, release = 0.01;
        EkAttackReleaseMode attackShape = EkAttackReleaseMode::Fast, releaseShape = EkAttackReleaseMode::Fast;
        AttackReleaseSettings::ReleaseMode releaseMode = AttackReleaseSettings::Manual;
        double autoSpeed = 0.1, threshold = 0.3; // for the other release modes
        double rmsLength = 0;                    // 0 = peaks
        double peakHold = 0;
        double link = 1; // 1 = one gain for all channels, 0 = each on its own
        double wet = 1;
        double inputGain = 1, outputGain = 1;
        bool bypassed = false; // only wet * inputGain * outputGain remains
        TransferCurve::Domain curveDomain = TransferCurve::Linear;
        EkEnvelope curve; // level in, level out, both linear whatever the domain
    };

    // What a document keeps of a detector besides the parameters.
    struct EkOptions {
        bool trueRMS = true; // a rectangular window in place of an exponential one
        bool listen = false; // hear what the detector hears, while the side chain's filters are enabled
        EkSideChain::Settings sideChain;
        bool equalizerEnabled = false;
        EkEqualizerBase equalizer;
        EkEnvelope attackShape, releaseShape; // speed, 0..4, over the distance to go, 0..1
        // Written and read, but never used.
        double link = 1;
        bool secondarySideChain = false;
        int32_t lookAhead = 0;

        EkOptions();
        // All but the two shapes, which have an element of their own.
        void Store(const EkStoreContext& context);
        void StoreShapes(const EkStoreContext& context);
    };

    EkDynamicsProcessorFollower();

    // Both are followed by Configure. The format forgets the past. The longest RMS window is in seconds; the
    // channels are 1 to 8.
    void SetFormat(double sampleRate, int channels, int longestBlock, double longestRMS = 0);
    void SetOptions(const EkOptions& options);
    // Counts from the next block on, within which the gain moves from the old curve to the new one.
    void Configure(const EkSettings& settings);
    void Reset();

    // Scales the sound in place by what the detector's signal asks for. Both may be the same buffers. All but
    // the first so many channels rest and are not touched.
    void Process(const float* const* detector, float* const* sound, int frames,
                 int soundingChannels = MaximumChannels);

    // The curve's gain at the highest level of the last block; 1 for silence.
    double GetMeterGain(int channel);
    // The highest one that the detector heard in the last block.
    double GetMeterLevel(int channel) const { return channels[IsLinked() ? 0 : size_t(channel)].loudest; }

  private:
    struct Channel {
        EkAttackReleaseProcessor follower;
        EkRunningMean squares;
        double held = 0;           // square of a level: of the peak hold and the exponential window
        float loudest = 0;         // level of this block
        float highest = -INFINITY; // logarithm that the last block's sound was scaled by
        float *levels = nullptr, *work = nullptr; // a block each
    };

    bool IsLinked() const { return link == 1; }
    void MeasureLevels(const float* const* detector, int index, int frames);
    void HoldLevels(Channel& channel, int frames);
    // Up to here the gain is the same for all levels, in both curves.
    float GetStraightLogarithm() const {
        return std::min(curve.GetStraightLogarithm(),
                        (fading ? previousCurve : curve).GetStraightLogarithm());
    }
    // Both take the channels from `first` to `end`: one or two.
    bool StayStraight(int first, int end, int frames);
    void FollowLevels(int first, int end, int frames);
    void ScaleSound(Channel& channel, float* const* sound, int soundCount, int frames);
    void ScaleStraight(Channel& channel, float* const* sound, int soundCount, int frames);

    std::vector<Channel> channels;
    int sounding = 0; // of them, in this block
    std::vector<float> memory;
    EkSideChain sideChain;
    AttackReleaseSettings following;
    TransferCurve curve, previousCurve;
    bool started = false, fading = false; // from the previous curve, which the last block ended with
    bool trueRMS = true, listen = false;
    double link = 1, wet = 1, inputGain = 1;
    double longestRMS = 0; // seconds
    double rmsSamples = 0, keepSquares = 0, keepPeak = 0;
};
