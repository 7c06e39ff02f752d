#pragma once

#include "foundation/EkRect.h"

#include <cmath>

// The one mapping between values and pixels: which part of a graph is seen, and where it lies in the editor.
struct GraphView {
    EkRect area;                           // pixels
    double x1 = 0, x2 = 1, y1 = 0, y2 = 1; // values at its edges; y1 is the bottom

    // Else there is nothing to paint, to hit or to divide by.
    bool IsUsable() const {
        return area.GetWidth() > 1 && area.GetHeight() > 1 && std::isfinite(x2 - x1) &&
               std::isfinite(y2 - y1) && x2 > x1 && y2 > y1;
    }
    double ToPixelX(double x) const { return area.x1 + (x - x1) * ((area.x2 - area.x1) / (x2 - x1)); }
    double ToPixelY(double y) const { return area.y2 - (y - y1) * ((area.y2 - area.y1) / (y2 - y1)); }
    double ToValueX(double pixel) const { return x1 + (pixel - area.x1) * ((x2 - x1) / (area.x2 - area.x1)); }
    double ToValueY(double pixel) const { return y1 + (area.y2 - pixel) * ((y2 - y1) / (area.y2 - area.y1)); }
    EkPointF ToPixel(EkPointF value) const { return {ToPixelX(value.x), ToPixelY(value.y)}; }
    EkPointF ToValue(EkPointF pixel) const { return {ToValueX(pixel.x), ToValueY(pixel.y)}; }
    EkPointF ToValue(EkPoint pixel) const { return ToValue(EkPointF{double(pixel.x), double(pixel.y)}); }
};
