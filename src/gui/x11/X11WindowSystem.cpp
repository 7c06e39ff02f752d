#include "gui/x11/X11WindowSystem.h"

#include "gui/EkWindows.h"
#include "gui/x11/PixelTransfer.h"
#include "gui/x11/X11Clipboard.h"

#include <poll.h>
#include <sys/epoll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <deque>

namespace {

class X11WindowSystem;

struct X11Window final : SystemWindow {
    X11Window(EkControl& control, X11WindowSystem& system) : SystemWindow(control), system(system) {}
    ~X11Window() override;

    X11WindowSystem& system;
    xcb_window_t id = 0;   // 0: not on the screen
    bool isWanted = false; // shown, but the host's window has not reached the server yet
    PixelTransfer pixels;
};

X11Window& Cast(SystemWindow& window) { return static_cast<X11Window&>(window); }

class X11WindowSystem final : public EkWindowSystem {
  public:
    X11WindowSystem();
    ~X11WindowSystem() override;

    bool Connect() override;
    void ProcessEvents() override;
    void WaitForEvents(int milliseconds) override;
    void Wake() override;
    int GetDescriptor() override { return waiting; }
    void Flush() override;
    int64_t GetTime() override;

    EkRect GetWorkArea(const EkPoint* at) override;
    std::unique_ptr<SystemWindow> CreateSystemWindow(EkControl& control) override;
    void SetWindowText(SystemWindow&, const EkString&) override {}
    void SetWindowRect(SystemWindow& window, const EkRect& rect) override;
    void SetWindowRegion(SystemWindow&, const std::vector<EkRect>&) override {}
    void ShowWindow(SystemWindow& window) override;
    void HideWindow(SystemWindow& window) override;
    void Minimize(SystemWindow&) override {}
    bool RestoreMinimized(SystemWindow&) override { return false; }
    void ActivateWindow(SystemWindow& window) override;
    bool CanShowPixels(SystemWindow& window, bool wait) override;
    void ShowPixels(SystemWindow& window, const DirtyRegion& region) override;
    void SetCursor(SystemWindow&, EkStdCursor, const EkCursor*) override {}
    EkPoint GetCursorPos() override;
    EkPoint GetCursorPosInWindow(SystemWindow& window) override;
    void SetCursorPos(SystemWindow& window, EkPoint point) override;
    uint8_t GetModifierKeys() override;
    std::unique_ptr<SystemClipboard> OpenClipboard() override { return X11Clipboard::Connect(); }

    void Forget(X11Window& window);

  private:
    void ReadEvents();
    void Handle(const xcb_generic_event_t& event);
    X11Window* Find(xcb_window_t id);
    bool CreateWindow(X11Window& window);

    std::unique_ptr<Display> display;
    std::vector<X11Window*> windows;
    std::deque<XcbPointer<xcb_generic_event_t>> events;
    int waiting = -1; // an epoll descriptor over the connection and the wake-up
    int wakeUp = -1;
};

uint8_t GetModifiers(uint16_t state) {
    using Event = EkSystemEvent;
    return uint8_t((state & XCB_BUTTON_MASK_1 ? Event::LeftButton : 0) |
                   (state & XCB_BUTTON_MASK_2 ? Event::MiddleButton : 0) |
                   (state & XCB_BUTTON_MASK_3 ? Event::RightButton : 0) |
                   (state & XCB_MOD_MASK_CONTROL ? Event::Ctrl : 0) |
                   (state & XCB_MOD_MASK_1 ? Event::Alt : 0) |
                   (state & XCB_MOD_MASK_SHIFT ? Event::Shift : 0));
}

X11Window::~X11Window() { system.Forget(*this); }

X11WindowSystem::X11WindowSystem()
    : waiting(epoll_create1(EPOLL_CLOEXEC)), wakeUp(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {
    epoll_event event{.events = EPOLLIN, .data = {}};
    epoll_ctl(waiting, EPOLL_CTL_ADD, wakeUp, &event);
}

X11WindowSystem::~X11WindowSystem() {
    display.reset();
    close(wakeUp);
    close(waiting);
}

bool X11WindowSystem::Connect() {
    if (display && display->IsAlive()) return true;
    display = Display::Connect();
    if (!display) return false;
    epoll_event event{.events = EPOLLIN, .data = {}};
    epoll_ctl(waiting, EPOLL_CTL_ADD, xcb_get_file_descriptor(display->connection), &event);
    return true;
}

void X11WindowSystem::Wake() { eventfd_write(wakeUp, 1); }

void X11WindowSystem::WaitForEvents(int milliseconds) {
    pollfd descriptor{.fd = waiting, .events = POLLIN, .revents = 0};
    poll(&descriptor, 1, milliseconds);
}

void X11WindowSystem::Flush() {
    if (display) xcb_flush(display->connection);
}

int64_t X11WindowSystem::GetTime() {
    using namespace std::chrono;
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

EkRect X11WindowSystem::GetWorkArea(const EkPoint*) {
    return {0, 0, display->screen->width_in_pixels - 1, display->screen->height_in_pixels - 1};
}

// ---- Windows ----

std::unique_ptr<SystemWindow> X11WindowSystem::CreateSystemWindow(EkControl& control) {
    auto window = std::make_unique<X11Window>(control, *this);
    windows.push_back(window.get());
    return window;
}

void X11WindowSystem::Forget(X11Window& window) {
    HideWindow(window);
    std::erase(windows, &window);
}

X11Window* X11WindowSystem::Find(xcb_window_t id) {
    const auto found =
        std::find_if(windows.begin(), windows.end(), [&](const X11Window* w) { return w->id == id; });
    return found == windows.end() ? nullptr : *found;
}

bool X11WindowSystem::CreateWindow(X11Window& window) {
    xcb_connection_t* const connection = display->connection;
    const xcb_window_t id = xcb_generate_id(connection);
    const xcb_window_t parent = window.host ? xcb_window_t(window.host) : display->screen->root;
    const EkPoint at = window.host ? EkPoint() : window.rect.GetPosition();
    const uint32_t mask = XCB_EVENT_MASK_EXPOSURE | XCB_EVENT_MASK_STRUCTURE_NOTIFY |
                          XCB_EVENT_MASK_BUTTON_PRESS | XCB_EVENT_MASK_BUTTON_RELEASE |
                          XCB_EVENT_MASK_POINTER_MOTION | XCB_EVENT_MASK_ENTER_WINDOW |
                          XCB_EVENT_MASK_LEAVE_WINDOW | XCB_EVENT_MASK_KEY_PRESS |
                          XCB_EVENT_MASK_KEY_RELEASE | XCB_EVENT_MASK_FOCUS_CHANGE;
    // Visual, border and colormap are all named, or a host's window of another depth refuses ours.
    const uint32_t values[] = {0, XCB_GRAVITY_NORTH_WEST, mask, display->colormap};
    const auto cookie = xcb_create_window_checked(
        connection, Display::depth, id, parent, int16_t(at.x), int16_t(at.y),
        uint16_t(window.rect.GetWidth()), uint16_t(window.rect.GetHeight()), 0, XCB_WINDOW_CLASS_INPUT_OUTPUT,
        display->visual, XCB_CW_BORDER_PIXEL | XCB_CW_BIT_GRAVITY | XCB_CW_EVENT_MASK | XCB_CW_COLORMAP,
        values);
    if (XcbPointer<xcb_generic_error_t>(xcb_request_check(connection, cookie))) return false;
    window.id = id;
    xcb_map_window(connection, id);
    return true;
}

void X11WindowSystem::ShowWindow(SystemWindow& shown) {
    X11Window& window = Cast(shown);
    if (window.id) return;
    window.isWanted = !CreateWindow(window);
}

void X11WindowSystem::HideWindow(SystemWindow& hidden) {
    X11Window& window = Cast(hidden);
    window.isWanted = false;
    if (!window.id || !display) return;
    window.pixels.Release(*display);
    xcb_destroy_window(display->connection, std::exchange(window.id, 0));
    xcb_flush(display->connection);
}

void X11WindowSystem::SetWindowRect(SystemWindow& changed, const EkRect& rect) {
    X11Window& window = Cast(changed);
    window.rect = rect;
    if (!window.id) return;
    const uint32_t values[] = {uint32_t(rect.x1), uint32_t(rect.y1), uint32_t(rect.GetWidth()),
                               uint32_t(rect.GetHeight())};
    constexpr int place = XCB_CONFIG_WINDOW_X | XCB_CONFIG_WINDOW_Y;
    constexpr int size = XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT;
    xcb_configure_window(display->connection, window.id, uint16_t(window.host ? size : size | place),
                         window.host ? values + 2 : values);
}

void X11WindowSystem::ActivateWindow(SystemWindow& window) {
    if (!Cast(window).id) return;
    xcb_set_input_focus(display->connection, XCB_INPUT_FOCUS_PARENT, Cast(window).id, XCB_CURRENT_TIME);
    EkWindows::Get().GetInput().SetFocusedWindow(&window.control);
}

// ---- Pixels ----

bool X11WindowSystem::CanShowPixels(SystemWindow& shown, bool wait) {
    X11Window& window = Cast(shown);
    if (!window.id) return false;
    if (window.pixels.IsBusy()) ReadEvents();
    if (window.pixels.IsBusy() && wait) {
        // The server answers in order.
        XcbPointer<xcb_get_input_focus_reply_t>(xcb_get_input_focus_reply(
            display->connection, xcb_get_input_focus(display->connection), nullptr));
        ReadEvents();
    }
    return !window.pixels.IsBusy();
}

void X11WindowSystem::ShowPixels(SystemWindow& window, const DirtyRegion& region) {
    Cast(window).pixels.Show(*display, Cast(window).id, window.bitmap, region);
}

// ---- Pointer ----

EkPoint X11WindowSystem::GetCursorPos() {
    xcb_connection_t* const connection = display->connection;
    const XcbPointer<xcb_query_pointer_reply_t> reply(
        xcb_query_pointer_reply(connection, xcb_query_pointer(connection, display->screen->root), nullptr));
    return reply ? EkPoint{reply->root_x, reply->root_y} : EkPoint();
}

EkPoint X11WindowSystem::GetCursorPosInWindow(SystemWindow& window) {
    xcb_connection_t* const connection = display->connection;
    if (!Cast(window).id) return {};
    const XcbPointer<xcb_query_pointer_reply_t> reply(
        xcb_query_pointer_reply(connection, xcb_query_pointer(connection, Cast(window).id), nullptr));
    return reply ? EkPoint{reply->win_x, reply->win_y} : EkPoint();
}

void X11WindowSystem::SetCursorPos(SystemWindow& window, EkPoint point) {
    xcb_warp_pointer(display->connection, 0, Cast(window).id, 0, 0, 0, 0, int16_t(point.x), int16_t(point.y));
}

uint8_t X11WindowSystem::GetModifierKeys() {
    xcb_connection_t* const connection = display->connection;
    const XcbPointer<xcb_query_pointer_reply_t> reply(
        xcb_query_pointer_reply(connection, xcb_query_pointer(connection, display->screen->root), nullptr));
    return reply ? GetModifiers(reply->mask) : 0;
}

// ---- Events ----

// Into the own queue; what says that pixels have been read counts at once.
void X11WindowSystem::ReadEvents() {
    while (XcbPointer<xcb_generic_event_t> event{xcb_poll_for_event(display->connection)}) {
        const uint8_t type = event->response_type & 0x7F;
        if (type == 0 || (display->hasSharedMemory && type == display->sharedMemoryEvent))
            for (X11Window* const window : windows) window->pixels.OnFinished(event->full_sequence);
        else
            events.push_back(std::move(event));
    }
}

void X11WindowSystem::ProcessEvents() {
    eventfd_t count;
    eventfd_read(wakeUp, &count);
    if (!display) return;
    ReadEvents();
    for (size_t i = events.size(); i > 0 && !events.empty(); --i) {
        const XcbPointer<xcb_generic_event_t> event = std::move(events.front());
        events.pop_front();
        Handle(*event);
    }
    for (X11Window* const window : windows)
        if (window->isWanted) window->isWanted = !CreateWindow(*window);
}

void X11WindowSystem::Handle(const xcb_generic_event_t& event) {
    WindowInput& input = EkWindows::Get().GetInput();
    const auto mouse = [&](const auto& e) {
        return WindowInput::Mouse{{e.event_x, e.event_y}, GetModifiers(e.state), int64_t(e.time)};
    };
    switch (event.response_type & 0x7F) {
    case XCB_EXPOSE: {
        const auto& e = reinterpret_cast<const xcb_expose_event_t&>(event);
        if (X11Window* const window = Find(e.window))
            window->invalid.Add(EkRect::FromSize(e.x, e.y, e.width, e.height));
        break;
    }
    case XCB_CONFIGURE_NOTIFY: {
        const auto& e = reinterpret_cast<const xcb_configure_notify_event_t&>(event);
        if (X11Window* const window = Find(e.window)) input.Resize(window->control, {e.width, e.height});
        break;
    }
    case XCB_DESTROY_NOTIFY: {
        const auto& e = reinterpret_cast<const xcb_destroy_notify_event_t&>(event);
        if (X11Window* const window = Find(e.window)) {
            window->id = 0;
            window->pixels.Release(*display);
        }
        break;
    }
    case XCB_MOTION_NOTIFY: {
        const auto& e = reinterpret_cast<const xcb_motion_notify_event_t&>(event);
        if (X11Window* const window = Find(e.event)) input.Move(window->control, mouse(e));
        break;
    }
    case XCB_BUTTON_PRESS:
    case XCB_BUTTON_RELEASE: {
        const auto& e = reinterpret_cast<const xcb_button_press_event_t&>(event);
        X11Window* const window = Find(e.event);
        if (!window || e.detail < 1 || e.detail > 3) break;
        constexpr WindowInput::Button buttons[] = {WindowInput::Left, WindowInput::Middle,
                                                   WindowInput::Right};
        const WindowInput::Button button = buttons[e.detail - 1];
        if ((event.response_type & 0x7F) == XCB_BUTTON_PRESS)
            input.Press(window->control, button, mouse(e));
        else
            input.Release(window->control, button, mouse(e));
        break;
    }
    }
}

} // namespace

std::unique_ptr<EkWindowSystem> CreateX11WindowSystem() { return std::make_unique<X11WindowSystem>(); }
