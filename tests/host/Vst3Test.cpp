/*
 * Drives the built plug-in through its VST 3 interfaces: first what it declares (class, buses,
 * parameters, controllers), then how it bears odd blocks, states and busy threads, and last how it
 * reports latency. The Vst3 fixture loads the module and one instance for each test; Save and Load
 * move states through streams, and Play sends a constant level through in place. Values set at the
 * controller and points sent with a block are separate paths, and several tests depend on the
 * order in which the two are used.
 */
#include "BuiltModule.h"
#include "Vst3Frame.h"
#include "Vst3Host.h"
#include "host/HostBridge.h"
#include "io/EkMemoryStream.h"
#include "io/EkXMLItem.h"
#include "support/Becomes.h"

#include <gtest/gtest.h>
#include <pluginterfaces/vst/ivstmidicontrollers.h>

#include <cmath>
#include <numbers>
#include <set>
#include <thread>

using namespace vst3;

namespace {

constexpr TUID classIdentifier = INLINE_UID(0x3F8A1C52, 0x9D6E47B0, 0x48764272, 0x48764272);

class Vst3 : public testing::Test {
  protected:
    // The text starts empty, and a failure names the parameter, as callers go through hundreds of
    // them.
    std::u16string GetText(ParamID id, double value) {
        String128 text{};
        EXPECT_EQ(plugin.controller->getParamStringByValue(id, value, text), kResultOk) << id;
        return text;
    }
    std::vector<uint8_t> Save() {
        Stream stream;
        EXPECT_EQ(plugin.component->getState(&stream), kResultOk);
        return stream.bytes;
    }
    // The piece limits how much the stream hands out in one read, so a small one makes the plug-in
    // read on until the end. The default sets no limit.
    tresult Load(std::vector<uint8_t> state, size_t piece = SIZE_MAX) {
        Stream stream(std::move(state));
        stream.largestPiece = piece;
        return plugin.component->setState(&stream);
    }
    // Two channels of the same sound; false when something is no number.
    bool Play(int frames, float level = 0.25f) {
        // The buffers are filled for each call and then overwritten by the result, which stays in
        // them for the test to look at. With 0 frames they are empty and the check at the end
        // holds by itself, so such a call is a mere flush.
        left.assign(size_t(frames), level);
        right = left;
        const float* const inputs[] = {left.data(), right.data()};
        float* const outputs[] = {left.data(), right.data()};
        plugin.Process(inputs, outputs, frames);
        return std::all_of(left.begin(), left.end(), [](float sample) { return std::isfinite(sample); });
    }

    // Declared before the instance, so it is loaded first and unloaded last.
    const Module module{builtModule};
    Instance plugin{module};
    std::vector<float> left, right;
};

std::vector<uint8_t> WithOversampling(const std::vector<uint8_t>& state) {
    EkXMLItem settings;
    EkMemoryStream source{std::span(state)}, changed;
    EXPECT_TRUE(settings.LoadCompressedOrPlain(source));
    // Changes one attribute in an otherwise unchanged state, so whatever follows from loading it
    // comes from oversampling.
    settings.SetAttribute(u"upsampling", u"4");
    settings.SaveCompressed(changed);
    const auto bytes = changed.GetBytes();
    return {bytes.begin(), bytes.end()};
}

} // namespace

TEST_F(Vst3, RegistersOneClass) {
    IPluginFactory& factory = module.GetFactory();
    FUnknownPtr<IPluginFactory3> newest(&factory);
    ASSERT_TRUE(newest);
    PFactoryInfo maker;
    PClassInfo2 info;
    PClassInfoW wide;
    ASSERT_EQ(factory.getFactoryInfo(&maker), kResultOk);
    EXPECT_STREQ(maker.vendor, "Harvonel");
    EXPECT_EQ(maker.flags, PFactoryInfo::kUnicode);
    ASSERT_EQ(factory.countClasses(), 1);
    ASSERT_EQ(newest->getClassInfo2(0, &info), kResultOk);
    ASSERT_EQ(newest->getClassInfoUnicode(0, &wide), kResultOk);
    EXPECT_TRUE(FUnknownPrivate::iidEqual(info.cid, classIdentifier));
    EXPECT_STREQ(info.name, "Brantel");
    EXPECT_STREQ(info.category, "Audio Module Class");
    EXPECT_STREQ(info.subCategories, "Fx|Dynamics");
    EXPECT_STREQ(info.version, "7.10");
    EXPECT_EQ(std::u16string(wide.name), u"Brantel");
    // There is one class, so only index 0 is valid, and both neighbours have to be refused.
    EXPECT_NE(newest->getClassInfo2(1, &info), kResultOk);
    EXPECT_NE(newest->getClassInfo2(-1, &info), kResultOk);

    // Points at itself merely to be non-null, so that a failed call can be seen to clear it.
    void* object = &object;
    EXPECT_NE(factory.createInstance(IComponent::iid, IComponent::iid, &object), kResultOk);
    EXPECT_EQ(object, nullptr);
    // The interface that was asked for, with one reference.
    ASSERT_EQ(factory.createInstance(classIdentifier, IEditController::iid, &object), kResultOk);
    // The count that is left has to be zero, which proves that the caller held the only reference.
    EXPECT_EQ(static_cast<IEditController*>(object)->release(), 0u);
}

TEST_F(Vst3, OffersItsInterfacesOnly) {
    const auto ask = [&](const TUID& id) {
        // Starts non-null for the same reason: a refusal has to clear the pointer as well as
        // return an error.
        void* object = this;
        const tresult result = plugin.component->queryInterface(id, &object);
        EXPECT_EQ(result == kResultOk, object != nullptr);
        // A granted query adds a reference, which has to be given back here.
        if (object) static_cast<FUnknown*>(object)->release();
        return result == kResultOk;
    };
    // One object answers for component, processor and controller alike, so all of these are asked
    // of the same pointer.
    for (const FUID& id : {FUnknown::iid, IPluginBase::iid, IComponent::iid, IAudioProcessor::iid,
                           IEditController::iid, IMidiMapping::iid, IProcessContextRequirements::iid})
        EXPECT_TRUE(ask(id));
    EXPECT_FALSE(ask(IPluginFactory::iid));
    EXPECT_FALSE(ask(IComponentHandler::iid));
}

TEST_F(Vst3, StartsTwice) {
    const int32 buses = plugin.component->getBusCount(kAudio, kInput);
    const int32 parameters = plugin.controller->getParameterCount();
    // Starting or ending again succeeds without harm to the lists: a second start must not add the
    // buses and parameters once more.
    EXPECT_EQ(plugin.component->initialize(nullptr), kResultOk);
    EXPECT_EQ(plugin.component->terminate(), kResultOk);
    EXPECT_EQ(plugin.component->terminate(), kResultOk);
    EXPECT_EQ(plugin.component->initialize(nullptr), kResultOk);
    EXPECT_EQ(plugin.component->getBusCount(kAudio, kInput), buses);
    EXPECT_EQ(plugin.controller->getParameterCount(), parameters);
    plugin.Start(48000, 512);
    EXPECT_TRUE(Play(512));
}

TEST_F(Vst3, TellsItsBuses) {
    IComponent& component = *plugin.component;
    struct Case {
        MediaType type;
        BusDirection direction;
        std::u16string name;
        int32 channels;
    };
    for (const Case& expected :
         {Case{kAudio, kInput, u"Stereo In", 2}, Case{kAudio, kOutput, u"Stereo Out", 2},
          Case{kEvent, kInput, u"Midi In", 16}}) {
        BusInfo info{};
        ASSERT_EQ(component.getBusCount(expected.type, expected.direction), 1);
        ASSERT_EQ(component.getBusInfo(expected.type, expected.direction, 0, info), kResultOk);
        EXPECT_EQ(std::u16string(info.name), expected.name);
        // For the event bus this is the number of MIDI channels, not of audio channels.
        EXPECT_EQ(info.channelCount, expected.channels);
        EXPECT_EQ(info.busType, kMain);
        EXPECT_EQ(info.flags, uint32(BusInfo::kDefaultActive));
        EXPECT_EQ(component.activateBus(expected.type, expected.direction, 0, true), kResultOk);
    }
    EXPECT_EQ(component.getBusCount(kEvent, kOutput), 0);
    // None of these buses exists: one index too high, a negative one, and the event output, which
    // has no bus at all.
    for (const auto& [type, direction, index] :
         {std::tuple(kAudio, kInput, 1), {kAudio, kInput, -1}, {kAudio, kOutput, 1}, {kEvent, kOutput, 0}}) {
        BusInfo info{};
        SpeakerArrangement arrangement = 0;
        EXPECT_NE(component.getBusInfo(type, direction, index, info), kResultOk);
        EXPECT_NE(component.activateBus(type, direction, index, true), kResultOk);
        // Only audio buses have a speaker arrangement to ask for.
        if (type == kAudio) {
            EXPECT_NE(plugin.processor->getBusArrangement(direction, index, arrangement), kResultOk);
        }
    }
    // Neither number is a known type or direction, so the count has to be 0.
    EXPECT_EQ(component.getBusCount(7, 9), 0);
}

TEST_F(Vst3, TakesArrangementsWholeOrNotAtAll) {
    using namespace SpeakerArr;
    struct Case {
        std::vector<SpeakerArrangement> inputs, outputs;
        bool taken;
    };
    // Holds what was accepted last, indexed by direction. A refused offer leaves it alone, so the
    // checks below also prove that half of an offer is not taken over.
    SpeakerArrangement expected[2] = {kStereo, kStereo};
    // The order matters: mono in and stereo out is accepted first, and the five refusals after it
    // must leave just that in place. The offers are copies because the call takes pointers to
    // values it may change.
    for (Case offer :
         {Case{{kMono}, {kStereo}, true}, Case{{k51}, {k51}, false}, Case{{kStereo}, {k51}, false},
          Case{{}, {}, false}, Case{{kEmpty}, {kStereo}, false}, Case{{kStereo, kStereo}, {kStereo}, false},
          Case{{kMono}, {kMono}, true}, Case{{kStereo}, {kStereo}, true}}) {
        const tresult result =
            plugin.processor->setBusArrangements(offer.inputs.data(), int32(offer.inputs.size()),
                                                 offer.outputs.data(), int32(offer.outputs.size()));
        EXPECT_EQ(result == kResultTrue, offer.taken);
        if (offer.taken) {
            expected[kInput] = offer.inputs[0];
            expected[kOutput] = offer.outputs[0];
        }
        for (const BusDirection direction : {kInput, kOutput}) {
            SpeakerArrangement present = 0;
            BusInfo info{};
            plugin.processor->getBusArrangement(direction, 0, present);
            plugin.component->getBusInfo(kAudio, direction, 0, info);
            EXPECT_EQ(present, expected[direction]);
            EXPECT_EQ(info.channelCount, getChannelCount(present));
        }
    }
}

TEST_F(Vst3, ListsItsParameters) {
    IEditController& controller = *plugin.controller;
    // The plug-in's own 394 parameters, one for the bypass and 130 for MIDI controllers, which
    // makes 525.
    ASSERT_EQ(controller.getParameterCount(), 394 + 1 + 130);
    std::set<ParamID> ids;
    int automatable = 0, bypasses = 0;
    for (int32 i = 0; i < controller.getParameterCount(); ++i) {
        ParameterInfo info{};
        ASSERT_EQ(controller.getParameterInfo(i, info), kResultOk);
        // The insertion reports false for an identifier that was there before.
        EXPECT_TRUE(ids.insert(info.id).second) << info.id;
        EXPECT_NE(info.title[0], 0) << i;
        // 0 steps mean a continuous parameter and 1 a switch; no others are expected.
        EXPECT_TRUE(info.stepCount == 0 || info.stepCount == 1);
        EXPECT_TRUE(info.defaultNormalizedValue >= 0 && info.defaultNormalizedValue <= 1);
        EXPECT_EQ(info.unitId, 0);
        automatable += (info.flags & ParameterInfo::kCanAutomate) != 0;
        bypasses += (info.flags & ParameterInfo::kIsBypass) != 0;
        for (const double value : {0.0, 0.25, 1.0}) {
            const double plain = controller.normalizedParamToPlain(info.id, value);
            // The way to the plain value and back has to return exactly the same number, so there
            // is no tolerance.
            EXPECT_EQ(controller.plainParamToNormalized(info.id, plain), value);
            EXPECT_EQ(controller.setParamNormalized(info.id, value), kResultOk);
            EXPECT_EQ(controller.getParamNormalized(info.id), value) << info.id;
        }
    }
    // The 394 and the bypass; the controller parameters do not offer automation.
    EXPECT_EQ(automatable, 395);
    EXPECT_EQ(bypasses, 1);
    ParameterInfo info{};
    EXPECT_NE(controller.getParameterInfo(-1, info), kResultOk);
    EXPECT_NE(controller.getParameterInfo(525, info), kResultOk);
    String128 text{};
    double value = 0;
    // Chosen at the edges: 394 follows the last parameter, 9999 comes just before the first
    // controller and 10130 just after the last.
    for (const ParamID unknown : {394u, 9999u, 10130u, 0xFFFFFFFFu}) {
        EXPECT_NE(controller.setParamNormalized(unknown, 0.5), kResultOk);
        EXPECT_EQ(controller.getParamNormalized(unknown), 0);
        EXPECT_NE(controller.getParamStringByValue(unknown, 0.5, text), kResultOk);
        EXPECT_NE(controller.getParamValueByString(unknown, text, value), kResultOk);
    }
}

// What is typed as it was shown shows the same again.
TEST_F(Vst3, ReadsItsOwnTexts) {
    for (int32 i = 0; i < plugin.controller->getParameterCount(); ++i) {
        ParameterInfo info{};
        plugin.controller->getParameterInfo(i, info);
        for (int step = 0; step <= 20; ++step) {
            std::u16string text = GetText(info.id, step / 20.0);
            double value = -1;
            ASSERT_EQ(plugin.controller->getParamValueByString(info.id, text.data(), value), kResultOk);
            // Texts are compared rather than values, as a text is rounded and several values can
            // share it.
            EXPECT_EQ(GetText(info.id, value), text)
                << EkString(std::u16string_view(info.title)).ToUTF8() << " " << step / 20.0;
        }
    }
    EXPECT_EQ(GetText(HostBridge::BypassID, 1), u"On");
    // A controller shows 0 to 127, and here 63.5 is rounded up to 64.
    EXPECT_EQ(GetText(HostBridge::FirstControllerID + 7, 0.5), u"64");
}

TEST_F(Vst3, MapsMidiControllers) {
    const FUnknownPtr<IMidiMapping> mapping(plugin.component);
    ParamID id = 0;
    // The MIDI channel does not enter the identifier: controller 7 on channel 3 is 10000 + 7.
    // Pitch bend is number 129 and so gets 10129.
    EXPECT_EQ(mapping->getMidiControllerAssignment(0, 3, 7, id), kResultTrue);
    EXPECT_EQ(id, 10007u);
    EXPECT_EQ(mapping->getMidiControllerAssignment(0, 0, kPitchBend, id), kResultTrue);
    EXPECT_EQ(id, 10129u);
    // Controllers run from 0 to 129, so 130 is the first without a parameter. The next call fails
    // for its bus, as there is only bus 0.
    EXPECT_NE(mapping->getMidiControllerAssignment(0, 0, 130, id), kResultTrue);
    EXPECT_NE(mapping->getMidiControllerAssignment(1, 0, 7, id), kResultTrue);
}

TEST_F(Vst3, PlaysAnyFormat) {
    EXPECT_EQ(plugin.processor->canProcessSampleSize(kSample32), kResultTrue);
    EXPECT_NE(plugin.processor->canProcessSampleSize(kSample64), kResultTrue);
    ProcessSetup setup{kRealtime, kSample64, 512, 48000};
    // A host may skip the question above, so the setup has to refuse 64-bit samples by itself.
    EXPECT_NE(plugin.processor->setupProcessing(setup), kResultOk);
    // The odd ones are what strict checkers ask for.
    for (const double rate :
         {1234.5678, 8000., 12345.678, 22050., 44100., 48000., 88200., 96000., 192000., 384000., 1234567.8})
        for (const int longest : {1, 64, 1000, 8192}) {
            // The same instance is started again for each of the 44 pairs of rate and length, so
            // nothing may depend on the format before.
            plugin.Start(rate, longest, longest == 1000 ? kOffline : kRealtime);
            // Lengths change from block to block up to the announced maximum. With a longest block
            // of 1, the half is 0 as well.
            for (const int frames : {longest, 0, longest / 2, longest}) {
                EXPECT_TRUE(Play(frames)) << rate << " Hz, " << frames << " of " << longest;
            }
        }
}

// What hosts may leave out, and what they may send too much of.
TEST_F(Vst3, BearsOddBlocks) {
    plugin.Start(48000, 256);
    // Known and unknown identifiers get 300 points each. The values run from -0.2 to 1.295 and the
    // offsets from -5 to 892, so both leave their range on either side, the block being 256 frames
    // long.
    for (const ParamID id : {0u, 393u, 394u, 9999u, 10000u, 10129u, 10130u, 0x7FFFu, 0xFFFFFFFFu})
        for (int32 point = 0; point < 300; ++point)
            plugin.changes.Add(id, point / 200.0 - 0.2, point * 3 - 5);
    plugin.changes.queues.emplace_back(5u); // without a point
    Event event{};
    // Goes through several event types up to one that does not exist, with offsets before the
    // block or far behind it.
    for (const uint16 type : {0, 1, 2, 3, 4, 65535}) {
        event.type = type;
        event.sampleOffset = type == 1 ? -7 : 100000;
        plugin.events.events.push_back(event);
    }
    event.type = Event::kNoteOnEvent;
    // Channel 99, pitch -3 and velocity 2 all lie outside what a note can have.
    event.noteOn = {99, -3, 0, 2, 0, -1};
    plugin.events.events.push_back(event);
    EXPECT_TRUE(Play(256));

    // No buffers, no changes and no frames: such a call still has to succeed.
    ProcessData nothing;
    EXPECT_EQ(plugin.processor->process(nothing), kResultOk);
    ProcessData wide;
    wide.symbolicSampleSize = kSample64;
    EXPECT_NE(plugin.processor->process(wide), kResultOk);

    // Inactive buses have null buffers; silent inputs are flagged, and what comes out is not.
    float samples[256] = {};
    // The first list has null channels, the second has both channels in one buffer. The loops add
    // a third case, where the list itself is null.
    float *none[2] = {}, *silent[2] = {samples, samples};
    AudioBusBuffers input, output;
    input.numChannels = output.numChannels = 2;
    ProcessData data;
    data.numSamples = 256;
    data.numInputs = data.numOutputs = 1;
    data.inputs = &input;
    data.outputs = &output;
    for (float** const from : {none, silent, static_cast<float**>(nullptr)})
        for (float** const to : {none, silent, static_cast<float**>(nullptr)}) {
            input.channelBuffers32 = from;
            output.channelBuffers32 = to;
            // One bit for each of the two channels. Set again in each round, as the call before
            // has cleared the output's flags.
            input.silenceFlags = output.silenceFlags = 3;
            EXPECT_EQ(plugin.processor->process(data), kResultOk);
            EXPECT_EQ(output.silenceFlags, 0u);
        }
}

TEST_F(Vst3, TakesTheLastPointAndRoundsBypass) {
    plugin.Start(48000, 256);
    for (const int32 offset : {0, 64, 128}) plugin.changes.Add(0, offset / 512.0, offset);
    Play(256);
    // The points are 0, 0.125 and 0.25, the last from 128 / 512; only that one may remain at the
    // end of the block.
    EXPECT_EQ(plugin.controller->getParamNormalized(0), 0.25);
    // The bypass is on or off: 0.51 becomes 1, while exactly 0.5 still counts as off.
    for (const auto& [value, bypassed] : {std::pair(0.51, 1.0), {0.5, 0.0}}) {
        plugin.changes.Add(HostBridge::BypassID, value);
        Play(0); // a flush without sound counts, too
        EXPECT_EQ(plugin.controller->getParamNormalized(HostBridge::BypassID), bypassed);
    }
}

// A host reads back what it set, until the processor has heard of it; then the plug-in answers.
TEST_F(Vst3, KeepsValuesUntilTheNextBlock) {
    plugin.Start(48000, 256);
    Play(256);
    const double before = plugin.controller->getParamNormalized(0);
    plugin.controller->setParamNormalized(0, 0.75);
    EXPECT_EQ(plugin.controller->getParamNormalized(0), 0.75);
    Play(256);
    // The block carried no change for this parameter, so the value set at the controller alone is
    // gone again.
    EXPECT_EQ(plugin.controller->getParamNormalized(0), before);
    plugin.controller->setParamNormalized(0, 0.75);
    // Now the same value also reaches the processor, as a proper host sends it, and therefore it
    // stays.
    plugin.changes.Add(0, 0.75);
    Play(256);
    EXPECT_EQ(plugin.controller->getParamNormalized(0), 0.75);
}

// Switched by flushes without sound, as a strict checker does it.
TEST_F(Vst3, RemembersTheBypass) {
    const auto flush = [&](double bypass) {
        // Left without frames or buffers, so a parameter change is all that the call brings.
        ProcessData data;
        ParameterChanges changes;
        changes.Add(HostBridge::BypassID, bypass);
        data.inputParameterChanges = &changes;
        plugin.processor->process(data);
        return plugin.controller->getParamNormalized(HostBridge::BypassID);
    };
    plugin.Start(48000, 512);
    EXPECT_EQ(flush(1), 1);
    Stream state;
    plugin.component->getState(&state);
    EXPECT_EQ(flush(0), 0);
    // Switches the controller off too, so the 1 expected at the end can come only from the state.
    plugin.controller->setParamNormalized(HostBridge::BypassID, 0);
    EXPECT_EQ(Load(state.bytes), kResultOk);
    // Saving left the position at the end of the bytes, and the controller has to read them from
    // the start.
    state.position = 0;
    EXPECT_EQ(plugin.controller->setComponentState(&state), kResultOk);
    EXPECT_EQ(plugin.controller->getParamNormalized(HostBridge::BypassID), 1);
}

// Whatever the threads of a host do at once: no failure inside, and sound goes on.
TEST_F(Vst3, LivesThroughABusyHost) {
    plugin.Start(48000, 128);
    std::atomic<bool> playing{true};
    std::atomic<int> blocks{0};
    std::thread audio([&] {
        while (playing) {
            plugin.changes.Add(ParamID(blocks % 394), (blocks % 100) / 100.0);
            // Lengths run from 0 to 128, the maximum given to Start. A failed check leaves only
            // this thread's function; the blocks then stop, and the wait for more than 20 can run
            // into failure.
            ASSERT_TRUE(Play(blocks % 129));
            ++blocks;
        }
    });
    std::vector<std::thread> others;
    for (int i = 0; i < 3; ++i)
        others.emplace_back([&, i] {
            for (int round = 0; round < 2000; ++round) {
                // Steps of 7 with an offset for each thread, so the threads touch parameters in
                // the same range but seldom the same one at once.
                const auto id = ParamID((round * 7 + i) % 394);
                plugin.controller->setParamNormalized(id, round / 2000.0);
                plugin.controller->getParamNormalized(id);
                GetText(id, 0.5);
                plugin.processor->getTailSamples();
                plugin.processor->getLatencySamples();
            }
        });
    // Meanwhile this thread saves and loads whole states, so these meet both the sound and the
    // calls above.
    for (int round = 0; round < 20; ++round) EXPECT_EQ(Load(Save()), kResultOk);
    for (std::thread& thread : others) thread.join();
    EXPECT_TRUE(Becomes([&] { return blocks > 20; }, [] {}));
    // Has to be cleared before the join, or the audio thread would play on.
    playing = false;
    audio.join();
}

TEST_F(Vst3, HasRoomForHundredInstances) {
    // A deque leaves its elements where they are as it grows, so instances need not be moved.
    std::deque<Instance> instances;
    for (int i = 0; i < 100; ++i) instances.emplace_back(module).Start(48000, 512);
    EXPECT_TRUE(Play(0));
}

TEST_F(Vst3, CallsTheHostFromItsOwnLoop) {
    FUnknownPtr<IPluginFactory3> factory(&module.GetFactory());
    RunLoop loop;
    // The context is given before the instance below is made, so that one finds the host's loop.
    ASSERT_EQ(factory->setHostContext(&loop), kResultOk);
    {
        Instance served(module);
        served.Start(48000, 512);
        Stream state(WithOversampling(Save()));
        ASSERT_EQ(served.component->setState(&state), kResultOk);
        // The loop is not turned during this time. A restart reported now would have come from
        // another thread, which the next check rules out.
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        EXPECT_EQ(served.handler.restarts, 0);
        EXPECT_TRUE(Becomes([&] { return served.handler.restarts == 1; }, [&] { loop.Turn(); }));
    }
    // The instance is gone by here and must have taken everything it registered out of the loop.
    EXPECT_TRUE(loop.IsEmpty());
    // The loop is a local, so the factory must let go of it before the test ends.
    factory->setHostContext(nullptr);
}

TEST_F(Vst3, LooksAheadAsFarAsItWasToldBeforeItStarts) {
    for (int32 i = 0; i < plugin.controller->getParameterCount(); ++i) {
        ParameterInfo info{};
        plugin.controller->getParameterInfo(i, info);
        // Sets all parameters whose title ends in this word to their maximum, before Start and
        // without a block that carries them.
        if (std::u16string(info.title).ends_with(u"Attack"))
            plugin.controller->setParamNormalized(info.id, 1);
    }
    plugin.Start(48000, 512);
    // Asked right after the start, with nothing played yet: the latency must already follow from
    // the values above.
    EXPECT_GT(plugin.processor->getLatencySamples(), 0u);
}

// It is no parameter, so only a state can switch it.
TEST_F(Vst3, TellsTheLatencyOfOversampling) {
    plugin.Start(48000, 512);
    ASSERT_TRUE(Play(512));
    EXPECT_EQ(plugin.handler.restarts, 0);
    ASSERT_EQ(Load(WithOversampling(Save()), 100), kResultOk); // in small pieces
    // Blocks are played during the wait, so the news may come while sound goes on.
    EXPECT_TRUE(Becomes([&] { return plugin.handler.restarts > 0; }, [&] { Play(512); }));
    // Leaves time for a second restart, which the exact count below would reveal.
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    EXPECT_EQ(plugin.handler.restarts, 1);
    EXPECT_EQ(plugin.handler.lastFlags, kLatencyChanged);

    const size_t latency = plugin.processor->getLatencySamples();
    EXPECT_GT(latency, 0u);
    // The impulse comes out this much later, so it has to fit into the one block of 4096 samples
    // that is searched.
    ASSERT_LT(latency, 4096u);
    // Silence first, to clear out what is left of the sound played before.
    for (int i = 0; i < 20; ++i) Play(4096, 0);
    left.assign(4096, 0);
    // A single sample at position 0, so the place of the peak in the output is itself the delay.
    left[0] = 0.1f;
    right = left;
    const float* const inputs[] = {left.data(), right.data()};
    float* const outputs[] = {left.data(), right.data()};
    plugin.Process(inputs, outputs, 4096);
    // Compares magnitudes, so a peak below zero would be found as well.
    const auto highest = std::max_element(left.begin(), left.end(),
                                          [](float a, float b) { return std::fabs(a) < std::fabs(b); });
    EXPECT_EQ(size_t(highest - left.begin()), latency);
}
