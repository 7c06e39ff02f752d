/*
 * Chooses the image for a draw state and paints it. Texture::Select and SelectAlpha turn the state
 * bits into an image and an opacity, and the image's paint methods then draw the first bitmap
 * layer that fits, with a one-coloured area and a frame over it. The opacity passed in is
 * multiplied with the image's own alpha on the way.
 */
#include "styles/Texture.h"

namespace {

// Adding 1 lets a shift replace the division by 255 and keeps both ends exact: 255 by 255 stays
// 255, and 0 on either side gives 0.
int Scale(int alpha, int by) { return alpha * (by + 1) >> 8; }
EkColor Fade(EkColor color, int opacity) { return color.WithAlpha(Scale(opacity, color.alpha)); }

// The same hue, brighter or darker by the step.
EkColor GetMiddleColor(EkColor color, int step) {
    // The brightest channel moves by the step and the others keep their ratio to it: 200, 100, 50
    // with a step of 16 become 184, 92, 46. Steps from 0 to 128 can't leave the range of a byte.
    // Black has no ratio to keep and would divide by zero, so it turns grey.
    const int brightest = std::max({color.blue, color.green, color.red});
    const uint8_t middle = uint8_t(brightest >= 128 ? brightest - step : brightest + step);
    if (brightest == 0) return EkColor::FromRGB(middle, middle, middle, color.alpha);
    const auto change = [&](int channel) { return channel * middle / brightest; };
    return EkColor::FromRGB(change(color.red), change(color.green), change(color.blue), color.alpha);
}

} // namespace

const TextureLayer* TextureImage::FindLayer(const EkRect& area) const {
    // The first fit wins, so layers for large areas must stand before those for small ones, or
    // they are never reached.
    for (const TextureLayer& layer : layers)
        if (layer.leastArea.x <= area.GetWidth() && layer.leastArea.y <= area.GetHeight()) return &layer;
    return nullptr;
}

void TextureImage::Paint(EkDrawer& drawer, const EkRect& area, int opacity) const {
    if (const TextureLayer* const layer = FindLayer(area))
        drawer.DrawBitmapFrame(area, layer->bitmap, layer->bitmap.GetArea(), layer->corner, layer->fill,
                               Scale(opacity, alpha), op);
    PaintArea(drawer, {area.x1 + inset.x, area.y1 + inset.y, area.x2 - inset.x, area.y2 - inset.y}, opacity,
              gradient);
}

void TextureImage::PaintCentered(EkDrawer& drawer, const EkRect& area, int opacity) const {
    if (const TextureLayer* const layer = FindLayer(area))
        drawer.DrawBitmap(area, layer->bitmap, layer->bitmap.GetArea(), 0, Scale(opacity, alpha), op);
    PaintArea(drawer, area, opacity, 0);
}

void TextureImage::PaintStrip(EkDrawer& drawer, const EkRect& area, int opacity) const {
    const EkClipScope clip(drawer, area);
    // Uses the height size.y even if the area is lower, so the layer is chosen by that height and
    // the clip cuts the rest.
    Paint(drawer, {area.x1, area.y1, area.x2, area.y1 + size.y - 1}, opacity);
}

void TextureImage::PaintArea(EkDrawer& drawer, const EkRect& area, int opacity, int step) const {
    const bool isRound = cornerRadius > 0;
    if (fill.alpha) {
        const EkColor color = Fade(fill, opacity);
        if (isRound)
            drawer.FillRoundRectangle(area, cornerRadius, color, op);
        else if (step == 0)
            drawer.FillRectangle(area, color, op);
        else
            drawer.FillRectangleGradientMirrored(area, color, GetMiddleColor(color, step),
                                                 EkDrawer::Direction::Vertical, op);
    }
    if (!frame.alpha) return;
    if (isRound)
        drawer.RoundRectangle(area, cornerRadius, frame, op);
    else
        drawer.Rectangle(area, Fade(frame, opacity), op);
}

EkPoint TextureImage::GetMinimalSize() const {
    if (layers.empty()) return size;
    if (!minimalByCorners) return layers.back().bitmap.GetArea().GetSize();
    EkPoint least;
    // Each direction is taken on its own: 8 x 4 and 4 x 10 give 8 x 10.
    for (const TextureLayer& layer : layers)
        least = {std::max(least.x, layer.leastArea.x), std::max(least.y, layer.leastArea.y)};
    return least;
}

EkPoint TextureImage::GetBitmapSize() const {
    return layers.empty() ? EkPoint() : layers[0].bitmap.GetArea().GetSize();
}

// A missing image lets the next weaker state show.
const TextureImage& Texture::Select(uint8_t drawState) const {
    const bool isHighlighted = drawState & DrawerStyle::Highlighted;
    const auto find = [&](State plain, State highlighted) -> const TextureImage* {
        if (isHighlighted && images[highlighted].isPresent) return &images[highlighted];
        return images[plain].isPresent ? &images[plain] : nullptr;
    };
    const TextureImage* found = nullptr;
    if (!(drawState & DrawerStyle::Enabled)) {
        found = find(Disabled, Disabled);
    } else {
        // Pressed and highlighted without either pressed image goes on to focused, if that bit is
        // set, then to highlighted and at last to normal. A disabled part skips these and falls
        // back to normal at once.
        if (drawState & DrawerStyle::Pressed) found = find(Pressed, PressedHighlighted);
        if (!found && drawState & DrawerStyle::Focused) found = find(Focused, FocusedHighlighted);
        if (!found && isHighlighted) found = find(Highlighted, Highlighted);
    }
    return found ? *found : GetNormal();
}

// Doesn't ask whether the image is present: a pressed part that falls back to the normal image
// still gets the opacity of the pressed state.
uint8_t Texture::SelectAlpha(uint8_t drawState) const {
    const bool isHighlighted = drawState & DrawerStyle::Highlighted;
    if (!(drawState & DrawerStyle::Enabled)) return alphas[Disabled];
    if (drawState & DrawerStyle::Pressed) return alphas[isHighlighted ? PressedHighlighted : Pressed];
    if (drawState & DrawerStyle::Focused) return alphas[isHighlighted ? FocusedHighlighted : Focused];
    return alphas[isHighlighted ? Highlighted : Normal];
}
