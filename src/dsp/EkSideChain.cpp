/*
 * Prepares the sound that a detector listens to by filtering it and, on request, turning it into a
 * steadier level. Settings and the equalizer model shape the present chain; when its section
 * count, its level switch or the presence of an equalizer changes, the chain in use is kept as
 * previous, and Process runs both and blends from old to new. Channels pass in pairs through the
 * sections, then the equalizer, then the quadrature level. SetFormat has to come before Process,
 * because it sizes the buffers for the fade and the shifted sound.
 */
#include "dsp/EkSideChain.h"

#include <algorithm>
#include <cmath>

namespace {

struct Design {
    EkFilterType type;
    // The frequency is stored as a power of ten: 1.973123 stands for about 94 Hz, 3.805944 for
    // about 6400 Hz.
    double logFrequency, q, gain;
};
constexpr Design prefilter[] = {{EkFilterType::HighPass, 1.973123, 0.273167, 0},
                                {EkFilterType::LowShelf, 1.347759, 0.457839, -17.494531},
                                {EkFilterType::Peak, 3.137128, 2.248291, -3},
                                {EkFilterType::HighShelf, 3.805944, 0.41, 13.152}};

constexpr double fadeTime = 0.01; // seconds

// Frequency and Q of all-passes: what leaves one chain is 90 degrees apart from what leaves the other.
constexpr double inPhaseDesign[][2] = {
    {11629.519168, 0.089854}, {13678.52373, 0.282245}, {10391.091572, 0.365443}, {72.411621, 0.289566}};
constexpr double shiftedDesign[][2] = {
    {14284.124297, 0.186869}, {16529.744963, 0.106929}, {15265.468762, 0.432385}, {222.787805, 0.342432}};

} // namespace

void EkSideChain::SetFormat(double rate, int longestBlock) {
    sampleRate = rate;
    // Process never enlarges these, so a block must not have more frames than longestBlock.
    for (auto* blocks : {&shiftedSound, &previousSound})
        for (std::vector<float>& block : *blocks) block.assign(size_t(longestBlock), 0.0f);
    for (int i = 0; i < QuadratureSections; ++i) {
        inPhase[i].SetParameters(EkFilterType::AllPass, 0, inPhaseDesign[i][0], rate, inPhaseDesign[i][1]);
        shifted[i].SetParameters(EkFilterType::AllPass, 0, shiftedDesign[i][0], rate, shiftedDesign[i][1]);
    }
    if (present.equalizer) present.equalizer->SetProcessingFormat(rate);
    // Coefficients depend on the rate, and prefilter sections can come or go with it. Reset then
    // drops the fade this may have begun.
    SetSettings(settings);
    Reset();
}

void EkSideChain::SetSettings(const Settings& newSettings) {
    settings = newSettings;
    Chain wanted;
    if (settings.psychoAcousticPrefilter)
        for (const Design& design : prefilter) {
            const double frequency = std::pow(10, design.logFrequency);
            // At 8000 Hz the limit is 4000 Hz, so the high shelf near 6400 Hz is left out and
            // three sections remain.
            if (frequency <= sampleRate / 2)
                wanted.AddSection(design.type, design.gain, frequency, design.q, sampleRate);
        }
    if (settings.filtersEnabled && std::abs(settings.lowPassFrequency - 20000) >= 1)
        wanted.AddSection(EkFilterType::LowPass, 0, settings.lowPassFrequency, settings.lowPassQ, sampleRate);
    if (settings.filtersEnabled && std::abs(settings.highPassFrequency - 20) >= 1)
        wanted.AddSection(EkFilterType::HighPass, 0, settings.highPassFrequency, settings.highPassQ,
                          sampleRate);
    // A section would go on with the past of another one.
    if (wanted.sectionCount != present.sectionCount || settings.quadratureLevel != present.quadratureLevel)
        FadeFromPresent();
    // While the section count and the level switch stay the same, only the coefficients change and
    // the states run on, so moving a frequency starts no fade.
    std::copy_n(wanted.sections, MaximumSections, present.sections);
    present.sectionCount = wanted.sectionCount;
    present.quadratureLevel = settings.quadratureLevel;
}

void EkSideChain::SetEqualizer(const EkEqualizerBase* model) {
    // The fade has to begin before the pointer changes: previous then shares the old processor and
    // keeps it alive after the reset. A new model for an equalizer that is already there starts no
    // fade.
    if ((model != nullptr) != (present.equalizer != nullptr)) FadeFromPresent();
    if (!model) return present.equalizer.reset();
    if (!present.equalizer) {
        present.equalizer = std::make_shared<EkEqualizerProcessor>();
        present.equalizer->SetProcessingFormat(sampleRate);
        present.equalizerStates.assign(MaximumChannels / 2, {});
    }
    present.equalizer->SetModel(*model);
}

// Several changes between two blocks are one.
void EkSideChain::FadeFromPresent() {
    // At 44100 Hz this makes 882 frames: 441 with the old chain alone, then 441 in which it fades
    // out.
    const int length = int(2 * fadeTime * sampleRate);
    // A full count means that no block has run since the last change, so previous still holds the
    // chain that was heard. Copying present now would replace it by one that has not sounded yet.
    if (fadingFrames != length) previous = present;
    fadingFrames = length;
    present.ForgetSound();
}

void EkSideChain::Chain::ForgetSound() {
    std::fill(std::begin(states), std::end(states), State());
    std::fill(equalizerStates.begin(), equalizerStates.end(), EkEqualizerProcessor::State());
}

void EkSideChain::Chain::AddSection(EkFilterType type, double gain, double frequency, double q,
                                    double sampleRate) {
    sections[sectionCount++].SetParameters(type, gain, frequency, sampleRate, q);
}

void EkSideChain::Reset() {
    present.ForgetSound();
    fadingFrames = 0;
}

void EkSideChain::Process(const float* const* input, float* const* output, int channels, int frames) {
    if (present.equalizer) present.equalizer->BeginBlock();
    const bool fades = fadingFrames > 0;
    // Both chains share one processor when something other than the equalizer changed, and it must
    // not begin the same block twice.
    if (fades && previous.equalizer && previous.equalizer != present.equalizer)
        previous.equalizer->BeginBlock();
    for (int i = 0; i < channels; i += 2) {
        float* const pair[2] = {output[i], i + 1 < channels ? output[i + 1] : nullptr};
        if (fades) {
            float* const old[2] = {previousSound[0].data(), pair[1] ? previousSound[1].data() : nullptr};
            Run(previous, i, input, old, frames);
        }
        Run(present, i, input, pair, frames);
        const float step = float(1 / (fadeTime * sampleRate));
        for (int c = 0; c < 2 && pair[c] && fades; ++c)
            for (int k = 0; k < frames; ++k) {
                // With 370 frames left at 44100 Hz the old chain has a share of 370 / 441, about
                // 0.84; above 441 the share is held at 1.
                const float share = std::clamp(float(fadingFrames - k) * step, 0.0f, 1.0f);
                pair[c][k] += (previousSound[c][size_t(k)] - pair[c][k]) * share;
            }
    }
    // Counted down after the last pair, so that each pair fades over the same frames.
    fadingFrames = std::max(fadingFrames - frames, 0);
}

void EkSideChain::Run(Chain& chain, int first, const float* const* input, float* const channels[2],
                      int frames) {
    for (int c = 0; c < 2 && channels[c]; ++c) std::copy_n(input[first + c], frames, channels[c]);
    State& state = chain.states[first / 2];
    if (chain.sectionCount > 0)
        FilterChannels(chain.sections, state.sections, chain.sectionCount, channels, channels, frames);
    if (chain.equalizer) chain.equalizer->Process(chain.equalizerStates[size_t(first / 2)], channels, frames);
    if (chain.quadratureLevel) MeasureQuadrature(state, channels, frames);
}

// The mean of four amplitudes, 45 degrees apart: nearly constant for a constant tone.
void EkSideChain::MeasureQuadrature(State& state, float* const channels[2], int frames) {
    float* const later[2] = {shiftedSound[0].data(), shiftedSound[1].data()};
    // This has to come first, since the in-phase filters overwrite the channels that both read.
    FilterChannels(shifted, state.shifted, QuadratureSections, channels, later, frames);
    FilterChannels(inPhase, state.inPhase, QuadratureSections, channels, channels, frames);
    constexpr float scale = 0.35355339f, diagonal = 0.70710678f;
    for (int channel = 0; channel < 2 && channels[channel]; ++channel) {
        float* const values = channels[channel];
        const float* const others = later[channel];
        for (int i = 0; i < frames; ++i) {
            const float a = values[i], b = others[i];
            const float diagonals = std::abs(a + b) + std::abs(a - b);
            // For a tone of amplitude 1, a = 1 with b = 0 gives 0.854, a = 0.924 with b = 0.383
            // gives 0.924, and a = b = 0.707 gives 0.854 again.
            values[i] = scale * (diagonal * diagonals + std::abs(a) + std::abs(b));
        }
    }
}
