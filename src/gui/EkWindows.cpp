/*
 * Drives the windows from the user's input to the pixels on the screen. Pump takes in what the
 * window system reports, delivers posted events, runs timers, drops finished results with their
 * dialogs and then paints what has become invalid. A result made by AwaitResult stays in `results`
 * until its handler has run or its target has died. Handlers may destroy controls or pump again,
 * so weak pointers and running flags guard the loops. Pump does nothing before one of the Open
 * functions has set `system`.
 */
#include "gui/EkWindows.h"

#include "foundation/EkException.h"
#include "foundation/Lasting.h"
#include "gui/EkRenderer.h"
#include "gui/EkWindow.h"
#include "gui/PlainStyle.h"
#include "gui/x11/X11WindowSystem.h"

namespace {
// Null means that Get returns the module's own instance. It is initialised at compile time, so Get
// also works while other globals are still being constructed.
constinit std::atomic<EkWindows*> shared{nullptr};
} // namespace

EkWindows& EkWindows::Get() {
    EkWindows* const others = shared.load(std::memory_order_relaxed);
    return others ? *others : Lasting<EkWindows>();
}

void EkWindows::Share(EkWindows* others) {
    shared = others;
    // The gate changes together with the windows, so that both modules lock the same one.
    SetGuiGate(others ? &others->gate : nullptr);
}

bool EkWindows::Open() {
    // The system is made once, but Connect runs at each call, which is how a lost connection is
    // tried again.
    if (!system) system = CreateX11WindowSystem();
    return system->Connect();
}

void EkWindows::Open(std::unique_ptr<EkWindowSystem> newSystem) { system = std::move(newSystem); }

void EkWindows::Close() {
    // The helper was handed the clipboard by GetClipboard, so it stops before the clipboard goes,
    // and the clipboard goes before the system that opened it.
    helper.Stop();
    clipboard.reset();
    input = WindowInput();
    results.clear();
    system.reset();
    style.reset();
    timers = {};
    windows.shrink_to_fit();
    makeStyle = nullptr;
    showHelp = nullptr;
    askToClose = nullptr;
    stateFolder.Clear();
    tabletMode = hasForcedCursor = false;
}

SystemClipboard* EkWindows::GetClipboard() {
    // When the system has no clipboard to give, the member stays null and the next call asks
    // again.
    if (!clipboard && system && (clipboard = system->OpenClipboard())) helper.ServeClipboard(*clipboard);
    return clipboard.get();
}

EkStyle& EkWindows::GetStyle() {
    if (style) return *style;
    try {
        // Whether makeStyle is unset, returns null or throws an EkException, PlainStyle takes its
        // place and is kept, so makeStyle isn't asked again at the next call.
        if (makeStyle) style = makeStyle();
    } catch (const EkException&) { // a damaged style doesn't keep the windows from opening
    }
    if (!style) style = std::make_unique<PlainStyle>();
    return *style;
}

void EkWindows::RefreshWindowsOfStyle(const EkStyle& changed) {
    for (const EkWindowPointer& window : HoldAll(windows)) {
        if (!window || &window->GetStyle() != &changed) continue;
        // Both are taken before the recomputation, which overwrites the minimum. A window 200 wide
        // with a minimum of 200 shrinks to 150 when that is the new minimum; one 300 wide stays at
        // 300.
        const EkPoint size = window->size, least = window->minimalSize;
        window->RecomputeMinimalSize();
        // What was as small as it could be stays so when controls become smaller.
        if (window)
            window->SetSizeAndNotify({size.x == least.x ? window->minimalSize.x : window->size.x,
                                      size.y == least.y ? window->minimalSize.y : window->size.y});
    }
}

EkRect EkWindows::GetWorkArea(const EkControl* window) const {
    if (!system) return {};
    if (!window) return system->GetWorkArea(nullptr);
    const EkPoint at = window->GetWindowOrigin(), size = window->GetRoot().GetShownSize();
    // The centre decides for a window that spans two monitors: an origin of 100 and a width of 400
    // give 300.
    const EkPoint center{at.x + size.x / 2, at.y + size.y / 2};
    return system->GetWorkArea(&center);
}

void EkWindows::ForceCursor(EkStdCursor cursor) {
    hasForcedCursor = true;
    forcedCursor = cursor;
    if (input.GetFocusedWindow()) input.GetFocusedWindow()->UpdateHover();
}

void EkWindows::ResetHover() {
    hasForcedCursor = false;
    if (input.GetFocusedWindow()) input.GetFocusedWindow()->UpdateHover();
}

// ---- Pump ----

void EkWindows::Pump() {
    if (!system) return;
    const auto deliver = [] {
        Guarded("EkWindows::Pump", [] { EkEventProcessor::GetGlobal().ProcessAll(); });
    };
    system->ProcessEvents();
    deliver(); // or a timer would show again what the user has just changed
    RunTimers();
    // Delivers what the timers have posted, so that its effects are in the same paint.
    deliver();
    DropResults();
    input.SettleFocus();
    // Goes by index and reads the size anew each time, because painting runs code of controls that
    // may change the list. A window whose last pixels are still on their way keeps its invalid
    // region for a later pump.
    for (size_t i = 0; i < windows.size(); ++i) PaintWindow(*windows[i], false);
    system->Flush();
}

void EkWindows::PumpUntil(const std::function<bool()>& finished) {
    while (!finished()) {
        {
            // Computed while the gate is still held, as it reads the timers. The pause ends with
            // the block, so Pump has the gate again.
            const int wait = GetWaitingTime();
            const GuiPause pause;
            system->WaitForEvents(wait);
        }
        Pump();
    }
}

// ---- Results ----

WindowResult& EkWindows::AwaitResult(EkEventTarget& target, std::function<void(int result)> done) {
    // The list holds pointers, so this reference, which the handler captures, stays valid when the
    // list grows.
    WindowResult& awaited = *results.emplace_back(std::make_unique<WindowResult>());
    awaited.finished.AddHandler(target, [&awaited, done = std::move(done)](EkOnItemParams<int>& end) {
        // While isRunning is set, a Pump called from inside `done` can't delete the result whose
        // handler is still on the stack.
        const struct Running { // also when `done` throws
            explicit Running(WindowResult& result) : result(result) { result.isRunning = true; }
            ~Running() { result.isRunning = false, result.isDelivered = true; }
            WindowResult& result;
        } running(awaited);
        done(end.item);
    });
    return awaited;
}

// Those that were delivered, or whose target has died, and their dialogs.
void EkWindows::DropResults() {
    // Searches from the start after each removal, since deleting a dialog may change `results`.
    for (;;) {
        const auto over = std::ranges::find_if(results, [](const auto& result) {
            return !result->isRunning &&
                   (result->isDelivered || (result->isPosted && !result->finished.WantsEvent({})));
        });
        if (over == results.end()) return;
        // Both the result and the dialog leave their lists before they are destroyed at the end of
        // the round, the dialog first.
        const std::unique_ptr<WindowResult> result = std::move(*over);
        results.erase(over);
        EkWindow* const owner = result->dialog ? result->dialog->GetOwner() : nullptr;
        if (!owner) continue;
        EkList<std::unique_ptr<EkWindow>>& dialogs = owner->GetWindow().dialogs;
        const auto place =
            std::ranges::find(dialogs, result->dialog.Get(), [](const auto& d) { return d.get(); });
        // A window that isn't among its owner's dialogs belongs to somebody else and isn't deleted
        // here.
        if (place == dialogs.end()) continue;
        const std::unique_ptr<EkWindow> dialog = std::move(*place);
        dialogs.erase(place);
    }
}

// ---- Timers ----

void EkWindows::SetTimer(EkControl& control, int interval) {
    Timer* const known = FindTimer(&control);
    if (interval <= 0) {
        if (known) timers.RemoveAt(int(known - timers.data()));
        return;
    }
    const int64_t due = (system ? system->GetTime() : 0) + interval;
    // Keeps isRunning, so that a control which sets its timer anew from OnTimer isn't entered a
    // second time by a nested pump.
    if (known)
        *known = {&control, interval, due, known->isRunning};
    else
        timers.Add({&control, interval, due});
}

EkWindows::Timer* EkWindows::FindTimer(const EkControl* control) {
    const auto known =
        std::find_if(timers.begin(), timers.end(), [&](const Timer& t) { return t.control == control; });
    return known == timers.end() ? nullptr : &*known;
}

void EkWindows::RunTimers() {
    const int64_t now = system->GetTime();
    // Collected first, because OnTimer may add or remove timers and destroy controls. Each timer
    // is therefore looked up again before and after its call.
    std::vector<EkControlPointer> due;
    for (const Timer& timer : timers)
        if (timer.due <= now && !timer.isRunning) due.push_back(timer.control);
    for (const EkControlPointer& control : due) {
        Timer* timer = control ? FindTimer(control) : nullptr;
        if (!timer) continue;
        timer->isRunning = true;
        // Counts from now, so missed ticks aren't made up for: with an interval of 40, a timer due
        // at 1000 and run at 1130 is next due at 1170. Set before OnTimer, so that a SetTimer in
        // there prevails.
        timer->due = now + timer->interval;
        ++runningTimers;
        Guarded("EkWindows::RunTimers", [&] { control->OnTimer(); });
        --runningTimers;
        if (control && (timer = FindTimer(control))) timer->isRunning = false;
    }
}

int EkWindows::GetWaitingTime() const {
    // Waits 50 ms at most. A timer due in 20 ms gives 20, an overdue one 0; a negative value would
    // mean no limit to WaitForEvents.
    int64_t wait = 50;
    for (const Timer& timer : timers) wait = std::min(wait, timer.due - system->GetTime());
    return int(std::max<int64_t>(wait, 0));
}

// ---- Windows on the screen ----

void EkWindows::ShowWindow(EkWindow& window) {
    system->ShowWindow(*window.GetWindow().system);
    window.GetWindow().visible = true;
    window.Invalidate();
    helper.SetActive(true);
}

void EkWindows::HideWindow(EkWindow& window) {
    if (!window.GetWindow().visible) return;
    SystemWindow& shown = *window.GetWindow().system;
    system->HideWindow(shown);
    window.GetWindow().visible = false;
    // A freed bitmap no longer matches the window's size, so the first paint after showing it
    // again makes a new one and paints everything.
    shown.bitmap.Free();
    shown.invalid.Clear();
    input.OnWindowHidden(window);
    helper.SetActive(
        std::any_of(windows.begin(), windows.end(), [](EkWindow* w) { return w->IsWindowVisible(); }));
}

// Timers show what they changed at the end of the pump, together.
void EkWindows::UpdateWindow(EkWindow& window) {
    if (runningTimers > 0) return;
    PaintWindow(window, true);
    system->Flush();
}

void EkWindows::PaintWindow(EkWindow& control, bool wait) {
    SystemWindow& window = *control.GetWindow().system;
    // When it returns here the invalid region is kept, so nothing is lost. isPainting stops a
    // paint that is asked for from within a paint.
    if (!control.GetWindow().visible || !control.GetWindow().laidOut || window.invalid.IsEmpty() ||
        window.isPainting || !system->CanShowPixels(window, wait))
        return;
    const EkControlPointer self(control);
    window.isPainting = true;
    Guarded("EkWindows::PaintWindow", [&] {
        const EkPoint size = control.visibleRect.GetSize();
        if (window.bitmap.GetArea().GetSize() != size) {
            window.bitmap.CreateShared(size.x, size.y);
            EkRenderer::InvalidateArea(control, control.visibleRect);
            window.invalid.Add(window.bitmap.GetArea());
        }
        // Empties `invalid` before painting, so that what controls invalidate meanwhile is left
        // for the next paint.
        window.painted = std::exchange(window.invalid, {});
        DirtyRegion painted;
        control.CollectDirtyRects(painted);
        control.PaintTree();
        if (self) system->ShowPixels(window, window.painted);
    });
    // Painting may have destroyed the control, and `window` with it, so neither is touched unless
    // `self` still holds.
    if (self) window.isPainting = false;
}

bool EkWindows::CopyWindowBitmap(EkWindow& window, EkBitmap& target) {
    // Brings the bitmap up to date first, so that the copy has the pending changes too.
    window.RepaintNow();
    target = window.GetWindow().system->bitmap;
    target.SetAlpha(255);
    return true;
}
