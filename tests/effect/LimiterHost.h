/*
 * Runs the plugin on sound held in memory, in place of a real host. The constructor of LimiterHost
 * ties the plugin to itself and prepares it, then Run cuts a sound into blocks and lets the plugin
 * overwrite them. The noise and the measure for clicks are here for the tests to share.
 */
#pragma once

#include "effect/EkHarvonelAudioEffectPlugin.h"

#include <cmath>
#include <random>
#include <vector>

// The seed is fixed, so the same length and level give the same noise again. The two channels
// differ from each other.
inline std::vector<std::vector<float>> MakeNoise(int frames, float level) {
    std::mt19937 random(1);
    std::uniform_real_distribution<float> draw(-level, level);
    std::vector<std::vector<float>> sound(2, std::vector<float>(size_t(frames)));
    for (auto& channel : sound)
        for (float& sample : channel) sample = draw(random);
    return sound;
}

// Runs the limiter as a host does.
struct LimiterHost : EkAudioPluginAdapter {
    using Sound = std::vector<std::vector<float>>; // [channel]

    explicit LimiterHost(double rate = 48000, int block = 512) : block(block) {
        plugin.hostAdapter = this;
        plugin.SetSampleRate(rate);
        plugin.SetBlockSetup(block, false);
        plugin.InitProcessing();
    }

    // Changes the sound in place.
    void Run(Sound& sound) {
        const int frames = int(sound[0].size());
        for (int start = 0; start < frames; start += block) {
            // Slots without a channel stay null. The last block may be shorter: 1000 frames in
            // blocks of 512 make 512 and 488.
            float* pointers[EkAudioPlugin::slotCount] = {};
            for (size_t c = 0; c < sound.size(); ++c) pointers[c] = sound[c].data() + start;
            plugin.ProcessAudio(pointers, pointers, std::min(block, frames - start), true);
        }
    }

    void SendAutomation(int32_t, double) noexcept override { ++toldValues; }
    void GenerateMIDIEvent(int32_t, const uint8_t*) noexcept override {}
    void ReportLatency() noexcept override { toldLatency = plugin.GetTotalLatency(); }

    EkHarvonelAudioEffectPlugin plugin;
    int block;
    std::atomic<int> toldLatency{0}, toldValues{0};
};

// The most that the sound turns from one sample to the next: a click in a slow tone.
inline double GetSharpestBend(const std::vector<float>& sound) {
    // A straight slope counts as 0, a sudden step of 0.01 as 0.01.
    double sharpest = 0;
    for (size_t i = 2; i < sound.size(); ++i)
        sharpest = std::max(sharpest, std::fabs(double(sound[i]) - 2 * sound[i - 1] + sound[i - 2]));
    return sharpest;
}
