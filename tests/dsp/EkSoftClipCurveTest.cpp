/*
 * Holds seven curve types to the same rules: a straight line up to the knee, no jump there, and a
 * bend that arrives at full scale. One curve object is reused, so SetType has to replace the whole
 * previous shape.
 */
#include "dsp/EkSoftClipCurve.h"

#include <gtest/gtest.h>

#include <cmath>

TEST(EkSoftClipCurve, BendsMeetFullScale) {
    EkSoftClipCurve curve;
    EXPECT_NEAR(curve.GetValue(0.5), std::sqrt(0.5), 1e-9);
    EXPECT_EQ(curve.GetValue(-1.2), -1);

    // Half way from the knee to full scale.
    constexpr double middle[] = {0.886069, 0.888934, 0.916667, 0.933333, 0.980879, 0.982143, 0.980466};

    constexpr int count = 63;
    float input[count], output[count];
    // Runs from -1.24 to 1.24 in steps of 0.04, which covers both limits and the clipped range
    // beyond.
    for (int i = 0; i < count; ++i) input[i] = (i - 31) / 25.0f;
    for (int type = 0; type < 7; ++type)
        for (const double knee : {0.0, 0.5, 1.0}) {
            SCOPED_TRACE(testing::Message() << "type " << type << ", knee " << knee);
            curve.SetType(type, knee);
            if (knee == 0.5) {
                EXPECT_NEAR(curve.GetValue(0.75), middle[type], 1e-6);
            }
            // Just short of 1, so the bend itself has to arrive there and not the limit.
            EXPECT_NEAR(curve.GetValue(0.99999999), 1, 1e-6);
            EXPECT_NEAR(curve.GetValue(knee - 1e-9), curve.GetValue(knee + 1e-9), 1e-7);
            // Straight below the knee, in both directions.
            EXPECT_NEAR(curve.GetValue(-knee / 3) * -3, curve.GetValue(knee * 0.9999999), 1e-6);
            curve.Process(input, output, count);
            for (int i = 0; i < count; ++i) EXPECT_NEAR(output[i], curve.GetValue(input[i]), 3e-7);
        }
}
