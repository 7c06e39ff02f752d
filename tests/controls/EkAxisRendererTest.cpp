/*
 * Checks where axis marks lie and which captions are shown when room is short. The first test
 * renders a logarithmic frequency axis into rectangles of several sizes and reads the layout; the
 * second needs no drawing and compares the marks' normalized values with their captions.
 */
#include "controls/EkAxisRenderer.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

std::string GetCaptions(const EkAxisLayout& layout) {
    std::string captions;
    for (const EkAxisMark* const mark : layout.shownMarks)
        captions += (captions.empty() ? "" : ",") + mark->caption->GetText().ToUTF8();
    return captions;
}

} // namespace

TEST(EkAxisRenderer, LeavesOutWhatDoesNotFitAndKeepsTheEnds) {
    const EkDrawer drawer(nullptr);
    // The limits are logarithms, three decades apart, so each decade takes a third of the length.
    EkAxisRendererFrequencyLog axis(std::log10(20), std::log10(20000));
    EkAxisLayout layout;
    for (const int width : {900, 300, 120, 40}) {
        // The same layout is filled again for each width, so nothing of the render before may be
        // left in it.
        axis.Render(drawer, {100, 0, 100 + width, 19}, EkAxisRenderer::Horizontal, layout);
        const auto& shown = layout.shownMarks;
        EXPECT_EQ(shown.front()->captionRect.x1, 100);
        EXPECT_EQ(shown.back()->captionRect.x2, 100 + width);
        // At width 40 just the two ends remain, and they are shown even without the gap of 11
        // pixels.
        for (size_t i = 1; i < shown.size() && width > 40; ++i)
            EXPECT_GE(shown[i]->captionRect.x1 - shown[i - 1]->captionRect.x2, 11);
        // Either every mark has its caption and the finer lines are there, or those left out are lines.
        EXPECT_EQ(layout.minorLines.size(), shown.size() == 10 ? 18 : 10 - shown.size());
    }
    EXPECT_EQ(GetCaptions(layout), "20,20k");

    // Upwards, and zoomed into the upper half.
    axis.Render(drawer, {0, 10, 19, 310}, EkAxisRenderer::Vertical, layout);
    // Pixels count downwards, so the highest frequency has the smallest y.
    EXPECT_EQ(layout.shownMarks.back()->captionRect.y1, 10);
    EXPECT_EQ(layout.shownMarks.front()->captionRect.y2, 310);
    axis.Render(drawer, {0, 0, 999, 9}, EkAxisRenderer::Horizontal, layout, 10, 0.5, 1);
    for (const EkAxisMark* const mark : layout.shownMarks)
        if (mark->caption->GetText() == u"2k") {
            // 2k lies two decades above 20, at 2/3 of the axis. In the part from 0.5 to 1 that is
            // (2/3 - 1/2) / (1/2) = 1/3.
            EXPECT_NEAR(mark->pixel, 999 / 3.0, 0.01);
        }
}

TEST(EkAxisRenderer, PutsMarksWhereTheirValuesLie) {
    const auto list = [](const EkAxisRendererList& axis) {
        std::string marks;
        for (const auto& mark : axis.GetMarks())
            marks +=
                mark->caption->GetText().ToUTF8() + "=" + EkString::FromReal(mark->value, 3).ToUTF8() + " ";
        return marks;
    };
    EXPECT_EQ(list(EkAxisRendererVolumedBValues(-24, 24, 12)),
              "-24 dB=0.000 -12 dB=0.250 0 dB=0.500 12 dB=0.750 24 dB=1.000 ");
    // Marks lie on multiples of the step, not at the lower limit: -24 is 1/49 = 0.020 above -25,
    // and 0 is 25/49 = 0.510.
    EXPECT_EQ(list(EkAxisRendererVolumedBValues(-25, 24, 24, false)), "-24=0.020 0=0.510 24=1.000 ");
    EXPECT_EQ(list(EkAxisRendererPercents(-100, 100, 100)), "-100%=0.000 0%=0.500 100%=1.000 ");
    // A range of no width must not divide by zero: its one mark lies at 0. A reversed range has no
    // marks.
    EXPECT_EQ(list(EkAxisRendererIntegers(3, 3, 1)), "3=0.000 ");
    EXPECT_EQ(list(EkAxisRendererIntegers(4, 3, 1)), "");
    const EkAxisRendererVolumedB levels;
    ASSERT_EQ(levels.GetMarks().size(), 22u);
    // The mark before the last is -3 dB as an amplitude: 10^(-3/20), about 0.708.
    EXPECT_NEAR(levels.GetMarks()[20]->value, std::pow(10, -0.15), 1e-12);
    EXPECT_EQ(levels.GetMarks()[21]->value, 1);
}
