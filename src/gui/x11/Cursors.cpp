/*
 * Supplies mouse pointers as X cursor ids from two sources. Get loads those of the user's theme by
 * name and keeps them in `loaded`, so they belong to this object; Make uploads a picture through
 * the Render extension and leaves the cursor to the caller. The constructor prepares both ways,
 * and where one can't be used, its method returns 0. The display is only borrowed and must outlive
 * this object, since the destructor still sends requests.
 */
#include "gui/x11/Cursors.h"

#include "foundation/EkEnumerations.h"

#include <xcb/xcb_renderutil.h>

#include <vector>

Cursors::Cursors(Display& display) : display(display) {
    xcb_cursor_context_new(display.connection, display.screen, &context);
    const xcb_render_query_pict_formats_reply_t* const formats =
        xcb_render_util_query_formats(display.connection);
    // The formats belong to the library, which keeps them for the connection until the disconnect
    // in the destructor; they must not be freed here.
    if (const auto* const found =
            formats ? xcb_render_util_find_standard_format(formats, XCB_PICT_STANDARD_ARGB_32) : nullptr)
        format = found->id;
}

Cursors::~Cursors() {
    for (const auto& [name, cursor] : loaded) xcb_free_cursor(display.connection, cursor);
    if (context) xcb_cursor_context_free(context);
    xcb_render_util_disconnect(display.connection);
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
                                            "fleur",
                                            "sb_v_double_arrow",
                                            "sb_h_double_arrow",
                                            "left_ptr"};
    if (!context) return 0;
    // A failed load stays in the map as 0 and isn't tried again. The enumerator indexes the names
    // directly, so it must be from 0 to 13.
    const auto [place, isNew] = loaded.try_emplace(cursor, 0);
    if (isNew) place->second = xcb_cursor_load_cursor(context, names[size_t(cursor)]);
    return place->second;
}

xcb_cursor_t Cursors::Make(const EkCursor& cursor) {
    const EkBitmap& bitmap = cursor.bitmap;
    if (!format || bitmap.IsEmpty()) return 0;
    // The server wants colours multiplied by their alpha.
    std::vector<EkColor> pixels(bitmap.GetPixels().begin(), bitmap.GetPixels().end());
    // A red of 200 at alpha 128 becomes 200 * 128 / 255 = 100; alpha itself stays.
    for (EkColor& pixel : pixels)
        for (uint8_t* const part : {&pixel.red, &pixel.green, &pixel.blue})
            *part = uint8_t(*part * pixel.alpha / 255);

    xcb_connection_t* const connection = display.connection;
    const auto width = uint16_t(bitmap.GetWidth()), height = uint16_t(bitmap.GetHeight());
    const xcb_pixmap_t pixmap = xcb_generate_id(connection);
    const xcb_gcontext_t context = xcb_generate_id(connection);
    const xcb_render_picture_t picture = xcb_generate_id(connection);
    const xcb_cursor_t made = xcb_generate_id(connection);
    constexpr uint8_t depth = 32;
    xcb_create_pixmap(connection, depth, pixmap, display.screen->root, width, height);
    // A graphics context fits only drawables of its own depth, so it is made for the pixmap, not
    // for the root window.
    xcb_create_gc(connection, context, pixmap, 0, nullptr);
    xcb_put_image(connection, XCB_IMAGE_FORMAT_Z_PIXMAP, pixmap, context, width, height, 0, 0, 0, depth,
                  uint32_t(pixels.size() * sizeof(EkColor)), reinterpret_cast<const uint8_t*>(pixels.data()));
    xcb_render_create_picture(connection, picture, pixmap, format, 0, nullptr);
    xcb_render_create_cursor(connection, made, picture, uint16_t(cursor.hotSpot.x),
                             uint16_t(cursor.hotSpot.y));
    // The server keeps what the cursor needs, so the material can go at once.
    xcb_render_free_picture(connection, picture);
    xcb_free_gc(connection, context);
    xcb_free_pixmap(connection, pixmap);
    return made;
}
