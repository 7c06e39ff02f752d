/*
 * Turns changes into dirty areas and these into painting, parents before their children.
 * InvalidateRect adds to the region of the system window; CollectDirtyRects leaves isPainted and
 * paintRect at the controls concerned, and PaintTree uses both up, so collecting has to come
 * first. The remaining methods answer with state, style, colours and fonts for drawing.
 */
#include "foundation/EkException.h"
#include "graphics/EkDrawer.h"
#include "gui/EkRenderer.h"
#include "gui/EkStyle.h"
#include "gui/EkWindow.h"
#include "gui/EkWindows.h"

// Controls never draw when they change. They mark what is dirty, and the window is painted at the end of the
// pump: CollectDirtyRects finds all controls that lie over what is painted, PaintTree paints them.

void EkControl::Invalidate() { InvalidateRect(visibleRect); }

void EkControl::InvalidateRect(const EkRect& area) {
    if (!GetWindow().laidOut || !GetWindow().system || !IsShown()) return;
    const EkRect seen = area.Intersection(visibleRect);
    if (!seen.IsEmpty() && EkRenderer::InvalidateArea(*this, seen))
        GetWindow().system->invalid.Add(seen.Moved(windowPosition));
}

void EkControl::UpdateWindow() {
    if (GetWindow().laidOut && GetWindow().system) EkWindows::Get().UpdateWindow(GetRoot());
}

void EkControl::RepaintNow() {
    Invalidate();
    UpdateWindow();
}

void EkControl::CollectDirtyRects(DirtyRegion& painted) {
    const EkRect own = visibleRect.Moved(windowPosition);
    EkRect covered; // by parents and by controls that lie below this one
    for (const EkRect& area : painted.GetRectangles())
        if (const EkRect part = area.Intersection(own); !part.IsEmpty()) covered = covered.Union(part);
    isPainted = std::exchange(hasPending, false) || !covered.IsEmpty();
    if (!isPainted) return;
    // `painted` is in window coordinates, paintRect in those of the control: with windowPosition.x
    // at 40, a covered part from 50 to 60 becomes 10 to 20.
    paintRect = std::exchange(pendingRect, EkRect())
                    .Union(covered.Moved(-windowPosition.x, -windowPosition.y))
                    .Intersection(visibleRect);
    // Added before the children are visited, so that those lying over this area are painted again
    // even if nothing in them has changed. The same goes for siblings that come later.
    painted.Add(paintRect.Moved(windowPosition));
    for (EkControl* const child : children) {
        if (child->IsShown())
            child->CollectDirtyRects(painted);
        else
            child->pendingRect = {};
    }
}

void EkControl::PaintTree() {
    if (!std::exchange(isPainted, false) || !IsShown()) return;
    const EkControlPointer self(*this);
    const EkRect area = std::exchange(paintRect, EkRect());
    // One control that can't be painted doesn't keep the others black.
    if (!area.IsEmpty()) Guarded("EkControl::PaintTree", [&] { EkRenderer::PaintControl(*this, area); });
    // Painting can destroy this control or change its children, so `self` and the number of
    // children are read anew in each round.
    for (size_t i = 0; self && i < children.size(); ++i) children[i]->PaintTree();
    if (self) OnPainted.Fire({this});
}

uint8_t EkControl::GetDrawState() const {
    return uint8_t((IsEnabledInTree() ? DrawerStyle::Enabled : 0) | (HasFocus() ? DrawerStyle::Focused : 0) |
                   (mouseOver && hoverHighlight ? DrawerStyle::Highlighted : 0) |
                   (showPressed && IsLeftDown() ? DrawerStyle::Pressed : 0));
}

EkStyle& EkControl::GetStyle() const {
    EkStyle* const own = GetWindow().style;
    // A window without a style of its own uses the common one.
    return own ? *own : EkWindows::Get().GetStyle();
}

EkColor EkControl::GetStateColor(EkStdColor color) {
    return GetStyle().GetStateColor(color, this, GetDrawState());
}

EkFont& EkControl::GetStyleFont() { return GetStyle().GetFont(font, this, GetDrawState()); }

void EkControl::PaintBackground(EkDrawer& drawer) {
    // The bitmap of a root takes the place of the style's painting; other controls leave it to the
    // style.
    if (const EkBitmap* const background = IsRoot() ? window->backgroundBitmap : nullptr)
        drawer.BitBlt(background->GetArea(), *background, {}, 255, EkColorOp::Copy);
    else
        GetStyle().PaintControl(*this, drawer);
}
