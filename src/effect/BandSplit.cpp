#include "effect/BandSplit.h"

#include <algorithm>

BandSplit::LinearPhase::LinearPhase(const Settings& settings)
    : crossover(settings.bandCount, settings.frequencies, settings.sampleRate, settings.crossover.fixedQ) {
    for (auto& channel : states) crossover.Prepare(channel);
}

void BandSplit::Design(const Settings& settings) {
    crossover.Design(settings.bandCount, settings.frequencies, settings.sampleRate, settings.crossover.type);
}

void BandSplit::Exchange(std::unique_ptr<LinearPhase>& other) {
    if (linearPhase && other) std::swap(linearPhase->states, other->states);
    // The recursive filters remember the sound of the time when they were last used.
    if (linearPhase && !other) Reset();
    linearPhase.swap(other);
    latency = linearPhase ? EkLinearPhaseCrossover::Latency : 0;
}

void BandSplit::Reset() {
    state.FreeStates();
    aligned.FreeStates();
    if (!linearPhase) return;
    for (auto& channel : linearPhase->states) channel.Reset();
}

void BandSplit::Process(const float* const* inputs, float* const bands[][MaximumChannels], int frames) {
    if (!linearPhase) return crossover.Process(state, inputs, bands, frames);
    for (int channel = 0; channel < MaximumChannels && bands[0][channel]; ++channel) {
        float* outputs[MaximumBands];
        for (int band = 0; band < linearPhase->crossover.GetBandCount(); ++band)
            outputs[band] = bands[band][channel];
        linearPhase->crossover.Process(linearPhase->states[channel], inputs[channel], outputs, frames);
    }
}

void BandSplit::AlignPhase(float* samples, int frames) {
    if (!linearPhase) crossover.AlignPhase(aligned, samples, frames);
}
