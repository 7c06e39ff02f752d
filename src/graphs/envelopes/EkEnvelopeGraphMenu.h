#pragma once

#include "controls/lists/EkWindowMenu.h"
#include "graphs/envelopes/EkEnvelopeGraph.h"

class EkButton;
class EkCheckBox;

// What a right click in an envelope graph opens: properties of some points, and what can be done with them.
// Everything takes effect at once. It closes when the graph gets another envelope, since it names the points
// by their index.
class EkEnvelopeGraphMenu : public EkWindowMenu {
  public:
    using Points = EkEnvelopeGraph::Points;
    // `place` is where a new point goes, in pixels of the editor; nothing: none can be inserted.
    EkEnvelopeGraphMenu(EkGraphEditor& editor, EkEnvelopeGraph& graph, Points points,
                        std::optional<EkPoint> place);

  private:
    using Point = EkEnvelopePoint;
    EkLayout& AddRow(EkControl& owner);
    EkCheckBox& AddBox(EkControl& owner, EkLayout& row, EkString id, const EkString& title,
                       const EkString& information, bool isOn, std::function<void(bool)> change);
    EkButton& AddButton(EkControl& owner, EkLayout& row, EkString id, const EkString& title,
                        const EkString& information, EkStdIcon icon, std::function<void()> click);
    void AddOptions(bool allLocked);
    void AddSnapping(EkLayout& row, bool vertical);
    void AddCommands(std::optional<EkPoint> place);
    void AddCurvature();
    void AddSmoothing();
    void OpenStepSequencer();
    void ShowGridMenu(EkControl& button, bool vertical);

    // Null once the graph has other points, or is gone. Closes the menu then.
    EkEnvelopeGraph* GetGraph();
    void SetFlag(int flag, bool isOn);
    void Edit(const std::function<void(Point&)>& change);

    const EkControlPointerTo<EkGraphEditor> editor;
    EkEnvelopeGraph& graph;
    const int revision;
    Points points;
    std::array<EkBitmap, 12> typeIcons;
};
