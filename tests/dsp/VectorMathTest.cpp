/*
 * Compares the vector forms of Exp and Log with the standard library between e^-87 and e^88,
 * nearly all normal floats, then checks exact results at 0 and 1 and exponents far outside.
 */
#include "dsp/VectorMath.h"

#include <gtest/gtest.h>

TEST(VectorMath, AgreesWithTheLibrary) {
    for (double x = -87; x < 88; x += 0.0007) {
        const float logarithm = float(x), power = float(std::exp(x));
        EXPECT_NEAR(Exp(Float4{} + logarithm)[1] / std::exp(double(logarithm)), 1, 3e-7) << x;
        EXPECT_NEAR(Log(Float4{} + power)[2], std::log(double(power)), 3e-7 * std::max(1.0, std::abs(x)))
            << x;
    }
    // A gain of 1 is exactly that.
    EXPECT_EQ(Exp(Float4{})[0], 1);
    EXPECT_EQ(Log(Float4{} + 1)[0], 0);
    EXPECT_LT(Exp(Float4{} - 1000)[3], 1e-37);
    EXPECT_GT(Exp(Float4{} + 1000)[3], 1e38);
}
