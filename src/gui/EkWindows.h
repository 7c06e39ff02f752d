#pragma once

#include "foundation/GuiDoor.h"
#include "gui/EkControlInvalidator.h"
#include "gui/EkStyle.h"
#include "gui/EkWindowSystem.h"
#include "gui/WindowInput.h"

#include <functional>

// What somebody waits for: how a window ends.
struct WindowResult {
    void Post(int result) {
        isPosted = true;
        finished.Post({nullptr, result});
    }

    EkEvent<EkOnItemParams<int>> finished;
    EkWindowPointer dialog; // is deleted when the result was delivered
    bool isPosted = false, isRunning = false, isDelivered = false;
};

// All windows of the module, whatever instance they belong to. Used by whoever holds the gate.
//
//     if (!EkWindows::Get().Open()) return false;      // no display, no editor
//     editor.EmbedInSystemWindow(hostWindow);
//     editor.Show();
//     ...
//     EkWindows::Get().Pump();     // every 16 to 40 ms, and whenever GetDescriptor is readable
//
// A module of the maker that another one has loaded uses the windows of that one. Both are of the same
// version. What makes objects here that stay is virtual, so that their code is that of the module that has
// the windows.
class EkWindows {
  public:
    static EkWindows& Get();
    // From now on another module's; null: the module's own again. Only while nobody uses either.
    static void Share(EkWindows* others);

    virtual ~EkWindows() = default;
    // Connects to the display unless that is done. False when there is none.
    virtual bool Open();
    // With a window system of the caller's, for tests.
    void Open(std::unique_ptr<EkWindowSystem> system);
    // When all windows are gone.
    void Close();
    std::atomic<int> modules{0}; // with instances; the last one closes this
    EkWindowSystem* GetSystem() const { return system.get(); }

    // Of all windows that have none of their own.
    virtual EkStyle& GetStyle();
    void SetStyle(std::unique_ptr<EkStyle> newStyle) { style = std::move(newStyle); }
    // Makes that style when the first control asks for it. A plain one steps in where it throws.
    std::function<std::unique_ptr<EkStyle>()> makeStyle;
    // After it has changed: lays out and paints all windows that have it.
    void RefreshWindowsOfStyle(const EkStyle& changed);

    // Delivers what the user did, timers and posted events, then paints what has changed, each window once.
    // Long work calls it again from inside.
    void Pump();
    // For the host's run loop. The timer beside it is not optional: an event may come while an answer of the
    // display is awaited, and the descriptor stays silent.
    int GetDescriptor() const { return system ? system->GetDescriptor() : -1; }
    // Pumps until the answer is yes. Lets go of the gate while it waits, so it is called with no lock held.
    void PumpUntil(const std::function<bool()>& finished);

    // Null without a display.
    SystemClipboard* GetClipboard();
    WindowInput& GetInput() { return input; }
    const EkList<EkWindow*>& GetWindows() const { return windows; }
    // Of the monitor under the centre of a window, or the main one.
    EkRect GetWorkArea(const EkControl* window) const;
    uint8_t GetInputState() const { return system ? system->GetModifierKeys() : 0; }

    // The window as it is on the screen.
    bool CopyWindowBitmap(EkWindow& window, EkBitmap& target);

    // Long work shows one pointer everywhere, such as Wait.
    void ForceCursor(EkStdCursor cursor);
    void ResetHover();
    bool HasForcedCursor() const { return hasForcedCursor; }
    EkStdCursor GetForcedCursor() const { return forcedCursor; }

    // Where windows keep how the user left them. Empty: nowhere.
    EkString stateFolder;
    // Tablets have no pointer that could be moved.
    bool tabletMode = false;
    // Shows the help page of a control. Null: there is no help.
    std::function<void(EkControl&, HelpRequest)> showHelp;
    // Closes a window with `askBeforeClose` if the user says so.
    std::function<void(EkWindow&)> askToClose;

  private:
    friend class EkControl;
    friend class EkControlInvalidator;
    friend class EkWindow;

    struct Timer {
        EkControl* control;
        int interval;
        int64_t due;
        bool isRunning = false;
    };

    WindowResult& AwaitResult(EkEventTarget& target, std::function<void(int result)> done);
    void DropResults();
    void SetTimer(EkControl& control, int interval);
    Timer* FindTimer(const EkControl* control);
    void RunTimers();
    int GetWaitingTime() const;
    void ShowWindow(EkWindow& window);
    void HideWindow(EkWindow& window);
    void UpdateWindow(EkWindow& window);
    // Without `wait` it is put off while the last pixels are on their way.
    void PaintWindow(EkWindow& window, bool wait);

    GuiGate& gate = GetGuiGate();
    std::unique_ptr<EkWindowSystem> system;
    std::unique_ptr<EkStyle> style;
    EkList<EkWindow*> windows; // those with a system window
    EkList<Timer> timers;
    int runningTimers = 0;
    EkList<std::unique_ptr<WindowResult>> results;
    WindowInput input;
    std::unique_ptr<SystemClipboard> clipboard; // from its first use on
    EkControlInvalidatorThread helper;
    bool hasForcedCursor = false;
    EkStdCursor forcedCursor = EkStdCursor::Arrow;
};
