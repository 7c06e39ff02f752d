/*
 * Plays blocks through the plug-in in both formats and checks that the thread doing so makes none
 * of the noted calls, such as those for memory, files or waiting. Only what runs while a watch
 * scope lives on this thread counts, so loading, starting and filling buffers stay outside it. In
 * the first test a second thread saves and loads states meanwhile; its own calls aren't noted, but
 * a lock it holds is, once the playing thread has to wait for it.
 */
#include "Loop.h"
#include "State.h"
#include "Steadiness.h"
#include "Vst3Host.h"
#include "support/Folders.h"

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <thread>

namespace {

const std::string module = BUILD_FOLDER "/Harvonel Brantel.vst3/Contents/x86_64-linux/Harvonel Brantel.so";

// What hosts do on their other threads while sound plays.
class BusyHost {
  public:
    // The thread starts while the object is being built, so done has to be declared before it. The
    // plug-in must outlive this object.
    explicit BusyHost(Plugin& plugin)
        : thread([this, &plugin] {
              const std::vector<uint8_t> first = plugin.SaveState();
              SetSetting(plugin, "SurroundChannelsEnable", "01101110"); // only counts in this mode
              const std::vector<uint8_t> second = plugin.SaveState();
              for (int round = 0; !done; ++round) {
                  plugin.SaveState();
                  // Round 0 loads the first state, 16 the second, 32 the first again, so each load
                  // changes the mode's setting.
                  if (round % 16 == 0) plugin.LoadState(round % 32 == 0 ? first : second);
                  for (int i = 0; i < plugin.GetParameterCount(); ++i) plugin.GetParameterText(i);
                  std::this_thread::sleep_for(std::chrono::milliseconds(1));
              }
          }) {}
    ~BusyHost() {
        // Has to precede the join, or the loop would never end.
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
        const char *name, *setting, *value;
    } cases[] = {{"as new", "upsampling", "1"},
                 {"oversampling", "upsampling", "4"},
                 {"linear phase", "LinearPhaseCrossover", "1"},
                 {"surround", "ChannelMode", "Surround"}};
    const TemporaryFolder folder;
    // Set before any plug-in is loaded, so that the configuration written below lies in the
    // temporary folder.
    setenv("XDG_DATA_HOME", folder.path().c_str(), 1);
    std::filesystem::create_directories(folder.path() / "Harvonel");
    // The sound is widened to eight channels by repeating the last pair: the third is a copy of
    // the first, the fourth of the second.
    Sound music = MakeSwells(rate, 2);
    while (music.channels.size() < 8) music.channels.push_back(music.channels[music.channels.size() - 2]);
    // Surround stays last because its configuration file remains in the folder for whatever is
    // loaded afterwards.
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        if (std::string(each.value) == "Surround")
            WriteFile(folder.path() / "Harvonel" / "EkPluginConfiguration.xml",
                      "<Configuration Surround='1'/>");
        const auto plugin = LoadVst2(module);
        SetSetting(*plugin, each.setting, each.value);
        plugin->Start(rate, frames);
        Loop loop(*plugin, music, frames);
        const int parameters = plugin->GetParameterCount(), blocks = GetBlocks();
        int heard = 0;
        {
            const BusyHost host(*plugin);
            for (int block = 0; block < blocks; ++block) {
                const watch::Scope scope;
                // Values run from 0 to 1 in hundredths: block 10 gives parameter 5 the value (70 +
                // 65) % 101 / 100 = 0.34. The next block always gives another one.
                for (int i = 0; i < parameters; ++i)
                    plugin->SetParameter(i, double((block * 7 + i * 13) % 101) / 100);
                // Controllers stop at 119, since 120 to 127 are channel mode messages in MIDI.
                plugin->SendMidi(0xB0, uint8_t(block % 120), uint8_t(block % 128));
                plugin->SendMidi(block % 2 ? 0x80 : 0x90, uint8_t(block % 128), 100);
                plugin->SendMidi(0xC0, uint8_t(block % 8), 0);
                loop.PlayBlock();
                // Counts blocks that don't begin with silence, as a plug-in that does nothing
                // would pass the watch too.
                heard += loop.GetBlock()[0][0] != 0;
            }
        }
        EXPECT_GT(heard, blocks / 10); // each load is followed by a pause as long as the latency
        ExpectNothingButWork(each.name);
    }
}

// The other format hands everything over with the block.
TEST(AudioThread, OnlyComputesInVst3) {
    const vst3::Module file(module);
    vst3::Instance instance(file);
    instance.Start(rate, frames);
    // Every parameter gets its queue and point here, so the loop only overwrites values and needs
    // no memory.
    for (int i = 0; i < instance.controller->getParameterCount(); ++i) {
        vst3::ParameterInfo info;
        instance.controller->getParameterInfo(i, info);
        instance.changes.Add(info.id, 0);
    }
    vst3::Event note{};
    note.type = vst3::Event::kNoteOnEvent;
    note.noteOn = {0, 60, 0, 1, 0, -1};
    instance.events.events.assign(16, note);

    float left[frames] = {}, right[frames] = {};
    float* channels[] = {left, right};
    vst3::AudioBusBuffers bus;
    bus.numChannels = 2;
    bus.channelBuffers32 = channels;
    vst3::ProcessData data;
    data.numSamples = frames;
    data.numInputs = data.numOutputs = 1;
    // Input and output share their buffers, so each block overwrites what it was given; the left
    // channel is therefore refilled before each call.
    data.inputs = data.outputs = &bus;
    data.inputParameterChanges = &instance.changes;
    data.inputEvents = &instance.events;
    data.processContext = &instance.time;
    for (int block = 0, blocks = GetBlocks(); block < blocks; ++block) {
        for (auto& queue : instance.changes.queues)
            queue.points[0].value = (block * 7 + queue.id * 13) % 101 / 100.0;
        std::fill_n(left, frames, float(block % 3));
        const watch::Scope scope;
        instance.processor->process(data);
    }
    ExpectNothingButWork("VST 3");
}
