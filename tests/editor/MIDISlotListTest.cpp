/*
 * Ticks a slot off with the mouse and then loads a state into the list, to see that the first
 * changes the slot's switch and the second leaves another one alone.
 */
#include "editor/MIDISlotList.h"
#include "effect/EkHarvonelAudioEffectPlugin.h"
#include "gui/EkWindow.h"
#include "io/EkXMLItem.h"
#include "support/StubWindowSystem.h"

#include <gtest/gtest.h>

// Whoever unticks a slot stops it, and a window that comes back must not switch slots off.
TEST(MIDISlotListTest, CheckBoxesAreTheSwitchesOfTheSlots) {
    StubWindowSystem& user = StubWindowSystem::Open();
    EkHarvonelAudioEffectPlugin plugin;
    MIDIControllers& midi = plugin.midiControllers;
    midi.controllers[1].enabled.SetValue(1);
    midi.controllers[3].enabled.SetValue(1);
    {
        EkWindow window(nullptr, u"w", u"");
        auto* const list = new MIDISlotList(&window, u"Controllers", plugin, midi.controllers);
        window.Show();
        midi.SetParameter(midi.controllers[1], u"Dry/wet");
        // The parameter was set behind the list's back, so it has to read the slots again.
        list->Update();
        EXPECT_EQ(list->GetItemText(1), u"Dry/wet");
        user.Pass(200);
        // Three pixels inside the box of row 1, in screen coordinates.
        user.MoveTo(list->GetScreenPosition() + list->GetCheckBoxRect(1).GetPosition() + EkPoint{3, 3});
        user.Press(WindowInput::Left);
        user.Release(WindowInput::Left);
        EXPECT_EQ(midi.controllers[1].enabled.GetValue(), 0);
        // The state says nothing of slot 3, which was switched on above and must stay so.
        list->LoadState(EkXMLItem(u"state"));
        EXPECT_EQ(midi.controllers[3].enabled.GetValue(), 1);
    }
    // The window system closes after the block above has destroyed the window.
    EkWindows::Get().Close();
}
