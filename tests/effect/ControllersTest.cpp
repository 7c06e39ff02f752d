/*
 * Checks what MIDI does to the plug-in: controllers and notes move parameters, triggers step
 * through presets, program changes pick slots and macros learn. The fixture is its own preset
 * source and writes down the steps it is asked for. Send handles a message the way the audio
 * thread would, while RunBlock plays a block and then works off the global event queue, so
 * whatever the audio thread puts off shows only after RunBlock.
 */
#include "LimiterHost.h"
#include "io/EkStoreContext.h"
#include "support/Allocations.h"
#include "support/Texts.h"

#include <gtest/gtest.h>

namespace {

// Places in the plug-in's list of parameters. They have to be changed here when a parameter is
// added in front of them.
enum { DryWet = 15, Threshold = 16, PreviousTrigger = 392, NextTrigger = 393 };

struct Controllers : testing::Test, PresetSource {
    Controllers() {
        // The fixture's bases are destroyed after its members, so the plug-in in host never
        // outlives its preset source.
        plugin.presetSource = this;
        auto& midi = plugin.midiControllers;
        midi.enabled = midi.notesEnabled = true;
        midi.SetParameter(midi.controllers[0], u"Dry/wet");
        midi.SetParameter(midi.notes[0], u"Threshold");
    }

    void Send(int status, int first, int second) {
        const uint8_t message[3] = {uint8_t(status), uint8_t(first), uint8_t(second)};
        // The event is handled within a block scope, as it would be while a block is processed.
        EkAudioPlugin::BlockScope scope(plugin);
        plugin.ProcessMIDIEvent(0, message);
    }
    void RunBlock() {
        LimiterHost::Sound sound = MakeNoise(64, 0.1f);
        host.Run(sound);
        EkEventProcessor::GetGlobal().ProcessAll();
    }

    void Step(int direction) override { steps.push_back(direction); }
    int SmartRandom() override { return 0; }

    LimiterHost host{48000, 64};
    EkHarvonelAudioEffectPlugin& plugin = host.plugin;
    std::vector<int> steps;
};

} // namespace

TEST_F(Controllers, MoveTheirParameter) {
    EkMIDIController& slot = plugin.midiControllers.controllers[0];
    slot.enabled.SetValue(1);
    // Channel 0 listens to all channels and others count from 1, so 0xB4 reaches channel 5 and
    // 0xB5 doesn't. Positions are the value divided by 127, but velocities start at 1: a velocity
    // of 64 gives 63 / 127. Inverted, the value 127 gives 0.
    const struct {
        int status, first, second;
        double position; // -1: not for this slot
        int channel, controller;
        bool invert = false;
    } cases[] = {
        {0xB0, 20, 64, 64 / 127.0, 0, 20},
        {0xBF, 20, 127, 1, 0, 20},
        {0xB4, 20, 127, 1, 5, 20},
        {0xB5, 20, 127, -1, 5, 20},
        {0xB0, 21, 127, -1, 0, 20},
        {0xB0, 20, 127, 0, 0, 20, true},
        {0xD0, 32, 0, 32 / 127.0, 0, ControllerSettings::Aftertouch},
        {0xE0, 0, 0, 0, 0, ControllerSettings::PitchBend},
        {0x90, 60, 127, 126 / 127.0, 0, ControllerSettings::VelocityOn},
        {0x80, 60, 64, -1, 0, ControllerSettings::VelocityOn},
        {0x90, 60, 64, 63 / 127.0, 0, ControllerSettings::Velocity},
    };
    for (const auto& row : cases) {
        slot.channel = row.channel;
        slot.controller = row.controller;
        slot.invert.SetValue(row.invert);
        // Starts each row from the same position, so that a message which is not for the slot
        // leaves 0.3 behind.
        plugin.SetParameter(DryWet, 0.3);
        Send(row.status, row.first, row.second);
        EXPECT_NEAR(plugin.GetParameter(DryWet), row.position < 0 ? 0.3 : row.position, 1e-9)
            << row.status << " " << row.first;
    }
    plugin.midiControllers.enabled = false;
    Send(0xB0, slot.controller, 0);
    EXPECT_NE(plugin.GetParameter(DryWet), 0);
}

TEST_F(Controllers, ASlotWithoutParameterMovesNothing) {
    auto& midi = plugin.midiControllers;
    midi.controllers[1].enabled.SetValue(1);
    midi.notes[1].enabled.SetValue(1);
    midi.SetParameter(midi.notes[1], u"Nonsense");
    Send(0xB0, 1, 127);
    Send(0x90, 60, 127);
    // A slot that took a missing parameter for index 0 would have moved this one.
    EXPECT_EQ(plugin.GetParameter(0), 0.5);
}

TEST_F(Controllers, NotesMoveTheirParameter) {
    EkNoteController& slot = plugin.midiControllers.notes[0];
    slot.enabled.SetValue(1);
    using enum EkNoteControllerMode;
    const auto play = [&](EkNoteControllerMode mode, int note, bool on) {
        slot.mode = mode;
        Send(on ? 0x90 : 0x80, note, 100);
        return plugin.GetParameter(Threshold);
    };
    slot.channel = 1;
    // Note 60 is 261.63 Hz. The numbers fit a range from 10 Hz to 10 kHz: log10(26.163) / 3 =
    // 0.4726, and in the linear mode (261.63 - 10) / 9990 = 0.0252. A semitone adds about 0.0084
    // to the logarithmic position.
    EXPECT_NEAR(play(Logarithmic, 60, true), 0.4726, 0.0001);
    Send(0x91, 30, 100);  // of another channel
    Send(0xE0, 127, 127); // a semitone up
    Send(0x81, 30, 0);
    EXPECT_NEAR(plugin.GetParameter(Threshold), 0.4809, 0.0001);
    // Back to the middle, so that the next note starts without a bend.
    Send(0xE0, 0, 64);
    play(Logarithmic, 60, false);
    Send(0xE0, 127, 127); // no note sounds
    EXPECT_NEAR(plugin.GetParameter(Threshold), 0.4726, 0.0001);
    Send(0xE0, 0, 64);
    EXPECT_NEAR(play(Linear, 60, true), 0.0252, 0.0001);
    // Starting anew forgets the held note, so the bend that follows moves nothing.
    plugin.InitProcessing(); // the host may forget to end it
    Send(0xE0, 127, 127);
    EXPECT_NEAR(plugin.GetParameter(Threshold), 0.0252, 0.0001);
    Send(0xE0, 0, 64);

    EXPECT_EQ(play(OnOff, 48, true), 1);
    // The end of another note doesn't switch off what note 48 switched on. The modes for all
    // octaves also take 36 and 24, which are whole octaves below 48.
    EXPECT_EQ(play(OnOff, 60, false), 1);
    EXPECT_EQ(play(OnOff, 48, false), 0);
    EXPECT_EQ(play(OnOffAllOctaves, 36, true), 1);
    EXPECT_EQ(play(OnOffAllOctaves, 36, false), 0);
    // Only the start of a note toggles: on, still on after the release, then off with the next
    // start.
    EXPECT_EQ(play(Switch, 48, true), 1);
    EXPECT_EQ(play(Switch, 48, false), 1);
    EXPECT_EQ(play(Switch, 48, true), 0);
    EXPECT_EQ(play(SwitchAllOctaves, 24, true), 1);
}

TEST_F(Controllers, PresetsStepWhenATriggerRises) {
    for (const int index : {NextTrigger, PreviousTrigger}) {
        steps.clear();
        // The position rises twice. Staying at 1 is no second step, and neither is falling.
        for (const double position : {0.0, 1.0, 1.0, 0.0, 1.0}) {
            plugin.SetParameter(index, position);
            RunBlock();
        }
        const int direction = index == NextTrigger ? 1 : -1;
        EXPECT_EQ(steps, (std::vector<int>{direction, direction}));
    }
}

// Hosts may go on to hold one of them up, whatever is loaded.
TEST_F(Controllers, NoLoadStepsThroughThePresets) {
    EkXMLItem low(u"settings"), high(u"settings");
    plugin.Store(EkStoreContext::Saving(low));
    plugin.SetParameter(NextTrigger, 1);
    RunBlock();
    plugin.Store(EkStoreContext::Saving(high));
    // Forgets the step that raising the trigger has made, which was meant.
    steps.clear();
    const auto expect = [&](double position) {
        EXPECT_EQ(plugin.GetParameter(NextTrigger), position);
        RunBlock();
        EXPECT_EQ(steps, std::vector<int>());
    };
    plugin.SetSettings(plugin.GetSettings()); // a preset
    expect(1);
    plugin.requestedSlot = 1;
    plugin.TakeRequestedSlot();
    expect(1);
    // A saved state brings its own position of the trigger, unlike the preset and the slot above.
    // Even the rise from 0 to 1 in the second load must not count as a step.
    plugin.Store(EkStoreContext::Loading(low));
    expect(0);
    plugin.Store(EkStoreContext::Loading(high));
    expect(1);
}

TEST_F(Controllers, PresetsStepByMIDI) {
    plugin.presetTriggers.enabled = true;
    plugin.presetTriggers.controller = 20;
    // Falling from 50 to 10 is one step back, rising to 100 one step on, falling to 0 one back and
    // jumping to 127 one on. The start of the note below adds the last step, its end none.
    for (const int value : {50, 30, 10, 40, 90, 100, 50, 0, 127}) Send(0xB0, 20, value);
    plugin.presetTriggers.controller = ControllerSettings::VelocityOn;
    Send(0x90, 60, 1);
    Send(0x80, 60, 1);
    RunBlock();
    EXPECT_EQ(steps, (std::vector<int>{-1, 1, -1, 1, 1}));
}

TEST_F(Controllers, ProgramsAreSlotsWhileTheEditorIsOpen) {
    Send(0xC0, 10, 0);
    RunBlock();
    EXPECT_EQ(plugin.GetCurrentSlot(), 0);
    plugin.SetEditorOpen(true);
    Send(0xC0, 10, 0);
    EXPECT_EQ(plugin.GetCurrentSlot(), 0); // not on the audio thread
    RunBlock();
    EXPECT_EQ(plugin.GetCurrentSlot(), 2);
}

TEST_F(Controllers, AMacroLearnsWhatTheyMove) {
    plugin.midiControllers.controllers[0].enabled.SetValue(1);
    plugin.macros[0].StartLearning(EkMultiParameter::Learning::AddLinks);
    for (const int value : {20, 100}) Send(0xB0, 1, value);
    RunBlock();
    plugin.macros[0].FinishLearning();
    const MacroSettings macro = plugin.macros[0].GetSettings();
    ASSERT_EQ(macro.links.size(), 1u);
    EXPECT_EQ(macro.links[0].parameterName, u"Dry/wet");
    // The link ends at the highest position that was seen while learning, 100 of 127.
    EXPECT_EQ(macro.links[0].maxValue, 100 / 127.0);
}

TEST_F(Controllers, MIDIAllocatesNothing) {
    auto& midi = plugin.midiControllers;
    for (int i = 0; i < MIDIControllers::Count; ++i) {
        midi.controllers[i].enabled.SetValue(1);
        midi.notes[i].enabled.SetValue(1);
    }
    plugin.midiLearns = plugin.presetTriggers.enabled = true;
    plugin.macros[0].StartLearning(EkMultiParameter::Learning::AddLinks);
    const long before = CountAllocations();
    // The status runs through all channel messages from 0x80 to 0xEF, and both data bytes stay
    // below 128.
    for (int i = 0; i < 500; ++i) Send(0x80 + i % 0x70, i % 128, i % 97);
    EXPECT_EQ(CountAllocations(), before);
    // The queue is global, so events left in it would reach a later test after this plug-in is
    // gone.
    EkEventProcessor::GetGlobal().Clear();
}
