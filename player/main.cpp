// Plays a sound through the built plug-in as a host does, says what became of it, and shows the editor.
//   player MODULE [IN.wav [OUT.wav]] [--set "Name=value"]... [--vst2]

#include "Plugin.h"
#include "ShowEditor.h"
#include "Sound.h"

#include <algorithm>
#include <cstdio>
#include <exception>
#include <string>
#include <vector>

namespace {

// Start announces this as the longest block and Play always processes exactly so many frames, so
// both must use the same value.
constexpr int blockFrames = 512;

// Of the track that it lies on: mono sound plays on both sides of a stereo one.
size_t CountChannels(const Sound& sound) { return std::max<size_t>(sound.channels.size(), 2); }

// The whole sound, moved back by the latency that the plug-in tells.
Sound Play(Plugin& plugin, const Sound& input) {
    const size_t frames = input.GetFrames(), latency = size_t(plugin.GetLatency());
    const size_t inputs = size_t(plugin.GetInputCount()), outputs = size_t(plugin.GetOutputCount());
    const size_t channels = CountChannels(input);
    // Outputs beyond the track's channels are processed but not kept.
    Sound output{input.rate, std::vector<std::vector<float>>(std::min(outputs, channels))};
    // Inputs that the sound doesn't reach stay silent from here on. A plug-in without inputs ends
    // in an exception from at.
    std::vector<std::vector<float>> in(inputs, std::vector<float>(blockFrames)), out(outputs, in.at(0));
    std::vector<const float*> inPointers;
    std::vector<float*> outPointers;
    for (auto& channel : in) inPointers.push_back(channel.data());
    for (auto& channel : out) outPointers.push_back(channel.data());
    // Runs on until the delayed end has come out: 1000 frames with a latency of 100 take three
    // blocks, at 0, 512 and 1024.
    for (size_t position = 0; position < frames + latency; position += blockFrames) {
        for (size_t c = 0; c < std::min(inputs, channels); ++c)
            for (size_t i = 0; i < blockFrames; ++i) {
                // Wraps around, so that for mono sound both 0 and 1 lead to channel 0.
                const auto& source = input.channels[c % input.channels.size()];
                // Silence behind the end pushes the last frames through the latency.
                in[c][i] = position + i < frames ? source[position + i] : 0;
            }
        plugin.Process(inPointers.data(), outPointers.data(), blockFrames);
        // Drops the first latency frames and what follows the sound's length, so the output is as
        // long as the input and lines up with it.
        for (size_t c = 0; c < output.channels.size(); ++c)
            for (size_t i = 0; i < blockFrames; ++i)
                if (position + i >= latency && position + i < frames + latency)
                    output.channels[c].push_back(out[c][i]);
    }
    return output;
}

void Print(const char* label, const Levels& levels) {
    // A number and its unit fill 13 characters, to stand below main's headings.
    std::printf("%-8s %8.2f dBFS %8.2f dBTP %8.2f LUFS\n", label, levels.peak, levels.truePeak,
                levels.loudness);
}

} // namespace

int main(int count, char** arguments) {
    // Failures below arrive as exceptions and end with 1; wrong usage ends with 2.
    try {
        std::vector<std::string> files, settings;
        // A function pointer, so both loaders need the same signature.
        auto load = LoadVst3;
        bool wantsHelp = count < 2;
        for (int i = 2; i < count; ++i) {
            // A --set without anything behind it falls through to the dash case and brings up the
            // help.
            if (std::string(arguments[i]) == "--set" && i + 1 < count)
                settings.emplace_back(arguments[++i]);
            else if (std::string(arguments[i]) == "--vst2")
                load = LoadVst2;
            else if (arguments[i][0] == '-')
                wantsHelp = true;
            else
                files.emplace_back(arguments[i]);
        }
        if (wantsHelp || files.size() > 2) {
            std::fprintf(stderr, "[IN.wav [OUT.wav]] [--set \"Name=value\"]... [--vst2]\n"
                                 "Names are those that hosts show, such as \"Ceiling\".\n");
            return 2;
        }
        const Sound input = files.empty() ? MakeDrumLoop(48000) : ReadWav(files[0]);
        const auto plugin = load(arguments[1]);
        // Before Start, as bus arrangements may only change while the plug-in is inactive.
        if (!plugin->SetChannels(int(CountChannels(input))))
            throw std::runtime_error("the plug-in doesn't take so many channels as the file has");
        for (const std::string& setting : settings) {
            // Only the first sign splits: "A=b=c" sets A to "b=c".
            const size_t equals = setting.find('=');
            if (equals == setting.npos) throw std::runtime_error("--set wants \"Name=value\"");
            const std::string name = setting.substr(0, equals);
            const std::string shown = SetParameterByName(*plugin, name, setting.substr(equals + 1));
            std::printf("%s: %s\n", name.c_str(), shown.c_str());
        }
        // Has to come before Play, which processes at once.
        plugin->Start(input.rate, blockFrames);
        const Sound output = Play(*plugin, input);
        std::printf("%s, %.1f s at %.0f Hz\n%-8s %13s %13s %13s\n", plugin->GetName().c_str(),
                    double(input.GetFrames()) / input.rate, input.rate, "", "peak", "true peak", "loudness");
        Print("before", Measure(input));
        Print("after", Measure(output));
        std::printf("latency  %d samples\n", plugin->GetLatency());
        if (files.size() == 2) {
            WriteWav(files[1], output);
            std::printf("written to %s\n", files[1].c_str());
        }
        // Comes last, so the figures and the written file are there before the editor opens.
        ShowEditor(*plugin, input, blockFrames);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "player: %s\n", error.what());
        return 1;
    }
}
