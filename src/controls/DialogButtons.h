#pragma once

#include "controls/EkButton.h"
#include "gui/EkLayoutSide.h"

// Rows of buttons along the lower edge of a window, which close it: Ok with 1, the others with 2. Enter
// presses the first.

struct EkOkCancelButtons {
    explicit EkOkCancelButtons(EkControl& window, bool withCancel = true);

    EkLayoutBottom& layout;
    EkButton& ok;
    EkButton* const cancel;
};

struct EkCloseButtonBar {
    explicit EkCloseButtonBar(EkControl& window);

    EkLayoutBottom& layout;
    EkButton& close;
};

// The same two, below all that the window has. `plain`: Enter presses neither.
void AddOkCancelRow(EkControl& window, bool plain = false);
