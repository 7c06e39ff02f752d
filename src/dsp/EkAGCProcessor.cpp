#include "dsp/EkAGCProcessor.h"

#include "dsp/FloatKernels.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr double holdTime = 2;     // seconds
constexpr double quietest = 1e-10; // mean square; below it the output says nothing about loudness
constexpr double lowestGain = 0.01, highestGain = 100;
constexpr int chunk = 256;
} // namespace

void EkAGCProcessor::Prepare(double sampleRate, int newChannels, int newLatency, int largestLatency,
                             double window) {
    channels = std::clamp(newChannels, 1, MaximumChannels);
    weighting = KWeighting(sampleRate);
    inputState.FreeStates();
    outputState.FreeStates();
    windowFrames = int(window * sampleRate);
    inputMean.SetLength(windowFrames);
    outputMean.SetLength(windowFrames);
    for (auto& delay : delays) delay.Reserve(largestLatency);
    latency = 0;
    SetLatency(newLatency);
    holdFrames = int(holdTime * sampleRate);
    previousGain = 0;
}

void EkAGCProcessor::SetLatency(int newLatency) {
    newLatency = std::clamp(newLatency, 0, delays[0].GetLargestLength());
    for (auto& delay : delays) {
        if (latency == 0) delay.Clear();
        delay.SetLength(newLatency);
    }
    latency = newLatency;
}

void EkAGCProcessor::Measure(const float* const* sound, int frames, bool delayed, EkLoudnessPrefilter& state,
                             EkRunningMean& mean) {
    float first[chunk], second[chunk];
    float* const weighted[] = {first, channels > 1 ? second : nullptr};
    for (int done = 0; done < frames; done += chunk) {
        const int now = std::min(frames - done, chunk);
        const float* source[] = {sound[0] + done, channels > 1 ? sound[1] + done : nullptr};
        for (int i = 0; i < channels && delayed; ++i) {
            delays[i].Process(source[i], weighted[i], now);
            source[i] = weighted[i];
        }
        weighting.Process(state, source, weighted, now);
        MultiplyFloats(first, first, first, now);
        if (channels > 1) {
            MultiplyFloats(second, second, second, now);
            MixFloats(first, first, 0.5f, second, 0.5f, now);
        }
        mean.AddBlock(first, now);
    }
}

void EkAGCProcessor::MeasureInput(const float* const* inputs, int frames) {
    Measure(inputs, frames, latency > 0, inputState, inputMean);
}

void EkAGCProcessor::ApplyToOutput(float* const* outputs, int frames) {
    if (frames < 1) return;
    Measure(outputs, frames, false, outputState, outputMean);
    const double power = outputMean.GetMean();
    const bool isSilent = power < quietest;
    // No gain makes up for an output that is switched off. Afterwards it seems too quiet until it has sounded
    // for as long as the mean goes back.
    if (isSilent && inputMean.GetMean() > quietest * highestGain * highestGain)
        holdFrames = std::max(holdFrames, windowFrames);
    measuredGain = isSilent ? 1 : std::clamp(std::sqrt(inputMean.GetMean() / power), lowestGain, highestGain);
    if (holdFrames > 0) {
        holdFrames -= frames;
        measuredGain = std::min(measuredGain, 1.0);
    }
    // Sound that comes back after a pause begins no louder than it was before.
    const double gain = isSilent && previousGain > 0 ? std::min(previousGain, 1.0) : measuredGain;
    for (int i = 0; i < channels; ++i)
        CopyWithGainRamp(outputs[i], outputs[i], frames, float(previousGain),
                         float((gain - previousGain) / frames));
    previousGain = gain;
}
