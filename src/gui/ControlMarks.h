#pragma once

#include "graphics/EkAlphaMask.h"

// Signs on buttons that are drawn in the colours of the style.
enum class EkMark { Keyboard, Enter, Backspace, Shape, Harmonics };
const EkAlphaMask& GetMark(EkMark mark);
void FreeMarks(); // for the end of the module
