/*
 * Plays sound through whole plugin instances on one thread while the test's own thread works their
 * editors, and fails when the playing thread did more than compute or wait for the processing
 * lock. Each test builds its instances first, starts an AudioThread on them, uses the editors
 * through a GuiDoor that is gone before Close, and ends by looking at the findings. These are
 * taken for the test program itself, as the plugin is linked into it.
 */
#include "Sound.h"
#include "Steadiness.h"
#include "effect/EkHarvonelAudioEffectPlugin.h"
#include "graphs/EkGraphEditor.h"
#include "host/CreateProductPlugin.h"
#include "host/HostBridge.h"
#include "support/BusyUser.h"

#include <chrono>
#include <thread>

// The product with its editor, but on a screen that nobody sees: one thread plays, another one is the user.

namespace {

// Of sound and editor.
struct Instance final : HostBridge::Host {
    Instance() {
        bridge.SetSampleRate(rate);
        bridge.GetPlugin().SetBlockSetup(frames, false);
        bridge.Start(HostBridge::Latency::Told);
    }
    void ParameterEdited(int32_t, double, bool) override {}
    void EditBegun(int32_t) override { ++edits; }
    void LatencyChanged() override {}
    bool ResizeEditor(EkPoint) override { return true; }

    // Processes 64 frames in place: the block is filled anew each time because the output
    // overwrites it, and afterwards it holds what `played` looks at. The scope begins after the
    // channels are set up, so only Process is watched.
    void Play(const Sound& sound, size_t position) {
        for (int c = 0; c < 2; ++c)
            std::copy_n(sound.channels[size_t(c)].data() + position, frames, block[c]);
        HostChannels channels(1);
        channels.SetBus(0, pointers, 2);
        const watch::Scope scope;
        bridge.Process(nullptr, channels, channels, frames, true);
    }

    // The order of these three matters: the editor is made from the plugin, and then the bridge
    // takes both over. From then on `made` and `editor` are empty.
    std::unique_ptr<EkAudioPlugin> made = CreateProductPlugin();
    std::unique_ptr<EditorHolder> editor = CreateProductEditor(*made);
    HostBridge bridge{*this, GuiInstance::Callers::AnyThread, u"Test", std::move(made), std::move(editor)};
    float block[2][frames] = {};
    float* pointers[2] = {block[0], block[1]};
    std::atomic<int> edits{0}; // that the host has heard of
};

// Plays until it ends. `played` hears of each block.
class AudioThread {
  public:
    AudioThread(std::vector<Instance*> instances, std::function<void()> played)
        : thread([this, instances = std::move(instances), played = std::move(played)] {
              const Sound music = MakeSwells(rate, 2);
              for (size_t position = 0; !done; position += frames) {
                  // Only whole blocks are played. With fewer than 64 frames left it starts again
                  // at 0, or the copying would read past the end.
                  if (position + frames > music.GetFrames()) position = 0;
                  for (Instance* const instance : instances) instance->Play(music, position);
                  played();
                  ++blocks;
                  // A host waits for the next block, too.
                  std::this_thread::sleep_for(std::chrono::microseconds(100));
              }
          }) {}
    // The block being played is finished first, so no call to an instance or to `played` comes
    // after this. Both have to live until then.
    ~AudioThread() {
        done = true;
        thread.join();
    }
    std::atomic<int> blocks{0};

  private:
    // Declared before the thread, like `blocks`, because members are initialised in this order and
    // the thread uses both at once.
    std::atomic<bool> done{false};
    std::thread thread;
};

struct EditorTest : testing::Test {
    // Opens the editor, goes there, tries what it finds, and closes all.
    static void Follow(BusyUser& user, HostEditor& editor, const BusyUser::Way& way) {
        editor.Open(7);
        {
            const GuiDoor door = editor.OpenDoor();
            user.Go(way);
            // With a permit all 30 actions are done; without one, only as long as there is a
            // dialog to act in.
            for (int i = 0; i < 30 && (user.permit || user.HasDialog()); ++i) user.Act();
            user.CloseDialogs();
        }
        editor.Close();
    }

    StubWindowSystem& screen = StubWindowSystem::Open();
};

constexpr auto left = WindowInput::Left, right = WindowInput::Right;
// WhatChangesNoSoundChangesNoSample leaves out the ways marked with changesSound. One that alters
// the sound without the mark makes its two instances differ.
const BusyUser::Way ways[] = {
    {.control = u"Brantel", .captionButton = u"settings", .menuValue = 20}, // settings
    {.control = u"Brantel", .captionButton = u"settings", .menuValue = 0},  // MIDI
    {.control = u"Brantel", .captionButton = u"settings", .menuValue = 1},  // style
    {.control = u"Brantel", .captionButton = u"settings", .menuValue = 30}, // the editor with sliders
    {.control = u"Brantel", .captionButton = u"settings", .menuValue = 32}, // with buttons
    {.control = u"Brantel", .captionButton = u"settings", .menuValue = 31}, // with knobs
    {.control = u"Brantel", .captionButton = u"ChannelMode", .menuValue = 2, .changesSound = true},
    {.control = u"Brantel", .captionButton = u"ChannelMode", .menuValue = 0, .changesSound = true},
    {.control = u"Brantel", .captionButton = u"presetbutton"},
    {.control = u"Brantel", .captionButton = u"presetnext", .changesSound = true},
    {.control = u"Brantel", .captionButton = u"presetprevious", .changesSound = true},
    {.control = u"bands", .button = right, .menuValue = 0, .changesSound = true},   // insert a band
    {.control = u"bands", .button = right, .menuValue = 2, .changesSound = true},   // delete it
    {.control = u"bands", .button = right, .menuValue = 35, .changesSound = true},  // six bands
    {.control = u"bands", .button = right, .menuValue = 100, .changesSound = true}, // expand one
    {.control = u"presets", .button = left, .changesSound = true},                  // a slot
    {.control = u"AH", .button = left, .changesSound = true},
    {.control = u"Morph", .button = left},
    {.control = u"AGC", .button = left, .changesSound = true},
    {.control = u"Menu", .button = left, .menuValue = 0, .changesSound = true}, // learn
    {.control = u"multiparam0", .button = left},
    {.control = u"multiparam1", .button = left},
};

} // namespace

TEST_F(EditorTest, OpensAndClosesWhileTwoInstancesPlay) {
    Instance instances[2];
    const AudioThread audio({&instances[0], &instances[1]}, [] {});
    for (int i = 0; i < 2 * GetSeconds(); ++i) {
        // Both are opened before either is used, so the two editors exist side by side.
        for (Instance& instance : instances) instance.bridge.GetEditor().Open(7);
        for (Instance& instance : instances) {
            const GuiDoor door = instance.bridge.GetEditor().OpenDoor();
            screen.Pass(50);
        }
        for (Instance& instance : instances) instance.bridge.GetEditor().Close();
    }
    ExpectNothingButWork("two editors", "steadiness_tests");
}

// Hosts load projects and undo steps on a thread of their own.
TEST_F(EditorTest, CrossoversAreDraggedWhileTheHostLoadsStates) {
    Instance instance;
    HostEditor& editor = instance.bridge.GetEditor();
    auto& plugin = static_cast<EkHarvonelAudioEffectPlugin&>(instance.bridge.GetPlugin());
    std::vector<EkSharedBuffer> states;
    // The host goes round these three, so each load changes the number of bands, and with it the
    // crossovers, while the mouse may be holding one.
    for (const int bands : {6, 2, 4}) {
        plugin.SetBandCount(bands);
        states.push_back(instance.bridge.SaveState());
    }
    editor.Open(7);
    std::atomic<bool> done{false};
    const AudioThread audio({&instance}, [] {});
    std::thread host([&] {
        for (int i = 0; i < 100 * GetSeconds(); ++i) {
            const EkSharedBuffer& state = states[size_t(i) % states.size()];
            EXPECT_TRUE(instance.bridge.LoadState(state.GetBytes()));
        }
        done = true;
    });
    std::mt19937 random;
    while (!done) {
        const GuiDoor door = editor.OpenDoor();
        const auto& graph =
            dynamic_cast<EkGraphEditor&>(*BusyUser::Find(*EkWindows::Get().GetWindows().front(), u"bands"));
        const EkPoint origin = graph.GetWindowOrigin() + graph.windowPosition;
        const auto moveTo = [&](double place) {
            screen.MoveTo(origin + EkPoint{int(graph.GetView().ToPixelX(place)), graph.size.y / 4});
            screen.Pass(20);
        };
        // The crossover may move between this look and the press, when the host loads another
        // state, so a single drag may catch nothing. Over all of them at least one edit has to
        // reach the host.
        moveTo(plugin.limits[0].GetPosition());
        screen.Press(WindowInput::Left);
        for (int i = 0; i < 10; ++i) moveTo(std::uniform_real_distribution(0.0, 1.0)(random));
        screen.Release(WindowInput::Left);
    }
    host.join();
    editor.Close();
    EXPECT_GT(instance.edits, 0);
    ExpectNothingButWork("crossovers", "steadiness_tests");
}

TEST_F(EditorTest, NothingThatAUserDoesDisturbsTheAudioThread) {
    Instance instance;
    BusyUser user(screen);
    HostEditor& editor = instance.bridge.GetEditor();
    // Only the audio thread writes it, and it is read after the end of the inner block has joined
    // that thread, so it needs no atomic.
    bool isFinite = true;
    {
        const AudioThread audio({&instance}, [&] {
            for (const auto& channel : instance.block)
                for (const float sample : channel) isFinite &= std::isfinite(sample);
        });
        // First each way once, to reach the windows, then whatever the user does until enough
        // blocks were played: 10 seconds are 10 * 48000 / 64 = 7500.
        for (const BusyUser::Way& way : ways) Follow(user, editor, way);
        for (int actions = 0; audio.blocks < GetBlocks(); ++actions) {
            if (actions % 100 == 0) editor.Close();
            editor.Open(7);
            const GuiDoor door = editor.OpenDoor();
            user.Act();
        }
    }
    editor.Close();
    EXPECT_TRUE(isFinite);
    // Without these the user would have missed windows, and quiet findings would say nothing about
    // them.
    for (const char* const window :
         {"Settings", "MIDISettings", "EkBaseStyleConfiguration", "ABCDEditor", "MultiParameterEditor2"})
        EXPECT_TRUE(user.windows.contains(window)) << window;
    ExpectNothingButWork("user", "steadiness_tests");
}

// Two instances play the same. Of one the editor is used, but for what changes its sound.
TEST_F(EditorTest, WhatChangesNoSoundChangesNoSample) {
    Instance watched, other;
    BusyUser user(screen);
    // The first match decides: a caption button within EkBaseStyleConfiguration may be used,
    // although elsewhere CaptionPanel allows nothing. What matches none of them gets right clicks.
    user.permit = [](const std::string& path) {
        const auto contains = [&](const char* id) { return path.find(id) != path.npos; };
        if (contains("EkBaseStyleConfiguration") || contains("Meters")) return BusyUser::Everything;
        // Buttons in captions take either button of the mouse.
        return contains("CaptionPanel") ? BusyUser::Nothing : BusyUser::RightClicks;
    };
    HostEditor& editor = watched.bridge.GetEditor();
    std::atomic<int> differentBlocks{0};
    {
        const AudioThread audio({&watched, &other}, [&] {
            // Runs after both have played the same position, on the thread that played them. It
            // compares bytes, so even the last bit of a sample counts.
            differentBlocks += std::memcmp(watched.block, other.block, sizeof other.block) != 0;
        });
        // The time is looked at after whole rounds only, so each unmarked way is gone at least
        // once.
        do
            for (const BusyUser::Way& way : ways) {
                if (way.changesSound) continue;
                Follow(user, editor, way);
                ASSERT_EQ(differentBlocks, 0)
                    << EkString(way.control).ToUTF8() << " " << way.menuValue << ", then " << user.last;
            }
        while (audio.blocks < GetBlocks());
    }
    editor.Close();
    ExpectNothingButWork("user", "steadiness_tests");
}
