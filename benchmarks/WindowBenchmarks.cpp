#include "Benchmark.h"

#include "gui/x11/PixelTransfer.h"
#include "support/XServer.h"

// A window's pixels on their way to the screen, on an X server of our own.

namespace {

const Benchmark pixels("windows.Pixels", [] {
    constexpr int width = 1200, height = 760;
    const XServer server;
    const auto display = Display::Connect();
    xcb_connection_t* const connection = display->connection;
    const xcb_window_t window = xcb_generate_id(connection);
    xcb_create_window(connection, Display::depth, window, display->screen->root, 0, 0, width, height, 0,
                      XCB_WINDOW_CLASS_INPUT_OUTPUT, display->visual, 0, nullptr);
    xcb_map_window(connection, window);

    EkBitmap shared, plain(width, height);
    shared.CreateShared(width, height);
    DirtyRegion whole;
    whole.Add(plain.GetArea());
    PixelTransfer byMemory, byRequests;
    const auto show = [&](PixelTransfer& transfer, EkBitmap& bitmap) {
        transfer.Show(*display, window, bitmap, whole);
        // The server answers when it is done with them.
        XcbPointer<xcb_get_input_focus_reply_t>(
            xcb_get_input_focus_reply(connection, xcb_get_input_focus(connection), nullptr));
    };
    Compare(
        "shared memory to requests", 0.2, [&] { show(byMemory, shared); }, [&] { show(byRequests, plain); });
});

} // namespace
