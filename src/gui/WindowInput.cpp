/*
 * Passes mouse, key and focus events on to windows and decides who may have them. Mouse events go
 * through Dispatch, where MayPass can hold them back or activate a window instead; keys go through
 * Key, once WentDownElsewhere has sorted out those that belong to another window. Changes of
 * `focused` are told later, by SettleFocus. Handlers can destroy the window they are called for,
 * so code that goes on afterwards checks a pointer first.
 */
#include "gui/WindowInput.h"

#include "foundation/EkException.h"
#include "gui/EkWindow.h"
#include "gui/EkWindows.h"

#include <cstdlib>

using Event = EkSystemEvent;

namespace {

constexpr int64_t doubleClickTime = 400, holdOffTime = 100; // ms
constexpr int doubleClickReach = 4;                         // pixels

// Indexed by Button, so the order must be the same.
constexpr uint8_t buttonBits[] = {Event::LeftButton, Event::RightButton, Event::MiddleButton};

// From the type for the left button.
Event::Type WithButton(Event::Type left, WindowInput::Button button) {
    // Works as long as the event types for the three buttons follow each other in the order of
    // Button.
    return Event::Type(int(left) + int(button));
}

bool IsInside(const EkWindow& window, EkPoint position) {
    const EkPoint size = window.GetShownSize();
    return EkRect{0, 0, size.x - 1, size.y - 1}.Contains(position);
}

} // namespace

void WindowInput::OnWindowActivated(const EkWindow& window) {
    // A copy, because the member is cleared before the handler runs: what that calls must find no
    // press. A press in the activated window itself goes on.
    const EkWindowPointer pressed = pressedWindow;
    if (pressed == &window) return;
    pressedWindow = nullptr;
    pressedButtons = 0;
    if (pressed) Guarded("WindowInput::OnWindowActivated", [&] { pressed->CancelMouseTracking(); });
}

void WindowInput::OnWindowHidden(EkWindow& window) {
    // For 100 ms presses and the wheel are dropped, so the rest of a quick double click doesn't
    // hit what was beneath the window. Hidden at 5000, presses count again from 5100.
    holdOffEnd = EkWindows::Get().GetSystem()->GetTime() + holdOffTime;
    if (focused == &window) focused = nullptr;
    if (pressedWindow == &window) pressedWindow = nullptr;
}

bool WindowInput::IsHeldOff() { return EkWindows::Get().GetSystem()->GetTime() < holdOffEnd; }

// A window without the keyboard only follows the mouse with its pointer, until it is pressed.
bool WindowInput::MayPass(EkWindow& window, bool press, EkPoint position) {
    const EkControlPointer self(window);
    if (mouseEvents && window.IsNotBlocked()) {
        // Three ways in: the window has the focus; a press that began here goes on, as in a drag
        // or its release; or the control under the mouse has a menu open.
        if (focused == &window || (pressedWindow == &window && !press) ||
            window.GetControlAt(position).hasOpenPopupMenu)
            return true;
        if (press || (window.GetWindow().menuWindow && IsInside(window, position))) {
            window.Activate();
            // The event goes on to the window just activated, unless activating destroyed it.
            return self;
        }
    } else if (press) {
        EkWindow* blocking = window.GetBlockingModalWindow();
        if (!blocking || !blocking->GetWindow().menuWindow) {
            window.Activate(); // the window that blocks it
        } else {
            // A press elsewhere only closes menus, all of them.
            while (blocking->GetOwner() && blocking->GetOwner()->GetWindow().menuWindow)
                blocking = blocking->GetOwner();
            // `blocking` is the outermost menu by now, as the loop has climbed through the owners.
            blocking->CloseWindow(2);
        }
    }
    // Even when the event is held back, the window learns what the mouse is over.
    if (self) window.UpdateHover();
    return false;
}

// Also true for an event that was held back, so that Press doesn't send a plain press after a
// double click that was dropped. MayPass comes before the test of the time, so a press can
// activate a window even while presses are dropped.
bool WindowInput::Dispatch(EkWindow& window, Event::Type type, const Mouse& mouse, int wheelDelta) {
    return Guarded("WindowInput::Dispatch", false, [&] {
        // Compares by order: the button presses must stay first among the event types.
        const bool isPress = type <= Event::MiddleButtonDown ||
                             (type >= Event::LeftDoubleClick && type <= Event::MiddleDoubleClick);
        // What was let go must always arrive, or a knob goes on following the mouse.
        if (!MayPass(window, isPress, mouse.position) ||
            ((isPress || type == Event::MouseWheel) && IsHeldOff()))
            return true;
        return window.DispatchSystemEvent({.type = type,
                                           .position = mouse.position,
                                           .modifiers = mouse.modifiers,
                                           .wheelDelta = wheelDelta});
    });
}

void WindowInput::Move(EkWindow& window, const Mouse& mouse) { Dispatch(window, Event::MouseMove, mouse); }

void WindowInput::Press(EkWindow& window, Button button, const Mouse& at) {
    const EkControlPointer self(window);
    Mouse mouse = at;
    // Handlers see the buttons as they are after the event: a press includes its own button, a
    // release doesn't.
    mouse.modifiers |= buttonBits[button];
    const EkPoint way = mouse.position - click.position;
    // Same window, same button, at most 400 ms later and 4 pixels away in each direction. Presses
    // at 1000 and 1400 make a double click, at 1000 and 1401 they don't.
    const bool isDouble = clickedWindow == &window && clickedButton == button &&
                          mouse.time - click.time <= doubleClickTime && std::abs(way.x) <= doubleClickReach &&
                          std::abs(way.y) <= doubleClickReach;
    // The third press in a row starts anew.
    clickedWindow = isDouble ? nullptr : &window;
    clickedButton = button;
    click = mouse;
    // Before Dispatch, which may activate the window: OnWindowActivated forgets a press in any
    // other one.
    pressedWindow = window;
    pressedButtons |= buttonBits[button];
    // A double click that nobody handled arrives as a plain press too, if the window still exists.
    if (isDouble && Dispatch(window, WithButton(Event::LeftDoubleClick, button), mouse)) return;
    if (self) Dispatch(window, WithButton(Event::LeftButtonDown, button), mouse);
}

void WindowInput::Release(EkWindow& window, Button button, const Mouse& at) {
    Mouse mouse = at;
    mouse.modifiers &= uint8_t(~buttonBits[button]);
    const EkControlPointer self(window);
    Dispatch(window, WithButton(Event::LeftButtonUp, button), mouse);
    // After Dispatch, since `pressedWindow` may be what lets the release through. With two buttons
    // down, the window keeps the mouse until both are up.
    pressedButtons &= uint8_t(~buttonBits[button]);
    if (pressedButtons) return;
    pressedWindow = nullptr;
    // Leave ignored the mouse going out during the press, so this makes up for it.
    if (self && !IsInside(window, mouse.position)) Leave(window);
}

void WindowInput::Wheel(EkWindow& window, int delta, const Mouse& mouse) {
    Dispatch(window, Event::MouseWheel, mouse, delta);
}

void WindowInput::Leave(EkWindow& window) {
    Guarded("WindowInput::Leave", [&] {
        // A drag goes on outside; it ends with the release.
        if (mouseEvents && window.IsMouseOver() && pressedWindow != &window) window.OnMouseLeave();
    });
}

bool WindowInput::Key(EkWindow& window, Event event, const char* label) {
    return keyboardEvents && Guarded(label, false, [&] { return window.DispatchSystemEvent(event); });
}

// A key belongs to the window where it went down. If Return closes a dialog, its repeats and
// release reach the window beneath, which must not take them for new input. Each repeat renews the
// time: held since 2000 elsewhere, a repeat at 2500 is stray, but one at 3500 is a new press, as
// the pause is no longer below 1000.
bool WindowInput::WentDownElsewhere(const EkWindow& window, uint32_t key, bool down) {
    const int64_t time = EkWindows::Get().GetSystem()->GetTime();
    constexpr int64_t longestPause = 1000; // ms between repeats: a release may have gone to another program
    const auto held = std::ranges::find(heldKeys, key, &HeldKey::key);
    isStray = held != heldKeys.end() && held->window != &window && time - held->time < longestPause;
    if (!down) {
        if (held != heldKeys.end()) heldKeys.erase(held);
    } else if (held == heldKeys.end()) {
        heldKeys.push_back({key, &window, time});
    } else {
        held->time = time;
        // From now on the key belongs to this window, and its release will arrive here.
        if (!isStray) held->window = &window;
    }
    return isStray;
}

bool WindowInput::KeyDown(EkWindow& window, uint32_t key, const Mouse& mouse) {
    // Reported as handled, so that nobody else acts on it.
    if (WentDownElsewhere(window, key, true)) return true;
    return Key(window,
               {.type = Event::KeyDown, .position = mouse.position, .modifiers = mouse.modifiers, .key = key},
               "WindowInput::KeyDown");
}

bool WindowInput::KeyUp(EkWindow& window, uint32_t key, const Mouse& mouse) {
    if (WentDownElsewhere(window, key, false)) return true;
    return Key(window,
               {.type = Event::KeyUp, .position = mouse.position, .modifiers = mouse.modifiers, .key = key},
               "WindowInput::KeyUp");
}

bool WindowInput::Character(EkWindow& window, char16_t character, const Mouse& mouse) {
    // A character doesn't say which key made it, so the verdict on the last key event holds for
    // it.
    if (isStray) return true;
    return Key(window,
               {.type = Event::Character,
                .position = mouse.position,
                .modifiers = mouse.modifiers,
                .character = character},
               "WindowInput::Character");
}

void WindowInput::Resize(EkWindow& window, EkPoint size) {
    Guarded("WindowInput::Resize", [&] { window.SetSize(size); });
}

void WindowInput::CloseRequest(EkWindow& window) {
    Guarded("WindowInput::CloseRequest", [&] { window.RequestClose(); });
}

bool WindowInput::Drop(EkWindow& window, const EkStringList& paths) {
    return Guarded("WindowInput::Drop", false, [&] { return window.DispatchDroppedFiles(paths); });
}

// The menus that have opened a menu hear of it too, unless the focus is still among theirs.
void WindowInput::TellFocusLost(EkWindow* old, const EkWindowPointer& now) {
    // Whether the focus is in `owner` or in something it owns, directly or through others. False
    // when no window has the focus.
    const auto belongsTo = [&](const EkWindow* owner) {
        const EkWindow* window = now;
        while (window && window != owner) window = window->GetOwner();
        return window != nullptr;
    };
    // Collected before anybody is told, because a handler can destroy windows further up the
    // chain.
    std::vector<EkWindowPointer> left;
    for (EkWindow* window = old; window; window = window->GetOwner()) {
        // If window W opened menu A, and that opened menu B, focus going from B to a foreign
        // window is told to B and A, not to W. Going from B to A, it is told to B alone.
        if (window != old && (!window->GetWindow().menuWindow || belongsTo(window))) break;
        left.push_back(window);
    }
    for (const EkWindowPointer& window : left)
        if (window) window->DispatchSystemEvent({.type = Event::WindowFocus, .position = {}, .other = now});
}

void WindowInput::SettleFocus() {
    // Compares with what was last told: focus that left and came back in between is no change.
    if (focused == settledFocus) return;
    Guarded("WindowInput::SettleFocus", [&] {
        const EkWindowPointer old = settledFocus, now = focused;
        // Set before any handler runs, so a nested call doesn't tell the same change again.
        settledFocus = now;
        if (SystemClipboard* const clipboard = EkWindows::Get().GetClipboard())
            clipboard->SetFocused(now != nullptr);
        TellFocusLost(old, now);
        // Handlers of the loss may have moved the focus on; the next call settles that.
        if (!now || focused != now) return;
        if (now->IsNotBlocked())
            now->DispatchSystemEvent({.type = Event::WindowFocus, .position = {}, .gained = true});
        else
            now->Activate(); // the window that blocks it
    });
}
