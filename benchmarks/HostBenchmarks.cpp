#include "Benchmark.h"
#include "Plugin.h"
#include "effect/EkHarvonelAudioEffectPlugin.h"

#include <algorithm>

namespace {

// What the way through a plug-in format costs, beside the same plug-in driven directly.
const Benchmark adapters("host.Adapters", [] {
    constexpr int frames = 64, blocks = 200;
    float left[frames], right[frames], outLeft[frames], outRight[frames];
    std::fill_n(left, frames, 0.25f);
    std::fill_n(right, frames, 0.25f);
    const float* const inputs[EkAudioPlugin::slotCount] = {left, right};
    float* const outputs[EkAudioPlugin::slotCount] = {outLeft, outRight};

    const auto direct = EkHarvonelAudioEffectPlugin::Create({});
    direct->SetSampleRate(48000);
    direct->SetBlockSetup(frames, false);
    direct->SetChannelCounts(2, 2);
    direct->InitProcessing();
    const struct {
        const char* name;
        decltype(&LoadVst2) load;
    } formats[] = {{"VST 2.4, 64 frames", LoadVst2}, {"VST 3, 64 frames", LoadVst3}};
    for (const auto& [format, load] : formats) {
        const auto plugin = load(BUILT_MODULE);
        plugin->Start(48000, frames);
        Compare(
            format, 1.1,
            [&] {
                for (int i = 0; i < blocks; ++i) plugin->Process(inputs, outputs, frames);
            },
            [&] {
                for (int i = 0; i < blocks; ++i) direct->ProcessAudio(inputs, outputs, frames, true);
            });
    }
});

} // namespace
