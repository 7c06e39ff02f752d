#include "gui/x11/Cursors.h"

Cursors::Cursors(Display& display) : display(display) {
    xcb_cursor_context_new(display.connection, display.screen, &context);
}

Cursors::~Cursors() {
    for (const auto& [name, cursor] : loaded) xcb_free_cursor(display.connection, cursor);
    if (context) xcb_cursor_context_free(context);
}

xcb_cursor_t Cursors::Get(EkStdCursor cursor) {
    // In the order of EkStdCursor.
    static constexpr const char* names[] = {"left_ptr",
                                            "watch",
                                            "crosshair",
                                            "xterm",
                                            "hand2",
                                            "crossed_circle",
                                            "pencil",
                                            "dotbox",
                                            "tcross",
                                            "fleur",
                                            "sizing",
                                            "sb_v_double_arrow",
                                            "sb_h_double_arrow",
                                            "left_ptr"};
    if (!context) return 0;
    const auto [place, isNew] = loaded.try_emplace(cursor, 0);
    if (isNew) place->second = xcb_cursor_load_cursor(context, names[size_t(cursor)]);
    return place->second;
}
