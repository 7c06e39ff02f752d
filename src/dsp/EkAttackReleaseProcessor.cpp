#include "dsp/EkAttackReleaseProcessor.h"

#include "dsp/VectorMath.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int updateInterval = 16;

// One stretch of samples above, or at and below, the level that is followed. Each function works on from a
// sample until the side changes, at least by one, and gives the sample where it stopped.
struct Stretch {
    float* levels;
    const float* logarithms;
    int count;
    double level; // followed so far
    bool rising;
    double keep;

    // Straight towards the target on a scale of its own.
    template <class ToScale, class FromScale> int Approach(int i, ToScale toScale, FromScale fromScale) {
        double reached = toScale(level);
        for (const int first = i; i < count; ++i) {
            const double target = toScale(levels[i]);
            if (i > first && (target > reached) != rising) break;
            reached = target + (reached - target) * keep;
            levels[i] = float(fromScale(reached));
        }
        level = fromScale(reached);
        return i;
    }

    int ApproachLogarithmic(int i) {
        const int first = i;
        double reached = std::log(level);
        for (; i < count; ++i) {
            const double target = logarithms[i];
            if (i > first && (target > reached) != rising) break;
            reached = target + (reached - target) * keep;
            levels[i] = float(reached);
        }
        MapFloats(levels + first, levels + first, i - first, [](Float4 value) { return Exp(value); });
        level = std::exp(reached);
        return i;
    }

    // By a share of the way that depends on the distance; on logarithms, or straight.
    template <class GetShare> int ApproachByDistance(int i, bool logarithmic, GetShare getShare) {
        double reached = logarithmic ? std::log(level) : 0;
        for (const int first = i; i < count; ++i) {
            const double target = levels[i];
            if (i > first && (target > level) != rising) break;
            const double share = std::min(getShare(std::abs(target - level)) * (1 - keep), 1.0);
            if (logarithmic) {
                reached += (logarithms[i] - reached) * share;
                level = std::exp(reached);
            } else
                level += (target - level) * share;
            levels[i] = float(level);
        }
        return i;
    }

    int ApproachByCurve(int i, bool logarithmic, EkEnvelopeComputer& curve) {
        return ApproachByDistance(i, logarithmic, [&](double distance) {
            const double speed = curve.GetValue(distance);
            return speed * speed + 1e-10;
        });
    }

    int ApproachLinear(int i) {
        const auto same = [](double value) { return value; };
        return Approach(i, same, same);
    }
    int ApproachRoot(int i) {
        return Approach(
            i, [](double value) { return std::sqrt(value); }, [](double value) { return value * value; });
    }
    int ApproachPower(int i) {
        return Approach(
            i, [](double value) { return value * value; }, [](double value) { return std::sqrt(value); });
    }

    int Attack(int i, EkAttackReleaseMode shape, EkEnvelopeComputer& curve) {
        switch (shape) {
        case EkAttackReleaseMode::Slowest:
            return ApproachLogarithmic(i);
        case EkAttackReleaseMode::Slow:
            return ApproachRoot(i);
        case EkAttackReleaseMode::Medium:
            return ApproachByDistance(i, true, [](double distance) { return distance + 0.9; });
        case EkAttackReleaseMode::Fastest:
            return ApproachPower(i);
        case EkAttackReleaseMode::Extreme:
            return ApproachByDistance(i, true, [](double distance) { return 4 * distance + 0.9; });
        case EkAttackReleaseMode::Custom:
        case EkAttackReleaseMode::CustomLogarithmic:
            return ApproachByCurve(i, shape == EkAttackReleaseMode::CustomLogarithmic, curve);
        case EkAttackReleaseMode::Fast:
            break;
        }
        return ApproachLinear(i);
    }

    int Release(int i, EkAttackReleaseMode shape, EkEnvelopeComputer& curve) {
        switch (shape) {
        case EkAttackReleaseMode::Slowest:
            return ApproachPower(i);
        case EkAttackReleaseMode::Slow:
            return ApproachLinear(i);
        case EkAttackReleaseMode::Medium:
            return ApproachRoot(i);
        case EkAttackReleaseMode::Fastest:
            return ApproachByDistance(i, true, [](double distance) { return distance + 0.9; });
        case EkAttackReleaseMode::Extreme:
            return ApproachByDistance(i, true, [](double distance) {
                const double speed = std::max(2.1 * distance + 0.7, 0.9);
                return speed * speed;
            });
        case EkAttackReleaseMode::Custom:
        case EkAttackReleaseMode::CustomLogarithmic:
            return ApproachByCurve(i, shape == EkAttackReleaseMode::CustomLogarithmic, curve);
        case EkAttackReleaseMode::Fast:
            break;
        }
        return ApproachLogarithmic(i);
    }
};

} // namespace

double AttackReleaseSettings::GetRemainder(double seconds) const {
    const double samples = seconds * sampleRate;
    return samples > 1e-50 ? std::exp(-1 / samples) : 0;
}

bool AttackReleaseSettings::IsSimple() const {
    using enum EkAttackReleaseMode;
    const bool jumps = attackShape == Slowest || attackShape == Slow || attackShape == Fast ||
                       attackShape == Fastest; // with an attack of 0
    return attack <= 0 && jumps && releaseShape == Fast && releaseMode == Manual;
}

void EkAttackReleaseProcessor::Prepare(const AttackReleaseSettings& settings) {
    samplesSinceUpdate = 0;
    keepAttack = settings.GetRemainder(settings.attack);
    if (settings.releaseMode == AttackReleaseSettings::Manual)
        keepRelease = settings.GetRemainder(settings.release);
}

void EkAttackReleaseProcessor::Process(AttackReleaseSettings& settings, float* levels, float* logarithms,
                                       int count) {
    MapFloats(levels, logarithms, count, [](Float4 value) { return Log(value); });
    const bool manual = settings.releaseMode == AttackReleaseSettings::Manual;
    Stretch stretch{levels, logarithms, 0, std::exp(logarithm), false, 0};
    for (int i = 0; i < count;) {
        stretch.count = manual ? count : std::min(count, i + updateInterval - samplesSinceUpdate);
        const int first = i;
        while (i < stretch.count) {
            stretch.rising = levels[i] > stretch.level;
            stretch.keep = stretch.rising ? keepAttack : keepRelease;
            i = stretch.rising ? stretch.Attack(i, settings.attackShape, settings.attackCurve)
                               : stretch.Release(i, settings.releaseShape, settings.releaseCurve);
        }
        samplesSinceUpdate += i - first;
        if (!manual && samplesSinceUpdate == updateInterval) UpdateRelease(settings, stretch.level);
    }
    logarithm = std::log(stretch.level);
}

void EkAttackReleaseProcessor::UpdateRelease(const AttackReleaseSettings& settings, double level) {
    samplesSinceUpdate = 0;
    const double rate = settings.sampleRate, above = level - settings.threshold;
    const double shortest = std::max(settings.attack, 0.001), longest = settings.release;
    const double step = updateInterval * settings.autoSpeed;
    // The way from the threshold to full scale, if there is one.
    const double room = settings.threshold < 1 ? 1 - settings.threshold : 1;
    const double share = above > 0 ? std::min(above, 1.0) / room : 0;
    switch (settings.releaseMode) {
    case AttackReleaseSettings::Automatic:
    case AttackReleaseSettings::AutomaticFast: {
        const double change = settings.releaseMode == AttackReleaseSettings::Automatic ? above * step
                              : above > 0                                              ? step
                                                                                       : -step;
        releaseSamples = std::max(std::min(releaseSamples + change, longest * rate), shortest * rate);
        break;
    }
    case AttackReleaseSettings::Linear1:
        releaseSamples = (shortest + (longest - shortest) * std::sqrt(std::max(above, 0.0) / room)) * rate;
        break;
    case AttackReleaseSettings::Linear2:
        releaseSamples = std::max(shortest + (longest - shortest) * share, 0.0001) * rate;
        break;
    case AttackReleaseSettings::Opto:
        releaseSamples = std::max(longest - (longest - shortest) * share, 0.0001) * rate;
        break;
    case AttackReleaseSettings::Manual:
        return;
    }
    keepRelease = settings.GetRemainder(releaseSamples / rate);
}

// Each level is the higher one of what came in and what remains: max(x, x + (level - x) * keep).
void EkAttackReleaseProcessor::ProcessSimple(EkAttackReleaseProcessor& left, EkAttackReleaseProcessor& right,
                                             float* leftLogarithms, float* rightLogarithms, int count) {
    Double2 level = {left.logarithm, right.logarithm};
    const Double2 keep = {left.keepRelease, right.keepRelease}, take = 1 - keep;
    const auto step = [&](Double2 target) {
        level = _mm_max_pd(target, level * keep + target * take);
        return level;
    };
    int i = 0;
    for (; i + 4 <= count; i += 4) {
        const __m128 a = _mm_loadu_ps(leftLogarithms + i), b = _mm_loadu_ps(rightLogarithms + i);
        const __m128 first = _mm_unpacklo_ps(a, b), second = _mm_unpackhi_ps(a, b);
        const auto two = [&](__m128 frames) {
            const __m128 one = _mm_cvtpd_ps(step(_mm_cvtps_pd(frames)));
            return _mm_movelh_ps(one, _mm_cvtpd_ps(step(_mm_cvtps_pd(_mm_movehl_ps(frames, frames)))));
        };
        const __m128 c = two(first), d = two(second);
        _mm_storeu_ps(leftLogarithms + i, _mm_shuffle_ps(c, d, _MM_SHUFFLE(2, 0, 2, 0)));
        _mm_storeu_ps(rightLogarithms + i, _mm_shuffle_ps(c, d, _MM_SHUFFLE(3, 1, 3, 1)));
    }
    for (; i < count; ++i) {
        const Double2 reached = step(Double2{leftLogarithms[i], rightLogarithms[i]});
        leftLogarithms[i] = float(reached[0]);
        rightLogarithms[i] = float(reached[1]);
    }
    left.logarithm = level[0];
    right.logarithm = level[1];
}
