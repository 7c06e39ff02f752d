#pragma once

#include "dsp/EkAudioFilters.h"
#include "dsp/EkFFTBlockFilter.h"

#include <algorithm>

// Runs an effect at a multiple of the host's sample rate: Upsample, process from GetInputs() into
// GetOutputs(), Downsample.
class EkProcessingContext {
  public:
    struct Settings {
        double sampleRate = 44100; // of the host, Hz
        int factor = 1;            // 1..16; 1 needs no context, and all is left alone
        // Keeps the phase and adds latency. Otherwise the filter is a recursive one without latency.
        bool linearPhase = true;
        int channels = 2;
        int maximumFrames = 0; // the longest block, at the host's rate
    };

    // Designs the filters, allocates everything and clears. Never while a block is processed.
    void Configure(const Settings& settings);

    // Of up and down together, in samples of the high rate: 0, 1536, or 6144 above 200 kHz.
    int GetLatency() const;

    // Fills GetInputs() with frames * factor samples a channel, and clears GetOutputs().
    void Upsample(const float* const* inputs, int frames);
    float* const* GetInputs() { return high.data(); }
    float* const* GetOutputs() { return high.data() + settings.channels; }
    // Uses GetOutputs() up.
    void Downsample(float* const* outputs, int frames);
    // All but the first so many channels rest from now on, and later go on where they stood. An even number,
    // or all.
    void SetSoundingChannels(int count) { sounding = std::min(count, settings.channels); }

  private:
    // Both take the channels in pairs.
    void Filter(EkFFTBlockFilter& filter, std::vector<EkFFTBlockFilter::State>& states,
                const float* const* inputs, float* const* outputs, int frames);
    void FilterRecursively(float* const* channels, std::vector<EkHighOrderFilter::States>& states,
                           int frames);

    Settings settings;
    int sounding = 0; // channels
    std::vector<float> storage;
    std::vector<float*> high; // inputs, then outputs

    // With linear phase. When the factor is a power of two, the filters change the rate themselves.
    bool changesRate = false;
    int transformSize = 0;
    EkFFTBlockFilter upFilter, downFilter;
    std::vector<EkFFTBlockFilter::State> upStates, downStates;

    // Otherwise.
    EkHighOrderFilter recursiveFilter;
    std::vector<EkHighOrderFilter::States> upRecursive, downRecursive;
};
