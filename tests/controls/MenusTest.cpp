/*
 * Runs a menu with a sub menu on a simulated window system, by mouse and by keys, and checks which
 * value it answers and where it appears. Open clears `heard` and passes a callback that adds each
 * answer to it, with -1 for closing without a choice. MoveTo, Click and Type let simulated time
 * pass after their input, so that the checks see its effect.
 */
#include "controls/lists/EkMenu.h"
#include "support/StubWindowSystem.h"

#include <gtest/gtest.h>

namespace {

// A window at 100, 50 with a menu for it. `heard` are the answers.
class MenusTest : public testing::Test {
  protected:
    MenusTest() {
        window.GetWindow().moveToScreenCenter = false;
        window.minimalClientSize = {400, 400};
        window.Show();
        menu.AddItem(u"First", 1);
        menu.AddItem(u"Second", 2);
        menu.AddSeparator();
        subMenu = &menu.AddSubMenu(u"More");
        subMenu->AddItem(u"Third", 3);
        subMenu->AddItem(u"Fourth", 4);
        user.Pass(200);
    }
    void Open(EkPoint at = {150, 100}) {
        heard.clear();
        user.MoveTo(at);
        menu.Open(window, window, [this](int value) { heard += std::to_string(value) + " "; });
        user.Pass(200);
    }
    void MoveTo(EkMenu& shown, int row) {
        // The rectangle is relative to the list, and the row must be scrolled into view to have
        // one.
        const EkRect cell = shown.GetList().GetItemRect(row);
        user.MoveTo(shown.GetList().GetScreenPosition() + EkPoint{cell.x1 + 5, cell.y1 + 5});
        user.Pass(200);
    }
    void Click() {
        user.Press(WindowInput::Left);
        user.Release(WindowInput::Left);
        user.Pass(100);
        user.Pass(100);
    }
    void Type(uint32_t key) {
        user.KeyDown(key);
        user.KeyUp(key);
        user.Pass(200);
    }

    StubWindowSystem& user = StubWindowSystem::Open();
    EkWindow window{nullptr, u"w", u"", false, {100, 50}, {400, 400}};
    EkMenu menu;
    EkMenu* subMenu;
    std::string heard;
};

TEST_F(MenusTest, ReturnWhatIsChosen) {
    Open();
    EXPECT_EQ(menu.position, (EkPoint{150, 100}));
    MoveTo(menu, 1);
    Click();
    EXPECT_EQ(heard, "2 ");
    EXPECT_FALSE(menu.IsWindowVisible());

    Open();
    // A separator takes up a row of its own, which makes "More" row 3. Clicking it neither answers
    // nor closes the menu.
    MoveTo(menu, 2); // the separator
    Click();
    EXPECT_EQ(heard, "");
    MoveTo(menu, 3);
    EXPECT_TRUE(subMenu->IsWindowVisible());
    MoveTo(*subMenu, 1);
    MoveTo(menu, 3);
    EXPECT_TRUE(subMenu->IsWindowVisible());
    MoveTo(*subMenu, 1);
    Click();
    EXPECT_EQ(heard, "4 ");
    EXPECT_FALSE(subMenu->IsWindowVisible());

    Open();
    EXPECT_FALSE(subMenu->IsWindowVisible());
    // Two Downs lead from "First", under the mouse, past the separator to "More". Right goes into
    // the sub menu at "Third", and one more Down reaches "Fourth", whose value is 4.
    for (const uint32_t key : {EkKey::Down, EkKey::Down, EkKey::Right, EkKey::Down, EkKey::Return}) Type(key);
    EXPECT_EQ(heard, "4 ");
}

TEST_F(MenusTest, CloseWithoutAChoice) {
    Open();
    MoveTo(menu, 3);
    MoveTo(*subMenu, 0);
    Type(EkKey::Escape);
    EXPECT_EQ(heard, "-1 ");

    for (const EkPoint elsewhere : {EkPoint{450, 400}, EkPoint{900, 900}}) { // in our window, and in no one's
        Open();
        MoveTo(menu, 3);
        user.MoveTo(elsewhere);
        Click();
        EXPECT_EQ(heard, "-1 ");
        EXPECT_FALSE(menu.IsWindowVisible() || subMenu->IsWindowVisible());
    }
}

TEST_F(MenusTest, StayOnTheirScreen) {
    // The ends belong to the monitors: the second one is 800 x 600 and begins right after column
    // 1365.
    user.monitors = {{0, 0, 1365, 767}, {1366, 0, 2165, 599}};
    for (int i = 0; i < 500; ++i) menu.AddItem(EkString::FromInteger(i) + u" of a long row", 100 + i);
    window.SetWindowPosition({1700, 150});
    // Only 165 pixels are left to the right and 99 below, too few for a menu of 504 rows, so it
    // has to move and to shorten itself.
    Open({2000, 500});
    const EkPoint size = menu.GetShownSize();
    EXPECT_TRUE(
        user.monitors[1].Contains(EkRect::FromSize(menu.position.x, menu.position.y, size.x, size.y)));
    // A thousand steps of 120 are more than there are rows, so the list ends at its last row.
    user.Wheel(-120 * 1000);
    user.Pass(200);
    MoveTo(menu, menu.GetList().GetItemCount() - 1);
    Click();
    // The last row was added with i = 499, and 100 + 499 = 599.
    EXPECT_EQ(heard, "599 ");
}

} // namespace
