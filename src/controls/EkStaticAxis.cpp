/*
 * Draws a scale whose marks are worked out by a renderer shared with the caller, adding ticks and
 * captions at the places it returns. The renderer must stay alive as long as it is set here, and
 * without one nothing is painted.
 */
#include "controls/EkStaticAxis.h"

EkStaticAxis::EkStaticAxis(EkControl* parent, EkString id, EkAxisRenderer* renderer)
    : EkControl(parent, std::move(id)), renderer(renderer) {
    SetControlType(EkControlType::Static);
    SetFont(EkStdFont::Small);
    tabStop = false;
    passive = true;
    minimalClientSize = {12, 12};
    ApplyDefaultSize();
}

void EkStaticAxis::SetRenderer(EkAxisRenderer* newRenderer) {
    renderer = newRenderer;
    Invalidate();
}

void EkStaticAxis::Paint(EkDrawer& drawer) {
    if (!renderer) return;
    const EkRect area = areaRect;
    // A square area counts as upright.
    const bool isHorizontal = area.GetHeight() < area.GetWidth();
    EkAxisLayout layout;
    renderer->Render(drawer, area, isHorizontal ? EkAxisRenderer::Horizontal : EkAxisRenderer::Vertical,
                     layout, spacing);
    EkColor color = drawer.GetStateColor(int(EkStdColor::Shape));
    // Half as opaque as the shape colour: 255 becomes 128.
    color = color.WithAlpha(uint8_t((color.alpha + 1) >> 1));
    // Ticks face what is measured.
    for (EkAxisMark* const mark : layout.shownMarks) {
        const int at = int(mark->pixel);
        // Both ends belong to the rectangle: with y2 at 20 and a length of 2, the tick covers 19
        // and 20.
        EkRect tick;
        if (isHorizontal)
            tick = isBehind ? EkRect{at, area.y1, at, area.y1 + tickLength - 1}
                            : EkRect{at, area.y2 - tickLength + 1, at, area.y2};
        else
            tick = isBehind ? EkRect{area.x1, at, area.x1 + tickLength - 1, at}
                            : EkRect{area.x2 - tickLength + 1, at, area.x2, at};
        if (hasTicks) drawer.FillRectangle(tick, color);
        // Captions stand beside their ticks, also where two axes share a renderer.
        const EkAlignment side = isBehind ? EkAlignment::Left : EkAlignment::Right;
        // The caption may be shared, so it is made unique before the change, and just when the
        // side differs, not at every painting.
        if (!isHorizontal && mark->caption->alignment != side) mark->caption.MakeUnique().alignment = side;
        mark->caption->Draw(drawer, mark->captionRect);
    }
}
