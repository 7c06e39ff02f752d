#include "foundation/EkException.h"
#include "foundation/Translate.h"
#include "graphics/EkDrawer.h"

#include <algorithm>

void EkDrawer::DrawBitmapFill(const EkRect& area, const EkBitmap& bitmap, const EkRect& part,
                              EkBitmapFill fill, int opacity, EkColorOp op) {
    switch (fill) {
    case EkBitmapFill::Stretch:
        return StretchBlt(area, bitmap, part, opacity, op);
    case EkBitmapFill::HorizontalPattern:
        return StretchBltV(area, bitmap, part, opacity, op);
    case EkBitmapFill::VerticalPattern:
        return StretchBltH(area, bitmap, part, opacity, op);
    case EkBitmapFill::Pattern:
        return PatBlt(area, bitmap, part, opacity, op);
    }
    throw EkException(Translate(u"Invalid bitmap layout flags specified for processing."));
}

void EkDrawer::DrawBitmapFrame(const EkRect& area, const EkBitmap& bitmap, const EkRect& part, EkPoint border,
                               const FrameFill& fill, int opacity, EkColorOp op) {
    // Part and border come from style files.
    const EkRect picture = part.Intersection(bitmap.GetArea());
    if (area.IsEmpty() || picture.IsEmpty()) return;
    if (area.GetSize() == picture.GetSize()) return BitBlt(area, bitmap, picture.GetPosition(), opacity, op);
    const EkPoint corner = {std::clamp(border.x, 0, picture.GetWidth()),
                            std::clamp(border.y, 0, picture.GetHeight())};
    // Three columns of three pieces each.
    const auto getPiece = [&](const EkRect& whole, int column, int row) {
        const int xs[] = {whole.x1, whole.x1 + corner.x, whole.x2 - corner.x + 1, whole.x2 + 1};
        const int ys[] = {whole.y1, whole.y1 + corner.y, whole.y2 - corner.y + 1, whole.y2 + 1};
        return EkRect{xs[column], ys[row], xs[column + 1] - 1, ys[row + 1] - 1};
    };
    for (int column = 0; column < 3; ++column)
        for (int row = 0; row < 3; ++row) {
            const EkRect target = getPiece(area, column, row), source = getPiece(picture, column, row);
            if (column != 1 && row != 1)
                BitBlt(target, bitmap, source.GetPosition(), opacity, op);
            else
                DrawBitmapFill(target, bitmap, source,
                               column != 1 ? fill.leftAndRight
                               : row != 1  ? fill.topAndBottom
                                           : fill.center,
                               opacity, op);
        }
}

void EkDrawer::DrawSelectionRectangle(EkPoint from, EkPoint to, int color) {
    const EkRect area = {std::min(from.x, to.x), std::min(from.y, to.y), std::max(from.x, to.x),
                         std::max(from.y, to.y)};
    const EkColor inside = GetStateColor(color);
    FillRectangle(area, inside.WithAlpha((inside.alpha + 1) * 50 >> 8));
    // The number itself is the outline's colour, red lowest: almost black for those of the graphs.
    Rectangle(area, EkColor::FromRGB(color, color >> 8, color >> 16));
}
