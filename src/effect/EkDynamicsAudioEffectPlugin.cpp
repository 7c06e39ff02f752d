#include "effect/EkDynamicsAudioEffectPlugin.h"

#include "foundation/Rounding.h"

#include <cmath>
#include <numbers>

namespace {

constexpr int longestBlock = 1024;

} // namespace

EkDynamicsAudioEffectPlugin::EkDynamicsAudioEffectPlugin() : records(GetNewRecords()) {
    info.parameters = records;
    info.flags |= EkPluginInfo::PublishesGains;
    info.maximumBlock = longestBlock;
    settings.curve.points.resize(3);
    settings.link = 0;
}

void EkDynamicsAudioEffectPlugin::SetProcessingFormat(int channels, double rate) {
    EkAudioEffectPlugin::SetProcessingFormat(channels, rate);
    follower.SetFormat(rate, channels, longestBlock);
    detector.assign(size_t(channels * longestBlock), 0.0f);
    rings.assign(size_t(channels), {});
    for (LatencyDelay& ring : rings) {
        auto memory = LatencyDelay::Allocate(
            int(records[Attack].maximum * records[LookAhead].maximum * rate) + 1, longestBlock);
        ring.Exchange(memory);
    }
}

void EkDynamicsAudioEffectPlugin::SetThresholdOffset(double decibels, double factor) {
    if (decibels == thresholdOffset && factor == thresholdFactor) return;
    thresholdOffset = decibels;
    thresholdFactor = factor;
    MarkChanged();
}

void EkDynamicsAudioEffectPlugin::UpdateFromParameters() {
    if (sampleRate <= 0) return;
    const auto value = [&](Parameter which) { return records[which].EffectiveValue(); };
    settings.attack = value(Attack);
    settings.release = value(Release);
    settings.threshold = thresholdFactor * std::pow(10, (value(Threshold) + thresholdOffset) * 0.05);
    settings.curveDomain = TransferCurve::Domain(int(value(Mode)));

    // Straight up to the threshold, then level, with a knee between.
    EkEnvelopePoint& knee = settings.curve.points[1];
    EkEnvelopePoint& end = settings.curve.points[2];
    knee.x = knee.y = end.y = settings.threshold;
    knee.smoothingLeft = knee.smoothingRight = value(KneeSize);
    knee.flags = EkEnvelopePoint::LockSides | (value(Character) != 0 ? 0 : EkEnvelopePoint::Proportional);
    end.x = std::max(1.0, settings.threshold);
    follower.Configure(settings);
}

int EkDynamicsAudioEffectPlugin::GetLatency() const {
    return ToInteger(
        RoundHalfUp(records[Attack].EffectiveValue() * records[LookAhead].EffectiveValue() * sampleRate));
}

void EkDynamicsAudioEffectPlugin::Process(const float* const* inputs, float* const* outputs, int frames) {
    const int total = GetDelay(), ahead = std::min(GetLatency(), total);
    const float* heard[EkDynamicsProcessorFollower::MaximumChannels];
    for (int c = 0; c < channelCount; ++c) {
        LatencyDelay& ring = rings[size_t(c)];
        float* const level = detector.data() + c * longestBlock;
        ring.Write(inputs[c], frames);
        ring.SetLatency(total - ahead);
        ring.Read(level, frames);
        heard[c] = level;
    }
    ReadDelayed(outputs, frames);
    follower.Process(heard, outputs, frames);
    ApplyGain(records[OutputGain], outputs, frames);

    const double amount = records[Saturation].EffectiveValue(), limit = settings.threshold;
    for (int c = 0; c < channelCount; ++c) {
        for (int i = 0; i < frames && amount > 0; ++i) {
            const double x = outputs[c][i], bent = std::clamp(x / limit, -1.0, 1.0);
            outputs[c][i] = float(x + amount * (limit * std::sin(bent * std::numbers::pi / 2) - x));
        }
        info.gains[c] = std::min(follower.GetMeterGain(c), 1.0);
        context->gains[c] = std::min(context->gains[c], info.gains[c]);
    }
}

void EkDynamicsAudioEffectPlugin::ReadDelayed(float* const* outputs, int frames) {
    for (int c = 0; c < channelCount; ++c) {
        rings[size_t(c)].SetLatency(GetDelay());
        rings[size_t(c)].Read(outputs[c], frames);
    }
}
