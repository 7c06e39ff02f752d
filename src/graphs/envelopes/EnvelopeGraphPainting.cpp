/*
 * Draws an envelope in its graph and as a thumbnail, and makes the texts shown while something is
 * dragged. Paint works from back to front: curve, points, handles, selection rectangle, with a
 * GraphView turning values into pixels. Nothing here edits the envelope; the mode, dragIndex and
 * selection corners kept for the mouse only decide what is shown. IsInSelection serves both the
 * painting of a growing selection and the marking at its end, so the preview and the result agree.
 */
#include "foundation/EkFormatter.h"
#include "foundation/Rounding.h"
#include "graphs/EkGraphEditor.h"
#include "graphs/envelopes/EkEnvelopeGraph.h"
#include "values/EkUnit.h"

using Point = EkEnvelopePoint;

namespace {
// Takes by as a share of 256. The added 1 lets a full alpha keep the whole share: 255 with 200
// gives 256 * 200 >> 8 = 200, and alpha 0 gives 0.
int Scale(uint8_t alpha, int by) { return (alpha + 1) * by >> 8; }
int RoundPixel(double pixel) { return int(RoundHalfUp(pixel)); }
} // namespace

void EkEnvelopeGraph::Paint(const EkGraphEditor& editor, EkDrawer& drawer) {
    if (envelope.points.empty()) return;
    PaintCurve(editor, drawer);
    // In drawing mode a left press draws instead of grabbing, so the points and handles are left
    // out.
    if (!enabled || envelope.drawingMode) return;
    {
        // Markers at the edges are not cut.
        const EkClipScope clip(drawer, editor.GetOverlayRect());
        PaintPoints(editor, drawer);
    }
    // The clip for the markers has ended with its block, so the handles and the rectangle are cut
    // at the frame again.
    const EkClipScope clip(drawer, editor.GetFrameRect());
    PaintHandles(drawer);
    if (!editor.IsDragging(*this) || mode != DragMode::Select) return;
    const GraphView view = editor.GetView(*this);
    const EkPointF from = view.ToPixel(selectionStart), to = view.ToPixel(selectionEnd);
    drawer.DrawSelectionRectangle({int(from.x), int(from.y)}, {int(to.x), int(to.y)}, int(EkStdColor::Green));
}

// A point for each column: with more a translucent line would turn solid, with fewer it would have gaps where
// the editor is painted in parts.
void EkEnvelopeGraph::PaintCurve(const EkGraphEditor& editor, EkDrawer& drawer) {
    const EkClipScope clip(drawer, editor.GetFrameRect());
    const GraphView view = editor.GetView(*this);
    const EkRect &area = editor.GetGraphArea(), seen = drawer.GetClipRect();
    // Takes one column more on each side of the painted strip, as far as the graph goes, so that
    // the line runs across the strip's borders: a strip from 100 to 150 is computed from 99 to
    // 151.
    const int first = std::max(area.x1, seen.x1 - 1), last = std::min(area.x2, seen.x2 + 1);
    // A strip beside the graph leaves no columns, and the negative difference could become a huge
    // size below.
    if (first > last) return;
    std::vector<double> values(size_t(last - first) + 1);
    // The step is the width of one pixel in values, so values[x - first] belongs to column x.
    computer.Render(values.data(), view.ToValueX(first), view.ToValueX(1) - view.ToValueX(0),
                    int(values.size()));

    const EkColor color = GetColor(drawer);
    if (fills) {
        const EkColor fill = color.WithAlpha(Scale(color.alpha, 100));
        // The gradient's second color takes 128 off the brightest channel and scales the others
        // alike, which keeps the hue: 200, 100, 50 becomes 72, 36, 18. A brightest channel of 128
        // or less ends in black, and black itself is kept from dividing by 0.
        const int brightest = std::max({fill.red, fill.green, fill.blue}),
                  darker = std::max(brightest - 128, 0);
        const auto shade = [&](int channel) { return brightest ? channel * darker / brightest : 0; };
        const EkColor deep =
            EkColor::FromRGB(shade(fill.red), shade(fill.green), shade(fill.blue), fill.alpha);
        const int base = RoundPixel(view.ToPixelY(fillBase));
        for (int x = first; x <= last; ++x) {
            // The fill is held within the range, while the line below uses the values as they are.
            const double value = ClampNumber(values[size_t(x - first)], envelope.minY, envelope.maxY);
            const int y = RoundPixel(view.ToPixelY(value));
            // The curve can lie above or below the base, so the upper end is picked for each
            // column.
            drawer.FillRectangleGradient({x, std::min(y, base), x, std::max(y, base)}, fill, deep,
                                         EkDrawer::Direction::Vertical);
        }
    }

    std::vector<EkPointF> line;
    const double start = view.ToPixelX(envelope.points.front().x),
                 end = view.ToPixelX(envelope.points.back().x);
    // The fill covers all columns, but the line stops at the first and the last point, with a
    // pixel to spare.
    for (int x = first; x <= last; ++x)
        if (x >= start - 1 && x <= end + 1)
            line.push_back({double(x), view.ToPixelY(values[size_t(x - first)])});
    drawer.DrawLineStrip(line, color.WithAlpha(Scale(color.alpha, 200)));
}

// The corners may have been dragged in any direction, so they are put in order first. The borders
// count as inside.
bool EkEnvelopeGraph::IsInSelection(const Point& point) const {
    const auto [x1, x2] = std::minmax(selectionStart.x, selectionEnd.x);
    const auto [y1, y2] = std::minmax(selectionStart.y, selectionEnd.y);
    return point.x >= x1 && point.x <= x2 && point.y >= y1 && point.y <= y2;
}

void EkEnvelopeGraph::PaintPoints(const EkGraphEditor& editor, EkDrawer& drawer) {
    const GraphView view = editor.GetView(*this);
    const EkColor color = GetColor(drawer), handle = color.WithAlpha(Scale(color.alpha, 200));
    const bool selecting = editor.IsDragging(*this) && mode == DragMode::Select;
    const auto& points = envelope.points;
    for (int i = 0; i < points.GetCount(); ++i) {
        const Point& point = points[size_t(i)];
        const EkRect bar = GetSmoothingBar(view, i);
        // The circle takes its height from the bar, which keeps the two on one line.
        const int y = bar.y1;
        // A point that stands alone has no neighbour to smooth towards, so it gets no bar.
        if (points.GetCount() > 1) {
            drawer.FillRectangle({bar.x1, y - 1, bar.x2, y + 1}, handle);
            for (const int x : {bar.x1, bar.x2}) drawer.FillRectangle({x - 1, y - 5, x + 1, y + 5}, handle);
        }
        // Points inside the rectangle already look selected while it is being drawn, though their
        // flag is set only in OnDragEnd. Selection goes before the lock: a point that has both is
        // green, not red.
        const bool selected = point.Has(Point::Selected) || (selecting && IsInSelection(point));
        drawer.FillCircle({RoundPixel(view.ToPixelX(point.x)), y}, 2,
                          selected                   ? EkColor::FromRGB(0, 255, 0)
                          : point.Has(Point::Locked) ? EkColor::FromRGB(255, 0, 0)
                                                     : handle);
    }
}

void EkEnvelopeGraph::PaintHandles(EkDrawer& drawer) {
    const GraphView view = GetView();
    const EkColor color = GetColor(drawer), line = color.WithAlpha(Scale(color.alpha, 200));
    int hue, saturation, value;
    line.ToHSV(hue, saturation, value);
    EkColor inside = line;
    // Turns the brightness round but keeps the hue, so a bright ring gets a dark inside: 230
    // becomes 25.
    inside.SetHSV(hue, saturation, 255 - value);
    // A handle belongs to the curve after its point, so the last point has none. Types that use no
    // curvature are skipped as well.
    for (int i = 0; i + 1 < envelope.points.GetCount(); ++i) {
        const int properties = Point::GetProperties(envelope.points[size_t(i)].type);
        if (!(properties & (Point::UsesCurvature | Point::UsesCurvatureX))) continue;
        const EkPointF place = view.ToPixel(GetCurveHandle(i));
        const EkPoint center{int(place.x), int(place.y)};
        drawer.FillCircle(center, 3, inside);
        drawer.Circle(center, 3, line);
    }
}

// ---- Texts beside the mouse ----

EkString EkEnvelopeGraph::FormatPoint(const EkGraphEditor& editor, int index) const {
    const Point& point = envelope.points[size_t(index)];
    return formatPoint ? formatPoint(point) : editor.FormatPointValue({point.x, point.y});
}

EkString EkEnvelopeGraph::FormatShape(const Point& point) const {
    const auto percents = [](double curvature) {
        return EkString::FromInteger(int(RoundHalfUp(curvature * 100)));
    };
    const auto count = [&](const EkString& one, const EkString& several) {
        // The number is put in after translation, so one text serves all counts. The singular
        // covers everything below 2.
        const int repeats = point.GetRepeatCount();
        return repeats < 2 ? Translate(one) : FormatText(Translate(several), repeats);
    };
    switch (point.type) {
        using enum EkEnvelopePointType;
    // This type bends in both directions, so its text gives x first and then y.
    case Free1:
        return FormatText(u"{0}% x {1}%", percents(point.curvatureX), percents(point.curvature));
    case Smooth1:
    case Smooth2:
        return {};
    case Stairs:
        return count(u"1 stair", u"{0} stairs");
    case Pulses:
        return count(u"1 pulse", u"{0} pulses");
    case Saw:
        return count(u"1 tooth", u"{0} teeth");
    case Triangles:
        return count(u"1 triangle", u"{0} triangles");
    case Sines:
        return count(u"1 wave", u"{0} waves");
    default:
        return percents(point.curvature) + u"%";
    }
}

EkString EkEnvelopeGraph::GetHint(const EkGraphEditor& editor) const {
    if (!editor.IsDragging(*this)) return {};
    // Comes before the test of dragIndex, since a selection rectangle belongs to no point.
    if (mode == DragMode::Select) {
        const auto x = [&](double value) { return editor.FormatAxisValue(EkGraphEditor::BottomAxis, value); };
        const auto y = [&](double value) { return editor.FormatAxisValue(EkGraphEditor::LeftAxis, value); };
        return FormatText(u"{0}, {1}\n{2}, {3}", x(selectionStart.x), y(selectionStart.y), x(selectionEnd.x),
                          y(selectionEnd.y));
    }
    // A point can vanish during a drag, so the index is tested before use. Strokes get no text
    // either way.
    if (dragIndex < 0 || dragIndex >= envelope.points.GetCount()) return {};
    const Point& point = envelope.points[size_t(dragIndex)];
    switch (mode) {
    case DragMode::Point:
    case DragMode::Selection:
        return FormatPoint(editor, dragIndex);
    case DragMode::Curvature:
        return FormatShape(point);
    case DragMode::Segment:
        return FormatText(u"A = {0}\nB = {1}", FormatPoint(editor, dragIndex),
                          FormatPoint(editor, dragIndex + 1));
    case DragMode::LeftSmoothing:
        return PercentsToText(point.smoothingLeft);
    case DragMode::RightSmoothing:
        return PercentsToText(point.smoothingRight);
    default:
        return {};
    }
}

// Leaves a margin of one pixel around the curve, and computes one value for each column of the
// area inside it.
void DrawEnvelopeThumbnail(const EkEnvelope& envelope, EkDrawer& drawer, EkColorOp op) {
    const GraphView view{{1, 1, drawer.GetWidth() - 2, drawer.GetHeight() - 2},
                         envelope.minX,
                         envelope.maxX,
                         envelope.minY,
                         envelope.maxY};
    // Has to come before the width is used as the size of the buffer.
    if (!view.IsUsable()) return;
    std::vector<double> values(size_t(view.area.GetWidth()));
    EkEnvelopeComputer(envelope).Render(values.data(), envelope.minX, view.ToValueX(1) - view.ToValueX(0),
                                        int(values.size()));
    std::vector<EkPointF> line;
    // The first value belongs to minX, which lies at column 1 because of the margin, so value i is
    // drawn at i + 1.
    for (size_t i = 0; i < values.size(); ++i) line.push_back({double(i + 1), view.ToPixelY(values[i])});
    drawer.DrawLineStrip(line, drawer.GetStateColor(int(EkStdColor::Shape)), op);
}
