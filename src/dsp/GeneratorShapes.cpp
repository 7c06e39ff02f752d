/*
 * Fills tables with single periods of waveforms and with curves over a sequencer step, and hands
 * out references to them by number. Shapes builds both sets at once: FromQuarter and FromAngle
 * turn formulas into periods, GetStepValue yields the points of the step curves. The lookups clamp
 * their number, so one out of range gets the nearest end. GetStepValue and GetStepCurveName rely
 * on the same numbering and have to change together.
 */
#include "dsp/GeneratorShapes.h"

#include "foundation/Lasting.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr double pi = std::numbers::pi;

// Each quarter of the period repeats the rise of the first one, mirrored or negated.
template <class Rise> EkPeriod FromQuarter(Rise rise) {
    EkPeriod period;
    for (int i = 0; i < periodLength; ++i) {
        const int half = i % 4096;
        // Distance from the nearer end of the half period, as 0 to 1: i = 1024 and i = 3072 both
        // give 0.5, i = 2048 gives 1. It is never negative, which the fractional powers of
        // FromSinePower need.
        const double value = rise(std::min(half, 4096 - half) / 2048.0);
        period[size_t(i)] = float(i < 4096 ? value : -value);
    }
    return period;
}

EkPeriod FromSinePower(double power) {
    return FromQuarter([=](double u) { return std::pow(std::sin(u * pi / 2), power); });
}

// Of an angle from 0 to 2 pi.
template <class Function> EkPeriod FromAngle(Function function) {
    EkPeriod period;
    // Calls the function once per entry in rising order; MakeNoise and MakeMess count on that, as
    // they ignore the angle and step a state of their own.
    for (int i = 0; i < periodLength; ++i) period[size_t(i)] = float(function(2 * pi * i / periodLength));
    return period;
}

double Harmonics(double a) { return 0.5 * std::sin(a) + 0.3 * std::sin(2 * a) + 0.1 * std::sin(4 * a); }

EkPeriod MakeDisharmonics() {
    EkPeriod period = FromAngle([](double a) {
        return 0.3 * std::sin(a) + 0.2 * (std::sin(1.1 * a) + std::sin(1.2 * a) + std::sin(1.3 * a)) +
               0.1 * std::sin(1.4 * a);
    });
    // Factors such as 1.1 don't complete whole waves in a period, so its ends wouldn't meet.
    // Fading 1024 entries at each end brings both the first and the last entry to 0.
    for (size_t k = 0; k < 1024; ++k) {
        period[k] *= float(k) / 1023;
        period[periodLength - 1 - k] *= float(k) / 1023;
    }
    return period;
}

EkPeriod MakeRectangle() {
    EkPeriod period;
    for (int i = 0; i < periodLength; ++i) {
        const int half = i % 4096;
        // Rises from 0 to 1 over 15 entries and falls likewise, so each half starts and ends at 0
        // instead of jumping.
        const float edge = std::min(1.0f, float(std::min(half, 4095 - half)) / 15);
        period[size_t(i)] = i < 4096 ? edge : -edge;
    }
    return period;
}

EkPeriod MakeNoise() {
    // The fixed start gives the same noise on each run. Bits 16 to 30 of the state, 0 to 32767,
    // are spread over -1 to 1.
    uint32_t state = 0;
    return FromAngle([&](double) {
        state = state * 214013 + 2531011;
        return (state >> 16 & 0x7FFF) * (2 / 32767.0) - 1;
    });
}

EkPeriod MakeMess() {
    // Starts one step below zero, wrapping around, so that the first call works with a counter of
    // 0.
    uint32_t counter = 0u - 1111917978u;
    return FromAngle([&](double) {
        counter += 1111917978;
        return (counter ^ 0xCCDD1122) % 1000000 * 2e-6 - 1;
    });
}

// A step curve at 0..1. Those that another one mirrors are read backwards.
double GetStepValue(int curve, double u) {
    // Curves 29 to 36 mirror 21 to 28, and even ones from 2 to 14 mirror the one before: curve 4
    // at 0.25 is curve 3 at 0.75, which is 0.5625.
    if (curve >= 29) return GetStepValue(curve - 8, 1 - u);
    if (curve <= 14 && curve > 0 && curve % 2 == 0) return GetStepValue(curve - 1, 1 - u);
    switch (curve) {
    case 0:
        return 1;
    case 1:
        return u;
    case 3:
        return u * u;
    case 5:
        return std::pow(u, 4);
    case 7:
        return std::sqrt(u);
    case 9:
        return std::pow(u, 0.25);
    case 11:
        return 0.5 + 0.5 * std::sin(pi * u - pi / 2);
    case 13:
        return std::pow(0.5 + 0.5 * std::cos(pi * u - pi / 2), 8);
    case 15:
        return u > 0.5;
    case 16:
        return u < 0.5;
    case 17:
        return 1 - std::abs(2 * u - 1);
    case 18:
        return std::abs(2 * u - 1);
    case 19:
        return 0.5 + 0.5 * std::sin(2 * pi * u - pi / 2);
    case 20:
        return 0.5 - 0.5 * std::sin(2 * pi * u - pi / 2);
    default: // 21 to 28: one to four waves that grow
        const int waves = (curve - 21) % 4 + 1;
        const double growth = waves == 1 ? 1 : 0.8 + 0.2 * u;
        // A single wave takes u as it is, since fmod would turn the 1 at its end into 0. Curve 22
        // at 0.75 has two waves: fmod(1.5, 1) is 0.5, and 0.5 to the power of 1.6, times 0.95, is
        // about 0.31.
        return std::pow(waves == 1 ? u : std::fmod(waves * u, 1), curve < 25 ? 1.6 : 0.625) * growth;
    }
}

struct Shapes {
    // The place in this list is the number that GetBaseShape takes, so reordering changes what a
    // number sounds like.
    EkPeriod base[baseShapeCount] = {
        FromQuarter([](double u) { return std::pow(u, 4); }),
        FromQuarter([](double u) { return u; }),
        FromSinePower(8),
        FromSinePower(4),
        FromSinePower(2),
        FromSinePower(1),
        FromAngle(Harmonics),
        FromAngle([](double a) { return Harmonics(a) + 0.05 * std::sin(8 * a) + 0.02 * std::sin(16 * a); }),
        MakeDisharmonics(),
        FromSinePower(0.5),
        FromSinePower(0.2),
        MakeRectangle(),
        FromAngle([](double a) { return 1 - a / (2 * pi); }),
        FromAngle([](double a) { return 1 - a / pi; }),
        MakeNoise(),
        MakeMess(),
    };
    EkStepCurve steps[stepCurveCount];

    Shapes() {
        // Dividing by 1023 makes the last entry fall on exactly 1.
        for (int curve = 0; curve < stepCurveCount; ++curve)
            for (size_t k = 0; k < 1024; ++k) steps[curve][k] = float(GetStepValue(curve, double(k) / 1023));
    }
};

} // namespace

const EkPeriod& GetBaseShape(int shape) {
    return Lasting<Shapes>().base[std::clamp(shape, 0, baseShapeCount - 1)];
}

const EkStepCurve& GetStepCurve(int curve) {
    return Lasting<Shapes>().steps[std::clamp(curve, 0, stepCurveCount - 1)];
}

EkString GetStepCurveName(int curve) {
    static constexpr EkString names[] = {u"Default",         u"Linear up",        u"Linear down",
                                         u"Sqr up",          u"Sqr down",         u"4th up",
                                         u"4th down",        u"SqrRoot up",       u"SqrRoot down",
                                         u"1/4th up",        u"1/4th down",       u"Sine up",
                                         u"Sine down",       u"Step left smooth", u"Step right smooth",
                                         u"Step left",       u"Step right",       u"Saw",
                                         u"Saw down",        u"Sine saw",         u"Sine saw down",
                                         u"Wobble 1",        u"Wobble 2",         u"Wobble 3",
                                         u"Wobble 4",        u"Wobble 1 mirror",  u"Wobble 2 mirror",
                                         u"Wobble 3 mirror", u"Wobble 4 mirror"};
    curve = std::clamp(curve, 0, stepCurveCount - 1);
    // The wobbling ones come twice, in two strengths.
    if (curve >= 25) curve = (curve - 21) % 4 + (curve < 29 ? 21 : 25);
    // There are 29 names for 37 curves: 26 becomes 22, "Wobble 2", and 34 becomes 26, "Wobble 2
    // mirror".
    return names[curve];
}
