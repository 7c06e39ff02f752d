/*
 * Makes the dialogs that tell or ask something and turns their numeric results into calls of the
 * caller's functions. MakeDialog and MakeQuestion build a message window, the Show functions open
 * it, and AskForText does the same with a window for typing. Plain text is cut to a bounded size
 * when it becomes a DialogText, whereas markup and ready contents pass unchanged. The target given
 * to OpenDialog is the object whose life the callback depends on, so it should be the one that the
 * callback uses.
 */
#include "controls/dialogs/Dialogs.h"

#include "controls/EkCheckBox.h"
#include "controls/dialogs/EkEditTextDialog.h"
#include "controls/dialogs/EkMessageDialogWindow.h"

namespace {

std::unique_ptr<EkMessageDialogWindow> MakeDialog(const DialogText& message, EkControl& owner,
                                                  const EkString& caption, const EkString& usualCaption,
                                                  EkStdBitmap picture) {
    return std::make_unique<EkMessageDialogWindow>(owner, caption.IsEmpty() ? usualCaption : caption, message,
                                                   picture);
}

EkContentDataRef MakeButtonContent(const EkString& text, EkStdIcon icon) {
    return EkContentDataRef::ConstructTextImage(text, icon);
}

std::unique_ptr<EkMessageDialogWindow> MakeQuestion(const DialogText& message, EkControl& owner,
                                                    bool yesIsDefault, const EkString& caption) {
    auto dialog = MakeDialog(message, owner, caption, Translate(u"Question"), EkStdBitmap::Question);
    dialog->AddButton(MakeButtonContent(Translate(u"Yes"), EkStdIcon::OK), EkModalValue::Yes, yesIsDefault);
    // Gets the opposite flag, so exactly one of the two buttons is the default.
    dialog->AddButton(MakeButtonContent(Translate(u"No"), EkStdIcon::Close), EkModalValue::No, !yesIsDefault);
    return dialog;
}

constexpr int yesResult = int(EkModalValue::Yes);

void ShowMessage(std::unique_ptr<EkMessageDialogWindow> dialog, EkControl& owner) {
    // Nothing follows a plain message, so the callback is empty and the root window will do as the
    // target.
    OpenDialog(std::move(dialog), owner, owner.GetRoot(), [](EkMessageDialogWindow*, int) {});
}

} // namespace

// The conversion from a string shortens, so callers may pass long texts as they are. Without the
// SingleLine flag the line breaks of the text remain.
DialogText::DialogText(const EkString& text)
    : content(EkContentDataRef::ConstructText(Shorten(text), EkDrawer::TextMiddle)) {}

DialogText DialogText::FromMarkup(const EkString& markup) {
    EkContentDataRef content;
    // The markup goes in whole, as a cut at a fixed length could fall inside a tag.
    content->LoadSTMLText(markup);
    return content;
}

// Copies the text in one pass and counts lines and the length of the current word. The length is
// measured on the result, so spaces put into long words count as well.
EkString DialogText::Shorten(std::u16string_view text) {
    constexpr int longest = 1000, lineCount = 20, longestWord = 60;
    EkString result;
    int lines = 1, word = 0;
    for (const char16_t character : text) {
        const bool isLineEnd = character == u'\n';
        if (result.GetLength() >= longest || (isLineEnd && lines == lineCount)) {
            result += u'…';
            break;
        }
        // Tabs and line ends are below the space, so they end a word too.
        if (character <= u' ') word = 0;
        // The second half of a character stays with the first.
        else if (++word > longestWord && (character & 0xFC00) != 0xDC00) {
            // The 61st character of a word gets a space before it and counts as the first of a new
            // word: 130 letters in a row become 60, 60 and 10.
            result += u' ';
            word = 1;
        }
        lines += isLineEnd;
        result += character;
    }
    return result;
}

void ShowInformationMessage(DialogText message, EkControl& owner, EkString caption) {
    auto dialog = MakeDialog(message, owner, caption, Translate(u"Information"), EkStdBitmap::Notice);
    dialog->AddButton(MakeButtonContent(Translate(u"Ok"), EkStdIcon::OK), EkModalValue::Ok, true);
    ShowMessage(std::move(dialog), owner);
}

void ShowErrorMessage(DialogText message, EkControl& owner, EkString caption) {
    auto dialog = MakeDialog(message, owner, caption, Translate(u"Error"), EkStdBitmap::Exclamation);
    // The result is Ok although the button says Close; ShowMessage ignores it.
    dialog->AddButton(MakeButtonContent(Translate(u"Close"), EkStdIcon::Close), EkModalValue::Ok, true);
    ShowMessage(std::move(dialog), owner);
}

void ShowQuestionMessage(DialogText message, EkControl& owner, bool yesIsDefault, EkString caption,
                         EkEventTarget& target, std::function<void()> yes) {
    // No, or closing the window in another way, calls nothing. Callers that must hear of a refusal
    // need ShowQuestionMessageNeverAgain, whose function is called with either answer.
    OpenDialog(MakeQuestion(message, owner, yesIsDefault, caption), owner, target,
               [yes = std::move(yes)](EkMessageDialogWindow*, int result) {
                   if (result == yesResult) yes();
               });
}

void ShowQuestionMessageNeverAgain(DialogText message, EkControl& owner, bool yesIsDefault, EkString caption,
                                   EkEventTarget& target,
                                   std::function<void(bool yes, bool neverAgain)> done) {
    auto dialog = MakeQuestion(message, owner, yesIsDefault, caption);
    // The plain pointer stays good when the dialog is moved below, since only the ownership moves
    // and not the window.
    auto* const box =
        new EkCheckBox(dialog.get(), u"NeverAgain", Translate(u"Never show this window again."));
    dialog->extras.AddControl(*box);
    dialog->GetWindow().closeOnEscape = false; // so that the box always comes with an answer
    // The box belongs to the dialog and may be gone when the answer comes, so it is held by a
    // pointer that can be tested. Without the box, neverAgain is false.
    OpenDialog(std::move(dialog), owner, target,
               [box = EkControlPointerTo<EkCheckBox>(box), done = std::move(done)](EkMessageDialogWindow*,
                                                                                   int result) {
                   done(result == yesResult, box && box->IsChecked());
               });
}

void AskToClose(EkWindow& window) {
    // The window is owner and target at once, so the captured reference isn't used after the
    // window has died.
    ShowQuestionMessage(Translate(u"Are you sure you want to close the application?"), window, true, {},
                        window, [&window] { window.Close(); });
}

void AskForText(DialogText prompt, const EkString& text, EkControl& owner, TextEntryOptions options,
                EkEventTarget& target, std::function<void(const EkString& text)> ok) {
    OpenDialog(
        std::make_unique<EkEditTextDialog>(owner, prompt, text, options), owner, target,
        [ok = std::move(ok)](EkEditTextDialog* dialog, int result) {
            // The text is read from the dialog, so there has to be one still. An empty text
            // confirmed with Ok is passed on like any other.
            if (dialog && result == int(EkModalValue::Ok)) ok(dialog->GetText());
        },
        options.blocks);
}
