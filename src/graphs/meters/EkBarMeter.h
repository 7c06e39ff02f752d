#pragma once

#include "gui/EkControl.h"

class EkButton;

// A bar of small cells, like a row of lamps: lengthwise in its longer direction, from `minimum` at the left
// or bottom to `maximum`. It shows its ranges over each other, on a faint background.
class EkBarMeter : public EkControl {
  public:
    // A stretch of the bar in up to three colours, one after the other.
    struct Range {
        struct Part {
            Part(EkStdColor colorIndex = EkStdColor::Shape, double end = 0)
                : colorIndex(colorIndex), end(end) {}
            EkStdColor colorIndex;
            EkColor ownColor; // in place of that one unless its alpha is 0
            double end;       // where the next colour begins; the last one has no end
        };
        explicit Range(std::vector<Part> parts = {{}}) : parts(std::move(parts)) {}
        void Set(double newFrom, double newTo) { from = newFrom, to = newTo; }

        bool shown = true;
        double from = 0, to = 0;
        std::vector<Part> parts;
    };

    enum class TextButton { None, Below, Right };
    EkBarMeter(EkControl* parent, EkString id, TextButton button = TextButton::None,
               EkStdFont font = EkStdFont::Normal, EkPoint buttonSize = {32, 16});

    double minimum = 0, maximum = 1;
    int pitch = 2;                  // pixels of a cell, with the gap behind it
    std::vector<Range*> ranges;     // borrowed, the last one on top
    EkButton* textButton = nullptr; // its clicks are passed on as clicks of the bar

    // After ranges have changed: repaints if that changes any cell.
    void Update();

    EkPoint GetContentSize() override { return {10, 10}; }
    int GetPlasticFlags() override { return StretchesX | StretchesY; }
    void Paint(EkDrawer& drawer) override;

  private:
    // From cell to cell in one colour.
    struct Cells {
        int first, last;
        EkStdColor colorIndex;
        EkColor ownColor;
        friend bool operator==(const Cells&, const Cells&) = default;
        bool IsSameColor(const Cells& other) const {
            return colorIndex == other.colorIndex && ownColor == other.ownColor;
        }
    };
    EkRect GetBarRect() const;
    bool IsVertical() const;
    void AddCells(std::vector<Cells>& cells, double from, double to, const Range::Part& part) const;
    std::vector<Cells> GetCells() const;
    // Also those between them, in any order.
    void InvalidateCells(int first, int last);
    void DrawCells(EkDrawer& drawer, const Cells& cells, EkColor color) const;

    std::vector<Cells> shownCells;
};
