#pragma once

#include "graphics/EkColor.h"
#include "graphics/EkColorOp.h"

#include <cstddef>

// One operator's loops over pixels. Everything that draws ends in these three.
//
// Each pixel is combined with a colour at a weight of 0 to 255. The divisor is 256: full weight leaves a
// channel of 255 at 254, and weight 0 takes one level off too. Only Copy, Overlay and nothing else change
// alpha.
struct RowKernels {
    // A block of pixels, one colour and one coverage. `stride` leads from row to row, in pixels.
    void (*solid)(EkColor* pixels, int width, int height, ptrdiff_t stride, EkColor color, int coverage);
    // One colour, a coverage for each pixel.
    void (*masked)(EkColor* row, int count, EkColor color, const uint8_t* coverage);
    // A colour for each pixel, whose alpha is scaled by the opacity.
    void (*source)(EkColor* row, int count, const EkColor* source, int opacity);

    // Null for None and for what is no operator: nothing is drawn.
    static const RowKernels* For(EkColorOp op);
};
