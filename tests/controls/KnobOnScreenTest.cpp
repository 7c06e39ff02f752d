/*
 * Turns a knob with real mouse and key events sent to an X server and reads the bound value after
 * each move. The fixture embeds an editor in a host window and leaves the pointer on the knob. Do
 * sends input and then pumps the toolkit, so that the value is up to date when a check reads it.
 */
#include "controls/EkKnob.h"
#include "gui/EkWindow.h"
#include "gui/EkWindows.h"
#include "support/XServer.h"
#include "values/EkUnitValues.h"

#include <gtest/gtest.h>

namespace {

// A real pointer, which the knob moves back after each step.
struct KnobOnScreen : testing::Test {
    KnobOnScreen() {
        EXPECT_TRUE(EkWindows::Get().Open());
        host = std::make_unique<HostWindow>(100, 100, 200, 200);
        editor = std::make_unique<EkWindow>(nullptr, EkString(u"editor"), EkString());
        editor->SetCaptionType(EkCaptionType::None);
        editor->minimalClientSize = {200, 200};
        knob = new EkKnob(editor.get(), u"knob", std::make_unique<EkValuePercents>(&value));
        knob->size = {120, 40};
        editor->EmbedInSystemWindow(host->GetId());
        editor->Show();
        Pump(300);
        XServer::Do("mousemove 110 120");
        Pump(100);
    }
    ~KnobOnScreen() override {
        // The editor goes before the host window that it is embedded in, and the window system
        // closes after both.
        editor.reset();
        host.reset();
        EkWindows::Get().Close();
    }
    static void Pump(int milliseconds) {
        for (int time = 0; time < milliseconds; time += 5) {
            EkWindows::Get().Pump();
            SleepMilliseconds(5);
        }
    }
    static void Do(const std::string& actions) {
        XServer::Do(actions);
        Pump(30);
    }
    static void Drag(int pixels) {
        // Up is negative y. The division is in whole numbers, so distances must be multiples of 5:
        // 125 becomes five moves of 25.
        for (int i = 0; i < 5; ++i) Do("mousemove_relative -- 0 " + std::to_string(-pixels / 5));
    }

    XServer server;
    std::unique_ptr<HostWindow> host;
    std::unique_ptr<EkWindow> editor;
    double value = 0;
    EkKnob* knob;
};

} // namespace

TEST_F(KnobOnScreen, TurnsByTheWayOfTheMouse) {
    Do("mousedown 1");
    Drag(125);
    EXPECT_NEAR(value, 0.5, 1e-9) << "250 pixels are the whole way";
    Do("keydown ctrl");
    // With Ctrl, 100 pixels count as 25, and 25 / 250 adds 0.1 to the 0.5.
    Drag(100);
    Do("keyup ctrl");
    EXPECT_NEAR(value, 0.6, 1e-9) << "four times finer";
    Do("key Escape");
    EXPECT_EQ(value, 0) << "back to the start";
    Drag(50);
    EXPECT_NEAR(value, 0.2, 1e-9) << "and on from there";
    Do("mousemove 600 600 mouseup 1");
    // Read only now, since the way out with the button still down may turn the knob further.
    const double left = value;
    Do("mousemove 110 120");
    Drag(50);
    EXPECT_EQ(value, left) << "released outside of the window";
}
