/*
 * Checks how pixels get from one bitmap or mask to another: cut blocks, repeated patterns,
 * stretched pictures, bands and alpha masks. MakeMap writes the position of each pixel into its
 * colour, so a target pixel tells where it came from. Sample calculates an interpolated pixel in
 * the plainest way and serves as the reference for stretched results, which must match it exactly.
 * The mask test draws the same mask with and without its list of spans.
 */
#include "graphics/EkAlphaMask.h"
#include "graphics/EkBitmap.h"

#include <gtest/gtest.h>

#include <random>

namespace {
constexpr EkColorOp copy = EkColorOp::Copy;

// Each pixel says where it is.
EkBitmap MakeMap(int width, int height) {
    // Positions are stored in bytes, so a side may have 256 pixels at most. Blue sets even the
    // pixel from (0, 0) apart from one that was never drawn.
    EkBitmap map(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) map.GetRow(y)[x] = EkColor::FromRGB(x, y, 200);
    return map;
}

EkPoint GetPlace(EkColor pixel) { return {pixel.red, pixel.green}; }

// The sampling in its plainest form: across on two rows, then between them.
EkColor Sample(const EkBitmap& source, float x, float y) {
    const auto neighbour = [](float position, int size) {
        // The left or upper neighbour ends at size - 2, so that the one after it exists. At x = 8
        // in a width of 9 the column is 7 and the weight 255, which gives pixel 8 itself. A size
        // of 1 gives 0 and is handled below.
        return std::clamp(int(position), 0, std::max(size - 2, 0));
    };
    const int column = neighbour(x, source.GetWidth()), row = neighbour(y, source.GetHeight());
    const int right = int((x - float(column)) * 255), below = int((y - float(row)) * 255);
    const auto mixed = [](EkColor a, EkColor b, int weight) {
        const auto channel = [&](int first, int second) {
            // The weights add up to 255 but the shift divides by 256. Adding 255 first keeps equal
            // values unchanged: for 1 and 1 it is (255 + 255) >> 8 = 1, where 255 >> 8 would be 0.
            return (second * weight + first * (255 - weight) + 255) >> 8;
        };
        return EkColor::FromRGB(channel(a.red, b.red), channel(a.green, b.green), channel(a.blue, b.blue),
                                channel(a.alpha, b.alpha));
    };
    const auto across = [&](int line) {
        const EkColor* pixels = source.GetRow(line);
        return source.GetWidth() == 1 ? *pixels : mixed(pixels[column], pixels[column + 1], right);
    };
    // Each of the two steps rounds, so mixing across first and then down is part of the expected
    // result.
    return mixed(across(row), across(source.GetHeight() == 1 ? row : row + 1), below);
}
} // namespace

TEST(Transfers, BlockKeepsItsSourcePixelsWhereItIsCut) {
    const EkBitmap map = MakeMap(20, 10);
    EkBitmap target(30, 30);
    target.SetClipRect({5, 5, 29, 29});
    target.BitBlt({0, 0, 29, 29}, map, {0, 0}, 255, copy);
    // The clip rectangle cuts the block but doesn't shift it: the first visible pixel still comes
    // from (5, 5) of the source.
    EXPECT_EQ(GetPlace(target.GetPixel({5, 5})), (EkPoint{5, 5}));
    EXPECT_EQ(GetPlace(target.GetPixel({19, 9})), (EkPoint{19, 9}));
    // The source is only 20 pixels wide, so column 20 stays untouched although the target area
    // goes on.
    EXPECT_EQ(target.GetPixel({20, 9}), EkColor());
    // A source point above and to the left of the source moves the block instead.
    EkBitmap moved(30, 30);
    moved.BitBlt({0, 0, 29, 29}, map, {-3, -2}, 255, copy);
    EXPECT_EQ(moved.GetPixel({2, 2}), EkColor());
    // With the source point (-3, -2) the source's first pixel lands at (3, 2), and the pixels
    // before it stay empty.
    EXPECT_EQ(GetPlace(moved.GetPixel({3, 2})), (EkPoint{0, 0}));
}

TEST(Transfers, PatternStartsInTheCornerOfItsArea) {
    const EkBitmap map = MakeMap(20, 20);
    EkBitmap target(30, 30);
    target.SetClipRect({13, 0, 29, 29});
    // The part is 4 x 4 pixels and repeats from (10, 10), not from the clip edge at 13. Pixel (14,
    // 15) is 4 across and 5 down, which leaves 0 and 1 after whole repeats, so it shows (2, 4).
    target.PatBlt({10, 10, 20, 20}, map, {2, 3, 5, 6}, 255, copy);
    EXPECT_EQ(GetPlace(target.GetPixel({13, 10})), (EkPoint{5, 3}));
    EXPECT_EQ(GetPlace(target.GetPixel({14, 15})), (EkPoint{2, 4}));
    // Whatever a style file says: a part without pixels or outside of the picture draws nothing, nor does a
    // picture that is missing.
    const EkBitmap before = target;
    target.PatBlt({10, 10, 20, 20}, map, {5, 3, 2, 6}, 255, copy);
    target.PatBlt({10, 10, 20, 20}, map, {30, 3, 32, 6}, 255, copy);
    target.StretchBlt({10, 10, 12, 12}, EkBitmap(), {-10, -10, 9, 9}, 255, copy);
    EXPECT_TRUE(std::ranges::equal(before.GetPixels(), target.GetPixels()));
}

TEST(Transfers, StretchingInterpolatesBetweenPixels) {
    std::mt19937 random(5);
    // Sources one pixel wide or high have no second neighbour to mix with. 64 x 40 is made
    // smaller, the others larger.
    for (const EkPoint size : {EkPoint{1, 1}, {1, 7}, {7, 1}, {2, 2}, {9, 5}, {64, 40}}) {
        EkBitmap source(size.x, size.y), target(23, 17);
        for (EkColor& pixel : source.GetPixels()) pixel = uint32_t(random());
        const EkRect area = {2, 1, 21, 15};
        target.StretchBlt(area, source, source.GetArea(), 255, copy);
        // The area has 20 x 15 pixels, so 19 and 14 steps lead from the first source pixel exactly
        // to the last. The comparison allows no tolerance, so the position has to be step times
        // index in float here as well.
        const float stepX = float(size.x - 1) / 19, stepY = float(size.y - 1) / 14;
        for (int y = area.y1; y <= area.y2; ++y)
            for (int x = area.x1; x <= area.x2; ++x)
                ASSERT_EQ(target.GetRow(y)[x], Sample(source, stepX * float(x - 2), stepY * float(y - 1)))
                    << size.x << " x " << size.y << " at " << x << ", " << y;
        EXPECT_EQ(target.GetRow(0)[5], EkColor());
        EXPECT_EQ(target.GetRow(5)[22], EkColor());
    }
}

// A frame is made of corners that are copied and of sides that are stretched.
TEST(Transfers, StretchingKeepsAnEvenColor) {
    for (int level = 0; level < 256; ++level) {
        EkBitmap source(3, 3), target(8, 8);
        const EkColor color = EkColor::FromRGB(level, level, level, level);
        source.Fill(color);
        target.StretchBlt(target.GetArea(), source, source.GetArea(), 255, copy);
        // Pixel (4, 4) samples the source at 4 * 2 / 7, about 1.14, so it is really mixed from
        // neighbours and not just copied.
        ASSERT_EQ(target.GetRow(4)[4], color);
    }
}

TEST(Transfers, BandsRepeatFromTheEdgeOfTheirArea) {
    const EkBitmap map = MakeMap(8, 8);
    EkBitmap rows(8, 30), columns(30, 8);
    rows.SetClipRect({0, 13, 7, 29});
    rows.StretchBltH({0, 10, 7, 20}, map, {0, 2, 7, 4}, 255, copy);
    columns.StretchBltV({10, 0, 20, 7}, map, {2, 0, 4, 7}, 255, copy);
    for (int i = 13; i <= 20; ++i) {
        // The band is three pixels deep and repeats from 10, so 13 shows the source's 2 again and
        // 20 shows 3. The same number is a row for one bitmap and a column for the other.
        const EkPoint from = {0, 2 + (i - 10) % 3};
        EXPECT_EQ(rows.GetRow(i)[0], Sample(map, 0, float(from.y))) << i;
        EXPECT_EQ(columns.GetRow(0)[i], Sample(map, float(from.y), 0)) << i;
    }
    // The clip rectangle reaches down to 29, but the area ends at 20.
    EXPECT_EQ(rows.GetRow(21)[0], EkColor());
}

TEST(Transfers, MaskGivesTheSameWithAndWithoutSpans) {
    EkBitmap picture(40, 20);
    picture.FillCircle({12, 9}, 7, 0xFFFFFFFF, EkColorOp::Overlay);
    picture.FillCircle({30, 9}, 5, 0x80FFFFFF, EkColorOp::Overlay);
    EkAlphaMask mask;
    picture.ToAlphaMask(mask);
    // The copy is made before the spans are built, so only this one has a list.
    EkAlphaMask listed = mask;
    listed.BuildSpans();
    EkBitmap plain(50, 30), walked(50, 30);
    // Mask pixel (2, 1) belongs at (-4, 3), so a mask pixel lands 6 further left and 2 further
    // down: the centre (12, 9) appears at (6, 11). The area is cut at the left, right and bottom.
    plain.DrawAlphaMask({-4, 3, 100, 100}, mask, {2, 1}, 0xFF80FF40, EkColorOp::Overlay);
    walked.DrawAlphaMask({-4, 3, 100, 100}, listed, {2, 1}, 0xFF80FF40, EkColorOp::Overlay);
    // Without a list the empty pixels are visited too; they take the colour, fully transparent.
    for (int y = 0; y < 30; ++y)
        for (int x = 0; x < 50; ++x) EXPECT_EQ(plain.GetRow(y)[x].alpha, walked.GetRow(y)[x].alpha);
    EXPECT_EQ(walked.GetPixel({6, 11}), EkColor(0xFF80FF40)); // the centre of the first disc
    EXPECT_EQ(walked.GetPixel({20, 20}), EkColor());
    // The colour behind a mask, and the mask as a window's shape.
    EkBitmap shown;
    mask.ToBitmap(shown, 0xFF102030);
    // Only alpha is compared, since the mask carries no colour and the two pictures differ in
    // theirs.
    EXPECT_TRUE(
        std::ranges::equal(shown.GetPixels(), picture.GetPixels(), {}, &EkColor::alpha, &EkColor::alpha));
    int covered = 0;
    // Pixels of exactly 100 belong to the region, and so does the inside of the second disc with
    // its alpha of 0x80 = 128. Rectangles that overlapped would count their common pixels twice.
    for (const EkRect& part : mask.ToRegion(100)) covered += part.GetWidth() * part.GetHeight();
    EXPECT_EQ(covered,
              std::ranges::count_if(picture.GetPixels(), [](EkColor pixel) { return pixel.alpha >= 100; }));
}
