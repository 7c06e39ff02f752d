/*
 * Connects a root control with a window of the system and takes it through showing, closing and
 * moving, along with the windows it owns. A close request passes QueryClose and Close and reaches
 * CloseWindow, which goes on to EndModal for a modal window and to CloseAndNotify for others. The
 * flags shownAsWindow and shownModeless and the chain of owners decide what is modal and which
 * window it blocks. Handlers run on the way may destroy the control, which is why `self` is
 * checked before members are used again.
 */
#include "graphics/EkAlphaMask.h"
#include "gui/EkLayout.h"
#include "gui/EkRenderer.h"
#include "gui/EkStyle.h"
#include "gui/EkWindows.h"

// Roots as windows on the screen: creating, showing, closing and modal display.

namespace {

EkWindowSystem& GetSystem() { return *EkWindows::Get().GetSystem(); }

} // namespace

void EkControl::CreateTopLevelWindow(EkControl* owner, const EkString& title, bool application, EkPoint at,
                                     EkPoint firstSize) {
    window->lock = std::make_unique<EkERWLock>();
    if (owner && owner->GetWindow().style) SetStyle(owner->GetWindow().style);
    if (controlType == EkControlType::Empty || controlType == EkControlType::NoBackground ||
        controlType == EkControlType::Control)
        controlType = EkControlType::Window;
    if (captionType == EkCaptionType::None) captionType = EkCaptionType::Large;
    caption = title;
    tabStop = false;
    position = at;
    // The first size is given unscaled, the position in pixels of the screen. Neither side gets
    // below 1.
    size = {std::max(ScaleX(firstSize.x), 1), std::max(ScaleY(firstSize.y), 1)};
    window->system = GetSystem().CreateSystemWindow(*this);
    window->system->application = application;
    window->system->rect = EkRect::FromSize(at.x, at.y, size.x, size.y);
    SetOwner(owner);
    EkWindows::Get().windows.Add(this);
    AddToHookList();
    window->closeRequest.AddHandler(*this, &EkControl::OnCloseButton);
}

void EkControl::SetOwner(EkControl* control) {
    // Any control inside the owner will do, as its root is what counts. Null takes the window away
    // from its present owner, and it keeps its style then.
    EkControl* const owner = control ? control->root : nullptr;
    if (owner == window->owner) return;
    if (window->owner) std::erase(window->owner->window->ownedWindows, this);
    window->owner = owner;
    if (!owner) return;
    owner->window->ownedWindows.Add(this);
    SetStyleFrom(owner);
}

void EkControl::EmbedInSystemWindow(uintptr_t host) {
    EkWindows::Get().HideWindow(*this);
    // From here on IsEmbedded is true, and SetWindowPosition, Maximize and Minimize leave the
    // window alone.
    window->system->host = host;
}

bool EkControl::IsEmbedded() const { return GetWindow().system && GetWindow().system->host; }

// ---- Showing and hiding ----

void EkControl::Show() {
    const EkControlPointer self(*this);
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
    // Hide leaves `shown` set and HideAndReturn clears it. So windows that went away with their
    // owner come back with it, and those that were closed don't.
    for (const EkControlPointer& owned : HoldAll(window->ownedWindows))
        if (owned && owned->window->shown) owned->Show();
}

void EkControl::Hide() {
    if (!IsRoot()) return SetVisible(false);
    // Whoever waits for its result must not wait for ever.
    if (IsShownModal()) return EndModal(2);
    const EkControlPointer self(*this);
    for (const EkControlPointer& owned : HoldAll(window->ownedWindows))
        if (owned) owned->Hide();
    if (!self) return;
    // With saveStateOnResult, a window that ends with 2, as from Close, is hidden without saving
    // its state. EndModal and CloseWindow store the result before they hide, so it is known here.
    const int result = window->modalResult;
    if (visible && window->autoSaveState && (!window->saveStateOnResult || result == 0 || result == 1))
        SaveWindowState();
    EkWindows::Get().HideWindow(*this);
    if (!visible) return;
    CancelMouseTracking();
    if (!self) return;
    Change(visible, false);
    NotifyHidden();
}

void EkControl::CloseAndNotify() {
    const EkControlPointer self(*this);
    for (const EkControlPointer& owned : HoldAll(window->ownedWindows))
        if (owned) owned->CloseAndNotify();
    // A modal window reports its end by `finished`, any other by the close event.
    if (!self || !visible) return;
    if (IsShownModal()) return EndModal(2);
    HideAndReturn();
    if (self) SendCloseEvent();
}

// The owner gets the keyboard, unless the user has gone to another program's window.
void EkControl::HideAndReturn() {
    const EkControlPointer self(*this), owner = window->owner;
    // Asked before hiding, which can take the focus away.
    const bool hadFocus = EkWindows::Get().GetInput().GetFocusedWindow();
    // Cleared first, since Hide would otherwise find a modal window and call EndModal, which leads
    // back here.
    window->shownAsWindow = window->shown = false;
    Hide();
    if (owner && hadFocus) owner->Activate();
}

void EkControl::CloseWindow(int result) {
    if (IsShownModal()) return EndModal(result);
    // A window that was shown by Show alone has no result to keep.
    if (window->shownAsWindow) window->modalResult = result;
    CloseAndNotify();
}

void EkControl::Close() {
    const EkControlPointer self(*this);
    for (const EkControlPointer& owned : HoldAll(window->ownedWindows))
        if (owned) owned->Close();
    if (self) CloseWindow(2);
}

void EkControl::RequestClose() { window->closeRequest.Post({this}); }

void EkControl::OnCloseButton() {
    const EkControlPointer self(*this);
    if (QueryClose() && self) root->Close();
}

// ---- Modal display ----

void EkControl::ShowWithResult(EkControl* owner, bool modeless) {
    const EkControlPointer self(*this);
    SetOwner(owner);
    window->shownAsWindow = true;
    window->shownModeless = modeless;
    // A result from an earlier display must not count for this one.
    window->modalResult = 0;
    Show();
    if (self) Activate();
}

int EkControl::ShowModal(EkControl* owner) {
    const EkControlPointer self(*this);
    ShowWithResult(owner, false);
    EkWindows::Get().PumpUntil([&] { return !self || !IsShownModal(); });
    // A window destroyed while it was shown gives 2, the same as one that was closed by Close.
    return self ? window->modalResult : 2;
}

void EkControl::ShowBlocking(EkControl* owner, EkEventTarget& target, std::function<void(int result)> done) {
    // Returns without waiting, unlike ShowModal; `done` gets the result once the window has ended.
    // The handler is in place before the window shows.
    window->finished.AddHandler(target, [&target, done = std::move(done)](EkOnItemParams<int>& end) {
        // First, since `done` may show the window again.
        static_cast<EkControl*>(end.sender)->window->finished.RemoveTarget(target);
        done(end.item);
    });
    ShowWithResult(owner, false);
}

void EkControl::ShowModeless(EkControl* owner) { ShowWithResult(owner, true); }

bool EkControl::IsShownModal() const { return window->shownAsWindow && !window->shownModeless; }

void EkControl::EndModal(int result) {
    const EkControlPointer self(*this);
    window->modalResult = result;
    HideAndReturn();
    if (self) window->finished.Post({this, result});
}

// Searches all levels of owned windows, since a modal window can belong to one that isn't modal
// itself.
EkControl* EkControl::FindModalOwned() const {
    for (EkControl* const owned : GetWindow().ownedWindows) {
        if (owned->IsShownModal() && owned->IsShown()) return owned;
        if (EkControl* const deeper = owned->FindModalOwned()) return deeper;
    }
    return nullptr;
}

EkControl* EkControl::FindTopModal() const {
    // Follows the chain to its end: if a modal window has opened another modal one, the inner one
    // is the answer.
    EkControl* top = FindModalOwned();
    while (EkControl* const next = top ? top->FindModalOwned() : nullptr) top = next;
    return top;
}

EkControl* EkControl::GetBlockingModalWindow() const {
    // Climbs to the nearest modal window or the outermost owner and looks below it. If a main
    // window owns a modeless palette and a modal dialog, the palette climbs to the main window and
    // finds the dialog. The dialog stops at itself and is blocked only by modal windows of its
    // own.
    const EkControl* control = root;
    while (!control->IsShownModal() && control->window->owner) control = control->window->owner;
    return control->FindTopModal();
}

void EkControl::Activate() {
    EkControl* const blocking = GetBlockingModalWindow();
    // Activating a blocked window brings the one that blocks it to the front instead.
    const EkControlPointer front = blocking ? blocking : root;
    if (!front->window->visible) return;
    EkWindows::Get().GetInput().OnWindowActivated(*front);
    if (front) GetSystem().ActivateWindow(*front->window->system);
}

// ---- Place on the screen ----

void EkControl::SetWindowPosition(EkPoint at) {
    const EkPoint shown = GetShownSize();
    if (!IsEmbedded()) SetWindowRect(EkRect::FromSize(at.x, at.y, shown.x, shown.y));
}

void EkControl::SetWindowRect(const EkRect& rect) {
    const EkControlPointer self(*this);
    Change(position, rect.GetPosition());
    SetSize(rect.GetSize());
    if (!self || !window->system) return;
    // SetSize may have settled on another size than asked for, so the system gets `size`. For a
    // collapsed window that isn't what is shown, and the rectangle counts.
    const EkPoint shown = collapsed ? rect.GetSize() : size;
    GetSystem().SetWindowRect(*window->system, EkRect::FromSize(rect.x1, rect.y1, shown.x, shown.y));
}

void EkControl::ReadWindowRect(bool withSize) {
    const EkRect rect = GetSystem().GetWindowRect(*window->system);
    const EkPoint shown = rect.GetSize();
    Change(position, rect.GetPosition());
    if (!withSize) return;
    // The system's size of a collapsed window says nothing about its full size and goes to
    // collapsedSize.
    if (!collapsed)
        SetSizeAndNotify({std::max(shown.x, minimalSize.x), std::max(shown.y, minimalSize.y)});
    else if (collapsedSize != shown)
        Change(collapsedSize, shown);
    else
        return;
    Refresh();
}

void EkControl::SetPositionOnScreen(EkPoint at) {
    const EkRect area = GetSystem().GetWorkArea(&at);
    const EkPoint shown = GetShownSize();
    // On an area from 0 to 1919, a window 400 wide asked to 1800 goes to 1520. One 2000 wide would
    // get -80, and the outer maximum puts it at 0, so its left and top edges stay in view.
    SetWindowPosition({std::max(std::min(at.x, area.x2 - shown.x + 1), area.x1),
                       std::max(std::min(at.y, area.y2 - shown.y + 1), area.y1)});
}

void EkControl::CenterOnScreen() {
    if (!window->system) return;
    const EkRect area = EkWindows::Get().GetWorkArea(window->owner);
    const EkPoint shown = GetShownSize();
    SetWindowPosition({(area.x1 + area.x2) / 2 - shown.x / 2, (area.y1 + area.y2) / 2 - shown.y / 2});
}

bool EkControl::IsMaximized() const { return GetWindow().system && GetWindow().system->maximized; }
bool EkControl::CanMoveWindow() const { return GetWindow().movable && !IsEmbedded(); }

bool EkControl::CanMinimize() const {
    // Goes up through the owners for as long as windows are shown with a result, because Minimize
    // may take owners along. An embedded one among them prevents it.
    for (const EkControl* control = root; control; control = control->window->owner) {
        if (control->IsEmbedded()) return false;
        if (!control->window->shownAsWindow) break;
    }
    return true;
}

void EkControl::Maximize() {
    if (!(window->resizableX || window->resizableY) || IsMaximized() || IsEmbedded()) return;
    StopDragging();
    SystemWindow& system = *window->system;
    // Kept before the window grows, for Restore to go back to.
    system.restoredRect = GetSystem().GetWindowRect(system);
    system.maximized = true;
    SetWindowRect(EkWindows::Get().GetWorkArea(this));
}

void EkControl::Restore() {
    if (!(window->resizableX || window->resizableY)) return;
    StopDragging();
    SystemWindow& system = *window->system;
    const bool wasMaximized = std::exchange(system.maximized, false);
    if (!GetSystem().RestoreMinimized(system) && wasMaximized && !system.restoredRect.IsEmpty())
        SetWindowRect(system.restoredRect);
}

void EkControl::Minimize() {
    if (!CanMinimize()) return;
    StopDragging();
    // A modal window takes its owner down with it, and so on up to the first window that isn't
    // modal.
    for (EkControl* control = this; control; control = control->window->owner) {
        GetSystem().Minimize(*control->window->system);
        if (!control->IsShownModal()) break;
    }
}

void EkControl::ToggleMaximize() { IsMaximized() ? Restore() : Maximize(); }

void EkControl::ProcessMessages() { EkWindows::Get().Pump(); }

// ---- Style ----

void EkControl::SetStyle(EkStyle* style) {
    if (style == GetWindow().style) return;
    // Has to come before the change: the data is released through GetStyle, which must still be
    // the style that prepared it.
    root->ReleaseStyleData();
    GetWindow().style = style;
    root->RecomputeMinimalSize();
}

void EkControl::SetStyleFrom(const EkControl* other) {
    if (other) SetStyle(other->GetWindow().style);
}

void EkControl::ReleaseStyleData() {
    if (!std::exchange(stylePrepared, false)) return;
    EkRenderer::ReleaseControl(*this);
    GetStyle().ReleaseControl(*this);
    for (EkControl* const child : children) child->ReleaseStyleData();
}
