#pragma once

#include "effect/EkHarvonelAudioEffectPlugin.h"

#include <vector>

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
            float* pointers[EkAudioPlugin::slotCount] = {};
            for (size_t c = 0; c < sound.size(); ++c) pointers[c] = sound[c].data() + start;
            plugin.ProcessAudio(pointers, pointers, std::min(block, frames - start), true);
        }
    }

    void SendAutomation(int32_t, double) noexcept override {}
    void GenerateMIDIEvent(int32_t, const uint8_t*) noexcept override {}
    void ReportLatency() noexcept override { toldLatency = plugin.GetTotalLatency(); }

    EkHarvonelAudioEffectPlugin plugin;
    int block;
    std::atomic<int> toldLatency{0};
};
