#pragma once

#include "controls/dialogs/Dialogs.h"

class EkEdit;

// Forms for what users send to the maker. Whoever opens one sends it, when the result is 1:
//
//     OpenDialog(std::make_unique<EkNoteWindow>(*this, u"note"), *this, *this, [this](EkNoteWindow* form, int
//     result) {
//         if (result == 1) Send(form->GetNoteText(), form->GetEmailText());
//     });
//
// Nothing of what is typed is kept with the window's place.
class EkNoteWindow final : public EkWindow {
  public:
    EkNoteWindow(EkControl& owner, EkString id, const EkString& caption = {},
                 std::optional<EkContentDataRef> information = {});

    const EkString& GetEmailText() const;
    const EkString& GetNoteText() const;
    void SetEmailText(const EkString& address);
    void SetNoteText(const EkString& note);

  private:
    EkEdit *email, *text;
};

class EkNoteWindowWithAttachement final : public EkWindow {
  public:
    EkNoteWindowWithAttachement(EkControl& owner, EkString id, const EkString& caption = {});

    const EkString& GetNameText() const;
    const EkString& GetEmailText() const;
    const EkString& GetWebsiteText() const;
    const EkString& GetNotesText() const;

  private:
    EkEdit *name, *email, *website, *notes;
};
