/*
 * Plays through the built plugin on a watched thread and changes its parameters, while another
 * thread saves and loads its state and asks for parameter texts. At the end it prints what was
 * noted.
 */
#include "AudioWatch.h"
#include "Loop.h"

#include <gtest/gtest.h>

#include <atomic>
#include <cstdlib>
#include <thread>

namespace {

const std::string module = BUILD_FOLDER "/Harvonel Brantel.vst3/Contents/x86_64-linux/Harvonel Brantel.so";

} // namespace

TEST(AudioThread, OnlyComputes) {
    const Sound music = MakeSwells(48000, 2);
    const auto plugin = LoadVst2(module);
    plugin->Start(48000, 64);
    Loop loop(*plugin, music, 64);
    std::atomic<bool> done{false};
    std::thread host([&] {
        while (!done) {
            const auto state = plugin->SaveState();
            plugin->LoadState(state);
            for (int i = 0; i < plugin->GetParameterCount(); ++i) plugin->GetParameterText(i);
        }
    });
    // 7500 blocks, ten seconds of sound. Each sets every parameter, and neighbours are a hundredth
    // apart: in block 98, parameter 3 gets 0.01.
    for (int block = 0; block < 48000 * 10 / 64; ++block) {
        const watch::Scope scope;
        for (int i = 0; i < plugin->GetParameterCount(); ++i)
            plugin->SetParameter(i, double((block + i) % 100) / 100);
        loop.PlayBlock();
    }
    done = true;
    host.join();
    for (const auto& finding : watch::TakeFindings("Harvonel Brantel.so"))
        std::printf("%s %ld times, %.3f ms\n%s\n", finding.call.c_str(), finding.times, finding.longest,
                    finding.stack.c_str());
}
