#include "dsp/EkProcessingContext.h"

#include "dsp/FIRDesign.h"

#include <algorithm>
#include <bit>

void EkProcessingContext::Configure(const Settings& newSettings) {
    settings = newSettings;
    settings.factor = std::clamp(settings.factor, 1, 16);
    storage.clear();
    high.assign(size_t(2 * settings.channels), nullptr);
    if (settings.factor == 1) return;

    const double hostRate = settings.sampleRate, highRate = hostRate * settings.factor;
    const size_t channels = size_t(settings.channels),
                 length = size_t(settings.maximumFrames * settings.factor);
    storage.resize(high.size() * length);
    for (size_t i = 0; i < high.size(); ++i) high[i] = storage.data() + i * length;

    if (!settings.linearPhase) {
        recursiveFilter.Set(EkFilterType::LowPass, 20000 / 44100.0 * hostRate, highRate,
                            EkHighOrderFilter::MaximumSections);
        upRecursive.assign((channels + 1) / 2 * EkHighOrderFilter::MaximumSections, {});
        downRecursive = upRecursive;
        return;
    }
    using Rate = EkFFTBlockFilter::Rate;
    transformSize = highRate > 200000 ? 4096 : 1024;
    changesRate = std::has_single_bit(unsigned(settings.factor));
    const auto taps = DesignLowPass(0.49 * hostRate, highRate, transformSize / 2 + 1);
    const auto prepare = [&](EkFFTBlockFilter& filter, std::vector<EkFFTBlockFilter::State>& states,
                             Rate rate) {
        filter = changesRate ? EkFFTBlockFilter(transformSize, 1, rate, settings.factor)
                             : EkFFTBlockFilter(transformSize);
        filter.SetKernel(0, taps.data(), int(taps.size()));
        states.resize(channels);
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

void EkProcessingContext::FilterRecursively(float* const* channels, std::vector<EkIIRFilter>& states,
                                            int frames) {
    for (int i = 0; i < settings.channels; i += 2) {
        float* const pair[] = {channels[i], i + 1 < settings.channels ? channels[i + 1] : nullptr};
        FilterChannels(recursiveFilter.sections, &states[size_t(i / 2 * EkHighOrderFilter::MaximumSections)],
                       recursiveFilter.sectionCount, pair, pair, frames);
    }
}

void EkProcessingContext::Upsample(const float* const* inputs, int frames) {
    const int factor = settings.factor, highFrames = frames * factor;
    if (factor == 1) return;
    for (int i = 0; i < settings.channels; ++i) {
        float* const samples = high[size_t(i)];
        std::fill_n(GetOutputs()[i], highFrames, 0.0f);
        if (settings.linearPhase && changesRate) {
            upFilter.Process(upStates[size_t(i)], inputs[i], &samples, frames);
            continue;
        }
        std::fill_n(samples, highFrames, 0.0f);
        for (int k = 0; k < frames; ++k) samples[k * factor] = inputs[i][k] * float(factor);
        if (settings.linearPhase) upFilter.Process(upStates[size_t(i)], samples, &samples, highFrames);
    }
    if (!settings.linearPhase) FilterRecursively(GetInputs(), upRecursive, highFrames);
}

void EkProcessingContext::Downsample(float* const* outputs, int frames) {
    const int factor = settings.factor, highFrames = frames * factor;
    if (factor == 1) return;
    if (!settings.linearPhase) FilterRecursively(GetOutputs(), downRecursive, highFrames);
    for (int i = 0; i < settings.channels; ++i) {
        float* const samples = GetOutputs()[i];
        if (settings.linearPhase && changesRate) {
            downFilter.Process(downStates[size_t(i)], samples, outputs + i, frames);
            continue;
        }
        if (settings.linearPhase) downFilter.Process(downStates[size_t(i)], samples, &samples, highFrames);
        for (int k = 0; k < frames; ++k) outputs[i][k] = samples[k * factor];
    }
}
