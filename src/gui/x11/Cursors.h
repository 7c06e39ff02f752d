#pragma once

#include "foundation/EkEnumerations.h"
#include "gui/x11/Display.h"

#include <xcb/xcb_cursor.h>

#include <map>

// The pointers of the user's theme.
class Cursors {
  public:
    explicit Cursors(Display& display);
    ~Cursors();
    Cursors(const Cursors&) = delete;
    Cursors& operator=(const Cursors&) = delete;

    xcb_cursor_t Get(EkStdCursor cursor);

  private:
    Display& display;
    xcb_cursor_context_t* context = nullptr;
    std::map<EkStdCursor, xcb_cursor_t> loaded;
};
