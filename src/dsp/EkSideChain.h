#pragma once

#include "dsp/EkEqualizerProcessor.h"

#include <memory>
#include <vector>

// What the detector hears in place of the sound: filtered, and as a level that does not swing with the wave.
class EkSideChain {
  public:
    static constexpr int MaximumChannels = 8;

    struct Settings {
        bool filtersEnabled = false;
        // Hz; at these values each one is off, and documents say nothing else.
        double highPassFrequency = 20, lowPassFrequency = 20000;
        double highPassQ = 0.5, lowPassQ = 0.707;
        bool psychoAcousticPrefilter = false; // weighs by how loud the ear finds each frequency
        bool quadratureLevel = false;
    };

    // These allocate.
    void SetFormat(double sampleRate, int longestBlock);
    void SetSettings(const Settings& settings);
    // Null switches it off.
    void SetEqualizer(const EkEqualizerBase* model);

    void Reset();
    // Otherwise the detector hears the sound itself.
    bool IsActive() const { return present.IsActive() || fadingFrames > 0; }
    void Process(const float* const* input, float* const* output, int channels, int frames);

  private:
    static constexpr int MaximumSections = 6, QuadratureSections = 4;
    // Of two channels.
    struct State {
        EkIIRFilter sections[MaximumSections], inPhase[QuadratureSections], shifted[QuadratureSections];
    };
    struct Chain {
        void AddSection(EkFilterType type, double gain, double frequency, double q, double sampleRate);
        void ForgetSound();
        bool IsActive() const { return sectionCount > 0 || quadratureLevel || equalizer; }

        EkAudioFilters::Filter sections[MaximumSections];
        int sectionCount = 0;
        bool quadratureLevel = false;
        State states[MaximumChannels / 2];
        std::shared_ptr<EkEqualizerProcessor> equalizer; // may be null, and then has no states
        std::vector<EkEqualizerProcessor::State> equalizerStates;
    };

    void FadeFromPresent();
    // Two channels, counted from the first.
    void Run(Chain& chain, int first, const float* const* input, float* const channels[2], int frames);
    void MeasureQuadrature(State& state, float* const channels[2], int frames);

    Settings settings;
    double sampleRate = 44100;
    EkAudioFilters::Filter inPhase[QuadratureSections], shifted[QuadratureSections];
    Chain present;
    // New filters start from nothing, which the detector would take for a burst. So the old ones go on for a
    // moment: first alone, then they fade out.
    Chain previous;
    int fadingFrames = 0;                                 // until they have
    std::vector<float> shiftedSound[2], previousSound[2]; // a block each
};
