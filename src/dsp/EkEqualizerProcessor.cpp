/*
 * Runs the designed filters over stereo blocks and redesigns them under the lock when the sample
 * rate or the model changes.
 */
#include "dsp/EkEqualizerProcessor.h"

#include "dsp/FloatKernels.h"
#include "dsp/SectionKernels.h"

void EkEqualizerProcessor::SetProcessingFormat(double rate) {
    const EkSynchronizerGuard guard(lock);
    sampleRate = rate;
    // UpdateFilters takes the lock again, so it has to be one that a thread can hold twice.
    UpdateFilters();
}

void EkEqualizerProcessor::SetModel(const EkEqualizerBase& model) {
    const EkSynchronizerGuard guard(lock);
    // Assigns the settings alone; the lock, the sample rate and the filters of this object stay.
    static_cast<EkEqualizerBase&>(*this) = model;
    UpdateFilters();
}

void EkEqualizerProcessor::UpdateFilters() {
    const EkSynchronizerGuard guard(lock);
    Design(filters.GetDraft(), sampleRate);
    filters.Publish();
}

void EkEqualizerProcessor::Process(State& state, float* const channels[2], int frames) const {
    ProcessFrames(channels, channels, frames, [&](StereoFrame* chunk, int count) {
        const auto run = [=](const auto& filter, auto& states) {
            RunSections(filter.sections, &states[0], filter.sectionCount, chunk, count);
        };
        // The order matches the layout of State, where each section finds its own memory from the
        // chunk before.
        for (int i = 0; i < BandCount; ++i) run(current->bands[i], state.bands[i]);
        run(current->highPass, state.highPass);
        run(current->lowPass, state.lowPass);
    });
    // All bands with all harmonics can lift by 2000 dB. Who listens would never recover from an infinity.
    constexpr float loudest = 1e6f;
    // A null channel ends the loop.
    for (int i = 0; i < 2 && channels[i]; ++i) ClampFloats(channels[i], frames, -loudest, loudest);
}
