#pragma once

#include <xcb/shm.h>
#include <xcb/xcb.h>

#include <cstdlib>
#include <memory>
#include <vector>

struct FreeMemory {
    void operator()(void* memory) const { std::free(memory); }
};
// Whatever XCB hands over: replies, events and errors.
template <class Memory> using XcbPointer = std::unique_ptr<Memory, FreeMemory>;

// The names by which clients, window managers and hosts understand each other.
struct Atoms {
    xcb_atom_t managerCheck, activeWindow, currentDesktop, workArea, windowName, windowType, dialogType,
        normalType, windowState, skipTaskbar, skipPager, utf8, protocols, deleteWindow, managedState,
        changeState, motifHints, embedInfo;
};

// A connection to the X server, with what is asked for once.
class Display {
  public:
    // Null: there is no server, or one that can't show 24-bit colours.
    static std::unique_ptr<Display> Connect();
    ~Display();
    Display(const Display&) = delete;
    Display& operator=(const Display&) = delete;

    bool IsAlive() const { return xcb_connection_has_error(connection) == 0; }
    // A property of numbers or atoms; empty when the window has none.
    std::vector<uint32_t> GetNumbers(xcb_window_t window, xcb_atom_t property) const;
    void SetNumbers(xcb_window_t window, xcb_atom_t property, xcb_atom_t type,
                    const std::vector<uint32_t>& numbers) const;
    // For the window manager.
    void SendToRoot(xcb_window_t window, xcb_atom_t type, const std::vector<uint32_t>& numbers) const;
    bool HasWindowManager() const;

    xcb_connection_t* const connection;
    xcb_screen_t* screen = nullptr;
    xcb_visualid_t visual = 0; // of depth 24
    xcb_colormap_t colormap = 0;
    Atoms atoms{};
    bool hasSharedMemory = false, hasMonitors = false;
    uint8_t sharedMemoryEvent = 0; // number of the event that says that pixels were read

    static constexpr int depth = 24;

  private:
    explicit Display(xcb_connection_t* connection) : connection(connection) {}
    void InternAtoms();
    bool ChooseVisual();
    void FindExtensions();
};

// The bits of EkSystemEvent::Modifiers for a state word.
uint8_t GetModifiers(uint16_t state);
