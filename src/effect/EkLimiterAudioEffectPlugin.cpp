#include "effect/EkLimiterAudioEffectPlugin.h"

#include "dsp/FloatKernels.h"

#include <algorithm>

namespace {

constexpr int pieceLength = 256; // frames that are bent at once

// A factor that moves by the frame.
struct Ramp {
    float start, step;
    float At(int frame) const { return start + step * float(frame); }
    Ramp From(int frame) const { return {At(frame), step}; }
};

// Leaves the result in `bent`. Even harmonics are the square of what the curve took away, up to full scale:
// beyond, they would turn the sound over.
void Mix(const float* __restrict dry, float* __restrict bent, int frames, Ramp wet, Ramp harmonics) {
    for (int i = 0; i < frames; ++i) {
        const float taken = std::clamp(bent[i] - dry[i], -1.0f, 1.0f), share = wet.At(i);
        bent[i] = (bent[i] + taken * taken * harmonics.At(i)) * share + dry[i] * (1 - share);
    }
}

} // namespace

EkLimiterAudioEffectPlugin::EkLimiterAudioEffectPlugin() : records(GetNewRecords()) {
    info.parameters = records;
    info.flags |= EkPluginInfo::OwnContainer;
}

void EkLimiterAudioEffectPlugin::SetProcessingFormat(int channels, double rate) {
    EkAudioEffectPlugin::SetProcessingFormat(channels, rate);
    started = false;
}

void EkLimiterAudioEffectPlugin::UpdateFromParameters() {
    if (started && !fading) previousCurve = curve;
    fading = started;
    const double root = records[Threshold].EffectiveValue();
    curve.SetType(int(records[Mode].EffectiveValue()), root * root);
}

void EkLimiterAudioEffectPlugin::Process(const float* const* inputs, float* const* outputs, int frames) {
    const auto takeRamp = [&](Parameter which) {
        double start, step;
        records[which].TakeRamp(frames, start, step);
        return Ramp{float(start), float(step)};
    };
    const Ramp wet = takeRamp(DryWet), harmonics = takeRamp(EvenHarmonics);
    const float share = 1 / float(frames), oldCeiling = ceiling.GetFactor();
    ceiling.Reset(records[Ceiling].EffectiveValue());
    const float from = started ? oldCeiling : ceiling.GetFactor();
    const Ramp height{from, (ceiling.GetFactor() - from) * share};
    float bent[pieceLength], before[pieceLength];
    for (int start = 0; start < frames; start += pieceLength) {
        const int count = std::min(frames - start, pieceLength);
        for (int c = 0; c < channelCount; ++c) {
            const float* const dry = inputs[c] + start;
            curve.Process(dry, bent, count);
            if (fading) {
                previousCurve.Process(dry, before, count);
                FadeFloats(bent, before, count, float(start) * share, share);
            }
            Mix(dry, bent, count, wet.From(start), harmonics.From(start));
            ClampFloats(bent, count, -1, 1);
            CopyWithGainRamp(outputs[c] + start, bent, count, height.At(start), height.step);
        }
    }
    started = true;
    fading = false;
}
