/*
 * Lays out a message window: the picture on the left, the message in the space that remains, and
 * two rows at the bottom. The constructor makes everything but the buttons. The caller adds those
 * with AddButton before opening the window, and the value of the button pressed becomes the
 * window's result.
 */
#include "controls/dialogs/EkMessageDialogWindow.h"

#include "gui/EkWindows.h"

// Members are initialized in the order of their declaration, so the row of buttons is made first
// and extras lies above it. Changing the order in the class would swap the rows.
EkMessageDialogWindow::EkMessageDialogWindow(EkControl& owner, const EkString& caption,
                                             const DialogText& message, EkStdBitmap picture)
    : EkWindow(&owner, {}, caption, false, {}, {EkWindows::Get().GetWorkArea(&owner).GetWidth() / 4, 1}),
      buttons(*new EkLayoutBottom(this)),
      extras(*new EkLayoutBottom(this)) {
    WindowData& window = GetWindow();
    window.resizableX = window.resizableY = false;
    window.autoSaveState = false;
    // As wide as it was made, and as high as the message then needs.
    autoDetectMinimalSize = false;
    window.adaptedSizesValid = false;
    SetCaptionFlags(0);

    EkContentDataRef content = message.content;
    if (content->textLayout & EkDrawer::SingleLine || content->imagePosition != 0) {
        // The content may be shared with others, so it is made unique before it is changed.
        // Contents that already fit are used as they are.
        EkContentData& own = content.MakeUnique();
        own.textLayout &= ~EkDrawer::SingleLine;
        own.imagePosition = EkContentData::ImageRight;
    }
    auto* const info = new EkStatic(this, u"Info", std::move(content));
    info->plasticAdaptSize = true;
    info->layoutRatio = {100, 100};
    info->layoutBorder = {10, 10};
    SetClientControl(info);
    (new EkLayoutLeft(this))
        ->AddControl(*new EkStatic(this, u"Image", EkContentDataRef::ConstructImage(picture)));
}

void EkMessageDialogWindow::AddButton(EkContentDataRef content, EkModalValue value, bool isDefault) {
    // The count of buttons so far makes the ids differ: Button0, Button1 and so on.
    const EkString id = u"Button" + EkString::FromInteger(buttons.GetItems().GetCount());
    auto* const button = new EkButton(this, id, std::move(content));
    button->modalValue = value;
    buttons.AddControl(*button);
    // Focus and Enter belong to one button, so at most one call should pass true.
    if (!isDefault) return;
    button->SetDefaultControl();
    button->SetFocus();
}
