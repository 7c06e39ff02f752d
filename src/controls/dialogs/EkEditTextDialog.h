/*
 * Declares the window behind AskForText, which is complete once constructed and is asked for its
 * text when it closes with Ok.
 */
#pragma once

#include "controls/dialogs/Dialogs.h"

class EkEdit;

// One text to type, see AskForText.
class EkEditTextDialog final : public EkWindow {
  public:
    EkEditTextDialog(EkControl& owner, const DialogText& prompt, const EkString& text,
                     const TextEntryOptions& options);

    const EkString& GetText() const;

  private:
    EkEdit* editor;
};
