/*
 * Turns a curve of input and output levels into gains for levels given as natural logarithms.
 * Build moves the points to the scale of the domain and passes them to the computer, which may
 * describe the whole curve as a limit. GetGains then works in one buffer: level on the scale,
 * distance to the curve, gain with the mix. With a limit, FollowLimit finds the distances four at
 * a time, otherwise the computer is asked for each value.
 */
#include "dsp/TransferCurve.h"

#include "dsp/VectorMath.h"

#include <numbers>

namespace {

using Domain = TransferCurve::Domain;
using std::numbers::ln10;

// Levels on the curve's scale.
double ToScale(Domain domain, double level) {
    if (domain == TransferCurve::Squared) return std::sqrt(level);
    // The floor turns a level of 0 into -30 instead of minus infinity.
    return domain == TransferCurve::Logarithmic ? std::log10(std::max(level, 1e-30)) : level;
}

// Gets to the scale without going through the level: for 0.25 the logarithm is -1.386, and half of
// that gives 0.5, its square root.
template <Domain domain> Float4 FromLogarithm(Float4 logarithm) {
    if constexpr (domain == TransferCurve::Squared) return Exp(logarithm * 0.5f);
    if constexpr (domain == TransferCurve::Logarithmic) return logarithm * float(1 / ln10);
    return Exp(logarithm);
}

// How far apart two levels are on that scale, and what gain that makes.
template <Domain domain, class Value> Value GetDistance(Value from, Value to) {
    if constexpr (domain == TransferCurve::Logarithmic) return to - from;
    return to / from;
}
template <Domain domain> Float4 GetGainOf(Float4 distance) {
    if constexpr (domain == TransferCurve::Logarithmic) return Exp(distance * float(ln10));
    return domain == TransferCurve::Squared ? distance * distance : distance;
}

} // namespace

TransferCurve::TransferCurve() {
    points.points.reserve(16);
    computer.Reserve(16);
    Build({}, Linear, 1, 0);
}

void TransferCurve::Build(const EkEnvelope& curve, Domain newDomain, double newWet, double newDry) {
    domain = newDomain;
    wet = newWet;
    dry = newDry;
    points = curve;
    if (domain == Logarithmic) {
        // Logarithms of levels below 1 are negative, so the bounds must reach to both sides of 0.
        points.minX = points.minY = -300;
        points.maxX = points.maxY = 300;
    }
    for (EkEnvelopePoint& point : points.points) {
        point.x = ToScale(domain, point.x);
        point.y = ToScale(domain, point.y);
    }
    computer.BuildItems(points);
    limit = computer.GetLimit();

    // Takes the start back from the scale to a natural logarithm. On the squared scale, 0.5 stands
    // for a level of 0.25, and 2 * ln(0.5) = ln(0.25) = -1.386.
    if (!limit)
        straightLogarithm = -INFINITY;
    else if (domain == Logarithmic)
        straightLogarithm = float(limit->start * ln10);
    else
        straightLogarithm = float(std::log(limit->start) * (domain == Squared ? 2 : 1));
}

// Keeps the gain in wet, so GetGain, which takes the mix out, returns 1 afterwards.
void TransferCurve::BuildFlat(double gain) {
    domain = Linear;
    wet = gain;
    dry = 0;
    // Straight up to beyond any sound.
    limit = {1e30, 0, 0.5, {1, 0, 0}};
    straightLogarithm = float(std::log(limit->start));
}

float TransferCurve::GetGain(float logarithm) {
    float gain = 1;
    GetGains(&logarithm, &gain, 1);
    // Undoes gain * wet + dry; with wet at 0 nothing of the curve is left to recover.
    return wet == 0 ? 1 : (gain - float(dry)) / float(wet);
}

void TransferCurve::GetGains(const float* logarithms, float* gains, int count) {
    if (domain == Linear) return GetGains<Linear>(logarithms, gains, count);
    if (domain == Squared) return GetGains<Squared>(logarithms, gains, count);
    GetGains<Logarithmic>(logarithms, gains, count);
}

// In passes: of a short formula the processor works out several at once, of a long one it does not.
template <TransferCurve::Domain domain>
void TransferCurve::GetGains(const float* logarithms, float* gains, int count) {
    // From here on only gains is read, which is why both pointers may name the same buffer.
    MapFloats(logarithms, gains, count, FromLogarithm<domain>);
    if (limit)
        FollowLimit<domain>(gains, count);
    else
        for (int i = 0; i < count; ++i)
            gains[i] = float(GetDistance<domain, double>(gains[i], computer.GetValue(gains[i])));
    const float factor = float(wet), rest = float(dry);
    MapFloats(gains, gains, count,
              [=](Float4 distance) { return GetGainOf<domain>(distance) * factor + rest; });
}

template <TransferCurve::Domain domain> void TransferCurve::FollowLimit(float* values, int count) const {
    const float start = float(limit->start), scale = float(limit->scale);
    const float c0 = float(limit->polynomial[0]), c1 = float(limit->polynomial[1]),
                c2 = float(limit->polynomial[2]);
    const auto follow = [&](auto getPlace) {
        MapFloats(values, values, count, [=](Float4 from) {
            const Float4 zero = {}, one = zero + 1;
            // Beyond the end of the bend the place stays at 1, so the output level stays constant.
            const Float4 s = getPlace(Min(Max((from - start) * scale, zero), one));
            const Float4 distance = GetDistance<domain>(from, c0 + s * (c1 + s * c2));
            // Up to the start, the distance from one to itself stands for a gain of 1: 0 on the
            // logarithmic scale, 1 on the others.
            return from > start ? distance : GetDistance<domain>(one, one);
        });
    };
    if (std::abs(limit->place - 0.5) < 1e-6) return follow([](Float4 t) { return t; });
    const float place = float(limit->place), rise = 1 - 2 * place;
    // Solves rise * s * s + 2 * place * s = t for s, in a form that doesn't divide by rise, which
    // may be close to 0. For place = 0.25 and t = 0.5, s is 0.5 / (0.25 + 0.559), about 0.618.
    follow([=](Float4 t) { return t / (place + Sqrt(Max(place * place + rise * t, Float4{}))); });
}
