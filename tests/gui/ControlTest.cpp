/*
 * Tests how windows and controls deal with the mouse, the keyboard, focus and each other. Input
 * goes through the stub window system, whose Pass lets time go by and posted work be done, so a
 * test acts, passes some time and then looks at the result. Points are mostly given relative to
 * the window and turned into screen positions just before use, as the window itself may have
 * moved. Setting host to 1 makes the window one embedded in another program.
 */
#include "gui/EkWindow.h"
#include "support/StubWindowSystem.h"

#include <gtest/gtest.h>

using Event = EkSystemEvent;

namespace {

// A window of 300 x 200 pixels at 400, 100 on the screen.
struct ControlTest : testing::Test {
    // Right and bottom of a rectangle belong to it: 400 to 699 are 300 pixels. The least size of
    // 200 x 100 is what the resizing tests run into.
    ControlTest() {
        window.SetCaptionType(EkCaptionType::None);
        window.GetWindow().moveToScreenCenter = false;
        window.GetWindow().keepSizeWhereNotPlastic = true;
        window.autoDetectMinimalSize = false;
        window.minimalSize = {200, 100};
        window.SetWindowRect({400, 100, 699, 299});
    }
    static void TearDownTestSuite() { EkWindows::Get().Close(); }

    // Both points are relative to the window. The second at the end keeps the next press from
    // being dropped as one that follows a window change too closely.
    void Drag(EkPoint from, EkPoint to) {
        user.MoveTo(window.position + from);
        user.Press(WindowInput::Left);
        user.MoveTo(window.position + to);
        user.Release(WindowInput::Left);
        user.Pass(1000);
    }
    EkRect GetPlace() { return window.GetWindow().system->rect; }

    StubWindowSystem& user = StubWindowSystem::Open();
    EkWindow window{nullptr, u"w", u"Title"};
};

} // namespace

TEST(EkSystemEvent, WheelStepsOfAnyDelta) {
    // A step is 120. Half a step counts as a whole one in either direction, and 0 stays none.
    const std::pair<int, int> cases[] = {{240, 2},  {120, 1},   {60, 1},   {0, 0},
                                         {-60, -1}, {-120, -1}, {-360, -3}};
    for (const auto& [delta, steps] : cases)
        EXPECT_EQ((Event{.type = Event::MouseWheel, .position = {}, .wheelDelta = delta}.GetWheelSteps()),
                  steps);
}

TEST_F(ControlTest, BordersResizeTheWindow) {
    using Edges = EkWindow::Edges;
    // Covers the point 215, 2, which would otherwise belong to the top edge.
    EkControl child(&window);
    child.position = {200, 0};
    child.size = {30, 30};
    window.Show();
    // A corner reaches farther along the border than the border is thick: 20, 2 still counts as
    // the corner, 30, 2 only as the top.
    const struct {
        EkPoint point;
        int edges, embeddedEdges;
    } cases[] = {
        {{2, 100}, Edges::LeftEdge, 0},
        {{2, 2}, Edges::LeftEdge | Edges::TopEdge, 0},
        {{20, 2}, Edges::LeftEdge | Edges::TopEdge, 0},
        {{30, 2}, Edges::TopEdge, 0},
        {{150, 100}, 0, 0},
        {{297, 100}, Edges::RightEdge, Edges::RightEdge},
        {{290, 190}, Edges::RightEdge | Edges::BottomEdge, Edges::RightEdge | Edges::BottomEdge},
        {{215, 2}, 0, 0}, // over the child
    };
    for (const auto& [point, edges, embeddedEdges] : cases) {
        EXPECT_EQ(window.HitTestBorder(point), edges) << point.x << ", " << point.y;
        // In a host only the right and bottom edges can be pulled; the left and top ones would
        // move the window within it.
        window.GetWindow().system->host = 1;
        EXPECT_EQ(window.HitTestBorder(point), embeddedEdges) << point.x << ", " << point.y;
        window.GetWindow().system->host = 0;
    }

    // Pulling the left edge by 150 would leave 150 pixels. It stops at the least width of 200, so
    // the left side ends at 500 and the right one stays.
    Drag({2, 100}, {152, 100}); // farther than the least width allows
    EXPECT_EQ(GetPlace(), (EkRect{500, 100, 699, 299}));
    // The edge goes to the pointer and does not keep the distance of the press: 247 from the left
    // at 500 makes 746 the last column, not 699 + 50.
    Drag({197, 197}, {247, 227});
    EXPECT_EQ(GetPlace(), (EkRect{500, 100, 746, 326}));
    window.GetWindow().resizableX = false;
    // With resizableX off the width is back at the least 200 pixels afterwards, though only the
    // top edge was pulled. The top goes to 100 - 28 = 72.
    Drag({100, 2}, {130, -28});
    EXPECT_EQ(GetPlace(), (EkRect{500, 72, 699, 326}));
}

TEST_F(ControlTest, TheCaptionMovesTheWindow) {
    window.SetCaptionType(EkCaptionType::Large);
    window.Show();
    Drag({100, 12}, {107, 32});
    EXPECT_EQ(GetPlace().GetPosition(), (EkPoint{407, 120}));
    // This press is below the caption and moves nothing.
    Drag({100, 100}, {200, 150});
    EXPECT_EQ(GetPlace().GetPosition(), (EkPoint{407, 120}));
    window.Maximize();
    EXPECT_EQ(GetPlace(), user.monitors[0]);
    Drag({100, 12}, {107, 32});
    EXPECT_EQ(GetPlace(), user.monitors[0]);
    // Goes back to the place from before Maximize; the drag in between must leave no trace in it.
    window.Restore();
    EXPECT_EQ(GetPlace(), (EkRect{407, 120, 706, 319}));
}

TEST_F(ControlTest, PressesMeantForAHiddenWindowAreDropped) {
    EkControl control(&window);
    control.size = {100, 100};
    int clicks = 0;
    control.OnClick.AddHandler(control, [&] { ++clicks; });
    EkWindow menu(&window, u"menu", u"");
    menu.GetWindow().closeOnFocusLoss = true;
    window.Show();
    user.Pass(1000);
    // Shows and hides the menu, waits, clicks without moving and returns the clicks heard, setting
    // the count back to 0 for the next call.
    const auto clickAfter = [&](int milliseconds) {
        menu.Show();
        menu.Hide();
        user.Pass(milliseconds);
        Drag({50, 50}, {50, 50});
        return std::exchange(clicks, 0);
    };
    // The time in which a press is dropped ends between 50 and 150 ms after the hiding.
    EXPECT_EQ(clickAfter(50), 0);
    EXPECT_EQ(clickAfter(150), 1);

    // The press that closes a menu is let go in time.
    menu.ShowModeless(&window);
    user.Pass(10);
    user.MoveTo(window.position + EkPoint{50, 50});
    user.Press(WindowInput::Left);
    user.Pass(10);
    // Here the press itself takes the focus from the menu and so closes it. It came before the
    // hiding, so it is not dropped, and the release completes the click.
    EXPECT_FALSE(menu.IsWindowVisible());
    user.Release(WindowInput::Left);
    user.Pass(10);
    EXPECT_EQ(clicks, 1);
}

TEST_F(ControlTest, AWindowThatOpensEndsADrag) {
    EkControl control(&window);
    control.size = {100, 100};
    EkWindow dialog(&window, u"dialog", u"");
    control.pressable = true;
    control.OnPress.AddHandler(control, [&] { dialog.ShowBlocking(&window, control, [](int) {}); });
    window.Show();
    user.MoveTo(window.position + EkPoint{50, 50});
    user.Press(WindowInput::Left);
    // The control has the capture as soon as the button is down; the dialog is looked for only
    // after the next Pass.
    EXPECT_TRUE(control.HoldsCapture());
    user.Pass(10);
    EXPECT_TRUE(dialog.IsWindowVisible());
    EXPECT_FALSE(control.HoldsCapture());
    // The button was never released, so opening the dialog has to clear this state, or the control
    // would go on with its drag underneath.
    EXPECT_FALSE(control.IsLeftDown());
}

TEST_F(ControlTest, FocusGoesOnWhenItsControlCannotHaveIt) {
    EkControl first(&window), panel(&window), inner(&panel), last(&window);
    for (EkControl* const control : {&first, &panel, &inner, &last}) control->size = {50, 50};
    // The panel cannot have the focus itself, but its child can, so the focus goes from first to
    // inner.
    panel.tabStop = false;
    window.Show();
    EXPECT_TRUE(first.HasFocus());
    first.SetEnabled(false);
    EXPECT_TRUE(inner.HasFocus());
    EXPECT_TRUE(panel.ContainsFocus());
    // This reaches the child only through the tree: its own flag stays set, and staysEnabled
    // exempts it below.
    panel.childrenEnabled = false;
    EXPECT_FALSE(inner.IsEnabledInTree());
    EXPECT_TRUE(inner.IsEnabled());
    inner.staysEnabled = true;
    EXPECT_TRUE(inner.IsEnabledInTree());
    panel.SetVisible(false);
    EXPECT_TRUE(last.HasFocus());
    last.SetEnabled(false); // nobody is left
    EXPECT_TRUE(last.HasFocus());
    first.SetEnabled(true);
    // Going back from last skips the hidden panel with its child and ends at first.
    last.FocusPrevious();
    EXPECT_TRUE(first.HasFocus());
}

TEST_F(ControlTest, ShortcutsOfAWindowWinOverItsControls) {
    // Claims each key event as handled, so what reaches it goes no further.
    struct Deaf : EkControl {
        using EkControl::EkControl;
        bool OnSystemEvent(const Event& event) override { return event.IsKey(); } // wants all keys
    } control(&window);
    control.size = {50, 50};
    std::string heard;
    const auto add = [&](EkControl& owner, uint32_t key, uint8_t modifiers, bool subset, uint8_t phase,
                         char name) {
        EkKeyboardShortcut shortcut{int32_t(key), modifiers, subset, phase};
        owner.OnKeyboardShortcut.AddHandler(
            owner, [&heard, name] { heard += name; }, shortcut);
    };
    // The subset flag lets further modifiers be held: Ctrl+Shift+S counts too, but S without Ctrl
    // does not. The next shortcut lacks the flag and wants Ctrl alone.
    add(window, 'S', Event::Ctrl, true, EkOnKeyboardShortcut::Preview, 'a');
    add(window, 'T', Event::Ctrl, false, EkOnKeyboardShortcut::Preview, 'b');
    // Waits for keys nobody has handled. Its owner takes them all, so it is never heard.
    add(control, 'U', 0, false, EkOnKeyboardShortcut::Unhandled, 'c');
    window.Show();
    window.Activate();
    const auto press = [&](uint32_t key, int modifiers) {
        // The modifiers are set before the key goes down and cleared after it is up, so they do
        // not reach the next press.
        user.modifiers = uint8_t(modifiers);
        user.KeyDown(key);
        user.KeyUp(key);
        user.modifiers = 0;
        user.Pass(10);
        return std::exchange(heard, "");
    };
    EXPECT_EQ(press('S', Event::Ctrl), "a");
    EXPECT_EQ(press('S', Event::Ctrl | Event::Shift), "a");
    EXPECT_EQ(press('S', 0), "");
    EXPECT_EQ(press('T', Event::Ctrl), "b");
    EXPECT_EQ(press('T', Event::Ctrl | Event::Shift), "");
    EXPECT_EQ(press('U', 0), "");
}

TEST_F(ControlTest, EscapeClosesOnlyWindowsOfTheirOwn) {
    window.Show();
    window.Activate();
    window.GetWindow().system->host = 1;
    // False means the key was not used, so the host can have it.
    EXPECT_FALSE(user.KeyDown(EkKey::Escape)); // it is the host's
    user.Pass(10);
    EXPECT_TRUE(window.IsWindowVisible());
    window.GetWindow().system->host = 0;
    EXPECT_TRUE(user.KeyDown(EkKey::Escape));
    user.Pass(10);
    EXPECT_FALSE(window.IsWindowVisible());
}

TEST_F(ControlTest, MenusCloseWhenTheUserGoesElsewhereButDialogsStay) {
    EkWindow dialog(&window, u"dialog", u""), menu(&dialog, u"menu", u"");
    // Only the menu gets this flag, and that alone is why the dialog outlives the press outside.
    menu.GetWindow().closeOnFocusLoss = true;
    window.Show();
    dialog.ShowModeless(&window);
    user.Pass(10);
    menu.ShowModeless(&dialog);
    user.Pass(10);
    EXPECT_TRUE(dialog.IsWindowVisible());
    EXPECT_TRUE(menu.IsWindowVisible());
    user.MoveTo({5, 5}); // outside of all
    user.Press(WindowInput::Left);
    user.Pass(10);
    EXPECT_FALSE(menu.IsWindowVisible());
    EXPECT_TRUE(dialog.IsWindowVisible()) << "what was typed into it stays";
}

TEST_F(ControlTest, HasANameInItsWindow) {
    EkControl panel(&window, u"ab"), button(&panel, u"cd");
    EXPECT_EQ(button.GetIdPath(), u"w_ab_cd");
    // The argument limits each id to that many characters: w, ab, cd become w, a, c.
    EXPECT_EQ(button.GetIdPath(1), u"w_a_c");
    const EkControl one(&window), two(&window);
    // Controls without an id are numbered in the order they are made, so no other may be created
    // between these two.
    EXPECT_EQ(TextToInteger(two.GetId()), TextToInteger(one.GetId()) + 1);
}
