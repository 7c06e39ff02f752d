#pragma once

#include "graphics/EkBitmap.h"

// The picture of a mouse pointer.
struct EkCursor {
    EkBitmap bitmap;
    EkPoint hotSpot;
    // Pixels with less alpha are transparent where the system knows no translucent pointers.
    uint8_t alphaThreshold = 0;
};
