#pragma once

#include "foundation/EkString.h"

class EkControl;
class EkWindow;
struct HelpSurroundings;

// A web page about a control and all that it holds, with pictures of them in a folder "images" beside it.
void WriteDocumentation(EkControl& control, const EkString& path, const HelpSurroundings& surroundings);

// The window as it is, on the user's desktop.
void SaveWindowScreenshot(EkWindow& window, const HelpSurroundings& surroundings);
