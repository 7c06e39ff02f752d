#pragma once

#include "dsp/EkEnvelopeComputer.h"

#include <optional>

// What a dynamics engine makes of a level: a gain looked up in a curve.
class TransferCurve {
  public:
    // The scale on which the curve is drawn between its points.
    enum Domain : int32_t { Linear, Squared, Logarithmic };

    TransferCurve();

    // Points are levels in and out, both linear whatever the domain. The gain is mixed: gain * wet + dry.
    void Build(const EkEnvelope& curve, Domain domain, double wet, double dry);

    // The same gain for every level.
    void BuildFlat(double gain);

    // From natural logarithms of levels. Both may be one buffer.
    void GetGains(const float* logarithms, float* gains, int count);
    // Of one level, without the mix.
    float GetGain(float logarithm);
    // Up to this logarithm of a level the gain is the same for all; minus infinity when there is no such
    // stretch.
    float GetStraightLogarithm() const { return straightLogarithm; }
    double GetStraightGain() const { return wet + dry; }

  private:
    template <Domain domain> void GetGains(const float* logarithms, float* gains, int count);
    template <Domain domain> void FollowLimit(float* values, int count) const;

    EkEnvelope points; // on the scale of the domain
    EkEnvelopeComputer computer;
    std::optional<EkEnvelopeComputer::Limit> limit; // the usual case, four levels at a time
    Domain domain = Linear;
    double wet = 1, dry = 0;
    float straightLogarithm = 0;
};
