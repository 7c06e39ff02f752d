#include "graphics/EkBitmap.h"

#include "graphics/EkAlphaMask.h"
#include "graphics/RowKernels.h"

#include <algorithm>
#include <new>

namespace {
size_t GetPixelCount(int width, int height) {
    const int64_t count = int64_t(width) * height;
    if (count >= 1 << 30) throw std::bad_alloc();
    return size_t(count);
}
} // namespace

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
    if (newWidth == width && newHeight == height) return;
    Free();
    if (newWidth <= 0 || newHeight <= 0) return;
    plain = std::make_unique<EkColor[]>(GetPixelCount(newWidth, newHeight));
    TakeSize(newWidth, newHeight, plain.get());
}

void EkBitmap::CreateShared(int newWidth, int newHeight) {
    if (newWidth == width && newHeight == height) return;
    Free();
    if (newWidth <= 0 || newHeight <= 0) return;
    shared = SharedPixels::Create(GetPixelCount(newWidth, newHeight) * sizeof(EkColor));
    if (!shared) return Create(newWidth, newHeight);
    TakeSize(newWidth, newHeight, static_cast<EkColor*>(shared->GetAddress()));
}

void EkBitmap::TakeSize(int newWidth, int newHeight, EkColor* memory) {
    width = newWidth;
    height = newHeight;
    pixels = memory;
    ResetClipRect();
}

void EkBitmap::Fill(EkColor color) { std::ranges::fill(GetPixels(), color); }

void EkBitmap::FillRectangle(const EkRect& area, EkColor color, EkColorOp op) {
    // An opaque fill writes the exact colour, where blending would take a level off.
    if (op == EkColorOp::Alphablend && color.alpha == 255) op = EkColorOp::Copy;
    const EkRect visible = area.Intersection(clip);
    const RowKernels* kernels = RowKernels::For(op);
    if (!kernels || visible.IsEmpty()) return;
    kernels->solid(GetRow(visible.y1) + visible.x1, visible.GetWidth(), visible.GetHeight(), width, color,
                   255);
}
