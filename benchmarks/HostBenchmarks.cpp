#include "Benchmark.h"

#include "Loop.h"
#include "dsp/FlushDenormals.h"

#include <chrono>
#include <string>

// The built module beside what people use instead, each loaded and played as a host does.

namespace {

const std::string ours = BUILD_FOLDER "/Harvonel Brantel.vst3/Contents/x86_64-linux/Harvonel Brantel.so",
                  peer = "/usr/lib/vst/ZaMultiCompX2-vst.so";
constexpr double rate = 48000;
constexpr int frames = 4096; // that one run plays

struct Instance {
    explicit Instance(const std::string& path, int block = 512, const Sound& sound = GetMusic())
        : plugin(LoadVst2(path)), block(block), loop(*plugin, sound, block) {}

    void operator()() { loop.Play(frames / block); }

    static const Sound& GetMusic() {
        static const Sound music = MakeSwells(rate, 2);
        return music;
    }

    std::unique_ptr<Plugin> plugin;
    int block;
    Loop loop;
};

const Benchmark speed("host.Speed", [] {
    const FlushDenormals flush;
    Instance theirs(peer);
    theirs.plugin->Start(rate, 512);
    Instance fresh(ours);
    fresh.plugin->Start(rate, 512);
    Compare("new instance / ZaMultiCompX2", 1.5, std::ref(fresh), std::ref(theirs));
    Instance small(ours, 64);
    small.plugin->Start(rate, 64);
    Compare("blocks of 64 / 512", 1.3, std::ref(small), std::ref(fresh));
});

} // namespace
