/*
 * Drives a list box with simulated input and checks scrolling, selection, moving of rows, check
 * boxes and stored state. Rows are named by the numbers they start with, so GetOrder shows in one
 * string where each row has gone and whether it is selected. Tests set the list's options first,
 * then call Show, and then act through Click or the stub's own mouse calls.
 */
#include "controls/lists/EkListBox.h"
#include "gui/EkWindow.h"
#include "io/EkXMLItem.h"
#include "support/StubWindowSystem.h"

#include <gtest/gtest.h>

namespace {

// A list of 120 x `height` pixels in a window at 100, 50, with rows of 20 pixels named by their numbers.
class ListsTest : public testing::Test {
  protected:
    explicit ListsTest(int height = 200) {
        window.GetWindow().moveToScreenCenter = false;
        // The border is added on both sides, so the rows get exactly 120 x `height`. The default
        // of 200 holds ten rows of 20, which lets Show(10) do without scrolling.
        list.size = {120 + 2 * border, height + 2 * border};
        list.SetItemHeight(20, true);
    }
    void Show(int count) {
        for (int i = 0; i < count; ++i)
            list.AddItem(std::make_unique<EkStringListBoxItem>(EkString::FromInteger(i)));
        window.Show();
        user.Pass(200);
    }
    void Resize(EkPoint client) {
        list.SetSize({client.x + 2 * border, client.y + 2 * border});
        user.Pass(0);
    }
    EkPoint OnScreen(int row) {
        // The row must be in view, as the rectangle is empty for a row that is not.
        const EkRect cell = list.GetItemRect(row);
        return list.GetScreenPosition() + EkPoint{cell.x1 + 30, cell.y1 + 10};
    }
    void Click(int row, uint8_t modifiers = 0) {
        user.modifiers = modifiers;
        user.MoveTo(OnScreen(row));
        user.Press(WindowInput::Left);
        user.Release(WindowInput::Left);
        // Cleared again, or later presses would still count as Ctrl or Shift clicks.
        user.modifiers = 0;
        user.Pass(500);
    }
    std::string GetOrder() {
        std::string order;
        for (int i = 0; i < list.GetItemCount(); ++i)
            order += list.GetItemText(i).ToUTF8() + (list.IsItemSelected(i) ? "* " : " ");
        return order;
    }

    static constexpr int border = 2;
    StubWindowSystem& user = StubWindowSystem::Open();
    EkWindow window{nullptr, u"w", u"", false, {100, 50}, {400, 400}};
    EkStringListBox& list = *new EkStringListBox(&window, u"list");
};

TEST_F(ListsTest, ShowsAPartOfTheRowsAndKeepsTheLastPageFull) {
    Show(10);
    Resize({120, 70});
    // 70 pixels hold three whole rows and half of a fourth, so row 3 still has a rectangle and row
    // 4 has none.
    EXPECT_FALSE(list.GetItemRect(3).IsEmpty());
    EXPECT_TRUE(list.GetItemRect(4).IsEmpty());
    list.SetFirstVisible(9);
    // Only whole rows count for the last page: 10 - 3 = 7.
    EXPECT_EQ(list.GetFirstVisible(), 7);
    list.ScrollToItem(2);
    EXPECT_EQ(list.GetFirstVisible(), 2);
    list.SetColumnCount(3);
    Resize({120, 20});
    list.SetFirstVisible(5);
    // Ten items in three columns make four lines, and one line fits, so the last line, 3, is the
    // furthest start.
    EXPECT_EQ(list.GetFirstVisible(), 3);
}

TEST_F(ListsTest, SelectsAndMovesSeveralRows) {
    list.multiSelection = list.itemsMovable = true;
    Show(10);
    EXPECT_EQ(GetOrder(), "0* 1 2 3 4 5 6 7 8 9 ");
    Click(1);
    Click(2, EkSystemEvent::Ctrl);
    user.modifiers = EkSystemEvent::Ctrl;
    user.MoveTo(OnScreen(5));
    user.Press(WindowInput::Left);
    user.MoveTo(OnScreen(3));
    user.Release(WindowInput::Left);
    user.modifiers = 0;
    user.Pass(500);
    // Row 5 is dragged up by two places. Rows 1 and 2 go along but get only one place up, because
    // the top stops them, and 0 ends up behind them.
    EXPECT_EQ(GetOrder(), "1* 2* 0 5* 3 4 6 7 8 9 ");
    Click(6);
    Click(8, EkSystemEvent::Shift);
    EXPECT_EQ(GetOrder(), "1 2 0 5 3 4 6* 7* 8* 9 ");
}

// Sizes and counts of 0 from a definition, and rows that go away, must not be divided by or read.
TEST_F(ListsTest, BearsSizesOfZeroAndLostRows) {
    list.multiSelection = true;
    Show(10);
    Click(9);
    for (int i = 0; i < 6; ++i) list.RemoveItem(list.GetItemCount() - 1);
    Click(1, EkSystemEvent::Shift);
    // The range would start at row 9, which is gone, so it starts at the last row left, 3.
    EXPECT_EQ(GetOrder(), "0 1* 2* 3* ");
    list.SetComputeColumnCount(true);
    for (const int size : {0, -5}) {
        list.SetColumnWidth(size);
        list.SetItemHeight(size);
        list.SetColumnCount(size);
        list.Paint(*std::make_unique<EkDrawer>(nullptr));
        EXPECT_GE(list.GetItemAt({50, 50}), 0);
        Click(2);
    }
    // With the borders added, the list becomes 1 x 4 pixels, less than its borders take in width.
    Resize({-3, 0});
    list.ScrollToItem(3);
    EXPECT_GE(list.GetItemAt({50, 50}), 0);
}

TEST_F(ListsTest, KeepsSelectionAndChecksByName) {
    list.itemChecks = true;
    Show(5);
    list.SetCurrentItem(3);
    list.ToggleCheck(1);
    EkXMLItem state(u"state");
    EXPECT_TRUE(list.StoreState(state));
    // Every row moves up by one, so a state kept by row number would now select "4" and check "2".
    // By name it selects "3", in row 2, and checks "1", in row 0.
    list.RemoveItem(0);
    list.SetCurrentItem(0);
    list.ToggleCheck(2);
    list.LoadState(state);
    EXPECT_EQ(list.GetItemText(list.GetCurrentItem()), u"3");
    EXPECT_EQ(list.GetItemCheck(0), EkCheckBoxState::On);
    EXPECT_EQ(list.GetItemCheck(2), EkCheckBoxState::Off);
}

// A press on a check box only switches it, whatever the hand does then.
TEST_F(ListsTest, ChecksDontMoveRows) {
    list.itemChecks = list.itemsMovable = true;
    Show(5);
    const EkRect box = list.GetCheckBoxRect(3);
    user.MoveTo(list.GetScreenPosition() + box.GetPosition() + EkPoint{3, 3});
    user.Press(WindowInput::Left);
    user.MoveTo(OnScreen(2));
    user.Release(WindowInput::Left);
    user.Pass(500);
    EXPECT_EQ(GetOrder(), "0* 1 2 3 4 ");
    EXPECT_EQ(list.GetItemCheck(3), EkCheckBoxState::On);
}

} // namespace
