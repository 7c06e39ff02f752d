/*
 * Collects what is dirty and paints controls into the bitmap of their window. InvalidateArea
 * widens the pending rectangle of a control and marks the way up to the root; PaintControl draws
 * an area, directly for a control without children and through its stored picture for others. Both
 * ways lead to PaintInto, which first copies the background from the nearest painted ancestor, so
 * making one picture can make those of the ancestors too.
 */
#include "gui/EkRenderer.h"

#include "gui/ControlLook.h"
#include "gui/EkStyle.h"
#include "gui/EkWindowSystem.h"

namespace {

bool IsPainted(const EkControl& control) { return control.GetControlType() != EkControlType::Empty; }

// `offset` becomes the place of the control in that ancestor.
EkControl* GetPaintedAncestor(const EkControl& control, EkPoint& offset) {
    offset = control.GetPositionInParent();
    EkControl* ancestor = control.GetParent();
    for (; ancestor && !IsPainted(*ancestor); ancestor = ancestor->GetParent())
        offset += ancestor->GetPositionInParent();
    return ancestor;
}

bool AddDirtyRect(EkRect& dirty, const EkRect& area) {
    if (dirty.Contains(area)) return false;
    // One rectangle around both: columns 0..9 and 20..29 become 0..29, so the gap is dirty too.
    dirty = dirty.Union(area);
    return true;
}

} // namespace

bool EkRenderer::InvalidateArea(EkControl& control, const EkRect& area) {
    if (!AddDirtyRect(control.pendingRect, area)) return false;
    for (EkControl* above = &control; above; above = above->GetParent()) above->hasPending = true;
    if (IsPainted(control)) return true;
    EkPoint offset;
    // An Empty control has no pixels of its own, so the ancestor that shows through it becomes
    // dirty there, as far as it is seen.
    if (EkControl* const ancestor = GetPaintedAncestor(control, offset))
        AddDirtyRect(ancestor->pendingRect, area.Moved(offset).Intersection(ancestor->visibleRect));
    return true;
}

void EkRenderer::ReleaseControl(EkControl& control) { control.picture.reset(); }

// Paints the whole picture when there is none; false when it is good already. It holds what is seen of the
// control, and goes when that is another part of it.
bool EkRenderer::MakePicture(EkControl& control) {
    const EkRect& seen = control.visibleRect;
    if (control.picture) return false;
    control.picture = std::make_unique<EkBitmap>(seen.GetWidth(), seen.GetHeight());
    PaintInto(control, *control.picture, EkPoint() - seen.GetPosition(), seen);
    return true;
}

// The control's origin is at `origin` in the target.
void EkRenderer::PaintInto(EkControl& control, EkBitmap& target, EkPoint origin, const EkRect& area) {
    EkPoint offset;
    if (EkControl* const ancestor = GetPaintedAncestor(control, offset)) {
        MakePicture(*ancestor);
        // Pictures start at the visible corner, not at the control's origin: a child at x 30 with
        // an area from 5, in an ancestor seen from 10, reads from column 25.
        target.BitBlt(area.Moved(origin), *ancestor->picture,
                      offset + area.GetPosition() - ancestor->visibleRect.GetPosition(), 255,
                      EkColorOp::Copy);
    } else if (control.GetControlType() != EkControlType::Window) {
        target.FillRectangle(area.Moved(origin), 0xFF000000, EkColorOp::Copy);
    }
    ControlLook look(control);
    const EkPoint size = control.GetShownSize();
    EkDrawer drawer(target, EkRect::FromSize(origin.x, origin.y, size.x, size.y), &look);
    if (control.textShadow) drawer.SetTextShadowAlpha(control.GetStyle().GetTextShadowAlpha(control));
    const EkClipScope clip(drawer, area);
    control.PaintBackground(drawer);
    if (!control.IsCollapsed()) control.Paint(drawer);
}

void EkRenderer::PaintControl(EkControl& control, const EkRect& area) {
    if (!IsPainted(control)) return;
    SystemWindow& window = *control.GetWindow().system;
    const EkRect inWindow = area.Moved(control.windowPosition);
    if (control.GetChildren().empty()) {
        // No child needs its background from here, so a picture from earlier is dropped.
        control.picture.reset();
        PaintInto(control, window.bitmap, control.windowPosition, area);
    } else {
        const EkPoint seen = control.visibleRect.GetPosition();
        // A new picture is already painted in full; an old one gets only this area again before it
        // is copied.
        if (!MakePicture(control)) PaintInto(control, *control.picture, EkPoint() - seen, area);
        window.bitmap.BitBlt(inWindow, *control.picture, area.GetPosition() - seen, 255, EkColorOp::Copy);
    }
    window.painted.Add(inWindow);
}
