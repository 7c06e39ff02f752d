/*
 * Lets the mouse move and resize a window. OnWindowEvent turns a press into StartResize or
 * StartMove, which capture the mouse; DragMove then follows each position, and EndDrag finishes
 * with the release. In between, `moving` or `resizeEdges` tells which kind of drag is on, and
 * StopDragging clears both.
 */
#include "gui/EkStyle.h"
#include "gui/EkWindow.h"
#include "gui/EkWindows.h"

// Windows have no frame of the window system: their own controls move and resize them, by a press that no
// control wanted.

namespace {

// One direction of a drag. `at` is the mouse in the window.
void ResizeAlong(bool nearEdge, bool farEdge, int at, int position, int size, int least, int most,
                 int& newPosition, int& newSize) {
    // A near edge moves while the far one stays. With position 100, size 200 and the mouse at 30,
    // the size becomes 170 and the position 130; with a least size of 190 they are 190 and 110.
    // `least` wins over a smaller `most`, as std::clamp needs ordered limits.
    newSize = std::clamp(nearEdge ? size - at : farEdge ? at : size, least, std::max(least, most));
    newPosition = nearEdge ? position + size - newSize : position;
}

} // namespace

bool EkWindow::OnWindowEvent(const EkSystemEvent& event) {
    if (event.type != EkSystemEvent::LeftButtonDown) return false;
    const EkPoint point = event.position;
    // Before the caption, which would otherwise take the presses at the upper edge.
    if (const uint8_t edges = HitTestBorder(point)) {
        StartResize(point, edges);
        return true;
    }
    if (!CanMoveWindow() || (window->captionMovesWindow && !GetStyle().HitTestCaption(*this, point)))
        return false;
    StartMove(point);
    return true;
}

uint8_t EkWindow::HitTestBorder(EkPoint point) {
    if (collapsed || window->backgroundBitmap || IsMaximized()) return 0;
    const int border = window->resizeBorder, corner = 4 * border;
    // Corners reach four times as far as edges.
    const bool atCorner =
        corner >= std::min(point.x, size.x - point.x) && corner >= std::min(point.y, size.y - point.y);
    // With a border of 6, corners reach 24 pixels. In a window of 300 by 200, a press at 10, 190
    // takes the left and lower edges, but one at 10, 100 takes none.
    const int reach = atCorner ? corner : border;
    int edges = 0;
    // An embedded window can't be pulled at its left or upper edge: that would move it, and
    // DragMove changes just its size.
    if (window->resizableX) {
        if (size.x - reach < point.x)
            edges |= RightEdge;
        else if (point.x < reach && !IsEmbedded())
            edges |= LeftEdge;
    }
    if (window->resizableY) {
        if (size.y - reach < point.y)
            edges |= BottomEdge;
        else if (point.y < reach && !IsEmbedded())
            edges |= TopEdge;
    }
    // A control that reaches into the border keeps its presses.
    return edges && !GetChildAt(point) ? uint8_t(edges) : 0;
}

void EkWindow::StartResize(EkPoint point, uint8_t edges) {
    if (IsMaximized()) return;
    ReadWindowRect(false);
    window->resizeEdges = edges;
    // Sets `dragRect` at once, so nothing is left there from an earlier drag.
    UpdateResizeRect(point);
    CaptureMouse();
}

void EkWindow::StartMove(EkPoint point) {
    if (IsMaximized()) return;
    ReadWindowRect(false);
    window->grabPoint = point;
    window->moving = true;
    CaptureMouse();
}

void EkWindow::UpdateResizeRect(EkPoint point) {
    const uint8_t edges = window->resizeEdges;
    const EkPoint most = GetMaximalSize();
    EkPoint at, newSize;
    ResizeAlong(edges & LeftEdge, edges & RightEdge, point.x, position.x, size.x, minimalSize.x, most.x, at.x,
                newSize.x);
    ResizeAlong(edges & TopEdge, edges & BottomEdge, point.y, position.y, size.y, minimalSize.y, most.y, at.y,
                newSize.y);
    window->dragRect = EkRect::FromSize(at.x, at.y, newSize.x, newSize.y);
}

bool EkWindow::DragMove(EkPoint point) {
    if (window->moving) {
        // Both points are relative to the window, which moves along. Gripped at 10, 5 and now at
        // 13, 5, it goes 3 pixels to the right, and the mouse is over the gripped point again.
        SetWindowPosition(position + point - window->grabPoint);
        return true;
    }
    if (!window->resizeEdges) return false;
    UpdateResizeRect(point);
    if (IsEmbedded())
        SetSizeAndNotify(window->dragRect.GetSize());
    else
        SetWindowRect(window->dragRect);
    return true;
}

bool EkWindow::EndDrag(EkPoint point) {
    if (!window->IsDragged()) return false;
    // Resizing can run handlers that destroy the window, so it must be checked before it is
    // touched again.
    const EkControlPointer self(*this);
    if (!window->moving) DragMove(point);
    if (self) StopDragging();
    return true;
}

void EkWindow::StopDragging() {
    // Cleared before the mouse is released, so whatever that calls finds no drag.
    window->moving = false;
    window->resizeEdges = 0;
    heldButtons = 0;
    ReleaseMouse();
}
