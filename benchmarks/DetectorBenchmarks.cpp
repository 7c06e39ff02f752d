/*
 * Times the limiting detector over two channels of noise against the curve written out sample by
 * sample. Each case takes its settings from GetLimitingSettings and keeps one follower and two
 * plain detectors through its runs, so their levels carry on from block to block. Only the sound
 * is fresh each time: both sides copy the same noise first and then work on it in place.
 */
#include "Benchmark.h"
#include "LimitingSettings.h"

#include "dsp/EkDynamicsProcessorFollower.h"
#include "dsp/FlushDenormals.h"

#include <cmath>
#include <random>

namespace {

constexpr int frames = 512;

// Noise that swells to full scale and falls again.
struct Noise {
    float left[frames], right[frames];

    explicit Noise(float level) {
        std::mt19937 random(5);
        for (int i = 0; i < frames; ++i) {
            const float swell = level * std::sin(float(i) / frames * 3.14f);
            left[i] = (float(random()) / 2147483648.0f - 1) * swell;
            right[i] = (float(random()) / 2147483648.0f - 1) * swell;
        }
    }
};

// A detector as its formulas read: a level to the power of its release, then the curve, sample by sample.
struct PlainDetector {
    // The release closes the gap to the input, taken in logarithms, by a factor of e in 1 ms: 48
    // samples at 48 kHz, so about 0.979 for each.
    double level = 1e-15, attack, release = std::exp(-1 / (0.001 * 48000)), threshold = std::sqrt(0.75);

    void Process(float* samples) {
        for (int i = 0; i < frames; ++i) {
            // The tiny addition keeps silence away from zero, where limited / root would be 0 / 0.
            const double input = std::abs(samples[i]) + 1e-15;
            level = input > level ? input + (level - input) * attack
                                  : std::pow(input, 1 - release) * std::pow(level, release);
            // Up to half the threshold nothing changes; from one and a half times on, way is 1 and
            // limited stays at the threshold. At the threshold itself way is 0.5, so limited is
            // 0.875 of it.
            const double root = std::sqrt(level), way = std::min(std::max(root / threshold - 0.5, 0.0), 1.0);
            const double limited = root < threshold / 2 ? root : threshold * (0.5 + way - way * way / 2);
            samples[i] *= float(limited / root * (limited / root));
        }
    }
};

const Benchmark detector("dsp.Detector", [] {
    const FlushDenormals flush;
    struct Case {
        const char* name;
        double attack, most;
        bool clean;
        float level;
    };
    for (const auto& [name, attack, most, clean, level] : {Case{"attack 0", 0, 0.2, false, 1},
                                                           {"attack 0, clean", 0, 0.25, true, 1},
                                                           {"attack 0, quiet", 0, 0.12, false, 0.1f},
                                                           {"attack 5 ms", 0.005, 0.9, false, 1}}) {
        EkDynamicsProcessorFollower::EkSettings settings = GetLimitingSettings(attack);
        if (clean) settings.curve.points[1].flags = EkEnvelopePoint::LockSides;
        EkDynamicsProcessorFollower follower;
        follower.SetFormat(48000, 2, frames);
        follower.Configure(settings);

        const Noise noise(level);
        // 0.005 s gives exp(-1 / 240), about 0.996; an attack of 0 must not reach the division.
        const double keep = attack > 0 ? std::exp(-1 / (attack * 48000)) : 0;
        PlainDetector left{.attack = keep}, right{.attack = keep};
        Noise ours = noise, theirs = noise;
        Compare(
            name, most,
            [&] {
                ours = noise;
                float* const sound[] = {ours.left, ours.right};
                follower.Process(sound, sound, frames);
            },
            [&] {
                theirs = noise;
                left.Process(theirs.left);
                right.Process(theirs.right);
            });
    }
});

} // namespace
