/*
 * Hosts graphs that it doesn't own and gives them a common view, axes and mouse handling. The
 * zoomers hold the view; OnZoom copies it into fractions from 0 to 1, and UpdateView then
 * refreshes the grids and tells the graphs. GetView maps these fractions onto the range of whoever
 * asks. An event goes to the editor's own zoom gestures first, then to a running drag, to the
 * graphs in order, to the keys and at last to the base class. Graph and editor point at each
 * other, so whichever goes first has to clear the link.
 */
#include "graphs/EkGraphEditor.h"

#include "controls/EkScrollBar.h"
#include "controls/EkZoomer.h"
#include "controls/StoreTypeHelp.h"
#include "foundation/EkFormatter.h"
#include "foundation/Rounding.h"
#include "foundation/Translate.h"
#include "graphs/EkOverlayPainter.h"
#include "gui/EkLayoutCorner.h"
#include "gui/EkWindows.h"
#include "io/EkXMLItem.h"
#include "values/EkUnit.h"

using Event = EkSystemEvent;

namespace {

// 0 for events that press none.
uint8_t GetPressedButton(const Event& event) {
    constexpr uint8_t buttons[] = {Event::LeftButton, Event::RightButton, Event::MiddleButton};
    const bool isDouble = event.type >= Event::LeftDoubleClick && event.type <= Event::MiddleDoubleClick;
    // The remainder picks the button only while the button-down and the double-click types each
    // start at a multiple of 3, in the order left, right, middle. A double click counts as a press
    // too, as a drag may begin with it.
    return event.IsButtonDown() || isDouble ? buttons[event.type % 3] : 0;
}

bool IsRelease(const Event& event, uint8_t button) {
    constexpr uint8_t buttons[] = {Event::LeftButton, Event::RightButton, Event::MiddleButton};
    return event.type >= Event::LeftButtonUp && event.type <= Event::MiddleButtonUp &&
           buttons[event.type - Event::LeftButtonUp] == button;
}

} // namespace

EkGraphEditor::EkGraphEditor(EkControl* parent, EkString id) : EkControl(parent, std::move(id)) {
    axes[RightAxis].shown = false;
    auto* const frame = new EkLayoutCorner(this);
    const auto addZoomer = [&](EkString name, EkZoomer::Orientation orientation, EkString edge) {
        constexpr double minimalPage = 1e-8;
        auto* const zoomer =
            new EkZoomer(this, std::move(name), orientation, 0, 1, EkZoomer::AllButtons, minimalPage);
        EkXMLItem place;
        place.SetAttribute(u"target", std::move(edge));
        frame->LoadControlXML(*zoomer, place);
        zoomer->OnChange.AddHandler(*this, &EkGraphEditor::OnZoom);
        return zoomer;
    };
    zoomerX = addZoomer(u"ZoomerX", EkZoomer::Horizontal, u"bottom");
    zoomerY = addZoomer(u"ZoomerY", EkZoomer::Vertical, u"right");
    // Stays last, since arranging uses both zoomers.
    ApplyDefaultSize();
}

EkGraphEditor::~EkGraphEditor() {
    // Ends the drag while the graph can still reach the editor. Clearing the pointers afterwards
    // keeps graphs that live longer from calling into it.
    EndDrag();
    for (EkGraph* const graph : graphs) graph->editor = nullptr, graph->painter = nullptr;
}

// ---- Graphs ----

void EkGraphEditor::AddGraph(EkGraph& graph, bool takeRange) {
    // This also covers a graph that is already here, so none is listed twice.
    if (graph.editor) graph.editor->RemoveGraph(graph);
    graph.editor = this;
    graphs.Add(&graph);
    // Only the first graph can set the range of the axes; later ones would change the scale under
    // those present.
    if (takeRange && graphs.GetCount() == 1) {
        const EkGraph::Range range = graph.GetRange();
        axes[BottomAxis].minimum = range.minX, axes[BottomAxis].maximum = range.maxX;
        axes[LeftAxis].minimum = range.minY, axes[LeftAxis].maximum = range.maxY;
    }
    UpdateGrids();
    if (graph.overlay) {
        graph.painter = new EkOverlayPainter(*this, graph);
        PlacePainters();
    }
    // Comes after the grids and the painter are in place, since the graph may draw itself for the
    // view right here.
    graph.OnViewChanged(*this);
    Invalidate();
}

void EkGraphEditor::RemoveGraph(EkGraph& graph) {
    if (graph.editor != this) return;
    // The drag ends while the graph is still listed and linked; otherwise `dragged` would be left
    // pointing at a graph that may be about to vanish.
    if (dragged == &graph) EndDrag();
    graphs.erase(std::find(graphs.begin(), graphs.end(), &graph));
    delete std::exchange(graph.painter, nullptr);
    graph.editor = nullptr;
    UpdateGrids();
    UpdateHint();
    Invalidate();
}

// ---- Texts ----

void EkGraphEditor::SetAxis(AxisSide side, Axis axis) {
    // Compared before the new axis replaces the old one. Captions take room, so showing or hiding
    // them moves the graph area, while other changes need new grids at most.
    const bool changesMargins = axis.shown != axes[side].shown;
    axes[side] = std::move(axis);
    if (changesMargins && arranged)
        Refresh();
    else
        UpdateGrids();
    Invalidate();
}

EkString EkGraphEditor::FormatAxisValue(AxisSide side, double value) const {
    return axes[side].format ? axes[side].format(value) : PercentsToText(value);
}

EkString EkGraphEditor::FormatPointValue(EkPointF value) const {
    if (formatPoint) return formatPoint(value);
    return FormatText(u"{0}\n{1}", FormatAxisValue(BottomAxis, value.x), FormatAxisValue(LeftAxis, value.y));
}

EkString EkGraphEditor::FormatDecibels(double value) { return FormatText(u"{+0.2} dB", value); }
EkString EkGraphEditor::FormatLogFrequency(double value) { return Log10FrequencyToText(value); }

// ---- Size and view ----

EkRect EkGraphEditor::GetMargins() const {
    constexpr int plain = 5;
    const int caption = ScaleX(41), captionHeight = ScaleY(17);
    return {axes[LeftAxis].shown ? caption : plain, plain, axes[RightAxis].shown ? caption : plain,
            axes[BottomAxis].shown ? captionHeight : plain};
}

EkPoint EkGraphEditor::GetContentSize() {
    const EkRect margins = GetMargins();
    return GetCaptionSpace() + EkPoint{margins.x1 + margins.x2, margins.y1 + margins.y2};
}

// The content size covers just the captions and margins; this leaves 96 by 96 for the graphs.
EkPoint EkGraphEditor::GetMinimalContentSize() { return GetContentSize() + EkPoint{96, 96}; }

void EkGraphEditor::Arrange() {
    // The zoomers are shown or hidden first, since visible ones take room. The base class then
    // settles the client area, from which the graph area follows, and only after that can painters
    // and graphs be told.
    zoomerX->SetVisible(zoomableX);
    zoomerY->SetVisible(zoomableY);
    EkControl::Arrange();
    const EkRect margins = GetMargins();
    graphArea = {clientRect.x1 + margins.x1, clientRect.y1 + margins.y1, clientRect.x2 - margins.x2,
                 clientRect.y2 - margins.y2};
    PlacePainters();
    UpdateView();
}

EkRect EkGraphEditor::GetFrameRect() const {
    return {graphArea.x1 - 1, graphArea.y1 - 1, graphArea.x2 + 1, graphArea.y2 + 1};
}

EkRect EkGraphEditor::GetOverlayRect() const {
    return {graphArea.x1 - 2, clientRect.y1, clientRect.x2, graphArea.y2 + 2};
}

void EkGraphEditor::PlacePainters() {
    const EkRect area = GetOverlayRect();
    for (EkGraph* const graph : graphs) {
        if (!graph->painter) continue;
        graph->painter->position = area.GetPosition();
        // An editor smaller than its margins would give a negative size.
        graph->painter->SetSize({std::max(area.GetWidth(), 0), std::max(area.GetHeight(), 0)});
        graph->painter->UpdateWindowPosition();
    }
}

void EkGraphEditor::SetZoomable(bool x, bool y) {
    zoomableX = x;
    zoomableY = y;
    zoomerX->SetVisible(x); // or they take room until the first arrangement
    zoomerY->SetVisible(y);
    if (arranged) Refresh();
}

// The visible part of a range: 20 to 120 seen from 0.25 to 0.75 is 45 to 95. The graph area comes
// along, so the result converts between pixels and values.
GraphView EkGraphEditor::GetView(const EkGraph::Range& range) const {
    const double width = range.maxX - range.minX, height = range.maxY - range.minY;
    return {graphArea, range.minX + width * viewX[0], range.minX + width * viewX[1],
            range.minY + height * viewY[0], range.minY + height * viewY[1]};
}

void EkGraphEditor::OnZoom() {
    viewX[0] = zoomerX->GetPosition();
    viewX[1] = viewX[0] + zoomerX->GetPage();
    // The vertical bar counts from the top.
    viewY[1] = 1 - zoomerY->GetPosition();
    // Uses the upper end set just before: position 0.2 with page 0.5 shows 0.3 to 0.8.
    viewY[0] = viewY[1] - zoomerY->GetPage();
    UpdateView();
}

void EkGraphEditor::UpdateView() {
    UpdateGrids();
    // Counts by index and asks for the size each time, because a graph may add or remove others in
    // its handler, which would invalidate iterators.
    for (size_t i = 0; i < graphs.size(); ++i) graphs[i]->OnViewChanged(*this);
    UpdateHint();
    Invalidate();
}

void EkGraphEditor::ZoomInAt(EkPoint point) {
    const EkPointF place = GetView().ToValue(point);
    if (zoomableX) zoomerX->ZoomInAt(place.x);
    // Turned over, since the vertical bar counts from the top and the view from the bottom.
    if (zoomableY) zoomerY->ZoomInAt(1 - place.y);
    OnZoom();
}

void EkGraphEditor::ZoomOutAt(EkPoint point) {
    const EkPointF place = GetView().ToValue(point);
    if (zoomableX) zoomerX->ZoomOutAt(place.x);
    if (zoomableY) zoomerY->ZoomOutAt(1 - place.y);
    OnZoom();
}

// Takes the nearest snap point, which needs them in ascending order. With 0, 0.25 and 0.5, a
// fraction of 0.3 gives 0.25, and 0.375, midway, goes up to 0.5. Without points the fraction
// returns as it is, not even clamped.
double EkGraphEditor::Snap(const Grid& grid, double fraction) {
    const std::vector<double>& points = grid.snapPoints;
    if (points.empty()) return fraction;
    fraction = ClampNumber(fraction, 0, 1);
    const auto above = std::lower_bound(points.begin(), points.end(), fraction);
    if (above == points.begin()) return points.front();
    if (above == points.end()) return points.back();
    return fraction - above[-1] < *above - fraction ? above[-1] : *above;
}

// ---- Events ----

bool EkGraphEditor::OnSystemEvent(const Event& event) {
    // A handler may destroy the editor; this tells afterwards whether it still exists.
    const EkControlPointer self(*this);
    // Kept before anybody handles the event, since the hint and the wheel use this position.
    if (event.IsMouse()) mouse = GetPoint(event);
    // BeginDrag isn't told which button began the drag, so it takes the last one pressed from
    // here.
    if (const uint8_t button = GetPressedButton(event)) pressedButton = button;
    const bool handled =
        HandleGesture(event) || HandleDrag(event) || OfferToGraphs(event) || HandleKey(event);
    // No member may be touched any more, so the event counts as handled.
    if (!self) return true;
    if (event.IsMouse()) {
        UpdateHint();
        if (cursorReadOut) Invalidate();
    }
    return handled || EkControl::OnSystemEvent(event);
}

bool EkGraphEditor::HandleGesture(const Event& event) {
    const GraphView view = GetView();
    if (!view.IsUsable()) return false;
    const EkPoint point = GetPoint(event);
    const EkPointF place = view.ToValue(point);
    const bool starts = zoomableX && zoomableY && event.modifiers & Event::Alt && graphArea.Contains(point);
    const auto end = [&] { // whatever became of the button
        return event.type == Event::Hidden || event.type == Event::MouseLeave ||
               (event.type == Event::MouseMove && !IsLeftDown());
    };
    // The release can be missed, for instance when it happens elsewhere. The gesture is then
    // dropped without zooming, and the event goes on to the others.
    if (gesture != Gesture::None && end()) {
        gesture = Gesture::None;
        Invalidate();
        return false;
    }
    switch (event.type) {
    case Event::LeftButtonDown:
        if (!starts) return false;
        gesture = event.modifiers & Event::Ctrl ? Gesture::Pan : Gesture::Zoom;
        gestureStart = gestureEnd = place;
        Invalidate();
        return true;
    case Event::LeftButtonUp: {
        // Cleared before zooming, so that the graphs and painting no longer find a gesture. A
        // release that ends none is left to the others.
        const Gesture ended = std::exchange(gesture, Gesture::None);
        if (ended == Gesture::Zoom) ZoomTo(gestureStart, gestureEnd);
        return ended != Gesture::None;
    }
    case Event::LeftDoubleClick:
        if (starts) ZoomOutAt(point);
        return starts;
    case Event::RightDoubleClick:
        if (starts) ZoomInAt(point);
        return starts;
    case Event::MouseMove:
        if (gesture == Gesture::None) return false;
        if (gesture == Gesture::Zoom) {
            gestureEnd = place;
            Invalidate();
        } else {
            // What was grabbed stays under the mouse: moving right by 0.1 moves the view left by
            // 0.1. The vertical sign is the opposite, since that bar counts from the top.
            zoomerX->SetPosition(zoomerX->GetPosition() + gestureStart.x - place.x);
            zoomerY->SetPosition(zoomerY->GetPosition() + place.y - gestureStart.y);
            OnZoom();
            // While the bars move freely this is the old start again. Where they stop at an end,
            // the drag goes on from what now lies under the mouse, so turning back works at once.
            gestureStart = GetView().ToValue(point);
        }
        return true;
    default:
        return false;
    }
}

void EkGraphEditor::ZoomTo(EkPointF from, EkPointF to) {
    // The braces matter: this form of minmax returns copies, whereas the one with two arguments
    // would return references to temporaries.
    const auto [left, right] = std::minmax({ClampNumber(from.x, 0, 1), ClampNumber(to.x, 0, 1)});
    const auto [bottom, top] = std::minmax({ClampNumber(from.y, 0, 1), ClampNumber(to.y, 0, 1)});
    // Also needed when nothing is zoomed, to remove the rectangle. A click without movement has no
    // size and leaves the view as it was.
    Invalidate();
    if (right <= left || top <= bottom) return;
    zoomerX->SetRange(0, 1, left, right - left);
    // From 0.4 to 0.9 becomes position 0.1 and page 0.5, counted from the top.
    zoomerY->SetRange(0, 1, 1 - top, top - bottom);
    OnZoom();
}

void EkGraphEditor::BeginDrag(EkGraph& graph) {
    // There is one drag at a time; a former one ends properly, with its own OnDragEnd and OnEdit.
    EndDrag();
    dragged = &graph;
    dragButton = pressedButton;
    graph.OnEdit.Post({&graph, true});
}

void EkGraphEditor::EndDrag() {
    // Cleared first, so that a handler that calls EndDrag again finds nothing to end. The graph is
    // used once more after OnDragEnd, which therefore must not destroy it.
    EkGraph* const graph = std::exchange(dragged, nullptr);
    if (!graph) return;
    graph->OnDragEnd(*this);
    graph->OnEdit.Post({graph, false});
    UpdateHint();
    Invalidate();
}

// While a graph is dragged, nobody else hears of the mouse.
bool EkGraphEditor::HandleDrag(const Event& event) {
    if (!dragged) return false;
    // The real state of the button, in case its release never arrived: the next move then ends the
    // drag.
    const bool isHeld = dragButton == Event::LeftButton    ? IsLeftDown()
                        : dragButton == Event::RightButton ? IsRightDown()
                                                           : IsMiddleDown();
    const bool ends = IsRelease(event, dragButton) || event.type == Event::MouseLeave ||
                      event.type == Event::Hidden || (event.type == Event::MouseMove && !isHeld) ||
                      !IsEnabledInTree();
    if (ends) {
        EndDrag();
        return event.IsMouse();
    }
    // Only moves are passed on. The graph learns of the release through OnDragEnd, not as an
    // event.
    if (event.type == Event::MouseMove) dragged->OnSystemEvent(*this, event);
    return event.IsMouse();
}

bool EkGraphEditor::OfferToGraphs(const Event& event) {
    const EkControlPointer self(*this);
    const auto offered = graphs; // handlers may change the list
    for (EkGraph* const graph : offered) {
        // A graph that an earlier handler removed may no longer exist, so the pointer is only
        // compared until it is found in the present list.
        if (std::find(graphs.begin(), graphs.end(), graph) == graphs.end()) continue;
        if (!graph->visible || !graph->enabled || !GetView(*graph).IsUsable()) continue;
        if (graph->OnSystemEvent(*this, event) || !self) return true;
    }
    return false;
}

bool EkGraphEditor::HandleKey(const Event& event) {
    if (event.type == Event::MouseWheel) {
        if (GetView().IsUsable()) event.wheelDelta < 0 ? ZoomOutAt(mouse) : ZoomInAt(mouse);
        return true;
    }
    if (event.type == Event::KeyDown || event.type == Event::KeyUp) {
        // Relies on the four arrow keys having adjacent codes from Left to Down.
        if (event.key < EkKey::Left || event.key > EkKey::Down) return false;
        EkZoomer& zoomer = event.key == EkKey::Left || event.key == EkKey::Right ? *zoomerX : *zoomerY;
        const bool back = event.key == EkKey::Left || event.key == EkKey::Up;
        EkScrollBar& bar = *zoomer.GetScrollBar();
        // The release is taken as well, though it moves nothing.
        if (event.type == Event::KeyDown) back ? bar.StepBack(true) : bar.StepForward(true);
        return true;
    }
    if (event.type != Event::Character || event.character < u'0' || event.character > u'9') return false;
    if (!zoomableX && !zoomableY) return false;
    // 1 shows all, and each further digit a quarter less.
    const double zoom = std::pow(0.75, event.character == u'0' ? 9 : event.character - u'1');
    // The key 2 shows 0.75, 3 shows 0.56 and 9 about 0.1; 0 follows as the tenth step with about
    // 0.075.
    if (zoomableX) zoomerX->SetZoom(zoom);
    if (zoomableY) zoomerY->SetZoom(zoom);
    OnZoom();
    return true;
}

EkStdCursor EkGraphEditor::GetCursorAt(EkPoint point, const EkCursor*& custom) {
    if (gesture == Gesture::Pan) return EkStdCursor::Move;
    if (gesture == Gesture::Zoom) return EkStdCursor::Cross;
    for (EkGraph* const graph : graphs) {
        if (!graph->visible || !graph->enabled || !GetView(*graph).IsUsable()) continue;
        // During a drag only the dragged graph may choose the cursor, even where others lie above
        // it.
        if (dragged && dragged != graph) continue;
        if (const auto cursor = graph->GetCursorAt(*this, point)) return *cursor;
    }
    const uint8_t held = EkWindows::Get().GetInputState();
    if (held & Event::Alt && (zoomableX || zoomableY))
        return held & Event::Ctrl ? EkStdCursor::Move : EkStdCursor::Cross;
    return EkControl::GetCursorAt(point, custom);
}

// ---- Help and state ----

void EkGraphEditor::StoreHelp(EkXMLItem& element) const {
    EkControl::StoreHelp(element);
    StoreTypeHelp(
        element, u"Graph editor", u"Graph editor will show and edit one or more graphs.",
        {u"<control>Zoomers</control> below and on the right control zoom and position of the view.",
         u"<control>Mouse wheel</control> zooms in or out. Alternatively you can zoom in using <control>Alt "
         u"+ right "
         u"button double click</control> and out using <control>Alt + left button double click</control>. ",
         u"<control>Drag a rectangle using the left mouse button while holding Alt</control> zooms into the "
         u"selected "
         u"rectangle if possible.",
         u"<control>Drag using the left mouse button while holding Alt and Ctrl</control> to scroll the "
         u"view. This is "
         u"not possible when zoomed all the way out."});
    for (const EkGraph* const graph : graphs) graph->StoreHelp(element);
}

bool EkGraphEditor::StoreState(EkXMLItem& element) {
    bool stored = EkControl::StoreState(element);
    for (int i = 0; i < graphs.GetCount(); ++i) {
        // Graphs are known by their position alone, so loading needs them added in the same order.
        // One without state leaves a gap in the numbers, which keeps the others in place.
        EkXMLItem state(FormatText(u"graph{0}", i));
        if (!graphs[size_t(i)]->StoreState(state)) continue;
        element.AppendSubItem(std::make_unique<EkXMLItem>(std::move(state)));
        stored = true;
    }
    return stored;
}

void EkGraphEditor::LoadState(const EkXMLItem& element) {
    EkControl::LoadState(element);
    for (int i = 0; i < graphs.GetCount(); ++i)
        if (const EkXMLItem* const state = element.FindSubItem(FormatText(u"graph{0}", i)))
            graphs[size_t(i)]->LoadState(*state);
    // Takes over what the zoomers now hold, and tells the graphs only once their own state is
    // loaded.
    OnZoom();
}
