/*
 * Checks the basic operations of a bitmap: creation, clipped pixel access, colour changes, blur,
 * flip and resize. Expected values follow the integer arithmetic of the operations, so a change in
 * rounding or in the order of pixels fails here.
 */
#include "graphics/EkBitmap.h"

#include <gtest/gtest.h>

TEST(Bitmap, KeepsPixelsUntilItsSizeChanges) {
    EkBitmap bitmap(4, 3);
    EXPECT_EQ(bitmap.GetRow(2)[3], EkColor());
    bitmap.Fill(0xFF112233);
    bitmap.Create(4, 3);
    EXPECT_EQ(bitmap.GetRow(2)[3], EkColor(0xFF112233));
    // 3 x 4 has as many pixels as 4 x 3, yet they are cleared: the shape decides, not the count.
    bitmap.Create(3, 4);
    EXPECT_EQ(bitmap.GetRow(3)[2], EkColor());
    // One side of zero makes both zero.
    bitmap.Create(0, 5);
    EXPECT_TRUE(bitmap.IsEmpty());
    EXPECT_EQ(bitmap.GetHeight(), 0);
    // 2^40 pixels can't be had. The bitmap must stay usable and empty after the exception.
    EXPECT_THROW(bitmap.Create(1 << 20, 1 << 20), std::bad_alloc);
    EXPECT_TRUE(bitmap.IsEmpty());
}

TEST(Bitmap, SetsAndAnswersPixelsInsideTheClipRectangle) {
    EkBitmap bitmap(4, 4);
    // Both corners belong to the rectangle, so it covers columns and rows 1 to 2.
    bitmap.SetClipRect({1, 1, 2, 2});
    bitmap.SetPixel({1, 2}, 0x11223344);
    bitmap.SetPixel({0, 2}, 0x11223344);
    EXPECT_EQ(bitmap.GetPixel({1, 2}), EkColor(0x11223344));
    // Outside the clip rectangle the answer is opaque black, whatever is stored. Only after the
    // reset does the next check show that nothing was written there.
    EXPECT_EQ(bitmap.GetPixel({0, 2}), EkColor(0xFF000000));
    bitmap.ResetClipRect();
    EXPECT_EQ(bitmap.GetPixel({0, 2}), EkColor());
}

TEST(Bitmap, ChangesColors) {
    const EkColor brown = EkColor::FromRGB(200, 100, 50, 77);
    const auto changed = [&](auto&& change) {
        EkBitmap bitmap(1, 1);
        bitmap.Fill(brown);
        change(bitmap);
        return bitmap.GetRow(0)[0];
    };
    const EkColor blue = 0xFF0000FF;
    struct Case {
        EkColor result, expected;
    };
    // Except for SetAlpha, each change must leave the alpha of 77 alone. The contrast results fit
    // a scale around 127, where 255 means no change: 510 doubles the distance, so 100 becomes 127
    // - 2 * 27 = 73, while 200 and 50 run into the limits. At 0 only 127 is left, plus the
    // brightness of 20.
    for (const Case& c : {
             Case{changed([](EkBitmap& b) { b.InvertColors(); }), EkColor::FromRGB(55, 155, 205, 77)},
             Case{changed([](EkBitmap& b) { b.SetAlpha(9); }), EkColor::FromRGB(200, 100, 50, 9)},
             // Saturation 191 and value 200 before. Hue 170 lies a little on the green side of pure blue.
             Case{changed([&](EkBitmap& b) { b.ChangeHue(blue); }), EkColor::FromRGB(49, 50, 199, 77)},
             Case{changed([&](EkBitmap& b) { b.Colorize(blue); }), EkColor::FromRGB(0, 1, 199, 77)},
             Case{changed([](EkBitmap& b) { b.ChangeSaturation(0, 0); }),
                  EkColor::FromRGB(200, 200, 200, 77)},
             Case{changed([](EkBitmap& b) { b.ChangeContrast(510, 0); }), EkColor::FromRGB(255, 73, 0, 77)},
             Case{changed([](EkBitmap& b) { b.ChangeContrast(0, 20); }), EkColor::FromRGB(147, 147, 147, 77)},
         })
        EXPECT_EQ(c.result, c.expected)
            << std::hex << c.result.GetValue() << " not " << c.expected.GetValue();
}

TEST(Bitmap, BlursTheInterior) {
    EkBitmap bitmap(5, 3);
    bitmap.Fill(0xFFFFFFFF);
    bitmap.SetPixel({2, 1}, 0);
    EkBitmap untouched = bitmap;
    untouched.Blur(0);
    // Even without a radius inner pixels are scaled by 255 / 256, so 255 becomes 254. The edge
    // isn't touched.
    EXPECT_EQ(untouched.GetPixel({1, 1}), EkColor(0xFEFEFEFE));
    EXPECT_EQ(untouched.GetPixel({0, 1}), EkColor(0xFFFFFFFF));
    bitmap.Blur(1);
    // Three white neighbours of 63 each, then two and the pixel that is already blurred.
    EXPECT_EQ(bitmap.GetPixel({1, 1}).red, 63 * 3 * 255 / 256);
    EXPECT_EQ(bitmap.GetPixel({2, 1}).red, (63 * 3 + 188 / 4) * 255 / 256);
}

TEST(Bitmap, FlipsAndResizes) {
    EkBitmap bitmap(2, 3);
    // Rows are 0, 100 and 200 before the flip, and 200, 100 and 0 after it.
    for (int y = 0; y < 3; ++y) bitmap.FillRectangle({0, y, 1, y}, EkColor::FromRGB(100 * y, 0, 0));
    bitmap.FlipVertical();
    EXPECT_EQ(bitmap.GetRow(0)[1].red, 200);
    EXPECT_EQ(bitmap.GetRow(1)[1].red, 100);
    bitmap.Resize(4, 6);
    EXPECT_EQ(bitmap.GetWidth(), 4);
    EXPECT_NEAR(bitmap.GetRow(0)[3].red, 200, 2);
    EXPECT_NEAR(bitmap.GetRow(5)[0].red, 0, 2);
    // The clip rectangle must grow along with the bitmap, or later drawing would be cut to 2 x 3.
    EXPECT_EQ(bitmap.GetClipRect(), bitmap.GetArea());
    bitmap.Resize(0, 5);
    EXPECT_TRUE(bitmap.IsEmpty());
}
