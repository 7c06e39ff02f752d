#pragma once

#include <cstdint>

class EkWindow;

// A virtual key of VST, the same numbers in both formats, as an EkKey; 0 for those that no control knows.
uint32_t TranslateVSTVirtualKey(int key);

// A key stroke that the host hands over: as a character, which comes on the way down only, and as a key. True
// when a control took it; otherwise it is the host's.
bool ProcessVSTKeyDown(bool down, int virtualKey, char16_t character, EkWindow& window);
