#include "gui/x11/Display.h"

std::unique_ptr<Display> Display::Connect() {
    int number = 0;
    std::unique_ptr<Display> display(new Display(xcb_connect(nullptr, &number)));
    if (!display->IsAlive()) return nullptr;
    xcb_screen_iterator_t screens = xcb_setup_roots_iterator(xcb_get_setup(display->connection));
    while (number-- > 0 && screens.rem > 1) xcb_screen_next(&screens);
    display->screen = screens.data;
    if (!display->ChooseVisual()) return nullptr;
    display->FindSharedMemory();
    return display;
}

Display::~Display() { xcb_disconnect(connection); }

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
            colormap = xcb_generate_id(connection);
            xcb_create_colormap(connection, XCB_COLORMAP_ALLOC_NONE, colormap, screen->root, visual);
            return true;
        }
    }
    return false;
}

// Handing over memory by descriptor came with version 1.2, and works on the same machine only.
void Display::FindSharedMemory() {
    const xcb_query_extension_reply_t* const extension = xcb_get_extension_data(connection, &xcb_shm_id);
    if (!extension || !extension->present) return;
    const XcbPointer<xcb_shm_query_version_reply_t> version(
        xcb_shm_query_version_reply(connection, xcb_shm_query_version(connection), nullptr));
    hasSharedMemory = version && (version->major_version > 1 || version->minor_version >= 2);
    sharedMemoryEvent = uint8_t(extension->first_event + XCB_SHM_COMPLETION);
}
