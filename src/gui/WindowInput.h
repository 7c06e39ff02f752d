#pragma once

#include "foundation/EkList.h"
#include "gui/EkWindow.h"

// What a user does, as window systems report it. Here it becomes events of the control tree, by rules that
// are the same for all of them: which window hears of it, what a double click is, and when a window has the
// focus. Each call is a door: nothing thrown leaves it. The window may be gone afterwards.
class WindowInput {
  public:
    enum Button { Left, Right, Middle };
    struct Mouse {
        EkPoint position; // in the window
        uint8_t modifiers = 0;
        int64_t time = 0; // milliseconds, for double clicks
    };

    void Move(EkWindow& window, const Mouse& mouse);
    void Press(EkWindow& window, Button button, const Mouse& mouse);
    void Release(EkWindow& window, Button button, const Mouse& mouse);
    // 120 a notch, positive away from the user.
    void Wheel(EkWindow& window, int delta, const Mouse& mouse);
    void Leave(EkWindow& window);

    // True when a control took it.
    bool KeyDown(EkWindow& window, uint32_t key, const Mouse& mouse);
    bool KeyUp(EkWindow& window, uint32_t key, const Mouse& mouse);
    bool Character(EkWindow& window, char16_t character, const Mouse& mouse);

    void Resize(EkWindow& window, EkPoint size);
    void CloseRequest(EkWindow& window);
    bool Drop(EkWindow& window, const EkStringList& paths);

    // The window of ours that has the keyboard, or null. Controls hear of it in SettleFocus, once for all
    // that happened since the last time.
    void SetFocusedWindow(EkWindow* window) { focused = window; }
    EkWindow* GetFocusedWindow() const { return focused; }
    void SettleFocus();

    // Ends what the mouse is doing in another window: the release may come to either.
    void OnWindowActivated(const EkWindow& window);
    // Presses and wheel turns are dropped for a moment: they were meant for the window that is gone.
    void OnWindowHidden(EkWindow& window);

    bool mouseEvents = true, keyboardEvents = true;

  private:
    bool Dispatch(EkWindow& window, EkSystemEvent::Type type, const Mouse& mouse, int wheelDelta = 0);
    bool MayPass(EkWindow& window, bool press, EkPoint position);
    bool Key(EkWindow& window, EkSystemEvent event, const char* label);
    bool WentDownElsewhere(const EkWindow& window, uint32_t key, bool down);
    bool IsHeldOff();
    void TellFocusLost(EkWindow* old, const EkWindowPointer& now);

    EkWindowPointer focused, settledFocus;
    EkWindowPointer pressedWindow; // while a button is down that went down in it
    uint8_t pressedButtons = 0;
    int64_t holdOffEnd = 0;

    // Keys that are held belong to the window in which they went down: a question that Return has opened
    // must not be answered by the same stroke.
    struct HeldKey {
        uint32_t key;
        const EkWindow* window; // only compared
        int64_t time;           // of the last press or repeat
    };
    EkList<HeldKey> heldKeys;
    bool isStray = false; // the last key went down elsewhere; so did its character

    // The last press, for double clicks.
    EkWindowPointer clickedWindow;
    Button clickedButton = Left;
    Mouse click;
};
