#pragma once

#include "dsp/EkEqualizerBase.h"
#include "graphs/EkGraph.h"

class EkEqualizerEditor;

// The bands of an equaliser as points that the user pulls, with handles for their width.
class EkPullPointGraph : public EkGraph {
  public:
    explicit EkPullPointGraph(EkEqualizerEditor& owner) : owner(owner) {}

    // Upright handles for a number that nothing stores or hears yet.
    bool hasDynamicGain = false;
    double dynamicGains[EkEqualizerBase::BandCount] = {}; // dB

    Range GetRange() const override;
    void Paint(const EkGraphEditor& editor, EkDrawer& drawer) override;
    EkString GetHint(const EkGraphEditor& editor) const override;
    bool OnSystemEvent(EkGraphEditor& editor, const EkSystemEvent& event) override;
    void OnDragEnd(EkGraphEditor& editor) override;
    std::optional<EkStdCursor> GetCursorAt(const EkGraphEditor& editor, EkPoint point) const override;
    void StoreHelp(EkXMLItem& element) const override;

  private:
    enum class Part { None, Point, Width, DynamicGain };
    struct Place {
        Part part = Part::None;
        int band = -1;
        bool isBefore = false; // left of the point, or above it
        friend bool operator==(const Place&, const Place&) = default;
    };
    Place Find(const EkGraphEditor& editor, EkPoint point) const;
    bool OnDoubleClick(EkGraphEditor& editor, EkPoint point);
    // A band that was off comes back where the user wants it.
    bool ReviveBand(EkGraphEditor& editor, EkPoint point);
    void Reset(const Place& place);
    void Grab(EkGraphEditor& editor, const Place& place, EkPoint point);
    void Drag(EkGraphEditor& editor, EkPoint point, uint8_t modifiers);
    void Hold(bool isHeld);

    EkEqualizerEditor& owner;
    Place dragged, rightPressed;
    EkPoint last;
};
