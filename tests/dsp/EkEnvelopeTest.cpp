/*
 * Checks an envelope, a curve through points, from two sides: how its points are ordered, limited,
 * written and read, and which values lie between them. MakeEnvelope builds raw points, and
 * Normalize puts them in order where a test asks for it. Values come from GetValueAt on the
 * envelope itself, or from a computer built from the points, which answers GetValue and
 * RenderFloat. The random test at the end joins both sides and keeps to the order points,
 * Normalize, BuildItems, reading.
 */
#include "dsp/EkEnvelopeComputer.h"
#include "io/EkStoreContext.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

namespace {

using enum EkEnvelopePointType;

// Takes the points as given, unsorted or out of range if need be, and leaves their other fields as
// a new point has them. The tests of Normalize rely on nothing being put right here.
EkEnvelope MakeEnvelope(std::initializer_list<std::pair<double, double>> points) {
    EkEnvelope envelope;
    for (const auto& [x, y] : points) {
        EkEnvelopePoint& point = envelope.points.emplace_back();
        point.x = x;
        point.y = y;
    }
    return envelope;
}

std::vector<double> GetX(const EkEnvelope& envelope) {
    std::vector<double> x;
    for (const EkEnvelopePoint& point : envelope.points) x.push_back(point.x);
    return x;
}

} // namespace

TEST(EkEnvelope, PointsFindTheirPlace) {
    // The order of the list wins over x here: 0.5 stands before 0.3, so it is pulled back to 1e-10
    // before 0.3 instead of being sorted behind it. y is limited to 0 to 1, and NAN becomes 0.
    EkEnvelope crossed = MakeEnvelope({{0, 0}, {0.5, 2}, {0.3, -1}, {1, NAN}});
    crossed.Normalize();
    EXPECT_EQ(GetX(crossed), (std::vector{0.0, 0.3 - 1e-10, 0.3, 1.0}));
    EXPECT_EQ(crossed.points[1].y, 1);
    EXPECT_EQ(crossed.points[2].y, 0);
    EXPECT_EQ(crossed.points[3].y, 0);

    // Two points share x = 1, and the one with FixedX cannot give way by 1e-10 as above, so just
    // one of the two is left.
    EkEnvelope pushedOut = MakeEnvelope({{0, 0}, {1, 0}, {1, 0.5}});
    pushedOut.points[1].flags |= EkEnvelopePoint::FixedX;
    pushedOut.Normalize();
    EXPECT_EQ(GetX(pushedOut), (std::vector{0.0, 1.0}));

    // Locked points are sorted by x instead of being pushed, and two of them may share 0.2. The
    // one that comes first afterwards counts as an end point, though another stood first in the
    // list.
    EkEnvelope fixed = MakeEnvelope({{0.7, 0}, {0.2, 1}, {0.2, 0}});
    for (EkEnvelopePoint& point : fixed.points) point.flags |= EkEnvelopePoint::Locked;
    fixed.points[2].flags |= EkEnvelopePoint::FixedX | EkEnvelopePoint::FixedY;
    fixed.Normalize();
    EXPECT_EQ(GetX(fixed), (std::vector{0.2, 0.2, 0.7}));
    EXPECT_TRUE(fixed.points[0].IsEndPoint());
}

TEST(EkEnvelope, RangeOfAPoint) {
    EkEnvelope envelope = MakeEnvelope({{0, 0}, {0.25, 0}, {1, 0}});
    for (EkEnvelopePoint& point : envelope.points) {
        point.flags = 0;
        point.smoothingLeft = 1;
        point.smoothingRight = 0.5;
    }
    // A range reaches halfway to the neighbours, for the middle point to 0.125 and 0.625. The
    // first point has no left neighbour and mirrors its right half, hence -0.125.
    EXPECT_EQ(envelope.GetPointRange(0), EkEnvelope::Range(-0.125, 0.125));
    EXPECT_EQ(envelope.GetPointRange(1), EkEnvelope::Range(0.125, 0.625));
    // Each half is scaled by its smoothing: all of the 0.125 on the left, half of the 0.375 on the
    // right, which gives 0.25 + 0.1875 = 0.4375.
    EXPECT_EQ(envelope.GetSmoothingRange(1), EkEnvelope::Range(0.125, 0.4375));
    // Now the right side reaches no further than the left one: 0.25 + 0.125.
    envelope.points[1].flags = EkEnvelopePoint::Proportional;
    EXPECT_EQ(envelope.GetPointRange(1).second, 0.375);
    // Places before the first point give -1. At the last point the answer is 3, the number of
    // points, so it must not be used as an index unchecked.
    EXPECT_EQ(envelope.FindSegment(-1), -1);
    EXPECT_EQ(envelope.FindSegment(0.5), 1);
    EXPECT_EQ(envelope.FindSegment(1), 3);
}

TEST(EkEnvelope, DocumentsHoldWhatIsNotUsual) {
    EkEnvelope saved = MakeEnvelope({{0, 0}, {0.25, 1.0 / 3}, {1, 1}});
    saved.storesRange = true;
    saved.maxY = 4;
    saved.points[1].type = Smooth1;
    saved.points[1].flags = EkEnvelopePoint::FixedY;
    saved.points[1].smoothingRight = 0.5;
    saved.points[2].curvature = 0.5;
    saved.points[2].type = Mode3;
    EkXMLItem item(u"Shape");
    saved.Store(EkStoreContext::Saving(item));
    // What is usual is left out: x and y of 0, and Mode3, which loading takes from the absent
    // Type. 1/3 keeps twelve digits, so it comes back 3.3e-13 off, within the 1e-12 allowed below.
    EXPECT_EQ(item.WriteToText(EkXMLLayout::Compact),
              "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n"
              "<Shape MaxY=\"4\"><Point Flags=\"12\"/>\n"
              "<Point Flags=\"2\" SmoothX2=\"0.5\" Type=\"Smooth 1\" x=\"0.25\" y=\"0.333333333333\"/>\n"
              "<Point c=\"0.5\" Flags=\"12\" x=\"1\" y=\"1\"/>\n"
              "</Shape>\n");

    EkEnvelope loaded;
    loaded.storesRange = true;
    // Must be gone after loading: the three points counted below are those of the document alone.
    loaded.AddPointPair(0, 0);
    loaded.Store(EkStoreContext::Loading(item));
    ASSERT_EQ(loaded.points.size(), 3u);
    EXPECT_NEAR(loaded.points[1].y, 1.0 / 3, 1e-12);
    EXPECT_EQ(loaded.points[1].type, Smooth1);
    EXPECT_EQ(loaded.points[1].smoothingRight, 0.5);
    EXPECT_EQ(loaded.points[2].type, Mode3);
    EXPECT_EQ(loaded.maxY, 4);
}

TEST(EkEnvelope, PointsOfADocumentMayStandInAnyOrder) {
    EkXMLItem item(u"envelope");
    // Loading sorts by x, whereas Normalize on loose points would pull 0.75 back to just before
    // 0.25.
    for (const char16_t* const x : {u"0", u"0.75", u"0.25", u"1"})
        item.AppendSubItem(u"Point").SetAttribute(u"x", EkString(x));
    EkEnvelope envelope;
    envelope.Store(EkStoreContext::Loading(item));
    std::vector<double> places;
    for (const EkEnvelopePoint& point : envelope.points) places.push_back(point.x);
    EXPECT_EQ(places, (std::vector<double>{0, 0.25, 0.75, 1}));
}

TEST(EkEnvelope, DocumentsFromAnywhereAreLimited) {
    EkXMLItem item;
    // The crossed range ends with maxX at 1, so x = 7 lands on 1. Curvature 1.5 and smoothing -1
    // go to the nearest limit. An unknown type name gives Mode1, while an absent one gave Mode3
    // above. Flags of 15 are the given 3 plus the 12 that the end points carry in the saved text
    // above.
    item.LoadFromText("<a MinX='2' MaxX='-1'><Point fixed='3' c='1.5' SmoothX1='5'/>"
                      "<Point x='7' y='nan' c='0.5' Type='Zigzag' Flags='0' SmoothX2='-1'/></a>");
    EkEnvelope envelope;
    envelope.storesRange = true;
    envelope.Store(EkStoreContext::Loading(item));
    ASSERT_EQ(envelope.points.size(), 2u);
    EXPECT_EQ(envelope.maxX, 1);
    EXPECT_EQ(envelope.points[0].flags, 15);
    EXPECT_EQ(envelope.points[0].curvature, 1);
    EXPECT_EQ(envelope.points[0].smoothingRight, 1);
    EXPECT_EQ(envelope.points[1].x, 1);
    EXPECT_EQ(envelope.points[1].type, Mode1);
    EXPECT_EQ(envelope.points[1].smoothingRight, 0);
}

// From (0, 0) to (1, 1), then on to (2, 0).
TEST(EkEnvelopeComputer, ShapesBetweenTwoPoints) {
    struct Case {
        EkEnvelopePointType type;
        double curvature, curvatureX, x, y;
    };
    // Half the cosine of 45 degrees: a quarter of the way along half a cosine wave, the height is
    // 0.5 - 0.354 = 0.146.
    const double wave = std::sqrt(0.5) / 2;
    // The fields of point 0 shape the way to point 1. Mode1 bent by 1 squares, 0.3 to 0.09, and
    // bent by -1 mirrors that: 1 - 0.7 * 0.7 = 0.51. Mode2 takes the fourth power, 0.5 to 0.0625.
    // Double1 does so in each half: 0.25 is the middle of the first one, so the fourth power of
    // 0.5, halved, gives 0.03125.
    for (const auto& [type, curvature, curvatureX, x, y] : {
             Case{Mode1, 0, 0, 0.3, 0.3},
             {Mode1, 1, 0, 0.3, 0.09},
             {Mode1, -1, 0, 0.3, 0.51},
             {Mode2, 1, 0, 0.5, 0.0625},
             {Mode2, -1, 0, 0.5, 0.9375},
             {Mode3, std::log(2) / 3, 0, 0.6, 0.2}, // the arc of a circle
             {Free1, 0, 0, 0.3, 0.3},
             {Free1, -1, 0, 0.25, 0.0625}, // control point (0.5, 0)
             {Free1, -1, 1, 0.75, 0.25},   // control point (1, 0)
             {Double1, 1, 0, 0.25, 0.03125},
             {Double1, 1, 0, 0.75, 0.96875},
             {Smooth1, 0, 0, 0.5, 0.625},    // arrives with the slope of the way on, -1
             {Smooth2, 0, 0, 0.25, 0.15625}, // flat at both ends: the way on falls as it rose
             {Stairs, 0.1, 0, 0.9, 0},
             {Stairs, 0.5, 0, 0.99, 0.9375},
             {Pulses, 0.5, 0, 0.01, 1},
             {Pulses, -0.5, 0, 0.01, 0},
             {Saw, 0.25, 0, 0.375, 0.5},
             {Saw, -0.25, 0, 0.375, 0.5},
             {Triangles, 0.25, 0, 0.25, 0.25},
             {Sines, 0, 0, 0.25, 0.5 - wave},
             {Sines, -0.1, 0, 0.25, 0.5 + wave},
         }) {
        EkEnvelope envelope = MakeEnvelope({{0, 0}, {1, 1}, {2, 0}});
        envelope.maxX = 2;
        envelope.points[0].type = type;
        envelope.points[0].curvature = curvature;
        envelope.points[0].curvatureX = curvatureX;
        EXPECT_NEAR(envelope.GetValueAt(x), y, 1e-9) << int(type) << " bent by " << curvature;
        // Outside the points the value of the nearest one holds. At x = 1 the value must be exact
        // whatever the type, steps and pulses included.
        EXPECT_EQ(envelope.GetValueAt(-5), 0);
        EXPECT_EQ(envelope.GetValueAt(1), 1);
        EXPECT_EQ(envelope.GetValueAt(7), 0);
    }
    // Without points the value is the middle of the range, here (0 + 4) / 2. A single point gives
    // its own y elsewhere too.
    EkEnvelope empty;
    empty.maxY = 4;
    EXPECT_EQ(empty.GetValueAt(0.3), 2);
    EXPECT_EQ(MakeEnvelope({{0.5, 0.7}}).GetValueAt(0.3), 0.7);
}

TEST(EkEnvelopeComputer, KneeOfALimiter) {
    EkEnvelope envelope = MakeEnvelope({{0, 0}, {0.5, 0.5}, {1, 0.5}});
    for (const auto type : {EkEnvelopeSmoothingType::Mode1, EkEnvelopeSmoothingType::Mode2}) {
        // The knee spans 0.25 to 0.75, halfway to both neighbours. Its middle is that of a curve
        // drawn towards (0.5, 0.5): 0.25 * 0.25 + 0.5 * 0.5 + 0.25 * 0.5 = 0.4375. Both kinds of
        // smoothing agree on it and leave the lines outside alone.
        envelope.points[1].smoothingLeft = 1;
        envelope.points[1].smoothingType = type;
        EkEnvelopeComputer computer(envelope);
        EXPECT_DOUBLE_EQ(computer.GetValue(0.75), 0.5);
        EXPECT_DOUBLE_EQ(computer.GetValue(0.5), 0.4375);
        EXPECT_DOUBLE_EQ(computer.GetValue(0.25), 0.25);
        EXPECT_DOUBLE_EQ(computer.GetValue(0.1), 0.1);
    }
}

// Half of the curves have their points on a grid, as snapping makes them: there the steps of stairs and saws
// fall on the samples.
TEST(EkEnvelopeComputer, AnyCurveStaysInItsRange) {
    std::mt19937 random(1);
    const auto pick = [&](double low, double high) {
        return std::uniform_real_distribution(low, high)(random);
    };
    EkEnvelope envelope;
    EkEnvelopeComputer computer;
    float block[1001];
    for (int i = 0; i < 50000; ++i) {
        const bool grid = i % 2 != 0;
        envelope.points.clear();
        for (unsigned count = random() % 8; count > 0; --count) {
            EkEnvelopePoint& point = envelope.points.emplace_back();
            point.x = grid ? random() % 21 / 20.0 : pick(0, 1);
            point.y = grid ? random() % 21 / 20.0 : pick(0, 1);
            point.type = EkEnvelopePointType(random() % 12);
            point.curvature = pick(-1, 1);
            point.curvatureX = pick(-1, 1);
            point.smoothingLeft = pick(0, 1);
            point.smoothingRight = pick(0, 1);
            point.smoothingType = EkEnvelopeSmoothingType(random() % 2);
            point.flags = uint8_t(random() % 16);
        }
        envelope.Normalize();
        computer.BuildItems(envelope);
        // At most 1000 steps, so steps + 1 samples just fit into the block.
        const int steps = 100 + int(random() % 901);
        computer.RenderFloat(block, 0, 1.0 / steps, steps + 1);
        // Written so that NaN fails as well, since both comparisons are false for it.
        for (int k = 0; k <= steps; ++k) ASSERT_TRUE(block[k] >= 0 && block[k] <= 1) << "curve " << i;
        // Reading backwards finds the same segments.
        for (int k = steps; k >= 0; k -= 7) ASSERT_EQ(float(computer.GetValue(k * (1.0 / steps))), block[k]);
    }
}
