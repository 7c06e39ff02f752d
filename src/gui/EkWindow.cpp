/*
 * Carries a root control through its life as a window on the screen: creation, showing, closing
 * with a result, and placing. Show reads the system's rectangle, lays the tree out and only then
 * puts the window up. Closing leads through CloseWithResult or EndModal to HideAndReturn and Hide,
 * and PostResult tells whoever waits. Calls on the way can destroy the window, so methods hold a
 * pointer to it and test that before they go on.
 */
#include "gui/EkWindow.h"
#include "graphics/EkAlphaMask.h"
#include "gui/EkLayout.h"
#include "gui/EkRenderer.h"
#include "gui/EkStyle.h"
#include "gui/EkWindows.h"

// Roots as windows on the screen: creating, showing, closing and modal display.

namespace {

EkWindowSystem& GetSystem() { return *EkWindows::Get().GetSystem(); }

} // namespace

EkWindow::EkWindow(EkControl* owner, EkString id, const EkString& title, bool application, EkPoint at,
                   EkPoint firstSize)
    : EkControl(nullptr, std::move(id)) {
    window->lock = std::make_unique<EkERWLock>();
    if (owner && owner->GetWindow().style) SetStyle(owner->GetWindow().style);
    controlType = EkControlType::Window;
    captionType = EkCaptionType::Large;
    caption = title;
    tabStop = false;
    position = at;
    size = {std::max(ScaleX(firstSize.x), 1), std::max(ScaleY(firstSize.y), 1)};
    window->system = GetSystem().CreateSystemWindow(*this);
    window->system->application = application;
    window->system->rect = EkRect::FromSize(at.x, at.y, size.x, size.y);
    SetOwner(owner);
    EkWindows::Get().windows.Add(this);
    AddToHookList();
    window->closeRequest.AddHandler(*this, &EkWindow::OnCloseButton);
}

EkWindow::~EkWindow() {
    window->isEnding = true;
    { const EkList<std::unique_ptr<EkWindow>> dialogs = std::exchange(window->dialogs, {}); }
    // SetOwner takes the window off this list, so every pass shortens it, whatever Close does with
    // the window.
    while (!window->ownedWindows.empty()) {
        EkWindow* const owned = window->ownedWindows.back();
        owned->SetOwner(nullptr);
        owned->Close();
    }
    if (window->visible) CloseAndNotify();
    PostResult(2);
    // Whoever points here must not find half a window.
    DestroyTree();
    SetOwner(nullptr);
    std::erase(EkWindows::Get().windows, this);
}

void EkWindow::SetOwner(EkControl* control) {
    // Windows are owned by windows, so any control stands for its root. Null ends the ownership
    // and keeps the style.
    EkWindow* const owner = control ? &control->GetRoot() : nullptr;
    if (owner == window->owner) return;
    if (window->owner) std::erase(window->owner->window->ownedWindows, this);
    window->owner = owner;
    if (!owner) return;
    owner->window->ownedWindows.Add(this);
    SetStyleFrom(owner);
}

void EkWindow::EmbedInSystemWindow(uintptr_t host) {
    EkWindows::Get().HideWindow(*this);
    // From here on IsEmbedded holds, and SetWindowPosition, Maximize, Minimize and the close
    // button have no effect.
    window->system->host = host;
}

bool EkWindow::IsEmbedded() const { return GetWindow().system && GetWindow().system->host; }

bool EkWindow::IsHostShown() const {
    return IsEmbedded() && EkWindows::Get().GetSystem()->IsHostShown(*GetWindow().system);
}

// ---- Showing and hiding ----

void EkWindow::Show() {
    const EkControlPointer self(*this);
    // `shown` is the wish, `visible` the state: an owned window can keep the wish while its owner
    // is hidden, and the loop below brings back those that have it.
    window->shown = true;
    Change(visible, true);
    {
        const EkLayoutStateGuard guard(*this);
        ReadWindowRect(true);
    }
    if (!self) return;
    PrepareWindowLayout();
    if (self && !window->focused) CanTakeFocus() ? SetFocus() : FocusNext();
    if (!self) return;
    EkWindows::Get().ShowWindow(*this);
    for (const EkWindowPointer& owned : HoldAll(window->ownedWindows))
        if (owned && owned->window->shown) owned->Show();
}

// For a modal window EndModal clears the modal state and comes back here, so the second call runs
// through to the end.
void EkWindow::Hide() {
    // Whoever waits for its result must not wait for ever.
    if (IsShownModal()) return EndModal(2);
    const EkControlPointer self(*this);
    for (const EkWindowPointer& owned : HoldAll(window->ownedWindows))
        if (owned) owned->Hide();
    if (!self) return;
    const int result = window->modalResult;
    // With saveStateOnResult, a window that ends with 2 leaves the saved state as it was; 0, which
    // is no result yet, and 1 save it.
    if (visible && window->autoSaveState && (!window->saveStateOnResult || result == 0 || result == 1))
        SaveWindowState();
    EkWindows::Get().HideWindow(*this);
    if (!visible) return;
    CancelMouseTracking();
    if (!self) return;
    Change(visible, false);
    NotifyHidden();
}

void EkWindow::CloseAndNotify() { CloseWithResult(2); }

void EkWindow::CloseWithResult(int result) {
    const EkControlPointer self(*this);
    for (const EkWindowPointer& owned : HoldAll(window->ownedWindows))
        if (owned) owned->CloseAndNotify();
    if (!self) return;
    if (visible && IsShownModal()) return EndModal(result);
    const bool wasVisible = visible;
    if (visible) HideAndReturn();
    if (!self) return;
    window->shownAsWindow = window->shown = false; // it would come back with its owner
    PostResult(result);
    if (wasVisible) SendCloseEvent();
}

// The owner gets the keyboard, unless the user has gone to another program's window. It gets it first: a
// window manager gives the focus of a window that vanishes to one of its own choice.
void EkWindow::HideAndReturn() {
    const EkControlPointer self(*this);
    // Must come first: while the window counts as modal, Activate on the owner would lead back to
    // it, and Hide would call EndModal again.
    window->shownAsWindow = window->shown = false;
    if (window->owner && EkWindows::Get().GetInput().GetFocusedWindow()) window->owner->Activate();
    if (self) Hide();
}

void EkWindow::CloseWindow(int result) {
    if (IsShownModal()) return EndModal(result);
    // Only a modeless window gets this far; Hide reads the result to decide whether to save the
    // state.
    if (window->shownAsWindow) window->modalResult = result;
    CloseWithResult(result);
}

void EkWindow::Close() {
    const EkControlPointer self(*this);
    for (const EkWindowPointer& owned : HoldAll(window->ownedWindows))
        if (owned) owned->Close();
    if (self) CloseWindow(2);
}

void EkWindow::RequestClose() { window->closeRequest.Post({this}); }

void EkWindow::OnCloseButton() {
    if (IsEmbedded()) return; // the host closes its window
    const auto& ask = EkWindows::Get().askToClose;
    // The handler decides in place of QueryClose, and closing is up to it.
    if (window->askBeforeClose && ask) return ask(*this);
    const EkControlPointer self(*this);
    if (QueryClose() && self) Close();
}

// ---- Modal display ----

void EkWindow::ShowWithResult(EkControl* owner, bool modeless) {
    const EkControlPointer self(*this);
    SetOwner(owner);
    window->shownAsWindow = true;
    window->shownModeless = modeless;
    window->modalResult = 0;
    Show();
    if (self) Activate();
}

int EkWindow::ShowModal(EkControl* owner) {
    const EkControlPointer self(*this);
    ShowWithResult(owner, false);
    // EndModal stores the result before it clears the modal state, so it is there when the loop
    // ends. A window destroyed meanwhile counts as 2.
    EkWindows::Get().PumpUntil([&] { return !self || !IsShownModal(); });
    return self ? window->modalResult : 2;
}

void EkWindow::ShowBlocking(EkControl* owner, EkEventTarget& target, Done done) {
    // The window is modal, but the call does not wait: `done` gets the result. It is registered
    // first, so that a window closed while it is being shown still reports.
    AwaitResult(target, std::move(done), false);
    ShowWithResult(owner, false);
}

void EkWindow::ShowModeless(EkControl* owner) { ShowWithResult(owner, true); }

void EkWindow::ShowModeless(EkControl* owner, EkEventTarget& target, Done done) {
    AwaitResult(target, std::move(done), false);
    ShowModeless(owner);
}

void EkWindow::AwaitResult(EkEventTarget& target, Done done, bool isKept) {
    PostResult(2); // to whoever still waits for an earlier showing
    window->result = &EkWindows::Get().AwaitResult(target, std::move(done));
    if (isKept) window->result->dialog = this;
}

// To whoever waits, once.
void EkWindow::PostResult(int result) {
    // The pointer is cleared before Post, so a second result, such as the one from the destructor,
    // reaches nobody.
    if (WindowResult* const waiting = std::exchange(window->result, nullptr)) waiting->Post(result);
}

bool EkWindow::IsShownModal() const { return window->shownAsWindow && !window->shownModeless; }

void EkWindow::EndModal(int result) {
    const EkControlPointer self(*this);
    window->modalResult = result;
    HideAndReturn();
    if (self) PostResult(result);
}

EkWindow* EkWindow::FindModalOwned() const {
    for (EkWindow* const owned : GetWindow().ownedWindows) {
        if (owned->IsShownModal() && owned->IsShown()) return owned;
        if (EkWindow* const deeper = owned->FindModalOwned()) return deeper;
    }
    return nullptr;
}

EkWindow* EkWindow::FindTopModal() const {
    // Dialogs can stand on dialogs: when A owns modal B and B owns modal C, the result for A is C.
    EkWindow* top = FindModalOwned();
    while (EkWindow* const next = top ? top->FindModalOwned() : nullptr) top = next;
    return top;
}

EkWindow* EkWindow::GetBlockingModalWindow() const {
    // Goes up to the nearest modal window or the last owner, then down again. With a main window
    // that owns a tool window and a modal dialog, the tool window is blocked by the dialog; the
    // dialog, with nothing modal below it, is not blocked.
    const EkWindow* outermost = this;
    while (!outermost->IsShownModal() && outermost->window->owner) outermost = outermost->window->owner;
    return outermost->FindTopModal();
}

void EkWindow::Activate() {
    EkWindow* const blocking = GetBlockingModalWindow();
    // A blocked window brings the dialog in its way to the front instead.
    const EkWindowPointer front = blocking ? blocking : this;
    if (!front->window->visible) return;
    EkWindows::Get().GetInput().OnWindowActivated(*front);
    if (front) GetSystem().ActivateWindow(*front->window->system);
}

// ---- Place on the screen ----

void EkWindow::PrepareWindowLayout() {
    window->laidOut = false;
    // The saved state is read once, before measuring; showing the window again does not load it
    // anew.
    if (window->autoSaveState && !std::exchange(window->stateLoaded, true)) LoadWindowState();
    {
        const EkSynchronizationGuard guard(GetLock(), EkERWLock::Write);
        MeasureWindow();
        window->laidOut = true;
        ArrangeTree();
    }
    if (window->system) {
        EkAlphaMask shape;
        GetStyle().GetWindowShape(*this, shape);
        constexpr int leastCoverage = 100;
        EkWindows::Get().GetSystem()->SetWindowRegion(*window->system, shape.ToRegion(leastCoverage));
    }
    // The request is used up even when a restored position wins.
    if (std::exchange(window->moveToScreenCenter, false) && !window->positionRestored) CenterOnScreen();
    Invalidate();
    UpdateHover();
}

void EkWindow::MeasureWindow() {
    if (collapsed) collapsedSize = GetStyle().GetCaptionArea(*this);
    if (!std::exchange(window->adaptedSizesValid, true)) UpdateAdaptedSizes();
    if (!autoDetectMinimalSize || window->minimalSizeComputed) return;
    ApplyDefaultSizes();
    ComputeMinimalSize();
    window->minimalSizeComputed = true;
    // A window whose contents do not stretch in a direction cannot be resized in it; if they
    // stretch in neither, Maximize refuses.
    const int flags = GetPlasticFlags();
    window->resizableX = flags & StretchesX;
    window->resizableY = flags & StretchesY;
}

void EkWindow::SetWindowPosition(EkPoint at) {
    const EkPoint shown = GetShownSize();
    if (!IsEmbedded()) SetWindowRect(EkRect::FromSize(at.x, at.y, shown.x, shown.y));
}

void EkWindow::SetWindowRect(const EkRect& rect) {
    const EkControlPointer self(*this);
    Change(position, rect.GetPosition());
    SetSize(rect.GetSize());
    if (!self || !window->system) return;
    // The system gets `size` as SetSize has left it, not the given one; a collapsed window takes
    // the given one.
    const EkPoint shown = collapsed ? rect.GetSize() : size;
    GetSystem().SetWindowRect(*window->system, EkRect::FromSize(rect.x1, rect.y1, shown.x, shown.y));
}

void EkWindow::ReadWindowRect(bool withSize) {
    const EkRect rect = GetSystem().GetWindowRect(*window->system);
    const EkPoint shown = rect.GetSize();
    Change(position, rect.GetPosition());
    if (!withSize) return;
    // The system's window may be smaller than the minimum: 150 wide with a minimum of 200 becomes
    // 200. When collapsed, `size` is left alone and only collapsedSize follows.
    if (!collapsed)
        SetSizeAndNotify({std::max(shown.x, minimalSize.x), std::max(shown.y, minimalSize.y)});
    else if (collapsedSize != shown)
        Change(collapsedSize, shown);
    else
        return;
    Refresh();
}

void EkWindow::SetPositionOnScreen(EkPoint at) {
    const EkRect area = GetSystem().GetWorkArea(&at);
    const EkPoint shown = GetShownSize();
    // Both edges count, hence the + 1: 400 wide in 0..1919 goes no further than 1520. If the
    // window is larger than the area, the start wins and its top left corner stays in view.
    SetWindowPosition({std::max(std::min(at.x, area.x2 - shown.x + 1), area.x1),
                       std::max(std::min(at.y, area.y2 - shown.y + 1), area.y1)});
}

void EkWindow::CenterOnScreen() {
    if (!window->system) return;
    const EkRect area = EkWindows::Get().GetWorkArea(window->owner);
    const EkPoint shown = GetShownSize();
    SetWindowPosition({(area.x1 + area.x2) / 2 - shown.x / 2, (area.y1 + area.y2) / 2 - shown.y / 2});
}

bool EkWindow::IsMaximized() const { return GetWindow().system && GetWindow().system->maximized; }
bool EkWindow::CanMoveWindow() const { return GetWindow().movable && !IsEmbedded(); }

bool EkWindow::CanMinimize() const {
    // One embedded window on the way up the owners is enough to forbid it; the way ends at the
    // first window that was not shown through ShowWithResult.
    for (const EkWindow* control = this; control; control = control->window->owner) {
        if (control->IsEmbedded()) return false;
        if (!control->window->shownAsWindow) break;
    }
    return true;
}

void EkWindow::Maximize() {
    if (!(window->resizableX || window->resizableY) || IsMaximized() || IsEmbedded()) return;
    StopDragging();
    SystemWindow& system = *window->system;
    // Read before the rectangle changes, for Restore.
    system.restoredRect = GetSystem().GetWindowRect(system);
    system.maximized = true;
    SetWindowRect(EkWindows::Get().GetWorkArea(this));
}

void EkWindow::Restore() {
    if (!(window->resizableX || window->resizableY)) return;
    StopDragging();
    SystemWindow& system = *window->system;
    const bool wasMaximized = std::exchange(system.maximized, false);
    if (!GetSystem().RestoreMinimized(system) && wasMaximized && !system.restoredRect.IsEmpty())
        SetWindowRect(system.restoredRect);
}

void EkWindow::Minimize() {
    if (!CanMinimize()) return;
    StopDragging();
    for (EkWindow* control = this; control; control = control->window->owner) {
        GetSystem().Minimize(*control->window->system);
        // A modal window takes its owner along, up to the first that is not modal.
        if (!control->IsShownModal()) break;
    }
}

void EkWindow::ToggleMaximize() { IsMaximized() ? Restore() : Maximize(); }
