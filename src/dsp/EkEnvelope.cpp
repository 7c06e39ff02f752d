/*
 * Keeps the breakpoints of a drawn curve in order, stores them and answers questions about where
 * they lie. Loading replaces the points, sorts them if needed and ends in Normalize, which clamps
 * them into the range and separates free points that share an x. GetPointRange, GetSmoothingRange
 * and FindSegment compare a point with its neighbours in the list, so they need that order;
 * whoever moves points has to restore it.
 */
#include "dsp/EkEnvelope.h"

#include "foundation/Rounding.h"
#include "io/EkStoreContext.h"

#include <algorithm>
#include <cmath>

namespace {

// How close two points may be that are not fixed.
constexpr double smallestGap = 1e-10;

} // namespace

int EkEnvelopePoint::GetRepeatCount() const {
    // Grows with the square, so the sign doesn't matter: 0.5 and -0.5 both give 16, 1 gives 64,
    // and 0 is lifted to 1.
    return std::max(int(RoundHalfUp(64 * curvature * curvature)), 1);
}

uint8_t EkEnvelopePoint::GetProperties(EkEnvelopePointType type) {
    using enum EkEnvelopePointType;
    switch (type) {
    case Mode1:
    case Mode2:
    case Mode3:
    case Double1:
        return UsesCurvature | HandleOnCurve;
    case Free1:
        return UsesCurvature | UsesCurvatureX;
    case Smooth1:
    case Smooth2:
        return HandleOnCurve;
    default:
        return UsesCurvature;
    }
}

void EkEnvelopePoint::Store(const EkStoreContext& context) {
    using enum EkStoreContext::Omission;
    context.Real(u"x", x, 0, OmitDefault);
    context.Real(u"y", y, 0, OmitDefault);
    context.Real(u"c", curvature, 0, OmitDefault);
    context.Real(u"cx", curvatureX, 0, OmitDefault);
    // Hangs on the curvature, which therefore has to be read before: a point without a type is
    // Mode2 when straight and Mode3 when bent.
    const auto usual = curvature == 0 ? EkEnvelopePointType::Mode2 : EkEnvelopePointType::Mode3;
    context.Name(u"Type", type, usual, OmitDefault);

    int32_t stored = flags;
    // Older documents hold only what is fixed.
    if (!context.saving) context.Integer(u"fixed", stored, 0);
    // What `fixed` gave serves as the default here: a document with only fixed = 1 ends up with 1
    // | 4 | 8 = 13.
    context.Integer(u"Flags", stored, stored | LockSides | Proportional);
    flags = uint8_t(stored);

    context.Name(u"SmoothingType", smoothingType, EkEnvelopeSmoothingType::Mode1, OmitDefault);
    context.Real(u"SmoothX1", smoothingLeft, 0, OmitDefault);
    if (!Has(LockSides)) context.Real(u"SmoothX2", smoothingRight, 0, OmitDefault);
    if (context.saving) return;
    curvature = ClampNumber(curvature, -1, 1);
    curvatureX = ClampNumber(curvatureX, -1, 1);
    smoothingLeft = ClampNumber(smoothingLeft, 0, 1);
    // Relies on the flags read above. With locked sides SmoothX2 is neither written nor read, so
    // the right side is taken from the left.
    smoothingRight = Has(LockSides) ? smoothingLeft : ClampNumber(smoothingRight, 0, 1);
}

void EkEnvelope::Store(const EkStoreContext& context) {
    using enum EkStoreContext::Omission;
    context.Flag(u"DrawingMode", drawingMode, false, OmitDefault);
    context.Flag(u"SnapToGridX", snapToGridX, false, OmitDefault);
    context.Flag(u"SnapToGridY", snapToGridY, false, OmitDefault);
    context.Integer(u"OverrideUnitsX", gridUnitsX, 0, OmitDefault);
    context.Integer(u"OverrideUnitsY", gridUnitsY, 0, OmitDefault);
    if (storesRange) {
        double range[] = {minX, maxX, minY, maxY};
        context.Real(u"MinX", range[0], 0, OmitDefault);
        context.Real(u"MinY", range[2], 0, OmitDefault);
        context.Real(u"MaxX", range[1], 1, OmitDefault);
        context.Real(u"MaxY", range[3], 1, OmitDefault);
        // Each axis is taken over only as a pair that spans something; an empty or reversed one
        // leaves the old limits in place.
        if (range[0] < range[1]) minX = range[0], maxX = range[1];
        if (range[2] < range[3]) minY = range[2], maxY = range[3];
    }
    if (context.saving) {
        for (EkEnvelopePoint& point : points)
            point.Store(EkStoreContext::Saving(context.element.AppendSubItem(u"Point")));
        return;
    }
    points.clear();
    EkXMLItemIterator items(context.element, u"Point");
    while (EkXMLItem* const item = items.Next()) points.emplace_back().Store(EkStoreContext::Loading(*item));
    // Neighbours are kept apart, so whoever wrote them in another order must not make neighbours of them.
    if (!std::ranges::is_sorted(points, {}, &EkEnvelopePoint::x)) SortPoints();
    Normalize();
}

void EkEnvelopePointList::DeleteSelected() {
    std::erase_if(*this, [](const EkEnvelopePoint& point) {
        // Has is true for either bit, so one fixed coordinate is enough to keep a point.
        return point.Has(EkEnvelopePoint::Selected) &&
               !point.Has(EkEnvelopePoint::FixedX | EkEnvelopePoint::FixedY);
    });
}

void EkEnvelopePointList::RemoveDuplicates() {
    // Compares neighbours only, by place and not by shape. The first of a run stays, with its own
    // type and curvature.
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
        point.x = ClampNumber(point.x, minX, maxX);
        point.y = ClampNumber(point.y, minY, maxY);
    }
    const auto inOrder = [](const auto& a, const auto& b) { return a.x < b.x; };
    const bool sorted = std::is_sorted(points.begin(), points.end(), inOrder);

    size_t kept = 0;
    for (size_t i = 0; i < points.size(); ++i) {
        EkEnvelopePoint point = points[i];
        // Fixed and locked points are only clamped; the free ones give way. Free points at 0.5,
        // 0.5 and 0.8 become 0.5 - 1e-10, 0.5 and 0.8. One that would be pushed out of the range
        // is dropped.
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
        // `kept` never passes `i`, so the points still to come are read as they were.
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
    // With points at 0, 0.4 and 1 the middle one has 0.2 to the left and 0.3 to the right;
    // Proportional cuts both to 0.2, which gives 0.2..0.6. The outer points mirror their only
    // side.
    if (point.Has(EkEnvelopePoint::Proportional)) left = right = std::min(left, right);
    return {point.x - left, point.x + right};
}

EkEnvelope::Range EkEnvelope::GetSmoothingRange(int index) const {
    const EkEnvelopePoint& point = points[size_t(index)];
    const auto [low, high] = GetPointRange(index);
    const double left = point.smoothingLeft;
    const double right = point.Has(EkEnvelopePoint::LockSides) ? left : point.smoothingRight;
    // Moves from the point towards the ends of its range: a point at 0.4 with the range 0.2..0.6
    // and a smoothing of 0.5 gives 0.3..0.5.
    return {(1 - left) * point.x + left * low, (1 - right) * point.x + right * high};
}

int EkEnvelope::FindSegment(double x) const {
    if (points.empty()) return 0;
    const auto next =
        std::find_if(points.begin(), points.end(), [&](const EkEnvelopePoint& point) { return point.x > x; });
    // With points at 0, 0.4 and 1, an x of 0.4 gives 1 and -0.1 gives -1. The last point's own x
    // already counts as behind it and gives 3.
    return next == points.end() ? points.GetCount() : int(next - points.begin()) - 1;
}

void EkEnvelope::ScaleY(double factor, bool range) {
    for (EkEnvelopePoint& point : points) point.y *= factor;
    // Without the range, points may end up outside the limits until the next Normalize clamps
    // them.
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
