#pragma once

#include "dsp/EkEnvelope.h"
#include "dsp/EkEnvelopeComputer.h"

#include <cstdint>
#include <memory>

// The detector of a dynamics engine: it follows the level of one signal, looks the level up in a transfer
// curve, and scales another signal by the gain that comes out.
//
// It delays nothing: whoever looks ahead hands in the sound later than the detector's signal.
// Only SetFormat allocates. Everything else may run on the audio thread, one thread at a time.
class EkDynamicsProcessorFollower {
  public:
    static constexpr int MaxChannels = 8;

    // Whether the release time follows the level.
    enum ReleaseMode : int32_t { Manual, Automatic, AutomaticFast, Linear1, Linear2, Opto };
    // The scale on which the transfer curve is drawn between its points.
    enum CurveDomain : int32_t { Linear, Squared, Logarithmic };

    // What follows from an engine's parameters. Times in seconds, levels and gains as factors.
    struct EkSettings {
        double attack = 0.001, release = 0.01;
        double autoSpeed = 0.1; // release modes that follow the level
        double threshold = 0.3; // the same
        double rmsLength = 0;   // 0 = peaks
        double peakHold = 0;
        ReleaseMode releaseMode = Manual;
        // How the level approaches a new one; the custom ones follow the curves of EkOptions.
        EkAttackReleaseMode attackShape = EkAttackReleaseMode::Fast;
        EkAttackReleaseMode releaseShape = EkAttackReleaseMode::Fast;
        double link = 1; // 1 = one gain for all channels, 0 = each on its own
        double wet = 1;
        double inputGain = 1, outputGain = 1;
        CurveDomain curveDomain = Linear;
        bool bypassed = false; // only the gains remain
        EkEnvelope curve;      // level in, level out, both linear whatever the domain
    };

    // What a document keeps besides the parameters.
    struct EkOptions {
        bool trueRMS = true; // a rectangular window in place of an exponential one
        bool listen = false; // hear the filtered detector signal in place of the sound
        bool sideChainEnabled = false;
        double highPassFrequency = 20, lowPassFrequency = 20000; // Hz; these values mean "off"
        double highPassQ = 0.5, lowPassQ = 0.707;
        bool psychoAcousticPrefilter = false;
        bool quadratureLevel = false;
        EkEnvelope attackShape, releaseShape; // speed over the distance still to go

        EkOptions();
    };

    EkDynamicsProcessorFollower();
    ~EkDynamicsProcessorFollower();

    // Reserves all memory and forgets the past. The longest RMS window is in seconds.
    void SetFormat(double sampleRate, int channels, int longestBlock, double longestRMS = 0);
    void SetOptions(const EkOptions& options);
    // From the next block on; within that block the gain moves from the old curve to the new one.
    void Configure(const EkSettings& settings);
    void Reset();

    // Scales the sound in place by what the detector signal asks for. Both may be the same buffers.
    void Process(const float* const* detector, float* const* sound, int frames);

    // The gain at the highest level of the last block; 1 for silence.
    double GetMeterGain(int channel) const;

  private:
    struct Implementation;
    std::unique_ptr<Implementation> implementation;
};
