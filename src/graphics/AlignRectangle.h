#pragma once

#include "foundation/EkEnumerations.h"
#include "foundation/EkRect.h"

// A rectangle of this size inside another one.
inline EkRect AlignRectangle(EkAlignment alignment, const EkRect& area, EkPoint size) {
    // Two bits for each axis: at the start, at the end, otherwise centred.
    const auto place = [](int bits, int first, int last, int length) {
        return bits & 1 ? first : bits & 2 ? last - length + 1 : first + (last - length - first + 1) / 2;
    };
    return EkRect::FromSize(place(int(alignment), area.x1, area.x2, size.x),
                            place(int(alignment) >> 2, area.y1, area.y2, size.y), size.x, size.y);
}

// The same, but left and top mean the whole width and height: how the contents of controls are placed.
inline EkRect AlignRectangleOrFill(EkAlignment alignment, const EkRect& area, EkPoint size) {
    return AlignRectangle(
        alignment, area,
        {int(alignment) & 1 ? area.GetWidth() : size.x, int(alignment) & 4 ? area.GetHeight() : size.y});
}
