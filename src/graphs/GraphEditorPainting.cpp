/*
 * Works out the grid lines, captions, snap points and mouse hint of the graph editor, and paints
 * them with the graphs. UpdateGrids fills a Grid for each of the three axes, through UpdateGrid
 * where a renderer serves and UpdatePlainGrid otherwise, and PaintGrid only reads the result.
 * UpdateHint likewise keeps the text and its place for PaintHint. A change to the view, the axes
 * or the graph area therefore shows in the grid only after UpdateGrids has run again. Paint goes
 * from the grid through the graphs to the hint and the zoom frame, each over the one before.
 */
#include "controls/EkAxisRenderer.h"
#include "foundation/Rounding.h"
#include "graphs/EkGraphEditor.h"
#include "gui/ControlLook.h"

// The grid and the axes are worked out when they change, so that painting changes nothing: a window is
// painted in any number of parts.

namespace {

// Captions are smaller than the editor's other texts.
class CaptionLook final : public ControlLook {
  public:
    using ControlLook::ControlLook;
    EkFont& GetFont(int font) override {
        return ControlLook::GetFont(font < 0 ? int(EkStdFont::Small) : font);
    }
};

EkColor Invert(EkColor color, int alpha) {
    return EkColor::FromRGB(255 - color.red, 255 - color.green, 255 - color.blue, alpha);
}
// Adding 1 keeps full alpha exact: 255 scaled by 120 is 256 * 120 >> 8 = 120.
int Scale(uint8_t alpha, int by) { return (alpha + 1) * by >> 8; }

constexpr int subdivisions = 4; // of a field of the grid

} // namespace

void EkGraphEditor::UpdateGrids() {
    // Emptied first, so that an unusable view keeps no lines, captions or snap points of an
    // earlier one.
    for (Grid& grid : grids) grid = {};
    if (!GetView().IsUsable()) return;
    for (const AxisSide side : {BottomAxis, LeftAxis, RightAxis}) {
        const bool isBottom = side == BottomAxis;
        const double* const view = isBottom ? viewX : viewY;
        EkAxisRenderer* renderer = axes[side].renderer;
        // The first graph with a grid for this direction wins over the axis's own renderer. The
        // right axis doesn't ask the graphs.
        for (EkGraph* const graph : graphs)
            if (EkAxisRenderer* const grid = side == RightAxis ? nullptr : graph->GetGrid(!isBottom)) {
                renderer = grid;
                break;
            }
        // Closer than that the marks would be too far apart.
        if (renderer && view[1] - view[0] > 0.1)
            UpdateGrid(side, *renderer);
        else
            UpdatePlainGrid(side);
    }
}

EkRect EkGraphEditor::GetCaptionStrip(AxisSide side) const {
    constexpr int gap = 4;
    switch (side) {
    case BottomAxis:
        return {graphArea.x1, graphArea.y2 + 1, graphArea.x2, clientRect.y2};
    case LeftAxis:
        return {clientRect.x1, graphArea.y1, graphArea.x1 - gap, graphArea.y2};
    default:
        return {graphArea.x2 + gap, graphArea.y1, clientRect.x2, graphArea.y2};
    }
}

void EkGraphEditor::UpdateGrid(AxisSide side, EkAxisRenderer& renderer) {
    const bool isBottom = side == BottomAxis;
    const double* const view = isBottom ? viewX : viewY;
    // Measures with the small font that PaintGrid draws captions in, so that their rectangles fit.
    CaptionLook look(*this);
    const EkDrawer measurer(&look);
    EkAxisLayout layout;
    renderer.Render(measurer, GetCaptionStrip(side),
                    isBottom ? EkAxisRenderer::Horizontal : EkAxisRenderer::Vertical, layout,
                    EkAxisRenderer::usualSpacing, view[0], view[1]);

    Grid& grid = grids[side];
    const int align = side == LeftAxis ? EkDrawer::TextRight : 0;
    if (axes[side].shown)
        for (const EkAxisMark* const mark : layout.shownMarks)
            grid.captions.push_back({mark->caption->GetText(), mark->captionRect,
                                     align | EkDrawer::TextMiddle | EkDrawer::SingleLine});
    // The left axis already gives the horizontal lines and their snap points.
    if (side == RightAxis) return;

    const auto add = [&](double pixel, double value, bool major) {
        grid.lines.push_back({int(pixel), major});
        grid.snapPoints.push_back(value);
    };
    const auto& marks = layout.shownMarks;
    // The first and last marks get no line. Written as i + 1 < size(), the test also holds for an
    // empty list, where size() - 1 would wrap round.
    for (size_t i = 1; i + 1 < marks.size(); ++i) add(marks[i]->pixel, marks[i]->value, true);
    if (layout.hasSubMarks) {
        for (const auto& line : layout.minorLines) add(line.pixel, line.value, false);
    } else {
        // Cuts each interval between marks in four, pixels and values in step: from 100 to 140
        // with values 0 to 1 come 110, 120 and 130 with 0.25, 0.5 and 0.75. The outer intervals
        // are cut too.
        for (size_t i = 1; i < marks.size(); ++i) {
            const EkAxisMark &from = *marks[i - 1], &to = *marks[i];
            for (int part = 1; part < subdivisions; ++part) {
                const double place = double(part) / subdivisions;
                add(from.pixel + place * (to.pixel - from.pixel),
                    from.value + place * (to.value - from.value), false);
            }
        }
    }
    if (grid.snapPoints.empty()) return;
    // 0 and 1 are the two ends of the axis, but they are added only where there are other points.
    // The sort is needed because major points were added before minor ones.
    grid.snapPoints.push_back(0);
    grid.snapPoints.push_back(1);
    std::sort(grid.snapPoints.begin(), grid.snapPoints.end());
}

// Evenly spaced values, to which nothing snaps.
void EkGraphEditor::UpdatePlainGrid(AxisSide side) {
    const bool isBottom = side == BottomAxis;
    const double* const view = isBottom ? viewX : viewY;
    const Axis& axis = axes[side];
    Grid& grid = grids[side];
    const int length = isBottom ? graphArea.GetWidth() : graphArea.GetHeight();
    const EkPoint space = GetCaptionSpace();
    constexpr int most = 1000; // no screen has room for more, but a damaged definition may ask for it
    // Each interval has room for a caption: 600 pixels at 60 each give 10. A count of 0 skips both
    // loops below and leaves just the captions at the ends.
    const int count = std::min(length / (isBottom ? space.x : space.y), most);

    if (axis.shown) {
        const auto format = [&](double place) {
            // place runs over the visible part, position over the whole axis: with a view from 0.5
            // to 1 on an axis from -60 to 0, place 0 is position 0.5 and shows -30.
            const double position = view[0] + place * (view[1] - view[0]);
            return FormatAxisValue(side, axis.minimum + position * (axis.maximum - axis.minimum));
        };
        const int align = EkDrawer::SingleLine | (side == LeftAxis ? EkDrawer::TextRight : 0);
        constexpr int middle = EkDrawer::TextMiddle | EkDrawer::SingleLine;
        const EkRect strip = GetCaptionStrip(side);
        if (isBottom) {
            grid.captions.push_back({format(0), strip, middle});
            grid.captions.push_back({format(1), strip, middle | EkDrawer::TextRight});
        } else {
            grid.captions.push_back({format(0), strip, align | EkDrawer::TextBottom});
            grid.captions.push_back({format(1), strip, align});
        }
        for (int i = 1; i < count; ++i) {
            // Multiplying before dividing keeps rounding errors from adding up over the steps, and
            // 64 bits keep the product from overflowing.
            const int offset = int(int64_t(i) * length / count);
            EkRect box = strip;
            if (isBottom) {
                box.x1 = graphArea.x1 + offset - space.x;
                box.x2 = graphArea.x1 + offset + space.x;
                grid.captions.push_back({format(double(i) / count), box, EkDrawer::TextCentered | middle});
            } else {
                box.y1 = graphArea.y2 - offset - space.y / 2;
                box.y2 = graphArea.y2 - offset + space.y / 2;
                grid.captions.push_back({format(double(i) / count), box, align | middle});
            }
        }
    }

    if (side == RightAxis) return;
    // Evens out the two directions, as captions are usually wider than high. With a space of 60 by
    // 15, closer is 4 at the bottom, so 600 pixels get 160 lines with a major one every 15 pixels.
    // On the left closer is 1, and major lines are 15 pixels apart as well.
    const int closer = std::max(1, isBottom ? space.x / space.y : space.y / space.x);
    const int lines = count * subdivisions * closer;
    for (int i = 1; i < lines; ++i) {
        const int offset = int(int64_t(i) * length / lines);
        grid.lines.push_back(
            {isBottom ? graphArea.x1 + offset : graphArea.y2 - offset, i % subdivisions == 0});
    }
}

void EkGraphEditor::Paint(EkDrawer& drawer) {
    if (!GetView().IsUsable()) return;
    PaintGrid(drawer);
    // Graphs with onTop come in the second pass. Within a pass the list runs backwards, so its
    // first graph is painted last and lies uppermost; UpdateHint searches in the matching order.
    // Overlay graphs are skipped, as EkOverlayPainter paints its graph above the editor's
    // children.
    for (const bool onTop : {false, true})
        for (auto graph = graphs.rbegin(); graph != graphs.rend(); ++graph) {
            if (!(*graph)->visible || (*graph)->overlay || (*graph)->onTop != onTop) continue;
            if (GetView(**graph).IsUsable()) (*graph)->Paint(*this, drawer);
        }
    PaintHint(drawer);
    if (gesture == Gesture::Zoom) {
        const GraphView view = GetView();
        // The drag may go in any direction, so its corners are put in order first. Larger values
        // lie higher up, so y2 gives the top edge and y1 the bottom.
        const auto [x1, x2] = std::minmax(gestureStart.x, gestureEnd.x);
        const auto [y1, y2] = std::minmax(gestureStart.y, gestureEnd.y);
        drawer.Rectangle({int(RoundHalfUp(view.ToPixelX(x1))), int(RoundHalfUp(view.ToPixelY(y2))),
                          int(RoundHalfUp(view.ToPixelX(x2))), int(RoundHalfUp(view.ToPixelY(y1)))},
                         0xFFFFFFFF, EkColorOp::Invert);
    }
}

void EkGraphEditor::PaintGrid(EkDrawer& drawer) {
    const EkColor shape = drawer.GetStateColor(int(EkStdColor::Shape));
    const EkColor line = shape.WithAlpha(Scale(shape.alpha, 150)),
                  text = shape.WithAlpha(Scale(shape.alpha, 180)); // small, so it needs more contrast
    const EkColor major = Invert(shape, Scale(shape.alpha, 120)),
                  minor = Invert(shape, Scale(shape.alpha, 50));
    const EkRect& area = graphArea;

    if (axisLines && axes[BottomAxis].shown) drawer.FillRectangle({area.x1, area.y2, area.x2, area.y2}, line);
    if (axisLines && (axes[LeftAxis].shown || axes[RightAxis].shown))
        drawer.FillRectangle({area.x1, area.y1, area.x1, area.y2}, line);

    for (const AxisSide side : {BottomAxis, LeftAxis, RightAxis}) {
        for (const Line& line : grids[side].lines) {
            const EkRect place = side == BottomAxis ? EkRect{line.pixel, area.y1, line.pixel, area.y2}
                                                    : EkRect{area.x1, line.pixel, area.x2, line.pixel};
            if (area.Contains(place)) drawer.FillRectangle(place, line.major ? major : minor);
        }
        // Boxes of bottom captions reach one caption space to either side of their line, so they
        // are cut off at the ends of the strip. The clip ends with each pass and doesn't affect
        // the next axis's lines.
        const EkClipScope clip(drawer, side == BottomAxis ? GetCaptionStrip(side) : clientRect);
        for (const Caption& caption : grids[side].captions)
            drawer.AlignedTextOut(drawer.GetFont(int(EkStdFont::Small)), caption.area, caption.text,
                                  caption.layout, text);
    }
}

// ---- The text beside the mouse ----

void EkGraphEditor::UpdateHint() {
    EkString text;
    // The mouse may be captured, and then it is elsewhere.
    if (GetView().IsUsable() && (dragged || IsMouseInside())) {
        // Goes from the uppermost graph down, and the first that gives a text wins.
        for (const bool onTop : {true, false})
            for (const EkGraph* const graph : graphs) {
                if (!text.IsEmpty() || !graph->visible || graph->onTop != onTop) continue;
                if (GetView(*graph).IsUsable()) text = graph->GetHint(*this);
            }
        hintIsReadOut = text.IsEmpty() && cursorReadOut;
        if (hintIsReadOut) {
            const Axis &x = axes[BottomAxis], &y = axes[LeftAxis];
            // Taken with the ranges of the axes, so that ToValue gives axis values instead of
            // positions from 0 to 1.
            const GraphView view = GetView({x.minimum, x.maximum, y.minimum, y.maximum});
            if (view.IsUsable()) text = FormatPointValue(view.ToValue(mouse));
        }
    }
    // The same text still needs a repaint once the mouse has moved, because the label follows it.
    if (text == hint && (text.IsEmpty() || mouse == hintPlace)) return;
    hint = text;
    hintPlace = mouse;
    Invalidate();
}

EkRect EkGraphEditor::GetLabelRect(EkPoint point, EkPoint labelSize) const {
    constexpr int distance = 20;
    const EkRect& area = graphArea;
    EkRect box;
    // Centred on the point in height, then moved into the area: between 0 and 100, a label 20 high
    // at 95 first gets 85 to 104, then 78 to 99.
    box.y1 = std::max(point.y - labelSize.y / 2, area.y1 + 1);
    box.y2 = box.y1 + labelSize.y - 1;
    if (box.y2 >= area.y2) {
        box.y2 = area.y2 - 1;
        box.y1 = std::max(area.y2 - labelSize.y - 2, area.y1 + 1);
    }
    // Goes to the right of the point, or to the left if it would reach the edge: between 0 and
    // 200, a label 60 wide at 150 first gets 170 to 229, then 69 to 130.
    box.x1 = std::max(area.x1, point.x) + distance;
    box.x2 = box.x1 + labelSize.x - 1;
    if (box.x2 >= area.x2) {
        box.x2 = std::min(point.x, area.x2) - distance;
        box.x1 = box.x2 - labelSize.x - 1;
    }
    return box;
}

void EkGraphEditor::PaintHint(EkDrawer& drawer) {
    if (hint.IsEmpty()) return;
    const EkFont& font = drawer.GetFont(-1);
    const EkContentDataRef content = EkContentDataRef::ConstructText(hint, 0);
    content->borders = EkPoint();
    // The extra 4 make up for the 2 pixels by which the text is inset on each side.
    const EkRect box = GetLabelRect(hintPlace, content->ComputeSize(drawer) + EkPoint{4, 4});
    const EkColor shape = drawer.GetStateColor(int(EkStdColor::Shape));
    const EkColor text = hintIsReadOut ? shape.WithAlpha(255) : Invert(shape, 255);
    // Brightness of the text colour's opposite. The weights add up to 65535, so the shift by 16
    // keeps the result below 255: white text gives a frame of 0, black text one of 254.
    const int grey = (19595 * (255 - text.red) + 38469 * (255 - text.green) + 7471 * (255 - text.blue)) >> 16;
    const EkColor frame = EkColor::FromRGB(grey, grey, grey), contrast = frame.GetContrastColor();
    drawer.Rectangle(box, frame);
    // Nearly opaque: the text is to be read over dark graphs and bright curves.
    drawer.FillRectangle({box.x1 + 1, box.y1 + 1, box.x2 - 1, box.y2 - 1}, frame.WithAlpha(230));
    // Small letters need more contrast than the colour has.
    const EkColor legible = EkColor::FromRGB((text.red + contrast.red) / 2, (text.green + contrast.green) / 2,
                                             (text.blue + contrast.blue) / 2);
    drawer.AlignedTextOut(font, {box.x1 + 2, box.y1 + 2, box.x2 - 2, box.y2 - 2}, hint, 0, legible);
}
