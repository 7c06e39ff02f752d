#include "dsp/EkEnvelope.h"

#include "foundation/Rounding.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

// How close two points may be that are not fixed.
constexpr double smallestGap = 1e-10;

// Also takes what is no number, as the lower limit.
double Limited(double value, double low, double high) { return value > low ? std::min(value, high) : low; }

} // namespace

int EkEnvelopePoint::GetRepeatCount() const {
    return std::max(int(RoundHalfUp(64 * curvature * curvature)), 1);
}

uint8_t EkEnvelopePoint::GetProperties(EkEnvelopePointType type) {
    using enum EkEnvelopePointType;
    switch (type) {
    case Mode1:
    case Mode2:
    case Mode3:
    case Double1:
        return UsesCurvature | MayBeSmoothed;
    case Free1:
        return UsesCurvature | UsesCurvatureX;
    case Smooth1:
    case Smooth2:
        return MayBeSmoothed;
    default:
        return UsesCurvature;
    }
}

void EkEnvelopePointList::DeleteSelected() {
    std::erase_if(*this, [](const EkEnvelopePoint& point) {
        return point.Has(EkEnvelopePoint::Selected) &&
               !point.Has(EkEnvelopePoint::FixedX | EkEnvelopePoint::FixedY);
    });
}

void EkEnvelopePointList::RemoveDuplicates() {
    const auto last =
        std::unique(begin(), end(), [](const auto& a, const auto& b) { return a.x == b.x && a.y == b.y; });
    erase(last, end());
}

void EkEnvelope::AddPointPair(double start, double end) {
    for (const auto& [x, y] : {std::pair(minX, start), std::pair(maxX, end)}) {
        EkEnvelopePoint& point = points.emplace_back();
        point.x = x;
        point.y = y;
        point.flags |= EkEnvelopePoint::FixedX;
    }
}

void EkEnvelope::Normalize() {
    for (EkEnvelopePoint& point : points) {
        point.x = Limited(point.x, minX, maxX);
        point.y = Limited(point.y, minY, maxY);
    }
    const auto inOrder = [](const auto& a, const auto& b) { return a.x < b.x; };
    const bool sorted = std::is_sorted(points.begin(), points.end(), inOrder);

    size_t kept = 0;
    for (size_t i = 0; i < points.size(); ++i) {
        EkEnvelopePoint point = points[i];
        if (!point.Has(EkEnvelopePoint::FixedX | EkEnvelopePoint::Locked)) {
            if (kept > 0 && points[kept - 1].x >= point.x) {
                point.x = points[kept - 1].x + smallestGap;
                if (point.x > maxX) continue;
            }
            if (i + 1 < points.size() && point.x >= points[i + 1].x) {
                point.x = points[i + 1].x - smallestGap;
                if (point.x < minX) continue;
            }
        }
        points[kept++] = point;
    }
    points.Truncate(int(kept));
    if (!sorted) SortPoints();
}

void EkEnvelope::SortPoints() {
    points.Sort([](const EkEnvelopePoint& a, const EkEnvelopePoint& b) {
        return a.x < b.x || (a.x == b.x && a.IsEndPoint() && !b.IsEndPoint());
    });
}

EkEnvelope::Range EkEnvelope::GetPointRange(int index) const {
    const EkEnvelopePoint& point = points[size_t(index)];
    const bool first = index == 0, last = index + 1 == points.GetCount();
    if (first && last) {
        const double reach = point.Has(EkEnvelopePoint::Proportional) ? 1.7e308 : 0;
        return {point.x - reach, point.x + reach};
    }
    double left = first ? 0 : (point.x - points[size_t(index) - 1].x) / 2;
    double right = last ? 0 : (points[size_t(index) + 1].x - point.x) / 2;
    if (first) left = right;
    if (last) right = left;
    if (point.Has(EkEnvelopePoint::Proportional)) left = right = std::min(left, right);
    return {point.x - left, point.x + right};
}

EkEnvelope::Range EkEnvelope::GetSmoothingRange(int index) const {
    const EkEnvelopePoint& point = points[size_t(index)];
    const auto [low, high] = GetPointRange(index);
    const double left = point.smoothingLeft;
    const double right = point.Has(EkEnvelopePoint::LockSides) ? left : point.smoothingRight;
    return {(1 - left) * point.x + left * low, (1 - right) * point.x + right * high};
}

int EkEnvelope::FindSegment(double x) const {
    if (points.empty()) return 0;
    const auto next =
        std::find_if(points.begin(), points.end(), [&](const EkEnvelopePoint& point) { return point.x > x; });
    return next == points.end() ? points.GetCount() : int(next - points.begin()) - 1;
}

void EkEnvelope::ScaleY(double factor, bool range) {
    for (EkEnvelopePoint& point : points) point.y *= factor;
    if (!range) return;
    minY *= factor;
    maxY *= factor;
}

int EkEnvelope::CountSelected() const {
    return int(std::count_if(points.begin(), points.end(), [](const EkEnvelopePoint& point) {
        return point.Has(EkEnvelopePoint::Selected);
    }));
}

void EkEnvelope::SelectAll() {
    for (EkEnvelopePoint& point : points) point.flags |= EkEnvelopePoint::Selected;
}

void EkEnvelope::DeselectAll() {
    for (EkEnvelopePoint& point : points) point.flags &= uint8_t(~EkEnvelopePoint::Selected);
}
