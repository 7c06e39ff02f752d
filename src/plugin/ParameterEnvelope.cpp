/*
 * Presents envelope points as a flat list of parameters, four to a point: index / 4 picks the
 * point, index % 4 its x, y, curvature or smoothness. Coordinates travel as shares of the
 * envelope's range, so Write reverses what Read computes. Write doesn't check that the point
 * exists; the base class asks Read first, which returns nothing for a missing one.
 */
#include "foundation/EkFormatter.h"
#include "plugin/ModelScales.h"
#include "plugin/SpecialParameters.h"

EkString ParameterEnvelope::GetParameterName(int index) const {
    constexpr std::u16string_view names[] = {u"Point {0} X", u"Point {0} Y", u"Point {0} curvature",
                                             u"Point {0} smoothness"};
    // Index 6 gives 6 / 4 + 1 = 2 and 6 % 4 = 2: "Point 2 curvature".
    return FormatText(names[index % 4], index / 4 + 1);
}

const EkPluginParameter& ParameterEnvelope::GetScale(int index) const {
    return index % 4 == 2 ? ModelScales::Get().balance : ModelScales::Get().share;
}

std::optional<double> ParameterEnvelope::Read(int index) const {
    if (index / 4 >= envelope.points.GetCount()) return {};
    const EkEnvelopePoint& point = envelope.points[size_t(index / 4)];
    switch (index % 4) {
    case 0:
        return (point.x - envelope.minX) / (envelope.maxX - envelope.minX);
    case 1:
        return (point.y - envelope.minY) / (envelope.maxY - envelope.minY);
    case 2:
        return point.curvature;
    default:
        return point.smoothingLeft;
    }
}

void ParameterEnvelope::Write(int index, double value) {
    constexpr double gap = 1e-10; // between two points
    const size_t i = size_t(index / 4);
    EkEnvelopePoint& point = envelope.points[i];
    if (point.Has(EkEnvelopePoint::Locked)) return;
    switch (index % 4) {
    case 0:
        if (point.Has(EkEnvelopePoint::FixedX)) return;
        point.x = envelope.minX + value * (envelope.maxX - envelope.minX);
        // Points keep their order: between neighbours at 0.2 and 0.5, a wanted 0.7 ends one gap
        // below 0.5.
        if (i > 0) point.x = std::max(point.x, envelope.points[i - 1].x + gap);
        if (i + 1 < envelope.points.size()) point.x = std::min(point.x, envelope.points[i + 1].x - gap);
        envelope.Normalize();
        break;
    case 1:
        if (!point.Has(EkEnvelopePoint::FixedY))
            point.y = envelope.minY + value * (envelope.maxY - envelope.minY);
        break;
    case 2:
        point.curvature = value;
        break;
    default:
        // Read reports the left side alone, so both sides are kept equal here.
        point.smoothingLeft = point.smoothingRight = value;
    }
}
