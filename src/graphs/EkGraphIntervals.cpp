/*
 * Draws a row of intervals in an editor's plot and lets the mouse select them, move their
 * boundaries and change their values. GetEdges turns the boundaries into ascending positions, from
 * which painting and hit testing both get their pixels through the editor's current view. For the
 * left button and the wheel, Find tells which interval and part lie under the mouse; StartDrag
 * keeps that place, and Drag works on it until the drag ends. MoveBoundaries and ChangeValue then
 * write the positions, which are 0..1 throughout, and post the events.
 */
#include "graphs/EkGraphIntervals.h"

#include "foundation/EkFormatter.h"
#include "foundation/Rounding.h"
#include "graphics/AlignRectangle.h"
#include "graphs/EkGraphEditor.h"
#include "gui/ControlLook.h"
#include "gui/EkWindows.h"

using Event = EkSystemEvent;

namespace {

constexpr int reachable = 4;                           // pixels around what the mouse can grab
constexpr double leastWidth = 0.00001;                 // of an interval
// 100 pixels with Ctrl change a value by 0.1 and move a boundary by 0.02.
constexpr double fineStep = 0.001, fineWidth = 0.0002; // of a pixel, with Ctrl

// `by` is the result at full opacity: 255 with 40 gives 256 * 40 >> 8 = 40, while alpha 0 stays 0.
int Scale(uint8_t alpha, int by) { return (alpha + 1) * by >> 8; }

// Halfway to white. What the mouse takes hold of has to be seen, also where a bar in that colour may be
// faint.
EkColor MakeLighter(EkColor color) {
    const auto lighten = [](int channel) { return (channel + 255) / 2; };
    return EkColor::FromRGB(lighten(color.red), lighten(color.green), lighten(color.blue), color.alpha);
}

} // namespace

void EkGraphIntervals::SetIntervals(std::vector<Interval> newIntervals,
                                    std::vector<std::unique_ptr<EkValue>> newBoundaries) {
    // Comes first, since a drag keeps indices into the lists that are replaced here.
    EndDrag();
    intervals = std::move(newIntervals);
    boundaries = std::move(newBoundaries);
    // Three intervals keep two boundaries; one or none keep none. Surplus boundaries are dropped.
    // Too few would be filled up with null, which GetEdges dereferences, so the caller has to pass
    // enough.
    boundaries.resize(std::max<size_t>(intervals.size(), 1) - 1);
    Invalidate();
}

// Automation may move boundaries past each other; an interval then has no width.
std::vector<double> EkGraphIntervals::GetEdges() const {
    // Each edge is at least the one before it: boundaries at 0.6 and 0.4 give 0, 0.6, 0.6, 1. The
    // boundaries themselves stay as they are.
    std::vector<double> edges{0};
    for (const auto& boundary : boundaries)
        edges.push_back(std::max(edges.back(), boundary->GetNormalized()));
    edges.push_back(1);
    return edges;
}

// ---- Painting ----

void EkGraphIntervals::Paint(const EkGraphEditor& editor, EkDrawer& drawer) {
    if (intervals.empty()) return;
    const EkRect& area = editor.GetGraphArea();
    const EkClipScope clip(drawer, area);
    const GraphView view = editor.GetView(*this);
    const std::vector<double> edges = GetEdges();
    for (size_t i = 0; i < intervals.size(); ++i) {
        const double left = view.ToPixelX(edges[i]), right = view.ToPixelX(edges[i + 1]);
        const EkColor color = intervals[i].color.alpha ? intervals[i].color : GetColor(drawer);
        if (int(i) == GetSelection())
            drawer.FillRectangle({int(left), area.y1, int(right), area.y2},
                                 color.WithAlpha(Scale(color.alpha, 40)));
        DrawInterval(editor, drawer, color, int(i), left, right);
        // The line is drawn after the interval's bar, so that the bar doesn't cover it. The first
        // interval has none, since its left edge is the fixed 0 and not a boundary.
        const int width = std::max(editor.ScaleX(2), 2);
        if (i > 0)
            drawer.FillRectangle({int(left), area.y1, int(left) + width - 1, area.y2}, MakeLighter(color));
    }
}

void EkGraphIntervals::DrawInterval(const EkGraphEditor& editor, EkDrawer& drawer, EkColor color, int index,
                                    double left, double right) {
    const Interval& interval = intervals[size_t(index)];
    const GraphView view = editor.GetView(*this);
    const int base = int(view.ToPixelY(baseValue));
    if (interval.value) {
        const int top = int(view.ToPixelY(interval.value->GetNormalized()));
        drawer.FillRectangle({int(left), std::min(top, base), int(right), std::max(top, base)},
                             color.WithAlpha(Scale(color.alpha, index == GetSelection() ? 200 : 60)));
    }
    if (HasHandle(index))
        drawer.FillCircle({int((left + right) / 2), base}, std::max(editor.ScaleX(2), 2),
                          drawer.GetStateColor(int(EkStdColor::Shape)));
    const std::vector<EkRect> places = GetLabelRects(editor, drawer, index);
    // With labels 20 pixels wide the interval has to be wider than 60 to show its name; without
    // labels, any width above 0 will do.
    if (const int room = places.empty() ? 0 : 3 * places[0].GetWidth(); right - left > room) {
        constexpr int gap = 2;
        const EkRect top{int(left), editor.GetGraphArea().y1 + gap, int(right), editor.GetGraphArea().y2};
        drawer.AlignedTextOut(drawer.GetFont(int(EkStdFont::Bold)), top, interval.name,
                              EkDrawer::TextCentered | EkDrawer::SingleLine,
                              drawer.GetStateColor(int(EkStdColor::Text)));
    }
    for (size_t i = 0; i < places.size(); ++i) {
        const Label& label = interval.labels[i];
        (label.isOn && label.isOn() ? label.on : label.off)->Draw(drawer, places[i]);
    }
}

std::vector<EkRect> EkGraphIntervals::GetLabelRects(const EkGraphEditor& editor, const EkDrawer& drawer,
                                                    int interval) const {
    const std::vector<Label>& labels = intervals[size_t(interval)].labels;
    if (labels.empty()) return {};
    constexpr int gap = 3;
    const EkRect& area = editor.GetGraphArea();
    const GraphView view = editor.GetView(*this);
    const std::vector<double> edges = GetEdges();
    // Cut to the plot, so that the labels stay in view when zooming has moved an edge of the
    // interval out of it.
    EkRect column{std::max(int(view.ToPixelX(edges[size_t(interval)])), area.x1) + gap, area.y1 + gap,
                  std::min(int(view.ToPixelX(edges[size_t(interval) + 1])), area.x2) - gap, area.y2 - gap};
    // One size for all, the largest over both looks of each label, so that nothing shifts when a
    // label switches between on and off. Both contents have to be set for this.
    EkPoint size;
    for (const Label& label : labels)
        for (const EkContentDataRef& content : {label.off, label.on}) {
            const EkPoint needed = content->ComputeSize(drawer);
            size = {std::max(size.x, needed.x), std::max(size.y, needed.y)};
        }
    // Both stacks start as the whole column, and each label takes its part off its own: if one
    // stacked from the top ends at y 25, the rest begins at 28. The places keep the order of the
    // labels, because Find and DrawInterval use them with the same index.
    EkRect stacks[] = {column, column};
    std::vector<EkRect> places;
    for (const Label& label : labels) {
        EkRect& rest = stacks[label.secondStack];
        const EkRect place = AlignRectangle(label.alignment, rest, size);
        if (label.fromTop)
            rest.y1 = place.y2 + gap;
        else
            rest.y2 = place.y1 - gap;
        places.push_back(place);
    }
    return places;
}

// ---- What lies where ----

bool EkGraphIntervals::HasHandle(int interval) const {
    // The outer intervals have one side that can't move. Four intervals have three boundaries, so
    // 1 and 2 have handles.
    return interval > 0 && interval < int(boundaries.size());
}

int EkGraphIntervals::GetIntervalAt(const EkGraphEditor& editor, int x) const {
    if (intervals.empty()) return -1;
    const GraphView view = editor.GetView(*this);
    const std::vector<double> edges = GetEdges();
    // A boundary's own column belongs to the interval on its right. The search stops at the last
    // interval, so places beside the plot give an interval too.
    size_t index = 0;
    while (index + 1 < intervals.size() && int(view.ToPixelX(edges[index + 1])) <= x) ++index;
    return int(index);
}

int EkGraphIntervals::GetBoundaryAt(const EkGraphEditor& editor, int x) const {
    const GraphView view = editor.GetView(*this);
    const std::vector<double> edges = GetEdges();
    // The first one in reach wins, so of boundaries in the same place the one with the lowest
    // index is taken. MoveBoundaries pushes the others along when it goes right.
    for (size_t i = 0; i < boundaries.size(); ++i)
        if (std::abs(int(view.ToPixelX(edges[i + 1])) - x) <= reachable) return int(i);
    return -1;
}

EkGraphIntervals::Place EkGraphIntervals::Find(const EkGraphEditor& editor, EkPoint point) const {
    // Tried in this order: boundary, label, handle, value. If none is hit, the interval is still
    // set, with Part::None, which is what Click needs to select it.
    Place place;
    if (!editor.GetGraphArea().Contains(point)) return place;
    place.interval = GetIntervalAt(editor, point.x);
    if (place.interval < 0) return place;
    place.index = GetBoundaryAt(editor, point.x);
    if (place.index >= 0) {
        place.part = Part::Boundary;
        return place;
    }
    ControlMeasurer measurer(const_cast<EkGraphEditor&>(editor));
    const std::vector<EkRect> labels = GetLabelRects(editor, measurer.GetDrawer(), place.interval);
    for (size_t i = 0; i < labels.size(); ++i)
        if (labels[i].Contains(point)) {
            place.part = Part::Label;
            place.index = int(i);
            return place;
        }
    const GraphView view = editor.GetView(*this);
    const std::vector<double> edges = GetEdges();
    const double middle =
        (view.ToPixelX(edges[size_t(place.interval)]) + view.ToPixelX(edges[size_t(place.interval) + 1])) / 2;
    if (HasHandle(place.interval) && std::abs(int(view.ToPixelY(baseValue)) - point.y) < reachable &&
        std::abs(int(middle) - point.x) < reachable)
        place.part = Part::Handle;
    else if (IsOnValue(editor, place.interval, point))
        place.part = Part::Value;
    return place;
}

bool EkGraphIntervals::IsOnValue(const EkGraphEditor& editor, int interval, EkPoint point) const {
    const EkValue* const value = intervals[size_t(interval)].value.get();
    return value &&
           std::abs(int(editor.GetView(*this).ToPixelY(value->GetNormalized())) - point.y) < reachable;
}

std::optional<EkStdCursor> EkGraphIntervals::GetCursorAt(const EkGraphEditor& editor, EkPoint point) const {
    if (editor.IsDragging(*this)) {
        if (dragged.part == Part::Handle) return EkStdCursor::Hollow;
        return dragged.part == Part::Value ? EkStdCursor::ArrowUpDown : EkStdCursor::ArrowLeftRight;
    }
    const Place place = Find(editor, point);
    if (place.interval < 0) return {};
    switch (place.part) {
    case Part::Boundary:
        return EkStdCursor::ArrowLeftRight;
    case Part::Label:
    case Part::Handle:
        return EkStdCursor::Link;
    case Part::Value:
        return EkStdCursor::ArrowUpDown;
    default:
        return selectable ? std::optional(EkStdCursor::Arrow) : std::nullopt;
    }
}

EkString EkGraphIntervals::GetHint(const EkGraphEditor& editor) const {
    const Place place = editor.IsDragging(*this) ? dragged : Find(editor, editor.GetMouse());
    switch (place.part) {
    case Part::Boundary:
        return boundaries[size_t(place.index)]->GetText();
    case Part::Value:
        return intervals[size_t(place.interval)].value->GetText();
    case Part::Handle:
        if (!editor.IsDragging(*this)) { // a value at the base lies behind it
            const bool hasValue = IsOnValue(editor, place.interval, editor.GetMouse());
            return hasValue ? intervals[size_t(place.interval)].value->GetText() : EkString();
        }
        return FormatText(u"{0} .. {1}", boundaries[size_t(place.interval) - 1]->GetText(),
                          boundaries[size_t(place.interval)]->GetText());
    default:
        return {};
    }
}

// ---- Mouse ----

bool EkGraphIntervals::OnSystemEvent(EkGraphEditor& editor, const Event& event) {
    if (!event.IsMouse()) return false;
    const EkPoint point = editor.GetPoint(event);
    // Comes before Find, because a drag goes on outside the plot, where Find gives no interval.
    if (editor.IsDragging(*this)) {
        Drag(editor, point, event.modifiers & Event::Ctrl);
        Invalidate();
        return true;
    }
    // On the scales beside the plot, too, for the first and the last interval.
    if (event.type == Event::RightButtonDown) return !intervals.empty();
    if (event.type == Event::RightButtonUp) {
        if (!intervals.empty()) OnRightClick.Post({this, point});
        return !intervals.empty();
    }
    const Place place = Find(editor, point);
    if (place.interval < 0) return false;
    switch (event.type) {
    case Event::LeftButtonDown:
        return StartDrag(editor, place, point);
    case Event::LeftButtonUp:
        Click(place);
        return true;
    case Event::LeftDoubleClick:
        if (place.part == Part::Boundary || place.part == Part::Label ||
            !IsOnValue(editor, place.interval, point))
            return false;
        OnValueDoubleClick.Post({this, place.interval});
        return true;
    case Event::MouseWheel: {
        EkValue* const value = intervals[size_t(place.interval)].value.get();
        if (!value) return false;
        // A delta of 240 gives two steps, or 0.02 of the range; below 120 the event's own step
        // count is taken.
        const double steps =
            std::abs(event.wheelDelta) > 119 ? event.wheelDelta / 120.0 : event.GetWheelSteps();
        ChangeValue(place.interval, value->GetNormalized() + steps * 0.01);
        Invalidate();
        return true;
    }
    default:
        return false;
    }
}

bool EkGraphIntervals::StartDrag(EkGraphEditor& editor, const Place& place, EkPoint point) {
    // Neither starts a drag. A label claims the press because Click follows on release; an empty
    // spot does so only if intervals are selectable.
    if (place.part == Part::None || place.part == Part::Label) return place.part == Part::Label || selectable;
    dragged = place;
    last = point;
    if (place.part == Part::Handle) {
        const GraphView view = editor.GetView(*this);
        const std::vector<double> edges = GetEdges();
        // Kept so that the interval doesn't jump to centre itself on the mouse: with sides at 100
        // and 180 and the mouse at 142, they become 42 and 38.
        reach[0] = point.x - view.ToPixelX(edges[size_t(place.interval)]);
        reach[1] = view.ToPixelX(edges[size_t(place.interval) + 1]) - point.x;
    }
    editor.BeginDrag(*this);
    return true;
}

void EkGraphIntervals::Click(const Place& place) {
    if (place.part == Part::Label) {
        OnLabelClick.Post({this, {place.interval, place.index}});
        return;
    }
    if (!selectable) return;
    StoreShared(*selection, deselectable && place.interval == GetSelection() ? -1 : place.interval);
    OnSelectionChange.Post({this});
    Invalidate();
}

void EkGraphIntervals::Drag(EkGraphEditor& editor, EkPoint point, bool fine) {
    const GraphView view = editor.GetView(*this);
    const EkPoint moved = point - last;
    if (dragged.part == Part::Handle) return DragHandle(editor, point, fine);
    last = point;
    if (dragged.part == Part::Value) {
        const double old = intervals[size_t(dragged.interval)].value->GetNormalized();
        // With Ctrl the step is relative, so pressing it during a drag causes no jump: five pixels
        // up make moved.y -5 and add 0.005. Otherwise the value goes to where the mouse is.
        ChangeValue(dragged.interval, fine ? old - moved.y * fineStep : view.ToValueY(point.y));
    } else {
        const double old = boundaries[size_t(dragged.index)]->GetNormalized();
        MoveBoundaries(dragged.index, {fine ? old + moved.x * fineWidth : view.ToValueX(point.x)});
    }
}

// Sideways it moves the interval, up and down it makes it narrower or wider.
void EkGraphIntervals::DragHandle(EkGraphEditor& editor, EkPoint point, bool fine) {
    const int first = dragged.interval - 1;
    const EkPoint moved = point - last;
    if (!fine) {
        const GraphView view = editor.GetView(*this);
        last = point;
        // Ten pixels up turn distances of 42 and 38 into 52 and 48. At 0 a side lies under the
        // mouse, and MoveBoundaries still keeps the two apart.
        for (double& distance : reach) distance = std::max(distance - moved.y, 0.0);
        MoveBoundaries(first, {view.ToValueX(point.x - reach[0]), view.ToValueX(point.x + reach[1])});
        return;
    }
    // Nothing to do while the mouse is at `last`, as after it was put back there. If it can't be
    // put back, `last` follows it, so that no movement counts twice.
    if (moved == EkPoint()) return;
    const double left = boundaries[size_t(first)]->GetNormalized();
    const double right = boundaries[size_t(first) + 1]->GetNormalized();
    MoveBoundaries(first, {left + (moved.x - moved.y) * fineWidth, right + (moved.x + moved.y) * fineWidth});
    // The mouse stays, so that the screen doesn't end.
    if (!editor.SetCursorPosition(last)) last = point;
}

void EkGraphIntervals::MoveBoundaries(int first, std::vector<double> wanted) {
    const int count = int(boundaries.size()), end = first + int(wanted.size());
    std::vector<double> before, after;
    for (const auto& boundary : boundaries) before.push_back(boundary->GetNormalized());
    after = before;
    // They keep so far from the edges that all which they push aside have room.
    for (int i = first; i < end; ++i) {
        // With three boundaries, the middle one is kept within 0.00001 and 0.99999. The second of
        // a wanted pair is measured from the new place of the first, so they can't cross.
        const double lowest = i > first ? after[size_t(i) - 1] + leastWidth : i * leastWidth;
        after[size_t(i)] = ClampNumber(wanted[size_t(i - first)], lowest, 1 - (count - 1 - i) * leastWidth);
    }
    // Neighbours give way only if they have to, and each pushes the next: with 0.2, 0.5 and 0.8,
    // moving the last to 0.4 gives 0.2, 0.39999, 0.4. The loop after this does the same to the
    // right. Boundaries that automation has moved past each other get back in order this way, too.
    for (int i = first - 1; i >= 0; --i)
        after[size_t(i)] = std::min(after[size_t(i)], after[size_t(i) + 1] - leastWidth);
    for (int i = end; i < count; ++i)
        after[size_t(i)] = std::max(after[size_t(i)], after[size_t(i) - 1] + leastWidth);
    for (int i = 0; i < count; ++i) {
        // Untouched boundaries are exact copies, so they are neither written nor reported.
        if (after[size_t(i)] == before[size_t(i)]) continue;
        boundaries[size_t(i)]->SetNormalized(after[size_t(i)]);
        OnBoundaryChange.Post({this, i});
    }
}

void EkGraphIntervals::ChangeValue(int interval, double position) {
    // Both callers make sure that there is a value, but their position may overshoot, as when the
    // wheel adds 0.01 to 0.995.
    intervals[size_t(interval)].value->SetNormalized(ClampNumber(position, 0, 1));
    OnValueChange.Post({this, interval});
}

void EkGraphIntervals::StoreHelp(EkXMLItem& element) const {
    AddHelp(element,
            u"<control>Left mouse button</control> can be used to select an interval. Drag interval "
            u"limits or vertical values. Drag band center point to move or resize the entire interval. "
            u"Hold <control>Ctrl</control> to get more precision.");
    AddHelp(element,
            u"<control>Left mouse button click on a selected interval</control> deselects the interval.");
    AddHelp(element, u"<control>Mouse wheel</control> modifies intercal vertical value.");
}
