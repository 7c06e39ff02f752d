/*
 * Draws a 4 x 4 picture as a frame into targets of other sizes and compares the result as text.
 * Each letter travels in the blue channel of an opaque pixel, so a wrong corner, edge or tile
 * shows up as a wrong letter in the failure message.
 */
#include "graphics/EkDrawer.h"

#include <gtest/gtest.h>

#include <string>

// Each letter is a colour.
TEST(BitmapFrame, KeepsCornersAndFillsTheRest) {
    const std::string letters = "abcd"
                                "efgh"
                                "ijkl"
                                "mnop";
    EkBitmap picture(4, 4);
    // The letter fills the lowest byte, which is blue: a becomes 0xFF000061.
    for (size_t i = 0; i < letters.size(); ++i) picture.GetPixels()[i] = 0xFF000000 | uint32_t(letters[i]);
    const auto draw = [&](int width, int height, EkPoint border, EkBitmapFill fill) {
        EkBitmap target(width, height);
        EkDrawer(target).DrawBitmapFrame(target.GetArea(), picture, picture.GetArea(), border,
                                         {fill, fill, fill}, 255, EkColorOp::Copy);
        std::string drawn;
        for (const EkColor pixel : target.GetPixels()) drawn += char(pixel.blue);
        return drawn;
    };
    // Borders of one pixel leave five columns for the middle, so bc repeats as bcbcb between a and
    // d. The three middle rows take the second, the third and again the second row of the picture.
    EXPECT_EQ(draw(7, 5, {1, 1}, EkBitmapFill::Pattern), "abcbcbd"
                                                         "efgfgfh"
                                                         "ijkjkjl"
                                                         "efgfgfh"
                                                         "mnononp");
    // Without side borders the whole row repeats: abcd, then a again.
    EXPECT_EQ(draw(5, 5, {0, 1}, EkBitmapFill::Pattern), "abcda"
                                                         "efghe"
                                                         "ijkli"
                                                         "efghe"
                                                         "mnopm");
    EXPECT_EQ(draw(4, 4, {1, 1}, EkBitmapFill::Stretch), letters);
    // Too narrow for its borders: the right one wins.
    EXPECT_EQ(draw(3, 4, {2, 1}, EkBitmapFill::Pattern), "acd"
                                                         "egh"
                                                         "ikl"
                                                         "mop");
}
