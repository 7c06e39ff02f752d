#pragma once

#include "gui/EkWindows.h"
#include "gui/x11/Cursors.h"
#include "gui/x11/Display.h"
#include "gui/x11/FileDrops.h"
#include "gui/x11/Keyboard.h"
#include "gui/x11/PixelTransfer.h"
#include "gui/x11/X11Clipboard.h"
#include "gui/x11/X11WindowSystem.h"

#include <bitset>
#include <deque>
#include <optional>
#include <vector>

class X11WindowSystem;

// There is a window on the server only while it is shown; what kind of one is chosen then:
//
//                  embedded editor          dialog                       menu
//   parent         the host's window        the screen                   the screen, past any window manager
//   place, size    what the host grants     hints for the manager        as asked for
//   keyboard       taken at each press      from the manager             taken when shown
struct X11Window final : SystemWindow {
    X11Window(EkWindow& control, X11WindowSystem& system) : SystemWindow(control), system(system) {}
    ~X11Window() override;

    bool IsMenu() const { return !host && control.GetWindow().menuWindow; }
    bool IsManaged() const { return !host && !control.GetWindow().menuWindow; }

    X11WindowSystem& system;
    xcb_window_t id = 0; // 0: not on the server
    xcb_window_t hostTopLevel = 0;
    bool isHostUnmapped = false;
    bool isWanted = false;   // shown, but the host's window has not reached the server yet
    uint32_t lastResize = 0; // number of the request; what the server says of earlier ones is out of date
    PixelTransfer pixels;
    std::optional<std::pair<EkStdCursor, const EkCursor*>> cursor; // shown now
    std::vector<EkRect> region;
};

class X11WindowSystem final : public EkWindowSystem {
  public:
    X11WindowSystem();
    ~X11WindowSystem() override;

    bool Connect() override;
    void ProcessEvents() override;
    void WaitForEvents(int milliseconds) override;
    int GetDescriptor() override { return waiting; }
    void Flush() override;
    int64_t GetTime() override;

    EkRect GetWorkArea(const EkPoint* at) override;
    std::unique_ptr<SystemWindow> CreateSystemWindow(EkWindow& control) override;
    uintptr_t GetWindowHandle(SystemWindow& window) override { return static_cast<X11Window&>(window).id; }
    void SetWindowText(SystemWindow& window, const EkString& text) override;
    void SetWindowRect(SystemWindow& window, const EkRect& rect) override;
    EkRect GetWindowRect(SystemWindow& window) override;
    void SetWindowRegion(SystemWindow& window, const std::vector<EkRect>& region) override;
    void ShowWindow(SystemWindow& window) override;
    void HideWindow(SystemWindow& window) override;
    bool IsHostShown(SystemWindow& window) override;
    void Minimize(SystemWindow& window) override;
    bool RestoreMinimized(SystemWindow& window) override;
    void ActivateWindow(SystemWindow& window) override;
    bool CanShowPixels(SystemWindow& window, bool wait) override;
    void ShowPixels(SystemWindow& window, const DirtyRegion& region) override;
    void SetCursor(SystemWindow& window, EkStdCursor cursor, const EkCursor* custom) override;
    EkPoint GetCursorPos() override;
    EkPoint GetCursorPosInWindow(SystemWindow& window) override;
    void SetCursorPos(SystemWindow& window, EkPoint point) override;
    uint8_t GetModifierKeys() override;
    std::unique_ptr<SystemClipboard> OpenClipboard() override { return X11Clipboard::Connect(); }

    void Forget(X11Window& window);

  private:
    // Where the mouse was at the last event. Asked of the server when nothing has come since the last pump.
    struct Pointer {
        bool isKnown = false;
        EkPoint onScreen;
        uint8_t modifiers = 0;
        const X11Window* window = nullptr;
        EkPoint inWindow;
    };

    void OnConnectionLost();
    X11Window* Find(xcb_window_t id);

    bool CreateWindow(X11Window& window);
    void FollowHostWindow(X11Window& window);
    void DescribeToManager(X11Window& window);
    void SetSizeHints(X11Window& window);
    // What a dialog stands above: its owner, or the host's top-level window when the owner lies in it.
    xcb_window_t GetTransientFor(const X11Window& window);
    xcb_window_t GetTopLevel(xcb_window_t window);
    void GrabForMenu();
    void TakeFocus(X11Window& window);

    void ReadEvents();
    void Handle(const xcb_generic_event_t& event);
    void OnButton(const xcb_button_press_event_t& event, bool down);
    void OnKey(const xcb_generic_event_t& event, bool down);
    void OnFocus(const xcb_generic_event_t& event, bool gained);
    void OnConfigure(const xcb_generic_event_t& event);
    bool OnDrop(const xcb_generic_event_t& event);
    void OnClientMessage(const xcb_client_message_event_t& event);
    void PassOnKey(const X11Window& window, xcb_key_press_event_t stroke, bool down);
    template <class Event> WindowInput::Mouse GetMouse(const X11Window& window, const Event& event);
    EkPoint FollowPointer(EkPoint onScreen, uint16_t buttons, uint32_t sequence);
    const Pointer& GetPointer(const X11Window* window);

    std::unique_ptr<Display> display;
    std::unique_ptr<Keyboard> keyboard;
    std::unique_ptr<Cursors> cursors;
    std::unique_ptr<FileDrops> drops;
    std::vector<X11Window*> windows;
    std::deque<XcbPointer<xcb_generic_event_t>> events;
    int64_t lastTurn = 0; // when they were processed
    int waiting = -1;     // an epoll descriptor over the connection, which may be replaced

    // A control that moves the pointer back while it is dragged counts from there. The moves that were under
    // way still have old places, so during a drag places are told with an offset that makes up for it.
    struct PointerJump {
        uint32_t request; // its number: events before it are older
        EkPoint target;   // on the screen
    };
    std::deque<PointerJump> jumps; // that no event has followed yet
    EkPoint toldOffset, lastPlace; // the last place is the server's

    Pointer pointer;
    X11Window* grabbing = nullptr; // the first menu, which has mouse and keyboard
    uint32_t lastFocusRequest = 0;
    xcb_timestamp_t lastTime = XCB_CURRENT_TIME; // of what the user did
    std::bitset<256> passedOn;                   // keys whose press went on to the host
};
