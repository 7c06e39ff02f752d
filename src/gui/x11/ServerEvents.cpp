#include "gui/x11/X11Windows.h"

#include <algorithm>

// What the server reports, as what the user did.

namespace {

int GetType(const xcb_generic_event_t& event) { return event.response_type & 0x7F; }
bool WasSent(const xcb_generic_event_t& event) { return event.response_type & 0x80; }

template <class Event> const Event& As(const xcb_generic_event_t& event) {
    return reinterpret_cast<const Event&>(event);
}

WindowInput& GetInput() { return EkWindows::Get().GetInput(); }

uint8_t GetModifier(uint32_t key) {
    return key == EkKey::Shift     ? EkSystemEvent::Shift
           : key == EkKey::Control ? EkSystemEvent::Ctrl
           : key == EkKey::Alt     ? EkSystemEvent::Alt
                                   : 0;
}

} // namespace

// Into the own queue. What says that pixels have been read counts at once.
void X11WindowSystem::ReadEvents() {
    while (XcbPointer<xcb_generic_event_t> event{xcb_poll_for_event(display->connection)}) {
        const int type = GetType(*event);
        if (type == 0 && event->full_sequence == lastFocusRequest) GetInput().SetFocusedWindow(nullptr);
        if (type == 0 || (display->hasSharedMemory && type == display->sharedMemoryEvent))
            for (X11Window* const window : windows) window->pixels.OnFinished(event->full_sequence);
        else
            events.push_back(std::move(event));
    }
}

void X11WindowSystem::ProcessEvents() {
    if (!display || !display->IsAlive()) return OnConnectionLost();
    lastTurn = GetTime();
    pointer.isKnown = false;
    ReadEvents();
    // Those that come meanwhile wait for the next time; a pump inside a handler takes from the same queue.
    for (size_t i = events.size(); i > 0 && !events.empty(); --i) {
        const XcbPointer<xcb_generic_event_t> event = std::move(events.front());
        events.pop_front();
        Handle(*event);
        if (!display) return;
    }
    pointer.isKnown = false;
    for (X11Window* const window : windows)
        if (window->isWanted) window->isWanted = !CreateWindow(*window);
    GrabForMenu();
}

template <class Event>
WindowInput::Mouse X11WindowSystem::GetMouse(const X11Window& window, const Event& event) {
    const EkPoint place{event.root_x, event.root_y};
    const uint32_t sequence = reinterpret_cast<const xcb_generic_event_t&>(event).full_sequence;
    const EkPoint onScreen = FollowPointer(
        place, event.state & (XCB_BUTTON_MASK_1 | XCB_BUTTON_MASK_2 | XCB_BUTTON_MASK_3), sequence);
    EkPoint inWindow = EkPoint{event.event_x, event.event_y} + onScreen - place;
    // While the user drags it, a window may not yet be where the server put it.
    if (window.control.GetWindow().IsDragged()) inWindow = onScreen - window.control.position;
    pointer = {true, onScreen, GetModifiers(event.state), &window, inWindow};
    lastTime = event.time;
    return {inWindow, pointer.modifiers, event.time};
}

// Files from other programs.
bool X11WindowSystem::OnDrop(const xcb_generic_event_t& event) {
    const auto accepts = [&](xcb_window_t id) {
        X11Window* const window = Find(id);
        return window && window->control.acceptsDroppedFiles && window->control.IsNotBlocked();
    };
    return drops && drops->Handle(event, accepts, [&](xcb_window_t id, const EkStringList& paths) {
        if (X11Window* const window = Find(id)) GetInput().Drop(window->control, paths);
    });
}

void X11WindowSystem::Handle(const xcb_generic_event_t& event) {
    if (OnDrop(event)) return;
    switch (GetType(event)) {
    case XCB_EXPOSE: {
        const auto& exposed = As<xcb_expose_event_t>(event);
        if (X11Window* const window = Find(exposed.window))
            window->invalid.Add(EkRect::FromSize(exposed.x, exposed.y, exposed.width, exposed.height));
        break;
    }
    case XCB_CONFIGURE_NOTIFY:
        OnConfigure(event);
        break;
    case XCB_DESTROY_NOTIFY:
        // With the host's window around it; the next Show makes a new one.
        if (X11Window* const window = Find(As<xcb_destroy_notify_event_t>(event).window)) {
            window->pixels.Release(*display);
            window->id = 0;
            window->cursor.reset();
            if (grabbing == window) grabbing = nullptr;
            if (GetInput().GetFocusedWindow() == &window->control) GetInput().SetFocusedWindow(nullptr);
        }
        break;
    case XCB_MAP_NOTIFY:
    case XCB_UNMAP_NOTIFY:
        for (X11Window* const window : windows)
            if (window->host && window->hostTopLevel == As<xcb_map_notify_event_t>(event).window)
                window->isHostUnmapped = GetType(event) == XCB_UNMAP_NOTIFY;
        break;
    case XCB_REPARENT_NOTIFY:
        // Some hosts put the window that they gave into their own only now.
        for (X11Window* const window : windows)
            if (window->host && window->hostTopLevel == As<xcb_reparent_notify_event_t>(event).window)
                FollowHostWindow(*window);
        break;
    case XCB_MOTION_NOTIFY: {
        const auto& motion = As<xcb_motion_notify_event_t>(event);
        X11Window* const window = Find(motion.event);
        if (!window) break;
        const WindowInput::Mouse mouse = GetMouse(*window, motion);
        // Only the last place counts.
        if (events.empty() || GetType(*events.front()) != XCB_MOTION_NOTIFY ||
            As<xcb_motion_notify_event_t>(*events.front()).event != motion.event)
            GetInput().Move(window->control, mouse);
        break;
    }
    case XCB_ENTER_NOTIFY: {
        const auto& crossing = As<xcb_enter_notify_event_t>(event);
        if (X11Window* const window = Find(crossing.event))
            GetInput().Move(window->control, GetMouse(*window, crossing));
        break;
    }
    case XCB_LEAVE_NOTIFY: {
        const auto& crossing = As<xcb_leave_notify_event_t>(event);
        X11Window* const window = Find(crossing.event);
        if (!window) break;
        GetMouse(*window, crossing);
        GetInput().Leave(window->control);
        break;
    }
    case XCB_BUTTON_PRESS:
        OnButton(As<xcb_button_press_event_t>(event), true);
        break;
    case XCB_BUTTON_RELEASE:
        OnButton(As<xcb_button_press_event_t>(event), false);
        break;
    case XCB_KEY_PRESS:
        OnKey(event, true);
        break;
    case XCB_KEY_RELEASE:
        OnKey(event, false);
        break;
    case XCB_FOCUS_IN:
        OnFocus(event, true);
        break;
    case XCB_FOCUS_OUT:
        OnFocus(event, false);
        break;
    case XCB_CLIENT_MESSAGE:
        OnClientMessage(As<xcb_client_message_event_t>(event));
        break;
    default:
        if (keyboard) keyboard->OnEvent(event);
    }
}

void X11WindowSystem::OnConfigure(const xcb_generic_event_t& event) {
    const auto& change = As<xcb_configure_notify_event_t>(event);
    X11Window* const window = Find(change.window);
    if (!window) return;
    // Only the window manager tells the place on the screen, in an event of its own.
    if (WasSent(event) && !window->control.GetWindow().IsDragged()) {
        window->rect =
            EkRect::FromSize(change.x, change.y, window->rect.GetWidth(), window->rect.GetHeight());
        window->control.position = {change.x, change.y};
    }
    // A size from before our last request is out of date, and so is one that another event follows.
    const bool isFollowed = std::any_of(events.begin(), events.end(), [&](const auto& later) {
        return GetType(*later) == XCB_CONFIGURE_NOTIFY &&
               As<xcb_configure_notify_event_t>(*later).window == change.window;
    });
    if (isFollowed || int32_t(event.full_sequence - window->lastResize) < 0) return;
    window->rect = EkRect::FromSize(window->rect.x1, window->rect.y1, change.width, change.height);
    GetInput().Resize(window->control, {change.width, change.height});
}

void X11WindowSystem::OnButton(const xcb_button_press_event_t& event, bool down) {
    X11Window* const window = Find(event.event);
    if (!window) return;
    const WindowInput::Mouse mouse = GetMouse(*window, event);
    const EkRect area{0, 0, window->rect.GetWidth() - 1, window->rect.GetHeight() - 1};
    // Outside of all windows of ours: the menu learns that the user has gone elsewhere.
    if (down && window == grabbing && !area.Contains(mouse.position))
        return GetInput().SetFocusedWindow(nullptr);
    constexpr int notch = 120;
    switch (event.detail) {
    case 4:
    case 5:
        if (down) GetInput().Wheel(window->control, event.detail == 4 ? notch : -notch, mouse);
        return;
    case 1:
    case 2:
    case 3: {
        constexpr WindowInput::Button buttons[] = {WindowInput::Left, WindowInput::Middle,
                                                   WindowInput::Right};
        const WindowInput::Button button = buttons[event.detail - 1];
        down ? GetInput().Press(window->control, button, mouse)
             : GetInput().Release(window->control, button, mouse);
        return;
    }
    default:
        return;
    }
}

void X11WindowSystem::OnFocus(const xcb_generic_event_t& event, bool gained) {
    const auto& change = As<xcb_focus_in_event_t>(event);
    X11Window* const window = Find(change.event);
    // Grabs take the keyboard for a moment, and the focus that follows the mouse means nothing.
    if (!window || change.mode == XCB_NOTIFY_MODE_GRAB || change.mode == XCB_NOTIFY_MODE_UNGRAB ||
        change.detail == XCB_NOTIFY_DETAIL_POINTER || int32_t(event.full_sequence - lastFocusRequest) < 0)
        return;
    if (gained)
        GetInput().SetFocusedWindow(&window->control);
    else if (GetInput().GetFocusedWindow() == &window->control)
        GetInput().SetFocusedWindow(nullptr);
}

void X11WindowSystem::OnClientMessage(const xcb_client_message_event_t& event) {
    X11Window* const window = Find(event.window);
    if (window && event.type == display->atoms.protocols &&
        event.data.data32[0] == display->atoms.deleteWindow)
        GetInput().CloseRequest(window->control);
}

// ---- Keys ----

void X11WindowSystem::OnKey(const xcb_generic_event_t& event, bool down) {
    const auto& stroke = As<xcb_key_press_event_t>(event);
    X11Window* const window = Find(stroke.event);
    if (!window) return;
    // The server gives keys to the window below the mouse while the host has the keyboard.
    if (window->host && !WasSent(event) && GetInput().GetFocusedWindow() != &window->control)
        return PassOnKey(*window, stroke, down);
    const EkWindowPointer control = window->control;
    WindowInput::Mouse mouse = GetMouse(*window, stroke);
    bool isHandled = false;
    // Reading the layout takes as long as painting a window, and many editors are only looked at.
    if (!keyboard) keyboard = Keyboard::Create(*display);
    const uint32_t key = keyboard ? keyboard->GetKey(stroke.detail, stroke.state) : 0;
    // The server tells what was held before this key.
    if (const uint8_t modifier = GetModifier(key))
        pointer.modifiers = mouse.modifiers =
            uint8_t(down ? mouse.modifiers | modifier : mouse.modifiers & ~modifier);
    if (key)
        isHandled = down ? GetInput().KeyDown(*control, key, mouse) : GetInput().KeyUp(*control, key, mouse);
    if (down && keyboard)
        for (const char16_t character : keyboard->GetText(stroke.detail, stroke.state))
            if (control) isHandled |= GetInput().Character(*control, character, mouse);
    // One that was sent came from the host, and would come back again and again.
    if (control && !isHandled && !WasSent(event)) PassOnKey(*window, stroke, down);
}

// Keys that no control wants are the host's: Space starts its transport.
void X11WindowSystem::PassOnKey(const X11Window& window, xcb_key_press_event_t stroke, bool down) {
    // A release follows its press only.
    if (!window.id || !window.host || (!down && !passedOn[stroke.detail])) return;
    passedOn[stroke.detail] = down;
    stroke.event = GetTopLevel(xcb_window_t(window.host));
    stroke.child = XCB_NONE;
    xcb_send_event(display->connection, false, stroke.event, XCB_EVENT_MASK_NO_EVENT,
                   reinterpret_cast<const char*>(&stroke));
}
