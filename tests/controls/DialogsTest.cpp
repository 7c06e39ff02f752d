/*
 * Opens questions, error messages and progress windows over an editor window and answers them by
 * keys and clicks sent through a stubbed window system. The callbacks write down what they hear,
 * and the tests compare that with the answers given. Input is followed by user.Pass before results
 * are looked at. Several tests destroy the editor while a dialog is open, as the callbacks must
 * cope with that too.
 */
#include "controls/dialogs/Dialogs.h"

#include "controls/dialogs/EkProgressWindow.h"
#include "foundation/EkThread.h"
#include "support/StubWindowSystem.h"

#include <gtest/gtest.h>

namespace {

struct DialogsTest : testing::Test {
    DialogsTest() {
        editor->SetCaptionType(EkCaptionType::None);
        editor->minimalClientSize = {300, 200};
        editor->Show();
        user.Pass(10);
    }
    static void TearDownTestSuite() { EkWindows::Get().Close(); }

    void PressKey(uint32_t key) {
        user.KeyDown(key);
        user.KeyUp(key);
        user.Pass(10);
        user.Pass(10);
    }
    // The dialog is taken to be the last window in the list, so with none open this is the editor
    // itself.
    EkWindow& GetDialog() { return *EkWindows::Get().GetWindows().back(); }
    int CountWindows() { return EkWindows::Get().GetWindows().GetCount(); }
    // Looks at direct children only. If none has the id, the mouse stays where it was and the
    // click lands there.
    void Click(std::u16string_view id) {
        for (EkControl* const child : GetDialog().GetChildren())
            if (child->GetId() == id)
                user.MoveTo(GetDialog().position + child->windowPosition + EkPoint{3, 3});
        user.Press(WindowInput::Left);
        user.Release(WindowInput::Left);
        user.Pass(10);
        user.Pass(10);
    }

    StubWindowSystem& user = StubWindowSystem::Open();
    std::unique_ptr<EkWindow> editor = std::make_unique<EkWindow>(nullptr, EkString(), EkString(u"Editor"));
    EkEventTarget plugin;
};

} // namespace

TEST_F(DialogsTest, OnlyYesIsYes) {
    int answers = 0;
    const auto ask = [&](bool yesIsDefault) {
        ShowQuestionMessage(EkString(u"Delete all?"), *editor, yesIsDefault, {}, plugin, [&] { ++answers; });
        user.Pass(10);
    };
    // Return takes the default, which is No here, and Escape isn't a Yes even where Yes is the
    // default, so the count stays 0.
    ask(false);
    PressKey(EkKey::Return);
    ask(true);
    PressKey(EkKey::Escape);
    EXPECT_EQ(answers, 0);
    ask(true);
    PressKey(EkKey::Return);
    EXPECT_EQ(answers, 1);
    EXPECT_EQ(CountWindows(), 1) << "answered questions are gone";

    // The question is still open when its owner goes; its callback must not count that as a Yes.
    ask(true);
    editor.reset();
    user.Pass(10);
    EXPECT_EQ(answers, 1) << "the host has closed the editor";
}

TEST_F(DialogsTest, NeverAgainComesWithEitherAnswer) {
    std::vector<std::pair<bool, bool>> answers;
    const auto ask = [&] {
        ShowQuestionMessageNeverAgain(EkString(u"Reset?"), *editor, false, {}, plugin,
                                      [&](bool yes, bool never) { answers.emplace_back(yes, never); });
        user.Pass(10);
    };
    ask();
    PressKey(EkKey::Escape);
    EXPECT_EQ(CountWindows(), 2) << "only the buttons close it";
    // The tick and Button1 give {false, true}. The second question gives {true, false}, so the
    // tick isn't carried over from the first.
    Click(u"NeverAgain");
    Click(u"Button1");
    user.Pass(1000);
    ask();
    Click(u"Button0");
    EXPECT_EQ(answers, (std::vector<std::pair<bool, bool>>{{false, true}, {true, false}}));
}

TEST_F(DialogsTest, AnyMessageFitsOnTheScreen) {
    user.monitors = {{0, 0, 1365, 767}};
    EkString words, lines;
    // Every third piece is a path without blanks, so the text can't be broken at blanks alone. The
    // other text tries the height, with 5000 line feeds.
    for (int i = 0; i < 5000; ++i) words += i % 3 ? u"some words, " : u"/a/path/without/any/blank";
    for (int i = 0; i < 5000; ++i) lines += u"a line\n";
    for (const EkString& text : {words, lines}) {
        ShowErrorMessage(text, *editor);
        user.Pass(10);
        const EkWindow& dialog = GetDialog();
        EXPECT_TRUE(user.monitors[0].Contains(
            EkRect::FromSize(dialog.position.x, dialog.position.y, dialog.size.x, dialog.size.y)))
            << dialog.size.x << " x " << dialog.size.y;
        PressKey(EkKey::Return);
    }
}

TEST_F(DialogsTest, LongWorkGoesOnBesideTheWindows) {
    std::vector<std::string> ends;
    // A null failure means that the work came to its end; otherwise the message is kept. The order
    // of the entries matters below.
    const auto done = [&](const EkException* failure) {
        ends.push_back(failure ? failure->GetMessage().ToUTF8() : "done");
    };
    const auto waitForEnd = [&](size_t count) {
        // Sleeps for real, as the work needs time of its own, but gives up after 500 rounds, about
        // 5 seconds, so a lost end fails the comparison below instead of hanging.
        for (int i = 0; i < 500 && ends.size() < count; ++i) {
            user.Pass(100);
            SleepMilliseconds(10);
        }
    };
    EkProgressWindow::RunAside(
        {}, *editor, [](EkProgressWindow& progress) { progress.SetProgress(0.5); }, plugin, done);
    waitForEnd(1);
    EkProgressWindow::RunAside(
        {}, *editor, [](EkProgressWindow&) { throw EkException(u"No answer."); }, plugin, done);
    waitForEnd(2);

    // A server that never answers, given up by the user and by the host.
    const auto wait = [](EkProgressWindow& progress) {
        // Leaves the endless loop by the exception alone, so this work can be cancelled just where
        // it asks.
        for (;; SleepMilliseconds(1)) progress.ThrowIfCancelled();
    };
    EkProgressWindow::RunAside({}, *editor, wait, plugin, done);
    user.Pass(100);
    Click(u"cancel");
    Click(u"Button0");
    waitForEnd(3);
    // This one stays open while the steps below run to their end. It is cancelled when the editor
    // goes, so its entry is the fifth, behind the "done" of the steps.
    EkProgressWindow::RunAside({}, *editor, wait, plugin, done);

    int steps = 0;
    EkProgressWindow::RunSteps(
        {.maximum = 40}, *editor,
        [&](EkProgressWindow& progress) {
            progress.AddProgress(1);
            // True asks for another call: the 40th returns false, just as the progress reaches its
            // maximum of 40.
            return ++steps < 40;
        },
        plugin, done);
    waitForEnd(4);
    EXPECT_EQ(steps, 40);
    editor.reset();
    // The callback refers to locals of this test, so the last end has to come before they go.
    waitForEnd(5);
    const std::string cancelled = "Processing has been cancelled.";
    EXPECT_EQ(ends, (std::vector<std::string>{"done", "No answer.", cancelled, "done", cancelled}));

    // Half the work in 10 seconds makes 20 in all and 10 to go. With no progress there is nothing
    // to divide by, so both estimates stay blank.
    EXPECT_EQ(EkProgressWindow::GetStatistics(0.5, 10),
              u"Elapsed: 0 min, 10 sec\nEstimated: 0 min, 20 sec\nRemaining: 0 min, 10 sec");
    EXPECT_EQ(EkProgressWindow::GetStatistics(0, 10), u"Elapsed: 0 min, 10 sec\nEstimated: \nRemaining: ");
}
