/*
 * Checks the row functions that RowKernels::For returns for a colour operator: solid with one
 * weight for a row, masked with one weight per pixel, and source with a second row of pixels. Two
 * tests condense the resulting bytes into one CRC-32 per operator and compare it with a fixed sum.
 * Another runs the same random data through whole rows and through single pixels, which must
 * agree. The last one pins what happens to alpha and which operators have no functions.
 */
#include "graphics/RowKernels.h"

#include <gtest/gtest.h>
#include <zlib.h>

#include <algorithm>
#include <random>
#include <vector>

namespace {
// The tests for rows and for alpha loop over this list, so an operator that is not entered here is
// left out of both.
constexpr EkColorOp operators[] = {EkColorOp::Alphablend,
                                   EkColorOp::Modulate,
                                   EkColorOp::Copy,
                                   EkColorOp::Overlay,
                                   EkColorOp::Color,
                                   EkColorOp::Invert,
                                   EkColorOp::Add,
                                   EkColorOp::Subtract,
                                   EkColorOp::Lighten,
                                   EkColorOp::Darken,
                                   EkColorOp::Difference,
                                   EkColorOp::IncContrast,
                                   EkColorOp::DecContrast,
                                   EkColorOp::LightenByContrast,
                                   EkColorOp::DarkenByContrast,
                                   EkColorOp::AddAndOverflow};

// The weight equals the index, so a single masked call over 256 equal pixels yields the result for
// each possible weight, with weight k at pixel k.
std::vector<uint8_t> AllWeights() {
    std::vector<uint8_t> weights(256);
    for (int k = 0; k < 256; ++k) weights[size_t(k)] = uint8_t(k);
    return weights;
}
} // namespace

// Checksums of a separate implementation of the formulas, over every colour byte, old byte and weight.
TEST(RowKernels, ChannelsFollowTheFormulasExactly) {
    // Copy and Overlay are in neither table of sums; the two tests at the end cover them.
    const struct {
        EkColorOp op;
        uint32_t sum;
    } cases[] = {{EkColorOp::Alphablend, 0x3B138E81},
                 {EkColorOp::Modulate, 0xFD739102},
                 {EkColorOp::Invert, 0xF4D408CE},
                 {EkColorOp::Add, 0x7D6D6E25},
                 {EkColorOp::Subtract, 0x78EC5EEA},
                 {EkColorOp::Difference, 0x89C7D5FD},
                 {EkColorOp::IncContrast, 0x2EB82780},
                 {EkColorOp::DecContrast, 0x13965111},
                 {EkColorOp::LightenByContrast, 0x046ABCAB},
                 {EkColorOp::DarkenByContrast, 0xE46FA1E3},
                 {EkColorOp::AddAndOverflow, 0x032995F7}};
    const std::vector<uint8_t> weights = AllWeights();
    std::vector<EkColor> row(256);
    std::vector<uint8_t> bytes(256);
    for (const auto& c : cases) {
        const RowKernels* kernels = RowKernels::For(c.op);
        // This is zlib's start value. The sum then runs on through both loops, over 256 * 256 *
        // 256 = 16,777,216 bytes, so it depends on their order: colour outside, old byte inside,
        // weight along the row.
        uLong sum = crc32(0, nullptr, 0);
        for (int color = 0; color < 256; ++color)
            for (int old = 0; old < 256; ++old) {
                // The row has to be filled anew each time because masked writes its result over
                // the old pixels.
                std::ranges::fill(row, EkColor::FromRGB(0, 0, old, 77));
                kernels->masked(row.data(), 256, EkColor::FromRGB(0, 0, color), weights.data());
                std::ranges::transform(row, bytes.begin(), [](EkColor pixel) { return pixel.blue; });
                sum = crc32(sum, bytes.data(), 256);
                // The last pixel has the weight 255, where a change of alpha would be strongest.
                // ASSERT ends the test at the first failure instead of reporting up to 65,536 of
                // them.
                ASSERT_EQ(row[255].alpha, 77);
            }
        EXPECT_EQ(sum, c.sum) << int(c.op);
    }
}

TEST(RowKernels, MixedChannelsFollowTheFormulasExactly) {
    const struct {
        EkColorOp op;
        uint32_t sum;
    } cases[] = {
        {EkColorOp::Lighten, 0xD6643CF5}, {EkColorOp::Darken, 0x2FAD8DAA}, {EkColorOp::Color, 0x37B367BE}};
    for (const auto& c : cases) {
        std::vector<uint8_t> bytes;
        for (int weight = 0; weight < 256; ++weight)
            for (int i = 0; i < 4096; ++i) {
                // The 4096 values of i form a grid of 16 steps per channel, 17 apart, so that 0
                // and 255 are both reached. For i = 291 that is red 3 * 17 = 51, green 2 * 17 = 34
                // and blue 1 * 17 = 17.
                EkColor pixel = EkColor::FromRGB(i % 16 * 17, i / 16 % 16 * 17, i / 256 * 17);
                RowKernels::For(c.op)->solid(&pixel, 1, 1, 1, EkColor::FromRGB(200, 120, 40), weight);
                // The order blue, green, red is part of the expected sum.
                bytes.insert(bytes.end(), {pixel.blue, pixel.green, pixel.red});
            }
        EXPECT_EQ(crc32(0, bytes.data(), uInt(bytes.size())), c.sum) << int(c.op);
    }
}

// Rows are calculated in groups, with lanes or tables where an operator allows; single pixels are not.
TEST(RowKernels, RowsEqualSinglePixels) {
    // The fixed seed makes each run see the same numbers, so a failure can be repeated.
    std::mt19937 random(1);
    const auto randomRow = [&](int count) {
        std::vector<EkColor> row(size_t(count) + 2);
        for (EkColor& pixel : row) {
            pixel = uint32_t(random());
            // A random alpha would be 0 or 255 only once in 128 pixels, so these two ends are set
            // on purpose in about a quarter of them.
            if (random() % 4 == 0) pixel.alpha = random() % 2 ? 0 : 255;
        }
        return row;
    };
    // The lengths from 0 to 16 are added below, so short rows and small remainders occur as well
    // as long rows. With length 0 nothing may be written at all.
    std::vector<int> lengths = {31, 64, 511, 600};
    for (int i = 0; i <= 16; ++i) lengths.push_back(i);
    for (const EkColorOp op : operators)
        for (const int count : lengths) {
            const RowKernels& kernels = *RowKernels::For(op);
            const std::vector<EkColor> old = randomRow(count), source = randomRow(count);
            const EkColor color = uint32_t(random());
            const int level = int(random() % 256);
            std::vector<uint8_t> coverage(size_t(count) + 1);
            for (uint8_t& value : coverage) value = uint8_t(random());

            // The first and the last pixel are guards.
            std::vector<EkColor> solid = old, masked = old, blended = old;
            std::vector<EkColor> solid1 = old, masked1 = old, blended1 = old;
            kernels.solid(&solid[1], count, 1, count, color, level);
            kernels.masked(&masked[1], count, color, coverage.data());
            kernels.source(&blended[1], count, source.data(), level);
            for (int i = 0; i < count; ++i) {
                const size_t at = size_t(i);
                kernels.solid(&solid1[at + 1], 1, 1, 1, color, level);
                kernels.masked(&masked1[at + 1], 1, color, &coverage[at]);
                kernels.source(&blended1[at + 1], 1, &source[at], level);
            }
            // Whole vectors are compared, guards included, so a row function that changes a pixel
            // before or behind its row fails here too.
            EXPECT_EQ(solid, solid1) << int(op) << " " << count;
            EXPECT_EQ(masked, masked1) << int(op) << " " << count;
            EXPECT_EQ(blended, blended1) << int(op) << " " << count;
        }
}

TEST(RowKernels, OnlyCopyAndOverlayChangeAlpha) {
    for (const EkColorOp op : operators) {
        EkColor pixel = 0xC8102030, transparent = 0x00102030;
        const EkColor color = 0xFF405060;
        RowKernels::For(op)->solid(&pixel, 1, 1, 1, color, 100);
        RowKernels::For(op)->solid(&transparent, 1, 1, 1, color, 100);
        const bool copies = op == EkColorOp::Copy, grows = op == EkColorOp::Overlay;
        // The old alpha is 0xC8 = 200. Copy replaces it by the level 100, Overlay raises it to
        // 255, and the others leave it at 200.
        EXPECT_EQ(pixel.alpha, copies ? 100 : grows ? 255 : 200) << int(op);
        EXPECT_EQ(transparent.alpha, copies || grows ? 100 : 0) << int(op);
        if (copies || grows) {
            // Nothing of the invisible old colour 0x102030 may shine through when a fully
            // transparent pixel is drawn on.
            EXPECT_EQ(transparent, color.WithAlpha(100));
        }
    }
    // Without functions the result is null, so a caller with an operator from outside has to check
    // it before use.
    EXPECT_EQ(RowKernels::For(EkColorOp::None), nullptr);
    EXPECT_EQ(RowKernels::For(EkColorOp(17)), nullptr);
}
