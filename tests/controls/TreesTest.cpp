/*
 * Loads small trees from XML and checks which rows are listed, selected and scrolled to after
 * keys, removals and a restored state. GetRows puts all of that into one string: "^" stands before
 * the first visible row and "*" after the selected one. It lists all rows of open branches, also
 * those scrolled out of view, so a string may have more than the four rows that fit.
 */
#include "controls/lists/EkTreeControl.h"
#include "gui/EkWindow.h"
#include "io/EkXMLItem.h"
#include "support/StubWindowSystem.h"

#include <gtest/gtest.h>

namespace {

// A tree with room for four rows of 20 pixels.
class TreesTest : public testing::Test {
  protected:
    TreesTest() {
        tree.size = {200 + 2 * border, 80 + 2 * border};
        tree.SetItemHeight(20);
        Load(
            R"(<treecontrol><item text="Root"><item text="Bass" open="0"><item text="Deep"/><item text="Flat"/>
            </item><item text="Drums"><item text="Kick"/></item><item text="Keys"/></item></treecontrol>)");
        window.Show();
        window.Activate();
        user.Pass(200);
    }
    void Load(const char* definition) {
        EkXMLItem element;
        element.LoadFromText(definition);
        tree.LoadFromXML(element);
    }
    TreeItem& Find(std::u16string_view name) {
        // Finds only rows whose branches are open: "Flat" throws while "Bass" is closed.
        for (TreeItem* const item : tree.GetShownItems())
            if (item->GetText() == name) return *item;
        throw std::runtime_error("no such item");
    }
    std::string GetRows() {
        std::string rows;
        for (TreeItem* const item : tree.GetShownItems()) {
            rows += item == tree.GetFirstVisible() ? "^" : "";
            rows += item->GetText().ToUTF8() + (item == tree.GetSelectedItem() ? "* " : " ");
        }
        return rows;
    }
    void Type(uint32_t key) {
        user.KeyDown(key);
        user.KeyUp(key);
        user.Pass(50);
    }

    static constexpr int border = 2;
    StubWindowSystem& user = StubWindowSystem::Open();
    EkWindow window{nullptr, u"w", u"", false, {100, 50}, {400, 400}};
    EkTreeControl& tree = *new EkTreeControl(&window, u"tree");
};

TEST_F(TreesTest, OpenAndCloseBranches) {
    EXPECT_EQ(GetRows(), "^Root* Bass Drums Kick Keys ");
    Type(EkKey::Down);
    Type(EkKey::Return);
    EXPECT_EQ(GetRows(), "^Root Bass* Deep Flat Drums Kick Keys ");
    Type(EkKey::Down);
    tree.ToggleOpen(Find(u"Bass"));
    // The selection was on "Deep", which closing hides, so it goes to the branch itself.
    EXPECT_EQ(GetRows(), "^Root Bass* Drums Kick Keys ");
    Type(EkKey::End);
    // Five rows with room for four: the second one comes first.
    EXPECT_EQ(GetRows(), "Root ^Bass Drums Kick Keys* "); // no empty row at the bottom
    tree.RemoveItem(Find(u"Keys"));
    // The four rows left fit again, so the view returns to the root. The selection goes to the row
    // before the removed one.
    EXPECT_EQ(GetRows(), "^Root Bass Drums Kick* ");
}

// A branch that is opened at the bottom shows as much as there is room for.
TEST_F(TreesTest, MakeRoomForABranch) {
    Load(
        R"(<treecontrol showroot="0"><item><item text="A"/><item text="B"/><item text="C"/><item text="D" open="0">
        <item text="1"/><item text="2"/></item></item></treecontrol>)");
    tree.ToggleOpen(Find(u"D"));
    // Six rows now, and scrolling by two brings "D" and both of its rows into view. The selection
    // stays on "A", although that is out of sight. The root is not listed, because of
    // showroot="0".
    EXPECT_EQ(GetRows(), "A* B ^C D 1 2 ");
}

TEST_F(TreesTest, ComeBackAsTheyWereLeft) {
    tree.ToggleOpen(Find(u"Bass"));
    tree.ToggleOpen(Find(u"Drums"));
    tree.SetSelectedItem(&Find(u"Flat"));
    tree.SetFirstVisible(&Find(u"Bass"));
    EkXMLItem state(u"state");
    tree.StoreState(state);

    // Both branches are turned back, which also hides "Flat", so loading has to restore open
    // branches, selection and scrolling together.
    tree.ToggleOpen(Find(u"Bass"));
    tree.ToggleOpen(Find(u"Drums"));
    tree.LoadState(state);
    EXPECT_EQ(GetRows(), "Root ^Bass Deep Flat* Drums Keys ");
    tree.RemoveItem(Find(u"Flat"));
    tree.LoadState(state);
    // The selected row of the state no longer exists, and the branch it was in is selected
    // instead.
    EXPECT_EQ(GetRows(), "Root ^Bass* Deep Drums Keys ");
}

} // namespace
