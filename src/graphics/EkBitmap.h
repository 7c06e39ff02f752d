#pragma once

#include "foundation/EkRect.h"
#include "foundation/EkString.h"
#include "graphics/EkColor.h"
#include "graphics/EkColorOp.h"
#include "graphics/SharedPixels.h"

#include <cstdlib>
#include <memory>
#include <span>

class EkAlphaMask;
class EkResource;
class EkStream;

// A picture of 32-bit pixels, and everything that can be drawn into it.
//
// Coordinates are pixels, x to the right and y downwards; both corners belong to a rectangle. Drawing writes
// inside the clip rectangle only, and clipping never changes a pixel: a picture drawn in parts is the same as
// one drawn at once. A rectangle without pixels, or one outside, draws nothing.
class EkBitmap {
  public:
    EkBitmap() = default;
    EkBitmap(int width, int height) { Create(width, height); }
    // A copy has plain memory of its own and clips nothing.
    EkBitmap(const EkBitmap& other);
    EkBitmap(EkBitmap&& other) noexcept { Swap(other); }
    EkBitmap& operator=(EkBitmap other) noexcept {
        Swap(other);
        return *this;
    }
    void Swap(EkBitmap& other) noexcept;

    // The same size keeps the pixels, another one starts transparent black; a side of 0 or less empties it.
    void Create(int width, int height);
    // The same in memory that the window system can show, or in plain memory where there is none.
    void CreateShared(int width, int height);
    SharedPixels* GetSharedPixels() const { return shared.get(); }
    void Free() { *this = EkBitmap(); }

    int GetWidth() const { return width; }
    int GetHeight() const { return height; }
    EkRect GetArea() const { return {0, 0, width - 1, height - 1}; }
    bool IsEmpty() const { return width == 0; }
    // Rows follow each other without gaps.
    EkColor* GetRow(int y) { return pixels + ptrdiff_t(y) * width; }
    const EkColor* GetRow(int y) const { return pixels + ptrdiff_t(y) * width; }
    std::span<EkColor> GetPixels() { return {pixels, size_t(width) * size_t(height)}; }
    std::span<const EkColor> GetPixels() const { return {pixels, size_t(width) * size_t(height)}; }

    const EkRect& GetClipRect() const { return clip; }
    void SetClipRect(const EkRect& area) { clip = area.Intersection(GetArea()); }
    void ResetClipRect() { clip = GetArea(); }

    // Opaque black outside the clip rectangle, where setting does nothing.
    EkColor GetPixel(EkPoint point) const {
        return clip.Contains(point) ? GetRow(point.y)[point.x] : 0xFF000000;
    }
    void SetPixel(EkPoint point, EkColor color) {
        if (clip.Contains(point)) GetRow(point.y)[point.x] = color;
    }

    // The whole picture, whatever the clip rectangle; alpha stays as it is unless it is what changes.
    void Fill(EkColor color);
    void SetAlpha(uint8_t alpha);
    void InvertColors();
    void FlipVertical();
    // Mixes each pixel with its four neighbours; 1 leaves only them. The border stays sharp.
    void Blur(float amount);
    // Takes over hue, or hue and saturation, as far as the colour is opaque.
    void ChangeHue(EkColor color);
    void Colorize(EkColor color);
    void ChangeSaturation(int offset, float factor);
    void Resize(int newWidth, int newHeight);
    // Inside the clip rectangle; contrast 255 and brightness 0 change nothing.
    void ChangeContrast(int contrast, int brightness);

    // Coverage from alpha.
    void ToAlphaMask(EkAlphaMask& mask) const;

    // Pictures. `opacity` scales the source's own alpha, 255 leaves it. Copy in BitBlt takes the pixels as
    // they are.
    void BitBlt(const EkRect& area, const EkBitmap& source, EkPoint origin = {}, int opacity = 255,
                EkColorOp op = EkColorOp::Alphablend);
    // Copies colours, with alpha scaled.
    void CopyWithOpacity(const EkRect& area, const EkBitmap& source, EkPoint origin, int opacity);
    // Fills the area with copies of a part of the source, the first in its upper left corner.
    void PatBlt(const EkRect& area, const EkBitmap& source, const EkRect& part, int opacity = 255,
                EkColorOp op = EkColorOp::Alphablend);
    void StretchBlt(const EkRect& area, const EkBitmap& source, const EkRect& part, int opacity = 255,
                    EkColorOp op = EkColorOp::Alphablend);
    // Stretches across and repeats down; V the other way round.
    void StretchBltH(const EkRect& area, const EkBitmap& source, const EkRect& part, int opacity = 255,
                     EkColorOp op = EkColorOp::Alphablend);
    void StretchBltV(const EkRect& area, const EkBitmap& source, const EkRect& part, int opacity = 255,
                     EkColorOp op = EkColorOp::Alphablend);
    // One colour through a mask.
    void DrawAlphaMask(const EkRect& area, const EkAlphaMask& mask, EkPoint origin, EkColor color,
                       EkColorOp op = EkColorOp::Alphablend);

    // Areas and outlines.
    void FillRectangle(const EkRect& area, EkColor color, EkColorOp op = EkColorOp::Alphablend);
    void Rectangle(const EkRect& area, EkColor color, EkColorOp op = EkColorOp::Alphablend);
    void HSpan(int x1, int y, int x2, EkColor color, EkColorOp op = EkColorOp::Alphablend);
    void VSpan(int x, int y1, int y2, EkColor color, EkColorOp op = EkColorOp::Alphablend);
    // Modulate, then alpha becomes that of the colour: for pictures that are laid over others later.
    void ModulateHorizontalSpan(int x1, int y, int x2, EkColor color, uint8_t alpha);
    void ModulateVerticalSpan(int x, int y1, int y2, EkColor color, uint8_t alpha);
    // The radius is at most half of the shorter side.
    void RoundRectangle(const EkRect& area, int radius, EkColor color, EkColorOp op = EkColorOp::Alphablend);
    void FillRoundRectangle(const EkRect& area, int radius, EkColor color,
                            EkColorOp op = EkColorOp::Alphablend);
    void Circle(EkPoint center, int radius, EkColor color, EkColorOp op = EkColorOp::Alphablend);
    void FillCircle(EkPoint center, int radius, EkColor color, EkColorOp op = EkColorOp::Alphablend);
    void FillPolygon(std::span<const EkPoint> points, EkColor color, EkColorOp op = EkColorOp::Alphablend);

    // Anti-aliased lines between whole pixels, both ends included.
    void Line(EkPoint from, EkPoint to, EkColor color, EkColorOp op = EkColorOp::Alphablend);
    // Two colours in turn, like a chessboard.
    void DrawDottedLine(EkPoint from, EkPoint to, EkColor even, EkColor odd);
    // Writes the colour with this alpha in place of blending it.
    void DrawAntialiasedLine(EkPoint from, EkPoint to, EkColor color, uint8_t alpha) {
        Line(from, to, color.WithAlpha(alpha), EkColorOp::Copy);
    }
    // The same from the pen, which moves along. A line to where the pen is draws nothing.
    void MoveTo(EkPoint point) { pen = point; }
    void LineTo(EkPoint point, EkColor color, EkColorOp op = EkColorOp::Alphablend);
    void PolyLine(std::span<const EkPoint> points, EkColor color, EkColorOp op = EkColorOp::Alphablend);

    // Lines between any two places, from a pen of their own. Ends that are no numbers draw nothing.
    void SetLineStart(EkPointF point) { precisePen = point; }
    void DrawLine(EkPointF point, EkColor color, EkColorOp op = EkColorOp::Alphablend);

    // Pictures from files and resources. What fails throws and leaves the old picture.
    void LoadPNG(EkStream& stream);
    void SavePNG(EkStream& stream) const;
    void LoadPNGFile(const EkString& path);
    void SavePNGFile(const EkString& path) const;
    void LoadTGA(EkStream& stream);
    void LoadFromResource(EkResource& resource);

  private:
    void ModulateArea(const EkRect& area, EkColor color, uint8_t alpha);
    void TakeSize(int newWidth, int newHeight, EkColor* memory);

    int width = 0, height = 0;
    EkRect clip;
    EkColor* pixels = nullptr; // in one of these two
    struct Release {
        void operator()(EkColor* memory) const { std::free(memory); }
    };
    std::unique_ptr<EkColor[], Release> plain;
    std::unique_ptr<SharedPixels> shared;
    EkPoint pen;
    EkPointF precisePen;
};
