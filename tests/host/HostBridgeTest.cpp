/*
 * Drives a HostBridge from both ends. A test plays the host by calling the bridge, and plays the
 * plug-in's own code through a Listener that the bridge owns but the fixture still refers to. What
 * the plug-in sends comes back to TestHost later, from another thread, so tests wait for its
 * counters instead of looking at once. Where nothing, or nothing more, may arrive, they sleep a
 * little and then check that the count has stayed.
 */
#include "host/HostBridge.h"

#include "support/Becomes.h"
#include "support/TestModule.h"

#include <gtest/gtest.h>

#include <cmath>
#include <thread>

using namespace std::chrono_literals;

namespace {

// Waits for what the module's worker does.
template <class Condition> bool Becomes(Condition&& condition) {
    return ::Becomes(condition, [] {});
}

// Each counter rises as the last step of its call. A test that has seen the new count can
// therefore read the plain lastEdit and heard, which were written before it, without a race.
struct TestHost : HostBridge::Host {
    void ParameterEdited(int32_t id, double position, bool isHeld) override {
        lastEdit = {id, position};
        // Three characters are enough for one decimal: 0.7 becomes "0.700000" and then "0.7".
        if (isHeld) heard += std::to_string(position).substr(0, 3) + " ";
        // Runs before the count rises, so whoever waits for edits knows that the callback has
        // finished. The callback may destroy the bridge, but this object belongs to the fixture
        // and is still there for the line after.
        if (onEdit) onEdit();
        ++edits;
    }
    void LatencyChanged() override {
        if (onLatency) onLatency();
        ++latencies;
    }

    void EditBegun(int32_t) override { heard += "begin "; }
    void EditEnded(int32_t) override {
        heard += "end ";
        ++ends;
    }

    std::pair<int32_t, double> lastEdit;
    std::string heard; // while the user holds a control
    std::atomic<int> ends{0};
    std::atomic<int> edits{0}, latencies{0};
    std::function<void()> onEdit, onLatency;
};

// A plug-in that remembers the notes and controllers that it hears.
struct Listener : TestPlugin {
    void ProcessNote(const EkNoteEvent& event) override { notes.push_back(event); }
    bool ProcessMIDIController(int, double, int, int controller, double value) override {
        controllers.emplace_back(controller, value);
        return true;
    }
    std::vector<EkNoteEvent> notes;
    std::vector<std::pair<int, double>> controllers;
    // Lets a test tell a mere stop and start from a full set-up.
    int setUps = 0;

  protected:
    void InitProcessing_LockedPart() override {
        ++setUps;
        TestPlugin::InitProcessing_LockedPart();
    }
};

// The bridge is declared last and so goes first, while the host that it refers to still lives. The
// plug-in lives as long as the bridge: after a reset of the bridge, the reference to it must not
// be used.
class Bridge : public testing::Test {
  protected:
    Bridge() : Bridge(std::make_unique<Listener>()) {}
    // The reference has to be taken before the pointer is moved away. That holds because members
    // are initialised in the order of their declaration, with plugin before bridge.
    explicit Bridge(std::unique_ptr<Listener> made)
        : plugin(*made),
          bridge(std::make_unique<HostBridge>(host, GuiInstance::Callers::AnyThread, EkString(u"Test"),
                                              std::move(made))) {}

    // Processes 64 silent frames in place: both channels share one array, and the same buses serve
    // as input and output. Without a time the host tells no position.
    void Play(const HostTime* time = nullptr) {
        float samples[64] = {};
        float* channels[] = {samples, samples};
        HostChannels both(1);
        both.SetBus(0, channels, 2);
        bridge->Process(time, both, both, 64, true);
    }

    TestHost host;
    Listener& plugin;
    std::unique_ptr<HostBridge> bridge;
};

} // namespace

// The bar start is rounded to the nearest beat, which is 4 / denominator long. With 8 the grid is
// 0.5, so 3.3 is 6.6 steps and becomes 7 steps, 3.5. With 2 the grid is 2, so 3.6 becomes 4. The
// negative case shows that rounding goes to the nearest beat before zero too, not just towards
// zero.
TEST_F(Bridge, BarsBeginAtBeats) {
    const struct {
        int denominator;
        double told, taken;
    } cases[] = {{8, 3.3, 3.5}, {4, 3.5, 4}, {4, 3.4, 3}, {2, 3.6, 4}, {8, -0.3, -0.5}};
    for (const auto& [denominator, told, taken] : cases) {
        HostTime time;
        time.barStart = told;
        time.timeSignatureNumerator = 6;
        time.timeSignatureDenominator = denominator;
        Play(&time);
        EXPECT_EQ(plugin.barStart, taken) << told;
    }
}

TEST_F(Bridge, KnowsJumpsAndCycles) {
    // Process runs inside of Play, so the three flags returned belong to exactly this block:
    // playing, jumped, and whether playing has changed.
    const auto play = [&](double position, bool playing) {
        HostTime time{position, {}, 90};
        time.playing = playing;
        Play(&time);
        return std::tuple(plugin.transportPlaying, plugin.transportJumped, plugin.transportPlayingChanged);
    };
    // The first block starts at 1.5 without counting as a jump. Going on from 1.5 to 10 is one,
    // from 10 to 11 is not.
    EXPECT_EQ(play(1.5, true), std::tuple(true, false, true));
    EXPECT_EQ(play(10, true), std::tuple(true, true, false));
    EXPECT_EQ(play(11, true), std::tuple(true, false, false));
    EXPECT_EQ(play(11, false), std::tuple(false, false, true));
    // A start at a new place takes two blocks: the first reports the jump while still stopped, the
    // second reports the start. The two never share a block here.
    EXPECT_EQ(play(20, true), std::tuple(false, true, false)); // one block late
    EXPECT_EQ(play(20, true), std::tuple(true, false, true));
    EXPECT_EQ(plugin.tempo, 90);

    HostTime time;
    time.cycleStart = 4;
    time.cycleEnd = 8;
    Play(&time);
    EXPECT_EQ(std::pair(plugin.cycleStart, plugin.cycleEnd), std::pair(4.0, 8.0));
    // A cycle from 4 to 4 has no length and counts as none, which the plug-in sees as -1 at both
    // ends.
    time.cycleEnd = 4;
    Play(&time);
    EXPECT_EQ(std::pair(plugin.cycleStart, plugin.cycleEnd), std::pair(-1.0, -1.0));
}

// The host never repeats a note.
TEST_F(Bridge, MusicWaitsWhileThePlugInIsSetUpAnew) {
    // The 40 is the place of the note inside its block, as the first Play shows.
    const MidiInput note{MidiInput::NoteOn, {3, 60}, 40, 0.5};
    bridge->Receive(note);
    Play();
    ASSERT_EQ(plugin.notes.size(), 1u);
    EXPECT_EQ(plugin.notes[0].time, 40);
    {
        EkAudioPlugin::ReinitialisationScope scope(plugin);
        // The music comes from a second thread while this one holds the scope. Since the join
        // stands inside the scope, Process has to return without waiting for the set-up to end, or
        // the test would hang.
        std::thread([&] {
            bridge->Receive(note);
            // Controllers are parameters from FirstControllerID on, so this one reaches the
            // plug-in as controller 7.
            bridge->SetParameter(HostBridge::FirstControllerID + 7, 0.25);
            bridge->SetParameter(TestModule::Gain, 0.75);
            Play();
        }).join();
        EXPECT_EQ(plugin.notes.size(), 1u);
    }
    // The parameter is there before another block is played. Notes and controllers need the next
    // Process to be handed on.
    EXPECT_EQ(plugin.GetParameter(TestModule::Gain), 0.75);
    Play();
    ASSERT_EQ(plugin.notes.size(), 2u);
    // The block in which 40 had a meaning has passed, so the late note sounds at the start of the
    // next one.
    EXPECT_EQ(plugin.notes[1].time, 0);
    EXPECT_EQ(plugin.notes[1].note, 60);
    EXPECT_EQ(plugin.controllers, (std::vector<std::pair<int, double>>{{7, 0.25}}));
}

// The host answers an edit with the same value. That is no change, but what it plays elsewhere is.
TEST_F(Bridge, IgnoresTheEchoOfAnEdit) {
    // Runs inside of ParameterEdited. The 0.1 differs from the 0.9 just told, so the test can see
    // that it is dropped as an echo. The value for Color comes from another thread and must count,
    // and the join means that this thread may not be kept waiting until the call is over.
    host.onEdit = [&] {
        bridge->SetParameter(TestModule::Gain, 0.1);
        std::thread([&] { bridge->SetParameter(TestModule::Color, 0.2); }).join();
    };
    plugin.SetParameter(TestModule::Gain, 0.9);
    plugin.SendAutomation(TestModule::Gain, 0.9);
    // The count is one past the last index, so this must not become an edit.
    plugin.SendAutomation(plugin.GetParameterCount(), 0.9); // none
    ASSERT_TRUE(Becomes([&] { return host.edits == 1; }));
    EXPECT_EQ(host.lastEdit, std::pair(int32_t(TestModule::Gain), 0.9));
    EXPECT_EQ(plugin.GetParameter(TestModule::Gain), 0.9);
    EXPECT_NEAR(plugin.GetParameter(TestModule::Color), 0.2, 1e-12);
    // Time for a second edit to show up, from the index that does not exist or from the values set
    // in the callback.
    std::this_thread::sleep_for(30ms);
    EXPECT_EQ(host.edits, 1);
    // The same call as in the callback, now outside of it, is an ordinary change and is taken.
    bridge->SetParameter(TestModule::Gain, 0.1);
    EXPECT_NEAR(plugin.GetParameter(TestModule::Gain), 0.1, 1e-12);
}

TEST_F(Bridge, TheHostKnowsWhileTheUserHoldsAControl) {
    // The count is read before sending, so an edit that arrives at once is not missed. Waiting for
    // each one keeps the order in heard certain.
    const auto send = [&](double position) {
        const int before = host.edits;
        plugin.SetParameter(TestModule::Gain, position);
        plugin.SendAutomation(TestModule::Gain, position);
        return Becomes([&] { return host.edits > before; });
    };
    plugin.BeginEdit(TestModule::Gain);
    EXPECT_TRUE(send(0.7));
    EXPECT_TRUE(send(0.8));
    plugin.EndEdit(TestModule::Gain);
    EXPECT_TRUE(Becomes([&] { return host.ends == 1; }));
    // Nothing is held any more, so the edit is told with isHeld false and 0.9 is missing from
    // heard.
    EXPECT_TRUE(send(0.9)); // a click
    plugin.BeginEdit(TestModule::Gain);
    // Closing the editor has to end what is still held, as no EndEdit follows. Otherwise the host
    // would think that the user holds the control for good.
    plugin.SetEditorOpen(false);
    EXPECT_TRUE(Becomes([&] { return host.ends == 2; }));
    EXPECT_EQ(host.heard, "begin 0.7 0.8 end begin end ");
}

TEST_F(Bridge, TellsOnlyWhatTheHostDoesNotKnow) {
    // Gain came from the host, which therefore knows it. Color was changed in the plug-in, so of
    // all parameters only this one is told.
    bridge->SetParameter(TestModule::Gain, 0.25);
    plugin.SetParameter(TestModule::Color, 0.75);
    plugin.SendAllParametersToHost();
    ASSERT_TRUE(Becomes([&] { return host.edits > 0; }));
    std::this_thread::sleep_for(30ms);
    EXPECT_EQ(host.edits, 1);
    EXPECT_EQ(host.lastEdit, std::pair(int32_t(TestModule::Color), 0.75));
    // A position that is not a number is ignored, and the last good one stays.
    bridge->SetParameter(TestModule::Gain, NAN);
    EXPECT_EQ(plugin.GetParameter(TestModule::Gain), 0.25);
}

TEST_F(Bridge, TellsANewLatencyOnce) {
    // Writes the delay straight into the module's record. The latency follows from it only when
    // processing is set up, hence the second call.
    const auto change = [&](double frames) {
        plugin.module.records[TestModule::DelayFrames].SetValue(frames);
        plugin.InitProcessing();
    };
    change(100); // the host asks for it when it starts
    bridge->Start(HostBridge::Latency::Read);
    std::this_thread::sleep_for(50ms);
    EXPECT_EQ(host.latencies, 0);
    // Some hosts stop and start the plug-in inside of the call.
    int setUps = -1;
    // Restarts the plug-in from within the bridge's own call, which must neither hang nor set up
    // again. The count starts at -1, so a callback that never ran cannot pass for the expected 0.
    host.onLatency = [&] {
        const int before = plugin.setUps;
        bridge->Stop();
        bridge->Start(HostBridge::Latency::Read);
        setUps = plugin.setUps - before;
    };
    change(200);
    EXPECT_TRUE(Becomes([&] { return host.latencies == 1; }));
    EXPECT_EQ(setUps, 0);
    // Sets up anew with the same 200 frames, which is no news for the host.
    change(200);
    std::this_thread::sleep_for(50ms);
    EXPECT_EQ(host.latencies, 1);
    EXPECT_EQ(plugin.GetTotalLatency(), 200);
}

// Hosts may react to anything by removing the plug-in, also the last one.
TEST_F(Bridge, MayEndInsideACallToTheHost) {
    // Destroys the bridge and its plug-in in the middle of the call that reports the first edit.
    // The count rises after that, so the test finds the pointer empty as soon as it sees 1.
    host.onEdit = [&] { bridge.reset(); };
    plugin.SendAutomation(TestModule::Gain, 0.9);
    plugin.SendAutomation(TestModule::Color, 0.9);
    ASSERT_TRUE(Becomes([&] { return host.edits == 1; }));
    EXPECT_EQ(bridge, nullptr);
    auto next = std::make_unique<Listener>();
    Listener& other = *next;
    HostBridge again(host, GuiInstance::Callers::AnyThread, EkString(u"Test"), std::move(next));
    host.onEdit = {};
    other.SendAutomation(TestModule::Gain, 0.9);
    // Edits of a bridge made after the last one has gone still arrive, on the same host.
    EXPECT_TRUE(Becomes([&] { return host.edits == 2; }));
}

TEST_F(Bridge, RefusesForeignStatesUnchanged) {
    // Only a view: the text has to outlive the span, as the literals here do.
    const auto bytes = [](std::string_view text) {
        return std::span(reinterpret_cast<const uint8_t*>(text.data()), text.size());
    };
    plugin.SetParameter(TestModule::Gain, 0.75);
    const EkSharedBuffer state = bridge->SaveState();
    for (const std::string_view foreign : {"", "   ", "nonsense", "<settings", "<other gain=\"1\"/>",
                                           "\x78\x9C\x01\x02\x03", "<settings></x>"})
        EXPECT_FALSE(bridge->LoadState(bytes(foreign))) << foreign;
    // Half of a real state is refused as a whole, so nothing of it may have been applied by then.
    EXPECT_FALSE(bridge->LoadState(state.GetBytes().first(state.GetSize() / 2)));
    EXPECT_EQ(plugin.GetParameter(TestModule::Gain), 0.75);
    plugin.SetParameter(TestModule::Gain, 0.25);
    EXPECT_TRUE(bridge->LoadState(state.GetBytes()));
    EXPECT_EQ(plugin.GetParameter(TestModule::Gain), 0.75);
    // Settings without any content are still settings and are accepted.
    EXPECT_TRUE(bridge->LoadState(bytes("<?xml version=\"1.0\"?><settings/>")));
}
