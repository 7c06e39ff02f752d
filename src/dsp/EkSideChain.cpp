#include "dsp/EkSideChain.h"

#include <algorithm>
#include <cmath>

namespace {

struct Design {
    EkFilterType type;
    double logFrequency, q, gain;
};
constexpr Design prefilter[] = {{EkFilterType::HighPass, 1.973123, 0.273167, 0},
                                {EkFilterType::LowShelf, 1.347759, 0.457839, -17.494531},
                                {EkFilterType::Peak, 3.137128, 2.248291, -3},
                                {EkFilterType::HighShelf, 3.805944, 0.41, 13.152}};

// Frequency and Q of all-passes: what leaves one chain is 90 degrees apart from what leaves the other.
constexpr double inPhaseDesign[][2] = {
    {11629.519168, 0.089854}, {13678.52373, 0.282245}, {10391.091572, 0.365443}, {72.411621, 0.289566}};
constexpr double shiftedDesign[][2] = {
    {14284.124297, 0.186869}, {16529.744963, 0.106929}, {15265.468762, 0.432385}, {222.787805, 0.342432}};

} // namespace

void EkSideChain::SetFormat(double rate, int longestBlock) {
    sampleRate = rate;
    for (std::vector<float>& block : shiftedSound) block.assign(size_t(longestBlock), 0.0f);
    for (int i = 0; i < QuadratureSections; ++i) {
        inPhase[i].SetParameters(EkFilterType::AllPass, 0, inPhaseDesign[i][0], rate, inPhaseDesign[i][1]);
        shifted[i].SetParameters(EkFilterType::AllPass, 0, shiftedDesign[i][0], rate, shiftedDesign[i][1]);
    }
    if (equalizer) equalizer->SetProcessingFormat(rate);
    SetSettings(settings);
    Reset();
}

void EkSideChain::SetSettings(const Settings& newSettings) {
    settings = newSettings;
    const int before = sectionCount;
    sectionCount = 0;
    if (settings.psychoAcousticPrefilter)
        for (const Design& design : prefilter) {
            const double frequency = std::pow(10, design.logFrequency);
            if (frequency <= sampleRate / 2) AddSection(design.type, design.gain, frequency, design.q);
        }
    if (settings.filtersEnabled && std::abs(settings.lowPassFrequency - 20000) >= 1)
        AddSection(EkFilterType::LowPass, 0, settings.lowPassFrequency, settings.lowPassQ);
    if (settings.filtersEnabled && std::abs(settings.highPassFrequency - 20) >= 1)
        AddSection(EkFilterType::HighPass, 0, settings.highPassFrequency, settings.highPassQ);
    if (sectionCount != before) Reset(); // a section would go on with the past of another one
}

void EkSideChain::SetEqualizer(const EkEqualizerBase* model) {
    if (!model) return equalizer.reset();
    if (!equalizer) {
        equalizerStates.assign(MaximumChannels / 2, {});
        equalizer = std::make_unique<EkEqualizerProcessor>();
        equalizer->SetProcessingFormat(sampleRate);
    }
    equalizer->SetModel(*model);
}

void EkSideChain::AddSection(EkFilterType type, double gain, double frequency, double q) {
    sections[sectionCount++].SetParameters(type, gain, frequency, sampleRate, q);
}

void EkSideChain::Reset() {
    for (State& state : states) state = {};
    for (EkEqualizerProcessor::State& state : equalizerStates) state = {};
}

void EkSideChain::Process(const float* const* input, float* const* output, int channels, int frames) {
    if (equalizer) equalizer->BeginBlock();
    for (int i = 0; i < channels; i += 2) {
        float* const pair[2] = {output[i], i + 1 < channels ? output[i + 1] : nullptr};
        std::copy_n(input[i], frames, pair[0]);
        if (pair[1]) std::copy_n(input[i + 1], frames, pair[1]);

        State& state = states[i / 2];
        if (sectionCount > 0) FilterChannels(sections, state.sections, sectionCount, pair, pair, frames);
        if (equalizer) equalizer->Process(equalizerStates[size_t(i / 2)], pair, frames);
        if (settings.quadratureLevel) MeasureQuadrature(state, pair, frames);
    }
}

// The mean of four amplitudes, 45 degrees apart: nearly constant for a constant tone.
void EkSideChain::MeasureQuadrature(State& state, float* const channels[2], int frames) {
    float* const later[2] = {shiftedSound[0].data(), shiftedSound[1].data()};
    FilterChannels(shifted, state.shifted, QuadratureSections, channels, later, frames);
    FilterChannels(inPhase, state.inPhase, QuadratureSections, channels, channels, frames);
    constexpr float scale = 0.35355339f, diagonal = 0.70710678f;
    for (int channel = 0; channel < 2 && channels[channel]; ++channel) {
        float* const values = channels[channel];
        const float* const others = later[channel];
        for (int i = 0; i < frames; ++i) {
            const float a = values[i], b = others[i];
            const float diagonals = std::abs(a + b) + std::abs(a - b);
            values[i] = scale * (diagonal * diagonals + std::abs(a) + std::abs(b));
        }
    }
}
