/*
 * Matches the loudness of a processed sound to that of its input. For each block MeasureInput
 * comes first, then ApplyToOutput with the processed sound; both feed weighted power into running
 * means through Measure. The input passes delay lines on the way, so that the two means cover the
 * same stretch of sound. The square root of their ratio is the gain, which is faded in over the
 * block.
 */
#include "dsp/EkAGCProcessor.h"

#include "dsp/FloatKernels.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr double holdTime = 2;     // seconds
constexpr double quietest = 1e-10; // mean square; below it the output says nothing about loudness
// Power grows with the square of the gain, at most 10000-fold. An output below 1e-10 therefore
// cannot be brought up to an input above 1e-6.
constexpr double lowestGain = 0.01, highestGain = 100;
constexpr int chunk = 256;
} // namespace

void EkAGCProcessor::Prepare(double sampleRate, int newChannels, int newLatency, int largestLatency,
                             double window) {
    channels = std::clamp(newChannels, 1, MaximumChannels);
    weighting = KWeighting(sampleRate);
    for (auto* const states : {inputStates, outputStates})
        for (int i = 0; i < MaximumChannels / 2; ++i) states[i].FreeStates();
    windowFrames = int(window * sampleRate);
    inputMean.SetLength(windowFrames);
    outputMean.SetLength(windowFrames);
    for (int i = 0; i < channels; ++i) delays[i].Reserve(largestLatency);
    latency = 0;
    SetLatency(newLatency);
    holdFrames = int(holdTime * sampleRate);
    // The first block is faded in from nothing.
    previousGain = 0;
}

void EkAGCProcessor::SetLatency(int newLatency) {
    newLatency = std::clamp(newLatency, 0, delays[0].GetLargestLength());
    for (int i = 0; i < channels; ++i) {
        // At latency 0 Measure bypasses the lines, so what they hold is out of date.
        if (latency == 0) delays[i].Clear();
        delays[i].SetLength(newLatency);
    }
    latency = newLatency;
}

void EkAGCProcessor::Measure(const float* const* sound, int count, int frames, bool delayed,
                             EkLoudnessPrefilter* states, EkRunningMean& mean) {
    float first[chunk], second[chunk], sum[chunk];
    // Divides by all channels, also those left out as silent, which lowers the mean as their zeros
    // would.
    const float share = 1 / float(channels);
    for (int done = 0; done < frames; done += chunk) {
        const int now = std::min(frames - done, chunk);
        for (int c = 0; c < count; c += 2) {
            const bool both = c + 1 < count;
            float* const weighted[] = {first, both ? second : nullptr};
            const float* source[] = {sound[c] + done, both ? sound[c + 1] + done : nullptr};
            for (int i = 0; i < 1 + both && delayed; ++i) {
                delays[c + i].Process(source[i], weighted[i], now);
                // The delayed sound lies in the scratch buffer, and the filter then works on it in
                // place.
                source[i] = weighted[i];
            }
            weighting.Process(states[c / 2], source, weighted, now);
            MultiplyFloats(first, first, first, now);
            if (both) {
                MultiplyFloats(second, second, second, now);
                MixFloats(first, first, share, second, share, now);
            } else if (channels > 1) {
                ScaleFloats(first, now, share);
            }
            if (c == 0)
                std::copy_n(first, now, sum);
            else
                AddFloats(sum, first, now);
        }
        mean.AddBlock(sum, now);
    }
}

void EkAGCProcessor::MeasureInput(const float* const* inputs, int frames, int sounding) {
    Measure(inputs, std::min(channels, sounding), frames, latency > 0, inputStates, inputMean);
}

void EkAGCProcessor::ApplyToOutput(float* const* outputs, int frames, int sounding) {
    // The ramp below divides by the number of frames.
    if (frames < 1) return;
    const int count = std::min(channels, sounding);
    // Measured before the gain is applied, so the gain does not influence its own measurement.
    Measure(outputs, count, frames, false, outputStates, outputMean);
    const double power = outputMean.GetMean();
    const bool isSilent = power < quietest;
    // No gain makes up for an output that is switched off. Afterwards it seems too quiet until it has sounded
    // for as long as the mean goes back.
    if (isSilent && inputMean.GetMean() > quietest * highestGain * highestGain)
        holdFrames = std::max(holdFrames, windowFrames);
    // Means of 0.04 before and 0.01 after give a gain of 2, which is cut to 1 during the hold.
    // Silence gets 1, which also avoids a division by zero.
    measuredGain = isSilent ? 1 : std::clamp(std::sqrt(inputMean.GetMean() / power), lowestGain, highestGain);
    if (holdFrames > 0) {
        holdFrames -= frames;
        measuredGain = std::min(measuredGain, 1.0);
    }
    // Sound that comes back after a pause begins no louder than it was before.
    const double gain = isSilent && previousGain > 0 ? std::min(previousGain, 1.0) : measuredGain;
    for (int i = 0; i < count; ++i)
        CopyWithGainRamp(outputs[i], outputs[i], frames, float(previousGain),
                         float((gain - previousGain) / frames));
    // The next ramp starts here, so the gain does not jump between blocks.
    previousGain = gain;
}
