/*
 * Checks colour arithmetic and texts: conversion to hue, saturation and value and back,
 * hexadecimal notation, the choice of a contrasting colour, and the names of operators.
 */
#include "graphics/EkColor.h"
#include "graphics/EkColorOp.h"

#include <gtest/gtest.h>

TEST(Color, ConvertsToHueSaturationValueAndBack) {
    struct Case {
        EkColor color;
        int hue, saturation, value;
    };
    // Hue runs around a circle of 256 steps: red is 0, green 85, blue 170. Red with a little blue
    // lies just before the wrap, at 255. A grey has hue and saturation 0.
    for (const Case& c :
         {Case{0xFF646464, 0, 0, 100}, Case{0xFFFF0000, 0, 255, 255}, Case{0xFF00FF00, 85, 255, 255},
          Case{0xFF0000FF, 170, 255, 255}, Case{0xFFFF000A, 255, 255, 255}}) {
        int hue, saturation, value;
        c.color.ToHSV(hue, saturation, value);
        EXPECT_EQ(hue, c.hue);
        EXPECT_EQ(saturation, c.saturation);
        EXPECT_EQ(value, c.value);
    }
    // Back and forth a colour moves by a few levels at most, whatever its sector.
    for (uint32_t value = 0; value < 0x1000000; value += 0x030507) {
        const EkColor color = value | 0x80000000;
        int h, s, v;
        color.ToHSV(h, s, v);
        EkColor back = 0x80000000;
        back.SetHSV(h, s, v);
        EXPECT_NEAR(color.red, back.red, 6) << value;
        EXPECT_NEAR(color.green, back.green, 6) << value;
        EXPECT_NEAR(color.blue, back.blue, 6) << value;
        EXPECT_EQ(back.alpha, 0x80);
    }
}

TEST(Color, ReadsAndWritesTexts) {
    // Texts put alpha last, unlike the numbers, which have it on top. Six digits mean opaque.
    // Fewer are read as a plain number, so F00 is 0x000F00, a dark green.
    EXPECT_EQ(EkColor::FromText(u"FF000080"), EkColor::FromRGB(255, 0, 0, 128));
    EXPECT_EQ(EkColor::FromText(u"00FF00"), EkColor::FromRGB(0, 255, 0));
    EXPECT_EQ(EkColor::FromText(u"F00"), EkColor::FromRGB(0, 15, 0));
    EXPECT_EQ(EkColor::FromText(EkColor::FromRGB(0x12, 0xAB, 0, 0xFF).ToText()),
              EkColor::FromRGB(0x12, 0xAB, 0));
    EXPECT_EQ(EkColor(0xFF808080).GetContrastColor(), EkColor(0xFFFFFFFF));
    EXPECT_EQ(EkColor(0xFF818181).GetContrastColor(), EkColor(0xFF000000));
}

TEST(ColorOp, ReadsNames) {
    EXPECT_EQ(ParseColorOp(u""), EkColorOp::Alphablend);
    // Upper and lower case don't matter.
    EXPECT_EQ(ParseColorOp(u"ADDANDOVERFLOW"), EkColorOp::AddAndOverflow);
    EXPECT_THROW(ParseColorOp(u"Multiply"), EkException);
}
