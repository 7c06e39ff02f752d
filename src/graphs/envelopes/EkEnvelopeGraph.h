#pragma once

#include "controls/EkAxisRenderer.h"
#include "dsp/EkEnvelopeComputer.h"
#include "graphs/EkGraph.h"
#include "graphs/envelopes/EkStepSequence.h"
#include "presets/PresetOwner.h"

#include <climits>

// A curve that the user draws: with points, handles for curvature and smoothing, and a menu.
//
// It edits a copy. Its owner takes that over at each OnChange, and shows what others have changed:
//
//     graph.OnChange.AddHandler(*this, [this] { plugin.EditBand(band, graph.GetEnvelope()); });
//     graph.SetEnvelope(plugin.GetEnvelope(band));     // also what the plug-in has just taken: nothing
//     happens
class EkEnvelopeGraph : public EkGraph, public PresetOwner {
  public:
    EkEnvelopeGraph();

    const EkEnvelope& GetEnvelope() const { return envelope; }
    // Another curve ends a drag. One that differs in nothing but the selection is passed over.
    void SetEnvelope(const EkEnvelope& newEnvelope);
    // Changes with each curve that is set: points are named by index, which holds for one of them.
    int GetRevision() const { return revision; }

    EkEvent<EkOnNotifyParams> OnChange;   // by the user; posted, like the next one
    EkEvent<EkOnNotifyParams> OnReplaced; // there is another revision
    bool notifiesAtOnce = true;         // otherwise once, at the end of a drag

    int minimumPointCount = 0, maximumPointCount = INT_MAX;
    bool fills = true;
    EkStepSequence stepMemory; // for the next time that the user makes the curve from steps
    double fillBase = 0;       // where the filled area ends
    std::function<EkString(const EkEnvelopePoint& point)> formatPoint; // null: as the editor does

    // ---- Editing. Each is one change; positions are pixels of the editor. ----

    using Points = std::vector<int>; // ascending
    // What a menu acts on: the selection, or all points.
    Points GetSelectedPoints() const;
    // These return where the points are afterwards, since some may change their order or vanish.
    Points EditPoints(const Points& points, const std::function<void(EkEnvelopePoint&)>& change);
    Points Distribute(const Points& points);
    Points Randomize(const Points& points);
    void DeletePoints(const Points& points);
    // A staircase in place of all points.
    void SetSteps(const EkStepSequence& steps);
    // Drawing mode, snapping and grid.
    void EditOptions(const std::function<void(EkEnvelope&)>& change);

    // The direction is that of a stroke, 0 for a single point: it leaves out what lies on a straight line.
    void InsertPointAt(EkPoint point, int direction = 0);
    void DrawStroke(EkPoint point, int previousX);
    void EraseStroke(EkPoint point, int previousX);
    bool DeletePointAt(EkPoint point);

    // ---- What lies where: -1 is nothing. ----

    int FindPointAt(EkPoint point) const;
    int FindHandleAt(EkPoint point) const; // of curvature: the point at the start of the segment
    int FindCurveAt(EkPoint point) const;
    struct Edge {
        int point = -1;
        bool isLeft = false;
    };
    Edge FindEdgeAt(EkPoint point) const; // of smoothing
    EkPointF GetCurveHandle(int segment) const;
    double PositionToValueX(int pixel, bool snap) const;
    double PositionToValueY(int pixel, bool snap) const;

    Range GetRange() const override { return {envelope.minX, envelope.maxX, envelope.minY, envelope.maxY}; }
    EkAxisRenderer* GetGrid(bool vertical) override;
    void Paint(const EkGraphEditor& editor, EkDrawer& drawer) override;
    EkString GetHint(const EkGraphEditor& editor) const override;
    bool OnSystemEvent(EkGraphEditor& editor, const EkSystemEvent& event) override;
    void OnDragEnd(EkGraphEditor& editor) override;
    std::optional<EkStdCursor> GetCursorAt(const EkGraphEditor& editor, EkPoint point) const override;
    void StoreHelp(EkXMLItem& element) const override;
    bool StoreState(EkXMLItem& element) const override;
    void LoadState(const EkXMLItem& element) override;

    void SavePreset(EkXMLItem& preset) override;
    void LoadPreset(EkXMLItem& preset) override;
    bool HasPresetNames() const override { return false; }
    std::optional<EkContentDataRef> GetPresetContent(const EkXMLItem& preset,
                                                     const EkControl& list) const override;

  private:
    enum class DragMode {
        Select,
        Point,
        Selection,
        Curvature,
        Segment,
        LeftSmoothing,
        RightSmoothing,
        Draw,
        Erase
    };

    GraphView GetView() const; // not usable without an editor
    void MarkReplaced();
    void Changed();
    void Rebuild();
    // Changes, brings the points into order, and finds these again.
    Points ChangeAndFollow(const Points& points, const std::function<void()>& change);
    std::pair<int, int> GetStroke(int x, int previousX, int resting) const;
    EkRect GetSmoothingBar(const GraphView& view, int index) const;
    void PaintCurve(const EkGraphEditor& editor, EkDrawer& drawer);
    void PaintPoints(const EkGraphEditor& editor, EkDrawer& drawer);
    void PaintHandles(EkDrawer& drawer);
    EkString FormatPoint(const EkGraphEditor& editor, int index) const;
    EkString FormatShape(const EkEnvelopePoint& point) const;

    bool IsLocked(int index) const { return envelope.points[size_t(index)].Has(EkEnvelopePoint::Locked); }
    bool Grab(EkPoint point, bool keepsSelection);
    bool OnDoubleClick(EkGraphEditor& editor, EkPoint point);
    void ShowMenu(EkGraphEditor& editor, EkPoint point);
    void Drag(EkPoint point, uint8_t modifiers);
    void DragPoints(EkPoint point, bool fine);
    void DragCurvature(EkPoint point);
    void DragSegment(EkPoint point, bool fine);
    void DragSmoothing(EkPoint point);
    bool OnWheel(EkPoint point, int steps);
    bool OnKey(const EkSystemEvent& event);
    bool IsInSelection(const EkEnvelopePoint& point) const;

    EkEnvelope envelope;
    EkEnvelopeComputer computer;
    EkAxisRendererIntegers gridX{0, 10, 1}, gridY{0, 10, 1};
    int revision = 0;
    bool isOwn = true; // nobody has set one
    bool changePending = false;

    DragMode mode = DragMode::Select;
    int dragIndex = -1; // of the point, or of the segment's first one
    EkPoint last;
    int strokeStart = 0;                   // in pixels; the first point of a stroke stays
    EkPointF selectionStart, selectionEnd; // values
};

// A line over the whole drawer.
void DrawEnvelopeThumbnail(const EkEnvelope& envelope, EkDrawer& drawer,
                           EkColorOp op = EkColorOp::Alphablend);
