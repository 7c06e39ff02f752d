/*
 * Measures what watching and drawing sound costs. Two equal limiters play the same noise, one with
 * counters attached to its meters and one without, so their ratio is the price of metering. The
 * second benchmark draws a long recording into a small picture and compares this with one search
 * for the peak of the same samples.
 */
#include "Benchmark.h"

#include "dsp/FloatKernels.h"
#include "dsp/FlushDenormals.h"
#include "effect/LimiterHost.h"
#include "graphs/EkAudioImageGraph.h"
#include "graphs/meters/MeterCounter.h"

#include <cmath>
#include <memory>
#include <random>

namespace {

constexpr int frames = 512;
constexpr double rate = 48000;

// Stereo noise with swells, as loud as a mix.
LimiterHost::Sound MakeSound() {
    std::mt19937 random(5);
    // 32 blocks of 512 frames, about a third of a second for each run.
    LimiterHost::Sound sound(2, std::vector<float>(32 * frames));
    for (std::vector<float>& channel : sound)
        for (size_t i = 0; i < channel.size(); ++i)
            channel[i] = (float(random()) / 2147483648.0f - 1) * std::sin(float(i) / 5000) / 2;
    return sound;
}

// What an open editor costs the sound: the limiter with all its meters, against the same without.
const Benchmark meters("graphs.Meters", [] {
    using Plugin = EkHarvonelAudioEffectPlugin;
    constexpr int count = Plugin::FirstBandMeter + Plugin::MaximumBands;
    const FlushDenormals flush;
    const LimiterHost::Sound sound = MakeSound();
    const auto play = [&](LimiterHost& host) {
        // Run gets a copy, so the sound stays the same for the next one. Both sides pay for the
        // copy.
        LimiterHost::Sound played = sound;
        host.Run(played);
    };
    const struct {
        const char* name;
        int bands, withLoudness;
        double most;
    } cases[] = {{"one of ten with loudness", 6, 1, 1.2},
                 {"ten with loudness", 6, count, 1.4},
                 {"ten with loudness, new instance", 0, count, 1.4}};
    for (const auto& row : cases) {
        LimiterHost watched(rate, frames), alone(rate, frames);
        // 0 bands in a row means that both hosts keep the count they were created with.
        for (LimiterHost* const host : {&watched, &alone})
            if (row.bands > 0) host->plugin.SetBandCount(row.bands);
        std::unique_ptr<MeterCounter> counters[count];
        for (int i = 0; i < count; ++i) {
            // Either every counter measures loudness or only that of the output does; all ten are
            // attached in both cases.
            const bool measures = row.withLoudness == count || i == Plugin::OutputMeter;
            counters[i] = std::make_unique<MeterCounter>(rate, measures);
            watched.plugin.SetMeter(i, counters[i].get());
        }
        Compare(
            row.name, row.most, [&] { play(watched); }, [&] { play(alone); });
        // The counters are declared after the hosts and so go first. Without this the limiter
        // would be left with pointers to destroyed counters.
        for (int i = 0; i < count; ++i) watched.plugin.SetMeter(i, nullptr);
    }
});

// Each step of the zoom draws the recording anew.
const Benchmark waveform("graphs.Waveform", [] {
    EkAudioSampleBuffer recording;
    // 600 seconds are 28.8 million frames for each channel, drawn into a picture 800 pixels wide.
    recording.channels.assign(2, std::vector<float>(size_t(rate) * 600));
    // A sawtooth that repeats after 977 samples and runs from -0.5 to just below 0.5.
    for (std::vector<float>& channel : recording.channels)
        for (size_t i = 0; i < channel.size(); ++i) channel[i] = float(i % 977) / 977 - 0.5f;
    EkBitmap picture(800, 200);
    AudioImage image;
    // The index of the last frame itself, hence the count less one.
    image.lastFrame = recording.GetFrameCount() - 1;
    float highest = 0;
    Compare(
        "ten minutes, against their peak", 8, [&] { RenderAudioImage(recording, picture, image); },
        [&] {
            for (const std::vector<float>& channel : recording.channels)
                highest += MaxFloats(channel.data(), int(channel.size()));
        });
});

} // namespace
