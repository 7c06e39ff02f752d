#pragma once

#include "controls/EkButton.h"
#include "controls/dialogs/Dialogs.h"
#include "gui/EkLayoutSide.h"
#include "gui/EkWindow.h"

// A picture, a message and buttons that close the window with their results.
class EkMessageDialogWindow : public EkWindow {
    EkLayout& buttons; // each layout lies above the one before

  public:
    EkMessageDialogWindow(EkControl& owner, const EkString& caption, const DialogText& message,
                          EkStdBitmap picture);

    // The default one answers Enter.
    void AddButton(EkContentDataRef content, EkModalValue value, bool isDefault);

    EkLayout& extras; // for more controls above the buttons
};
