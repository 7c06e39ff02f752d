/*
 * Smooths the logarithms of measured levels, with separate speeds for rising and falling.
 * AttackReleaseSettings::Update turns times and shapes into factors and powers and picks one of
 * three forms; it has to run after a change and before Process, which branches on that form. Jumps
 * and tables handle two channels side by side with the same factors. The formula runs channel by
 * channel, since there each processor may have a release factor of its own, renewed from its level
 * at intervals.
 */
#include "dsp/EkAttackReleaseProcessor.h"

#include "dsp/VectorMath.h"

#include <algorithm>

namespace {

// Samples between two calls of UpdateRelease, counted on across blocks.
constexpr int updateInterval = 16;

// Most shapes go straight towards the new level on a scale of their own: a power of the level, or its
// logarithm for 0. The others depend on the distance between the levels themselves.
constexpr double byDistance = -1;

double GetPower(EkAttackReleaseMode shape, bool rising) {
    switch (shape) {
    case EkAttackReleaseMode::Slowest:
        return rising ? 0 : 2;
    case EkAttackReleaseMode::Slow:
        return rising ? 0.5 : 1;
    case EkAttackReleaseMode::Medium:
        return rising ? byDistance : 0.5;
    case EkAttackReleaseMode::Fast:
        return rising ? 1 : 0;
    case EkAttackReleaseMode::Fastest:
        return rising ? 2 : byDistance;
    default:
        return byDistance;
    }
}

// What one sample adds to the logarithm, the way to the new level being one, too.
double GetStraightStep(double way, double power, double keep) {
    // With level^power moving straight, the new level over the old one, to that power, is keep +
    // (1 - keep) * exp(way * power). With power 1, keep 0.5 and way ln 3 that is 2: level 1 gets
    // to 2, halfway to 3.
    return power == 0 ? way * (1 - keep) : std::log(keep + (1 - keep) * std::exp(way * power)) / power;
}

double GetSpeed(EkAttackReleaseMode shape, bool rising, double distance, EkEnvelopeComputer& curve) {
    if (shape >= EkAttackReleaseMode::Custom) {
        const double speed = curve.GetValue(distance);
        // Stays above 0 even where the curve gives 0, so that the level still moves.
        return speed * speed + 1e-10;
    }
    if (rising) return (shape == EkAttackReleaseMode::Extreme ? 4 * distance : distance) + 0.9;
    if (shape == EkAttackReleaseMode::Fastest) return distance + 0.9;
    const double speed = std::max(2.1 * distance + 0.7, 0.9);
    return speed * speed;
}

} // namespace

// After the given time 1/e of the distance is left: 0.01 s at 44100 Hz are 441 samples, so each
// keeps exp(-1/441) = 0.9977. A time of 0 gives 0, the whole way at once, without a division by
// it.
double AttackReleaseSettings::GetRemainder(double seconds) const {
    const double samples = seconds * sampleRate;
    return samples > 1e-50 ? std::exp(-1 / samples) : 0;
}

void AttackReleaseSettings::Update() {
    keepAttack = GetRemainder(attack);
    keepRelease = GetRemainder(release);
    // Makes GetBlockRemainder compute its power again, which still belongs to the former release.
    blockLength = 0;
    attackPower = GetPower(attackShape, true);
    releasePower = GetPower(releaseShape, false);
    // A table knows nothing but the way, so it can't serve shapes that need the distance or a
    // release that moves with the level.
    if (attackPower == byDistance || releasePower == byDistance || releaseMode != Manual)
        form = Formula;
    else if (keepAttack == 0 && releasePower == 0)
        form = Jump;
    else {
        form = Table;
        FillTable();
    }
}

// Takes the step at both ends and in the middle of each piece. Rise and fall meet at way 0, the
// edge between pieces 95 and 96, so that no piece has to follow the kink there.
void AttackReleaseSettings::FillTable() {
    const std::array wanted = {attackPower, releasePower, keepAttack, keepRelease};
    if (wanted == filledFor) return;
    filledFor = wanted;
    const auto getStep = [&](double place) {
        const double way = place / PiecesPerUnit - Reach;
        return PiecesPerUnit * (way > 0 ? GetStraightStep(way, attackPower, keepAttack)
                                        : GetStraightStep(way, releasePower, keepRelease));
    };
    double start = getStep(0);
    for (int i = 0; i < PieceCount; ++i) {
        const double middle = getStep(i + 0.5), end = getStep(i + 1);
        // The first and the last piece go on for ever: these are straight.
        const double c2 = i == 0 || i == PieceCount - 1 ? 0 : 2 * (start + end - 2 * middle);
        // Moves the parabola from the piece's own 0..1 to the way counted from the first piece: at
        // way i it gives `start`, at i + 1 `end`.
        const double c1 = end - start - c2 * (2 * i + 1);
        pieces[i] = {start - i * (c1 + i * c2), c1, c2, 0};
        start = end;
    }
}

// Both counted in pieces, the target from the first one. The sum is arranged so that little waits for the
// piece.
inline double AttackReleaseSettings::Step(double level, double target) const {
    const double way = target - level;
    // Truncating gives the number of the piece; ways beyond the reach use the first or the last
    // one. Level -2 and target -1 arrive as -16 and 88: way 104, the piece that begins at 104 / 8
    // - 12 = 1.
    const Piece& piece = pieces[std::clamp(_mm_cvttsd_si32(_mm_set_sd(way)), 0, PieceCount - 1)];
    return (level + piece.c0) + (way * piece.c1 + way * way * piece.c2);
}

void EkAttackReleaseProcessor::Process(AttackReleaseSettings& settings, EkAttackReleaseProcessor& left,
                                       EkAttackReleaseProcessor* right, float* leftLogarithms,
                                       float* rightLogarithms, int count) {
    if (settings.form == AttackReleaseSettings::Formula) {
        left.ProcessByFormula(settings, leftLogarithms, count);
        if (right) right->ProcessByFormula(settings, rightLogarithms, count);
        return;
    }
    double nobody = left.logarithm;
    // A single channel runs in both lanes, with a copy of its level, so that the loops need no
    // case for it.
    if (!right) std::copy_n(leftLogarithms, count, rightLogarithms);
    double& other = right ? right->logarithm : nobody;
    if (settings.form == AttackReleaseSettings::Table)
        ProcessByTable(settings, left.logarithm, other, leftLogarithms, rightLogarithms, count);
    else
        ProcessJumps(settings.keepRelease, left.logarithm, other, leftLogarithms, rightLogarithms, count);
}

// Each level is the higher one of what came in and what remains: max(x, x + (level - x) * keep).
void EkAttackReleaseProcessor::ProcessJumps(double keepRelease, double& leftLevel, double& rightLevel,
                                            float* left, float* right, int count) {
    Double2 level = {leftLevel, rightLevel};
    const Double2 keep = {keepRelease, keepRelease}, take = 1 - keep;
    const auto step = [&](Double2 from, Double2 target) -> Double2 {
        // Going up, the mix doesn't exceed the target, which wins; going down, the mix is above
        // it. With keep 0.75, from -4 towards 0 gives 0, and towards -8 gives -5.
        return _mm_max_pd(target, from * keep + target * take);
    };
    // Two frames, of which the second one doesn't wait for the first: its level is the higher one of what the
    // first target alone leads to and what remains of the level before both.
    const Double2 keepTwice = keep * keep, takeFirst = take * keep;
    const auto stepTwice = [&](__m128 frames) {
        const Double2 first = _mm_cvtps_pd(frames), second = _mm_cvtps_pd(_mm_movehl_ps(frames, frames));
        const Double2 between = step(level, first);
        level = _mm_max_pd(step(first, second), level * keepTwice + (first * takeFirst + second * take));
        return _mm_movelh_ps(_mm_cvtpd_ps(between), _mm_cvtpd_ps(level));
    };
    int i = 0;
    for (; i + 4 <= count; i += 4) {
        const __m128 a = _mm_loadu_ps(left + i), b = _mm_loadu_ps(right + i);
        // The call for c has to come first, as both move `level` on: c holds frames i and i + 1, d
        // the next two.
        const __m128 c = stepTwice(_mm_unpacklo_ps(a, b)), d = stepTwice(_mm_unpackhi_ps(a, b));
        _mm_storeu_ps(left + i, _mm_shuffle_ps(c, d, _MM_SHUFFLE(2, 0, 2, 0)));
        _mm_storeu_ps(right + i, _mm_shuffle_ps(c, d, _MM_SHUFFLE(3, 1, 3, 1)));
    }
    for (; i < count; ++i) {
        level = step(level, Double2{left[i], right[i]});
        left[i] = float(level[0]);
        right[i] = float(level[1]);
    }
    leftLevel = level[0];
    rightLevel = level[1];
}

void EkAttackReleaseProcessor::ProcessByTable(const AttackReleaseSettings& settings, double& leftLevel,
                                              double& rightLevel, float* left, float* right, int count) {
    constexpr double scale = AttackReleaseSettings::PiecesPerUnit, start = AttackReleaseSettings::Reach;
    double a = leftLevel * scale, b = rightLevel * scale;
    for (int i = 0; i < count; ++i) {
        // Only the target is shifted by the reach, so that its difference from the level is at
        // once a place in the table.
        a = settings.Step(a, (left[i] + start) * scale);
        b = settings.Step(b, (right[i] + start) * scale);
        left[i] = float(a / scale);
        right[i] = float(b / scale);
    }
    leftLevel = a / scale;
    rightLevel = b / scale;
}

// way: to the new level, between logarithms. share: how much of it one sample does.
void EkAttackReleaseProcessor::ProcessByFormula(AttackReleaseSettings& settings, float* logarithms,
                                                int count) {
    const bool manual = settings.releaseMode == AttackReleaseSettings::Manual;
    // In the other modes the factor stays what UpdateRelease made it, from block to block too.
    if (manual) keepRelease = settings.keepRelease;
    double level = GetLevel();
    for (int i = 0; i < count; ++i) {
        const double way = logarithms[i] - logarithm;
        const bool rising = way > 0;
        const double power = rising ? settings.attackPower : settings.releasePower,
                     keep = rising ? settings.keepAttack : keepRelease;
        if (power != byDistance) {
            logarithm += GetStraightStep(way, power, keep);
            level = std::exp(logarithm);
        } else {
            const EkAttackReleaseMode shape = rising ? settings.attackShape : settings.releaseShape;
            const double target = std::exp(double(logarithms[i]));
            const double speed = GetSpeed(shape, rising, std::abs(target - level),
                                          rising ? settings.attackCurve : settings.releaseCurve);
            // The limit keeps the level from passing its target. Rising by Medium over a distance
            // of 0.5 with keep 0.9 does 1.4 * 0.1 = 0.14 of the way.
            const double share = std::min(speed * (1 - keep), 1.0);
            if (shape == EkAttackReleaseMode::Custom) {
                level = level * (1 - share) + target * share; // never 0, which has no logarithm
                logarithm = std::log(level);
            } else {
                logarithm += way * share;
                level = std::exp(logarithm);
            }
        }
        logarithms[i] = float(logarithm);
        if (!manual && ++samplesSinceUpdate == updateInterval) UpdateRelease(settings, level);
    }
}

// Derives the release from how far the followed level is above the threshold. Attack 0.01, release
// 0.11, threshold 0.5 and level 0.625, a quarter of the room, give 0.06 s for Linear1, 0.035 s for
// Linear2 and 0.085 s for Opto.
void EkAttackReleaseProcessor::UpdateRelease(const AttackReleaseSettings& settings, double level) {
    samplesSinceUpdate = 0;
    const double rate = settings.sampleRate, above = level - settings.threshold;
    const double shortest = std::max(settings.attack, 0.001), longest = settings.release;
    // The way from the threshold to full scale, if there is one.
    const double room = settings.threshold < 1 ? 1 - settings.threshold : 1;
    // Can exceed 1: level 1.2 over threshold 0.5 gives 0.7 / 0.5 = 1.4. Linear2 and Opto, which
    // use it, therefore keep at least 0.1 ms.
    const double share = above > 0 ? std::min(above, 1.0) / room : 0;
    switch (settings.releaseMode) {
    case AttackReleaseSettings::Automatic:
    case AttackReleaseSettings::AutomaticFast: {
        const double direction = above > 0 ? 1 : -1;
        const double speed = settings.releaseMode == AttackReleaseSettings::Automatic ? above : direction;
        // With a positive autoSpeed the release grows above the threshold and shrinks below it, so
        // that one limit is enough on each side. AutomaticFast moves by the same amount whatever
        // the distance, Automatic above the threshold in proportion to it.
        releaseSamples += speed * updateInterval * settings.autoSpeed;
        releaseSamples =
            above > 0 ? std::min(releaseSamples, longest * rate) : std::max(releaseSamples, shortest * rate);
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
