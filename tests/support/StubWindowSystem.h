/*
 * Replaces the system's windows, clipboard, clock and pointer with plain variables, so that a test
 * decides what happens and when. The user's methods change those variables and hand the event to
 * the WindowInput of EkWindows, while the overrides let EkWindows read them and record what it
 * asks for. The stack of shown windows links the two sides: it decides which window is under the
 * pointer and whether an event may still be delivered. Time moves only when Pass or WaitForEvents
 * is called or a test sets it.
 */
#pragma once

#include "gui/EkWindows.h"

#include <algorithm>
#include <map>
#include <string>
#include <vector>

// Formats are numbers in the order of their first use.
class StubClipboard final : public SystemClipboard {
  public:
    uint32_t GetFormat(std::string_view name) override {
        // The size is taken before the insertion: the first name gets 1, the second 2, and a known
        // name keeps its number.
        return formats.try_emplace(std::string(name), uint32_t(formats.size() + 1)).first->second;
    }
    // Whatever other formats were there are dropped.
    void Put(uint32_t format, EkSharedBuffer bytes) override { contents = {{format, std::move(bytes)}}; }
    EkSharedBuffer Get(uint32_t format) override { return contents[format]; }

  private:
    std::map<std::string, uint32_t> formats;
    std::map<uint32_t, EkSharedBuffer> contents;
};

// A window system without a screen. The test is the user: it sets the clock, the monitors, the pointer and
// the keys, and what it does reaches the windows as it does under a real one.
//
//     StubWindowSystem& user = StubWindowSystem::Open();
//     ...
//     user.MoveTo({20, 30});
//     user.Press(WindowInput::Left);
//     user.Release(WindowInput::Left);
//     user.Pass(50);
class StubWindowSystem final : public EkWindowSystem {
  public:
    // In place of what was open before. All windows have to be gone.
    static StubWindowSystem& Open() {
        auto system = std::make_unique<StubWindowSystem>();
        // The object stays where it is when its pointer moves into EkWindows, so this reference
        // remains good until the next system takes its place.
        StubWindowSystem& stub = *system;
        EkWindows::Get().Close();
        EkWindows::Get().Open(std::move(system));
        return stub;
    }

    // ---- The user ----

    void MoveTo(EkPoint onScreen) {
        pointer = onScreen;
        // While a button is held, its window gets the moves even when the pointer is outside.
        SystemWindow* const over = pressed ? pressed : FindWindow(pointer);
        SystemWindow* const left = entered;
        // Set before the calls below, because they may hide a window, and HideWindow has to find
        // it here to clear it.
        entered = over;
        if (left && left != over && IsShown(left)) GetInput().Leave(left->control);
        // Asked only now, since the window may have been hidden while the other one was left.
        if (IsShown(over)) GetInput().Move(over->control, GetMouse(*over));
    }
    void Press(WindowInput::Button button) {
        pressed = FindWindow(pointer);
        if (!pressed) {
            GetInput().SetFocusedWindow(nullptr); // somebody else's window
            return;
        }
        // Taken before the button's bit is set: the press reports the buttons as they were just
        // before it. Release likewise clears its bit only after the event.
        const WindowInput::Mouse mouse = GetMouse(*pressed);
        modifiers |= GetBit(button);
        GetInput().Press(pressed->control, button, mouse);
    }
    void Release(WindowInput::Button button) {
        // The capture ends before the event goes out. If the window was hidden in the meantime,
        // HideWindow has already cleared it, and nothing is sent.
        SystemWindow* const window = std::exchange(pressed, nullptr);
        if (IsShown(window)) GetInput().Release(window->control, button, GetMouse(*window));
        modifiers &= uint8_t(~GetBit(button));
    }
    void Wheel(int delta) {
        if (SystemWindow* const window = FindWindow(pointer))
            GetInput().Wheel(window->control, delta, GetMouse(*window));
    }
    // Keys go to the window with the focus, wherever the pointer is. Without one the answer is
    // false.
    bool KeyDown(uint32_t key) {
        EkWindow* const window = GetInput().GetFocusedWindow();
        return window && GetInput().KeyDown(*window, key, GetMouse(*window->GetWindow().system));
    }
    bool KeyUp(uint32_t key) {
        EkWindow* const window = GetInput().GetFocusedWindow();
        return window && GetInput().KeyUp(*window, key, GetMouse(*window->GetWindow().system));
    }
    void Type(char16_t character) {
        if (EkWindow* const window = GetInput().GetFocusedWindow())
            GetInput().Character(*window, character, GetMouse(*window->GetWindow().system));
    }
    // Time passes and the host pumps.
    void Pass(int milliseconds) {
        // One jump and one pump: Pass(50) pumps once at the new time and not at the steps between.
        time += milliseconds;
        EkWindows::Get().Pump();
    }

    int64_t time = 1000;
    EkPoint pointer{-1, -1};
    uint8_t modifiers = 0; // Ctrl, Alt and Shift are set by the test
    std::vector<EkRect> monitors{{0, 0, 1919, 1039}};
    EkStdCursor cursor = EkStdCursor::Arrow;

    // What was shown, for tests of painting.
    DirtyRegion shown;
    int shownTimes = 0;
    bool isBusy = false; // the last pixels are still on their way

    // ---- For EkWindows ----

    void ProcessEvents() override {}
    // Nothing can arrive from outside, so the clock goes on instead. Otherwise a loop that waits
    // for a certain time would never end.
    void WaitForEvents(int) override { time += 10; }
    int GetDescriptor() override { return -1; }
    int64_t GetTime() override { return time; }

    // The monitor nearest to the point, or the first without a point; there must be at least one.
    EkRect GetWorkArea(const EkPoint* at) override {
        if (!at) return monitors.front();
        const auto distance = [&](const EkRect& area) {
            // Zero within the monitor's width. For x = 2000 and a monitor from 0 to 1919 it is 81.
            // Both directions are added up, and of equally near monitors the first wins.
            const int x = std::max({area.x1 - at->x, at->x - area.x2, 0});
            const int y = std::max({area.y1 - at->y, at->y - area.y2, 0});
            return x + y;
        };
        return *std::min_element(monitors.begin(), monitors.end(),
                                 [&](const EkRect& a, const EkRect& b) { return distance(a) < distance(b); });
    }
    std::unique_ptr<SystemWindow> CreateSystemWindow(EkWindow& control) override {
        return std::make_unique<Window>(control, *this);
    }
    void SetWindowText(SystemWindow&, const EkString&) override {}
    void SetWindowRect(SystemWindow& window, const EkRect& rect) override { window.rect = rect; }
    void SetWindowRegion(SystemWindow&, const std::vector<EkRect>&) override {}
    // A window that is already shown keeps its place in the stack; only ActivateWindow raises it.
    void ShowWindow(SystemWindow& window) override {
        if (!IsShown(&window)) stack.push_back(&window);
    }
    void HideWindow(SystemWindow& window) override {
        std::erase(stack, &window);
        // Without this, later moves and releases would go by a window that is hidden or even
        // destroyed.
        if (pressed == &window) pressed = nullptr;
        if (entered == &window) entered = nullptr;
    }
    void Minimize(SystemWindow& window) override { std::erase(stack, &window); }
    // A minimised window is simply one that is not on the stack. It comes back on top, but without
    // the focus.
    bool RestoreMinimized(SystemWindow& window) override {
        if (IsShown(&window)) return false;
        stack.push_back(&window);
        return true;
    }
    void ActivateWindow(SystemWindow& window) override {
        // Removed first so that the window is never on the stack twice.
        std::erase(stack, &window);
        stack.push_back(&window);
        GetInput().SetFocusedWindow(&window.control);
    }
    // A test sets isBusy to hold back painting, as if earlier pixels were still under way.
    bool CanShowPixels(SystemWindow&, bool) override { return !isBusy; }
    // Only the region of the last call is kept; the count tells whether there were more.
    void ShowPixels(SystemWindow&, const DirtyRegion& region) override {
        shown = region;
        ++shownTimes;
    }
    void SetCursor(SystemWindow&, EkStdCursor index, const EkCursor*) override { cursor = index; }
    EkPoint GetCursorPos() override { return pointer; }
    EkPoint GetCursorPosInWindow(SystemWindow& window) override {
        return pointer - window.rect.GetPosition();
    }
    // Moves the pointer without telling any window, unlike MoveTo.
    void SetCursorPos(SystemWindow& window, EkPoint point) override {
        pointer = point + window.rect.GetPosition();
    }
    uint8_t GetModifierKeys() override { return modifiers; }
    // Every call gives a new, empty clipboard whose format numbers start at 1 again.
    std::unique_ptr<SystemClipboard> OpenClipboard() override { return std::make_unique<StubClipboard>(); }

  private:
    struct Window final : SystemWindow {
        Window(EkWindow& control, StubWindowSystem& system) : SystemWindow(control), system(system) {}
        // Takes the window out of the stack and out of pressed and entered, which hold bare
        // pointers. The system therefore has to outlive its windows.
        ~Window() override { system.HideWindow(*this); }
        StubWindowSystem& system;
    };

    static WindowInput& GetInput() { return EkWindows::Get().GetInput(); }
    static uint8_t GetBit(WindowInput::Button button) {
        // Indexed by the button, so the order must be that of WindowInput::Button.
        constexpr uint8_t bits[] = {EkSystemEvent::LeftButton, EkSystemEvent::RightButton,
                                    EkSystemEvent::MiddleButton};
        return bits[button];
    }
    // The position is relative to the window's corner: a pointer at 120, 80 over a window at 100,
    // 50 gives 20, 30.
    WindowInput::Mouse GetMouse(SystemWindow& window) {
        return {pointer - window.rect.GetPosition(), modifiers, time};
    }
    bool IsShown(SystemWindow* window) const {
        return window && std::find(stack.begin(), stack.end(), window) != stack.end();
    }
    SystemWindow* FindWindow(EkPoint onScreen) const {
        // Searched from the end, because the last window lies on top.
        const auto found = std::find_if(stack.rbegin(), stack.rend(), [&](SystemWindow* window) {
            return window->rect.Contains(onScreen);
        });
        return found == stack.rend() ? nullptr : *found;
    }

    std::vector<SystemWindow*> stack; // those that are shown, the lowest first
    SystemWindow *pressed = nullptr, *entered = nullptr;
};
