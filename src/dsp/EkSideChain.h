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
    bool IsActive() const { return sectionCount > 0 || settings.quadratureLevel || equalizer; }
    void Process(const float* const* input, float* const* output, int channels, int frames);

  private:
    static constexpr int MaximumSections = 6, QuadratureSections = 4;
    // Of two channels.
    struct State {
        EkIIRFilter sections[MaximumSections], inPhase[QuadratureSections], shifted[QuadratureSections];
    };

    void AddSection(EkFilterType type, double gain, double frequency, double q);
    void MeasureQuadrature(State& state, float* const channels[2], int frames);

    Settings settings;
    double sampleRate = 44100;
    EkAudioFilters::Filter sections[MaximumSections];
    int sectionCount = 0;
    EkAudioFilters::Filter inPhase[QuadratureSections], shifted[QuadratureSections];
    State states[MaximumChannels / 2];
    std::unique_ptr<EkEqualizerProcessor> equalizer;
    std::vector<EkEqualizerProcessor::State> equalizerStates;
    std::vector<float> shiftedSound[2]; // a block each
};
