/*
 * Manages the pixel memory of a bitmap and changes whole pictures in place. `pixels` points into
 * either `plain` or `shared`, so the three must change together with the size; Swap and TakeSize
 * keep them in step. Allocation frees the old picture first and sets the size last, so a failure
 * leaves an empty bitmap, not a size without memory. Fill and ChangeHue hand the work to the row
 * kernels, while most other changes loop over the pixels here.
 */
#include "graphics/EkBitmap.h"

#include "graphics/RowKernels.h"

#include <algorithm>
#include <cmath>
#include <new>

namespace {
size_t GetPixelCount(int width, int height) {
    const int64_t count = int64_t(width) * height;
    // Multiplying in 64 bits avoids overflow. A picture of 32,768 x 32,768 reaches the limit of
    // 2^30 pixels and is refused.
    if (count >= 1 << 30) throw std::bad_alloc();
    return size_t(count);
}
} // namespace

// Going through Create gives the copy the full clip rectangle, plain memory and pens at their
// defaults.
EkBitmap::EkBitmap(const EkBitmap& other) : EkBitmap(other.width, other.height) {
    std::ranges::copy(other.GetPixels(), pixels);
}

void EkBitmap::Swap(EkBitmap& other) noexcept {
    std::swap(width, other.width);
    std::swap(height, other.height);
    std::swap(clip, other.clip);
    std::swap(pixels, other.pixels);
    std::swap(plain, other.plain);
    std::swap(shared, other.shared);
    std::swap(pen, other.pen);
    std::swap(precisePen, other.precisePen);
}

void EkBitmap::Create(int newWidth, int newHeight) {
    // Returns before anything is touched, so the clip rectangle stays as well as the pixels.
    if (newWidth == width && newHeight == height) return;
    Free();
    if (newWidth <= 0 || newHeight <= 0) return;
    const size_t count = GetPixelCount(newWidth, newHeight);
    // calloc clears the memory, which makes every pixel transparent black.
    plain.reset(static_cast<EkColor*>(std::calloc(count, sizeof(EkColor))));
    if (!plain) throw std::bad_alloc();
    TakePages(plain.get(), count * sizeof(EkColor));
    TakeSize(newWidth, newHeight, plain.get());
}

void EkBitmap::CreateShared(int newWidth, int newHeight) {
    if (newWidth == width && newHeight == height) return;
    Free();
    if (newWidth <= 0 || newHeight <= 0) return;
    shared = SharedPixels::Create(GetPixelCount(newWidth, newHeight) * sizeof(EkColor));
    // The size is still 0 x 0 after Free, so Create does not take its early return here.
    if (!shared) return Create(newWidth, newHeight);
    TakeSize(newWidth, newHeight, static_cast<EkColor*>(shared->GetAddress()));
}

void EkBitmap::TakeSize(int newWidth, int newHeight, EkColor* memory) {
    width = newWidth;
    height = newHeight;
    pixels = memory;
    ResetClipRect();
}

void EkBitmap::Fill(EkColor color) {
    RowKernels::For(EkColorOp::Copy)->solid(pixels, width, height, width, color, 255);
}

void EkBitmap::SetAlpha(uint8_t alpha) {
    for (EkColor& pixel : GetPixels()) pixel.alpha = alpha;
}

void EkBitmap::InvertColors() {
    for (EkColor& pixel : GetPixels()) pixel = pixel.GetValue() ^ 0xFFFFFF;
}

void EkBitmap::FlipVertical() {
    // The middle row of an odd height stays in place.
    for (int y = 0; y < height / 2; ++y) std::swap_ranges(GetRow(y), GetRow(y + 1), GetRow(height - 1 - y));
}

void EkBitmap::Blur(float amount) {
    // The amount belongs within 0 to 1; beyond that the cast to 8 bits wraps.
    const uint32_t weight = uint8_t(int(amount * 255));
    // Quarters all four channels at once. The mask removes bits shifted in from the next channel,
    // and four quarters sum to 252 at most, so no channel carries into another.
    const auto quarter = [](EkColor pixel) { return pixel.GetValue() >> 2 & 0x3F3F3F3F; };
    const auto mixed = [&](uint32_t neighbours, uint32_t pixel, int shift) {
        return ((neighbours >> shift & 255) * weight + (pixel >> shift & 255) * (255 - weight)) >> 8 << shift;
    };
    // In place: the neighbours above and to the left are already blurred.
    for (int y = 1; y < height - 1; ++y)
        for (int x = 1; x < width - 1; ++x) {
            EkColor& pixel = GetRow(y)[x];
            const uint32_t old = pixel.GetValue();
            const uint32_t neighbours = quarter(GetRow(y - 1)[x]) + quarter(GetRow(y + 1)[x]) +
                                        quarter(GetRow(y)[x - 1]) + quarter(GetRow(y)[x + 1]);
            pixel = mixed(neighbours, old, 0) | mixed(neighbours, old, 8) | mixed(neighbours, old, 16) |
                    mixed(neighbours, old, 24);
        }
}

void EkBitmap::ChangeHue(EkColor color) {
    RowKernels::For(EkColorOp::Color)->solid(pixels, width, height, width, color, 255);
}

void EkBitmap::Colorize(EkColor color) {
    int hue, saturation, unused;
    color.ToHSV(hue, saturation, unused);
    for (EkColor& pixel : GetPixels()) {
        EkColor tinted = color;
        // The pixel's largest channel becomes the value, so light and dark survive the tint.
        // SetHSV leaves alpha alone, and so the tint keeps the colour's own.
        tinted.SetHSV(hue, saturation, std::max({pixel.blue, pixel.green, pixel.red}));
        RowKernels::For(EkColorOp::Alphablend)->source(&pixel, 1, &tinted, 255);
    }
}

void EkBitmap::ChangeSaturation(int offset, float factor) {
    for (EkColor& pixel : GetPixels()) {
        int hue, saturation, value;
        pixel.ToHSV(hue, saturation, value);
        const float changed = std::trunc(float(saturation) * factor) + float(offset);
        // In this order zero also stands for what is no number, as 0 times infinity.
        pixel.SetHSV(hue, int(std::min(std::max(0.f, changed), 255.f)), value);
    }
}

void EkBitmap::ChangeContrast(int contrast, int brightness) {
    uint8_t changed[256];
    // One table serves the three colour channels. Contrast 510 doubles the distance from 127: 200
    // becomes 127 + 146 = 273, clamped to 255. The 64-bit product keeps large contrasts from
    // overflowing.
    for (int old = 0; old < 256; ++old)
        changed[old] =
            uint8_t(std::clamp<int64_t>(int64_t(old - 127) * contrast / 255 + brightness + 127, 0, 255));
    for (int y = clip.y1; y <= clip.y2; ++y)
        for (int x = clip.x1; x <= clip.x2; ++x) {
            EkColor& pixel = GetRow(y)[x];
            pixel =
                EkColor::FromRGB(changed[pixel.red], changed[pixel.green], changed[pixel.blue], pixel.alpha);
        }
}

void EkBitmap::Resize(int newWidth, int newHeight) {
    if (newWidth == width && newHeight == height) return;
    EkBitmap resized(newWidth, newHeight);
    resized.StretchBlt(resized.GetArea(), *this, GetArea(), 255, EkColorOp::Copy);
    // The swap also brings the full clip rectangle, default pens and plain memory, so a shared
    // bitmap is no longer shared afterwards.
    Swap(resized);
}
