#pragma once

#include "foundation/EkList.h"
#include "foundation/EkRect.h"
#include "gui/EkContentData.h"

// A labelled place on an axis. Values are 0 at the start (left or bottom) and 1 at the end.
struct EkAxisMark {
    double value = 0;
    EkContentDataRef caption;
    EkList<double> subMarks; // values between this mark and the next

    // Written by Render.
    double pixel = 0;        // along the axis
    double viewPosition = 0; // 0..1 in the visible part
    int captionSize = 0;     // along the axis, in pixels
    EkRect captionRect;
};

// What of an axis is to be drawn. Doesn't outlive the renderer that filled it.
struct EkAxisLayout {
    struct Line {
        double pixel, value;
    };
    EkList<EkAxisMark*> shownMarks; // with captions that fit, in the order of their values
    EkList<Line> minorLines;        // without captions
    bool hasSubMarks = false;
};

// Finds out which marks of an axis fit into a strip, and where. Draws nothing. Belongs to whoever shows the
// axis, and outlives the controls that point to it.
//
//     EkAxisRendererFrequencyLog axis(std::log10(20), std::log10(20000));
//     EkAxisLayout layout;
//     axis.Render(drawer, strip, EkAxisRenderer::Horizontal, layout);
//     for (const EkAxisMark* const mark : layout.shownMarks) mark->caption->Draw(drawer, mark->captionRect);
class EkAxisRenderer {
  public:
    enum Orientation { Horizontal = 1, Vertical = 2 };
    static constexpr int usualSpacing = 10;

    virtual ~EkAxisRenderer() = default;
    // The drawer measures the captions; between two of them stay `spacing` pixels. The view is the visible
    // part of the axis, 0..1 when nothing is zoomed.
    virtual void Render(const EkDrawer& drawer, const EkRect& area, Orientation orientation,
                        EkAxisLayout& layout, int spacing = usualSpacing, double viewMinimum = 0,
                        double viewMaximum = 1) = 0;
};

// An axis of given marks, in the order of their values. On a crowded axis the ends keep their captions, then
// the highest values.
class EkAxisRendererList : public EkAxisRenderer {
  public:
    // With `hasSubMarks`, marks that don't fit become lines; if all fit, their sub-marks do.
    explicit EkAxisRendererList(bool hasSubMarks = false) : hasSubMarks(hasSubMarks) {}

    EkAxisMark& AddMark(double value, EkContentDataRef caption);
    EkAxisMark& AddMark(double value, const EkString& caption);
    void Clear() { marks.clear(); }
    const EkList<std::unique_ptr<EkAxisMark>>& GetMarks() const { return marks; }

    void Render(const EkDrawer& drawer, const EkRect& area, Orientation orientation, EkAxisLayout& layout,
                int spacing = usualSpacing, double viewMinimum = 0, double viewMaximum = 1) override;

  protected:
    void FillNumbers(int first, int last, int step, std::u16string_view unit);

  private:
    const bool hasSubMarks;
    EkList<std::unique_ptr<EkAxisMark>> marks;
};

// Levels from silence to `top` dB, closer together the lower they are.
class EkAxisRendererVolumedB : public EkAxisRendererList {
  public:
    explicit EkAxisRendererVolumedB(int top = 0);
};

// Levels in dB, evenly.
class EkAxisRendererVolumedBValues : public EkAxisRendererList {
  public:
    EkAxisRendererVolumedBValues(double minimum, double maximum, int step, bool withUnit = true) {
        FillMarks(minimum, maximum, step, withUnit);
    }
    void FillMarks(double minimum, double maximum, int step, bool withUnit = true);
};

// Frequencies between two decimal logarithms of Hz.
class EkAxisRendererFrequencyLog : public EkAxisRendererList {
  public:
    EkAxisRendererFrequencyLog(double minimum, double maximum);
};

class EkAxisRendererPercents : public EkAxisRendererList {
  public:
    EkAxisRendererPercents(int first, int last, int step) { FillMarks(first, last, step); }
    void FillMarks(int first, int last, int step) { FillNumbers(first, last, step, u"%"); }
};

class EkAxisRendererIntegers : public EkAxisRendererList {
  public:
    EkAxisRendererIntegers(int first, int last, int step) { FillMarks(first, last, step); }
    void FillMarks(int first, int last, int step) { FillNumbers(first, last, step, u""); }
};
