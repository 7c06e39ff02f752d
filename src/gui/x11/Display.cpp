/*
 * Opens the connection to the X server and gathers once what windows need later: screen, visual,
 * colormap, atoms and the abilities of two extensions. Connect runs these steps in order, as the
 * visual depends on the screen, and gives up with null if the server can't be reached or has no
 * fitting visual. GetNumbers, SetNumbers and SendToRoot then carry lists of 32-bit values in
 * properties and messages, and HasWindowManager builds on the first of them.
 */
#include "gui/x11/Display.h"

#include "gui/EkSystemEvent.h"

#include <xcb/randr.h>

#include <cstring>

std::unique_ptr<Display> Display::Connect() {
    int number = 0;
    std::unique_ptr<Display> display(new Display(xcb_connect(nullptr, &number)));
    // XCB returns a connection object even on failure, so the error must be asked for; the
    // destructor disconnects in either case.
    if (!display->IsAlive()) return nullptr;
    // The walk ends at the last screen if the number is too high: number 5 with two screens takes
    // one step and stops at rem 1.
    xcb_screen_iterator_t screens = xcb_setup_roots_iterator(xcb_get_setup(display->connection));
    while (number-- > 0 && screens.rem > 1) xcb_screen_next(&screens);
    display->screen = screens.data;
    if (!display->ChooseVisual()) return nullptr;
    display->InternAtoms();
    display->FindExtensions();
    return display;
}

Display::~Display() { xcb_disconnect(connection); }

void Display::InternAtoms() {
    const std::pair<xcb_atom_t*, const char*> names[] = {
        {&atoms.managerCheck, "_NET_SUPPORTING_WM_CHECK"},
        {&atoms.activeWindow, "_NET_ACTIVE_WINDOW"},
        {&atoms.currentDesktop, "_NET_CURRENT_DESKTOP"},
        {&atoms.workArea, "_NET_WORKAREA"},
        {&atoms.windowName, "_NET_WM_NAME"},
        {&atoms.windowType, "_NET_WM_WINDOW_TYPE"},
        {&atoms.dialogType, "_NET_WM_WINDOW_TYPE_DIALOG"},
        {&atoms.normalType, "_NET_WM_WINDOW_TYPE_NORMAL"},
        {&atoms.windowState, "_NET_WM_STATE"},
        {&atoms.skipTaskbar, "_NET_WM_STATE_SKIP_TASKBAR"},
        {&atoms.skipPager, "_NET_WM_STATE_SKIP_PAGER"},
        {&atoms.utf8, "UTF8_STRING"},
        {&atoms.protocols, "WM_PROTOCOLS"},
        {&atoms.deleteWindow, "WM_DELETE_WINDOW"},
        {&atoms.managedState, "WM_STATE"},
        {&atoms.changeState, "WM_CHANGE_STATE"},
        {&atoms.motifHints, "_MOTIF_WM_HINTS"},
        {&atoms.embedInfo, "_XEMBED_INFO"},
    };
    // All requests go out before the first reply is awaited, so 18 names cost about one round trip
    // instead of 18. `false` creates names that don't exist yet; an atom is 0 only if its request
    // failed.
    std::vector<xcb_intern_atom_cookie_t> cookies;
    for (const auto& [atom, name] : names)
        cookies.push_back(xcb_intern_atom(connection, false, uint16_t(std::strlen(name)), name));
    for (size_t i = 0; i < cookies.size(); ++i) {
        const XcbPointer<xcb_intern_atom_reply_t> reply(
            xcb_intern_atom_reply(connection, cookies[i], nullptr));
        *names[i].first = reply ? reply->atom : 0;
    }
}

bool Display::ChooseVisual() {
    if (screen->root_depth == depth) {
        visual = screen->root_visual;
        colormap = screen->default_colormap;
        return true;
    }
    for (auto depths = xcb_screen_allowed_depths_iterator(screen); depths.rem; xcb_depth_next(&depths)) {
        if (depths.data->depth != depth) continue;
        for (auto types = xcb_depth_visuals_iterator(depths.data); types.rem; xcb_visualtype_next(&types)) {
            if (types.data->_class != XCB_VISUAL_CLASS_TRUE_COLOR || types.data->red_mask != 0xFF0000)
                continue;
            visual = types.data->visual_id;
            // A window whose visual differs from its parent's needs a colormap made for that
            // visual; the screen's default one belongs to the root's.
            colormap = xcb_generate_id(connection);
            xcb_create_colormap(connection, XCB_COLORMAP_ALLOC_NONE, colormap, screen->root, visual);
            return true;
        }
    }
    return false;
}

void Display::FindExtensions() {
    // The record that XCB returns here is its own and must not be freed, unlike the version
    // replies below.
    const auto find = [&](xcb_extension_t& id) -> const xcb_query_extension_reply_t* {
        const xcb_query_extension_reply_t* const extension = xcb_get_extension_data(connection, &id);
        return extension && extension->present ? extension : nullptr;
    };
    // Handing over memory by descriptor came with version 1.2, and works on the same machine only.
    if (const auto* const shared = find(xcb_shm_id)) {
        const XcbPointer<xcb_shm_query_version_reply_t> version(
            xcb_shm_query_version_reply(connection, xcb_shm_query_version(connection), nullptr));
        hasSharedMemory = version && (version->major_version > 1 || version->minor_version >= 2);
        sharedMemoryEvent = uint8_t(shared->first_event + XCB_SHM_COMPLETION);
    }
    if (find(xcb_randr_id)) {
        const XcbPointer<xcb_randr_query_version_reply_t> version(
            xcb_randr_query_version_reply(connection, xcb_randr_query_version(connection, 1, 5), nullptr));
        hasMonitors = version && (version->major_version > 1 || version->minor_version >= 5);
    }
}

std::vector<uint32_t> Display::GetNumbers(xcb_window_t window, xcb_atom_t property) const {
    // Counted in units of 32 bits, so at most 4096 bytes are fetched; what lies beyond is cut off.
    constexpr uint32_t most = 1024;
    const XcbPointer<xcb_get_property_reply_t> reply(xcb_get_property_reply(
        connection, xcb_get_property(connection, false, window, property, XCB_ATOM_ANY, 0, most), nullptr));
    // A property that doesn't exist has format 0, and a window that is gone gives no reply. Both
    // end as an empty list.
    if (!reply || reply->format != 32) return {};
    const auto* const numbers = static_cast<const uint32_t*>(xcb_get_property_value(reply.get()));
    return {numbers, numbers + reply->value_len};
}

void Display::SetNumbers(xcb_window_t window, xcb_atom_t property, xcb_atom_t type,
                         const std::vector<uint32_t>& numbers) const {
    xcb_change_property(connection, XCB_PROP_MODE_REPLACE, window, property, type, 32,
                        uint32_t(numbers.size()), numbers.data());
}

void Display::SendToRoot(xcb_window_t window, xcb_atom_t type, const std::vector<uint32_t>& numbers) const {
    xcb_client_message_event_t message{};
    message.response_type = XCB_CLIENT_MESSAGE;
    message.format = 32;
    message.window = window;
    message.type = type;
    // The message has room for five numbers, so callers must not pass more. Those not given stay
    // zero.
    std::copy(numbers.begin(), numbers.end(), message.data.data32);
    // These masks deliver the event to whoever has selected substructure changes or their
    // redirection on the root, as a window manager does.
    xcb_send_event(connection, false, screen->root,
                   XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY | XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT,
                   reinterpret_cast<const char*>(&message));
}

// Both the root window and the manager's own must name that one: the first alone may be left over.
bool Display::HasWindowManager() const {
    const std::vector<uint32_t> manager = GetNumbers(screen->root, atoms.managerCheck);
    // If the manager's window is gone, the second list is empty and can't equal the first, which
    // isn't.
    return !manager.empty() && GetNumbers(manager[0], atoms.managerCheck) == manager;
}

uint8_t GetModifiers(uint16_t state) {
    using Event = EkSystemEvent;
    // X counts the middle button as 2 and the right one as 3. The state in a button event is that
    // from just before it, so a press doesn't yet contain its own button.
    return uint8_t((state & XCB_BUTTON_MASK_1 ? Event::LeftButton : 0) |
                   (state & XCB_BUTTON_MASK_2 ? Event::MiddleButton : 0) |
                   (state & XCB_BUTTON_MASK_3 ? Event::RightButton : 0) |
                   (state & XCB_MOD_MASK_CONTROL ? Event::Ctrl : 0) |
                   (state & XCB_MOD_MASK_1 ? Event::Alt : 0) |
                   (state & XCB_MOD_MASK_SHIFT ? Event::Shift : 0));
}
