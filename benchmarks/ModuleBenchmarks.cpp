/*
 * Measures the built module through its VST 2.4 interface: its speed beside another plug-in and
 * beside itself with other settings, its true peaks, and its costs in time and memory. An Instance
 * loads a module, applies a Change, starts it and then plays its sound in portions of 4096 frames,
 * whatever the block size, which makes the times of two instances comparable. The limits passed to
 * Compare and Report only mark a line of the output. Instances keep a reference to their sound, so
 * the sound has to live longer than they do.
 */
#include "Benchmark.h"

#include "Loop.h"
#include "State.h"
#include "dsp/FlushDenormals.h"
#include "support/Folders.h"

#include <malloc.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <functional>
#include <string>
#include <vector>

// The built module, loaded and played as a host does, beside what people use instead.

namespace {

constexpr double rate = 48000;

const Sound& GetMusic() {
    static const Sound music = MakeSwells(rate, 4); // so loud that every band has to work all the time
    return music;
}

// The order of the members matters: `loop` holds a reference to *plugin, so the plug-in is made
// first and destroyed last. The loop asks for the channel counts before the change is made; the
// change runs before Start, so the plug-in starts with its settings in place.
struct Instance {
    using Change = std::function<void(Plugin&)>;

    explicit Instance(const std::string& path = BUILT_MODULE, const Change& change = {}, int frames = 512,
                      const Sound& sound = GetMusic())
        : plugin(LoadVst2(path)), frames(frames), loop(*plugin, sound, frames) {
        if (change) change(*plugin);
        plugin->Start(rate, frames);
    }

    void Play() { loop.Play(4096 / frames); }

    std::unique_ptr<Plugin> plugin;
    const int frames;
    Loop loop;
};

// Hides the Compare of Benchmark.h in this namespace, hence the `::` inside; without it the call
// would not find that one.
void Compare(const char* what, double most, Instance& work, Instance& reference) {
    const FlushDenormals flush; // as hosts do
    ::Compare(
        what, most, [&] { work.Play(); }, [&] { reference.Play(); });
}

Instance::Change Set(const char* setting, const char* value) {
    // Copies the two pointers, not the text, so both strings have to outlive the Change; literals
    // do.
    return [=](Plugin& plugin) { SetSetting(plugin, setting, value); };
}

const Benchmark peers("module.BesideZaMultiCompX2", [] {
    Instance peer("/usr/lib/vst/ZaMultiCompX2-vst.so"), fresh,
        six(BUILT_MODULE, [](Plugin&plugin) { SetBandCount(plugin, 6); }),
        linear(BUILT_MODULE, Set("LinearPhaseCrossover", "1")), attack(BUILT_MODULE, [](Plugin&plugin) {
            for (const char* band : {"Band 1", "Band 2", "Band 3"}) // names end after 24 letters
                SetParameterByName(plugin, std::string(band) + " - Advanced - Atta", "5");
        });
    Compare("as new", 0.4, fresh, peer);
    Compare("six bands", 0.9, six, peer);
    Compare("linear phase", 3, linear, peer);
    Compare("attack 5 ms", 3, attack, peer);
});

const Benchmark itself("module.BesideItself", [] {
    const Sound silence{rate, {std::vector<float>(4096), std::vector<float>(4096)}},
        quiet = MakeSwells(rate, 0.3);
    Instance fresh, small(BUILT_MODULE, {}, 64), silent(BUILT_MODULE, {}, 512, silence),
        calm(BUILT_MODULE, {}, 512, quiet), fourfold(BUILT_MODULE, Set("upsampling", "4"));
    Compare("blocks of 64, of 512", 1.3, small, fresh);
    Compare("silence, loud music", 0.5, silent, fresh);
    Compare("quiet music, loud music", 1, calm, fresh);
    Compare("oversampling 4x, none", 6, fourfold, fresh);
});

// Hosts connect all eight channels, whatever the track has.
const Benchmark surround("module.Surround", [] {
    const TemporaryFolder folder;
    // Comes before the first load here, and the configuration is written only after `stereo` is
    // loaded: the reference loads without the file, the instances below with it.
    setenv("XDG_DATA_HOME", folder.path().c_str(), 1);
    Instance stereo;
    std::filesystem::create_directories(folder.path() / "Harvonel");
    WriteFile(folder.path() / "Harvonel/EkPluginConfiguration.xml", "<Configuration Surround='1'/>");
    // A copy, whose two channels are then repeated up to eight: 0 1 0 1 0 1 0 1.
    Sound all = GetMusic();
    while (all.channels.size() < 8) all.channels.push_back(all.channels[all.channels.size() - 2]);
    const Instance::Change mode = Set("ChannelMode", "Surround");
    Instance eight(BUILT_MODULE, mode, 512, all), two(BUILT_MODULE, mode),
        others(BUILT_MODULE, [&](Plugin&plugin) {
            mode(plugin);
            SetSetting(plugin, "SurroundChannelsEnable", "10111111");
        });
    for (Instance* const instance : {&two, &others})
        instance->loop.Play(3 * 48000 / 512); // the rest is silent
    Compare("eight channels, two", 4, eight, stereo);
    Compare("sound on two of eight, two", 1.1, two, stereo);
    Compare("one of them limited, two", 1.25, others, stereo); // the other gets its phase
    unsetenv("XDG_DATA_HOME");
});

// How far the sound rises above full scale between the samples, when it comes 7 dB too loud.
const Benchmark truePeak("module.TruePeak", [] {
    const FlushDenormals flush;
    const Sound loud = MakeSwells(rate, std::pow(10, 7 / 20.0));
    const auto show = [&](const char* name, const std::string& path, const Instance::Change& change) {
        Instance instance(path, change, 512, loud);
        Sound output{rate, {{}, {}}};
        // 4 * 48000 / 512 = 375 blocks, 4 seconds. Each is copied at once, because the loop plays
        // the next one into the same buffers.
        for (int block = 0; block < 4 * 48000 / 512; ++block) {
            instance.loop.PlayBlock();
            for (size_t c = 0; c < 2; ++c) {
                const auto& samples = instance.loop.GetBlock()[c];
                output.channels[c].insert(output.channels[c].end(), samples.begin(), samples.end());
            }
        }
        Report(name, Measure(output).truePeak, "dB");
    };
    show("as new", BUILT_MODULE, {});
    show("oversampling 4x", BUILT_MODULE, Set("upsampling", "4"));
    show("ZaMaximX2", "/usr/lib/vst/ZaMaximX2-vst.so", {});
    show("LSP limiter", "/usr/lib/vst/lsp-plugins/limiter-stereo.so", {});
});

// The shortest of nine runs, so a single interruption doesn't count. The work really happens nine
// times, and whatever it leaves behind is there nine times.
double GetMilliseconds(const std::function<void()>& work) {
    double best = 1e9;
    for (int i = 0; i < 9; ++i) {
        const auto start = std::chrono::steady_clock::now();
        work();
        best = std::min(
            best,
            std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    }
    return best;
}

const Benchmark session("module.Session", [] {
    const Instance first; // the module is loaded
    std::vector<std::unique_ptr<Instance>> instances;
    // Nine runs leave nine instances; the loop below fills up to 18. With `first` that makes 19,
    // so `last` is the twentieth.
    Report("instance, ready to play",
           GetMilliseconds([&] { instances.push_back(std::make_unique<Instance>()); }), "ms", 100);
    while (instances.size() < 18) instances.push_back(std::make_unique<Instance>());
    const auto getMemory = [] {
        const auto heap = mallinfo2();
        return double(heap.uordblks + heap.hblkhd) / 1e6;
    };
    const double before = getMemory();
    const Instance last;
    Report("the twentieth instance", getMemory() - before, "MB", 8);

    Plugin& plugin = *instances[0]->plugin;
    const auto state = plugin.SaveState();
    Report("state saved", GetMilliseconds([&] { plugin.SaveState(); }), "ms", 20);
    Report("state loaded", GetMilliseconds([&] { plugin.LoadState(state); }), "ms", 50);
});

// A minute of small blocks with all parameters moving. Other programs interrupt this one, which no clock of a
// busy machine leaves out, so the minute is played a few times and the shortest time of each block counts.
const Benchmark longest("module.LongestBlock", [] {
    const FlushDenormals flush;
    constexpr int frames = 64, rounds = 4;
    std::vector<double> times(size_t(rate) * 60 / frames, 1e9); // seconds
    for (int round = 0; round < rounds; ++round) {
        Instance instance(BUILT_MODULE, {}, frames);
        const int parameters = instance.plugin->GetParameterCount();
        for (size_t block = 0; block < times.size(); ++block) {
            const auto start = std::chrono::steady_clock::now();
            // Depends only on block and parameter, so a block gets the same values in each round
            // and its times may be compared. The sine keeps them from 0 to 1.
            for (int i = 0; i < parameters; ++i)
                instance.plugin->SetParameter(i, 0.5 + 0.5 * std::sin(double(block) * 0.01 + i));
            instance.loop.PlayBlock();
            const std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;
            times[block] = std::min(times[block], time.count());
        }
    }
    // The worst block counts, after the best round for each. A block lasts 64 / 48000 s = 1.33 ms,
    // so 0.4 ms would give 0.0004 * 750 * 100 = 30 %.
    const double longestTime = *std::max_element(times.begin(), times.end());
    Report("its time, of what it lasts", longestTime * rate / frames * 100, "%", 50);
});

} // namespace
