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

    void Click(const TestWindow& window) {
        user.MoveTo(window.position + EkPoint{50, 50});
        user.Press(WindowInput::Left);
        user.Release(WindowInput::Left);
        user.Pass(1000);
    }

    StubWindowSystem& user = StubWindowSystem::Open();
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
    dialog.CloseWindow(2);
    user.Pass(1000);
    EXPECT_EQ(results, std::vector{1});
    Click(editor);
    EXPECT_EQ(editor.button.clicks, 2);
}

TEST_F(ModalWindowTest, TellsNobodyWhoIsGone) {
    editor.Show();
    {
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
    dialog.button.After(50, [&] {
        question.button.After(50, [&] { dialog.Close(); });
        results.push_back(question.ShowModal(&dialog));
    });
    EXPECT_EQ(dialog.ShowModal(&editor), 2);
    EXPECT_EQ(results, std::vector{2});
    EXPECT_TRUE(editor.IsNotBlocked());
}
