#include "dsp/EkEqualizerProcessor.h"

void EkEqualizerProcessor::SetProcessingFormat(double rate) {
    const EkSynchronizerGuard guard(lock);
    sampleRate = rate;
    UpdateFilters();
}

void EkEqualizerProcessor::SetModel(const EkEqualizerBase& model) {
    const EkSynchronizerGuard guard(lock);
    static_cast<EkEqualizerBase&>(*this) = model;
    UpdateFilters();
}

void EkEqualizerProcessor::UpdateFilters() {
    const EkSynchronizerGuard guard(lock);
    Design(filters.GetDraft(), sampleRate);
    filters.Publish();
}

void EkEqualizerProcessor::Process(State& state, float* const channels[2], int frames) const {
    const auto run = [&](const EkAudioFilters::Filter* sections, EkIIRFilter* states, int count) {
        if (count > 0) FilterChannels(sections, states, count, channels, channels, frames);
    };
    for (int i = 0; i < BandCount; ++i)
        run(current->bands[i].sections, state.bands[i], current->bands[i].sectionCount);
    run(current->highPass.sections, state.highPass, current->highPass.sectionCount);
    run(current->lowPass.sections, state.lowPass, current->lowPass.sectionCount);
}
