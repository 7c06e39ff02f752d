#pragma once

#include "gui/EkContentData.h"
#include "gui/EkWindows.h"

// What help needs to know of the program around it.
struct HelpSurroundings {
    EkString productName; // also the id of the main editor
    EkString dataFolder;  // of the product; web pages go beside it
    std::function<EkString(std::u16string_view id)> loadDocumentation;
};

// Explains a control in a window, from which the same can be opened in the web browser. For
// EkWindows::showHelp.
void ShowHelp(EkControl& control, HelpRequest how, const HelpSurroundings& surroundings);

// Any text in the same window, without the browser.
void ShowHelpWindow(EkContentDataRef content, EkControl& owner, const EkString& caption = {});
