/*
 * Checks the gains that a limiter's transfer curve gives for levels passed as natural logarithms,
 * in each of three domains. One helper makes the points for both tests. The first compares a few
 * gains around the threshold with fixed figures. The second builds each curve twice, once as it is
 * and once slightly spoiled so that it has no quick form, and expects the same gains from both.
 */
#include "dsp/TransferCurve.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

constexpr TransferCurve::Domain domains[] = {TransferCurve::Linear, TransferCurve::Squared,
                                             TransferCurve::Logarithmic};

// Output equals input up to the threshold and stays level from there. A threshold of 0.5 gives (0,
// 0), (0.5, 0.5) and (1, 0.5); with 1.7 the last two points coincide at (1.7, 1.7). The knee
// belongs to the middle point.
EkEnvelope MakeLimiterCurve(double threshold, double knee, bool proportional) {
    EkEnvelope curve;
    for (const double x : {0.0, threshold, std::max(threshold, 1.0)}) {
        EkEnvelopePoint& point = curve.points.emplace_back();
        point.x = x;
        point.y = std::min(x, threshold);
    }
    curve.points[1].smoothingLeft = knee;
    if (!proportional) curve.points[1].flags = EkEnvelopePoint::LockSides;
    return curve;
}

} // namespace

TEST(TransferCurve, LimitsWithAKnee) {
    const double threshold = std::pow(10, -2.5 / 20);
    // Indexed by the domain's value. The input of 0.7 is below the threshold of 0.7499 and still
    // comes out lower, because the knee bends the curve before the threshold.
    const double limited[] = {0.6887, 0.6912, 0.6932};
    for (const auto domain : domains) {
        TransferCurve curve;
        curve.Build(MakeLimiterCurve(threshold, 1, true), domain, 1, 0);
        const float logarithms[] = {std::log(0.9f), std::log(0.7f), std::log(0.1f)};
        float gains[3];
        curve.GetGains(logarithms, gains, 3);
        EXPECT_NEAR(0.7 * gains[1], limited[domain], 0.00005);
        if (domain == TransferCurve::Squared) {
            EXPECT_NEAR(0.9 * gains[0], 0.7499, 0.00005);
        }

        // With the threshold at about 3.16, a level of 0.1 has to get a gain of exactly 1, in
        // spite of the knee.
        curve.Build(MakeLimiterCurve(std::pow(10, 0.5), 1, true), domain, 1, 0);
        curve.GetGains(logarithms, gains, 3);
        EXPECT_EQ(gains[2], 1);
    }
}

// The quick form of a limiter's curve against the curve itself.
TEST(TransferCurve, QuickFormAgrees) {
    constexpr int count = 203;
    float levels[count], logarithms[count], gains[count], expected[count];
    for (int i = 0; i < count; ++i) {
        // From 1e-5 through 1 at i = 150 up to about 54, so well past the highest threshold.
        levels[i] = std::pow(10.0f, float(i) / 30 - 5);
        logarithms[i] = std::log(levels[i]);
    }
    for (const auto domain : domains)
        for (const double threshold : {0.05, 0.5, 0.99, 1.0, 1.7})
            for (const double knee : {0.0, 0.3, 1.0})
                for (const bool proportional : {false, true}) {
                    EkEnvelope points = MakeLimiterCurve(threshold, knee, proportional);
                    TransferCurve curve, slow;
                    curve.Build(points, domain, 0.75, 0.25);
                    curve.GetGains(logarithms, gains, count);
                    points.points.push_back(points.points.back());
                    points.points.back().x += 1;
                    points.points.back().y += 1e-6; // not quite a limiter: no quick form
                    slow.Build(points, domain, 0.75, 0.25);
                    slow.GetGains(logarithms, expected, count);
                    // Without these two checks the loop below might compare one way of computing
                    // with itself.
                    ASSERT_EQ(slow.GetStraightLogarithm(), -INFINITY);
                    ASSERT_GT(curve.GetStraightLogarithm(), -INFINITY);
                    for (int i = 0; i < count; ++i) {
                        ASSERT_NEAR(gains[i], expected[i], 1e-5)
                            << "domain " << domain << ", threshold " << threshold << ", knee " << knee << ", "
                            << proportional << ", level " << levels[i];
                        // Below this logarithm the gain has to be 1 to the last bit; the margin
                        // leaves out levels right at the border, where rounding decides.
                        const bool straight = logarithms[i] < curve.GetStraightLogarithm() - 1e-5f;
                        ASSERT_TRUE(!straight || gains[i] == 1);
                    }
                }
}
