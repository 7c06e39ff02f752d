#pragma once

#include "dsp/EkEnvelope.h"

#include <algorithm>
#include <optional>
#include <vector>

// An envelope as a function of x. Build it anew whenever the envelope changes: it keeps no reference to it,
// and memory once used is used again, so this may happen on the audio thread after Reserve. It remembers
// where it read last, so each reader has one of its own.
class EkEnvelopeComputer {
  public:
    EkEnvelopeComputer() { BuildItems({}); }
    explicit EkEnvelopeComputer(const EkEnvelope& envelope) { BuildItems(envelope); }

    // Memory for envelopes of up to so many points.
    void Reserve(int points);
    void BuildItems(const EkEnvelope& envelope);

    // Any x, in any order; neighbouring ones are found fastest.
    double GetValue(double x) {
        while (segments[current].end <= x && current + 1 < segments.size()) ++current;
        while (current > 0 && segments[current - 1].end > x) --current;
        const Segment& segment = segments[current];
        return std::min(std::max(lowest, segment.GetValue(segment.GetPosition(x))), highest);
    }
    // Values at start, start + step, ... The step is not negative.
    void Render(double* output, double start, double step, int count);
    void RenderFloat(float* output, double start, double step, int count);

    // The curve of a limiter in a few numbers: y = x up to the start, then a bend, and its end from there on.
    // With t = (x - start) * scale, kept within 0..1, the bend is the polynomial of s, where
    // t = 2 * place * s + (1 - 2 * place) * s^2.
    struct Limit {
        double start, scale, place, polynomial[3];
    };
    // Nothing for any other curve.
    std::optional<Limit> GetLimit() const;

    double GetMinX() const { return minX; }
    double GetMaxX() const { return maxX; }
    // From here on the curve stays 0; 1.7e308 when it does not end in zeros.
    double GetZeroFromX() const { return zeroFromX; }

  private:
    enum Side { Left, Right };

    // A closed form of t, the way from its start: 0..1. It holds for every x below its end.
    struct Segment {
        enum Kind : int32_t {
            Polynomial,
            Power,
            Bezier,
            Stairs,
            Pulses,
            Saw,
            Triangles,
            Sines,
            Connection, // a polynomial still to be fitted between its neighbours
            Rounding,   // room for what smooths the point at its end
        };
        Kind kind = Polynomial;
        double end = 0, start = 0, scale = 0;
        double coefficients[5] = {};

        double GetPosition(double x) const { return std::min(std::max(0.0, (x - start) * scale), 1.0); }
        double GetValue(double t) const;
        double GetSlope(double x, Side side) const;
        void Set(Kind kind, double first, double second, double third);
        void SetFourthOrder(double startY, double height, double bend);
        void SetCubic(double startY, double startSlope, double endY, double endSlope);
        void SetBezier(double startY, double controlX, double controlY, double endY);
    };

    Segment& Add(double end);
    void AddCurve(const EkEnvelopePoint& start, const EkEnvelopePoint& end);
    void ConnectCurves(const EkEnvelopePointList& points);
    void RoundPoints(const EkEnvelope& envelope);

    std::vector<Segment> segments;
    size_t current = 0;
    double minX = 0, maxX = 1, zeroFromX = 0;
    double lowest = 0, highest = 1; // no value leaves these, however steep a connection is
};
