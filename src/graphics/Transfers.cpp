// Pictures and masks drawn pixel by pixel, without scaling.

#include "graphics/Brush.h"
#include "graphics/EkAlphaMask.h"

#include <cstring>

namespace {

// The part of a target area that the clip rectangle and the source leave, and where the source's first pixel
// would lie.
struct Transfer {
    // In target coordinates, with the last row and column included.
    EkRect visible;
    // May lie outside the target, even at negative coordinates. Subtracting it turns a target
    // position into a source position.
    EkPoint start;

    Transfer(const EkRect& area, EkPoint origin, const EkRect& clip, int sourceWidth, int sourceHeight) {
        const EkRect limited = Limited(area);
        // With an area from x = 10 and an origin of 4, the source's first pixel would lie at 6, so
        // target column 10 shows source column 4. A source 8 wide then covers columns 6 to 13 at
        // most.
        start = limited.GetPosition() - Limited(origin);
        visible = limited.Intersection(clip).Intersection(
            EkRect::FromSize(start.x, start.y, sourceWidth, sourceHeight));
    }
};

void DrawPicture(EkBitmap& target, const EkRect& area, const EkBitmap& source, EkPoint origin, int opacity,
                 EkColorOp op) {
    const RowKernels* kernels = RowKernels::For(op);
    const Transfer part(area, origin, target.GetClipRect(), source.GetWidth(), source.GetHeight());
    // An operation without kernels draws nothing.
    if (!kernels || part.visible.IsEmpty()) return;
    for (int y = part.visible.y1; y <= part.visible.y2; ++y)
        kernels->source(target.GetRow(y) + part.visible.x1, part.visible.GetWidth(),
                        source.GetRow(y - part.start.y) + part.visible.x1 - part.start.x, opacity);
}

} // namespace

void EkBitmap::BitBlt(const EkRect& area, const EkBitmap& source, EkPoint origin, int opacity, EkColorOp op) {
    // A plain copy moves the bytes and pays no heed to `opacity`; CopyWithOpacity is the way to
    // blend one.
    if (op != EkColorOp::Copy) return DrawPicture(*this, area, source, origin, opacity, op);
    const Transfer part(area, origin, clip, source.width, source.height);
    if (part.visible.IsEmpty()) return;
    for (int y = part.visible.y1; y <= part.visible.y2; ++y)
        std::memmove(static_cast<void*>(GetRow(y) + part.visible.x1),
                     source.GetRow(y - part.start.y) + part.visible.x1 - part.start.x,
                     size_t(part.visible.GetWidth()) * sizeof(EkColor));
}

void EkBitmap::CopyWithOpacity(const EkRect& area, const EkBitmap& source, EkPoint origin, int opacity) {
    DrawPicture(*this, area, source, origin, opacity, EkColorOp::Copy);
}

// Repeats a part of the source over the area. Each visible row is first put together from pieces
// of the tile, so that the kernel runs once per row however narrow the tile is.
void EkBitmap::PatBlt(const EkRect& area, const EkBitmap& source, const EkRect& part, int opacity,
                      EkColorOp op) {
    const RowKernels* kernels = RowKernels::For(op);
    const EkRect limited = Limited(area), visible = limited.Intersection(clip);
    // The part is cut to the source first, and what is left of it is what repeats.
    const EkRect tile = part.Intersection(source.GetArea());
    if (!kernels || visible.IsEmpty() || tile.IsEmpty()) return;
    std::vector<EkColor> row(size_t(visible.GetWidth()));
    for (int y = visible.y1; y <= visible.y2; ++y) {
        // Counted from the area's own corner, not the visible one, so that clipping never shifts
        // the pattern.
        const EkColor* tileRow = source.GetRow(tile.y1 + (y - limited.y1) % tile.GetHeight()) + tile.x1;
        // For an area from x = 10, a clip from 25 and a tile 10 wide, the first piece starts at
        // tile column 5 and has 5 pixels; the following ones start at column 0.
        int column = (visible.x1 - limited.x1) % tile.GetWidth();
        for (size_t x = 0; x < row.size(); column = 0) {
            const size_t count = std::min(size_t(tile.GetWidth() - column), row.size() - x);
            std::copy_n(tileRow + column, count, &row[x]);
            x += count;
        }
        kernels->source(GetRow(y) + visible.x1, visible.GetWidth(), row.data(), opacity);
    }
}

void EkBitmap::DrawAlphaMask(const EkRect& area, const EkAlphaMask& mask, EkPoint origin, EkColor color,
                             EkColorOp op) {
    const RowKernels* kernels = RowKernels::For(op);
    const auto [visible, start] = Transfer(area, origin, clip, mask.GetWidth(), mask.GetHeight());
    if (!kernels || visible.IsEmpty()) return;
    // Without spans, each visible mask pixel goes through the kernel. With them, only the runs do.
    if (!mask.HasSpans()) {
        for (int y = visible.y1; y <= visible.y2; ++y)
            kernels->masked(GetRow(y) + visible.x1, visible.GetWidth(), color,
                            mask.GetRow(y - start.y) + visible.x1 - start.x);
        return;
    }
    for (const EkAlphaMask::Run& run : mask.GetSpans()) {
        const int y = run.row + start.y;
        // Relies on the runs being sorted by row: none of the later ones can be visible.
        if (y > visible.y2) break;
        // A run from 2 to 9 with its mask starting at x = 100 covers 102 to 109. If the visible
        // part begins at 105, 5 pixels are left, read from mask column 5.
        const int first = std::max(run.first + start.x, visible.x1),
                  last = std::min(run.last + start.x, visible.x2);
        if (y >= visible.y1 && first <= last)
            kernels->masked(GetRow(y) + first, last - first + 1, color,
                            mask.GetRow(run.row) + first - start.x);
    }
}
