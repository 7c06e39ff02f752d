/*
 * Draws circles, rectangles, lines and polygons on new bitmaps and compares the green bytes with
 * tables worked out beforehand. White is added to black, so a byte is the sum of the coverages
 * that a pixel received, and a pixel touched twice shows up as too bright. The precise lines also
 * depend on the pen, which SetLineStart places and each DrawLine moves to its end.
 */
#include "graphics/EkBitmap.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

namespace {
using Rows = std::vector<std::vector<int>>;

constexpr EkColor white = 0xFFFFFFFF;
constexpr EkColorOp add = EkColorOp::Add; // white added to black shows the coverages, summed

// White has the same value in each colour channel, so one of them is enough.
int GetCoverage(const EkBitmap& bitmap, int x, int y) { return bitmap.GetRow(y)[x].green; }

// The first index is the row and the second the column, so the tables below read like the picture.
Rows GetCoverages(const EkBitmap& bitmap) {
    Rows rows;
    for (int y = 0; y < bitmap.GetHeight(); ++y) {
        rows.emplace_back();
        for (int x = 0; x < bitmap.GetWidth(); ++x) rows.back().push_back(GetCoverage(bitmap, x, y));
    }
    return rows;
}
} // namespace

TEST(Shapes, OutlineSharesItsCurveAmongTwoPixels) {
    EkBitmap circle(7, 7);
    // Radius 3 around (3, 3) reaches from 0 to 6 and just fills the seven pixels. Along the curve
    // two neighbours share 255: in column 1 the first two rows have 60 + 195, in column 2 they
    // have 211 + 44.
    circle.Circle({3, 3}, 3, white, add);
    EXPECT_EQ(GetCoverages(circle), (Rows{{0, 60, 211, 255, 211, 60, 0},
                                          {60, 195, 44, 0, 44, 195, 60},
                                          {211, 44, 0, 0, 0, 44, 211},
                                          {255, 0, 0, 0, 0, 0, 255},
                                          {211, 44, 0, 0, 0, 44, 211},
                                          {60, 195, 44, 0, 44, 195, 60},
                                          {0, 60, 211, 255, 211, 60, 0}}));
    EkBitmap rounded(8, 6);
    rounded.RoundRectangle(rounded.GetArea(), 2, white, add);
    EXPECT_EQ(GetCoverages(rounded), (Rows{{0, 186, 255, 255, 255, 255, 186, 0},
                                           {186, 69, 0, 0, 0, 0, 69, 186},
                                           {255, 0, 0, 0, 0, 0, 0, 255},
                                           {255, 0, 0, 0, 0, 0, 0, 255},
                                           {186, 69, 0, 0, 0, 0, 69, 186},
                                           {0, 186, 255, 255, 255, 255, 186, 0}}));
    EkBitmap larger(13, 13);
    larger.RoundRectangle(larger.GetArea(), 5, white, add);
    // With radius 5 the straight part of the top side is 13 - 2 * 5 = 3 pixels long, the three
    // values of 255 in the middle.
    EXPECT_EQ(GetCoverages(larger)[0], (std::vector{0, 0, 0, 148, 229, 255, 255, 255, 229, 148, 0, 0, 0}));
}

TEST(Shapes, FillFadesOutOverOnePixel) {
    EkBitmap circle(7, 7);
    circle.FillCircle({3, 3}, 3, white, add);
    EXPECT_EQ(GetCoverages(circle)[0], (std::vector{0, 100, 213, 255, 213, 100, 0}));
    EXPECT_EQ(GetCoverages(circle)[3], (std::vector{255, 255, 255, 255, 255, 255, 255}));
    EkBitmap rounded(8, 7);
    rounded.FillRoundRectangle(rounded.GetArea(), 2, white, add);
    const std::vector end = {43, 194, 255, 255, 255, 255, 194, 43},
                      beside = {194, 255, 255, 255, 255, 255, 255, 194};
    // The parentheses matter: this is eight times 255, while braces would make a vector of the two
    // numbers 8 and 255.
    const std::vector full(8, 255);
    EXPECT_EQ(GetCoverages(rounded), (Rows{end, beside, full, full, full, beside, end}));
    // The radius is limited to half of the shorter side.
    EkBitmap flat(10, 5), limited(10, 5);
    // Radius 9 doesn't fit into a height of 5, and the result has to be that of radius 2.
    flat.FillRoundRectangle(flat.GetArea(), 9, white, add);
    limited.FillRoundRectangle(flat.GetArea(), 2, white, add);
    EXPECT_EQ(GetCoverages(flat), GetCoverages(limited));
}

TEST(Shapes, OutlineOfRectangleTouchesEachPixelOnce) {
    EkBitmap bitmap(4, 3);
    // 0x40 is 64, so a corner drawn by both of its sides would show 128.
    bitmap.Rectangle({3, 2, 0, 0}, 0xFF404040, add); // corners in any order
    EXPECT_EQ(GetCoverages(bitmap), (Rows{{64, 64, 64, 64}, {64, 0, 0, 64}, {64, 64, 64, 64}}));
}

TEST(Lines, ShareStepsWithTheNeighbourAcross) {
    EkBitmap bitmap(5, 2);
    // The line falls by a quarter of a pixel per column. In column 1 it is at y = 0.25, so row 0
    // gets 191 and row 1 gets 64, together 255. It is drawn from right to left here.
    bitmap.Line({4, 1}, {0, 0}, white, add);
    EXPECT_EQ(GetCoverages(bitmap), (Rows{{255, 191, 128, 64, 0}, {0, 64, 127, 191, 255}}));
    // Far beyond the picture a line is still where it belongs.
    EkBitmap view(800, 600);
    // At x = 799 the exact height is 399.5, so rows 399 and 400 share the pixel as 128 and 127. An
    // error that grew along the line would upset this balance.
    view.Line({0, 0}, {100000, 50000}, white, add);
    EXPECT_EQ(GetCoverage(view, 799, 399), 128);
    EXPECT_EQ(GetCoverage(view, 799, 400), 127);
}

TEST(Lines, PreciseOnesShareSamplesAmongFourPixels) {
    EkBitmap bitmap(7, 4);
    bitmap.SetLineStart({2, 2});
    bitmap.DrawLine({5, 2}, white, add);
    EXPECT_EQ(GetCoverages(bitmap)[2], (std::vector{0, 0, 255, 255, 255, 255, 0}));
    EkBitmap sample(4, 4);
    sample.SetLineStart({1.5, 1.5});
    sample.DrawLine({1.5, 1.5}, white, add); // the pen is there already
    EXPECT_EQ(GetCoverage(sample, 1, 1), 0);
    // A tiny length is enough to set one sample. It lies in the middle between four pixels, and
    // each gets about a quarter of 255.
    sample.DrawLine({1.5 + 1e-12, 1.5}, white, add);
    EXPECT_EQ(GetCoverages(sample), (Rows{{0, 0, 0, 0}, {0, 64, 64, 0}, {0, 63, 63, 0}, {0, 0, 0, 0}}));
}

// A meter that shows silence hands over minus infinity.
TEST(Lines, GoOnBehindEndsThatAreNoNumbers) {
    for (const double end : {std::numeric_limits<double>::infinity(), std::nan("")}) {
        EkBitmap bitmap(8, 1);
        bitmap.SetLineStart({0, 0});
        // Neither this line nor the next one is drawn, because each has an end without a usable
        // position. The pen still moves on, so the third line starts at (4, 0) and covers the
        // pixels 4 to 6.
        bitmap.DrawLine({2, end}, white, add);
        bitmap.DrawLine({4, 0}, white, add);
        bitmap.DrawLine({6, 0}, white, add);
        EXPECT_EQ(GetCoverages(bitmap)[0], (std::vector{0, 0, 0, 0, 255, 255, 255, 0}));
    }
}

TEST(Polygons, FillWhatTheOutlineTurnsAround) {
    const std::vector<EkPoint> star = {{60, 38}, {17, 17}, {26, 23}, {44, 7}, {52, 21}};
    EkBitmap bitmap(64, 48);
    bitmap.FillPolygon(star, white, add);
    const std::vector<int> row = GetCoverages(bitmap)[18];
    int pixels = 0, inRow = 0;
    for (const EkColor pixel : bitmap.GetPixels()) pixels += pixel.green == 255;
    for (int x = 0; x < 64; ++x) {
        // Row 18 meets four sides, near x = 18.5, 19.0, 31.6 and 50.3. That makes two spans with a
        // gap between them, 2 + 19 = 21 pixels.
        EXPECT_EQ(row[size_t(x)] == 255, x == 18 || x == 19 || (x >= 32 && x <= 50)) << x;
        inRow += row[size_t(x)] == 255;
    }
    EXPECT_EQ(inRow, 21);
    EXPECT_EQ(pixels, 429);
    // Each pixel once, also where two sides meet on a row.
    EkBitmap notch(11, 11);
    // The colour adds 1 per visit, so the values count how often a pixel was filled. The notch
    // ends at (5, 5): row 2 is filled up to x = 2 and again from x = 8, and from row 5 on the rows
    // are whole.
    notch.FillPolygon(std::vector<EkPoint>{{0, 0}, {5, 5}, {10, 0}, {10, 10}, {0, 10}}, 0xFF010101, add);
    EXPECT_EQ(GetCoverages(notch)[0], (std::vector{1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1}));
    EXPECT_EQ(GetCoverages(notch)[2], (std::vector{1, 1, 1, 0, 0, 0, 0, 0, 1, 1, 1}));
    for (size_t y = 5; y <= 10; ++y) EXPECT_EQ(GetCoverages(notch)[y], std::vector(11, 1));
}
