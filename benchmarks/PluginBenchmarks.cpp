/*
 * Times what ProcessAudio costs around an effect that only copies two channels, in blocks of 64
 * and of 512 frames, beside a low-pass filter of one section. Both sides handle 1000 blocks of
 * both channels, and the effect's way may take at most half the filter's time before Compare marks
 * it.
 */
#include "Benchmark.h"
#include "dsp/EkAudioFilters.h"
#include "plugin/EkAudioPlugin.h"

#include <algorithm>
#include <cmath>

namespace {

struct EmptyEffect : EkAudioPlugin {
    EmptyEffect() {
        for (int i = 0; i < 2; ++i) {
            inputChannelNames.Add(u"In");
            outputChannelNames.Add(u"Out");
        }
    }
    void Process(const float* const* inputs, float* const* outputs, int frames) override {
        for (int i = 0; i < 2; ++i) std::copy_n(inputs[i], frames, outputs[i]);
    }
};

// What the road through the plug-in costs without an effect, beside the smallest filter.
const Benchmark emptyEffect("plugin.EmptyEffect", [] {
    for (const int frames : {64, 512}) {
        EmptyEffect plugin;
        plugin.SetBlockSetup(frames, false);
        plugin.InitProcessing();
        std::vector<float> left(size_t(frames), 0.25f), right = left, filtered = left;
        float* channels[EkAudioPlugin::slotCount] = {left.data(), right.data()};
        EkAudioFilters::Filter section;
        section.SetParameters(EkFilterType::LowPass, 0, 1000, 48000, 0.7);
        EkIIRFilter state;
        constexpr int blocks = 1000;
        Compare(
            frames == 64 ? "64 frames, one section for each channel" : "512 frames", 0.5,
            [&] {
                for (int i = 0; i < blocks; ++i) plugin.ProcessAudio(channels, channels, frames, true);
            },
            [&] {
                // FilterChannel takes one channel, ProcessAudio both, so twice the calls make the
                // same number of samples.
                for (int i = 0; i < 2 * blocks; ++i)
                    FilterChannel(&section, &state, 1, left.data(), filtered.data(), frames);
            });
    }
});

} // namespace
