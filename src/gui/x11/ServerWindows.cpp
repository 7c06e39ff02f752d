/*
 * Makes, destroys, places, shapes and focuses the server's windows behind the controls. A window
 * lies inside a host's window or directly on the root, and moves, hints and focus requests differ
 * accordingly. While its id is zero it doesn't exist on the server, but its rect and region are
 * kept for CreateWindow to use. If creation fails, isWanted stays set and ProcessEvents tries
 * again. The numbers in lastResize and lastFocusRequest let the event handlers drop reports that
 * are older than our own requests.
 */
#include "gui/x11/X11Windows.h"

#include <xcb/shape.h>

#include <algorithm>
#include <chrono>
#include <thread>

// Windows on the server: making them in the form that their place asks for, and what can be done to them.

namespace {

X11Window& Cast(SystemWindow& window) { return static_cast<X11Window&>(window); }

// Coordinates in the X protocol are signed 16-bit numbers.
constexpr int largestSide = 32767;

// The server refuses windows with a side of zero, so 0 becomes 1; 40000 becomes 32767.
uint32_t LimitSide(int side) { return uint32_t(std::clamp(side, 1, largestSide)); }

} // namespace

// The system keeps a plain pointer to each window, which has to go before the memory does.
X11Window::~X11Window() { system.Forget(*this); }

std::unique_ptr<SystemWindow> X11WindowSystem::CreateSystemWindow(EkWindow& control) {
    // The caller owns the window; the list only refers to it until Forget. Nothing exists on the
    // server before ShowWindow.
    auto window = std::make_unique<X11Window>(control, *this);
    windows.push_back(window.get());
    return window;
}

void X11WindowSystem::Forget(X11Window& window) {
    HideWindow(window);
    std::erase(windows, &window);
    // GetMouse noted the window of the last mouse event here, and it is about to be destroyed.
    if (pointer.window == &window) pointer = {};
}

X11Window* X11WindowSystem::Find(xcb_window_t id) {
    const auto found =
        std::find_if(windows.begin(), windows.end(), [&](const X11Window* w) { return w->id == id; });
    // Windows that aren't on the server all have id 0, so a search for 0 would find one of them.
    return found == windows.end() || !id ? nullptr : *found;
}

void X11WindowSystem::ShowWindow(SystemWindow& shown) {
    X11Window& window = Cast(shown);
    if (!display || window.id) return;
    window.isWanted = !CreateWindow(window);
    // The host's own window may still be on its way to the server, and some hosts look for ours at once.
    for (int attempts = 0; attempts < 10 && window.host && window.isWanted; ++attempts) {
        // Blocks the caller for ten pauses at most, about 20 ms besides the requests. After that
        // ProcessEvents goes on trying.
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
        window.isWanted = !CreateWindow(window);
    }
    if (!window.IsMenu()) return;
    // Only menus take the keyboard by being shown. If creation failed, the id is still 0 and
    // TakeFocus does nothing.
    TakeFocus(window);
    GrabForMenu();
}

void X11WindowSystem::HideWindow(SystemWindow& hidden) {
    X11Window& window = Cast(hidden);
    // Before the check of the id, or a window that still waits for its host would appear at the
    // next ProcessEvents.
    window.isWanted = false;
    if (!window.id) return;
    window.pixels.Release(*display);
    // The id is zero from here on, so GrabForMenu below passes over this window.
    xcb_destroy_window(display->connection, std::exchange(window.id, 0));
    window.cursor.reset();
    // The server ends a grab when its window disappears; another open menu can take over.
    if (grabbing == &window) {
        grabbing = nullptr;
        GrabForMenu();
    }
    xcb_flush(display->connection);
}

// False when the host's window doesn't exist, or not yet.
bool X11WindowSystem::CreateWindow(X11Window& window) {
    xcb_connection_t* const connection = display->connection;
    const xcb_window_t id = xcb_generate_id(connection);
    // Inside a host the window starts at the host's corner; elsewhere rect holds its place on the
    // screen.
    const xcb_window_t parent = window.host ? xcb_window_t(window.host) : display->screen->root;
    const EkPoint at = window.host ? EkPoint() : window.rect.GetPosition();
    const uint32_t events = XCB_EVENT_MASK_EXPOSURE | XCB_EVENT_MASK_STRUCTURE_NOTIFY |
                            XCB_EVENT_MASK_BUTTON_PRESS | XCB_EVENT_MASK_BUTTON_RELEASE |
                            XCB_EVENT_MASK_POINTER_MOTION | XCB_EVENT_MASK_ENTER_WINDOW |
                            XCB_EVENT_MASK_LEAVE_WINDOW | XCB_EVENT_MASK_KEY_PRESS |
                            XCB_EVENT_MASK_KEY_RELEASE | XCB_EVENT_MASK_FOCUS_CHANGE;
    // Visual, border and colormap are all named, or a host's window of another depth refuses ours.
    const uint32_t values[] = {0, XCB_GRAVITY_NORTH_WEST, window.IsMenu(), events, display->colormap};
    // The values stand in the order of their mask bits. Override-redirect, set for menus, keeps
    // the window manager away from them; the gravity keeps the old pixels at the top left when the
    // size changes.
    const auto cookie = xcb_create_window_checked(
        connection, Display::depth, id, parent, int16_t(at.x), int16_t(at.y),
        uint16_t(LimitSide(window.rect.GetWidth())), uint16_t(LimitSide(window.rect.GetHeight())), 0,
        XCB_WINDOW_CLASS_INPUT_OUTPUT, display->visual,
        XCB_CW_BORDER_PIXEL | XCB_CW_BIT_GRAVITY | XCB_CW_OVERRIDE_REDIRECT | XCB_CW_EVENT_MASK |
            XCB_CW_COLORMAP,
        values);
    // Some hosts look for it as soon as there is a window. Version and flags; it maps itself.
    if (window.host) display->SetNumbers(id, display->atoms.embedInfo, display->atoms.embedInfo, {0, 0});
    // Waits for the server's verdict, so that a refusal is seen here and not among the events. The
    // id is stored only on success; a later attempt takes a new one.
    if (XcbPointer<xcb_generic_error_t>(xcb_request_check(connection, cookie))) return false;
    window.id = id;
    if (window.host) {
        // Otherwise FollowHostWindow could find the top level unchanged and return before it asks
        // for events.
        window.hostTopLevel = 0;
        FollowHostWindow(window);
    }
    // Before mapping, since the window manager reads these properties when the window is mapped.
    if (window.IsManaged()) DescribeToManager(window);
    // The region is compared with itself here and so counts as unchanged: an empty one sends
    // nothing, as a new window has no shape, and any other is sent.
    SetWindowRegion(window, std::vector(window.region));
    xcb_map_window(connection, id);
    return true;
}

void X11WindowSystem::FollowHostWindow(X11Window& window) {
    const xcb_window_t topLevel = GetTopLevel(xcb_window_t(window.host));
    if (topLevel == window.hostTopLevel) return; // a window manager frames it, or lets it go
    window.hostTopLevel = topLevel;
    // Taken as mapped until an event or IsHostShown finds otherwise.
    window.isHostUnmapped = false;
    const uint32_t events = XCB_EVENT_MASK_STRUCTURE_NOTIFY;
    // Brings the map, unmap and reparent events that Handle compares with hostTopLevel. Each
    // client has its own event mask, so the host's stays as it is.
    xcb_change_window_attributes(display->connection, window.hostTopLevel, XCB_CW_EVENT_MASK, &events);
}

// Minimised windows, and those of another desktop, are unmapped like closed ones, but keep their state.
bool X11WindowSystem::IsHostShown(SystemWindow& embedded) {
    X11Window& window = Cast(embedded);
    if (!display) return true;
    constexpr int64_t patience = 400; // ms; then nobody reads the events that would tell
    // ProcessEvents sets lastTurn. If it last ran at 1000 and it is now 1500, the unmap event may
    // lie unread, so the server is asked directly; at 1400 the stored flag still counts.
    if (GetTime() - lastTurn > patience && window.hostTopLevel) {
        xcb_connection_t* const connection = display->connection;
        const XcbPointer<xcb_get_window_attributes_reply_t> present(xcb_get_window_attributes_reply(
            connection, xcb_get_window_attributes(connection, window.hostTopLevel), nullptr));
        // No reply, as for a window that is gone, counts as unmapped.
        window.isHostUnmapped = !present || present->map_state == XCB_MAP_STATE_UNMAPPED;
    }
    if (!window.isHostUnmapped) return true;
    constexpr uint32_t iconic = 3;
    // An unmapped host still counts as shown if its state says minimised; with no state or another
    // one it counts as closed.
    const std::vector<uint32_t> state = display->GetNumbers(window.hostTopLevel, display->atoms.managedState);
    return !state.empty() && state[0] == iconic;
}

void X11WindowSystem::DescribeToManager(X11Window& window) {
    const Atoms& atoms = display->atoms;
    // The 2 says that only the third number, the decorations, is valid, and its 0 asks for none.
    display->SetNumbers(window.id, atoms.motifHints, atoms.motifHints, {2, 0, 0, 0, 0}); // no frame
    display->SetNumbers(window.id, atoms.windowType, XCB_ATOM_ATOM,
                        {window.application ? atoms.normalType : atoms.dialogType});
    if (!window.application)
        display->SetNumbers(window.id, atoms.windowState, XCB_ATOM_ATOM,
                            {atoms.skipTaskbar, atoms.skipPager});
    // With this the manager asks by a message, which OnClientMessage turns into a close request,
    // instead of cutting the connection.
    display->SetNumbers(window.id, atoms.protocols, XCB_ATOM_ATOM, {atoms.deleteWindow});
    // The first 1 marks the second number as valid, and that one says that the window wants
    // keyboard input.
    display->SetNumbers(window.id, XCB_ATOM_WM_HINTS, XCB_ATOM_WM_HINTS,
                        {1, 1, 0, 0, 0, 0, 0, 0, 0}); // takes keys
    if (const xcb_window_t below = GetTransientFor(window))
        display->SetNumbers(window.id, XCB_ATOM_WM_TRANSIENT_FOR, XCB_ATOM_WINDOW, {below});
    if (window.control.acceptsDroppedFiles) {
        // Made with the first window that accepts files; until then OnDrop has nothing to ask.
        if (!drops) drops = std::make_unique<FileDrops>(display->connection);
        drops->Announce(window.id);
    }
    SetSizeHints(window);
    SetWindowText(window, window.control.GetCaption());
}

void X11WindowSystem::SetSizeHints(X11Window& window) {
    constexpr uint32_t userPosition = 1, position = 4, size = 8, least = 16, most = 32, gravity = 512;
    // The place is that of the window itself, not of a frame that the manager may put around it.
    constexpr uint32_t staticGravity = 10;
    const EkPoint smallest = window.control.minimalSize, largest = window.control.GetMaximalSize();
    // After the flags come place, size, smallest and largest size. The eight zeros are fields
    // whose flags aren't set, so they don't count. The largest size is never below the present
    // one: with a maximum of 600 and a width of 800, 800 is sent, or the limits would contradict
    // the window.
    display->SetNumbers(
        window.id, XCB_ATOM_WM_NORMAL_HINTS, XCB_ATOM_WM_SIZE_HINTS,
        {userPosition | position | size | least | most | gravity, uint32_t(window.rect.x1),
         uint32_t(window.rect.y1), LimitSide(window.rect.GetWidth()), LimitSide(window.rect.GetHeight()),
         LimitSide(smallest.x), LimitSide(smallest.y), LimitSide(std::max(largest.x, window.rect.GetWidth())),
         LimitSide(std::max(largest.y, window.rect.GetHeight())), 0, 0, 0, 0, 0, 0, 0, 0, staticGravity});
}

xcb_window_t X11WindowSystem::GetTransientFor(const X11Window& window) {
    // Goes up the owners and passes over menus and windows that aren't on the server. An owner
    // inside a host stands for the host's top level, because the manager doesn't know the embedded
    // window itself. With none found, the result is 0 and no property is set.
    for (EkControl* owner = window.control.GetWindow().owner; owner; owner = owner->GetWindow().owner) {
        const X11Window& above = static_cast<X11Window&>(*owner->GetWindow().system);
        if (above.host) return GetTopLevel(xcb_window_t(above.host));
        if (above.id && above.IsManaged()) return above.id;
    }
    return 0;
}

// The window around this one that the window manager knows, or the outermost one.
xcb_window_t X11WindowSystem::GetTopLevel(xcb_window_t window) {
    for (;;) {
        // Managers put this state on the windows they manage, not on their frames. For a window in
        // A, in a frame F on the root, the result is A if A has the state, and F if none has it.
        if (!display->GetNumbers(window, display->atoms.managedState).empty()) return window;
        const XcbPointer<xcb_query_tree_reply_t> tree(
            xcb_query_tree_reply(display->connection, xcb_query_tree(display->connection, window), nullptr));
        // If the window vanishes meanwhile, the last one reached has to do.
        if (!tree || tree->parent == display->screen->root || !tree->parent) return window;
        window = tree->parent;
    }
}

void X11WindowSystem::SetWindowText(SystemWindow& named, const EkString& text) {
    // Nothing is lost without a window: DescribeToManager takes the caption from the control when
    // there is one.
    if (!Cast(named).id) return;
    const std::string name = text.ToUTF8();
    for (const auto& [property, type] :
         {std::pair{display->atoms.windowName, display->atoms.utf8},
          std::pair<xcb_atom_t, xcb_atom_t>{XCB_ATOM_WM_NAME, display->atoms.utf8}})
        xcb_change_property(display->connection, XCB_PROP_MODE_REPLACE, Cast(named).id, property, type, 8,
                            uint32_t(name.size()), name.data());
}

void X11WindowSystem::SetWindowRect(SystemWindow& changed, const EkRect& rect) {
    X11Window& window = Cast(changed);
    // Stored even without a window, since CreateWindow takes place and size from here.
    const EkRect old = std::exchange(window.rect, rect);
    if (!window.id || old == rect) return;
    // The hints carry place, size and limits, so they go out before the request that they must
    // agree with.
    if (window.IsManaged()) SetSizeHints(window);
    const uint32_t values[] = {uint32_t(rect.x1), uint32_t(rect.y1), LimitSide(rect.GetWidth()),
                               LimitSide(rect.GetHeight())};
    constexpr uint16_t place = XCB_CONFIG_WINDOW_X | XCB_CONFIG_WINDOW_Y;
    constexpr uint16_t size = XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT;
    // A window in a host stays at the host's corner; values + 2 skips x and y, so that only width
    // and height are sent.
    const auto cookie = window.host
                            ? xcb_configure_window(display->connection, window.id, size, values + 2)
                            : xcb_configure_window(display->connection, window.id, place | size, values);
    // OnConfigure ignores sizes reported before this request: if it is number 120, an event with
    // 118 is out of date. A mere move must not make a pending size report look old.
    if (old.GetSize() != rect.GetSize()) window.lastResize = cookie.sequence;
}

EkRect X11WindowSystem::GetWindowRect(SystemWindow& asked) {
    X11Window& window = Cast(asked);
    if (!window.id) return window.rect;
    // Translates the window's corner to the root, because a host can move without our window
    // moving inside it. Only the place is renewed; without a reply the last known one stays.
    const XcbPointer<xcb_translate_coordinates_reply_t> reply(xcb_translate_coordinates_reply(
        display->connection,
        xcb_translate_coordinates(display->connection, window.id, display->screen->root, 0, 0), nullptr));
    if (reply)
        window.rect =
            EkRect::FromSize(reply->dst_x, reply->dst_y, window.rect.GetWidth(), window.rect.GetHeight());
    return window.rect;
}

void X11WindowSystem::SetWindowRegion(SystemWindow& shaped, const std::vector<EkRect>& region) {
    X11Window& window = Cast(shaped);
    const bool isChanged = window.region != region;
    window.region = region;
    // A region that isn't empty is sent even when unchanged, which CreateWindow relies on.
    if (!window.id || (region.empty() && !isChanged)) return;
    std::vector<xcb_rectangle_t> rectangles;
    for (const EkRect& part : region)
        rectangles.push_back(
            {int16_t(part.x1), int16_t(part.y1), uint16_t(part.GetWidth()), uint16_t(part.GetHeight())});
    // No mask gives the window back its full rectangle, whereas a shape of no rectangles would
    // leave nothing visible.
    if (region.empty())
        xcb_shape_mask(display->connection, XCB_SHAPE_SO_SET, XCB_SHAPE_SK_BOUNDING, window.id, 0, 0,
                       XCB_NONE);
    else
        xcb_shape_rectangles(display->connection, XCB_SHAPE_SO_SET, XCB_SHAPE_SK_BOUNDING,
                             XCB_CLIP_ORDERING_UNSORTED, window.id, 0, 0, uint32_t(rectangles.size()),
                             rectangles.data());
}

void X11WindowSystem::Minimize(SystemWindow& window) {
    constexpr uint32_t iconic = 3;
    // Minimising is the window manager's work, so it gets a message by way of the root.
    if (Cast(window).id) display->SendToRoot(Cast(window).id, display->atoms.changeState, {iconic});
}

bool X11WindowSystem::RestoreMinimized(SystemWindow& window) {
    constexpr uint32_t iconic = 3;
    const xcb_window_t id = Cast(window).id;
    if (!id) return false;
    const std::vector<uint32_t> state = display->GetNumbers(id, display->atoms.managedState);
    // Without a state, or with one other than minimised, nothing is mapped and the caller learns
    // that nothing was restored.
    if (state.empty() || state[0] != iconic) return false;
    xcb_map_window(display->connection, id);
    return true;
}

// ---- Keyboard and mouse for a window ----

void X11WindowSystem::ActivateWindow(SystemWindow& front) {
    X11Window& window = Cast(front);
    if (!window.id || EkWindows::Get().GetInput().GetFocusedWindow() == &window.control) return;
    // A manager decides about focus itself, so it is only asked, with the time of the last input;
    // OnFocus hears of the outcome. Without one, a managed window goes on to be raised and focused
    // here.
    if (window.IsManaged() && display->HasWindowManager()) {
        constexpr uint32_t fromProgram = 1;
        display->SendToRoot(window.id, display->atoms.activeWindow, {fromProgram, lastTime, 0});
        return;
    }
    // The last menu that was shown lies on top; its parent must not cover it.
    if (!window.host && !window.IsMenu()) {
        const uint32_t above = XCB_STACK_MODE_ABOVE;
        xcb_configure_window(display->connection, window.id, XCB_CONFIG_WINDOW_STACK_MODE, &above);
    }
    TakeFocus(window);
}

// The server will say so too, but the press that asked for it is handled before that.
void X11WindowSystem::TakeFocus(X11Window& window) {
    if (!window.id) return;
    // OnFocus skips reports older than this number, and ReadEvents clears the focus if the server
    // answers it with an error.
    lastFocusRequest =
        xcb_set_input_focus(display->connection, XCB_INPUT_FOCUS_PARENT, window.id, XCB_CURRENT_TIME)
            .sequence;
    EkWindows::Get().GetInput().SetFocusedWindow(&window.control);
}

// Without a window manager no focus moves when the user goes elsewhere, so the first menu hears of every
// press. Other windows of ours still get theirs.
void X11WindowSystem::GrabForMenu() {
    if (grabbing) return;
    // The earliest created menu that is on the server. A submenu opened later doesn't take the
    // grab from it.
    const auto menu =
        std::find_if(windows.begin(), windows.end(), [](const X11Window* w) { return w->id && w->IsMenu(); });
    if (menu == windows.end()) return;
    xcb_connection_t* const connection = display->connection;
    constexpr uint16_t events = XCB_EVENT_MASK_BUTTON_PRESS | XCB_EVENT_MASK_BUTTON_RELEASE |
                                XCB_EVENT_MASK_POINTER_MOTION | XCB_EVENT_MASK_ENTER_WINDOW |
                                XCB_EVENT_MASK_LEAVE_WINDOW;
    // The first true lets our other windows get their own events. Presses elsewhere go to the menu
    // with a position outside its area, at which OnButton clears the focus.
    const XcbPointer<xcb_grab_pointer_reply_t> mouse(
        xcb_grab_pointer_reply(connection,
                               xcb_grab_pointer(connection, true, (*menu)->id, events, XCB_GRAB_MODE_ASYNC,
                                                XCB_GRAB_MODE_ASYNC, XCB_NONE, XCB_NONE, XCB_CURRENT_TIME),
                               nullptr));
    if (!mouse || mouse->status != XCB_GRAB_STATUS_SUCCESS) return; // tried again at the next pump
    // The reply is only freed: the mouse grab alone decides whether grabbing is set.
    XcbPointer<xcb_grab_keyboard_reply_t>(
        xcb_grab_keyboard_reply(connection,
                                xcb_grab_keyboard(connection, true, (*menu)->id, XCB_CURRENT_TIME,
                                                  XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC),
                                nullptr));
    grabbing = *menu;
}
