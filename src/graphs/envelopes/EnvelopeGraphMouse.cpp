/*
 * Turns mouse and key events on an envelope into edits of its points. A press picks a drag mode
 * and, where it takes hold of something, an index; later mouse events of that drag go through Drag
 * to the method for the mode, and OnDragEnd settles the selection and posts the change. The events
 * share mode, dragIndex, last and the two selection corners, so last may be moved on only after
 * Drag has read it. Presses, menu and cursor look for their target in the same order: point,
 * handle, edge, curve.
 */
#include "foundation/Rounding.h"
#include "graphs/EkGraphEditor.h"
#include "graphs/envelopes/EkEnvelopeGraphMenu.h"
#include "gui/EkWindows.h"

using Event = EkSystemEvent;
using Point = EkEnvelopePoint;

namespace {
constexpr double fineStep = 0.0001; // of the range, for each pixel
} // namespace

bool EkEnvelopeGraph::OnSystemEvent(EkGraphEditor& editor, const Event& event) {
    if (event.IsKey()) return OnKey(event);
    if (!event.IsMouse()) return false;
    const EkPoint point = editor.GetPoint(event);
    // While a drag runs, every mouse event that arrives counts as movement, even outside the graph
    // area. The modifiers are read anew each time, so a drag can turn fine or coarse midway.
    if (editor.IsDragging(*this)) {
        Drag(point, event.modifiers);
        // Must come after Drag: strokes begin at the previous x, and fine drags measure their
        // movement from the previous place.
        last = point;
        Invalidate();
        return true;
    }
    if (!editor.GetGraphArea().Contains(point)) return false;
    const bool ctrl = event.modifiers & Event::Ctrl, shift = event.modifiers & Event::Shift;
    // A stroke holds no point, hence the -1. The press itself is already drawn or erased, with its
    // own x as both ends, so a click without movement takes the same path as a drag.
    const auto stroke = [&](DragMode kind) {
        mode = kind;
        dragIndex = -1;
        last = point;
        editor.BeginDrag(*this);
        kind == DragMode::Draw ? DrawStroke(point, point.x) : EraseStroke(point, point.x);
        return true;
    };
    switch (event.type) {
    case Event::LeftButtonDown:
        if (ctrl || envelope.drawingMode) return stroke(DragMode::Draw);
        last = point;
        if (!Grab(point, shift)) return false;
        editor.BeginDrag(*this);
        return true;
    case Event::MiddleButtonDown:
        return stroke(DragMode::Draw);
    case Event::RightButtonDown:
        // Without Ctrl the press is only claimed; the menu waits for the release.
        return ctrl ? stroke(DragMode::Erase) : true;
    case Event::RightButtonUp:
        if (!ctrl && !shift) ShowMenu(editor, point);
        return true;
    case Event::LeftDoubleClick:
        return OnDoubleClick(editor, point);
    case Event::MouseWheel:
        return OnWheel(point, event.GetWheelSteps());
    default:
        return false;
    }
}

// The first thing under the mouse that isn't locked; where there is none, a selection begins.
bool EkEnvelopeGraph::Grab(EkPoint place, bool keepsSelection) {
    const auto& points = envelope.points;
    // End points and locked points are passed over, not refused: the search goes on, so a press on
    // an end point can still take the handle, edge or curve at that place.
    if (const int i = FindPointAt(place); i >= 0 && !points[size_t(i)].IsEndPoint() && !IsLocked(i)) {
        // A selected point brings the others along only if there are several. Pressing an
        // unselected point drags that one alone and leaves the selection as it is.
        const bool several = points[size_t(i)].Has(Point::Selected) && envelope.CountSelected() > 1;
        mode = several ? DragMode::Selection : DragMode::Point;
        dragIndex = i;
        return true;
    }
    if (const int i = FindHandleAt(place); i >= 0 && !IsLocked(i)) {
        mode = DragMode::Curvature;
        dragIndex = i;
        return true;
    }
    if (const Edge edge = FindEdgeAt(place); edge.point >= 0 && !IsLocked(edge.point)) {
        mode = edge.isLeft ? DragMode::LeftSmoothing : DragMode::RightSmoothing;
        dragIndex = edge.point;
        return true;
    }
    // Index i stands for the curve from point i to point i + 1. Dragging it moves both, so one
    // locked end is enough to refuse.
    if (const int i = FindCurveAt(place); i >= 0 && !IsLocked(i) && !IsLocked(i + 1)) {
        mode = DragMode::Segment;
        dragIndex = i;
        return true;
    }
    mode = DragMode::Select;
    // Both corners start at the same place, and Drag moves only selectionEnd. The press is taken
    // even on empty ground, since that is where a selection rectangle starts.
    selectionStart = selectionEnd = GetView().ToValue(place);
    if (!keepsSelection) envelope.DeselectAll();
    return true;
}

// Tries the point, the handle and the edge in turn, and the first that takes the click ends the
// search. The curve is not looked for as it is in Grab, so a double click on a line inserts a
// point there.
bool EkEnvelopeGraph::OnDoubleClick(EkGraphEditor& editor, EkPoint place) {
    if (DeletePointAt(place)) return true;
    if (const int i = FindHandleAt(place); i >= 0 && !IsLocked(i)) {
        EditPoints({i}, [](Point& point) { point.curvatureX = point.curvature = 0; });
        return true;
    }
    if (const Edge edge = FindEdgeAt(place); edge.point >= 0 && !IsLocked(edge.point)) {
        EditPoints({edge.point}, [](Point& point) { point.smoothingLeft = point.smoothingRight = 0; });
        return true;
    }
    // The same press drags the new point.
    envelope.DeselectAll();
    mode = DragMode::Point;
    // A first movement with Shift would otherwise be measured from an older mouse place.
    last = place;
    editor.BeginDrag(*this);
    InsertPointAt(place);
    return true;
}

// Of what is under the mouse, or of the selection.
void EkEnvelopeGraph::ShowMenu(EkGraphEditor& editor, EkPoint place) {
    // The selection is what the menu falls back on: in drawing mode, and where nothing is hit.
    Points points = GetSelectedPoints();
    bool canInsert = true;
    if (!envelope.drawingMode) {
        if (const int i = FindPointAt(place); i >= 0) {
            canInsert = false;
            // With points 2, 3 and 5 selected, a hit on 3 keeps all three as targets, while a hit
            // on 4 leaves only 4.
            if (!envelope.points[size_t(i)].Has(Point::Selected) || points.size() < 2) points = {i};
        } else if (const int handle = FindHandleAt(place); handle >= 0) {
            points = {handle};
        } else if (const int edge = FindEdgeAt(place).point; edge >= 0) {
            points = {edge};
        } else if (const int segment = FindCurveAt(place); segment >= 0) {
            points = {segment, segment + 1};
        }
    }
    // The place is handed over only where a point may be inserted. An empty value tells the menu
    // that the mouse is on a point; handles, edges and curves don't prevent inserting.
    auto menu = std::make_unique<EkEnvelopeGraphMenu>(editor, *this, std::move(points),
                                                      canInsert ? std::optional(place) : std::nullopt);
    PlaceMenu(*menu, GetMenuPlace(editor));
    OpenDialog(std::move(menu), editor, editor, [](EkEnvelopeGraphMenu*, int) {});
}

// Strokes and the selection rectangle come before the test of dragIndex because they need no
// point: a stroke starts with -1 and would be stopped there.
void EkEnvelopeGraph::Drag(EkPoint place, uint8_t modifiers) {
    // The mouse can skip several pixels between two events, so the stroke spans from the previous
    // x to the present one.
    if (mode == DragMode::Draw) return DrawStroke(place, last.x);
    if (mode == DragMode::Erase) return EraseStroke(place, last.x);
    if (mode == DragMode::Select) {
        selectionEnd = GetView().ToValue(place);
        return;
    }
    if (dragIndex < 0) return; // the point has vanished
    switch (mode) {
    case DragMode::Curvature:
        return DragCurvature(place);
    case DragMode::Segment:
        return DragSegment(place, modifiers & Event::Ctrl);
    case DragMode::LeftSmoothing:
    case DragMode::RightSmoothing:
        return DragSmoothing(place);
    // Left for a single point and for the selection, which DragPoints tells apart by mode.
    default:
        return DragPoints(place, modifiers & Event::Shift);
    }
}

// Finds one difference from the grabbed point and applies it to all targets. Normally that point
// goes to the mouse, snapped to the grid. With fine it goes by the pixels since the last event: in
// a range of 0 to 1, 10 pixels move it by 0.001. Pixels grow downwards and values upwards, hence
// the minus for y.
void EkEnvelopeGraph::DragPoints(EkPoint place, bool fine) {
    const Points targets = mode == DragMode::Selection ? GetSelectedPoints() : Points{dragIndex};
    const Point grabbed = envelope.points[size_t(dragIndex)];
    const EkPoint moved = place - last;
    const double width = envelope.maxX - envelope.minX, height = envelope.maxY - envelope.minY;
    EkPointF wanted;
    if (fine)
        wanted = {grabbed.x + moved.x * fineStep * width, grabbed.y - moved.y * fineStep * height};
    else
        wanted = {PositionToValueX(place.x, envelope.snapToGridX),
                  PositionToValueY(place.y, envelope.snapToGridY)};
    // The grabbed point stays in the range, and the others keep their distance.
    const double byX =
        grabbed.Has(Point::FixedX) ? 0 : ClampNumber(wanted.x, envelope.minX, envelope.maxX) - grabbed.x;
    // A grabbed point that is fixed on an axis gives 0 for it, which holds all the other targets
    // on that axis too.
    const double byY =
        grabbed.Has(Point::FixedY) ? 0 : ClampNumber(wanted.y, envelope.minY, envelope.maxY) - grabbed.y;
    if (byX == 0 && byY == 0) return;
    for (const int index : targets) {
        Point& point = envelope.points[size_t(index)];
        if (point.Has(Point::Locked)) continue;
        if (!point.Has(Point::FixedX)) point.x += byX;
        if (!point.Has(Point::FixedY)) point.y += byY;
    }
    // A point dragged past its neighbour gets another place in the list, so its index is looked up
    // again after sorting. If it isn't found, -1 makes Drag return early for the rest of the drag.
    const Points found = ChangeAndFollow({dragIndex}, [this] { envelope.SortPoints(); });
    dragIndex = found.empty() ? -1 : found[0];
    Changed();
}

// Works on the curve that starts at dragIndex, so a point has to follow it. Without HandleOnCurve
// the curvature comes from where the mouse is between both points, otherwise from how far it moved
// since the last event. Either way it stays within -1 and 1.
void EkEnvelopeGraph::DragCurvature(EkPoint place) {
    constexpr double step = 0.005; // for each pixel
    Point& from = envelope.points[size_t(dragIndex)];
    const Point &to = envelope.points[size_t(dragIndex) + 1], before = from;
    const int properties = Point::GetProperties(from.type);
    if (!(properties & Point::HandleOnCurve)) {
        // The handle lies between both points; where they have one height or place, it stays as it is.
        const EkPointF value = GetView().ToValue(place);
        // Between 2 and 6, a mouse at 5 gives (5 - 2) * 2 / 4 - 1 = 0.5; the first point gives -1,
        // the middle 0 and the second point 1. Equal coordinates would divide by 0.
        if (properties & Point::UsesCurvatureX && to.x != from.x)
            from.curvatureX = ClampNumber((value.x - from.x) * 2 / (to.x - from.x) - 1, -1, 1);
        if (to.y != from.y) from.curvature = ClampNumber((value.y - from.y) * 2 / (to.y - from.y) - 1, -1, 1);
    } else {
        // 200 pixels change the curvature by 1. Moving up lowers it on a rising curve and raises
        // it on a falling or level one.
        const double moved = (last.y - place.y) * step;
        from.curvature = ClampNumber(from.curvature + (to.y > from.y ? -moved : moved), -1, 1);
    }
    // At the limit, or with no real movement, the point equals its copy, and no change is
    // reported.
    if (!(from == before)) Changed();
}

// The distance from the curve to the mouse, taken at the mouse's x, becomes the movement of both
// ends: with the curve at 0.4 and the mouse at 0.55 they rise by 0.15. An end held by its flags
// stays, and then the curve tilts instead of moving as a whole.
void EkEnvelopeGraph::DragSegment(EkPoint place, bool fine) {
    const double by =
        fine ? (last.y - place.y) * fineStep * (envelope.maxY - envelope.minY)
             : PositionToValueY(place.y, envelope.snapToGridY) -
                   EkEnvelopeComputer(computer).GetValue(PositionToValueX(place.x, envelope.snapToGridX));
    if (by == 0) return;
    for (const int index : {dragIndex, dragIndex + 1}) {
        Point& point = envelope.points[size_t(index)];
        if (!point.Has(Point::FixedY | Point::Locked)) point.y += by;
    }
    envelope.Normalize();
    Changed();
}

void EkEnvelopeGraph::DragSmoothing(EkPoint place) {
    Point& point = envelope.points[size_t(dragIndex)];
    const Point before = point;
    const bool isLeft = mode == DragMode::LeftSmoothing;
    const auto [left, right] = envelope.GetPointRange(dragIndex);
    // Smoothing is a share of the way to the limit on that side. The reach is negative to the
    // left, and so is the mouse's distance, which makes the share positive on both sides: for a
    // point at 4 with its left limit at 2, a mouse at 3 gives -1 / -2 = 0.5. Without any reach
    // there is nothing to divide by.
    const double reach = (isLeft ? left : right) - point.x;
    if (reach == 0) return;
    const double smoothing = ClampNumber((GetView().ToValueX(place.x) - point.x) / reach, 0, 1);
    // With LockSides both sides get the same value, whichever of them is dragged.
    if (isLeft || point.Has(Point::LockSides)) point.smoothingLeft = smoothing;
    if (!isLeft || point.Has(Point::LockSides)) point.smoothingRight = smoothing;
    if (!(point == before)) Changed();
}

void EkEnvelopeGraph::OnDragEnd(EkGraphEditor&) {
    // The points are marked only now, before the corners are joined below. Marks are added and
    // none removed, so a selection kept by Grab grows.
    if (mode == DragMode::Select)
        for (Point& point : envelope.points)
            if (IsInSelection(point)) point.flags |= Point::Selected;
    mode = DragMode::Select;
    selectionEnd = selectionStart;
    // One notice for the entire drag, and only if a change is pending. The flag is cleared before
    // the handlers run.
    if (std::exchange(changePending, false)) OnChange.Post({this});
    Invalidate();
}

bool EkEnvelopeGraph::OnWheel(EkPoint place, int steps) {
    if (envelope.drawingMode) return false;
    const int hit = FindEdgeAt(place).point;
    if (hit < 0) return false;
    const bool isSelected = envelope.points[size_t(hit)].Has(Point::Selected);
    // Each step adds or takes 0.05, so 20 steps go from none to full smoothing. Every selected
    // point is turned from its own value, which keeps their differences until one reaches a limit.
    EditPoints(isSelected ? GetSelectedPoints() : Points{hit}, [&](Point& point) {
        const auto turn = [&](double smoothing) { return ClampNumber(smoothing + steps * 0.05, 0, 1); };
        point.smoothingLeft = turn(point.smoothingLeft);
        // The left side has to be set first, as locked sides take over its new value.
        point.smoothingRight = point.Has(Point::LockSides) ? point.smoothingLeft : turn(point.smoothingRight);
    });
    return true;
}

// Both ends of a key are taken, or the host would act on the other one.
bool EkEnvelopeGraph::OnKey(const Event& event) {
    // Worked out anew for each event: without a selected point Delete isn't taken and is left to
    // others.
    const bool deletes = event.key == EkKey::Delete && envelope.CountSelected() > 0;
    const bool selects = event.key == 'A' && event.modifiers & Event::Ctrl;
    if (event.type == Event::Character || (!deletes && !selects)) return false;
    // The press is only claimed; deleting and selecting are left for the release.
    if (event.type == Event::KeyDown) return true;
    if (deletes) DeletePoints(GetSelectedPoints());
    if (selects) envelope.SelectAll();
    Invalidate();
    return true;
}

std::optional<EkStdCursor> EkEnvelopeGraph::GetCursorAt(const EkGraphEditor& editor, EkPoint place) const {
    // During a drag the mode decides and not what is under the mouse, because a point held at its
    // limit or on the grid can lie away from it.
    if (editor.IsDragging(*this)) {
        switch (mode) {
        case DragMode::Select:
            return EkStdCursor::Arrow;
        case DragMode::Curvature:
            return EkStdCursor::Link;
        case DragMode::Segment:
            return EkStdCursor::ArrowUpDown;
        case DragMode::LeftSmoothing:
        case DragMode::RightSmoothing:
            return EkStdCursor::ArrowLeftRight;
        case DragMode::Draw:
            return EkStdCursor::Pen;
        case DragMode::Erase:
            return EkStdCursor::Eraser;
        default:
            return EkStdCursor::Move;
        }
    }
    const uint8_t held = EkWindows::Get().GetInputState();
    if (held & Event::Alt || !editor.GetGraphArea().Contains(place)) return {};
    if (envelope.drawingMode) return EkStdCursor::Pen;
    // These tests and their order have to match Grab, or the cursor would promise something other
    // than what a press takes.
    if (const int i = FindPointAt(place); i >= 0 && !envelope.points[size_t(i)].IsEndPoint() && !IsLocked(i))
        return EkStdCursor::Move;
    if (const int i = FindHandleAt(place); i >= 0 && !IsLocked(i)) return EkStdCursor::Link;
    if (const int i = FindEdgeAt(place).point; i >= 0 && !IsLocked(i)) return EkStdCursor::ArrowLeftRight;
    if (const int i = FindCurveAt(place); i >= 0 && !IsLocked(i) && !IsLocked(i + 1))
        return EkStdCursor::ArrowUpDown;
    return held & Event::Ctrl ? EkStdCursor::Pen : EkStdCursor::Arrow;
}

// A gesture changed in OnSystemEvent or OnKey needs its text changed here as well.
void EkEnvelopeGraph::StoreHelp(EkXMLItem& element) const {
    AddHelp(element,
            u"<control>Left mouse button</control> can be used to select points. If there is a <i>point</i>, "
            u"you can "
            u"move it (or the entire selection) by dragging it. If there is a <i>curvature circle</i>, you "
            u"can setup "
            u"tension by dragging it. If there is a <i>line</i>, you can drag both edge points of it. If "
            u"there is a "
            u"<i>smoothing controller</i>, you can drag its size. Hold <control>Shift</control> to drag more "
            u"accurately. Hold <control>Ctrl</control> to create a new point and remove any points above or "
            u"below.");
    AddHelp(
        element,
        u"<control>Left mouse button double click</control> can be used to create a new point. If there is a "
        u"<i>point</i>, it will be removed instead. If there is a <i>curvature circle</i>, zero tension will "
        u"be "
        u"set. If there is a <i>smoothing controller</i>, zero size will be set.");
    AddHelp(element,
            u"<control>Right mouse button</control> shows a context menu relevant to object under the cursor "
            u"or the "
            u"entire selection. Hold <control>Ctrl</control> to create or remove any points above or below.");
    AddHelp(element, u"<control>Middle mouse button</control> drag creates a new point and removes any "
                     u"points above or below. "
                     u"It is equal to holding Ctrl and dragging using left mouse button.");
    AddHelp(element,
            u"<control>Mouse wheel</control> over a point modifies its smoothing controller. If the point "
            u"is selected, the entire selection is modified.");
    AddHelp(element,
            u"<control>Ctrl+A</control> selects all points. <control>Delete</control> deletes all selected "
            u"points.");
}
