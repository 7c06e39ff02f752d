/*
 * Plain arithmetic on pixel rectangles, usable at compile time. Since the corners are inclusive,
 * sizes add 1 and far corners subtract 1.
 */
#pragma once

#include "foundation/EkVector2DT.h"

#include <algorithm>

// A rectangle in pixels. Both corners belong to it: {0, 0, 9, 4} is 10 wide and 5 high.
struct EkRect {
    // The default is empty: -1 - 0 + 1 gives width and height 0.
    int x1 = 0, y1 = 0, x2 = -1, y2 = -1;

    // FromSize(2, 3, 10, 5) is {2, 3, 11, 7}.
    static constexpr EkRect FromSize(int x, int y, int width, int height) {
        return {x, y, x + width - 1, y + height - 1};
    }
    constexpr int GetWidth() const { return x2 - x1 + 1; }
    constexpr int GetHeight() const { return y2 - y1 + 1; }
    constexpr EkPoint GetPosition() const { return {x1, y1}; }
    constexpr EkPoint GetSize() const { return {GetWidth(), GetHeight()}; }
    constexpr bool IsEmpty() const { return x2 < x1 || y2 < y1; }
    constexpr bool Contains(EkPoint point) const {
        return point.x >= x1 && point.x <= x2 && point.y >= y1 && point.y <= y2;
    }
    constexpr bool Contains(const EkRect& other) const {
        return other.x1 >= x1 && other.x2 <= x2 && other.y1 >= y1 && other.y2 <= y2;
    }
    constexpr EkRect Moved(int x, int y) const { return {x1 + x, y1 + y, x2 + x, y2 + y}; }
    constexpr EkRect Moved(EkPoint by) const { return Moved(by.x, by.y); }
    // Without an overlap the result is empty, and its size can be negative: columns 0 to 4 with 10
    // to 14 give x1 = 10, x2 = 4 and width -5. Test IsEmpty before using the size.
    constexpr EkRect Intersection(const EkRect& other) const {
        return {std::max(x1, other.x1), std::max(y1, other.y1), std::min(x2, other.x2),
                std::min(y2, other.y2)};
    }
    // The smallest rectangle around both; an empty one does not count.
    constexpr EkRect Union(const EkRect& other) const {
        if (IsEmpty()) return other;
        if (other.IsEmpty()) return *this;
        return {std::min(x1, other.x1), std::min(y1, other.y1), std::max(x2, other.x2),
                std::max(y2, other.y2)};
    }
    // Compares corners, so two empty rectangles can differ.
    friend constexpr bool operator==(const EkRect&, const EkRect&) = default;
};
