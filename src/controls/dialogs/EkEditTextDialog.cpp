/*
 * Builds a window for typing one text, entirely in the constructor: an optional prompt, the
 * editor, a keyboard on the screen for tablets, and the buttons. The options choose between a
 * column with a tall editor and a single line with the prompt above it. GetText reads the editor
 * itself, so it gives what stands there at that moment and needs the dialog to be alive.
 */
#include "controls/dialogs/EkEditTextDialog.h"

#include "controls/EkButton.h"
#include "controls/EkEdit.h"
#include "controls/EkKeyboardControl.h"
#include "gui/EkLayoutSide.h"
#include "gui/EkWindows.h"

EkEditTextDialog::EkEditTextDialog(EkControl& owner, const DialogText& prompt, const EkString& text,
                                   const TextEntryOptions& options)
    : EkWindow(&owner, options.isMultiLine ? EkString(u"EditDialogMultiLine") : EkString(u"EditDialog"),
               options.caption, false, {}, {EkWindows::Get().GetWorkArea(&owner).GetWidth() / 4, 1}) {
    WindowData& window = GetWindow();
    saveSubcontrolState = false;
    // As wide as it was made, and as high as it then needs.
    autoDetectMinimalSize = false;
    // The window starts a quarter of the work area wide and 1 high, for example 480 by 1 on 1920,
    // so its size has to be worked out again from the contents.
    window.adaptedSizesValid = false;
    if (options.caption.IsEmpty()) {
        SetCaptionType(EkCaptionType::None);
        window.captionMovesWindow = false; // any place does
    }
    // Layouts at the bottom pile up in the order in which they are made. This one comes first and
    // stays lowest, although its buttons are added last.
    auto* const buttons = new EkLayoutBottom(this);

    EkStatic* info = nullptr;
    // An empty prompt makes no control at all; info then stays null, and both arrangements below
    // test it.
    if (!prompt.content->IsEmpty()) {
        info = new EkStatic(this, u"Info", prompt.content);
        info->layoutBorder = {5, 10};
    }
    editor = new EkEdit(this, u"Editor", text);
    editor->SetMultiLine(options.isMultiLine);
    if (options.filter) editor->SetFilter(*options.filter);
    if (options.isPassword) editor->SetPasswordCharacter(u'●');
    editor->layoutBorder = {5, 5};
    EkKeyboardControl& keyboard = editor->CreateKeyboard(*this);
    keyboard.layoutRatio.y = 0;
    keyboard.SetVisible(EkWindows::Get().tabletMode); // others have a real one

    if (options.isMultiLine) {
        auto* const column = new EkLayoutVertical(this);
        if (info) {
            // Prompt and keyboard have a ratio of 0, which leaves the spare height to the editor.
            info->layoutRatio.y = 0;
            column->AddControl(*info);
        }
        editor->minimalClientSize = {200, 200};
        column->AddControl(*editor);
        column->AddControl(keyboard);
    } else {
        if (info) SetClientControl(info);
        // Typing then replaces the old text at once. The keyboard's layout is made before the
        // editor's, so the editor ends up above it.
        editor->SelectAll();
        (new EkLayoutBottom(this))->AddControl(keyboard);
        (new EkLayoutBottom(this))->AddControl(*editor);
    }

    auto* const ok = new EkButton(this, u"Ok", EkButton::Ok);
    buttons->AddControl(*ok);
    ok->SetDefaultControl();
    if (options.hasCancel) buttons->AddControl(*new EkButton(this, u"Cancel", EkButton::Cancel));
    // The focus goes to the editor while Ok remains the default control, so one can type and
    // confirm with Enter.
    editor->SetFocus();
}

const EkString& EkEditTextDialog::GetText() const { return editor->GetText(); }
