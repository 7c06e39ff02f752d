#pragma once

#include "foundation/EkEnumerations.h"

class EkBitmap;

// What a style paints of a control besides its draw state. Styles know no sliders and no check boxes.
struct PaintedValues {
    double from = 0, to = 0;     // both ends of a bar, 0..1; a dial points to the second
    bool hasValueButton = false; // of a slider, at its right end
    EkCheckBoxState check = EkCheckBoxState::Off;
    bool isRadio = false;              // one of a group
    const EkBitmap* ownMark = nullptr; // in place of the style's picture of the check state
    uint8_t ownMarkAlpha = 255;
    int thumbStart = 0, thumbEnd = -1; // first and last pixel along a scroll bar
};
