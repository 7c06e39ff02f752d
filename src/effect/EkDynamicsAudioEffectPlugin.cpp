#include "effect/EkDynamicsAudioEffectPlugin.h"

#include "dsp/FloatKernels.h"
#include "foundation/Rounding.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int longestBlock = 1024;
constexpr int spareDelay =
    16; // samples that a band may wait longer, to make the host's latency a whole number

constexpr double crisp = 0; // the first character

} // namespace

EkDynamicsAudioEffectPlugin::EkDynamicsAudioEffectPlugin() : records(GetNewRecords()) {
    info.parameters = records;
    info.flags |= EkPluginInfo::PublishesGains;
    info.maximumBlock = longestBlock;
    detection.curve.points.resize(3);
    detection.link = 0;
}

void EkDynamicsAudioEffectPlugin::SetThresholdOffset(double decibels, double factor) {
    if (decibels == thresholdOffset && factor == thresholdFactor) return;
    thresholdOffset = decibels;
    thresholdFactor = factor;
    MarkChanged();
}

void EkDynamicsAudioEffectPlugin::SetSettings(const DynamicsSettings& newSettings) {
    settings = newSettings;
    follower.SetOptions(settings.detector);
    MarkChanged();
}

void EkDynamicsAudioEffectPlugin::StoreSettings(const EkStoreContext& context) {
    DynamicsSettings stored = settings; // saving writes into it, too
    stored.Store(context);
    if (!context.saving) SetSettings(stored);
}

void EkDynamicsAudioEffectPlugin::SetProcessingFormat(int channels, double rate) {
    channels = std::clamp(channels, 0, EkDynamicsProcessorFollower::MaximumChannels);
    EkAudioEffectPlugin::SetProcessingFormat(channels, rate);
    longestDelay = int(records[Attack].maximum * records[LookAhead].maximum * rate) + spareDelay;
    delays.assign(size_t(channels), {});
    for (LatencyDelay& channel : delays) {
        auto room = LatencyDelay::Allocate(longestDelay, longestBlock);
        channel.Exchange(room);
    }
    soundPoint.Reset(rate);
    detectorPoint.Reset(rate);
    follower.SetFormat(rate, channels, longestBlock);

    memory.assign(size_t(2 * channels + 2) * longestBlock, 0.0f);
    float* next = memory.data();
    const auto take = [&] { return std::exchange(next, next + longestBlock); };
    for (int c = 0; c < channels; ++c) {
        ahead[c] = take();
        unprocessed[c] = take();
    }
    scratch = take();
    bent = take();
    started = false;
}

void EkDynamicsAudioEffectPlugin::UpdateFromParameters() {
    if (sampleRate <= 0) return;
    const auto value = [&](Parameter which) { return records[which].EffectiveValue(); };
    const double threshold = thresholdFactor * std::pow(10, (value(Threshold) + thresholdOffset) * 0.05);
    detection.attack = value(Attack);
    detection.release = value(Release);
    detection.attackShape = settings.attackShape;
    detection.releaseShape = settings.releaseShape;
    detection.outputGain = std::pow(10, value(OutputGain) * 0.05);
    detection.curveDomain = TransferCurve::Domain(int(value(Mode)));

    // Straight up to the threshold, then level, with a knee between.
    EkEnvelopePoint& knee = detection.curve.points[1];
    EkEnvelopePoint& end = detection.curve.points[2];
    knee.x = knee.y = end.y = threshold;
    knee.smoothingLeft = knee.smoothingRight = value(KneeSize);
    knee.flags = EkEnvelopePoint::LockSides;
    if (value(Character) == crisp) knee.flags |= EkEnvelopePoint::Proportional;
    end.x = std::max(1.0, threshold);
    follower.Configure(detection);

    saturation = {float(value(Saturation)), float(threshold)};
    lookAhead = GetLatency();
}

int EkDynamicsAudioEffectPlugin::GetLatency() const {
    return ToInteger(
        RoundHalfUp(records[Attack].EffectiveValue() * records[LookAhead].EffectiveValue() * sampleRate));
}

void EkDynamicsAudioEffectPlugin::Process(const float* const* inputs, float* const* outputs, int frames) {
    if (!started) {
        previousSaturation = saturation;
        previousOutput = output;
        started = true;
    }
    for (int c = 0; c < channelCount; ++c) delays[size_t(c)].Write(inputs[c], frames);
    const float* const* const heard = ReadDelays(inputs, outputs, frames);

    const bool mixes = output != Output::Processed || previousOutput != Output::Processed;
    for (int c = 0; c < channelCount && mixes; ++c) std::copy_n(outputs[c], frames, unprocessed[c]);

    follower.Process(heard, outputs, frames, channelCount);
    for (int c = 0; c < channelCount; ++c) {
        Saturate(outputs[c], frames);
        if (mixes) MixOutput(outputs[c], unprocessed[c], frames);
    }
    previousSaturation = saturation;
    previousOutput = output;
}

void EkDynamicsAudioEffectPlugin::PublishGains() {
    for (int c = 0; c < channelCount; ++c) {
        info.gains[c] = std::min(follower.GetMeterGain(c), 1.0);
        info.levels[c] = follower.GetMeterLevel(c);
    }
}

// Gives what the detector hears.
const float* const* EkDynamicsAudioEffectPlugin::ReadDelays(const float* const* inputs, float* const* outputs,
                                                            int frames) {
    const int whole = std::min(delay < 0 ? lookAhead : delay, longestDelay);
    soundPoint.MoveTo(whole);
    detectorPoint.MoveTo(std::max(whole - lookAhead, 0));
    const bool same = soundPoint == detectorPoint;
    const std::span<const LatencyDelay> sounding(delays.data(), size_t(channelCount));
    if (!same) detectorPoint.Read(sounding, ahead, scratch, frames);
    if (inputs != outputs || !soundPoint.IsNow()) soundPoint.Read(sounding, outputs, scratch, frames);
    if (!same) return ahead;
    detectorPoint = soundPoint;
    return outputs;
}

void EkDynamicsAudioEffectPlugin::Saturate(float* samples, int frames) {
    const auto apply = [&](const SaturationAmount& wanted, float* sound) {
        if (wanted.share == 0) return;
        CopyScaledFloats(bent, sound, frames, 1 / wanted.limit);
        saturationCurve.Process(bent, bent, frames);
        MixFloats(sound, sound, 1 - wanted.share, bent, wanted.share * wanted.limit, frames);
    };
    const bool fades = saturation != previousSaturation;
    if (fades) {
        std::copy_n(samples, frames, scratch);
        apply(previousSaturation, scratch);
    }
    apply(saturation, samples);
    if (fades) FadeFloats(samples, scratch, frames, 0, 1 / float(frames));
}

void EkDynamicsAudioEffectPlugin::MixOutput(float* processed, float* delayed, int frames) {
    const auto ramp = [&](float* sound, Output which) {
        const float from = previousOutput == which, to = output == which;
        CopyWithGainRamp(sound, sound, frames, from, (to - from) / float(frames));
    };
    ramp(processed, Output::Processed);
    ramp(delayed, Output::Delayed);
    AddFloats(processed, delayed, frames);
}
