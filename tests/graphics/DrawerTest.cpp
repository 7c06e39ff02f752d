/*
 * Checks the drawer that lies over a bitmap: views that shift their origin, clip scopes, the
 * fitting of bitmaps, gradients, and a drawer without a target. Most tests draw into a fresh
 * bitmap and then look at its pixels, either against a second bitmap drawn by hand or through
 * GetDrawn, which reduces them to the rectangle they cover. The last test places sizes in an area
 * without drawing.
 */
#include "graphics/AlignRectangle.h"
#include "graphics/EkAlphaMask.h"
#include "graphics/EkDrawer.h"

#include <gtest/gtest.h>

#include <functional>
#include <random>

namespace {

// The smallest rectangle around all pixels that were drawn.
EkRect GetDrawn(const EkBitmap& bitmap) {
    // Starts empty and grows by one pixel at a time, so an untouched bitmap gives an empty
    // rectangle. A pixel that was drawn in the default colour doesn't count.
    EkRect drawn;
    for (int y = 0; y < bitmap.GetHeight(); ++y)
        for (int x = 0; x < bitmap.GetWidth(); ++x)
            if (bitmap.GetRow(y)[x] != EkColor()) drawn = drawn.Union({x, y, x, y});
    return drawn;
}

// White differs from the default colour, so GetDrawn sees each pixel that is copied from here.
EkBitmap MakeWhite(int width, int height) {
    EkBitmap bitmap(width, height);
    bitmap.Fill(0xFFFFFFFF);
    return bitmap;
}

} // namespace

TEST(Drawer, ViewMovesEverything) {
    EkBitmap picture(12, 9);
    std::mt19937 random(1);
    // Random pixels make a shift by even one pixel visible, which a plain area would hide.
    for (EkColor& pixel : picture.GetPixels()) pixel = uint32_t(random());
    EkAlphaMask mask;
    picture.ToAlphaMask(mask);
    const EkColor color = 0xB0FFC040;
    const EkColorOp op = EkColorOp::Overlay;
    const EkRect area = {3, 4, 27, 19}, part = {1, 2, 6, 7};
    // Every operation gets its offset as by and adds it to all its coordinates, so that the same
    // drawing can be asked for at two origins.
    const auto points = [](EkPoint by) {
        return std::vector<EkPoint>{EkPoint{2, 3} + by, EkPoint{25, 8} + by, EkPoint{9, 20} + by};
    };
    const auto precise = [](double x, double y, EkPoint by) { return EkPointF{x + by.x, y + by.y}; };
    using Draw = std::function<void(EkDrawer&, EkPoint)>;
    const Draw operations[] = {
        [&](EkDrawer& d, EkPoint by) { d.PatBlt(area.Moved(by), picture, part, 200, op); },
        [&](EkDrawer& d, EkPoint by) {
            d.BitBlt(area.Moved(by), picture, {1, 1}, 200, op);
        },
        [&](EkDrawer& d, EkPoint by) {
            d.DrawAlphaMask(area.Moved(by), mask, {1, 1}, color, op);
        },
        [&](EkDrawer& d, EkPoint by) { d.StretchBlt(area.Moved(by), picture, part, 200, op); },
        [&](EkDrawer& d, EkPoint by) { d.StretchBltH(area.Moved(by), picture, part, 200, op); },
        [&](EkDrawer& d, EkPoint by) { d.StretchBltV(area.Moved(by), picture, part, 200, op); },
        [&](EkDrawer& d, EkPoint by) { d.DrawBitmap(area.Moved(by), picture, part, 0, 200, op); },
        [&](EkDrawer& d, EkPoint by) {
            // The start is stored by one call and used by the next, so a view has to shift both in
            // the same way.
            d.MoveTo(EkPoint{3, 3} + by);
            d.LineTo(EkPoint{20, 9} + by, color, op);
        },
        [&](EkDrawer& d, EkPoint by) {
            d.SetLineStart(precise(3.25, 3.5, by));
            d.DrawLine(precise(20.5, 9.75, by), color, op);
        },
        [&](EkDrawer& d, EkPoint by) {
            d.DrawLineStrip(std::vector{precise(3.25, 3.5, by), precise(20.5, 9.75, by)}, color, op);
        },
        [&](EkDrawer& d, EkPoint by) { d.PolyLine(points(by), color, op); },
        [&](EkDrawer& d, EkPoint by) { d.FillPolygon(points(by), color, op); },
        [&](EkDrawer& d, EkPoint by) { d.Rectangle(area.Moved(by), color, op); },
        [&](EkDrawer& d, EkPoint by) { d.FillRectangle(area.Moved(by), color, op); },
        [&](EkDrawer& d, EkPoint by) {
            d.FillRectangleGradient(area.Moved(by), color, 0x80FF0000, EkDrawer::Direction::Vertical, op);
        },
        [&](EkDrawer& d, EkPoint by) { d.RoundRectangle(area.Moved(by), 5, color, op); },
        [&](EkDrawer& d, EkPoint by) { d.FillRoundRectangle(area.Moved(by), 5, color, op); },
        [&](EkDrawer& d, EkPoint by) {
            d.Circle(EkPoint{9, 9} + by, 6, color, op);
        },
        [&](EkDrawer& d, EkPoint by) {
            d.FillCircle(EkPoint{9, 9} + by, 6, color, op);
        },
        [&](EkDrawer& d, EkPoint by) {
            d.SetPixel(EkPoint{9, 9} + by, color);
        },
    };
    for (const Draw& draw : operations) {
        EkBitmap seen(50, 40), moved(50, 40);
        // The views add up: {10, 5} and {-3, 1} make {7, 6}. With {3, -1} from the call that is
        // {10, 5}, just what the drawer without a view is given.
        EkDrawer drawer(seen), byHand(moved), view(drawer, {10, 5}), inner(view, {-3, 1});
        draw(inner, {3, -1});
        draw(byHand, {10, 5});
        // Works because draw refers to the element in the array itself, not to a copy.
        const size_t index = size_t(&draw - operations);
        // Two blank bitmaps would be equal as well, so something must have been drawn.
        EXPECT_FALSE(GetDrawn(seen).IsEmpty()) << index;
        EXPECT_TRUE(std::ranges::equal(seen.GetPixels(), moved.GetPixels())) << index;
    }
}

// Through a view texts are blended, whatever the operator. A control's own drawer is none.
TEST(Drawer, OnlyViewsBlendAllTexts) {
    using Make = std::function<EkDrawer(EkBitmap&)>;
    // Returns a copy of all pixels, since the bitmap ends with the call. The background is neither
    // black nor white, so that blending and adding give different results.
    const auto draw = [](const Make& makeDrawer, EkPoint at, EkColorOp op) {
        EkBitmap bitmap(90, 30);
        bitmap.Fill(0xFF408060);
        EkDrawer drawer = makeDrawer(bitmap);
        drawer.AlignedTextOut(drawer.GetFont(0), EkRect::FromSize(at.x, at.y, 70, 20), u"Threshold", 0,
                              0xFFFFE0C0, op);
        return std::vector(bitmap.GetPixels().begin(), bitmap.GetPixels().end());
    };
    const auto shadowed = [](EkDrawer drawer) {
        drawer.SetTextShadowAlpha(200);
        return drawer;
    };
    const Make whole = [&](EkBitmap& bitmap) { return shadowed(EkDrawer(bitmap)); };
    // The view gets no shadow of its own; the drawer below it carries one.
    const Make view = [&](EkBitmap& bitmap) { return EkDrawer(whole(bitmap), {10, 5}); };
    // This drawer covers a rectangle of the bitmap directly and has its origin at {10, 5} too, so
    // its text falls on the same pixels as that of the view.
    const Make part = [&](EkBitmap& bitmap) { return shadowed(EkDrawer(bitmap, {10, 5, 89, 29}, nullptr)); };
    const auto blended = draw(whole, {10, 5}, EkColorOp::Alphablend);
    const auto added = draw(whole, {10, 5}, EkColorOp::Add);
    // Without a difference here the two checks below couldn't tell the operators apart.
    EXPECT_NE(blended, added);
    EXPECT_EQ(draw(view, {}, EkColorOp::Add), blended);
    EXPECT_EQ(draw(part, {}, EkColorOp::Add), added);
}

TEST(Drawer, ViewTellsItsOwnSizeAndClipRectangle) {
    EkBitmap bitmap(110, 220);
    EkDrawer drawer(bitmap), view(drawer, {10, 20}), sized(drawer, {10, 20}, 50);
    // What is left of 110 x 220 behind the offset. The third argument of sized replaces the width.
    EXPECT_EQ(view.GetWidth(), 100);
    EXPECT_EQ(view.GetHeight(), 200);
    EXPECT_EQ(sized.GetWidth(), 50);
    drawer.SetClipRect({10, 20, 109, 219});
    EXPECT_EQ(view.GetClipRect(), (EkRect{0, 0, 99, 199}));
    {
        const EkClipScope narrow(view, {5, 5, 500, 9});
        // Moved by {10, 20} the right edge would be 510, and the clip rectangle that was there
        // before cuts it to 109.
        EXPECT_EQ(drawer.GetClipRect(), (EkRect{15, 25, 109, 29}));
        // Rows 50 to 90 don't meet rows 5 to 9, so nothing is left and the fill must not show.
        // Scopes narrow what they find and never widen it.
        const EkClipScope outside(view, {5, 50, 500, 90});
        view.FillRectangle({0, 0, 500, 500}, 0xFFFFFFFF);
    }
    EXPECT_TRUE(GetDrawn(bitmap).IsEmpty());
    // Both scopes have ended, the inner one first, and each has put back what it found.
    EXPECT_EQ(drawer.GetClipRect(), (EkRect{10, 20, 109, 219}));
}

TEST(Drawer, FitsBitmapsIntoTheirArea) {
    const EkBitmap small = MakeWhite(10, 10), large = MakeWhite(100, 50), line = MakeWhite(1, 10);
    // The cases refer to the bitmaps above, which must therefore outlive the loop.
    struct Case {
        const EkBitmap& bitmap;
        EkRect area;
        int layout;
        EkRect drawn;
    };
    // Without flags a bitmap is centred: 10 of 100 columns leave 45 on the left. The large one is
    // halved to 50 x 25 to fit a width of 50, which leaves 12 rows above it. FillWidth stretches
    // 100 columns to 200 here and keeps the height of 50. A bitmap one pixel wide isn't drawn at
    // all.
    for (const Case& c : {
             Case{small, {0, 0, 99, 49}, 0, {45, 20, 54, 29}}, // never enlarged
             Case{small, {0, 0, 99, 49}, EkDrawer::Left | EkDrawer::Bottom, {0, 40, 9, 49}},
             Case{small, {0, 0, 99, 49}, EkDrawer::Right | EkDrawer::Top, {90, 0, 99, 9}},
             Case{large, {0, 0, 49, 49}, 0, {0, 12, 49, 36}},
             Case{large, {0, 0, 199, 49}, EkDrawer::FillWidth, {0, 0, 199, 49}},
             Case{line, {0, 0, 99, 49}, 0, {}},
         }) {
        EkBitmap target(200, 50);
        EkDrawer(target).DrawBitmap(c.area, c.bitmap, c.bitmap.GetArea(), c.layout, 255, EkColorOp::Copy);
        EXPECT_EQ(GetDrawn(target), c.drawn) << c.bitmap.GetWidth() << " with " << c.layout;
    }
}

TEST(Drawer, GradientsRunFromTheFirstToTheLastColor) {
    EkBitmap bitmap(12, 256);
    EkDrawer drawer(bitmap);
    using Direction = EkDrawer::Direction;
    drawer.FillRectangleGradient({0, 0, 0, 255}, 0xFF000000, 0xFFFFFFFF, Direction::Vertical,
                                 EkColorOp::Copy);
    // 256 rows divide the range evenly: row 128 has 255 * 128 / 256 = 127, and the last one 254,
    // so the end colour is never quite reached. Alpha is 254 in each row for the same reason,
    // though both colours are opaque.
    for (int y = 0; y < 256; ++y)
        EXPECT_EQ(bitmap.GetRow(y)[0], EkColor::FromRGB(255 * y >> 8, 255 * y >> 8, 255 * y >> 8, 254));
    // Nine columns, from 1 to 9. The colours run to the brightest in the middle and back to the
    // first at the end.
    drawer.FillRectangleGradientMirrored({1, 3, 9, 3}, 0xFF000000, 0xFFFFFFFF, Direction::Horizontal,
                                         EkColorOp::Copy);
    const EkColor* row = bitmap.GetRow(3);
    EXPECT_EQ(row[5].red, 254); // the first half has five columns, the second four
    EXPECT_EQ(row[6].red, 254);
    EXPECT_EQ(row[9].red, 0);
}

// Controls measure their texts and sizes outside of a paint.
TEST(Drawer, AnswersWithoutStyleAndTarget) {
    // Without a target, drawing does nothing and questions get neutral answers: no size, no icon,
    // white, and a scale of one.
    EkDrawer drawer(nullptr);
    drawer.FillRectangle({0, 0, 9, 9}, 0xFFFFFFFF);
    EXPECT_EQ(drawer.GetWidth(), 0);
    EXPECT_EQ(drawer.GetIcon(3), nullptr);
    EXPECT_EQ(drawer.GetStateColor(0), EkColor(0xFFFFFFFF));
    EXPECT_EQ(drawer.ScaleX(7), 7);
    EXPECT_EQ(drawer.GetDrawState(), DrawerStyle::Enabled);
}

TEST(AlignRectangle, PlacesASizeInAnArea) {
    const EkRect area = {0, 0, 20, 40};
    // Corners are inclusive, so the area is 21 x 41. Centred, (21 - 10) / 2 = 5 is the left edge
    // and 5 + 10 - 1 = 14 the right one.
    EXPECT_EQ(AlignRectangle(EkAlignment::Center, area, {10, 6}), (EkRect{5, 17, 14, 22}));
    EXPECT_EQ(AlignRectangle(EkAlignment::RightTop, area, {10, 6}), (EkRect{11, 0, 20, 5}));
    EXPECT_EQ(AlignRectangle(EkAlignment::LeftBottom, area, {10, 6}), (EkRect{0, 35, 9, 40}));
    // Here the width of 10 gives way to that of the area, while the height of 6 stays at the
    // bottom.
    EXPECT_EQ(AlignRectangleOrFill(EkAlignment::LeftBottom, area, {10, 6}), (EkRect{0, 35, 20, 40}));
}
