/*
 * Works out where controls lie and which part of them can be seen. A change of size or content
 * ends in Refresh, which arranges a control and its visible descendants or, for a root, prepares
 * the layout of the whole window. Parents are arranged before their children, because a child's
 * position and visible part are derived from its parent's rectangles. Before the window has been
 * laid out, Refresh and ArrangeTree do nothing.
 */
#include "foundation/EkException.h"
#include "graphics/EkAlphaMask.h"
#include "gui/EkCaptionButton.h"
#include "gui/EkRenderer.h"
#include "gui/EkStyle.h"
#include "gui/EkWindow.h"
#include "gui/EkWindows.h"

EkPoint EkControl::GetShownSize() const {
    if (!collapsed) return size;
    // A zero in `collapsedSize` keeps the full extent on that axis: 200 x 100 with a collapsed
    // size of 0 x 18 shows as 200 x 18.
    return {collapsedSize.x ? collapsedSize.x : size.x, collapsedSize.y ? collapsedSize.y : size.y};
}

EkPoint EkControl::GetMaximalSize() const {
    // On an axis that can't be resized, the largest size equals the smallest.
    return {GetWindow().resizableX ? maximalSize.x : minimalSize.x,
            GetWindow().resizableY ? maximalSize.y : minimalSize.y};
}

EkPoint EkControl::GetPositionInParent() const {
    // An overlay neither scrolls nor starts at the client area; it counts from the parent's
    // corner.
    if (overlayControl) return position;
    const EkPoint scrolled = position + scrollOffset;
    return parent && !placedByLayout ? scrolled + parent->clientRect.GetPosition() : scrolled;
}

EkRect EkControl::GetWindowRect() const {
    const EkPoint at = GetPositionInParent(), shown = GetShownSize();
    return EkRect::FromSize(at.x, at.y, shown.x, shown.y);
}

void EkControl::UpdateWindowPosition() {
    // Uses the parent's window position as it stands, so the parent must have been updated first.
    windowPosition = parent ? parent->windowPosition + GetPositionInParent() : EkPoint();
}

int EkControl::ScaleX(int value) const { return GetStyle().ScaleX(value); }
int EkControl::ScaleY(int value) const { return GetStyle().ScaleY(value); }

void EkControl::SetSize(EkPoint newSize) {
    if (newSize == size) return;
    if (!collapsed)
        Change(size, EkPoint{std::max(newSize.x, minimalSize.x), std::max(newSize.y, minimalSize.y)});
    Refresh();
}

void EkControl::SetSizeAndNotify(EkPoint newSize) {
    if (newSize == size) return;
    const EkControlPointer self(*this);
    const EkPoint old = size;
    // Stored without the lower limit that SetSize applies, and before the system window is
    // resized, so a nested call with the same size returns at once.
    Change(size, newSize);
    // If a layout has placed this control, its siblings may have to move too, so the parent is
    // refreshed.
    if (parent) return (placedByLayout ? parent : this)->Refresh();
    Refresh();
    if (!self || !window->system) return;
    GetRoot().SetWindowRect(EkRect::FromSize(position.x, position.y, newSize.x, newSize.y));
    if (self) OnSizeChanged(old, newSize);
}

void EkControl::Refresh() {
    if (!GetWindow().laidOut) return;
    if (!parent) return GetRoot().PrepareWindowLayout();
    if (!visible) return;
    const auto getPlace = [&] { return visibleRect.Moved(windowPosition - parent->windowPosition); };
    // Must be taken before ArrangeTree, which overwrites both the visible part and the position.
    const EkRect before = getPlace();
    ArrangeTree();
    // The parent shows again where this control was.
    if (getPlace() != before) parent->InvalidateRect(before);
    Invalidate();
}

void EkControl::ActualiseAndRefresh() {
    const EkControlPointer self(*this);
    Actualise();
    if (self) Refresh();
}

void EkControl::RecomputeMinimalSize() {
    GetWindow().minimalSizeComputed = false;
    Refresh();
}

// A help button without any help behind it goes.
void EkControl::UpdateHelpButton() {
    if (captionType == EkCaptionType::None || useParentHelp || !help.IsEmpty() || HasTypeHelp()) return;
    const bool isDescribed =
        !helpGroup && (std::ranges::any_of(captionButtons,
                                           [](const auto& button) {
                                               return button->shown && !button->description.IsEmpty();
                                           }) ||
                       std::ranges::any_of(children, [](const EkControl* child) {
                           return child->visible && (child->helpGroup || !child->help.IsEmpty());
                       }));
    if (!isDescribed) captionFlags &= uint8_t(~HelpButton);
}

// A damaged style or definition may ask for a window of any size. What no screen could show has no pixels.
static EkPoint LimitToScreen(const EkControl& window, EkPoint size) {
    constexpr int64_t usual = 1 << 23; // pixels; up to there nobody asks how large the screen is
    // Multiplied in 64 bits, since 50000 x 50000 wouldn't fit into 32. With a work area of 1920 x
    // 1080, a window of 10000 x 1000 exceeds the limit and becomes 3840 x 1000.
    if (int64_t(size.x) * size.y <= usual) return size;
    const EkPoint screen = EkWindows::Get().GetWorkArea(&window).GetSize();
    return {std::min(size.x, 2 * screen.x), std::min(size.y, 2 * screen.y)};
}

void EkControl::Arrange() {
    UpdateHelpButton();
    GetStyle().PrepareControl(*this);
    stylePrepared = true;
    ArrangeLayouts();
    const EkRect before = visibleRect;
    if (parent) {
        const EkPoint at = GetPositionInParent();
        EkRect seen = GetWindowRect().Intersection(parent->visibleRect);
        if (!overlayControl)
            seen = seen.Intersection(placedByLayout ? parent->layoutRect : parent->clientRect);
        // `visibleRect` is kept in the control's own coordinates. A control at (10, 30) of 100 x
        // 50, cut off by its parent at y = 40, gets a part of 100 x 10 at (0, 0).
        visibleRect = seen.Moved(-at.x, -at.y);
    } else {
        const EkPoint seen = LimitToScreen(*this, GetShownSize());
        visibleRect = EkRect::FromSize(0, 0, seen.x, seen.y);
    }
    if (visibleRect != before) EkRenderer::ReleaseControl(*this);
}

void EkControl::ArrangeTree() {
    const EkSynchronizationGuard guard(GetLock(), EkERWLock::Write);
    if (!GetWindow().laidOut) return;
    Arrange();
    for (EkControl* const child : children)
        if (child->visible) child->ArrangeTree();
    arranged = true;
}

void EkControl::ArrangeLayouts() {
    UpdateAreaRects();
    UpdateWindowPosition();
    // Done before the layouts run, so that GetShownSize already gives the right extent for
    // collapsed children.
    for (EkControl* const child : children)
        if (child->collapsed) child->collapsedSize = GetStyle().GetCaptionArea(*child);
    EkRect rest = clientRect;
    // Each layout takes its share and returns what remains for the next, so their order matters.
    // The last remainder becomes the client area.
    for (const auto& layout : layouts) rest = layout->Arrange(*this, rest);
    clientRect = rest;
    areaRect = areaRect.Intersection(rest);
    if (clientControl) clientControl->PlaceInCell(rest);
}

void EkControl::UpdateAreaRects() {
    GetStyle().ComputeClientRect(*this, areaRect, clientRect);
    AddDecorationSize(areaRect, clientRect);
    // Keeps the area as it was before the layouts took their shares. Arrange cuts controls placed
    // by a layout to this one and the others to the smaller `clientRect`.
    layoutRect = clientRect;
}
