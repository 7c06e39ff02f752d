/*
 * Loads the built plugin as a host does and measures what its editor costs: processor time while
 * it is closed, still or playing, the time to open it, and the memory of one more instance. A Desk
 * comes first in each benchmark, since the windows need its X server. The load is taken within
 * this process, as processor time over passed time; opening and memory are taken in forked
 * children, which send one number back through a pipe.
 */
#include "Benchmark.h"

#include "Loop.h"
#include "dsp/FlushDenormals.h"
#include "support/Folders.h"
#include "support/XServer.h"

#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <ctime>
#include <functional>
#include <thread>
#include <vector>

// The built module with its editor in a host's window, on an X server of our own.

namespace {

using Clock = std::chrono::steady_clock;
using namespace std::chrono_literals;

constexpr double rate = 48000;
constexpr int frames = 512;

double GetSeconds(clockid_t clock) {
    timespec time;
    clock_gettime(clock, &time);
    return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

// A user without settings, in front of a screen.
struct Desk {
    Desk() { setenv("XDG_DATA_HOME", folder.path().c_str(), 1); }
    ~Desk() { unsetenv("XDG_DATA_HOME"); }
    const TemporaryFolder folder;
    const XServer server;
};

struct Instance {
    Instance() : plugin(LoadVst2(BUILT_MODULE)) { plugin->Start(rate, frames); }

    void Open() {
        const Plugin::Size size = plugin->GetEditorSize();
        // The window outlives CloseEditor, so only the first opening pays for creating it.
        if (!window) window = std::make_unique<HostWindow>(0, 0, size.width, size.height);
        plugin->OpenEditor(window->GetId());
        plugin->RunEditor();
    }

    std::unique_ptr<Plugin> plugin;
    std::unique_ptr<HostWindow> window;
};

// The share of a core that this process takes, in percent, while a host runs its loop for so long.
double Run(const std::vector<Plugin*>& plugins, Clock::duration time) {
    const double before = GetSeconds(CLOCK_PROCESS_CPUTIME_ID);
    const auto start = Clock::now();
    while (Clock::now() < start + time) {
        for (Plugin* const plugin : plugins) plugin->RunEditor();
        std::this_thread::sleep_for(20ms);
    }
    const std::chrono::duration<double> passed = Clock::now() - start;
    // 0.02 s of processor time within 2 s make 1 percent. All threads of the process count, so the
    // sum may pass 100.
    return (GetSeconds(CLOCK_PROCESS_CPUTIME_ID) - before) / passed.count() * 100;
}

// The same while it plays.
double Play(Plugin& plugin, Clock::duration time) {
    std::atomic<bool> isPlaying{true};
    std::thread audio([&] {
        const FlushDenormals flush;
        const Sound music = MakeSwells(rate, 2);
        Loop loop(plugin, music, frames);
        // 512 frames at 48 kHz last about 10.67 ms.
        constexpr std::chrono::nanoseconds blockTime(int64_t(frames / rate * 1e9));
        // The next start is counted from the planned one and not from now, so late wake-ups don't
        // add up and the music keeps its speed.
        for (auto next = Clock::now(); isPlaying; std::this_thread::sleep_until(next += blockTime))
            loop.PlayBlock();
    });
    // A first stretch whose result is dropped, so that starting the thread and making the music
    // weigh less on the share.
    Run({&plugin}, 100ms);
    const double share = Run({&plugin}, time);
    isPlaying = false;
    // The thread refers to isPlaying and the plugin, so it must end before this function returns.
    audio.join();
    return share;
}

// Other programs disturb the caches, so the lowest of a few rounds counts.
const Benchmark load("editor.Load", [] {
    const Desk desk;
    Instance instance;
    Plugin& plugin = *instance.plugin;
    std::vector<std::unique_ptr<Instance>> session;
    // Each starts at 100 percent and can only fall, as take keeps the lower value.
    double loop = 100, closed = 100, still = 100, playsClosed = 100, playsOpen = 100;
    const auto take = [](double& lowest, double share) { lowest = std::min(lowest, share); };
    for (int round = 0; round < 4; ++round) {
        take(loop, Run({}, 2s));
        take(playsClosed, Play(plugin, 2s));
        instance.Open();
        take(playsOpen, Play(plugin, 2s));
        Run({&plugin}, 3s); // the meters fall
        take(still, Run({&plugin}, 2s));
        plugin.CloseEditor();
    }
    while (session.size() < 19) session.push_back(std::make_unique<Instance>());
    // The 19 new instances and the one from above make 20. They get time to settle before the
    // first round counts.
    std::this_thread::sleep_for(2s);
    for (int round = 0; round < 4; ++round) {
        const double before = GetSeconds(CLOCK_PROCESS_CPUTIME_ID);
        std::this_thread::sleep_for(2s);
        // No loop runs here, only a sleep of 2 s, so there is nothing to subtract and the divisor
        // is fixed.
        take(closed, (GetSeconds(CLOCK_PROCESS_CPUTIME_ID) - before) / 2 * 100);
    }
    Report("20 closed, nothing plays", closed, "% of a core", 0.1);
    Report("open, nothing moves", still - loop, "% more than the host's loop", 0.5);
    Report("plays, open to closed", playsOpen / playsClosed, "times", 1.5);
});

// In so many new processes, of which the best counts.
double MeasureAnew(int times, const std::function<double()>& measure) {
    // Stays at 1e9 if no child delivers a number, which shows as a figure far over its limit.
    double best = 1e9;
    for (int i = 0; i < times; ++i) {
        int answer[2];
        if (pipe(answer) != 0) return best;
        const int process = fork();
        if (process == 0) {
            const double value = measure();
            // _exit leaves out the destructors and exit handlers that the child inherited: the
            // Desk, with its folder and X server, belongs to the parent and is needed by the next
            // child. The exit code is 0 if the whole number was written.
            _exit(write(answer[1], &value, sizeof(value)) != sizeof(value));
        }
        // The parent gives up its writing end at once. Otherwise read would wait forever for a
        // child that ended without an answer.
        close(answer[1]);
        double value;
        if (read(answer[0], &value, sizeof(value)) == sizeof(value)) best = std::min(best, value);
        close(answer[0]);
        // Collects the child, so that no zombie stays and the next one starts after this one is
        // gone.
        waitpid(process, nullptr, 0);
    }
    return best;
}

double Open(Instance& instance) {
    const double start = GetSeconds(CLOCK_MONOTONIC);
    instance.Open();
    return (GetSeconds(CLOCK_MONOTONIC) - start) * 1000; // ms
}

const Benchmark opening("editor.Opening", [] {
    const Desk desk;
    Report("for the first time",
           MeasureAnew(9,
                       [] {
                           // Loading and starting happen before the clock of Open runs, so the
                           // figure holds the editor and its window only.
                           Instance instance;
                           return Open(instance);
                       }),
           "ms", 100);
    Report("again",
           MeasureAnew(3,
                       [] {
                           Instance instance;
                           double best = Open(instance);
                           for (int i = 0; i < 5; ++i) {
                               instance.plugin->CloseEditor();
                               best = std::min(best, Open(instance));
                           }
                           return best;
                       }),
           "ms", 30);
});

const Benchmark memory("editor.Memory", [] {
    const Desk desk;
    const auto getMemory = [] { // of this process, with what it shares with the X server
        long pages = 0;
        if (FILE* const file = fopen("/proc/self/statm", "r")) {
            // The first number is the total size and is skipped; the second counts the resident
            // pages. 1,000 pages of 4,096 bytes come to 4.096 MB.
            if (fscanf(file, "%*d %ld", &pages) != 1) pages = 0;
            fclose(file);
        }
        return double(pages * sysconf(_SC_PAGESIZE)) / 1e6;
    };
    Report("twentieth instance, open",
           MeasureAnew(1,
                       [&] {
                           std::vector<std::unique_ptr<Instance>> session;
                           double before = 0;
                           while (session.size() < 20) {
                               // Overwritten in each round, so in the end it holds the memory just
                               // before the twentieth instance was made.
                               before = getMemory();
                               Instance& added = *session.emplace_back(std::make_unique<Instance>());
                               added.Open();
                               Play(*added.plugin, 100ms); // its meters move
                           }
                           return getMemory() - before;
                       }),
           "MB", 25);
});

} // namespace
