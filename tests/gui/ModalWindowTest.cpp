/*
 * Plays a user on the stub window system to check which window gets clicks and keys while another
 * one blocks it, and when the result of a closed window arrives. ShowBlocking returns at once and
 * hands its result over later, with the events, so these tests call user.Pass before they look at
 * it. ShowModal runs the events itself and returns the result, so whatever closes the window has
 * to be planned beforehand, which Button::After does with a timer.
 */
#include "gui/EkWindow.h"
#include "support/StubWindowSystem.h"

#include <gtest/gtest.h>

namespace {

// Counts its clicks, and calls something after a while.
struct Button : EkControl {
    explicit Button(EkWindow& window) : EkControl(&window, u"button") {
        size = {100, 100};
        OnClick.AddHandler(*this, [this] { ++clicks; });
    }
    void After(int milliseconds, std::function<void()> newCall) {
        call = std::move(newCall);
        SetTimer(milliseconds);
    }
    // The timer stops and `call` is emptied before the function runs. It may therefore open a
    // modal window, whose events are handled inside this very call, without being started a second
    // time.
    void OnTimer() override {
        SetTimer(0);
        std::exchange(call, nullptr)();
    }
    int clicks = 0;
    std::function<void()> call;
};

struct TestWindow : EkWindow {
    TestWindow(EkControl* owner, EkPoint at) : EkWindow(owner, u"", u"Test"), button(*new Button(*this)) {
        SetCaptionType(EkCaptionType::None);
        GetWindow().moveToScreenCenter = false;
        SetWindowPosition(at);
    }
    Button& button;
};

struct ModalWindowTest : testing::Test {
    static void TearDownTestSuite() { EkWindows::Get().Close(); }

    // Clicks 50, 50 from the window's corner, inside its button of 100 by 100. The test windows
    // stand 300 or more apart wherever a click has to tell them apart.
    void Click(const TestWindow& window) {
        user.MoveTo(window.position + EkPoint{50, 50});
        user.Press(WindowInput::Left);
        user.Release(WindowInput::Left);
        user.Pass(1000);
    }

    StubWindowSystem& user = StubWindowSystem::Open();
    // The dialog is built after the editor that owns it, and destroyed before it.
    TestWindow editor{nullptr, {0, 0}}, dialog{&editor, {500, 0}};
    EkEventTarget waiting;
    std::vector<int> results;
    const std::function<void(int)> keepResult = [this](int result) { results.push_back(result); };
};

} // namespace

TEST_F(ModalWindowTest, BlocksTheOthersWithoutWaiting) {
    editor.Show();
    Click(editor);
    EXPECT_EQ(editor.button.clicks, 1);

    dialog.ShowBlocking(&editor, waiting, keepResult);
    Click(editor);
    Click(dialog);
    EXPECT_EQ(editor.button.clicks, 1);
    EXPECT_EQ(dialog.button.clicks, 1);
    EXPECT_TRUE(results.empty());

    dialog.CloseWindow(1);
    EXPECT_TRUE(results.empty()) << "comes with the events";
    // The first close counts: a second one before the events have run neither replaces the 1 nor
    // adds a 2.
    dialog.CloseWindow(2);
    user.Pass(1000);
    EXPECT_EQ(results, std::vector{1});
    Click(editor);
    EXPECT_EQ(editor.button.clicks, 2);
}

TEST_F(ModalWindowTest, TellsNobodyWhoIsGone) {
    editor.Show();
    {
        // The target dies while the result is still on its way, so the handler must not run.
        EkEventTarget gone;
        dialog.ShowBlocking(&editor, gone, keepResult);
        dialog.CloseWindow(1);
    }
    user.Pass(20);
    EXPECT_TRUE(results.empty());
}

// The host closes the editor while a dialog is open.
TEST_F(ModalWindowTest, EndsWithItsOwner) {
    editor.Show();
    dialog.ShowBlocking(&editor, waiting, keepResult);
    editor.Hide();
    user.Pass(1000);
    // A window that ends without a result of its own reports 2, here as after Close.
    EXPECT_EQ(results, std::vector{2});
    EXPECT_FALSE(dialog.IsWindowVisible());

    editor.Show();
    EXPECT_FALSE(dialog.IsWindowVisible());
    Click(editor);
    EXPECT_EQ(editor.button.clicks, 1) << "free again";
}

TEST_F(ModalWindowTest, WaitsForItsResult) {
    editor.Show();
    dialog.button.After(50, [&] { dialog.CloseWindow(1); });
    EXPECT_EQ(dialog.ShowModal(&editor), 1);

    // One inside the other; the outer one is closed first.
    TestWindow question(&dialog, {800, 0});
    // After 50 ms the dialog opens the question, and 50 ms later the question's button closes the
    // dialog. The question ends with its owner: the inner ShowModal returns 2 first, and only then
    // can the outer one return its own 2.
    dialog.button.After(50, [&] {
        question.button.After(50, [&] { dialog.Close(); });
        results.push_back(question.ShowModal(&dialog));
    });
    EXPECT_EQ(dialog.ShowModal(&editor), 2);
    EXPECT_EQ(results, std::vector{2});
    EXPECT_TRUE(editor.IsNotBlocked());
}

TEST_F(ModalWindowTest, DialogsLiveUntilTheirResultIsRead) {
    editor.Show();
    EkWindowPointer opened;
    std::string read;
    // OpenDialog takes over the window, so only `opened` can tell later whether it still exists.
    const auto open = [&](EkControl& owner, EkEventTarget& target) -> TestWindow& {
        auto made = std::make_unique<TestWindow>(&editor, EkPoint{500, 0});
        opened = made.get();
        return OpenDialog(std::move(made), owner, target, [&](TestWindow* window, int result) {
            read += window ? window == opened ? "open " : "other " : "gone ";
            read += std::to_string(result) + " ";
        });
    };
    open(editor.button, waiting).CloseWindow(1);
    EXPECT_TRUE(opened);
    user.Pass(20);
    EXPECT_EQ(read, "open 1 ");
    EXPECT_FALSE(opened) << "deleted after its result was read";

    {
        EkEventTarget gone;
        open(editor, gone);
    }
    opened->CloseWindow(1);
    user.Pass(20);
    EXPECT_EQ(read, "open 1 ") << "nobody left to tell";
    EXPECT_FALSE(opened);

    {
        // The new window was constructed with the editor as owner, yet it goes with the one passed
        // to OpenDialog. The handler still runs, with a null window and 2.
        TestWindow owner(&editor, {100, 100});
        owner.ShowModeless(&editor);
        open(owner, waiting);
    }
    EXPECT_FALSE(opened) << "goes along with its owner";
    user.Pass(20);
    EXPECT_EQ(read, "open 1 gone 2 ");
}

TEST_F(ModalWindowTest, MenusCloseAtAPressElsewhere) {
    editor.Show();
    TestWindow menu(&editor, {500, 0}), submenu(&menu, {800, 0});
    menu.GetWindow().menuWindow = submenu.GetWindow().menuWindow = true;
    menu.ShowBlocking(&editor, waiting, keepResult);
    submenu.ShowModeless(&menu);
    Click(editor);
    EXPECT_EQ(editor.button.clicks, 0) << "the press only closes them";
    EXPECT_EQ(results, std::vector{2});
    EXPECT_FALSE(submenu.IsWindowVisible());
    Click(editor);
    EXPECT_EQ(editor.button.clicks, 1);
}

// A question that Return opens must not be answered by the same stroke.
TEST_F(ModalWindowTest, KeysBelongToTheWindowInWhichTheyWentDown) {
    int keys = 0;
    EkKeyboardShortcut enter;
    enter.key = EkKey::Return;
    dialog.OnKeyboardShortcut.AddHandler(
        waiting, [&] { ++keys; }, enter);
    editor.Show();
    Click(editor);
    user.KeyDown(EkKey::Return);
    dialog.ShowBlocking(&editor, waiting, keepResult);
    user.Pass(500);
    user.KeyDown(EkKey::Return); // its repeats
    user.KeyUp(EkKey::Return);
    user.Pass(20);
    EXPECT_EQ(keys, 0);
    // A fresh press counts at once, before its release.
    user.KeyDown(EkKey::Return);
    user.Pass(20);
    EXPECT_EQ(keys, 1);
}
