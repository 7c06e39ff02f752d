/*
 * Turns stage times and levels, or two drawn curves, into one envelope over seconds. Either
 * builder first sets the ends of the stages and then places the points by them, so both describe
 * the same times. Update then sets the range from 0 to the end of the release and passes the
 * result to the computer.
 */
#include "plugin/EkADSR.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double sustainTime = 0.05; // seconds; the envelope stands there as long as the sound is held

void Stretch(EkEnvelope& curve, double factor, double start) {
    curve.minX = start + curve.minX * factor;
    curve.maxX = start + curve.maxX * factor;
    for (EkEnvelopePoint& point : curve.points) point.x = start + point.x * factor;
}

// All points but the first, so that the curve fills its range.
void FillRange(EkEnvelope& curve) {
    if (curve.points.size() < 2) return;
    const auto isLower = [](const EkEnvelopePoint& a, const EkEnvelopePoint& b) { return a.y < b.y; };
    const auto [lowest, highest] = std::minmax_element(curve.points.begin(), curve.points.end(), isLower);
    const double low = lowest->y, range = highest->y - low;
    // A flat curve has no range to stretch and would lead to a division by 0.
    if (range <= 1e-20) return;
    for (size_t i = 1; i < curve.points.size(); ++i) {
        double& y = curve.points[i].y;
        y = (y + curve.minY - low) * (curve.maxY - curve.minY) / range;
    }
}

} // namespace

void EkADSR::Update() {
    drawn ? BuildFromCurves() : BuildFromNumbers();
    envelope.minX = 0;
    envelope.maxX = ends[Release];
    computer.BuildItems(envelope);
}

void EkADSR::BuildFromNumbers() {
    const double lengths[StageCount] = {delay, attack, hold, decay, sustainTime, release};
    double time = 0;
    // A running sum, so each end includes all stages before it. The default numbers give 0, 0.01,
    // 0.01, 0.11, 0.16 and 0.26.
    for (int stage = 0; stage < StageCount; ++stage) ends[stage] = time += timeScale * lengths[stage];

    envelope.points.clear();
    const auto add = [&](double x, double y, double bend, double left, double right) {
        EkEnvelopePoint& point = envelope.points.emplace_back();
        point.x = x;
        point.y = y;
        point.curvature = bend;
        point.smoothingLeft = left;
        point.smoothingRight = right;
        point.flags = 0;
    };
    add(0, 0, -attackShape, 0, 0);
    // Stages without length get no point of their own here, or two points would share one time.
    if (ends[Delay] > 0) add(ends[Delay], 0, -attackShape, smoothing, smoothing);
    add(ends[Attack], 1, decayShape, smoothing, smoothing);
    if (ends[Hold] > ends[Attack]) add(ends[Hold], 1, decayShape, smoothing, smoothing);
    if (sustain != 1) add(ends[Decay], sustain, 0, smoothing, 0);
    add(ends[Sustain], sustain, releaseShape, 0, 0);
    add(ends[Release], 0, 0, 0, 0);
}

void EkADSR::BuildFromCurves() {
    ends[Delay] = 0;
    // The attack time covers the whole first curve, its decay included; delay, hold and decay have
    // no length of their own.
    ends[Attack] = ends[Hold] = ends[Decay] = timeScale * attack;
    ends[Sustain] = ends[Decay] + timeScale * sustainTime;
    ends[Release] = ends[Sustain] + timeScale * release;

    envelope = attackAndDecay;
    Stretch(envelope, ends[Attack], 0);
    EkEnvelope last = ending;
    Stretch(last, timeScale * release, ends[Sustain]);
    // The release starts where the decay has ended.
    if (!envelope.points.empty() && !last.points.empty() && last.points[0].y != 0) {
        // If the decay ends at 0.6 and the release was drawn from 0.8, the factor is 0.75.
        const double factor = envelope.points.back().y / last.points[0].y;
        last.ScaleY(factor, true);
    }
    // This leaves the first point alone, so the join just made with the decay survives.
    FillRange(last);
    envelope.points.insert(envelope.points.end(), last.points.begin(), last.points.end());
    envelope.SortPoints();
}
