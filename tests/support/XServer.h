#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct xcb_connection_t;

// An X server of its own for a test, without a screen, on a free display number. DISPLAY names it while it
// runs.
class XServer {
  public:
    enum WindowManager { None, Openbox };
    explicit XServer(WindowManager manager = None);
    ~XServer() { Kill(); }
    XServer(const XServer&) = delete;
    XServer& operator=(const XServer&) = delete;

    void Kill();
    // What the user does, in words of xdotool: "mousemove 20 30 click 1".
    static void Do(const std::string& actions);
    // What a command prints.
    static std::string Ask(const std::string& command);

  private:
    int server = 0, manager = 0; // processes
};

// A host with a window, on a connection of its own.
class HostWindow {
  public:
    HostWindow(int x, int y, int width, int height);
    ~HostWindow();
    HostWindow(const HostWindow&) = delete;
    HostWindow& operator=(const HostWindow&) = delete;

    uint32_t GetId() const { return id; }
    void Resize(int width, int height);
    void Destroy();
    // The pixels of the screen as 0xRRGGBB.
    std::vector<uint32_t> GetScreen(int x, int y, int width, int height);
    // The mouse pointer as it is shown, as 0xAARRGGBB with colours multiplied by alpha.
    std::vector<uint32_t> GetPointer();
    // Whether the keyboard belongs to a window in this one.
    bool HasFocusInside();
    // The keys that reached the host's window since the last call, as keycodes; releases are negative.
    std::vector<int> TakeKeys();

  private:
    void Synchronise();
    bool IsReady();

    xcb_connection_t* const connection;
    uint32_t root = 0, id = 0;
};
