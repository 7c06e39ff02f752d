/*
 * Talks to the plug-in through its raw AEffect record, as a VST 2 host does. Effects come from the
 * entry point of the built library, or from an adapter around a TestPlugin that the test can still
 * reach from inside. Their calls to the host end in AnswerEffect, which notes them in the one
 * global host. The Vst2 fixture resets its version, counters, messages and hook for each test, and
 * Effect closes its record when it goes.
 */
#include "host/vst2/EkAudioPluginVSTAdapter.h"

#include "BuiltModule.h"
#include "support/Becomes.h"
#include "support/TestModule.h"

#include <dlfcn.h>
#include <gtest/gtest.h>

#include <thread>

using namespace std::chrono_literals;

namespace {

// What the host was asked, for all effects of a test.
struct Host {
    int version = 2400;
    bool wantsMidi = false;
    // Atomic because tests wait for them without calling the effect, so they are counted on
    // another thread.
    std::atomic<int> changes{0}, edits{0};
    std::vector<std::vector<VstMidiEvent>> sent;
    std::function<void(AEffect*, int)> onEdit;
} host;

t_fstPtrInt AnswerEffect(AEffect* effect, int opcode, int index, t_fstPtrInt, void* const pointer, float) {
    constexpr int ioChanged = 13;
    switch (opcode) {
    case audioMasterVersion:
        return host.version;
    case audioMasterWantMidi:
        host.wantsMidi = true;
        return 1;
    case audioMasterAutomate:
        // The hook runs before the edit is counted, so a test that sees the count also knows that
        // the hook has returned.
        if (host.onEdit) host.onEdit(effect, index);
        ++host.edits;
        return 0;
    case audioMasterProcessEvents: {
        const auto& events = *static_cast<const VstEvents*>(pointer);
        // One list for each call, with the events copied, so a test can read them after the call
        // and tell how they were grouped.
        auto& messages = host.sent.emplace_back();
        for (int i = 0; i < events.numEvents; ++i)
            messages.push_back(reinterpret_cast<const VstMidiEvent&>(*events.events[i]));
        return 1;
    }
    case ioChanged:
        ++host.changes;
        return 1;
    default:
        return 0;
    }
}

class Effect {
  public:
    explicit Effect(AEffect* made) : record(made) {}
    // Nobody here keeps the adapter, only its record. The closing call in the destructor is what
    // ends it.
    explicit Effect(std::unique_ptr<EkAudioPlugin> plugin)
        : Effect((new EkAudioPluginVSTAdapter(AnswerEffect, host.version, std::move(plugin)))->GetRecord()) {}
    ~Effect() { Call(effClose); }
    // A copy would close the same record a second time.
    Effect(const Effect&) = delete;
    Effect& operator=(const Effect&) = delete;

    AEffect* operator->() const { return record; }
    t_fstPtrInt Call(int opcode, int index = 0, t_fstPtrInt value = 0, void* pointer = nullptr,
                     float number = 0) const {
        return record->dispatcher(record, opcode, index, value, pointer, number);
    }
    std::string Text(int opcode, int index = 0) const {
        // Filled with zeros, so a call that writes nothing reads as an empty text. The checks of
        // unknown indices rely on this.
        char text[256] = {};
        Call(opcode, index, 0, text);
        return text;
    }
    int CanDo(const char* what) const { return int(Call(effCanDo, 0, 0, const_cast<char*>(what))); }

  private:
    AEffect* const record;
};

class Vst2 : public testing::Test {
  protected:
    Vst2() {
        host.version = 2400;
        host.changes = host.edits = 0;
        host.sent.clear();
        host.onEdit = {};
    }
};

// The installed plug-in, as hosts get it.
class BuiltVst2 : public Vst2 {
  protected:
    using Entry = AEffect* (*)(audioMasterCallback);
    // Declared before the entry, since members are made in this order and the lookup needs the
    // handle. Effects are locals of the tests, so they are closed before the library is.
    const std::unique_ptr<void, int (*)(void*)> library{dlopen(builtModule.c_str(), RTLD_NOW), dlclose};
    const Entry entry = reinterpret_cast<Entry>(dlsym(library.get(), "VSTPluginMain"));
};

} // namespace

TEST_F(BuiltVst2, TellsWhatItIs) {
    const Effect effect(entry(AnswerEffect));
    EXPECT_EQ(effect->magic, kEffectMagic);
    EXPECT_EQ(effect->uniqueID, 0x48764272);
    EXPECT_EQ(effect->version, 1);
    EXPECT_EQ(effect->flags, effFlagsHasEditor | effFlagsCanReplacing | effFlagsProgramChunks);
    EXPECT_EQ(effect->numParams, 394);
    EXPECT_EQ(effect->numPrograms, 0);
    EXPECT_EQ(std::pair(effect->numInputs, effect->numOutputs), std::pair(2, 2));
    EXPECT_EQ(effect.Text(effGetEffectName), "Brantel");
    EXPECT_EQ(effect.Text(effGetVendorString), "Harvonel");
    EXPECT_EQ(effect.Text(effGetProductString), "Brantel");
    EXPECT_EQ(effect.Text(effGetProgramName), "");
    EXPECT_EQ(effect.Call(effGetVstVersion), 2400);
    EXPECT_EQ(effect.Call(effGetVendorVersion), 1);
    for (int i = 0; i < effect->numParams; ++i) {
        EXPECT_EQ(effect.Call(effCanBeAutomated, i), 1);
        for (const int opcode : {effGetParamName, effGetParamDisplay, effGetParamLabel})
            EXPECT_LE(effect.Text(opcode, i).size(), 24u);
        EXPECT_NE(effect.Text(effGetParamName, i), "");
    }
    // With 394 parameters the last index is 393, so this is the first one outside.
    EXPECT_EQ(effect.Text(effGetParamName, 394), "");
    EXPECT_EQ(effect.Text(effGetParamName, -1), "");
    for (const int unknown : {-1, 394, 0x7FFF, 10000}) { // some of them mean something in VST 3
        effect->setParameter(effect.operator->(), unknown, 1);
        EXPECT_EQ(effect->getParameter(effect.operator->(), unknown), 0);
    }

    // The last three entries show that only a whole, known word counts: one letter too many, a
    // mere beginning and an empty text all get 0.
    for (const auto& [what, answer] :
         std::initializer_list<std::pair<const char*, int>>{{"receiveVstMidiEvent", 1},
                                                            {"sendVstEvents", -1},
                                                            {"receiveVstTimeInfo", 1},
                                                            {"canMono", 1},
                                                            {"bypass", -1},
                                                            {"canMonox", 0},
                                                            {"receive", 0},
                                                            {"", 0}})
        EXPECT_EQ(effect.CanDo(what), answer) << what;

    VstPinProperties pin{};
    EXPECT_EQ(effect.Call(effGetInputProperties, 1, 0, &pin), 1);
    EXPECT_NE(pin.label[0], 0);
    EXPECT_EQ(pin.flags, 3);
    EXPECT_EQ(pin.arrangementType, 1);
    // Two channels have the pins 0 and 1, so this index and the -1 below lie just outside.
    EXPECT_EQ(effect.Call(effGetInputProperties, 2, 0, &pin), 0);
    EXPECT_EQ(effect.Call(effGetOutputProperties, -1, 0, &pin), 0);
    // Both start out non-null, so the check can tell that the call cleared them, although it
    // answers 0. One address travels as the value, the other as the pointer.
    void *input = &pin, *output = &pin;
    EXPECT_EQ(effect.Call(effGetSpeakerArrangement, 0, reinterpret_cast<t_fstPtrInt>(&input), &output), 0);
    EXPECT_TRUE(!input && !output);
}

TEST_F(BuiltVst2, NeedsAHostWithAVersion) {
    host.version = 0;
    EXPECT_EQ(entry(AnswerEffect), nullptr);
}

TEST_F(BuiltVst2, KeepsItsStateInOneChunk) {
    const Effect effect(entry(AnswerEffect));
    effect->setParameter(effect.operator->(), 0, 0.75f);
    void* chunk = nullptr;
    const t_fstPtrInt size = effect.Call(effGetChunk, 0, 0, &chunk);
    ASSERT_GT(size, 0);
    // Copied, because the chunk is memory of the effect and more calls follow before it is loaded
    // again.
    const std::string saved(static_cast<char*>(chunk), size_t(size));
    effect->setParameter(effect.operator->(), 0, 0.25f);
    // Four bytes that are no state have to be refused and leave the parameter as it was.
    EXPECT_EQ(effect.Call(effSetChunk, 0, 4, const_cast<char*>("none")), 0);
    EXPECT_EQ(effect->getParameter(effect.operator->(), 0), 0.25f);
    EXPECT_EQ(effect.Call(effSetChunk, 0, size, const_cast<char*>(saved.data())), 1);
    EXPECT_EQ(effect->getParameter(effect.operator->(), 0), 0.75f);
}

TEST_F(Vst2, OldHostsGetStereoBuses) {
    host.version = 2200;
    for (const int channels : {2, 6}) {
        auto plugin = std::make_unique<TestPlugin>(2, channels);
        // The adapter takes over the plug-in, but the object stays where it is, so this reference
        // holds as long as the effect does.
        TestPlugin& made = *plugin;
        const Effect effect(std::move(plugin));
        // Two input buses with two channels each make 4, and the 6 channels of the second round
        // come down to the same.
        EXPECT_EQ(std::pair(effect->numInputs, effect->numOutputs), std::pair(4, 2));
        EXPECT_EQ(made.channelsPerBus, 2);
        EXPECT_EQ(made.inputChannelNames.GetCount(), 4);
        EXPECT_EQ(made.outputChannelNames.GetCount(), 2);
    }
}

// The host's list of pointers stays as it is.
TEST_F(Vst2, ReplacesOrAdds) {
    const Effect effect(std::make_unique<TestPlugin>(2));
    effect.Call(effMainsChanged, 0, 1);
    float left[64], right[64], outLeft[64] = {}, outRight[64] = {};
    std::fill_n(left, 64, 0.25f);
    std::fill_n(right, 64, 0.5f);
    // The second input bus has no buffers. The copy of the list made below shows whether the
    // adapter wrote replacements into the host's own array.
    float *inputs[] = {left, right, nullptr, nullptr}, *outputs[] = {outLeft, outRight};
    const auto before = std::to_array(inputs);
    for (int i = 0; i < 2; ++i) effect->processReplacing(effect.operator->(), inputs, outputs, 64);
    EXPECT_EQ(std::pair(outLeft[63], outRight[63]), std::pair(0.25f, 0.5f));
    // This call adds to what the outputs hold: 0.25 + 0.25 is 0.5, and 0.5 + 0.5 is 1.0.
    effect->process(effect.operator->(), inputs, outputs, 64);
    EXPECT_EQ(std::pair(outLeft[63], outRight[63]), std::pair(0.5f, 1.0f));
    EXPECT_EQ(std::to_array(inputs), before);
    // A missing input list counts as silence, and the output is still written. Without outputs, as
    // below, the call only has to return.
    effect->processReplacing(effect.operator->(), nullptr, outputs, 64);
    EXPECT_NEAR(outLeft[63], 0, 1e-12);
    effect->processReplacing(effect.operator->(), inputs, nullptr, 64);
}

TEST_F(Vst2, HostRepeatsAnEditWithoutEffect) {
    auto plugin = std::make_unique<TestPlugin>();
    TestPlugin& made = *plugin;
    const Effect effect(std::move(plugin));
    // Sets 0.1 from within the callback, as some hosts do with a rounded or old value. The plug-in
    // must stay at 0.75 then, yet follow a value set after the edit.
    host.onEdit = [](AEffect* record, int index) { record->setParameter(record, index, 0.1f); };
    made.SetParameter(TestModule::Gain, 0.75);
    made.SendAutomation(TestModule::Gain, 0.75);
    EXPECT_TRUE(Becomes([&] { return host.edits == 1; }, [] {}));
    EXPECT_EQ(made.GetParameter(TestModule::Gain), 0.75);
    effect->setParameter(effect.operator->(), TestModule::Gain, 0.25f);
    EXPECT_EQ(made.GetParameter(TestModule::Gain), 0.25);
}

TEST_F(Vst2, SendsMusicAfterTheBlock) {
    auto plugin = std::make_unique<TestPlugin>();
    TestPlugin& made = *plugin;
    const Effect effect(std::move(plugin));
    const auto play = [&] {
        float samples[16] = {};
        float* channels[] = {samples, samples};
        effect->processReplacing(effect.operator->(), channels, channels, 16);
    };
    for (int note = 60; note < 63; ++note) made.SendNote(note - 60, 1, note, 0.5, true);
    play();
    play();
    // Two blocks were played but one list arrived, so a block without events does not call the
    // host.
    ASSERT_EQ(host.sent.size(), 1u);
    ASSERT_EQ(host.sent[0].size(), 3u);
    for (int i = 0; i < 3; ++i) {
        const VstMidiEvent& event = host.sent[0][size_t(i)];
        EXPECT_EQ(event.type, kVstMidiType);
        EXPECT_EQ(event.byteSize, 32);
        EXPECT_EQ(event.deltaFrames, i);
        // A note-on has 0x90, and the lower half holds the channel, here 1.
        EXPECT_EQ(event.midiData[0], 0x91);
        EXPECT_EQ(event.midiData[1], 60 + i);
        // The velocity is cut, not rounded: 0.5 * 127 is 63.5 and gives 63.
        EXPECT_EQ(event.midiData[2], 63);
    }
    // Nobody took these: the oldest are lost.
    for (int i = 0; i < 2000; ++i) made.SendNote(i, 0, 60, 0.5, true);
    play();
    size_t count = 0;
    // Starts at 1 because the first list holds the three notes from above.
    for (size_t i = 1; i < host.sent.size(); ++i) count += host.sent[i].size();
    EXPECT_EQ(count, 1024u);
    // Of the 2000 notes the first 976 are gone, so the oldest one left carries offset 976,
    // unchanged although the block has just 16 frames.
    EXPECT_EQ(host.sent[1][0].deltaFrames, 2000 - 1024);
}

// The record is known by now, and its latency is true at any time.
TEST_F(Vst2, AnnouncesLatencyOnlyAfterwards) {
    auto plugin = std::make_unique<TestPlugin>();
    TestPlugin& made = *plugin;
    // Set before the adapter exists, so that the record has the right delay from its first moment.
    made.module.records[TestModule::DelayFrames].SetValue(100);
    const Effect effect(std::move(plugin));
    EXPECT_EQ(effect->initialDelay, 100);
    EXPECT_FALSE(std::exchange(host.wantsMidi, false));
    made.receivesMIDI = true;
    effect.Call(effMainsChanged, 0, 1);
    EXPECT_TRUE(host.wantsMidi);
    // Gives an announcement that should not come the time to show up.
    std::this_thread::sleep_for(50ms);
    EXPECT_EQ(host.changes, 0);
    made.module.records[TestModule::DelayFrames].SetValue(200);
    // Only this makes the new delay count, and the host then hears of it once.
    made.InitProcessing();
    EXPECT_TRUE(Becomes([&] { return host.changes == 1; }, [] {}));
    EXPECT_EQ(effect->initialDelay, 200);
}
