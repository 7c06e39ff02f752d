/*
 * Measures two complete engines on blocks of stereo noise. The band is set against a bare detector
 * with the same attack, so the ratio shows what everything around that detector adds; the limiter
 * is set against its shaping formula in a plain loop. All of them read the same input and write to
 * a separate output, so the input stays as it was for the next run.
 */
#include "Benchmark.h"
#include "LimitingSettings.h"

#include "dsp/FlushDenormals.h"
#include "effect/EkDynamicsAudioEffectPlugin.h"
#include "effect/EkLimiterAudioEffectPlugin.h"

#include <algorithm>
#include <cmath>
#include <random>

namespace {

constexpr int frames = 512;

// Stereo noise that swells to full scale, and where it goes.
struct Sound {
    float input[2][frames], output[2][frames];
    // These point into the object itself. A copied Sound would still point to the arrays of the
    // first, so it is handed on by reference.
    const float* const inputs[2] = {input[0], input[1]};
    float* const outputs[2] = {output[0], output[1]};

    Sound() {
        std::mt19937 random(5);
        for (float* const channel : {input[0], input[1]})
            for (int i = 0; i < frames; ++i)
                channel[i] = (float(random()) / 2147483648.0f - 1) * std::sin(float(i) / frames * 3.14f);
    }
};

// What remains of a band without everything around its detector.
void RunDetector(EkDynamicsProcessorFollower& follower, Sound& sound) {
    // The follower works in place, so the input goes to the output first and is kept.
    for (int c = 0; c < 2; ++c) std::copy_n(sound.input[c], frames, sound.output[c]);
    follower.Process(sound.outputs, sound.outputs, frames);
}

const Benchmark band("effect.Band", [] {
    using Engine = EkDynamicsAudioEffectPlugin;
    const FlushDenormals flush;
    Sound sound;
    const struct {
        const char* name;
        double attack, saturation, most;
    } cases[] = {{"as new", 0, 0, 1.2}, {"saturated", 0, 0.5, 1.8}, {"attack 5 ms", 0.005, 0, 1.2}};
    for (const auto& row : cases) {
        Engine engine;
        // The settings are made before ApplyProcessingFormat, ahead of the first block.
        engine.records[Engine::Attack].SetValue(row.attack);
        engine.records[Engine::Saturation].SetValue(row.saturation);
        engine.SetThresholdOffset(-2.5, 1);
        engine.ApplyProcessingFormat(2, 48000);
        EkDynamicsProcessorFollower::EkSettings settings = GetLimitingSettings(row.attack);
        EkDynamicsProcessorFollower follower;
        follower.SetFormat(48000, 2, frames);
        follower.Configure(settings);
        Compare(
            row.name, row.most, [&] { engine.Process(sound.inputs, sound.outputs, frames); },
            [&] { RunDetector(follower, sound); });
    }
});

// Against the formula, sample by sample.
const Benchmark master("effect.Master", [] {
    const FlushDenormals flush;
    Sound sound;
    EkLimiterAudioEffectPlugin engine;
    engine.ApplyProcessingFormat(2, 48000);
    Compare(
        "as new", 0.65, [&] { engine.Process(sound.inputs, sound.outputs, frames); },
        [&] {
            for (int c = 0; c < 2; ++c)
                for (int i = 0; i < frames; ++i) {
                    // For x = 0.5 the sine gives 0.707. Half the squared difference adds 0.021,
                    // and 0.2 of that sum with 0.8 of x makes about 0.546.
                    const float x = sound.input[c][i], y = std::sin(1.5707963f * std::clamp(x, -1.0f, 1.0f));
                    const float mixed = (y + (y - x) * (y - x) * 0.5f) * 0.2f + x * 0.8f;
                    sound.output[c][i] = std::clamp(mixed, -1.0f, 1.0f);
                }
        });
});

} // namespace
