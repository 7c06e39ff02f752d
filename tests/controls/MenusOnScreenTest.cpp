/*
 * Opens a menu with a sub menu over an embedded editor on a real X server, once without a window
 * manager and once with Openbox. Everything that happens is written to `heard`: the menu's answers
 * as numbers, with -1 for no choice, and the editor's own clicks as "click ". Comparing the whole
 * string therefore shows a missing answer, a second one, or a click that got through to the
 * editor. Input arrives with a delay, so the helpers pump until the expected state is there and do
 * not rely on fixed waits alone.
 */
#include "controls/lists/EkMenu.h"
#include "gui/EkWindows.h"
#include "support/Becomes.h"
#include "support/XServer.h"

#include <gtest/gtest.h>

namespace {

// An editor at 100, 50 in a host's window, with a menu, and a real mouse.
class MenusOnScreen : public testing::TestWithParam<XServer::WindowManager> {
  protected:
    MenusOnScreen() : server(GetParam()) {
        EXPECT_TRUE(EkWindows::Get().Open());
        host = std::make_unique<HostWindow>(100, 50, 500, 400);
        editor = std::make_unique<EkWindow>(nullptr, EkString(u"editor"), EkString());
        editor->SetCaptionType(EkCaptionType::None);
        editor->minimalClientSize = {300, 300};
        editor->EmbedInSystemWindow(host->GetId());
        editor->Show();
        menu = std::make_unique<EkMenu>();
        menu->AddItem(u"First", 1);
        subMenu = &menu->AddSubMenu(u"More");
        subMenu->AddItem(u"Second", 2);
        subMenu->AddItem(u"Third", 3);
        editor->OnClick.AddHandler(*editor, [this] { heard += "click "; });
        Pump(300);
    }
    ~MenusOnScreen() override {
        // From the inside out: the menu, the editor it opens over, the host around the editor, and
        // then the window system. `server` is a member and outlives them all.
        menu.reset();
        editor.reset();
        host.reset();
        EkWindows::Get().Close();
    }
    static void Pump(int milliseconds) {
        for (int time = 0; time < milliseconds; time += 10) {
            EkWindows::Get().Pump();
            SleepMilliseconds(10);
        }
    }
    static bool Becomes(const std::function<bool()>& condition) {
        // The leading colons are needed, as the member hides the function of the same name.
        return ::Becomes(condition, [] { EkWindows::Get().Pump(); });
    }
    void Open() {
        Pump(120); // after a menu has closed, presses are dropped for a moment
        heard.clear();
        MoveTo({150, 100});
        menu->Open(*editor, *editor, [this](int value) { heard += std::to_string(value) + " "; });
        EXPECT_TRUE(menu->IsWindowVisible());
    }
    static void MoveTo(EkPoint place) {
        XServer::Do("mousemove " + std::to_string(place.x) + " " + std::to_string(place.y));
        // The server moves the pointer on its own time, so a click sent before the toolkit has
        // seen the move could count for the old place.
        EXPECT_TRUE(Becomes([&] { return EkControl::GetCursorScreenPosition() == place; }));
        Pump(30);
    }
    static void MoveTo(EkMenu& shown, int row) {
        const EkRect cell = shown.GetList().GetItemRect(row);
        MoveTo(shown.GetList().GetScreenPosition() + cell.GetPosition() + EkPoint{6, 6});
        // Rows count from 0 in the order they were added: in `menu`, 1 is "More", and in
        // `subMenu`, 1 is "Third" with the value 3.
        EXPECT_TRUE(Becomes([&] { return shown.GetList().GetCurrentItem() == row; }));
    }
    void ExpectAnswer(const std::string& answer) {
        EXPECT_TRUE(Becomes([&] { return heard == answer; })) << heard;
        EXPECT_FALSE(menu->IsWindowVisible() || subMenu->IsWindowVisible());
    }

    XServer server;
    std::unique_ptr<HostWindow> host;
    std::unique_ptr<EkWindow> editor;
    std::unique_ptr<EkMenu> menu;
    EkMenu* subMenu;
    std::string heard;
};

INSTANTIATE_TEST_SUITE_P(Managers, MenusOnScreen, testing::Values(XServer::None, XServer::Openbox),
                         [](const auto& info) { return info.param == XServer::None ? "Alone" : "Openbox"; });

} // namespace

TEST_P(MenusOnScreen, CloseAtAClickElsewhere) {
    for (const EkPoint elsewhere :
         {EkPoint{380, 320}, EkPoint{560, 420}, EkPoint{900, 900}}) { // editor, host, desktop
        Open();
        MoveTo(*menu, 1);
        EXPECT_TRUE(subMenu->IsWindowVisible());
        MoveTo(elsewhere);
        XServer::Do("click 1");
        // No "click " may follow, even for the place in the editor: the click that closes the menu
        // is not the editor's.
        ExpectAnswer("-1 ");
    }
}

TEST_P(MenusOnScreen, AnswerOnce) {
    Open();
    MoveTo(*menu, 1);
    MoveTo(*subMenu, 1);
    // Going back to the row that opened the sub menu must leave it open.
    MoveTo(*menu, 1);
    EXPECT_TRUE(subMenu->IsWindowVisible());
    MoveTo(*subMenu, 1);
    XServer::Do("click 1");
    ExpectAnswer("3 ");

    Open();
    MoveTo(*menu, 1);
    MoveTo(*subMenu, 0);
    XServer::Do("key Escape");
    ExpectAnswer("-1 ");
}

// Then the mouse must be free for everyone again.
TEST_P(MenusOnScreen, EndWithTheEditor) {
    Open();
    MoveTo(*menu, 1);
    editor->Hide();
    ExpectAnswer("-1 ");
    editor->Show();
    Pump(120);
    MoveTo({380, 320});
    XServer::Do("click 1");
    // `heard` was not cleared, so the first answer is still there, and the click now reaches the
    // editor.
    ExpectAnswer("-1 click ");
}
