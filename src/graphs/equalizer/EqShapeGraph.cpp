/*
 * Draws the response of the owner's equaliser as a filled curve over a logarithmic frequency axis.
 * Paint designs the filters from the model on each call, so it keeps no state between calls, then
 * walks the visible pixel columns and strokes the points it gathered there.
 */
#include "graphs/equalizer/EqShapeGraph.h"

#include "foundation/Rounding.h"
#include "graphs/equalizer/EkEqualizerEditor.h"

EkGraph::Range EqShapeGraph::GetRange() const {
    return {EkEqualizerBase::LowestX, EkEqualizerBase::HighestX, -highest, highest};
}

void EqShapeGraph::Paint(const EkGraphEditor& editor, EkDrawer& drawer) {
    const double sampleRate = owner.GetSampleRate();
    // Designed anew, which takes less time than waiting for the sound.
    const auto filters = std::make_unique<EqualizerFilters>();
    owner.GetModel().Design(*filters, sampleRate);

    const GraphView view = editor.GetView(*this);
    const EkRect& area = editor.GetGraphArea();
    const EkClipScope clip(drawer, area);
    const EkRect seen = drawer.GetClipRect();
    // The fill has about 100/256 of the line's opacity: alpha 255 gives 100, alpha 127 gives 50.
    const EkColor color = GetColor(drawer), fill = color.WithAlpha(100 * (color.alpha + 1) / 256);
    const int base = int(RoundHalfUp(view.ToPixelY(0)));
    std::vector<EkPointF> line;
    // One point beyond what is seen on both sides, so that parts fit together.
    for (int x = std::max(area.x1, seen.x1 - 1); x <= std::min(area.x2, seen.x2 + 1); ++x) {
        // The axis holds exponents of ten, so a value of 3 stands for 1000 Hz.
        const double frequency = std::pow(10, view.ToValueX(x));
        if (frequency >= sampleRate / 2) break; // there is nothing above
        const double y = view.ToPixelY(ClampNumber(filters->GetResponse(frequency), -highest, highest));
        const int pixel = int(RoundHalfUp(y));
        drawer.FillRectangle({x, std::min(pixel, base), x, std::max(pixel, base)}, fill);
        line.push_back({double(x), y});
    }
    drawer.DrawLineStrip(line, color);
    if (!isThick) return;
    for (EkPointF& point : line) ++point.y;
    drawer.DrawLineStrip(line, color);
}
