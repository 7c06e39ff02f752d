#pragma once

#include <xcb/shm.h>
#include <xcb/xcb.h>

#include <cstdlib>
#include <memory>

struct FreeMemory {
    void operator()(void* memory) const { std::free(memory); }
};
// Whatever XCB hands over: replies, events and errors.
template <class Memory> using XcbPointer = std::unique_ptr<Memory, FreeMemory>;

// A connection to the X server, with what is asked for once.
class Display {
  public:
    // Null: there is no server, or one that can't show 24-bit colours.
    static std::unique_ptr<Display> Connect();
    ~Display();
    Display(const Display&) = delete;
    Display& operator=(const Display&) = delete;

    bool IsAlive() const { return xcb_connection_has_error(connection) == 0; }

    xcb_connection_t* const connection;
    xcb_screen_t* screen = nullptr;
    xcb_visualid_t visual = 0; // of depth 24
    xcb_colormap_t colormap = 0;
    bool hasSharedMemory = false;
    uint8_t sharedMemoryEvent = 0; // number of the event that says that pixels were read

    static constexpr int depth = 24;

  private:
    explicit Display(xcb_connection_t* connection) : connection(connection) {}
    bool ChooseVisual();
    void FindSharedMemory();
};
