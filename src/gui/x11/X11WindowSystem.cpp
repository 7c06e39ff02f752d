/*
 * Holds the connection to the X server and answers what the windows ask of it: time, work area,
 * pointer, cursor and pixels. Connect makes the connection and puts it into the epoll set
 * `waiting`, which outlives it; when a connection has died, OnConnectionLost first clears what
 * belonged to it. Places of the mouse are kept in `pointer` and asked of the server only when they
 * aren't known. SetCursorPos and FollowPointer share `jumps` and `toldOffset`, so that a drag goes
 * on smoothly when the pointer is moved under it.
 */
#include "gui/x11/X11Windows.h"

#include <poll.h>
#include <sys/epoll.h>
#include <unistd.h>
#include <xcb/randr.h>

#include <algorithm>
#include <chrono>

std::unique_ptr<EkWindowSystem> CreateX11WindowSystem() { return std::make_unique<X11WindowSystem>(); }

X11WindowSystem::X11WindowSystem() : waiting(epoll_create1(EPOLL_CLOEXEC)) {}

X11WindowSystem::~X11WindowSystem() {
    cursors.reset();
    keyboard.reset();
    display.reset();
    close(waiting);
}

bool X11WindowSystem::Connect() {
    if (display && display->IsAlive()) return true;
    // Also runs before the first connection, when there is nothing to clear yet.
    OnConnectionLost();
    display = Display::Connect();
    if (!display) return false;
    cursors = std::make_unique<Cursors>(*display);
    epoll_event event{.events = EPOLLIN, .data = {}};
    // The descriptor that GetDescriptor gives out stays the same when the connection behind it is
    // replaced.
    epoll_ctl(waiting, EPOLL_CTL_ADD, xcb_get_file_descriptor(display->connection), &event);
    return true;
}

// The host lives on without our windows.
void X11WindowSystem::OnConnectionLost() {
    events.clear();
    jumps.clear();
    grabbing = nullptr;
    lastFocusRequest = 0; // the next connection counts its requests anew
    lastTime = XCB_CURRENT_TIME;
    for (X11Window* const window : windows) {
        // Ids mean nothing to another connection. With 0, calls such as SetCursor and ShowPixels
        // return before they touch the display.
        window->id = 0;
        // Otherwise SetCursor would take the old cursor for shown and send nothing for the new
        // window.
        window->cursor.reset();
        window->isWanted = false;
        window->lastResize = 0;
        window->pixels = PixelTransfer();
    }
    cursors.reset();
    drops.reset();
    keyboard.reset();
    display.reset(); // takes its descriptor out of `waiting`
    // Nor does anybody go on waiting for a dialog.
    for (const EkWindowPointer& window : HoldAll(EkWindows::Get().GetWindows()))
        if (window && window->IsWindowVisible()) window->Hide();
}

void X11WindowSystem::WaitForEvents(int milliseconds) {
    // An epoll descriptor is itself readable once something in its set is. Events that were
    // already read off the socket don't end the wait.
    pollfd descriptor{.fd = waiting, .events = POLLIN, .revents = 0};
    poll(&descriptor, 1, milliseconds);
}

void X11WindowSystem::Flush() {
    if (display) xcb_flush(display->connection);
}

int64_t X11WindowSystem::GetTime() {
    using namespace std::chrono;
    // A steady clock doesn't jump when the time of day is set; only differences between its values
    // mean anything.
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

// ---- The screen ----

EkRect X11WindowSystem::GetWorkArea(const EkPoint* at) {
    if (!display) return {0, 0, 1023, 767};
    xcb_connection_t* const connection = display->connection;
    const xcb_window_t root = display->screen->root;
    // The corners are inclusive, so a width of 1920 ends at 1919. This remains the answer when no
    // monitors are reported.
    EkRect best{0, 0, display->screen->width_in_pixels - 1, display->screen->height_in_pixels - 1};
    const XcbPointer<xcb_randr_get_monitors_reply_t> monitors(
        display->hasMonitors ? xcb_randr_get_monitors_reply(
                                   connection, xcb_randr_get_monitors(connection, root, true), nullptr)
                             : nullptr);
    int nearest = INT_MAX;
    if (monitors)
        for (auto monitor = xcb_randr_get_monitors_monitors_iterator(monitors.get()); monitor.rem;
             xcb_randr_monitor_info_next(&monitor)) {
            const xcb_randr_monitor_info_t& info = *monitor.data;
            const EkRect area = EkRect::FromSize(info.x, info.y, info.width, info.height);
            // How far the point lies outside, across plus down, and 0 inside: x = 2000 is 81 away
            // from a monitor that covers 0 to 1919. Without a point the primary monitor counts 0
            // and the others 1. On a tie the first one stays.
            const int distance = at ? std::max({area.x1 - at->x, at->x - area.x2, 0}) +
                                          std::max({area.y1 - at->y, at->y - area.y2, 0})
                                    : !info.primary;
            if (distance < nearest && !area.IsEmpty()) {
                nearest = distance;
                best = area;
            }
        }
    // What panels take, of the present desktop. It spans all monitors.
    const std::vector<uint32_t> desktop = display->GetNumbers(root, display->atoms.currentDesktop);
    const std::vector<uint32_t> areas = display->GetNumbers(root, display->atoms.workArea);
    // The list has four numbers for each desktop: those of desktop 1 are at 4 to 7, so it must
    // hold at least 8.
    const size_t first = desktop.empty() ? 0 : size_t(desktop[0]) * 4;
    if (areas.size() < first + 4) return best;
    // The work area covers the monitors together, so it is cut to the chosen one. If nothing is
    // left, the whole monitor is returned.
    const EkRect free = best.Intersection(EkRect::FromSize(int(areas[first]), int(areas[first + 1]),
                                                           int(areas[first + 2]), int(areas[first + 3])));
    return free.IsEmpty() ? best : free;
}

// ---- Pointer ----

const X11WindowSystem::Pointer& X11WindowSystem::GetPointer(const X11Window* window) {
    if (!display || (pointer.isKnown && (!window || window == pointer.window))) return pointer;
    xcb_connection_t* const connection = display->connection;
    // A window that isn't on the server is replaced by the root, and `inWindow` is then a place on
    // the screen.
    const xcb_window_t asked = window && window->id ? window->id : display->screen->root;
    const XcbPointer<xcb_query_pointer_reply_t> reply(
        xcb_query_pointer_reply(connection, xcb_query_pointer(connection, asked), nullptr));
    // When the server gives no answer, the last known place stays.
    if (reply)
        pointer = {true,
                   {reply->root_x, reply->root_y},
                   GetModifiers(reply->mask),
                   window,
                   {reply->win_x, reply->win_y}};
    return pointer;
}

EkPoint X11WindowSystem::GetCursorPos() { return GetPointer(nullptr).onScreen; }
EkPoint X11WindowSystem::GetCursorPosInWindow(SystemWindow& window) {
    return GetPointer(&static_cast<X11Window&>(window)).inWindow;
}
uint8_t X11WindowSystem::GetModifierKeys() { return GetPointer(nullptr).modifiers; }

void X11WindowSystem::SetCursorPos(SystemWindow& moved, EkPoint point) {
    const X11Window& window = static_cast<X11Window&>(moved);
    if (!window.id) return;
    // Must come first, since GetPointer may renew `pointer`, which is then moved by the same way:
    // from 40 to 100 in the window is 60 on the screen too.
    const EkPoint way = point - GetPointer(&window).inWindow;
    const auto cookie =
        xcb_warp_pointer(display->connection, 0, window.id, 0, 0, 0, 0, int16_t(point.x), int16_t(point.y));
    pointer.onScreen += way;
    pointer.inWindow = point;
    // Events still under way report places from before the jump; the offset moves them along with
    // it.
    toldOffset += way;
    jumps.push_back({cookie.sequence, pointer.onScreen});
}

// Returns what is told for a place that the server reports.
EkPoint X11WindowSystem::FollowPointer(EkPoint onScreen, uint16_t buttons, uint32_t sequence) {
    // An event numbered like the request or later knows of the jump. The signed difference holds
    // when the counter wraps.
    for (; !jumps.empty() && int32_t(sequence - jumps.front().request) >= 0; jumps.pop_front()) {
        // Takes the jump back out, but keeps what the mouse moved meanwhile. Say it jumps from 540
        // to 600, offset 60. A late event at 545 is told as 605. The first one after the jump, at
        // 603, lowers the offset by 600 - 545 = 55 to 5 and is told as 608: 3 further, as the
        // mouse went.
        toldOffset -= jumps.front().target - lastPlace;
        lastPlace = jumps.front().target;
    }
    // With no button held there is no drag to keep smooth, and the server's place is told as it
    // is.
    if (!buttons) {
        toldOffset = {};
        jumps.clear();
    }
    lastPlace = onScreen;
    return onScreen + toldOffset;
}

void X11WindowSystem::SetCursor(SystemWindow& shown, EkStdCursor index, const EkCursor* custom) {
    X11Window& window = static_cast<X11Window&>(shown);
    // Asked at every move of the mouse.
    const std::pair wanted(index, custom);
    // A custom cursor is compared by its address, not by its picture.
    if (!window.id || window.cursor == wanted) return;
    window.cursor = wanted;
    const xcb_cursor_t picture = custom ? cursors->Make(*custom) : 0;
    // Make can return 0; the standard cursor is shown then.
    const xcb_cursor_t cursor = picture ? picture : cursors->Get(index);
    xcb_change_window_attributes(display->connection, window.id, XCB_CW_CURSOR, &cursor);
    if (picture) xcb_free_cursor(display->connection, picture); // the window goes on showing it
}

// ---- Pixels ----

bool X11WindowSystem::CanShowPixels(SystemWindow& shown, bool wait) {
    X11Window& window = static_cast<X11Window&>(shown);
    if (!window.id) return false;
    // The news that the pixels were taken may be waiting unread, so look before paying for a round
    // trip.
    if (window.pixels.IsBusy()) ReadEvents();
    if (window.pixels.IsBusy() && wait) {
        // The server does one thing after the other: with this answer it has also read the pixels.
        XcbPointer<xcb_get_input_focus_reply_t>(xcb_get_input_focus_reply(
            display->connection, xcb_get_input_focus(display->connection), nullptr));
        // What the server sent before its answer has arrived by now, but still has to be handled
        // to change IsBusy.
        ReadEvents();
    }
    return !window.pixels.IsBusy();
}

void X11WindowSystem::ShowPixels(SystemWindow& shown, const DirtyRegion& region) {
    X11Window& window = static_cast<X11Window&>(shown);
    if (window.id) window.pixels.Show(*display, window.id, window.bitmap, region);
}
