#pragma once

#include "foundation/EkEnumerations.h"
#include "foundation/EkList.h"

#include <cstdint>
#include <utility>

class EkStoreContext;

// A breakpoint with the shape of the segment behind it.
struct EkEnvelopePoint {
    enum Flag : uint8_t {
        FixedX = 1,
        FixedY = 2,
        LockSides = 4,    // the right side is smoothed like the left one
        Proportional = 8, // smoothing reaches equally far to both sides
        Selected = 0x10,
        Locked = 0x40, // neither moved, changed nor deleted by hand
    };
    // What a point type makes use of. The handle of its curvature lies on the curve, or else between the two
    // points as far as the curvature says.
    enum Property : uint8_t { UsesCurvatureX = 1, UsesCurvature = 2, HandleOnCurve = 4 };

    double x = 0, y = 0;
    double curvatureX = 0, curvature = 0;                  // -1..1
    double smoothingLeft = 0, smoothingRight = 0;          // 0..1 of the way to the end of the point's range
    EkEnvelopePointType type = EkEnvelopePointType::Mode2; // the shape of the segment that starts here
    // How the curve is rounded around this point: the first mode follows it closely, the second may swing.
    EkEnvelopeSmoothingType smoothingType = EkEnvelopeSmoothingType::Mode1;
    uint8_t flags = LockSides | Proportional;

    bool Has(int flag) const { return (flags & flag) != 0; }
    bool IsEndPoint() const { return (flags & (FixedX | FixedY)) == (FixedX | FixedY); }
    // Stairs, pulses, teeth or waves between this point and the next: 1 to 64.
    int GetRepeatCount() const;

    void Store(const EkStoreContext& context);
    bool operator==(const EkEnvelopePoint&) const = default;

    static uint8_t GetProperties(EkEnvelopePointType type);
};

// Points in ascending x. They are values: copying an envelope copies them, into memory that is already there.
struct EkEnvelopePointList : EkList<EkEnvelopePoint> {
    using EkList::EkList;

    // All but those that are fixed.
    void DeleteSelected();
    void RemoveDuplicates();
};

// A curve over a rectangle, as the user draws it. EkEnvelopeComputer turns it into values.
struct EkEnvelope {
    EkEnvelopePointList points;
    double minX = 0, maxX = 1, minY = 0, maxY = 1;
    bool drawingMode = false, snapToGridX = false, snapToGridY = false;
    int32_t gridUnitsX = 0, gridUnitsY = 0; // divisions of the axes, 0 = none
    bool storesRange = false;               // whether documents hold the four limits too

    // Saving adds the points to those that the element has; loading replaces all that are here.
    void Store(const EkStoreContext& context);
    bool operator==(const EkEnvelope&) const = default;

    // A straight line from edge to edge, made on an empty envelope whose range is set.
    void AddPointPair(double start, double end);
    // Brings the points into the range and into order; those that find no place go.
    void Normalize();
    void SortPoints();

    using Range = std::pair<double, double>;
    // The stretch of x that belongs to a point: half the way to its neighbours.
    Range GetPointRange(int index) const;
    // Where the smoothing around a point begins and ends.
    Range GetSmoothingRange(int index) const;
    // The last point at or before x; -1 in front of the first, the count of points behind the last.
    int FindSegment(double x) const;
    // The curve at x. Whoever asks more than once makes an EkEnvelopeComputer.
    double GetValueAt(double x) const;

    void ScaleY(double factor, bool range);
    int CountSelected() const;
    void SelectAll();
    void DeselectAll();
};
