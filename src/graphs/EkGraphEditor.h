#pragma once

#include "graphs/EkGraph.h"
#include "gui/EkControl.h"

#include <functional>

class EkAxisRenderer;
class EkZoomer;

// Shows graphs over a grid with up to three labelled axes, and lets the user zoom, scroll and edit them.
//
//     EkGraphEditor& editor = *new EkGraphEditor(&panel, u"Bands");
//     editor.SetXAxis({1.301, 4.301}, &frequencies, EkGraphEditor::FormatFrequency);
//     editor.AddGraph(bands);                  // stays the caller's
class EkGraphEditor : public EkControl {
  public:
    explicit EkGraphEditor(EkControl* parent, EkString id = {});
    ~EkGraphEditor() override;

    // The first one lies on top. With `takeRange` the axes show its range.
    void AddGraph(EkGraph& graph, bool takeRange = false);
    void RemoveGraph(EkGraph& graph);
    const EkList<EkGraph*>& GetGraphs() const { return graphs; }

    // ---- Axes ----

    enum AxisSide { BottomAxis, LeftAxis, RightAxis, AxisCount };
    using FormatValue = std::function<EkString(double value)>;
    struct Axis {
        double minimum = 0, maximum = 1; // for texts alone
        // Marks and grid lines. Without it, or with less than a tenth in view, the grid is plain. Borrowed.
        EkAxisRenderer* renderer = nullptr;
        FormatValue format = nullptr; // percents
        bool shown = true;
    };
    const Axis& GetAxis(AxisSide side) const { return axes[side]; }
    void SetAxis(AxisSide side, Axis axis);
    std::function<EkString(EkPointF value)> formatPoint; // null: the texts of both axes
    EkString FormatAxisValue(AxisSide side, double value) const;
    EkString FormatPointValue(EkPointF value) const;
    static EkString FormatDecibels(double value);     // "+0.00 dB"
    static EkString FormatLogFrequency(double value); // log10 of Hz

    bool axisLines = true;
    bool cursorReadOut = false; // the point under the mouse, when no graph has a hint

    // ---- View ----

    void SetZoomable(bool x, bool y);
    // Where a graph lies. Ask for it anew each time.
    GraphView GetView(const EkGraph& graph) const { return GetView(graph.GetRange()); }
    GraphView GetView(const EkGraph::Range& range) const;
    GraphView GetView() const { return GetView(EkGraph::Range()); } // of 0..1
    const EkRect& GetGraphArea() const { return graphArea; }
    EkRect GetFrameRect() const; // one pixel around it
    // From the top of the control to two pixels below the graphs: markers at the edges are not cut.
    EkRect GetOverlayRect() const;
    void ZoomInAt(EkPoint point);
    void ZoomOutAt(EkPoint point);
    // After a graph's range or grid has changed.
    void UpdateView();
    // The nearest grid line to a position (0..1 of the whole range), or the position itself without lines.
    double SnapX(double fraction) const { return Snap(grids[BottomAxis], fraction); }
    double SnapY(double fraction) const { return Snap(grids[LeftAxis], fraction); }
    bool HasSnapPoints(bool vertical) const {
        return !grids[vertical ? LeftAxis : BottomAxis].snapPoints.empty();
    }

    // ---- Mouse ----

    // In pixels of this control; the last place that it heard of.
    EkPoint GetMouse() const { return mouse; }
    bool IsMouseInside() const { return IsMouseOver() && graphArea.Contains(mouse); }
    // From a graph's OnSystemEvent, when a button went down. Ends with that button, when the mouse or the
    // editor goes, or with the graph; OnDragEnd comes once.
    void BeginDrag(EkGraph& graph);
    void EndDrag();
    bool IsDragging(const EkGraph& graph) const { return dragged == &graph; }

    EkPoint GetContentSize() override;
    EkPoint GetMinimalContentSize() override;
    int GetPlasticFlags() override { return StretchesX | StretchesY; }
    void Arrange() override;
    void Paint(EkDrawer& drawer) override;
    bool OnSystemEvent(const EkSystemEvent& event) override;
    EkStdCursor GetCursorAt(EkPoint point, const EkCursor*& custom) override;
    void StoreHelp(EkXMLItem& element) const override;
    bool HasTypeHelp() const override { return true; }
    bool StoreState(EkXMLItem& element) override;
    void LoadState(const EkXMLItem& element) override;

  private:
    friend class EkGraph;

    struct Line {
        int pixel;
        bool major;
    };
    struct Caption {
        EkString text;
        EkRect area;
        int layout; // made of EkDrawer::TextLayout
    };
    // What an axis shows at present.
    struct Grid {
        std::vector<Line> lines;
        std::vector<Caption> captions;
        std::vector<double> snapPoints; // ascending, with 0 and 1; empty: nothing snaps
    };
    enum class Gesture { None, Zoom, Pan };
    // For each caption of a plain grid.
    EkPoint GetCaptionSpace() const { return {std::max(ScaleX(60), 1), std::max(ScaleY(30), 1)}; }

    static double Snap(const Grid& grid, double fraction);
    EkRect GetMargins() const; // widths
    EkRect GetCaptionStrip(AxisSide side) const;
    void PlacePainters();
    void UpdateGrids();
    void UpdateGrid(AxisSide side, EkAxisRenderer& renderer);
    void UpdatePlainGrid(AxisSide side);
    void UpdateHint();
    EkRect GetLabelRect(EkPoint point, EkPoint labelSize) const;
    void PaintGrid(EkDrawer& drawer);
    void PaintHint(EkDrawer& drawer);
    void OnZoom();
    void ZoomTo(EkPointF from, EkPointF to);
    bool HandleGesture(const EkSystemEvent& event);
    bool HandleDrag(const EkSystemEvent& event);
    bool OfferToGraphs(const EkSystemEvent& event);
    bool HandleKey(const EkSystemEvent& event);

    EkList<EkGraph*> graphs;
    Axis axes[AxisCount];
    Grid grids[AxisCount];
    EkZoomer *zoomerX = nullptr, *zoomerY = nullptr;
    bool zoomableX = true, zoomableY = true;
    double viewX[2] = {0, 1}, viewY[2] = {0, 1}; // 0..1 of the whole
    EkRect graphArea;

    EkPoint mouse, hintPlace;
    EkString hint;
    bool hintIsReadOut = false;
    EkGraph* dragged = nullptr;
    uint8_t pressedButton = 0, dragButton = 0; // EkSystemEvent::Modifiers
    Gesture gesture = Gesture::None;
    EkPointF gestureStart, gestureEnd; // 0..1 of the whole
};
