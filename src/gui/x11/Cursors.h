#pragma once

#include "graphics/EkCursor.h"
#include "gui/x11/Display.h"

#include <xcb/render.h>
#include <xcb/xcb_cursor.h>

#include <map>

enum class EkStdCursor : int32_t;

// Mouse pointers: those of the user's theme, and pictures.
class Cursors {
  public:
    explicit Cursors(Display& display);
    ~Cursors();
    Cursors(const Cursors&) = delete;
    Cursors& operator=(const Cursors&) = delete;

    xcb_cursor_t Get(EkStdCursor cursor);
    // The caller frees it. 0 where the server draws no pictures.
    xcb_cursor_t Make(const EkCursor& cursor);

  private:
    Display& display;
    xcb_cursor_context_t* context = nullptr;
    xcb_render_pictformat_t format = 0; // 32 bits with alpha; 0: there is none
    std::map<EkStdCursor, xcb_cursor_t> loaded;
};
