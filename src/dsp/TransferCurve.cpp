#include "dsp/TransferCurve.h"

#include "dsp/VectorMath.h"

#include <numbers>

namespace {

using Domain = TransferCurve::Domain;
using std::numbers::ln10;

// Between levels and the curve's scale.
double ToScale(Domain domain, double level) {
    if (domain == TransferCurve::Squared) return std::sqrt(level);
    return domain == TransferCurve::Logarithmic ? std::log10(std::max(level, 1e-30)) : level;
}

template <Domain domain> Float4 ToScale(Float4 level) {
    if constexpr (domain == TransferCurve::Squared) return Sqrt(level);
    if constexpr (domain == TransferCurve::Logarithmic) return Log(level) * float(1 / ln10);
    return level;
}

// The gain from a point of the curve: both are levels on its scale.
template <Domain domain> Float4 GetGainBetween(Float4 from, Float4 to) {
    if constexpr (domain == TransferCurve::Logarithmic) return Exp((to - from) * float(ln10));
    const Float4 ratio = to / from;
    return domain == TransferCurve::Squared ? ratio * ratio : ratio;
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
        points.minX = points.minY = -300;
        points.maxX = points.maxY = 300;
    }
    for (EkEnvelopePoint& point : points.points) {
        point.x = ToScale(domain, point.x);
        point.y = ToScale(domain, point.y);
    }
    computer.BuildItems(points);
    limit = computer.GetLimit();

    straightEnd = limit ? limit->start : 0;
    if (domain == Squared) straightEnd *= straightEnd;
    if (domain == Logarithmic && limit) straightEnd = std::exp(straightEnd * ln10);
}

void TransferCurve::BuildFlat(double gain) {
    domain = Linear;
    wet = gain;
    dry = 0;
    straightEnd = 1e30;
    limit = {straightEnd, 0, 0.5, {1, 0, 0}};
}

double TransferCurve::GetGain(double level) {
    if (level <= std::max(straightEnd, 1e-20)) return 1;
    const double from = ToScale(domain, level), to = computer.GetValue(from);
    if (domain == Logarithmic) return std::exp((to - from) * ln10);
    return domain == Squared ? to / from * (to / from) : to / from;
}

void TransferCurve::GetGains(const float* levels, float* gains, int count) {
    if (domain == Linear) return GetGains<Linear>(levels, gains, count);
    if (domain == Squared) return GetGains<Squared>(levels, gains, count);
    GetGains<Logarithmic>(levels, gains, count);
}

template <TransferCurve::Domain domain>
void TransferCurve::GetGains(const float* levels, float* gains, int count) {
    const float factor = float(wet), rest = float(dry);
    if (!limit) {
        // Looked up one by one; the gain lies between 1 and the ratio on the curve's scale.
        MapFloats(levels, gains, count, ToScale<domain>);
        for (int i = 0; i < count; ++i) {
            const double to = computer.GetValue(gains[i]);
            gains[i] = float(domain == Logarithmic ? to - gains[i] : to / gains[i]);
        }
        MapFloats(gains, gains, count, [&](Float4 ratio) {
            const Float4 from = {}, one = from + 1;
            return GetGainBetween<domain>(domain == Logarithmic ? from : one, ratio) * factor + rest;
        });
        return;
    }
    const auto map = [&](auto getPlace) {
        const float start = float(limit->start), scale = float(limit->scale);
        const float c0 = float(limit->polynomial[0]), c1 = float(limit->polynomial[1]),
                    c2 = float(limit->polynomial[2]);
        MapFloats(levels, gains, count, [=](Float4 level) {
            const Float4 from = ToScale<domain>(level), zero = {}, one = zero + 1;
            const Float4 s = getPlace(Min(Max((from - start) * scale, zero), one));
            const Float4 gain = GetGainBetween<domain>(from, c0 + s * (c1 + s * c2));
            return (from > start ? gain : one) * factor + rest;
        });
    };
    if (std::abs(limit->place - 0.5) < 1e-6) return map([](Float4 t) { return t; });
    const float place = float(limit->place), rise = 1 - 2 * place;
    map([=](Float4 t) { return t / (place + Sqrt(Max(place * place + rise * t, Float4{}))); });
}
