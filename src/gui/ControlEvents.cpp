/*
 * Takes events down the control tree and back up until one control handles them. Mouse events
 * follow the capture or the place of the cursor, keys follow the focus, and other events stay with
 * the control they were sent to. On the way down the style and each control on the path may
 * preview an event; on the way back EndDispatch offers what is left to shortcuts and, at the root,
 * to the window's hooks. Focus, capture and the chain of hovered children decide the next path,
 * and handlers can change them in the middle of a dispatch.
 */
#include "gui/EkStyle.h"
#include "gui/EkWindow.h"
#include "gui/EkWindows.h"

// How events travel through a tree of controls, and the focus. Handlers may destroy anything, so after each
// of them `self` tells whether this control still lives. An event whose control is gone counts as handled.

using Event = EkSystemEvent;

namespace {

// 1 left, 2 right, 4 middle; 0 for events without a button.
int GetButton(Event::Type type) { return type <= Event::MiddleDoubleClick ? 1 << type % 3 : 0; }
// This and GetButton rest on the order of the event types: left, right and middle follow each
// other in groups of three, so the remainder by 3 names the button and a range check finds the
// releases.
bool IsButtonUp(Event::Type type) { return type >= Event::LeftButtonUp && type <= Event::MiddleButtonUp; }

} // namespace

bool EkControl::DispatchSystemEvent(const Event& event) {
    const EkControlPointer self(*this);
    // Entering and leaving concern one control alone.
    const bool handled = event.type <= Event::MouseWheel ? DispatchByPlace(event) : DispatchByFocus(event);
    // A child calls this too before it returns to its parent, so leftovers are offered from the
    // innermost control outwards.
    return handled || !self || EndDispatch(event);
}

bool EkControl::DispatchByPlace(const Event& event) {
    const EkControlPointer self(*this), child = GetChildAt(event.position);
    // Hover is brought up to date before the event goes on, so a control gets its MouseEnter ahead
    // of the first mouse event it handles.
    TrackMouseOver(event.position, child);
    if (!self || GetStyle().PreviewSystemEvent(*this, event) || !self) return true;
    if (PreviewSystemEvent(child, event) || !self) return false;
    // While a control below has the capture, the event goes towards it wherever the cursor is, and
    // this control doesn't handle it itself.
    if (EkControl* const capturing = GetChildTowards(GetWindow().captured))
        return capturing->DispatchSystemEvent(event);

    // If this control holds the capture itself, its children get nothing, even with the cursor
    // above them.
    const bool passOn =
        child && child->focusable && child->IsEnabledInTree() && child->IsShown() && !HoldsCapture();
    // A child that returns false leaves the event to this control, so mouse events climb until one
    // handles them.
    if ((passOn && child->DispatchSystemEvent(event)) || !self) return true;
    // A control never sees a button go up that didn't go down on it.
    const bool isMine = !IsButtonUp(event.type) || heldButtons & GetButton(event.type);
    const bool handled = isMine && HandleHere(event);
    // If the event was passed on, the child has already set the cursor for its own place.
    if (self && !passOn) UpdateCursor(event.position - windowPosition);
    return handled;
}

bool EkControl::DispatchByFocus(const Event& event) {
    const EkControlPointer self(*this);
    if (GetStyle().PreviewSystemEvent(*this, event) || !self) return true;
    if (!event.IsKey()) return HandleHere(event);
    if (PreviewSystemEvent(GetChildTowards(GetWindow().focused), event) || !self) return true;
    // Looked up again, since the preview may have moved the focus.
    EkControl* const next = GetChildTowards(GetWindow().focused);
    // Unlike a mouse event, a key that the focused control leaves alone isn't handled by its
    // parents in HandleHere. They see it just in their previews and, through EndDispatch, as
    // unhandled shortcuts.
    return next ? next->DispatchSystemEvent(event) : HandleHere(event);
}

bool EkControl::HandleHere(const Event& event) {
    const EkControlPointer self(*this);
    PreHandleSystemEvent(event);
    // If the preparation has destroyed the control, OnSystemEvent must not run any more, and the
    // event counts as handled.
    const bool handled = !self || OnSystemEvent(event);
    if (self) PostHandleSystemEvent(event);
    return handled || !self;
}

// What happens to an event that this control and those below it left alone.
bool EkControl::EndDispatch(const Event& event) {
    const EkControlPointer self(*this);
    bool handled = false;
    if (event.type == Event::KeyDown)
        handled = OnKeyboardShortcut.PostKeyDown(*this, EkOnKeyboardShortcut::Unhandled, event);
    if (event.type == Event::KeyUp)
        handled = OnKeyboardShortcut.MatchesKeyUp(EkOnKeyboardShortcut::Unhandled, event);
    if (IsRoot()) {
        // The loop runs over a copy of held pointers, so a hook may change the list or destroy
        // another hook, whose pointer is then null and is skipped.
        for (const EkControlPointer& hook : HoldAll(window->hooks)) {
            if (handled) break;
            handled = hook && hook->OnWindowEvent(event);
            if (!self) return true;
        }
        if (window->helpOnF1 && event.type == Event::KeyDown && event.key == EkKey::F1) {
            EkControl& pointedAt = GetControlAt(event.position);
            pointedAt.ShowHelp(pointedAt);
            if (!self) return true;
        }
    }
    return handled || (event.IsButtonDown() && !staysEnabled && GetWindow().captionMovesWindow);
}

void EkControl::PreHandleSystemEvent(const Event& event) {
    const EkControlPointer self(*this);
    // The focus moves before the button is noted and the mouse captured, and its handlers may
    // destroy this control.
    if (event.IsButtonDown()) SetFocus();
    if (!self) return;
    const int button = GetButton(event.type);
    if (button && !IsButtonUp(event.type)) {
        if (event.type == Event::LeftButtonDown && pressable &&
            areaRect.Contains(event.position - windowPosition))
            OnPress.Post({this, event.position.x, event.position.y});
        heldButtons |= uint8_t(button);
        if (event.type != Event::LeftButtonDown || !noCaptureOnLeftDown) CaptureMouse();
        if (!self) return;
    }
    const bool changesLook = event.type == Event::FocusGained || event.type == Event::FocusLost ||
                             (hoverHighlight && (button || event.type == Event::MouseEnter));
    if (changesLook && !passive) Invalidate();
    if (event.type == Event::WindowFocus && IsRoot()) {
        Change(window->hasFocus, event.gained);
        if (event.gained) UpdateHover();
    }
}

void EkControl::PostHandleSystemEvent(const Event& event) {
    // Forgetting the buttons here means that a release which arrives after the mouse has left is
    // ignored by DispatchByPlace.
    if (event.type == Event::MouseLeave) heldButtons = 0;
    if (IsButtonUp(event.type)) {
        heldButtons &= uint8_t(~GetButton(event.type));
        // The capture lasts until the last button is up. With left (1) and right (2) held,
        // `heldButtons` is 3; releasing left leaves 2 and the capture stays.
        if (!heldButtons) ReleaseMouse();
    }
    if ((event.type == Event::MouseLeave || event.type == Event::LeftButtonUp) && hoverHighlight && !passive)
        Invalidate();
    // Because of the capture a release can arrive from outside the control. It ends the hold above
    // but makes no click.
    if (!areaRect.Contains(event.position - windowPosition)) return;
    const EkOnClickParams click{this, event.position.x, event.position.y};
    switch (event.type) {
    case Event::LeftButtonUp:
        if (!postsOwnClicks) OnClick.Post(click);
        break;
    case Event::RightButtonUp:
        OnRightClick.Post(click);
        break;
    case Event::MiddleButtonUp:
        OnMiddleClick.Post(click);
        break;
    case Event::LeftDoubleClick:
        OnDoubleClick.Post(click);
        break;
    case Event::RightDoubleClick:
        OnRightDoubleClick.Post(click);
        break;
    case Event::MiddleDoubleClick:
        OnMiddleDoubleClick.Post(click);
        break;
    default:
        break;
    }
}

bool EkControl::PreviewSystemEvent(EkControl*, const Event& event) {
    using Shortcut = EkOnKeyboardShortcut;
    const EkControlPointer self(*this);
    if (IsRoot()) {
        // A drag comes first at the root: its moves and its final release are used up here and
        // reach no control below.
        const bool dragged = (event.type == Event::LeftButtonUp && GetRoot().EndDrag(event.position)) ||
                             (event.type == Event::MouseMove && GetRoot().DragMove(event.position));
        if (dragged) return true;
        if (event.type == Event::KeyDown || event.type == Event::KeyUp) UpdateHover();
        if (!self) return true;
    }
    // A key going down runs the shortcut's handlers, while a key going up is just compared, so
    // that the release of a shortcut key can be used up as well.
    return (event.type == Event::KeyDown &&
            OnKeyboardShortcut.PostKeyDown(*this, Shortcut::Preview, event)) ||
           (event.type == Event::KeyUp && OnKeyboardShortcut.MatchesKeyUp(Shortcut::Preview, event));
}

// The user has gone to another window, which isn't one that this one has opened.
bool EkControl::IsLeft(const Event& event) const {
    // Follows the owners of the window that now has the focus. If the chain reaches this root, the
    // user is in a window opened from here and hasn't left; without another window `now` is null
    // from the start.
    const EkWindow* now = event.other;
    while (now && now != root) now = now->GetOwner();
    return event.type == Event::WindowFocus && !event.gained && !now && !GetRoot().FindModalOwned();
}

bool EkControl::OnSystemEvent(const Event& event) {
    if (IsRoot() && window->closeOnFocusLoss && window->shownAsWindow && IsLeft(event))
        GetRoot().CloseWindow(2);
    if (event.type != Event::KeyDown && event.type != Event::KeyUp) return false;
    // The keys below act when they go down, but their release counts as handled too, so it doesn't
    // travel on to shortcuts or hooks.
    const bool down = event.type == Event::KeyDown;
    switch (event.key) {
    case EkKey::Tab:
        if (down) FocusFrom(!(event.modifiers & Event::Shift));
        return true;
    case EkKey::Left:
    case EkKey::Up:
        if (down) FocusPrevious();
        return true;
    case EkKey::Right:
    case EkKey::Down:
        if (down) FocusNext();
        return true;
    case EkKey::Escape:
        // The host's window would stay behind, empty.
        if (!GetWindow().closeOnEscape || GetRoot().IsEmbedded()) return false;
        if (down) GetRoot().RequestClose();
        return true;
    default:
        return false;
    }
}

bool EkControl::ForwardEvent(EkControl& target, Event event) {
    // Positions are relative to a window, so they are converted by way of the screen. From a
    // window at x = 100 to one at x = 300, x = 10 becomes 10 + 100 - 300 = -190.
    if (event.IsMouse()) event.position += GetWindowOrigin() - target.GetWindowOrigin();
    return target.DispatchSystemEvent(event);
}

void EkControl::AddToHookList() {
    const EkSynchronizationGuard guard(GetLock(), EkERWLock::Write);
    EkList<EkControl*>& hooks = GetWindow().hooks;
    // A control is entered once at most, otherwise its OnWindowEvent would run twice for one
    // event.
    if (std::find(hooks.begin(), hooks.end(), this) == hooks.end()) hooks.Add(this);
}

void EkControl::SetDefaultControl() {
    defaultControl = true;
    SetFont(EkStdFont::Bold);
    AddToHookList();
}

void EkControl::NotifyHidden() {
    const EkControlPointer self(*this);
    picture.reset();
    DispatchSystemEvent({.type = Event::Hidden, .position = {}});
    if (!self) return;
    // Children that are hidden themselves are left out, together with all below them.
    for (const EkControlPointer& child : HoldAll(children))
        if (child && child->visible) child->NotifyHidden();
}

// ---- Focus ----

bool EkControl::CanTakeFocus() const {
    // In a window that isn't visible yet no control is shown, so that condition is waived and the
    // focus can be chosen beforehand.
    return tabStop && focusable && IsEnabledInTree() && (IsShown() || !IsWindowVisible());
}

bool EkControl::ContainsFocus() const { return HasFocus() || GetChildTowards(GetWindow().focused); }

void EkControl::SetFocus() {
    const EkControlPointer self(*this);
    if (IsRoot()) GetRoot().Activate();
    if (!self || HasFocus() || !CanTakeFocus()) return;
    const EkControlPointer previous = GetWindow().focused;
    // Set before FocusLost is sent, so handlers of that event already find the new control in
    // `focused`.
    GetWindow().focused = this;
    if (previous) previous->DispatchSystemEvent({.type = Event::FocusLost, .position = {}});
    // A FocusLost handler may have moved the focus elsewhere; then this control must not be told
    // that it gained it.
    if (self && HasFocus()) DispatchSystemEvent({.type = Event::FocusGained, .position = {}});
}

// The tab order is that of the tree, parents before their children, and ends where it starts.
EkControl* EkControl::GetNeighbour(bool forwards) const {
    // For a root with A, holding A1 and A2, and B, the order is root, A, A1, A2, B and root again.
    // From A2 the loop climbs to A, the first ancestor with a sibling after it, so the `+ 1` below
    // can't run past the end.
    if (forwards) {
        if (!children.empty()) return children.front();
        const EkControl* control = this;
        while (control->parent && control->parent->children.back() == control) control = control->parent;
        if (!control->parent) return root;
        const EkList<EkControl*>& siblings = control->parent->children;
        return *(std::find(siblings.begin(), siblings.end(), control) + 1);
    }
    const EkControl* control = this;
    if (parent) {
        if (parent->children.front() == this) return parent;
        // Backwards the neighbour is the last and deepest control under the previous sibling: from
        // B that is A2, not A. From the root it is the last control of the whole tree.
        control = *(std::find(parent->children.begin(), parent->children.end(), this) - 1);
    }
    while (!control->children.empty()) control = control->children.back();
    return const_cast<EkControl*>(control);
}

void EkControl::FocusFrom(bool forwards) {
    // The tab order is a ring, so the search ends at this control at the latest, and then the
    // focus stays as it is.
    EkControl* control = GetNeighbour(forwards);
    while (control != this && !control->CanTakeFocus()) control = control->GetNeighbour(forwards);
    control->SetFocus();
}

// ---- Mouse ----

bool EkControl::HitTest(EkPoint inWindow) {
    return GetStyle().HitTestControl(*this, inWindow - windowPosition);
}

void EkControl::CaptureMouse() {
    // The root is stored as null, since it gets all events of the window first anyway.
    GetWindow().captured = IsRoot() ? nullptr : this;
    // Makes the path from the root to this control the hovered one, so siblings along it are left.
    // The held pointer ends the loop if a handler destroys a control on the way.
    for (EkControlPointer control = this; control && control->parent; control = control->parent)
        control->parent->SetHoveredChild(control);
}

void EkControl::ReleaseMouse() { GetWindow().captured = nullptr; }

void EkControl::SetHoveredChild(EkControl* child) {
    const EkControlPointer self(*this), previous = hoveredChild, next = child;
    if (previous == child) return;
    // A child can be the hovered one without having been entered, for example a disabled one that
    // gets no events, and then it gets no MouseLeave either.
    if (previous && previous->mouseOver) previous->OnMouseLeave();
    if (self) hoveredChild = next;
}

void EkControl::TrackMouseOver(EkPoint inWindow, EkControl* child) {
    // During a capture or a drag of the window the hover state is frozen, so the cursor may cross
    // other controls without entering them.
    if (GetChildTowards(GetWindow().captured) || HoldsCapture() || (IsRoot() && window->IsDragged())) return;
    const EkControlPointer self(*this);
    SetHoveredChild(child ? child : GetChildAt(inWindow));
    if (self && !mouseOver) OnMouseEnter();
}

void EkControl::OnMouseEnter() {
    mouseOver = true;
    if (parent) parent->hoveredChild = this;
    DispatchSystemEvent({.type = Event::MouseEnter,
                         .position = GetCursorPositionInWindow(),
                         .modifiers = EkWindows::Get().GetInputState()});
}

void EkControl::OnMouseLeave() {
    const EkControlPointer self(*this);
    // The children are left first, so MouseLeave goes from the innermost control outwards.
    SetHoveredChild(nullptr);
    if (!self) return;
    mouseOver = false;
    if (GetChildTowards(GetWindow().captured)) ReleaseMouse();
    if (parent && parent->hoveredChild == this) parent->hoveredChild = nullptr;
    DispatchSystemEvent({.type = Event::MouseLeave,
                         .position = GetCursorPositionInWindow(),
                         .modifiers = EkWindows::Get().GetInputState()});
}

void EkControl::CancelMouseTracking() {
    if (HoldsCapture() || GetChildTowards(GetWindow().captured)) ReleaseMouse();
    OnMouseLeave();
}

EkStdCursor EkControl::GetCursorAt(EkPoint point, const EkCursor*& custom) {
    if (IsRoot()) {
        const uint8_t edges = GetRoot().HitTestBorder(point);
        const bool across = edges & (EkWindow::LeftEdge | EkWindow::RightEdge);
        const bool upright = edges & (EkWindow::TopEdge | EkWindow::BottomEdge);
        if (across) return upright ? EkStdCursor::Size : EkStdCursor::ArrowLeftRight;
        return upright ? EkStdCursor::ArrowUpDown : EkStdCursor::Arrow;
    }
    if (pressable) return EkStdCursor::Link;
    if (!passive) return EkStdCursor::Arrow;
    // A passive control takes the cursor of what lies behind it. The point is converted to the
    // parent's coordinates; the root has returned above, so there is a parent.
    return parent->GetCursorAt(point + windowPosition - parent->windowPosition, custom);
}

void EkControl::UpdateCursor(EkPoint point) {
    EkWindows& windows = EkWindows::Get();
    if (!GetWindow().system) return;
    EkStdCursor index = EkStdCursor::Arrow;
    const EkCursor* cursor = nullptr;
    // A forced cursor wins even without the focus; otherwise a window without it shows the plain
    // arrow.
    if (windows.HasForcedCursor())
        index = windows.GetForcedCursor();
    else if (GetWindow().hasFocus)
        index = GetCursorAt(point, cursor);
    if (!cursor) cursor = GetStyle().GetCursor(index, this, GetDrawState());
    windows.GetSystem()->SetCursor(*GetWindow().system, index, cursor);
}

void EkControl::UpdateHover() {
    const EkPoint point = GetCursorPositionInWindow();
    if (!HitTest(point)) return;
    EkControl& deepest = GetControlAt(point);
    deepest.UpdateCursor(point - deepest.windowPosition);
}

EkPoint EkControl::GetCursorScreenPosition() {
    EkWindowSystem* const system = EkWindows::Get().GetSystem();
    return system ? system->GetCursorPos() : EkPoint();
}

EkPoint EkControl::GetCursorPositionInWindow() const {
    SystemWindow* const system = GetWindow().system.get();
    return system ? EkWindows::Get().GetSystem()->GetCursorPosInWindow(*system) : EkPoint();
}

EkPoint EkControl::GetCursorPosition() const { return GetCursorPositionInWindow() - windowPosition; }

// A host moves its window without telling.
EkPoint EkControl::GetWindowOrigin() const {
    SystemWindow* const system = GetWindow().system.get();
    return system ? EkWindows::Get().GetSystem()->GetWindowRect(*system).GetPosition() : root->position;
}

EkPoint EkControl::GetScreenPosition() const { return GetWindowOrigin() + windowPosition; }

bool EkControl::SetCursorPosition(EkPoint point) {
    if (EkWindows::Get().tabletMode || !GetWindow().system) return false;
    EkWindows::Get().GetSystem()->SetCursorPos(*GetWindow().system, point + windowPosition);
    return true;
}

// ---- Dropped files ----

bool EkControl::OnDropFiles(const EkStringList& paths) { return parent && parent->OnDropFiles(paths); }

bool EkControl::DispatchDroppedFiles(const EkStringList& paths) {
    if (!GetRoot().IsNotBlocked()) return false;
    // Finds the nearest control upwards that accepts files. The basic OnDropFiles hands them on to
    // the parent, so an outer control can still take what an inner one doesn't.
    EkControl* control = &GetControlAt(GetCursorPositionInWindow());
    while (control && !control->acceptsDroppedFiles) control = control->parent;
    return control && control->OnDropFiles(paths);
}
