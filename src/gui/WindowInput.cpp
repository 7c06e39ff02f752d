#include "gui/WindowInput.h"

#include "foundation/EkException.h"
#include "gui/EkWindows.h"

#include <cstdlib>

using Event = EkSystemEvent;

namespace {

constexpr int64_t doubleClickTime = 400, holdOffTime = 100; // ms
constexpr int doubleClickReach = 4;                         // pixels

constexpr uint8_t buttonBits[] = {Event::LeftButton, Event::RightButton, Event::MiddleButton};

// From the type for the left button.
Event::Type WithButton(Event::Type left, WindowInput::Button button) {
    return Event::Type(int(left) + int(button));
}

bool IsInside(const EkControl& window, EkPoint position) {
    const EkPoint size = window.GetShownSize();
    return EkRect{0, 0, size.x - 1, size.y - 1}.Contains(position);
}

} // namespace

void WindowInput::OnWindowActivated(const EkControl& window) {
    const EkControlPointer pressed = pressedWindow;
    if (pressed == &window) return;
    pressedWindow = nullptr;
    pressedButtons = 0;
    if (pressed) Guarded("EkWindowProc (messages)", [&] { pressed->CancelMouseTracking(); });
}

void WindowInput::OnWindowHidden(EkControl& window) {
    holdOffEnd = EkWindows::Get().GetSystem()->GetTime() + holdOffTime;
    if (focused == &window) focused = nullptr;
    if (pressedWindow == &window) pressedWindow = nullptr;
}

bool WindowInput::IsHeldOff() { return EkWindows::Get().GetSystem()->GetTime() < holdOffEnd; }

// A window without the keyboard only follows the mouse with its pointer, until it is pressed.
bool WindowInput::MayPass(EkControl& window, bool press, EkPoint position) {
    const EkControlPointer self(window);
    if (mouseEvents && window.IsNotBlocked()) {
        if (focused == &window || (pressedWindow == &window && !press) ||
            window.GetControlAt(position).hasOpenPopupMenu)
            return true;
        if (press || (window.GetWindow().menuWindow && IsInside(window, position))) {
            window.Activate();
            return self;
        }
    } else if (press) {
        window.Activate(); // the window that blocks it
    }
    if (self) window.UpdateHover();
    return false;
}

bool WindowInput::Dispatch(EkControl& window, Event::Type type, const Mouse& mouse, int wheelDelta) {
    return Guarded("WndProcMouse", false, [&] {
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

void WindowInput::Move(EkControl& window, const Mouse& mouse) { Dispatch(window, Event::MouseMove, mouse); }

void WindowInput::Press(EkControl& window, Button button, const Mouse& at) {
    const EkControlPointer self(window);
    Mouse mouse = at;
    mouse.modifiers |= buttonBits[button];
    const EkPoint way = mouse.position - click.position;
    const bool isDouble = clickedWindow == &window && clickedButton == button &&
                          mouse.time - click.time <= doubleClickTime && std::abs(way.x) <= doubleClickReach &&
                          std::abs(way.y) <= doubleClickReach;
    // The third press in a row starts anew.
    clickedWindow = isDouble ? nullptr : &window;
    clickedButton = button;
    click = mouse;
    pressedWindow = window;
    pressedButtons |= buttonBits[button];
    if (isDouble && Dispatch(window, WithButton(Event::LeftDoubleClick, button), mouse)) return;
    if (self) Dispatch(window, WithButton(Event::LeftButtonDown, button), mouse);
}

void WindowInput::Release(EkControl& window, Button button, const Mouse& at) {
    Mouse mouse = at;
    mouse.modifiers &= uint8_t(~buttonBits[button]);
    const EkControlPointer self(window);
    Dispatch(window, WithButton(Event::LeftButtonUp, button), mouse);
    pressedButtons &= uint8_t(~buttonBits[button]);
    if (pressedButtons) return;
    pressedWindow = nullptr;
    if (self && !IsInside(window, mouse.position)) Leave(window);
}

void WindowInput::Wheel(EkControl& window, int delta, const Mouse& mouse) {
    Dispatch(window, Event::MouseWheel, mouse, delta);
}

void WindowInput::Leave(EkControl& window) {
    Guarded("EkWindowProc (messages)", [&] {
        // A drag goes on outside; it ends with the release.
        if (mouseEvents && window.IsMouseOver() && pressedWindow != &window) window.OnMouseLeave();
    });
}

bool WindowInput::Key(EkControl& window, Event event, const char* label) {
    return keyboardEvents && Guarded(label, false, [&] { return window.DispatchSystemEvent(event); });
}

bool WindowInput::KeyDown(EkControl& window, uint32_t key, const Mouse& mouse) {
    return Key(window,
               {.type = Event::KeyDown, .position = mouse.position, .modifiers = mouse.modifiers, .key = key},
               "Processing keyboard event EkSystemEvent::KeyDown");
}

bool WindowInput::KeyUp(EkControl& window, uint32_t key, const Mouse& mouse) {
    return Key(window,
               {.type = Event::KeyUp, .position = mouse.position, .modifiers = mouse.modifiers, .key = key},
               "Processing keyboard event EkSystemEvent::KeyUp");
}

bool WindowInput::Character(EkControl& window, char16_t character, const Mouse& mouse) {
    return Key(window,
               {.type = Event::Character,
                .position = mouse.position,
                .modifiers = mouse.modifiers,
                .character = character},
               "Processing keyboard event EkSystemEvent::Character");
}

void WindowInput::Resize(EkControl& window, EkPoint size) {
    Guarded("EkWindowProc (messages)", [&] { window.SetSize(size); });
}

void WindowInput::CloseRequest(EkControl& window) {
    Guarded("EkWindowProc (messages)", [&] { window.RequestClose(); });
}

bool WindowInput::Drop(EkControl& window, const EkStringList& paths) {
    return Guarded("EkWindowProc (messages)", false, [&] { return window.DispatchDroppedFiles(paths); });
}

void WindowInput::SettleFocus() {
    if (focused == settledFocus) return;
    Guarded("EkWindowProc (messages)", [&] {
        const EkControlPointer old = settledFocus, now = focused;
        settledFocus = now;
        if (SystemClipboard* const clipboard = EkWindows::Get().GetClipboard())
            clipboard->SetFocused(now != nullptr);
        if (old) old->DispatchSystemEvent({.type = Event::WindowFocus, .position = {}, .other = now});
        if (!now || focused != now) return;
        if (now->IsNotBlocked())
            now->DispatchSystemEvent({.type = Event::WindowFocus, .position = {}, .gained = true});
        else
            now->Activate(); // the window that blocks it
    });
}
