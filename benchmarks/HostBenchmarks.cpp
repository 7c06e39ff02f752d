/*
 * Times 200 blocks of 64 frames through the built module, loaded once as VST 2.4 and once as VST
 * 3, against an EkHarvonelAudioEffectPlugin called directly. `play` hands out the blocks for both
 * sides, so the ratio that Compare prints is what the format adds; above 1.1 it is marked.
 */
#include "Benchmark.h"
#include "Plugin.h"
#include "Sound.h"
#include "dsp/FlushDenormals.h"
#include "effect/EkHarvonelAudioEffectPlugin.h"

#include <algorithm>

namespace {

// What the way through a plug-in format costs, beside the same plug-in driven directly.
const Benchmark adapters("host.Adapters", [] {
    constexpr int frames = 64, blocks = 200;
    const FlushDenormals flush; // as hosts do
    const Sound music = MakeSwells(48000, 4);
    float outLeft[frames], outRight[frames];
    float* const outputs[EkAudioPlugin::slotCount] = {outLeft, outRight};
    // Starts at frame 0 in each run and ends before frame 200 * 64 = 12800, so the music has to be
    // that long. The slots after the two channels stay null.
    const auto play = [&](auto&& process) {
        for (int i = 0; i < blocks; ++i) {
            const float* const inputs[EkAudioPlugin::slotCount] = {&music.channels[0][size_t(i * frames)],
                                                                   &music.channels[1][size_t(i * frames)]};
            process(inputs);
        }
    };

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
            format, 1.1, [&] { play([&](auto inputs) { plugin->Process(inputs, outputs, frames); }); },
            [&] { play([&](auto inputs) { direct->ProcessAudio(inputs, outputs, frames, true); }); });
    }
});

} // namespace
