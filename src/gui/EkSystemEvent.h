#pragma once

#include "foundation/EkVector2DT.h"

#include <cstdint>
#include <cstdlib>

class EkWindow;

// Everything that a user does with mouse and keyboard, and what the control tree tells itself in the same
// way.
struct EkSystemEvent {
    enum Type : uint32_t {
        LeftButtonDown,
        RightButtonDown,
        MiddleButtonDown,
        LeftButtonUp,
        RightButtonUp,
        MiddleButtonUp,
        LeftDoubleClick, // sent again as LeftButtonDown when nobody handles it
        RightDoubleClick,
        MiddleDoubleClick,
        MouseMove,
        MouseWheel,
        MouseEnter,
        MouseLeave,
        KeyDown, // repeated while the key is held
        KeyUp,
        Character,
        FocusGained, // of a control in its window
        FocusLost,
        WindowFocus, // of the window on the screen
        CollapsedChanged,
        Hidden,
        PopupClosed, // a menu tells its owner
    };
    enum Modifiers : uint8_t {
        LeftButton = 1,
        MiddleButton = 2,
        RightButton = 4,
        Ctrl = 16,
        Alt = 32,
        Shift = 64
    };

    bool IsMouse() const { return type <= MouseLeave; }
    bool IsKey() const { return type >= KeyDown && type <= Character; }
    bool IsButtonDown() const { return type <= MiddleButtonDown; }

    // At least one in the direction of a wheel that turned at all.
    int GetWheelSteps() const {
        return std::abs(wheelDelta) >= 120 ? wheelDelta / 120 : (wheelDelta > 0) - (wheelDelta < 0);
    }

    Type type;
    EkPoint position; // in the window, also while the event travels down the tree
    uint8_t modifiers = 0;
    uint32_t key = 0;       // KeyDown, KeyUp: an EkKey
    char16_t character = 0; // Character
    int wheelDelta = 0;     // MouseWheel: 120 a notch, positive away from the user
    bool gained = false;    // WindowFocus
    // WindowFocus that was lost: the window of ours that has it now, if any. PopupClosed: the menu.
    EkWindow* other = nullptr;
    int result = 0; // PopupClosed
};

// Key codes: letters and digits are their capital character.
namespace EkKey {
enum : uint32_t {
    Back = 8,
    Tab = 9,
    Clear = 12,
    Return = 13,
    Shift = 16,
    Control = 17,
    Alt = 18,
    Pause = 19,
    CapsLock = 20,
    Escape = 27,
    Space = 32,
    PageUp = 33,
    PageDown = 34,
    End = 35,
    Home = 36,
    Left = 37,
    Up = 38,
    Right = 39,
    Down = 40,
    Print = 44,
    Insert = 45,
    Delete = 46,
    LeftWindows = 91,
    RightWindows = 92,
    Menu = 93,
    Numpad0 = 96,
    Multiply = 106,
    Add = 107,
    Separator = 108,
    Subtract = 109,
    Decimal = 110,
    Divide = 111,
    F1 = 112,
    NumLock = 144,
    ScrollLock = 145,
    Semicolon = 186,
    Plus = 187,
    Comma = 188,
    Minus = 189,
    Period = 190,
    Slash = 191,
    Backquote = 192,
    OpenBracket = 219,
    Backslash = 220,
    CloseBracket = 221,
    Quote = 222,
    Less = 226,
};
}

// How the user asked for help.
enum class HelpRequest { Key, Button, RightButton };
