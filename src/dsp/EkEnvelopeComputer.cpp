/*
 * Turns an envelope into a row of segments, each a formula over its own stretch of x. BuildItems
 * first lays out a constant, then a placeholder for each point's rounding and the curve behind it,
 * and a last constant. ConnectCurves then fits the smooth curves, and RoundPoints fills the
 * placeholders of smoothed points; both find neighbours by their place in this row, so nothing may
 * be removed before they are done. RoundPoints comes second because it reads values and slopes of
 * finished curves.
 */
#include "dsp/EkEnvelopeComputer.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

using std::numbers::pi;

// Serves as the end of a segment that has none, and as the place of zeros that never come.
constexpr double endless = 1.7e308;
// Points closer than this have no curve between them.
constexpr double shortest = 1e-8;

bool IsZero(double value) { return std::abs(value) < 1e-20; }

} // namespace

// What a segment's coefficients mean, by kind:
//   Polynomial          of t, lowest power first
//   Power               start, height, exponent
//   Bezier              polynomial of s (three), then the control point's place p: t = 2 p s + (1 - 2 p) s^2
//   Stairs              start, height, count
//   Pulses, Saw         from, to, count
//   Triangles, Sines    from, to, count of half waves
double EkEnvelopeComputer::Segment::GetValue(double t) const {
    const auto& c = coefficients;
    switch (kind) {
    case Polynomial:
        return c[0] + t * (c[1] + t * (c[2] + t * (c[3] + t * c[4])));
    case Power:
        // An arc whose exponent sets the bend: 1 is a straight line, 2 a quarter of a circle,
        // where t = 0.6 gives 1 - sqrt(1 - 0.36) = 0.2. The maximum keeps rounding errors from
        // handing pow a negative base.
        return c[0] + c[1] * (1 - std::pow(std::max(0.0, 1 - std::pow(t, c[2])), 1 / c[2]));
    case Bezier: {
        const double place = c[3];
        // Solves the equation for s in a form that also holds at p = 0.5, where the square term
        // vanishes and s = t. With p = 0 and t = 0.25 the divisor is 0.5 and s is 0.5. It is 0
        // only when p and t both are.
        const double divisor = place + std::sqrt(std::max(0.0, place * place + (1 - 2 * place) * t));
        const double s = divisor > 0 ? t / divisor : 0;
        return c[0] + s * (c[1] + s * c[2]);
    }
    case Stairs:
        return c[0] + c[1] * std::floor(t * c[2]) / c[2];
    case Pulses:
        return c[int64_t(t * c[2]) & 1];
    case Saw:
        return c[0] + (c[1] - c[0]) * (t * c[2] - std::floor(t * c[2]));
    case Triangles:
        // Rises from 0 to 1 over one half wave and falls back over the next. AddCurve passes an
        // odd count, so that the wave arrives at the second value: 3 half waves end at 3 mod 2 =
        // 1.
        return c[0] + (c[1] - c[0]) * (1 - std::abs(std::fmod(t * c[2], 2) - 1));
    case Sines:
        return c[0] + (c[1] - c[0]) * (1 - std::cos(t * c[2] * pi)) / 2;
    case Connection:
    case Rounding:
        break;
    }
    return 0;
}

double EkEnvelopeComputer::Segment::GetSlope(double x, Side side) const {
    if (kind == Stairs || kind == Pulses) return 0;
    if (kind == Saw) return (coefficients[1] - coefficients[0]) * coefficients[2] * scale;
    const double t = GetPosition(x);
    if (kind == Polynomial) {
        const auto& c = coefficients;
        return scale * (c[1] + t * (2 * c[2] + t * (3 * c[3] + t * 4 * c[4])));
    }
    // Some of the others rise vertically at an end, so this stays a difference, taken inside the segment.
    const double step = 1e-10 * std::max(scale, 1.0);
    // For segments shorter than 1 the step is 1e-10 in x: a scale of 100 makes it 1e-8 in t.
    const double low = side == Left ? t - step : t, high = side == Left ? t : t + step;
    return scale * (GetValue(std::min(high, 1.0)) - GetValue(std::max(low, 0.0))) / step;
}

void EkEnvelopeComputer::Segment::Set(Kind newKind, double first, double second, double third) {
    kind = newKind;
    coefficients[0] = first;
    coefficients[1] = second;
    coefficients[2] = third;
}

// A polynomial that starts flat and ends steep, or the reverse for a negative bend.
void EkEnvelopeComputer::Segment::SetFourthOrder(double startY, double height, double bend) {
    const bool late = bend > 0;
    // With a bend of 0.5 and a height of 1 this is 0.5 t + 0.5 t^4, which is only 0.28 half way. A
    // negative bend gives the same curve turned by half a circle. The factors add up to the height
    // in both cases, so the end is met.
    Set(Polynomial, startY, height * (late ? 1 - bend : 1 - 3 * bend), late ? 0 : 6 * height * bend);
    coefficients[3] = late ? 0 : -4 * height * bend;
    coefficients[4] = height * bend;
}

// With given slopes at both ends.
void EkEnvelopeComputer::Segment::SetCubic(double startY, double startSlope, double endY, double endSlope) {
    // Slopes come per x and are needed per t, so `scale` has to be set before. From 0 to 1 with
    // flat ends this gives 3 t^2 - 2 t^3.
    const double height = endY - startY, leaving = startSlope / scale, arriving = endSlope / scale;
    Set(Polynomial, startY, leaving, 3 * height - 2 * leaving - arriving);
    coefficients[3] = leaving + arriving - 2 * height;
}

// The control point's x is a t, too.
void EkEnvelopeComputer::Segment::SetBezier(double startY, double controlX, double controlY, double endY) {
    Set(Bezier, startY, 2 * (controlY - startY), startY - 2 * controlY + endY);
    coefficients[3] = controlX;
}

// Enough for a rounding and two halves of a curve per point, plus the constants at both ends, so
// that building doesn't move the segments: three points need at most 3 + 4 + 2 = 9 of these 11.
void EkEnvelopeComputer::Reserve(int points) { segments.reserve(3 * size_t(std::max(points, 0)) + 2); }

void EkEnvelopeComputer::BuildItems(const EkEnvelope& envelope) {
    const EkEnvelopePointList& points = envelope.points;
    minX = envelope.minX;
    maxX = envelope.maxX;
    lowest = envelope.minY;
    highest = envelope.maxY;
    for (const EkEnvelopePoint& point : points) {
        lowest = std::min(lowest, point.y);
        highest = std::max(highest, point.y);
    }
    zeroFromX = endless;
    current = 0;
    segments.clear();
    Reserve(points.GetCount());

    if (points.empty()) {
        Add(endless).coefficients[0] = (envelope.minY + envelope.maxY) / 2;
        return;
    }
    // In front of the first point, then each point's rounding and the curve behind it.
    Add(points.front().x).coefficients[0] = points.front().y;
    for (size_t i = 0; i < points.size(); ++i) {
        Add(points[i].x).kind = Segment::Rounding;
        if (i + 1 < points.size()) AddCurve(points[i], points[i + 1]);
    }
    Add(endless).coefficients[0] = points.back().y;

    ConnectCurves(points);
    RoundPoints(envelope);
    // Drops the placeholders that were not filled and the segments that end no later than the one
    // before, which leaves strictly rising ends.
    double end = -endless;
    std::erase_if(segments, [&](const Segment& segment) {
        if (segment.kind == Segment::Rounding || segment.end <= end) return true;
        end = segment.end;
        return false;
    });
}

EkEnvelopeComputer::Segment& EkEnvelopeComputer::Add(double end) {
    return segments.emplace_back(Segment{.end = end});
}

void EkEnvelopeComputer::AddCurve(const EkEnvelopePoint& start, const EkEnvelopePoint& end) {
    Segment& segment = Add(end.x);
    // A constant to begin with. It stays one when the points are too close, the height is zero or
    // the stairs have a single step.
    segment.coefficients[0] = start.y;
    if (std::abs(end.x - start.x) <= shortest) return;
    segment.start = start.x;
    segment.scale = 1 / (end.x - start.x);

    const double height = end.y - start.y, bend = start.curvature;
    // A negative curvature starts saws, triangles and sines at the end point's level. Its size
    // sets the count: 0.25 gives 64 * 0.0625 = 4 teeth, or 7 half waves.
    const bool forward = bend >= -1e-50;
    const double from = forward ? start.y : end.y, to = forward ? end.y : start.y;
    const int count = start.GetRepeatCount();
    using enum EkEnvelopePointType;
    switch (start.type) {
    case Smooth1:
    case Smooth2:
        segment.kind = Segment::Connection;
        return;
    case Stairs:
        if (count > 1) segment.Set(Segment::Stairs, start.y, height, count);
        return;
    case Pulses: // these begin at the other side
        if (bend > 1e-20) return segment.Set(Segment::Pulses, end.y, start.y, 2 * count);
        return segment.Set(Segment::Pulses, start.y, end.y, 2 * count);
    case Saw:
        return segment.Set(Segment::Saw, from, to, count);
    case Triangles:
        return segment.Set(Segment::Triangles, from, to, 2 * count - 1);
    case Sines:
        return segment.Set(Segment::Sines, from, to, 2 * count - 1);
    case Mode1:
    case Mode2:
    case Mode3:
    case Free1:
    case Double1:
        break;
    default:
        throw EkException(u"Invalid control point type.");
    }

    if (IsZero(height)) return;
    // Without a bend these types are all a straight line. Free1 needs both curvatures at 0 for
    // that, since they place its control point: -1..1 becomes 0..1 of the way in x and y, with 0
    // in the middle.
    if (IsZero(bend) && (start.type != Free1 || IsZero(start.curvatureX)))
        segment.coefficients[1] = height;
    else if (start.type == Mode1)
        segment.Set(Segment::Polynomial, start.y, height * (1 - bend), height * bend);
    else if (start.type == Mode2)
        segment.SetFourthOrder(start.y, height, bend);
    else if (start.type == Mode3)
        segment.Set(Segment::Power, start.y, height, std::exp(3 * bend));
    else if (start.type == Free1)
        segment.SetBezier(start.y, (start.curvatureX + 1) / 2, start.y + height * (bend + 1) / 2, end.y);
    else { // two halves, bent against each other
        // Each half has its own t from 0 to 1, hence twice the scale, which the copy below takes
        // along. The bends are opposite, so the slopes agree in the middle.
        segment.scale *= 2;
        segment.end = start.x + (end.x - start.x) / 2;
        segment.SetFourthOrder(start.y, height / 2, bend);
        Segment second = segment;
        second.start = segment.end;
        second.end = end.x;
        second.SetFourthOrder(start.y + height / 2, height / 2, -bend);
        segments.push_back(second);
    }
}

// Fits the smooth connections, whose slopes come from their neighbours.
void EkEnvelopeComputer::ConnectCurves(const EkEnvelopePointList& points) {
    // The mean of the ways there and on; a lowest point stays flat.
    const auto getSlope = [&](size_t i) {
        if (i == 0 || i + 1 == points.size()) return 0.0;
        const auto &previous = points[i - 1], &point = points[i], &next = points[i + 1];
        if (point.x <= previous.x || next.x <= point.x) return 0.0;
        if (previous.y >= point.y && next.y >= point.y) return 0.0;
        // For points at (0, 0), (1, 1) and (2, 3) the slope at the middle one is (1 + 2) / 2 =
        // 1.5.
        return ((point.y - previous.y) / (point.x - previous.x) + (next.y - point.y) / (next.x - point.x)) /
               2;
    };
    size_t next = 0;
    for (size_t i = 0; i < segments.size(); ++i) {
        Segment& segment = segments[i];
        if (segment.kind == Segment::Rounding) ++next;
        if (segment.kind != Segment::Connection) continue;
        // `next` counts the roundings passed so far, so the curve lies between points next - 1 and
        // next.
        const EkEnvelopePoint &start = points[next - 1], &end = points[next];
        double leaving = 0, arriving = 0;
        if (start.type == EkEnvelopePointType::Smooth1) {
            // One place away lies a rounding, two away the neighbouring curve or an outer
            // constant. The one before is already fitted, as the loop runs from left to right; one
            // behind that is still a Connection has no slope yet, so this curve arrives flat.
            const Segment &before = segments[i - 2], &after = segments[i + 2];
            leaving = before.GetSlope(start.x, Left);
            if (after.kind != Segment::Connection) arriving = after.GetSlope(end.x, Right);
        } else {
            leaving = getSlope(next - 1);
            arriving = getSlope(next);
        }
        segment.SetCubic(start.y, leaving, end.y, arriving);
    }
}

// Cuts the curves short around each point that is smoothed, and joins them in its rounding.
void EkEnvelopeComputer::RoundPoints(const EkEnvelope& envelope) {
    const EkEnvelopePointList& points = envelope.points;
    bool onlyZeros = true;
    // Called from right to left, so zeroFromX moves down until the first value that isn't 0.
    // Levels 1, 0, 0 at 0, 0.5 and 1 leave it at 0.5.
    const auto noteZero = [&](double x, double y) {
        if (y != 0)
            onlyZeros = false;
        else if (onlyZeros)
            zeroFromX = x;
    };
    size_t place = segments.size();
    for (int i = points.GetCount() - 1; i >= 0; --i) {
        do --place;
        while (segments[place].kind != Segment::Rounding);
        const EkEnvelopePoint& point = points[size_t(i)];
        if (i > 0 && point.x - points[size_t(i) - 1].x <= shortest) continue;
        if (i + 1 < points.GetCount() && points[size_t(i) + 1].x - point.x <= shortest) continue;
        noteZero(point.x, point.y);
        if (std::max(point.smoothingLeft, point.smoothingRight) < 1e-5) continue;

        Segment &before = segments[place - 1], &rounding = segments[place], &after = segments[place + 1];
        const auto [startX, endX] = envelope.GetSmoothingRange(i);
        // The smoothing reaches at most half way to a neighbour, so it stays within the nearer
        // half even of a curve made of two.
        const double startY = before.GetValue(before.GetPosition(startX));
        const double endY = after.GetValue(after.GetPosition(endX));
        // Level on both sides, but for rounding errors.
        if (startX >= endX || std::max(std::abs(startY - point.y), std::abs(endY - point.y)) < 1e-10)
            continue;

        rounding.start = startX;
        rounding.end = endX;
        rounding.scale = 1 / (endX - startX);
        const double leaving = before.GetSlope(startX, Left), arriving = after.GetSlope(endX, Right);
        // Where the tangents of both ends meet.
        const double meeting = (startY - endY + arriving * (endX - startX)) / (arriving - leaving);
        if (point.smoothingType == EkEnvelopeSmoothingType::Mode1 && meeting >= 1e-10 &&
            meeting <= endX - startX - 1e-10)
            rounding.SetBezier(startY, meeting * rounding.scale, startY + leaving * meeting, endY);
        else
            rounding.SetCubic(startY, leaving, endY, arriving);
        // Only the curve in front is cut. The one behind keeps its start, from which its t is
        // counted, and takes over where the rounding ends.
        before.end = startX;
        // A rounded point leaves zero within its rounding, so the zeros can't begin before its
        // end.
        noteZero(endX, endY);
    }
}

std::optional<EkEnvelopeComputer::Limit> EkEnvelopeComputer::GetLimit() const {
    const auto isConstant = [](const Segment& segment, double value) {
        const auto& c = segment.coefficients;
        return segment.kind == Segment::Polynomial && c[0] == value && c[1] == 0 && c[2] == 0 && c[3] == 0 &&
               c[4] == 0;
    };
    // In front of the first point, then the diagonal.
    if (segments.size() < 3) return {};
    // Accepts only y = x up to a knee, then at most one Bezier bend, then a constant ceiling.
    // Points at (0, 0), (0.5, 0.5) and (1, 0.5) without smoothing give a corner at 0.5; any other
    // shape gives no limit.
    const Segment& diagonal = segments[1];
    const auto& c = diagonal.coefficients;
    if (diagonal.kind != Segment::Polynomial || c[0] != diagonal.start || c[2] != 0 || c[3] != 0 ||
        c[4] != 0 || std::abs(c[1] * diagonal.scale - 1) > 1e-9)
        return {};

    Limit limit{diagonal.end, 1e20, 0.5, {diagonal.end, 0, 0}}; // no bend but a corner
    size_t next = 2;
    const Segment& bend = segments[next];
    if (bend.kind == Segment::Bezier) {
        limit = {bend.start, bend.scale, bend.coefficients[3], {}};
        std::copy_n(bend.coefficients, 3, limit.polynomial);
        ++next;
    }
    const double ceiling = segments.back().coefficients[0];
    // At s = 1 the polynomial is the sum of its coefficients: the level where the bend ends, which
    // has to be the ceiling.
    const double reached = limit.polynomial[0] + limit.polynomial[1] + limit.polynomial[2];
    if (std::abs(reached - ceiling) > 1e-9 * std::max(1.0, std::abs(ceiling))) return {};
    for (; next < segments.size(); ++next)
        if (!isConstant(segments[next], ceiling)) return {};
    return limit;
}

void EkEnvelopeComputer::Render(double* output, double start, double step, int count) {
    // Each x is counted from the start instead of adding up steps, so rounding errors don't grow
    // along the output.
    for (int i = 0; i < count; ++i) output[i] = GetValue(start + i * step);
}

void EkEnvelopeComputer::RenderFloat(float* output, double start, double step, int count) {
    for (int i = 0; i < count; ++i) output[i] = float(GetValue(start + i * step));
}

// Builds all segments for a single value and drops them again.
double EkEnvelope::GetValueAt(double x) const { return EkEnvelopeComputer(*this).GetValue(x); }
