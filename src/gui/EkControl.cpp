/*
 * Holds a window's controls together as a tree: construction enters a control with its parent, and
 * DestroyTree takes it and all below it apart again. The root owns the WindowData, with the focus,
 * hooks and style that the whole tree shares. The setters change a value, then bring partners,
 * focus, layout and picture in line. What they set off may delete the control, so SetEnabled,
 * SetVisible and SetCollapsed watch themselves through an EkControlPointer. Entering and leaving
 * the list of children happens under the write lock.
 */
#include "gui/EkControl.h"

#include "gui/EkCaptionButton.h"

#include "gui/EkLayout.h"
#include "gui/EkRenderer.h"
#include "gui/EkWindow.h"
#include "gui/EkWindows.h"
#include "io/EkXMLItem.h"

#include <atomic>

// Puts this pointer at the head of the control's chain. It must not be in another chain at that
// time, as both would then run through the same next.
void EkControlPointer::Link(EkControl* to) {
    control = to;
    if (to) next = std::exchange(to->pointers, this);
}

void EkControlPointer::Unlink() {
    if (!control) return;
    // place is the address of the link that leads here, so the head needs no case of its own. The
    // walk has no end test and relies on this pointer being in the chain whenever control is set.
    EkControlPointer** place = &control->pointers;
    while (*place != this) place = &(*place)->next;
    *place = next;
    control = nullptr;
}

WindowData::WindowData() = default;
WindowData::~WindowData() = default;

bool EkOnKeyboardShortcut::PostKeyDown(EkControl& control, Phase phase, const EkSystemEvent& event) {
    return Post({.sender = &control,
                 .key = int32_t(event.key),
                 .modifiers = event.modifiers,
                 .kind = phase,
                 .x = event.position.x,
                 .y = event.position.y});
}

bool EkOnKeyboardShortcut::MatchesKeyUp(Phase phase, const EkSystemEvent& event) const {
    // Sender and position stay at their defaults, so what WantsEvent compares must not depend on
    // them.
    return WantsEvent({.key = int32_t(event.key), .modifiers = event.modifiers, .kind = phase});
}

namespace {

EkString MakeId(EkString id) {
    // Counts over the whole program, atomically, so two threads can't draw the same number. Such
    // an id changes with the order of construction; a control that has to be found again by id
    // needs one from its maker.
    static std::atomic<int> count{0};
    return id.IsEmpty() ? EkString::FromInteger(count++) : id;
}

} // namespace

EkControl::EkControl(EkControl* parent, EkString id)
    : parent(parent), root(parent ? parent->root : this), id(MakeId(std::move(id))) {
    if (!parent) {
        window = std::make_unique<WindowData>();
        return;
    }
    const EkSynchronizationGuard guard(GetLock(), EkERWLock::Write);
    parent->children.Add(this);
}

EkControl::~EkControl() { DestroyTree(); }

EkWindow& EkControl::GetRoot() const { return static_cast<EkWindow&>(*root); }

// Windows do this before they end, while they still are windows.
void EkControl::DestroyTree() {
    // For a window this runs again from ~EkControl, so each step has to bear being repeated.
    KillTimer();
    if (owningLayout) owningLayout->DetachControl(*this);
    layouts.clear();
    // For this control alone: the children release theirs as they are deleted next.
    if (std::exchange(stylePrepared, false)) GetStyle().ReleaseControl(*this);
    while (!children.empty()) delete children.front();
    Unlink();
}

// Takes the control out of everything that knows it.
void EkControl::Unlink() {
    {
        const EkSynchronizationGuard guard(GetLock(), EkERWLock::Write);
        // This lets the deleting loops in DestroyTree and DeleteChildren come to an end, as each
        // child takes itself out of the list.
        if (parent) std::erase(parent->children, this);
        std::erase(GetWindow().hooks, this);
        // The pointers to this control turn null here, which is how a setter further up the stack
        // notices that the control is gone.
        while (pointers) {
            EkControlPointer* const pointer = pointers;
            pointers = pointer->next;
            pointer->control = nullptr;
        }
    }
}

// Returns true when the focus lay below this control and was deleted with its holder. oldFocus
// turns null by itself in that case, and stays set when the focused control survives.
bool EkControl::DeleteChildren(int first) {
    const EkControlPointer oldFocus = GetWindow().focused;
    const bool hadFocus = oldFocus && oldFocus != this && ContainsFocus();
    SetClientControl(nullptr);
    layouts.clear();
    if (first == 0) ReleaseStyleData();
    for (int i = first; i < children.GetCount();) {
        // The mark to keep a child counts only when first is above 0; from 0 on, all go. After a
        // delete i stays, because the next child has moved into its place.
        if (first > 0 && children[size_t(i)]->keptOnDeleteChildren)
            ++i;
        else
            delete children[size_t(i)];
    }
    scrollOffset = {};
    return hadFocus && !oldFocus;
}

EkString EkControl::GetIdPath(int longest) const {
    EkString path;
    for (const EkControl* control = this; control; control = control->parent) {
        // A negative longest takes whole ids. With longest 2, the ids main, left and ok give
        // ma_le_ok. An empty id adds no underscore.
        const EkString part = longest < 0 ? control->id : control->id.Substring(0, longest);
        path = part.IsEmpty() || path.IsEmpty() ? part + path : part + u"_" + path;
    }
    return path;
}

EkControl* EkControl::GetChildAt(EkPoint inWindow) const {
    // Where children overlap, the first in the list wins.
    for (EkControl* const child : children)
        if (child->visible && child->HitTest(inWindow)) return child;
    return nullptr;
}

// Returns this control when no child is hit, even if the point lies outside it.
EkControl& EkControl::GetControlAt(EkPoint inWindow) {
    EkControl* deepest = this;
    while (EkControl* const child = deepest->GetChildAt(inWindow)) deepest = child;
    return *deepest;
}

// The child on the way to a control further down; null when that lies elsewhere, or is this control.
EkControl* EkControl::GetChildTowards(const EkControl* descendant) const {
    while (descendant && descendant->parent != this) descendant = descendant->parent;
    return const_cast<EkControl*>(descendant);
}

bool EkControl::IsShown() const {
    // Only the control's own size counts; of its ancestors just the visibility is asked.
    const EkPoint shown = GetShownSize();
    if (shown.x <= 0 || shown.y <= 0) return false;
    for (const EkControl* control = this; control; control = control->parent)
        if (!control->visible) return false;
    return true;
}

bool EkControl::IsEnabledInTree() const {
    for (const EkControl* control = this; control; control = control->parent) {
        if (!control->enabled) return false;
        // staysEnabled exempts a control from its parent's childrenEnabled, but not from an
        // ancestor that is itself disabled.
        if (control->parent && !control->staysEnabled && !control->parent->childrenEnabled) return false;
    }
    return true;
}

void EkControl::SetEnabled(bool newEnabled) {
    // This also ends the round when two partners name each other: the second call finds the value
    // already set.
    if (enabled == newEnabled) return;
    const EkControlPointer self(*this);
    Change(enabled, newEnabled);
    Invalidate();
    if (statePartner) statePartner->SetEnabled(newEnabled);
    if (self && !newEnabled && ContainsFocus()) FocusNext();
}

void EkControl::SetVisible(bool newVisible) {
    if (visible == newVisible) return;
    const EkControlPointer self(*this);
    // Asked before the change, since afterwards the answer is false in any case, and a control
    // that wasn't on show needs no NotifyHidden.
    const bool wasShown = IsShown();
    Change(visible, newVisible);
    if (wasShown && !newVisible) NotifyHidden();
    if (self && statePartner) statePartner->SetVisible(newVisible);
    if (!self || !GetWindow().laidOut) return;
    if (!newVisible && ContainsFocus()) FocusNext();
    if (!self) return;
    if (!parent) {
        Invalidate();
    } else if (parent->IsShown()) {
        // A control placed by a layout may give up or take room, so the parent is refreshed. Any
        // other moves nobody, and redrawing its own rectangle is enough.
        if (placedByLayout) {
            parent->Refresh();
        } else {
            ArrangeTree(); // hidden controls are left out
            parent->InvalidateRect(GetWindowRect());
        }
    }
}

void EkControl::SetCollapsed(bool newCollapsed) {
    if (collapsed == newCollapsed) return;
    const EkControlPointer self(*this);
    Change(collapsed, newCollapsed);
    OnCollapse();
    if (!self) return;
    // The partners get the flag directly, without OnCollapse or an event of their own. The chain
    // has to end in null or lead back to this control, or the loop would not stop.
    for (EkControl* partner = collapsePartner; partner && partner != this; partner = partner->collapsePartner)
        partner->Change(partner->collapsed, newCollapsed);
    if (!GetWindow().laidOut) return;
    DispatchSystemEvent({.type = EkSystemEvent::CollapsedChanged, .position = {}});
    if (!self) return;
    if (parent) {
        parent->ArrangeTree();
        parent->Invalidate();
        return;
    }
    Refresh();
    if (!window->system) return;
    // Only a root with a system window comes this far. Its frame takes on the shown size while the
    // position stays.
    const EkPoint shown = GetShownSize();
    GetRoot().SetWindowRect(EkRect::FromSize(position.x, position.y, shown.x, shown.y));
    OnSizeChanged(shown, shown);
}

void EkControl::SetControlType(EkControlType type) {
    Change(controlType, type);
    Invalidate();
}

void EkControl::SetButtonBackground(bool button) {
    controlType = button ? EkControlType::Button : EkControlType::NoBackground;
}

void EkControl::SetFont(EkStdFont newFont) {
    Change(font, newFont);
    Invalidate();
}

void EkControl::SetCaption(const EkString& text, EkCaptionType type) {
    // GetCaptionContent prefers this content, which would hide the plain caption.
    captionContent.reset();
    if (type == captionType && text == caption) return;
    Change(caption, text);
    Change(captionType, type);
    if (window && window->system) EkWindows::Get().GetSystem()->SetWindowText(*window->system, caption);
    Refresh();
}

void EkControl::SetCaptionContent(EkContentDataRef content) { Change(captionContent, std::move(content)); }

EkContentDataRef EkControl::GetCaptionContent() const {
    return captionContent
               ? *captionContent
               : EkContentDataRef::ConstructText(caption, EkDrawer::TextMiddle | EkDrawer::SingleLine);
}

void EkControl::SetCaptionType(EkCaptionType type) {
    Change(captionType, type);
    Refresh();
}

void EkControl::SetCaptionFlags(uint8_t flags) {
    if (captionFlags == flags) return;
    Change(captionFlags, flags);
    Refresh();
}

void EkControl::AddCaptionButton(std::unique_ptr<EkCaptionButton> button) {
    const EkSynchronizationGuard guard(GetLock(), EkERWLock::Write);
    captionButtons.Add(std::move(button));
}

void EkControl::ClearCaptionButtons() { captionButtons.clear(); }

void EkControl::SetClientControl(EkControl* child) {
    if (clientControl == child) return;
    // The outgoing control is marked as well as the new one; either may be null.
    for (EkControl* const changed : {clientControl.Get(), child})
        if (changed) changed->placedByLayout = true;
    clientControl = child;
}

void EkControl::PostChangeEvent() { OnChange.Post({this}); }
void EkControl::SendChangeEvent() { OnChange.Fire({this}); }
void EkControl::SendCloseEvent() { OnClose.Fire({this}); }

void EkControl::SetTimer(int milliseconds) {
    // Zero or less stops the timer. When none runs, EkWindows isn't asked at all.
    if (milliseconds <= 0 && !hasTimer) return;
    hasTimer = milliseconds > 0;
    EkWindows::Get().SetTimer(*this, milliseconds);
}

void EkControl::OnTimer() {
    if (GetWindow().laidOut) RepaintNow();
}

void EkControl::StoreHelp(EkXMLItem& element) const {
    if (!help.IsEmpty()) element.SetAttribute(u"info", help);
}

void EkControl::ShowHelp(EkControl& control, HelpRequest how) {
    // The root answers for the whole tree, while control still names the one that help is wanted
    // for. Without a showHelp handler nothing happens.
    if (!IsRoot()) return root->ShowHelp(control, how);
    if (EkWindows::Get().showHelp) EkWindows::Get().showHelp(control, how);
}

// ---- Style ----

void EkControl::SetStyle(EkStyle* style) {
    if (style == GetWindow().style) return;
    // Must come before the new style is set: ReleaseStyleData hands the data back through
    // GetStyle, which has to be the style that prepared it.
    root->ReleaseStyleData();
    GetWindow().style = style;
    root->RecomputeMinimalSize();
}

void EkControl::SetStyleFrom(const EkControl* other) {
    if (other) SetStyle(other->GetWindow().style);
}

void EkControl::ReleaseStyleData() {
    // A control that wasn't prepared ends the descent, so this relies on children being prepared
    // only below a prepared parent.
    if (!std::exchange(stylePrepared, false)) return;
    EkRenderer::ReleaseControl(*this);
    GetStyle().ReleaseControl(*this);
    for (EkControl* const child : children) child->ReleaseStyleData();
}
