#pragma once

#include "foundation/EkEnumerations.h"
#include "graphics/DrawerStyle.h"
#include "graphics/EkBitmap.h"
#include "graphics/FarCoordinates.h"

#include <vector>

// How controls draw: into a bitmap, from an origin of their own, in the look of their window.
// A drawer lives for one paint and owns nothing. Clip rectangle and pens are those of the bitmap, which all
// drawers on it share. The operations are described at EkBitmap.
class EkDrawer {
  public:
    explicit EkDrawer(EkBitmap& target, DrawerStyle* style = nullptr)
        : EkDrawer(target, target.GetArea(), style) {}
    // Into one area of the bitmap, whose upper left pixel is 0, 0 here. It doesn't clip.
    EkDrawer(EkBitmap& target, const EkRect& area, DrawerStyle* style)
        : target(&target),
          style(style),
          origin(area.GetPosition()),
          width(area.GetWidth()),
          height(area.GetHeight()) {}
    // For measuring: has fonts, sizes and colours, but nothing to draw on.
    explicit EkDrawer(DrawerStyle* style) : EkDrawer(GetNothing(), style) {}
    // A view onto another drawer, whose pixel `origin` is 0, 0 here. Without a size it reaches to the end.
    // Texts are always blended through it.
    EkDrawer(const EkDrawer& outer, EkPoint origin, int width = 0, int height = 0)
        : target(outer.target),
          style(outer.style),
          origin(outer.origin + origin),
          width(width ? width : outer.GetWidth() - origin.x),
          height(height ? height : outer.GetHeight() - origin.y),
          textShadow(outer.textShadow),
          isView(true) {}

    int GetWidth() const { return width; }
    int GetHeight() const { return height; }
    EkRect GetClipRect() const { return target->GetClipRect().Moved(-origin.x, -origin.y); }
    void SetClipRect(const EkRect& area) { target->SetClipRect(Placed(area)); }

    // The look. Without a style: no pictures, white, Roboto 13, sizes 0, nothing scaled, enabled.
    const EkBitmap* GetIcon(int icon) const { return style ? style->GetIcon(icon) : nullptr; }
    const EkBitmap* GetBitmap(int bitmap) const { return style ? style->GetBitmap(bitmap) : nullptr; }
    EkFont& GetFont(int font) const;
    EkColor GetStateColor(int color) const { return style ? style->GetStateColor(color) : 0xFFFFFFFF; }
    int GetStdSize(int size) const { return style ? style->GetStdSize(size) : 0; }
    uint8_t GetStateAlpha() const { return style ? style->GetStateAlpha() : 255; }
    int ScaleX(int value) const { return style ? style->ScaleX(value) : value; }
    int ScaleY(int value) const { return style ? style->ScaleY(value) : value; }
    uint8_t GetDrawState() const { return style ? style->GetDrawState() : uint8_t(DrawerStyle::Enabled); }
    void SetDrawState(uint8_t state) {
        if (style) style->SetDrawState(state);
    }
    // Opacity of the shadow behind larger texts, 0 for none.
    void SetTextShadowAlpha(uint8_t alpha) { textShadow = alpha; }

    void PatBlt(const EkRect& area, const EkBitmap& source, const EkRect& part, int opacity = 255,
                EkColorOp op = EkColorOp::Alphablend) {
        target->PatBlt(Placed(area), source, part, opacity, op);
    }
    void BitBlt(const EkRect& area, const EkBitmap& source, EkPoint from = {}, int opacity = 255,
                EkColorOp op = EkColorOp::Alphablend) {
        target->BitBlt(Placed(area), source, from, opacity, op);
    }
    void DrawAlphaMask(const EkRect& area, const EkAlphaMask& mask, EkPoint from, EkColor color,
                       EkColorOp op = EkColorOp::Alphablend) {
        target->DrawAlphaMask(Placed(area), mask, from, color, op);
    }
    void StretchBlt(const EkRect& area, const EkBitmap& source, const EkRect& part, int opacity = 255,
                    EkColorOp op = EkColorOp::Alphablend) {
        target->StretchBlt(Placed(area), source, part, opacity, op);
    }
    void StretchBltH(const EkRect& area, const EkBitmap& source, const EkRect& part, int opacity = 255,
                     EkColorOp op = EkColorOp::Alphablend) {
        target->StretchBltH(Placed(area), source, part, opacity, op);
    }
    void StretchBltV(const EkRect& area, const EkBitmap& source, const EkRect& part, int opacity = 255,
                     EkColorOp op = EkColorOp::Alphablend) {
        target->StretchBltV(Placed(area), source, part, opacity, op);
    }

    // Where a bitmap goes in a larger or smaller area; centred when nothing is said. It is shrunk to fit, but
    // only the Fill flags enlarge it.
    enum BitmapLayout : uint8_t { Left = 1, Right = 2, FillWidth = 4, Top = 8, Bottom = 16, FillHeight = 32 };
    void DrawBitmap(const EkRect& area, const EkBitmap& bitmap, const EkRect& part, int layout,
                    int opacity = 255, EkColorOp op = EkColorOp::Alphablend);

    // A part of a bitmap on a whole area.
    void DrawBitmapFill(const EkRect& area, const EkBitmap& bitmap, const EkRect& part, EkBitmapFill fill,
                        int opacity = 255, EkColorOp op = EkColorOp::Alphablend);
    // A bitmap as a frame of any size: the corners, as large as the border, stay as they are, and each of the
    // five pieces between them fills what is there.
    struct FrameFill {
        EkBitmapFill center, topAndBottom, leftAndRight;
    };
    void DrawBitmapFrame(const EkRect& area, const EkBitmap& bitmap, const EkRect& part, EkPoint border,
                         const FrameFill& fill, int opacity = 255, EkColorOp op = EkColorOp::Alphablend);
    // What the user selects by dragging, from any corner to the one across.
    void DrawSelectionRectangle(EkPoint from, EkPoint to, int color);

    enum TextLayout : uint8_t {
        TextCentered = 1,
        TextRight = 2,
        TextJustified = 3,
        TextBottom = 4,
        TextMiddle = 8,
        SingleLine = 16,
    };
    void AlignedTextOut(const EkFont& font, const EkRect& area, std::u16string_view text, int layout,
                        EkColor color, EkColorOp op = EkColorOp::Alphablend);

    void MoveTo(EkPoint point) { target->MoveTo(Placed(point)); }
    void LineTo(EkPoint point, EkColor color, EkColorOp op = EkColorOp::Alphablend) {
        target->LineTo(Placed(point), color, op);
    }
    void DrawDottedLine(EkPoint from, EkPoint to, EkColor even, EkColor odd) {
        target->DrawDottedLine(from + origin, to + origin, even, odd);
    }
    void SetLineStart(EkPointF point) { target->SetLineStart(Moved(point)); }
    void DrawLine(EkPointF point, EkColor color, EkColorOp op = EkColorOp::Alphablend) {
        target->DrawLine(Moved(point), color, op);
    }
    // From each point to the next. Each piece makes at least one sample: a translucent curve has one point
    // for each column, or it turns solid.
    void DrawLineStrip(std::span<const EkPointF> points, EkColor color, EkColorOp op = EkColorOp::Alphablend);
    void PolyLine(std::span<const EkPoint> points, EkColor color, EkColorOp op = EkColorOp::Alphablend) {
        target->PolyLine(Moved(points), color, op);
    }
    void FillPolygon(std::span<const EkPoint> points, EkColor color, EkColorOp op = EkColorOp::Alphablend) {
        target->FillPolygon(Moved(points), color, op);
    }

    void Rectangle(const EkRect& area, EkColor color, EkColorOp op = EkColorOp::Alphablend) {
        target->Rectangle(Placed(area), color, op);
    }
    void FillRectangle(const EkRect& area, EkColor color, EkColorOp op = EkColorOp::Alphablend) {
        target->FillRectangle(Placed(area), color, op);
    }
    // Mirrored runs from the first colour to the last and back.
    enum class Direction { Horizontal = 1, Vertical = 2 };
    void FillRectangleGradient(const EkRect& area, EkColor first, EkColor last, Direction direction,
                               EkColorOp op = EkColorOp::Alphablend);
    void FillRectangleGradientMirrored(const EkRect& area, EkColor first, EkColor last, Direction direction,
                                       EkColorOp op = EkColorOp::Alphablend);
    void RoundRectangle(const EkRect& area, int radius, EkColor color, EkColorOp op = EkColorOp::Alphablend) {
        target->RoundRectangle(Placed(area), radius, color, op);
    }
    void FillRoundRectangle(const EkRect& area, int radius, EkColor color,
                            EkColorOp op = EkColorOp::Alphablend) {
        target->FillRoundRectangle(Placed(area), radius, color, op);
    }
    void Circle(EkPoint center, int radius, EkColor color, EkColorOp op = EkColorOp::Alphablend) {
        target->Circle(Placed(center), radius, color, op);
    }
    void FillCircle(EkPoint center, int radius, EkColor color, EkColorOp op = EkColorOp::Alphablend) {
        target->FillCircle(Placed(center), radius, color, op);
    }
    EkColor GetPixel(EkPoint point) const { return target->GetPixel(Placed(point)); }
    void SetPixel(EkPoint point, EkColor color) { target->SetPixel(Placed(point), color); }

  private:
    static EkBitmap& GetNothing();
    // On the bitmap. "To the end" is often the largest number, which has no room for an origin.
    EkRect Placed(const EkRect& area) const { return Limited(area).Moved(origin); }
    EkPoint Placed(EkPoint point) const { return Limited(point) + origin; }
    EkPointF Moved(EkPointF point) const { return point + EkPointF{double(origin.x), double(origin.y)}; }
    std::vector<EkPoint> Moved(std::span<const EkPoint> points) const;

    EkBitmap* target;
    DrawerStyle* style;
    EkPoint origin;
    int width, height;
    uint8_t textShadow = 0;
    bool isView = false;
};

// Narrows a drawer's clip rectangle until the end of a block.
class EkClipScope {
  public:
    EkClipScope(EkDrawer& drawer, const EkRect& area, bool intersect = true)
        : drawer(drawer), saved(drawer.GetClipRect()) {
        drawer.SetClipRect(intersect ? saved.Intersection(area) : area);
    }
    ~EkClipScope() { drawer.SetClipRect(saved); }
    EkClipScope(const EkClipScope&) = delete;
    EkClipScope& operator=(const EkClipScope&) = delete;

  private:
    EkDrawer& drawer;
    EkRect saved;
};
