#include "gui/DirtyRegion.h"

#include <cstddef>
#include <cstdint>

namespace {

int64_t GetArea(const EkRect& area) {
    return area.IsEmpty() ? 0 : int64_t(area.GetWidth()) * area.GetHeight();
}

} // namespace

void DirtyRegion::Add(EkRect area) {
    if (area.IsEmpty()) return;
    // Joins whatever costs no more together than apart. The result may reach others, so it starts again.
    for (size_t i = 0; i < rectangles.size();) {
        const EkRect both = area.Union(rectangles[i]);
        if (GetArea(both) > GetArea(area) + GetArea(rectangles[i]) && rectangles.size() < mostRectangles) {
            ++i;
            continue;
        }
        area = both;
        rectangles.erase(rectangles.begin() + std::ptrdiff_t(i));
        i = 0;
    }
    rectangles.push_back(area);
}
