#include "effect/EkLimiterAudioEffectPlugin.h"

#include "dsp/FloatKernels.h"

#include <cmath>

EkLimiterAudioEffectPlugin::EkLimiterAudioEffectPlugin() : records(GetNewRecords()) {
    info.parameters = records;
}

void EkLimiterAudioEffectPlugin::UpdateFromParameters() {
    const double root = records[Threshold].EffectiveValue();
    curve.SetType(int(records[Mode].EffectiveValue()), root * root);
}

void EkLimiterAudioEffectPlugin::Process(const float* const* inputs, float* const* outputs, int frames) {
    double wet, wetStep, harmonics, harmonicsStep;
    records[DryWet].TakeRamp(frames, wet, wetStep);
    records[EvenHarmonics].TakeRamp(frames, harmonics, harmonicsStep);
    for (int c = 0; c < channelCount; ++c) {
        for (int i = 0; i < frames; ++i) {
            const double x = inputs[c][i], y = curve.GetValue(x), bend = y - x;
            const double mix = wet + wetStep * i;
            outputs[c][i] = float((y + bend * bend * (harmonics + harmonicsStep * i)) * mix + x * (1 - mix));
        }
        ClampFloats(outputs[c], frames, -1, 1);
    }
    ApplyGain(records[Ceiling], outputs, frames);
    ceilingGain = std::pow(10, records[Ceiling].EffectiveValue() * 0.05);
}
