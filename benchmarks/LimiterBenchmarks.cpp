/*
 * Times the limiter's class, with no plug-in format around it, against a foreign compressor and
 * against itself with smaller blocks or silence. Noise makes the sound and keeps the place in it,
 * Limiter and Peer drive their plug-in with it, and one Play of either is 4096 frames, so
 * Compare's ratios need no scaling. AgainstPeer builds a fresh pair for each setting.
 */
#include "Benchmark.h"
#include "Plugin.h"

#include "dsp/FlushDenormals.h"
#include "effect/EkHarvonelAudioEffectPlugin.h"

#include <cmath>
#include <random>

namespace {

constexpr double rate = 48000;
// 93 * 512 = 47616, a multiple of 64 too: blocks of either size end exactly here, so `place`
// returns to 0 and no block runs past the end.
constexpr int second = 48000 / 512 * 512;

// Stereo noise that swells to -1 dB within a second, over and over.
struct Noise {
    std::vector<float> channels[2], outputs[2];
    int place = 0;

    explicit Noise(double level = 0.891) {
        // The fixed seed gives all instances the same noise. random() / 2^31 - 1 lies from -1 to
        // just below 1; a level of 0 leaves silence.
        std::mt19937 random(3);
        for (int c = 0; c < 2; ++c) {
            for (int i = 0; i < second; ++i)
                channels[c].push_back(float((random() / 2147483648.0 - 1) * level * i / second));
            outputs[c].resize(size_t(second));
        }
    }

    // Gives the next block to `process`, with 128 pointers each.
    template <class Process> void Play(int frames, Process&& process) {
        const float* inputs[128] = {&channels[0][size_t(place)], &channels[1][size_t(place)]};
        float* results[128] = {&outputs[0][size_t(place)], &outputs[1][size_t(place)]};
        process(inputs, results, frames);
        place = (place + frames) % second;
    }
};

struct Limiter {
    explicit Limiter(int frames = 512, double level = 0.891) : frames(frames), noise(level) {
        plugin.SetSampleRate(rate);
        plugin.SetBlockSetup(frames, false);
        plugin.InitProcessing();
    }
    // A tenth of a second or so.
    void Play() {
        // 8 blocks of 512 or 64 of 64, the same 4096 frames.
        for (int i = 0; i < 8 * 512; i += frames)
            noise.Play(frames, [&](const float* const* inputs, float* const* outputs, int count) {
                plugin.ProcessAudio(inputs, outputs, count, true);
            });
    }

    EkHarvonelAudioEffectPlugin plugin;
    const int frames;
    Noise noise;
};

// A compressor of three bands that others use.
struct Peer {
    Peer() : plugin(LoadVst2("/usr/lib/vst/ZaMultiCompX2-vst.so")) { plugin->Start(rate, 512); }
    void Play() {
        for (int i = 0; i < 8; ++i)
            noise.Play(512, [&](const float* const* inputs, float* const* outputs, int count) {
                plugin->Process(inputs, outputs, count);
            });
    }

    std::unique_ptr<Plugin> plugin;
    Noise noise;
};

void AgainstPeer(const char* what, double most,
                 const std::function<void(EkHarvonelAudioEffectPlugin&)>& change) {
    const FlushDenormals flush;
    Limiter limiter;
    // The constructor has already called InitProcessing, so a change that needs it again calls it
    // itself, as the one for the attack does.
    change(limiter.plugin);
    Peer peer;
    Compare(
        what, most, [&] { limiter.Play(); }, [&] { peer.Play(); });
}

const Benchmark peer("limiter.BesideAPeer", [] {
    AgainstPeer("as new", 1.5, [](auto&) {});
    AgainstPeer("six bands", 3, [](auto& plugin) { plugin.SetBandCount(6); });
    AgainstPeer("attack 5 ms", 3, [](auto& plugin) {
        for (auto& band : plugin.bands)
            band.engine->records[EkDynamicsAudioEffectPlugin::Attack].SetValue(0.005);
        plugin.InitProcessing();
    });
    AgainstPeer("linear phase", 3, [](auto& plugin) {
        plugin.SetCrossover({EkCrossoverType::Slope24, true});
    });
});

const Benchmark blocks("limiter.Blocks", [] {
    Limiter small(64), usual, silent(512, 0);
    Compare(
        "64 frames beside 512", 1.3, [&] { small.Play(); }, [&] { usual.Play(); });
    Compare(
        "silence beside noise", 1, [&] { silent.Play(); }, [&] { usual.Play(); });
});

} // namespace
