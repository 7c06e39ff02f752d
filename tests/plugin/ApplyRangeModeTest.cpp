/*
 * Checks where each range mode takes a position when the controller stands at either end, and that
 * results stay between 0 and 1.
 */
#include "plugin/ApplyRangeMode.h"

#include <gtest/gtest.h>

TEST(ApplyRangeMode, KeepsWithinThePositions) {
    const struct {
        EkRangeMode mode;
        double base, from, to; // for a controller that goes from one end to the other
    } cases[] = {
        {EkRangeMode::UpAndDown, 0.1, 0, 0.2},     {EkRangeMode::FullRange, 0.1, 0, 0.5},
        {EkRangeMode::FullRange, 0.5, 0.25, 0.75}, {EkRangeMode::FullRange, 0.9, 0.5, 1},
        {EkRangeMode::UpOnly, 0.1, 0.1, 0.6},      {EkRangeMode::UpOnly, 0.8, 0.8, 1},
        {EkRangeMode::DownOnly, 0.1, 0.1, 0},      {EkRangeMode::Interval, 0.1, 0.1, 0.6},
        {EkRangeMode(5), 0.1, 0.1, 0.1},
    };
    for (const auto& [mode, base, from, to] : cases) {
        EXPECT_NEAR(ApplyRangeMode(-1, base, 0.6, 0.5, mode, false), from, 1e-15) << int(mode) << ' ' << base;
        EXPECT_NEAR(ApplyRangeMode(1, base, 0.6, 0.5, mode, false), to, 1e-15) << int(mode) << ' ' << base;
        // The last argument turns the direction around.
        EXPECT_NEAR(ApplyRangeMode(1, base, 0.6, 0.5, mode, true), from, 1e-15) << int(mode) << ' ' << base;
    }
}
