#pragma once

#include "foundation/EkList.h"
#include "gui/x11/Display.h"

#include <functional>

// Files that the user drags here from other programs. They ask the top-level window under the mouse, so an
// editor inside a host's window gets none.
class FileDrops {
  public:
    explicit FileDrops(xcb_connection_t* connection);

    // Tells programs that the window takes files.
    void Announce(xcb_window_t window) const;

    using Accept = std::function<bool(xcb_window_t window)>;
    using Drop = std::function<void(xcb_window_t window, const EkStringList& paths)>;
    // True when the event belonged to a drop.
    bool Handle(const xcb_generic_event_t& event, const Accept& accept, const Drop& drop);

    // Of a list of addresses, those that are files.
    static EkStringList ReadPaths(std::string_view list);

  private:
    bool OffersFiles(const xcb_client_message_event_t& entry) const;
    void Answer(xcb_atom_t kind, xcb_window_t window, bool accepted) const;

    xcb_connection_t* const connection;
    xcb_atom_t aware, enter, position, status, leave, dropped, finished, selection, typeList, copying, files;
    xcb_window_t source = 0; // 0: nothing that we can take is being dragged here
};
