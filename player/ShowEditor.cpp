/*
 * Shows a plug-in's editor in an X11 window and plays a sound through the plug-in until the user
 * closes the window. The calling thread polls the window and runs the editor; a second thread
 * processes blocks at the pace of real time, and what comes out is dropped. `isOpen` tells that
 * thread to end. Without an editor, a display or a size it returns at once.
 */
#include "ShowEditor.h"

#include "Loop.h"

#include <xcb/xcb.h>

#include <atomic>
#include <chrono>
#include <cstdlib>
#include <cstring>
#include <thread>

namespace {

using Clock = std::chrono::steady_clock;

// The host's window, around the editor.
class Window {
  public:
    // xcb_connect gives an object even when it fails; HasDisplay tells, and xcb_disconnect is due
    // either way.
    Window() : connection(xcb_connect(nullptr, nullptr)) {}
    ~Window() { xcb_disconnect(connection); }
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    bool HasDisplay() const { return xcb_connection_has_error(connection) == 0; }

    uint32_t Open(const std::string& title, Plugin::Size size) {
        const xcb_screen_t* const screen = xcb_setup_roots_iterator(xcb_get_setup(connection)).data;
        window = xcb_generate_id(connection);
        xcb_create_window(connection, XCB_COPY_FROM_PARENT, window, screen->root, 0, 0, uint16_t(size.width),
                          uint16_t(size.height), 0, XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT, 0,
                          nullptr);
        xcb_change_property(connection, XCB_PROP_MODE_REPLACE, window, XCB_ATOM_WM_NAME, XCB_ATOM_STRING, 8,
                            uint32_t(title.size()), title.data());
        // The window manager asks before it closes the window.
        close = GetAtom("WM_DELETE_WINDOW");
        xcb_change_property(connection, XCB_PROP_MODE_REPLACE, window, GetAtom("WM_PROTOCOLS"), XCB_ATOM_ATOM,
                            32, 1, &close);
        xcb_map_window(connection, window);
        // Requests wait in a buffer until flushed, and the editor is opened with this window's
        // number right after.
        xcb_flush(connection);
        return window;
    }

    void Resize(Plugin::Size size) {
        const uint32_t values[] = {uint32_t(size.width), uint32_t(size.height)};
        xcb_configure_window(connection, window, XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT, values);
        xcb_flush(connection);
    }

    // False when the user has closed it.
    bool IsWanted() {
        // A lost connection counts as closed. All waiting events are taken, without blocking.
        bool isClosed = !HasDisplay();
        while (xcb_generic_event_t* const event = xcb_poll_for_event(connection)) {
            const auto* const message = reinterpret_cast<const xcb_client_message_event_t*>(event);
            isClosed |=
                (event->response_type & 0x7F) == XCB_CLIENT_MESSAGE && message->data.data32[0] == close;
            std::free(event);
        }
        return !isClosed;
    }

  private:
    xcb_atom_t GetAtom(const char* name) {
        const auto question = xcb_intern_atom(connection, false, uint16_t(std::strlen(name)), name);
        xcb_intern_atom_reply_t* const answer = xcb_intern_atom_reply(connection, question, nullptr);
        xcb_atom_t atom = XCB_ATOM_NONE;
        if (answer) atom = answer->atom;
        std::free(answer);
        return atom;
    }

    xcb_connection_t* const connection;
    xcb_window_t window = 0;
    xcb_atom_t close = 0;
};

} // namespace

void ShowEditor(Plugin& plugin, const Sound& sound, int blockFrames) {
    Window window;
    if (!plugin.HasEditor() || !window.HasDisplay()) return;
    const Plugin::Size size = plugin.GetEditorSize();
    if (size == Plugin::Size() || !plugin.OpenEditor(window.Open(plugin.GetName(), size))) return;
    plugin.onEditorResize = [&](Plugin::Size wanted) {
        window.Resize(wanted);
        return true;
    };

    std::atomic<bool> isOpen{true};
    std::thread audio([&] {
        Loop loop(plugin, sound, blockFrames);
        const std::chrono::duration<double> blockTime(blockFrames / sound.rate);
        // `next` grows by whole blocks from the start, 10.67 ms for 512 frames at 48000, so delays
        // don't add up; after one, blocks follow without sleep until the time is caught up.
        for (auto next = Clock::now(); isOpen; std::this_thread::sleep_until(next)) {
            loop.PlayBlock();
            next += std::chrono::duration_cast<Clock::duration>(blockTime);
        }
    });
    while (window.IsWanted()) {
        plugin.RunEditor();
        std::this_thread::sleep_for(std::chrono::milliseconds(16));
    }
    // The audio thread uses `isOpen` and the plug-in, so it is joined before the editor closes and
    // this function returns. It looks at `isOpen` once for each block.
    isOpen = false;
    audio.join();
    plugin.CloseEditor();
    // The function refers to the local `window`, so it must not stay in the plug-in.
    plugin.onEditorResize = nullptr;
}
