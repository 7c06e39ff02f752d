#pragma once

#include "dsp/EkEnvelope.h"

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
    double GetValue(double x);
    // Values at start, start + step, ... The step is not negative.
    void Render(double* output, double start, double step, int count);
    void RenderFloat(float* output, double start, double step, int count);

    double GetMinX() const { return minX; }
    double GetMaxX() const { return maxX; }
    // From here on the curve stays 0; 1.7e308 when it does not end in zeros.
    double GetZeroFromX() const { return zeroFromX; }

  private:
    // A closed form of t, the way from its start: t = (x - start) * scale. It holds for x below its end.
    struct Segment {
        enum Kind : int32_t { Polynomial, Power, Bezier, Stairs, Pulses, Saw, Triangles, Sines };
        Kind kind = Polynomial;
        double end = 0, start = 0, scale = 0;
        double coefficients[5] = {};
    };

    std::vector<Segment> segments;
    int current = 0;
    double minX = 0, maxX = 1, zeroFromX = 0;
};
