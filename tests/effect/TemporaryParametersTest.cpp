/*
 * Covers an engine that exchanges some of its parameters while it runs. ChangingModule plays the
 * engine: it tells its host to let go of the old parameters, builds new ones and asks for them to
 * be taken in. ChangingPlugin hosts it and links a macro, a MIDI controller and a note to one
 * parameter by name, so the tests can see whether these find it again. One test does all this
 * while three other threads use the plugin.
 */
#include "effect/EkAudioEffectPluginToAudioPluginAdapter.h"
#include "support/TestModule.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

// An engine that has other parameters at run time. They go as soon as it has said so.
struct ChangingModule : TestModule {
    ChangingModule() { info.flags |= EkPluginInfo::HasTemporaryParameters; }
    // The records are members and are freed after this body, so the host has to let go of them
    // here.
    ~ChangingModule() override { Tell(EkPluginHost::DropTemporaryParameters); }

    void Tell(EkPluginHost::Notice notice) {
        EkServiceArguments none;
        CallHost(notice, none);
    }
    void Replace(std::initializer_list<EkString> names) {
        // Has to come before the list is emptied, because clearing it frees records that the host
        // still points to. The host is told to rebuild only when the new list is complete.
        Tell(EkPluginHost::DropTemporaryParameters);
        info.temporaryParameters = {};
        own.clear();
        for (const EkString& name : names) {
            own.push_back(std::make_unique<EkPluginParameter>());
            DefineRealParameter(*own.back(), name, name, u"", 0, 1, 0).Set(EkPluginParameter::EndsGroup);
            info.temporaryParameters.Add(own.back().get());
        }
        Tell(EkPluginHost::RebuildParameters);
    }
    void Process(const float* const* inputs, float* const* outputs, int frames) override {
        longestBlock = std::max(longestBlock, frames);
        TestModule::Process(inputs, outputs, frames);
    }

    std::vector<std::unique_ptr<EkPluginParameter>> own;
    int longestBlock = 0;
};

class ChangingPlugin : public EkAudioEffectPluginToAudioPluginAdapter {
  public:
    ChangingPlugin() : EkAudioEffectPluginToAudioPluginAdapter({}) {
        EkPluginSystem::CreatePlugin(RunPluginInterface<ChangingModule>, u"Changing", engine);
        // The engine owns the module, so this pointer is good only as long as the engine lives.
        module = static_cast<ChangingModule*>(engine->GetInstance());
        // The module's parameters go in before those of the controllers, and numbering and
        // processing are set up when both are there.
        AddModule(*engine, u"Engine");
        AddControllerParameters();
        RenumberAutomationAdapters();
        midiControllers.enabled = midiControllers.notesEnabled = true;
        InitProcessing();
    }
    // The engine is a member here and goes before the base class does, so the base has to give up
    // the engine's parameters first.
    ~ChangingPlugin() override { Unbind(); }

    // A macro, a MIDI controller and a note all move this parameter.
    void LinkAll(const EkString& name) {
        macros[0].Edit([&](MacroSettings& settings) {
            MacroLinkSettings& link = settings.links[0];
            link.enabled = true;
            link.parameterName = name;
            link.rangeMode = EkRangeMode::Interval;
            link.value = 0;
            link.maxValue = 1;
        });
        EkMIDIController& slot = midiControllers.controllers[0];
        slot.enabled.SetValue(1);
        midiControllers.SetParameter(slot, name);
        EkNoteController& note = midiControllers.notes[0];
        note.enabled.SetValue(1);
        note.mode = EkNoteControllerMode::OnOff;
        midiControllers.SetParameter(note, name);
    }
    void Play(std::initializer_list<uint8_t> message = {}) {
        // Both channels share one buffer, which also serves as input and output.
        float samples[64] = {}, *channels[slotCount] = {samples, samples};
        // The event is handed over inside a block scope, which ends before the audio is processed.
        // Without a message of three bytes only sound is played.
        if (BlockScope scope(*this); scope && message.size() == 3) ProcessMIDIEvent(0, message.begin());
        ProcessAudio(channels, channels, 64, true);
    }

    std::unique_ptr<EkAudioEffectPluginHost> engine;
    ChangingModule* module = nullptr;

  protected:
    void InitProcessing_LockedPart() override {
        module->ApplyProcessingFormat(GetFormat().engineChannels, GetFormat().engineRate);
    }
    // The module applies its changes after the adapter has done so.
    void ApplyPendingChanges() override {
        EkAudioEffectPluginToAudioPluginAdapter::ApplyPendingChanges();
        module->ApplyPendingChanges();
    }
    void Process(const float* const* inputs, float* const* outputs, int frames) override {
        module->Process(inputs, outputs, frames);
    }
};

// Status bytes of MIDI with the channel bits at zero, which is the first channel.
constexpr uint8_t controller = 0xB0, noteOn = 0x90;

} // namespace

TEST(TemporaryParameters, AreFoundAgainByTheirNames) {
    ChangingPlugin plugin;
    ChangingModule& module = *plugin.module;
    // Temporary parameters lie from this index on and are not counted, so neither the count nor
    // the place of the macro may move when they change.
    const int hostCount = plugin.GetParameterCount(),
              value = plugin.FindParameterByName(u"MultiParameter 1 - Value");
    // Tries the three links in turn on one record: a quarter from the macro, then the full value
    // of 127 from the controller.
    const auto follows = [&](EkPluginParameter& record) {
        plugin.SetParameter(value, 0.25);
        plugin.Play();
        EXPECT_EQ(record.GetValue(), 0.25);
        plugin.Play({controller, 1, 127});
        EXPECT_EQ(record.GetValue(), 1);
        // The controller has left a 1, so without this the note would seem to work even if it did
        // nothing.
        record.SetValue(0);
        plugin.Play({noteOn, 48, 100});
        EXPECT_EQ(record.GetValue(), 1);
    };

    module.Replace({u"Bite", u"Warmth"});
    // The name lacks the dash of "Engine - Warmth" and must be found all the same.
    plugin.LinkAll(u"Engine Warmth"); // as an older version wrote it
    follows(*module.own[1]);

    // Warmth moves from the second place to the first, so a link kept by index would now drive
    // Colour.
    module.Replace({u"Warmth", u"Colour", u"Grain"});
    follows(*module.own[0]);
    EXPECT_EQ(plugin.GetParameterID(hostCount + 2), u"Engine - Grain");
    EXPECT_EQ(plugin.GetParameterCount(), hostCount);
    EXPECT_EQ(plugin.FindParameterByName(u"MultiParameter 1 - Value"), value);

    // Slots take the most similar name. A macro lets go, since it might drive something quite different.
    module.Replace({u"Grain", u"Warmth amount"});
    plugin.Play({controller, 1, 127});
    EXPECT_EQ(module.own[1]->GetValue(), 1);
    const MacroSettings settings = plugin.macros[0].GetSettings();
    ASSERT_EQ(settings.links.size(), 1);
    EXPECT_FALSE(settings.links[0].enabled);
    EXPECT_EQ(settings.links[0].parameterName, plugin.GetParameterID(0));
}

// Nobody may be inside a parameter that has gone: its memory has gone too.
TEST(TemporaryParameters, ComeAndGoWhileEverythingRuns) {
    ChangingPlugin plugin;
    ChangingModule& module = *plugin.module;
    module.Replace({u"Warmth", u"Bite"});
    plugin.LinkAll(u"Engine - Warmth");
    const int count = plugin.GetParameterCount(),
              value = plugin.FindParameterByName(u"MultiParameter 1 - Value");
    std::atomic<bool> done{false};
    std::thread host([&] {
        for (int i = 0; !done; ++i) {
            const double position = i % 100 / 100.0;
            plugin.SetParameter(i % TestModule::recordCount, position);
            // Reaches four places past the count, while only two or three temporary parameters
            // exist at a time. Calls for a place that is empty must do no harm.
            plugin.SetParameter(count + i % 4, position);
            plugin.GetParameterValueName(count + i % 4);
            plugin.SetParameter(value, position);
        }
    });
    std::thread audio([&] {
        for (uint8_t i = 0; !done; i = (i + 1) % 128) plugin.Play({controller, 1, i});
    });
    std::thread editor([&] {
        while (!done) plugin.Tick();
    });
    // Odd rounds bring two names and even ones three. The last round is 199, so Warmth ends up
    // first, where the final check looks for it.
    for (int i = 0; i < 200; ++i)
        i % 2 ? module.Replace({u"Warmth", u"Bite"}) : module.Replace({u"Grain", u"Bite amount", u"Warmth"});
    done = true;
    host.join();
    audio.join();
    editor.join();
    // Warmth is in both lists, so the macro must still hold it after 200 exchanges.
    EXPECT_EQ(plugin.macros[0].GetSettings().links[0].parameterName, u"Engine - Warmth");
    plugin.Play(); // what the macro had still to do
    plugin.Play({controller, 1, 127});
    EXPECT_EQ(module.own[0]->GetValue(), 1);
}

TEST(TemporaryParameters, OfModelsHearTheirEditorsAnew) {
    EkPluginParameter record;
    ModelAdapter own(record);
    // The record, the adapter and this entry are declared before the plugin, so they outlive it
    // and are still there when it lets go of them.
    EkPluginSpecialParameter special{EkPluginSpecialParameter::Adapter, {}, {}, {}, &own};
    ChangingPlugin plugin;
    plugin.module->info.temporarySpecialParameters.Add(&special);
    // Brings no ordinary parameters, but the rebuild takes in the special one added above and
    // attaches it once.
    plugin.module->Replace({});
    EXPECT_EQ(own.attached, 1);
    EXPECT_GE(plugin.FindParameterByName(u"Engine - Model"), plugin.GetParameterCount());
    plugin.module->Tell(EkPluginHost::AttachEditors);
    EXPECT_EQ(own.attached, 2);
}

TEST(EffectModule, SaysHowLongItsBlocksMayBe) {
    ChangingPlugin plugin;
    plugin.Play();
    EXPECT_EQ(plugin.module->longestBlock, 64);
    plugin.module->info.maximumBlock = 24;
    plugin.module->Tell(EkPluginHost::BlockSizeChanged);
    // The longest block only ever grows, so it must start again from zero to show the new limit.
    // The 64 frames then have to come in pieces of 24 at most.
    plugin.module->longestBlock = 0;
    plugin.Play();
    EXPECT_EQ(plugin.module->longestBlock, 24);
}
