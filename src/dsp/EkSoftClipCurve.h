#pragma once

#include <cstdint>

// Saturation: straight up to the knee, then one of seven bends that reach 1 at full scale and stay there.
class EkSoftClipCurve {
  public:
    enum Type : int32_t { Sine, Polynomial, Parabola, Rational, Tanh, RationalCubic, Arctangent };

    EkSoftClipCurve() { SetType(Sine, 0); }
    // The knee is a level, 0..1. Any other type counts as Sine.
    void SetType(int type, double knee);

    // -1..1, odd.
    double GetValue(double input) const;
    // The same for a block; both may be one buffer.
    void Process(const float* input, float* output, int count) const;

  private:
    template <class Scalar, class Value> Value Bend(Value offset) const;
    template <class Scalar, class Value> Value Clip(Value level) const;

    Type type = Sine;
    double knee = 0, normalisation = 1, scale = 1, amplitude = 1;
};
