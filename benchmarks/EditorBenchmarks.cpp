#include "Benchmark.h"

#include "Loop.h"
#include "dsp/FlushDenormals.h"
#include "support/XServer.h"

#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <ctime>
#include <thread>
#include <vector>

// The built module with its editor in a host's window, on an X server of our own. What counts is the
// processor time of this process, so a busy machine changes little.

namespace {

using Clock = std::chrono::steady_clock;
using namespace std::chrono_literals;

constexpr double rate = 48000;
constexpr int frames = 512;

double GetProcessorTime() {
    timespec time;
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) * 1e-9; // s
}

// A host that shows the editor of each of its instances.
struct Host {
    void Add() {
        plugins.push_back(LoadVst2(BUILT_MODULE));
        plugins.back()->Start(rate, frames);
    }
    void Open() {
        Plugin& plugin = *plugins.back();
        const Plugin::Size size = plugin.GetEditorSize();
        windows.push_back(std::make_unique<HostWindow>(0, 0, size.width, size.height));
        plugin.OpenEditor(windows.back()->GetId());
        plugin.RunEditor();
    }
    // The share of a core that this takes, in percent.
    double Run(Clock::duration time) {
        const double before = GetProcessorTime();
        const auto start = Clock::now();
        while (Clock::now() < start + time) {
            for (const auto& plugin : plugins) plugin->RunEditor();
            std::this_thread::sleep_for(20ms);
        }
        const std::chrono::duration<double> passed = Clock::now() - start;
        return (GetProcessorTime() - before) / passed.count() * 100;
    }
    // The same while the first instance plays.
    double Play(Clock::duration time) {
        std::atomic<bool> isPlaying{true};
        std::thread audio([&] {
            const FlushDenormals flush;
            const Sound music = MakeSwells(rate, 2);
            Loop loop(*plugins.front(), music, frames);
            const auto blockTime =
                std::chrono::duration_cast<Clock::duration>(std::chrono::duration<double>(frames / rate));
            for (auto next = Clock::now(); isPlaying; std::this_thread::sleep_until(next += blockTime))
                loop.PlayBlock();
        });
        Run(200ms);
        const double share = Run(time);
        isPlaying = false;
        audio.join();
        return share;
    }

    std::vector<std::unique_ptr<Plugin>> plugins;
    std::vector<std::unique_ptr<HostWindow>> windows;
};

const Benchmark load("editor.Load", [] {
    const XServer server;
    Host host;
    host.Add();
    const double closed = host.Play(5s);
    Report("closed, plays", closed, "% of a core");
    host.Open();
    host.Run(1s);
    Report("open, nothing moves", host.Run(5s), "% of a core", 0.5);
    const double open = host.Play(5s);
    Report("open, plays", open, "% of a core");
    Report("open to closed", open / closed, "times", 1.5);
});

} // namespace
