#pragma once

#include "foundation/EkCharFilter.h"
#include "foundation/EkException.h"
#include "foundation/Translate.h"
#include "gui/EkContentData.h"
#include "gui/EkWindow.h"

// Tells and asks the user. Nobody waits for an answer: each dialog belongs to the owner's window, blocks it,
// and calls what follows later, unless the target has died by then.
//
//     ShowQuestionMessage(FormatText(Translate(u"Delete \"{0}\"?"), name), *this, false, {}, *this,
//                         [this] { DeletePreset(); });
//     AskForText(Translate(u"New name"), name, *this, {}, *this, [this](const EkString& text) { Rename(text);
//     }); ReportFailures(*this, [&] { Save(path); });

// What a dialog says: a plain text, whoever wrote it, or a content of the program's own.
class DialogText {
  public:
    DialogText(const EkString& text);
    DialogText(EkContentDataRef content) : content(std::move(content)) {}
    // Other people's words in it have passed EscapeMarkup, and Shorten where they can be long.
    static DialogText FromMarkup(const EkString& markup);

    // A text that fits on the screen: at most 1,000 characters in 20 lines, without endless words.
    static EkString Shorten(std::u16string_view text);

    EkContentDataRef content;
};

// Without a caption each has one of its own.
void ShowInformationMessage(DialogText message, EkControl& owner, EkString caption = {});
void ShowErrorMessage(DialogText message, EkControl& owner, EkString caption = {});
void ShowQuestionMessage(DialogText message, EkControl& owner, bool yesIsDefault, EkString caption,
                         EkEventTarget& target, std::function<void()> yes);
// With a box to tick: "Never show this window again."
void ShowQuestionMessageNeverAgain(DialogText message, EkControl& owner, bool yesIsDefault, EkString caption,
                                   EkEventTarget& target,
                                   std::function<void(bool yes, bool neverAgain)> done);

// For EkWindows::askToClose.
void AskToClose(EkWindow& window);

struct TextEntryOptions {
    EkString caption{};
    const EkCharFilter::Interface* filter = nullptr; // null: all characters
    bool isPassword = false;
    bool isMultiLine = false;
    bool hasCancel = true;
    bool blocks = true;
};
// An empty prompt takes no room.
void AskForText(DialogText prompt, const EkString& text, EkControl& owner, TextEntryOptions options,
                EkEventTarget& target, std::function<void(const EkString& text)> ok);

// Does something and shows why it failed, if it did. False then.
template <class Work> bool ReportFailures(EkControl& owner, Work&& work) {
    const EkWindowPointer window = owner.GetRoot(); // the owner may be gone afterwards
    try {
        work();
        return true;
    } catch (const EkException& failure) {
        if (window) ShowErrorMessage(failure.GetMessage(), *window);
        return false;
    }
}
