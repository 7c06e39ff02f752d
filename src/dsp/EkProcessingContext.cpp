/*
 * Configure picks one of three ways to change the rate: block filters that do it themselves, block
 * filters at the high rate, or recursive filters there. In the last two, Upsample puts zeros
 * between the samples before filtering, and Downsample drops samples after it. Up and down keep
 * separate states, one for each pair of channels, and Configure has to come before both.
 */
#include "dsp/EkProcessingContext.h"

#include "dsp/FIRDesign.h"

#include <algorithm>
#include <bit>

void EkProcessingContext::Configure(const Settings& newSettings) {
    settings = newSettings;
    settings.factor = std::clamp(settings.factor, 1, 16);
    sounding = settings.channels;
    storage.clear();
    // With factor 1 these pointers stay null, and Upsample and Downsample return before they use
    // them.
    high.assign(size_t(2 * settings.channels), nullptr);
    if (settings.factor == 1) return;

    const double hostRate = settings.sampleRate, highRate = hostRate * settings.factor;
    const size_t channels = size_t(settings.channels),
                 length = size_t(settings.maximumFrames * settings.factor);
    storage.resize(high.size() * length);
    // The pointers lead into `storage`, so they are set after it has its final size: first the
    // inputs of all channels, then the outputs.
    for (size_t i = 0; i < high.size(); ++i) high[i] = storage.data() + i * length;

    changesRate = settings.linearPhase && std::has_single_bit(unsigned(settings.factor));
    if (!settings.linearPhase) {
        // The cutoff moves with the host's rate: 20000 Hz at 44100, about 21769 Hz at 48000.
        recursiveFilter.Set(EkFilterType::LowPass, 20000 / 44100.0 * hostRate, highRate,
                            EkHighOrderFilter::MaximumSections);
        // An odd last channel has a state to itself: 3 channels need 2.
        upRecursive.assign((channels + 1) / 2, {});
        downRecursive = upRecursive;
        return;
    }
    using Rate = EkFFTBlockFilter::Rate;
    // Four times 44100 is 176400 and takes 1024; eight times 48000 is 384000 and takes 4096. The
    // taps fill a hop and one more, the most SetKernel accepts.
    transformSize = highRate > 200000 ? 4096 : 1024;
    const auto taps = DesignLowPass(0.49 * hostRate, highRate, transformSize / 2 + 1);
    const auto prepare = [&](EkFFTBlockFilter& filter, std::vector<EkFFTBlockFilter::State>& states,
                             Rate rate) {
        filter = changesRate ? EkFFTBlockFilter(transformSize, 1, rate, settings.factor)
                             : EkFFTBlockFilter(transformSize);
        filter.SetKernel(0, taps.data(), int(taps.size()));
        states.resize((channels + 1) / 2);
        // A state takes its sizes from the filter, so the filter has to be assigned first.
        for (auto& state : states) state.Prepare(filter);
    };
    prepare(upFilter, upStates, Rate::Up);
    prepare(downFilter, downStates, Rate::Down);
}

int EkProcessingContext::GetLatency() const {
    if (settings.factor == 1 || !settings.linearPhase) return 0;
    // Two hops and the centres of two filters that are half as long as the transform.
    return 2 * (transformSize / 2 + transformSize / 4);
}

void EkProcessingContext::Filter(EkFFTBlockFilter& filter, std::vector<EkFFTBlockFilter::State>& states,
                                 const float* const* inputs, float* const* outputs, int frames) {
    // Channel i always uses state i / 2, whatever number sounds. This lets resting pairs go on
    // from their own history later.
    for (int i = 0; i < sounding; i += 2) {
        const bool both = i + 1 < sounding;
        const float* const from[] = {inputs[i], both ? inputs[i + 1] : nullptr};
        float* const to[][2] = {{outputs[i], both ? outputs[i + 1] : nullptr}};
        filter.Process(states[size_t(i / 2)], from, to, frames);
    }
}

void EkProcessingContext::FilterRecursively(float* const* channels,
                                            std::vector<EkHighOrderFilter::States>& states, int frames) {
    for (int i = 0; i < sounding; i += 2) {
        float* const pair[] = {channels[i], i + 1 < sounding ? channels[i + 1] : nullptr};
        recursiveFilter.Process(states[size_t(i / 2)], pair, frames);
    }
}

void EkProcessingContext::Upsample(const float* const* inputs, int frames) {
    const int factor = settings.factor, highFrames = frames * factor;
    if (factor == 1) return;
    for (int i = 0; i < sounding; ++i) std::fill_n(GetOutputs()[i], highFrames, 0.0f);
    if (changesRate) return Filter(upFilter, upStates, inputs, GetInputs(), frames);
    for (int i = 0; i < sounding; ++i) {
        float* const samples = GetInputs()[i];
        std::fill_n(samples, highFrames, 0.0f);
        // Only one in `factor` samples isn't zero, so the filter would lower the level by that
        // factor. With factor 3, a 1 becomes 3 0 0. Filters that change the rate have this gain in
        // their kernel.
        for (int k = 0; k < frames; ++k) samples[k * factor] = inputs[i][k] * float(factor);
    }
    if (settings.linearPhase)
        Filter(upFilter, upStates, GetInputs(), GetInputs(), highFrames);
    else
        FilterRecursively(GetInputs(), upRecursive, highFrames);
}

void EkProcessingContext::Downsample(float* const* outputs, int frames) {
    const int factor = settings.factor, highFrames = frames * factor;
    if (factor == 1) return;
    if (changesRate) return Filter(downFilter, downStates, GetOutputs(), outputs, frames);
    if (settings.linearPhase)
        Filter(downFilter, downStates, GetOutputs(), GetOutputs(), highFrames);
    else
        FilterRecursively(GetOutputs(), downRecursive, highFrames);
    // The filter has to run first: sound above half the host's rate would otherwise fold down into
    // the audible range when samples are dropped.
    for (int i = 0; i < sounding; ++i)
        for (int k = 0; k < frames; ++k) outputs[i][k] = GetOutputs()[i][k * factor];
}
