/*
 * Turns a key stroke as a VST host reports it into the character and key events of the GUI. A
 * stroke with a printable character goes by that character, from which its key is derived;
 * otherwise the virtual key is looked up in a table. The result tells whether either event was
 * taken.
 */
#include "host/HostKeys.h"

#include "gui/EkWindows.h"

uint32_t TranslateVSTVirtualKey(int key) {
    constexpr uint32_t help = 47, print = 42;
    constexpr uint32_t keys[] = {0,
                                 EkKey::Back,
                                 EkKey::Tab,
                                 0, // clear
                                 EkKey::Return,
                                 0, // pause
                                 EkKey::Escape,
                                 EkKey::Space,
                                 EkKey::PageDown, // next
                                 EkKey::End,
                                 EkKey::Home,
                                 EkKey::Left,
                                 EkKey::Up,
                                 EkKey::Right,
                                 EkKey::Down,
                                 EkKey::PageUp,
                                 EkKey::PageDown,
                                 0, // select
                                 print,
                                 EkKey::Return, // enter
                                 0,             // snapshot
                                 EkKey::Insert,
                                 EkKey::Delete,
                                 help};
    // The host's number is the index: 6 gives Escape, while 24 is past the end and gives 0, like a
    // key without a counterpart.
    return key >= 0 && size_t(key) < std::size(keys) ? keys[key] : 0;
}

namespace {

bool IsBetween(char16_t character, char16_t first, char16_t last) {
    return character >= first && character <= last;
}

char16_t ToUpper(char16_t character) {
    return IsBetween(character, 'a', 'z') ? char16_t(character - 'a' + 'A') : character;
}

// Hosts tell the character without Shift.
char16_t Shift(char16_t character) {
    // The string follows the US layout, starting at 0: '2' is at index 2 and gives '@'.
    // Punctuation stays as it came.
    return IsBetween(character, '0', '9') ? u")!@#$%^&*("[character - '0'] : ToUpper(character);
}

} // namespace

bool ProcessVSTKeyDown(bool down, int virtualKey, char16_t character, EkWindow& window) {
    WindowInput& input = EkWindows::Get().GetInput();
    const WindowInput::Mouse mouse{window.GetCursorPositionInWindow(), EkWindows::Get().GetInputState()};
    constexpr char16_t deleted = 127;
    if (character < ' ' || character == deleted) character = 0; // some hosts have one for Return and the like
    uint32_t key = character ? 0 : TranslateVSTVirtualKey(virtualKey);
    if (key == EkKey::Space) character = ' ';
    // Taking the character may end the window, so this pointer is tested before the window gets
    // the key.
    const EkControlPointer self(window);
    bool isHandled = false;
    if (character) {
        if (mouse.modifiers & EkSystemEvent::Shift) character = Shift(character);
        if (down) isHandled = input.Character(window, character, mouse);
        const char16_t upper = ToUpper(character);
        // Letters have one key in either case: 'a' and 'A' both give 'A'. Other characters give 0
        // and end with the character event.
        key = IsBetween(upper, 'A', 'Z') || IsBetween(upper, '0', '9') ? upper : 0;
    }
    if (!key || !self) return isHandled;
    // The key event stands before isHandled, so it is sent even when the character was already
    // taken.
    return (down ? input.KeyDown(window, key, mouse) : input.KeyUp(window, key, mouse)) || isHandled;
}
