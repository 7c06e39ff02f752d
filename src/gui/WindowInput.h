#pragma once

#include "foundation/EkList.h"
#include "gui/EkControl.h"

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

    void Move(EkControl& window, const Mouse& mouse);
    void Press(EkControl& window, Button button, const Mouse& mouse);
    void Release(EkControl& window, Button button, const Mouse& mouse);
    // 120 a notch, positive away from the user.
    void Wheel(EkControl& window, int delta, const Mouse& mouse);
    void Leave(EkControl& window);

    // True when a control took it.
    bool KeyDown(EkControl& window, uint32_t key, const Mouse& mouse);
    bool KeyUp(EkControl& window, uint32_t key, const Mouse& mouse);
    bool Character(EkControl& window, char16_t character, const Mouse& mouse);

    void Resize(EkControl& window, EkPoint size);
    void CloseRequest(EkControl& window);
    bool Drop(EkControl& window, const EkStringList& paths);

    // The window of ours that has the keyboard, or null. Controls hear of it in SettleFocus, once for all
    // that happened since the last time.
    void SetFocusedWindow(EkControl* window) { focused = window; }
    EkControl* GetFocusedWindow() const { return focused; }
    void SettleFocus();

    // Ends what the mouse is doing in another window: the release may come to either.
    void OnWindowActivated(const EkControl& window);
    // Presses and wheel turns are dropped for a moment: they were meant for the window that is gone.
    void OnWindowHidden(EkControl& window);

    bool mouseEvents = true, keyboardEvents = true;

  private:
    bool Dispatch(EkControl& window, EkSystemEvent::Type type, const Mouse& mouse, int wheelDelta = 0);
    bool MayPass(EkControl& window, bool press, EkPoint position);
    bool Key(EkControl& window, EkSystemEvent event, const char* label);
    bool IsHeldOff();

    EkControlPointer focused, settledFocus;
    EkControlPointer pressedWindow; // while a button is down that went down in it
    uint8_t pressedButtons = 0;
    int64_t holdOffEnd = 0;

    // The last press, for double clicks.
    EkControlPointer clickedWindow;
    Button clickedButton = Left;
    Mouse click;
};
