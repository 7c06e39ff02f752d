/*
 * Checks how a controller slot learns while its MIDI window is open. Messages go straight into the
 * plug-in and a simulated user lets time pass, after which the tests read the slot, the window's
 * text and the parameter.
 */
#include "editor/windows/MidiWindow.h"
#include "LimiterEditor.h"

namespace {

struct MidiWindowTest : LimiterEditor {
    void Hear(uint8_t controller, uint8_t value) {
        const uint8_t message[] = {0xB0, controller, value};
        host.plugin.ProcessMIDIEvent(0, message);
        user.Pass(60);
    }
    int GetSlot() const { return host.plugin.midiControllers.controllers[0].controller; }
};

} // namespace

TEST_F(MidiWindowTest, LearnsWhileItIsOpen) {
    const int ceiling = host.plugin.FindParameterByOldName(u"Ceiling");
    const int slot = AttachMIDIController(host.plugin, host.plugin.GetParameterID(ceiling));
    ASSERT_EQ(slot, 0);
    editor->ShowMidiSettings(slot);
    user.Pass(10);
    EXPECT_TRUE(host.plugin.midiLearns);
    // The number is learned even though the value is 0.
    Hear(20, 0);
    EXPECT_EQ(GetSlot(), 20);
    EkWindow* const window = FindWindow(u"MIDISettings");
    ASSERT_TRUE(window);
    EXPECT_EQ(Get<EkControlValue>(*window, u"Controller").GetValue()->GetText(), u"20");
    Hear(20, 64);
    EXPECT_NEAR(host.plugin.GetParameter(ceiling), 64 / 127.0, 1e-6);
    editor->ShowMidiSettings(slot); // the first window goes later
    user.Pass(10);
    user.Pass(10);
    // The first window's end must not stop the learning that the second one needs.
    EXPECT_TRUE(host.plugin.midiLearns);

    editor->OnClosed();
    EXPECT_FALSE(host.plugin.midiLearns) << "at once: while no editor is open nobody deletes windows";
    // Learning is over, so controller 7 leaves the slot at 20.
    Hear(7, 3);
    EXPECT_EQ(GetSlot(), 20);
}
