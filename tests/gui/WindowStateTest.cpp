/*
 * Checks what a window keeps between two lives: its place and size, its folded panels and the
 * switches in its caption. The state lies in an XML file named after the window's id, in the
 * folder that the fixture sets as EkWindows::stateFolder. Tests either let one window leave the
 * file and open a second one with the same id, or write the file themselves before they create the
 * window. The stub then tells where the window really stands.
 */
#include "gui/EkCaptionButton.h"
#include "gui/EkLayoutSide.h"
#include "gui/EkPanel.h"
#include "gui/EkWindow.h"
#include "io/EkFile.h"
#include "support/Folders.h"
#include "support/StubWindowSystem.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <random>

namespace {

struct TestPanel : EkPanel {
    using EkPanel::EkPanel;
    int GetPlasticFlags() override { return StretchesX | StretchesY; }
};

// A window with two panels that the user can fold, below each other, and a switch in its caption.
struct TestWindow : EkWindow {
    TestWindow() : EkWindow(nullptr, u"test window", u"Test") {
        EkLayout* const column = new EkLayoutVertical(this);
        // The second panel gets no id, so its state has to be found by its place among the
        // children; the file in SurvivesDamagedFiles calls it c1.
        for (const EkString& id : {EkString(u"upper"), EkString()}) {
            auto* const panel = new TestPanel(this, id);
            panel->SetCaption(u"Panel", EkCaptionType::Normal);
            panel->collapsable = true;
            panel->minimalClientSize = {200, 100};
            column->AddControl(*panel);
        }
        // The first switch keeps its own value, which is stored. The second only points to
        // `bypass`, which belongs to someone else and must not be brought back.
        AddCaptionButton(std::make_unique<EkCaptionButton>(EkString(u"Wide"), EkContentDataRef(), false));
        AddCaptionButton(std::make_unique<EkCaptionButton>(EkString(u"Bypass"), EkContentDataRef(), &bypass));
    }
    // Holds as long as the panels are the window's first children.
    EkControl& GetPanel(size_t index) { return *GetChildren()[index]; }
    bool bypass = false;
};

// The order of the members matters: `file` is made from `folder`, and both exist before the
// constructor sets stateFolder. The destructor closes the windows while the folder is still there.
struct WindowStateTest : testing::Test {
    WindowStateTest() { EkWindows::Get().stateFolder = EkFile::FromNative(folder.path().string()); }
    ~WindowStateTest() override { EkWindows::Get().Close(); }

    StubWindowSystem& user = StubWindowSystem::Open();
    TemporaryFolder folder;
    const std::filesystem::path file = folder.path() / "test window.winstate";
};

} // namespace

TEST_F(WindowStateTest, ComesBackAsTheUserLeftIt) {
    const EkRect place = EkRect::FromSize(700, 300, 450, 333);
    {
        TestWindow window;
        window.Show();
        // The monitor has 1920 by 1040 usable pixels, as StaysOnTheScreen shows, so the middle
        // lies at about 960, 520.
        EXPECT_EQ(window.position, EkPoint(960 - window.size.x / 2 - 1, 519 - window.size.y / 2))
            << "centred";
        window.GetPanel(1).SetCollapsed(true);
        window.SetWindowRect(place);
        for (const auto& button : window.captionButtons) button->SetSwitched(true);
        window.Hide();
    }
    // xmllint returns 0 only for well-formed XML. The path is quoted because the file name
    // contains a blank.
    EXPECT_EQ(std::system(("xmllint --noout '" + file.string() + "'").c_str()), 0);

    TestWindow window;
    window.Show();
    EXPECT_EQ(user.GetWindowRect(*window.GetWindow().system), place);
    EXPECT_EQ(window.size, place.GetSize());
    EXPECT_FALSE(window.GetPanel(0).IsCollapsed());
    EXPECT_TRUE(window.GetPanel(1).IsCollapsed()) << "also without an id of its own";
    EXPECT_TRUE(window.captionButtons[0]->IsSwitched());
    EXPECT_FALSE(window.bypass) << "somebody else's";
}

// The monitor that the window stood on may have gone, or have become smaller.
TEST_F(WindowStateTest, StaysOnTheScreen) {
    // A window that is partly outside is moved, not cut: 1920 - 800 = 1120 and 1040 - 600 = 440.
    // One that is too large shrinks to the usable area. A place that touches no monitor is dropped
    // together with its size, and the window opens at its minimal size.
    const struct {
        const char* what;
        int x, y, width, height;
        EkRect shown; // empty: as if nothing had been stored
    } cases[] = {
        {"partly outside", 1500, 900, 800, 600, EkRect::FromSize(1120, 440, 800, 600)},
        {"too large", 0, 0, 3000, 2000, EkRect::FromSize(0, 0, 1920, 1040)},
        {"far away", 5000, 100, 800, 600, {}},
        {"on the second monitor", 2000, 100, 800, 600, EkRect::FromSize(2000, 100, 800, 600)},
    };
    // Reaches from 1920 to 3199, so x = 2000 is on it and 5000 is beyond both.
    user.monitors.push_back({1920, 0, 3199, 1023});
    for (const auto& [what, x, y, width, height, shown] : cases) {
        WriteFile(file, "<ControlState windowposx='" + std::to_string(x) + "' windowposy='" +
                            std::to_string(y) + "' windowsizex='" + std::to_string(width) +
                            "' windowsizey='" + std::to_string(height) + "'/>");
        TestWindow window;
        window.Show();
        const EkRect rect = user.GetWindowRect(*window.GetWindow().system);
        if (shown.IsEmpty())
            EXPECT_EQ(rect.GetSize(), window.minimalSize) << what;
        else
            EXPECT_EQ(rect, shown) << what;
        std::filesystem::remove(file);
    }
}

// The host places its editors.
TEST_F(WindowStateTest, LeavesTheHostInCharge) {
    for (const char* const maximized : {"0", "1"}) {
        WriteFile(file, "<ControlState maximized='" + std::string(maximized) +
                            "' windowposx='700' windowposy='300' windowsizex='450' windowsizey='333'/>");
        TestWindow editor;
        // Embedded before it is shown. Of the stored state only the size then counts; the position
        // stays 0, 0 in the host's window, and the window isn't maximized.
        editor.EmbedInSystemWindow(1);
        editor.Show();
        EXPECT_FALSE(editor.IsMaximized());
        EXPECT_EQ(editor.position, EkPoint());
        EXPECT_EQ(editor.size, EkPoint(450, 333));
    }
}

TEST_F(WindowStateTest, SurvivesDamagedFiles) {
    std::mt19937 random(7);
    const auto pick = [&](int low, int high) { return std::uniform_int_distribution(low, high)(random); };
    const std::string good =
        "<ControlState collapsed=\"0\" maximized=\"0\" windowposx=\"70\" windowposy=\"300\" "
        "windowsizex=\"450\" windowsizey=\"333\" Wide=\"1\"><upper collapsed=\"1\"/>"
        "<c1 collapsed=\"0\"/></ControlState>";
    for (int round = 0; round < 1000; ++round) {
        std::string damaged = good;
        for (int changes = pick(1, 5); changes > 0; --changes) {
            // The text never runs empty: it has well over 100 characters, and five changes erase
            // at most 20 each.
            const size_t at = size_t(pick(0, int(damaged.size()) - 1));
            switch (pick(0, 3)) {
            case 0:
                damaged[at] = char(pick(0, 255));
                break;
            case 1:
                damaged.erase(at, size_t(pick(1, 20)));
                break;
            case 2:
                // Up to ten digits followed by 99999 give numbers that mostly don't fit into 32
                // bits, such as 214748364799999.
                damaged.insert(at, std::to_string(pick(-2147483647, 2147483647)) + "99999");
                break;
            case 3:
                // Lands at the start of a value, turning 450 into -450 or 9999450. Without a
                // further quote, npos + 1 wraps to 0 and the text goes to the very front.
                damaged.insert(damaged.find('"', at) + 1, pick(0, 1) ? "-" : "9999");
                break;
            }
        }
        WriteFile(file, damaged);
        TestWindow window;
        window.Show();
        window.GetWindow().autoSaveState = false; // which waits for the disk
        const EkRect rect = user.GetWindowRect(*window.GetWindow().system);
        // Whatever the file says, the whole window must be on the monitor and not be smaller than
        // its content needs.
        ASSERT_TRUE(user.monitors[0].Contains(rect)) << damaged;
        ASSERT_GE(rect.GetWidth(), window.minimalSize.x) << damaged;
        ASSERT_GE(rect.GetHeight(), window.GetShownSize().y) << damaged;
    }
}
