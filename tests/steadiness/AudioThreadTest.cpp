#include "AudioWatch.h"
#include "Loop.h"
#include "State.h"

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <cstdlib>
#include <thread>

namespace {

const std::string module = BUILD_FOLDER "/Harvonel Brantel.vst3/Contents/x86_64-linux/Harvonel Brantel.so";
constexpr double rate = 48000;
constexpr int frames = 64;

// STEADY_SECONDS asks for more sound than a test run has time for.
int GetBlocks() {
    const char* const seconds = std::getenv("STEADY_SECONDS");
    return int((seconds ? std::atof(seconds) : 10) * rate / frames);
}

// What hosts do on their other threads while sound plays.
class BusyHost {
  public:
    explicit BusyHost(Plugin& plugin)
        : thread([this, &plugin] {
              const std::vector<uint8_t> first = plugin.SaveState();
              for (int round = 0; !done; ++round) {
                  plugin.SaveState();
                  if (round % 16 == 0) plugin.LoadState(first);
                  for (int i = 0; i < plugin.GetParameterCount(); ++i) plugin.GetParameterText(i);
                  std::this_thread::sleep_for(std::chrono::milliseconds(1));
              }
          }) {}
    ~BusyHost() {
        done = true;
        thread.join();
    }

  private:
    std::atomic<bool> done{false};
    std::thread thread;
};

} // namespace

// With all parameters and MIDI moving in every block, and a host that does much else.
TEST(AudioThread, OnlyComputes) {
    const struct {
        const char* name;
        decltype(&LoadVst2) load;
        const char *setting, *value;
    } cases[] = {{"VST 2.4", LoadVst2, "upsampling", "1"},
                 {"VST 3", LoadVst3, "upsampling", "1"},
                 {"oversampling", LoadVst2, "upsampling", "4"},
                 {"linear phase", LoadVst2, "LinearPhaseCrossover", "1"}};
    const Sound music = MakeSwells(rate, 2);
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        const auto plugin = each.load(module);
        SetSetting(*plugin, each.setting, each.value);
        plugin->Start(rate, frames);
        Loop loop(*plugin, music, frames);
        const int parameters = plugin->GetParameterCount(), blocks = GetBlocks();
        int heard = 0;
        {
            const BusyHost host(*plugin);
            for (int block = 0; block < blocks; ++block) {
                const watch::Scope scope;
                for (int i = 0; i < parameters; ++i)
                    plugin->SetParameter(i, double((block * 7 + i * 13) % 101) / 100);
                plugin->SendMidi(0xB0, uint8_t(block % 120), uint8_t(block % 128));
                plugin->SendMidi(block % 2 ? 0x80 : 0x90, uint8_t(block % 128), 100);
                plugin->SendMidi(0xC0, uint8_t(block % 8), 0);
                loop.PlayBlock();
                heard += loop.GetBlock()[0][0] != 0;
            }
        }
        EXPECT_GT(heard, blocks / 2);
        for (const watch::Finding& finding : watch::TakeFindings("Harvonel Brantel.so")) {
            if (finding.stack.empty()) continue; // the player's own
            // It may wait for the lock that guards a block, whose other holders are quick.
            if (finding.longest > 0 && finding.stack.find("BlockScope") != std::string::npos)
                std::printf("%s: %ld waits for the processing lock, the longest %.3f ms\n", each.name,
                            finding.times, finding.longest);
            else
                ADD_FAILURE() << finding.call << ", " << finding.times << " times, from\n" << finding.stack;
        }
    }
}
