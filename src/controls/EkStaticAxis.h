#pragma once

#include "controls/EkAxisRenderer.h"
#include "gui/EkControl.h"

// A scale beside what it measures: upright when it is higher than wide.
class EkStaticAxis : public EkControl {
  public:
    // The renderer belongs to the caller.
    EkStaticAxis(EkControl* parent, EkString id, EkAxisRenderer* renderer);

    void SetRenderer(EkAxisRenderer* newRenderer);

    int spacing = EkAxisRenderer::usualSpacing; // between captions, in pixels
    bool hasTicks = true;
    int tickLength = 2;
    bool isBehind = false; // right of what it measures, or below it; otherwise left or above

    void Paint(EkDrawer& drawer) override;

  private:
    EkAxisRenderer* renderer;
};
