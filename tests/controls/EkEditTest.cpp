/*
 * Types, clicks and pastes into a real edit within a window of the stubbed window system, and
 * checks text, cursor, selection and clipboard after it. Tests begin with OpenLine or OpenLines,
 * or build their own window and hand it to Open, which shows it, sets the focus and counts
 * changes. Press and Type pump the window messages themselves, so results can be read right behind
 * them.
 */
#include "controls/EkEdit.h"
#include "controls/DialogButtons.h"
#include "gui/EkClipboard.h"
#include "gui/EkLayoutSide.h"
#include "io/EkXMLItem.h"
#include "support/StubWindowSystem.h"
#include "support/Texts.h"

#include <gtest/gtest.h>

namespace {

// A window with one edit, which has the focus, and somebody who types into it.
class EkEditTest : public testing::Test, public EkEventTarget {
  protected:
    // The handlers refer to this fixture and to locals of a test body that is over by now, so they
    // are unbound before the window goes.
    ~EkEditTest() override {
        Unbind();
        window.reset();
        EkWindows::Get().Close();
    }

    // The edit must already be a child of the window, which is kept by the fixture. The handler is
    // added after the edit got its first text, so that text isn't counted in `changes`.
    EkEdit& Open(std::unique_ptr<EkWindow> shown, EkEdit* edit) {
        window = std::move(shown);
        (new EkLayoutVertical(window.get()))->AddControl(*edit);
        edit->minimalClientSize = {100, 60};
        edit->OnChange.AddHandler(*this, [this] { ++changes; });
        window->ShowModeless(nullptr);
        edit->SetFocus();
        EkWindows::Get().Pump();
        return *edit;
    }
    EkEdit& OpenLine(const EkString& text = {}) {
        auto made = std::make_unique<EkWindow>(nullptr, EkString(), EkString());
        auto* const edit = new EkEdit(made.get(), u"edit", text);
        return Open(std::move(made), edit);
    }
    EkEdit& OpenLines(const EkString& text = {}) {
        auto made = std::make_unique<EkWindow>(nullptr, EkString(), EkString());
        auto* const edit = new EkMultiLineEdit(made.get(), u"edit", text);
        return Open(std::move(made), edit);
    }

    void Press(uint32_t key, uint8_t modifiers = 0) {
        // The modifiers hold for this one key and are cleared behind it, or text typed later would
        // come with Ctrl or Shift.
        user.modifiers = modifiers;
        user.KeyDown(key);
        user.KeyUp(key);
        user.modifiers = 0;
        EkWindows::Get().Pump();
    }
    void Type(const EkString& text) {
        // Sends UTF-16 units one by one, so a character beyond 16 bits arrives in two halves.
        for (const char16_t character : text) user.Type(character);
        EkWindows::Get().Pump();
    }

    StubWindowSystem& user = StubWindowSystem::Open();
    std::unique_ptr<EkWindow> window;
    int changes = 0;
    static constexpr uint8_t shift = EkSystemEvent::Shift, ctrl = EkSystemEvent::Ctrl;
};

} // namespace

TEST_F(EkEditTest, TakesWhatIsTypedAndKeepsTheCursorInTheText) {
    EkEdit& edit = OpenLine(u"ab");
    Press(EkKey::End);
    // The two control characters are refused and don't count as changes, which leaves 2 for "c"
    // and "d".
    Type(u"cd\x7F\x01");
    EXPECT_EQ(edit.GetText(), u"abcd");
    EXPECT_EQ(changes, 2);
    Press(EkKey::Left, shift);
    Press(EkKey::Left, shift);
    Type(u"X"); // in place of the selection
    EXPECT_EQ(edit.GetText(), u"abX");
    // Back takes the X, and Delete at the start takes the a, which leaves "b".
    Press(EkKey::Back);
    Press(EkKey::Home);
    Press(EkKey::Delete);
    EXPECT_EQ(edit.GetText(), u"b");
    // A selection that was taken back holds nothing.
    Press(EkKey::End);
    Press(EkKey::Left, shift);
    Press(EkKey::Right, shift);
    // Back has to take the "b" before the cursor. If the empty selection still counted, it would
    // delete nothing.
    Press(EkKey::Back);
    EXPECT_EQ(edit.GetText(), u"");

    // Both halves of a character go together.
    Type(u"a\U0001F3B5z");
    Press(EkKey::Left);
    // The note takes two units. Left has stepped over the z, and Back must remove both, or half a
    // character would stay.
    Press(EkKey::Back);
    EXPECT_EQ(edit.GetText(), u"az");

    edit.SetText(u"long text");
    edit.SelectAll();
    // The text shrinks from 9 characters to 2, so the old selection and cursor would point behind
    // its end.
    edit.SetText(u"AB");
    EXPECT_FALSE(edit.HasSelection());
    EXPECT_LE(edit.GetCursor(), 2);
    edit.SetText(u"ab"); // the same but for the case
    EXPECT_EQ(edit.GetText(), u"AB");
}

TEST_F(EkEditTest, RefusesWhatDoesNotFit) {
    EkEdit& edit = OpenLine();
    edit.SetFilter(EkCharFilter::IntegerFilter);
    edit.SetMaxLength(4);
    // The letters are filtered out and four digits fill the edit, so 5, 6 and 7 are refused.
    Type(u"1a2b34567");
    EXPECT_EQ(edit.GetText(), u"1234");
    Press('A', ctrl);
    Type(u"9"); // a full one can be typed over
    EXPECT_EQ(edit.GetText(), u"9");
    SetClipboardText(u"1\t2\n3 4 5 6 7");
    // Tabs, line feeds and blanks don't pass the filter. Three places are free behind the 9, so 1,
    // 2 and 3 get in and the rest is cut off.
    Press('V', ctrl);
    EXPECT_EQ(edit.GetText(), u"9123");
    edit.SetText(u"50 %"); // the program may show what nobody could type
    EXPECT_EQ(edit.GetText(), u"50 %");
    edit.SetReadOnly(true);
    Type(u"1");
    Press(EkKey::Back);
    Press('V', ctrl);
    EXPECT_EQ(edit.GetText(), u"50 %");
}

TEST_F(EkEditTest, SharesTheClipboardButNoPasswords) {
    EkEdit& edit = OpenLine(u"copied");
    Press('A', ctrl);
    Press('C', ctrl);
    EXPECT_EQ(GetClipboardText(), u"copied");
    SetClipboardText(u"a\tb\nc");
    // All is still selected after copying, so the paste replaces it. A single line turns the tab
    // and the line feed into blanks; the multi-line edit below keeps them.
    Press('V', ctrl);
    EXPECT_EQ(edit.GetText(), u"a b c");
    edit.SetMultiLine(true);
    Press('A', ctrl);
    Press('V', ctrl);
    EXPECT_EQ(edit.GetText(), u"a\tb\nc");

    edit.SetMultiLine(false);
    edit.SetPasswordCharacter(u'*');
    Press('A', ctrl);
    Press('C', ctrl);
    edit.CopyToClipboard();
    // The clipboard still holds what was there before, so neither the key nor the direct call has
    // copied the password. The stored state must not hold it either.
    EXPECT_EQ(GetClipboardText(), u"a\tb\nc");
    EkXMLItem state;
    edit.StoreState(state);
    EXPECT_FALSE(state.FindAttribute(u"text"));
}

TEST_F(EkEditTest, WalksThroughLines) {
    EkEdit& edit = OpenLines(u"one two three four five six seven eight nine ten\n\nlast\n");
    const int length = edit.GetText().GetLength();
    EXPECT_EQ(edit.GetCursor(), 0);
    Press(EkKey::End);
    const int firstEnd = edit.GetCursor();
    EXPECT_GT(firstEnd, 5);
    EXPECT_EQ(edit.GetText()[firstEnd], u' '); // which closes the line
    Press(EkKey::Down);
    // firstEnd + 1 is where the second line starts; Down goes further in, as it comes from the end
    // of a line.
    EXPECT_GT(edit.GetCursor(), firstEnd + 1);
    // More steps than there are lines: the cursor has to stop at the end of the text.
    for (int i = 0; i < 20; ++i) Press(EkKey::Down);
    EXPECT_EQ(edit.GetCursor(), length); // the empty line behind the last line feed
    Press(EkKey::Up);
    Press(EkKey::End);
    Press(EkKey::Return);
    // Up and End lead behind "last", at length - 1. Return adds a line feed there, in front of the
    // one that was there.
    EXPECT_EQ(edit.GetText().Substring(length - 1), u"\n\n");

    // The bottom is seen now, so a click at the top isn't in the first line.
    user.MoveTo(edit.GetScreenPosition() + EkPoint{3, 3});
    user.Press(WindowInput::Left);
    user.Release(WindowInput::Left);
    EXPECT_GT(edit.GetCursor(), firstEnd);
    // A click at the left border puts the cursor at the start of a line, so a blank or a line feed
    // comes before it.
    EXPECT_TRUE(edit.GetText()[edit.GetCursor() - 1] <= u' ');
}

TEST_F(EkEditTest, SelectsByTheMouse) {
    EkEdit& edit = OpenLine(u"gain of bänd 3");
    const EkPoint corner = edit.GetScreenPosition() + EkPoint{2, 8};
    // Measures the text before the index and goes one pixel further, which holds as long as the
    // line isn't scrolled.
    const auto toScreen = [&](int index) {
        return corner + EkPoint{edit.GetStyleFont().GetTextWidth(edit.GetText().Substring(0, index)) + 1, 0};
    };
    // Index 10 is the "n" of "bänd". The double click must take the ä as part of the word.
    user.MoveTo(toScreen(10));
    for (int i = 0; i < 2; ++i) {
        user.Press(WindowInput::Left);
        user.Release(WindowInput::Left);
    }
    const EkEdit::Range word = edit.GetSelectionRange();
    EXPECT_EQ(edit.GetText().Substring(word.first, word.GetLength()), u"bänd");

    // Time goes on, so that the next press begins a drag and isn't taken for a third click.
    user.time += 2000;
    user.MoveTo(toScreen(5));
    user.Press(WindowInput::Left);
    user.MoveTo(corner - EkPoint{500, 0});
    user.Release(WindowInput::Left);
    EXPECT_EQ(edit.GetSelectionRange().first, 0);
    // The last index belongs to the selection: from before the "o" at 5 back to the start,
    // characters 0 to 4 are selected.
    EXPECT_EQ(edit.GetSelectionRange().last, 4);
}

TEST_F(EkEditTest, LeavesReturnToTheDialogUnlessSomebodyWantsIt) {
    auto made = std::make_unique<EkWindow>(nullptr, EkString(), EkString());
    const EkOkCancelButtons buttons(*made);
    auto* const field = new EkEdit(made.get(), u"edit", u"name");
    EkEdit& edit = Open(std::move(made), field);
    int confirmed = 0, returns = 0;
    buttons.ok.OnClick.AddHandler(*this, [&] { ++confirmed; });
    Press(EkKey::Return);
    EXPECT_EQ(confirmed, 1);
    window->ShowModeless(nullptr); // the button has closed it
    edit.SetFocus();
    // With a handler the edit keeps Return for itself, so the button isn't clicked again and
    // `confirmed` stays at 1.
    edit.OnReturn.AddHandler(*this, [&] { ++returns; });
    Press(EkKey::Return);
    EXPECT_EQ(confirmed, 1);
    EXPECT_EQ(returns, 1);
}
