#pragma once

#include "foundation/EkEnumerations.h"
#include "foundation/EkRect.h"
#include "foundation/EkString.h"
#include "graphics/EkBitmap.h"
#include "gui/DirtyRegion.h"
#include "gui/SystemClipboard.h"

#include <cstdint>
#include <memory>

class EkWindow;
struct EkCursor;

// A window of the screen, for one window of ours. Window systems add what they need.
struct SystemWindow {
    explicit SystemWindow(EkWindow& control) : control(control) {}
    virtual ~SystemWindow() = default;

    EkWindow& control;
    bool application = false; // has a place among the user's programs
    uintptr_t host = 0;       // the host's window that it lies in; 0: stands on the screen by itself
    EkRect rect;              // on the screen
    EkRect restoredRect;      // before it was maximised
    bool maximized = false;

    EkBitmap bitmap;     // the whole window as it is shown
    DirtyRegion invalid; // what has to be shown again
    DirtyRegion painted; // what the present paint shows, also what it painted beyond that
    bool isPainting = false;
};

// The screen, mouse and keyboard. There is one for X11, and tests have one without a screen. All calls come
// from whoever holds the gate. What the user does goes to EkWindows::GetInput.
class EkWindowSystem {
  public:
    virtual ~EkWindowSystem() = default;

    // False when there is no display. Tries again after the connection was lost; what is called in between
    // has no effect.
    virtual bool Connect() { return true; }
    // Reports what has happened until now.
    virtual void ProcessEvents() = 0;
    // Returns when something has happened, at the latest after so many milliseconds (-1: no limit). Called
    // without the gate.
    virtual void WaitForEvents(int milliseconds) = 0;
    // Readable when there is something to process.
    virtual int GetDescriptor() = 0;
    // Sends what has been asked for.
    virtual void Flush() {}
    // A steady clock in milliseconds.
    virtual int64_t GetTime() = 0;

    // What panels leave free of the monitor next to a point; null: of the main one.
    virtual EkRect GetWorkArea(const EkPoint* at) = 0;

    // The window is not shown yet.
    virtual std::unique_ptr<SystemWindow> CreateSystemWindow(EkWindow& control) = 0;
    // The number by which other programs know it; 0 while there is none.
    virtual uintptr_t GetWindowHandle(SystemWindow&) { return 0; }
    virtual void SetWindowText(SystemWindow& window, const EkString& text) = 0;
    virtual void SetWindowRect(SystemWindow& window, const EkRect& rect) = 0;
    virtual EkRect GetWindowRect(SystemWindow& window) { return window.rect; }
    // The pixels that belong to it, as rectangles; none: all.
    virtual void SetWindowRegion(SystemWindow& window, const std::vector<EkRect>& region) = 0;
    // What kind of window it is follows from `host`, and from WindowData::menuWindow.
    virtual void ShowWindow(SystemWindow& window) = 0;
    virtual void HideWindow(SystemWindow& window) = 0;
    // False when the host has closed its window around this one, which often means that it only hides it.
    virtual bool IsHostShown(SystemWindow&) { return true; }
    virtual void Minimize(SystemWindow& window) = 0;
    // True when it was minimised.
    virtual bool RestoreMinimized(SystemWindow& window) = 0;
    // To the front, with the keyboard.
    virtual void ActivateWindow(SystemWindow& window) = 0;

    // False while the last pixels are still on their way: they may not change then.
    virtual bool CanShowPixels(SystemWindow& window, bool wait) = 0;
    virtual void ShowPixels(SystemWindow& window, const DirtyRegion& region) = 0;

    // `custom` null: the pointer that the user's theme has for it.
    virtual void SetCursor(SystemWindow& window, EkStdCursor cursor, const EkCursor* custom) = 0;
    virtual EkPoint GetCursorPos() = 0;
    virtual EkPoint GetCursorPosInWindow(SystemWindow& window) = 0;
    virtual void SetCursorPos(SystemWindow& window, EkPoint point) = 0;
    // Bits of EkSystemEvent::Modifiers that are down now.
    virtual uint8_t GetModifierKeys() = 0;

    // Null: there is none.
    virtual std::unique_ptr<SystemClipboard> OpenClipboard() { return nullptr; }
};
