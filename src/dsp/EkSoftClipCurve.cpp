/*
 * Maps samples through a straight line that runs into a bend, scaled so that full scale gives 1.
 * SetType works out the constants that Bend and Clip read. Clip handles levels without a sign, so
 * GetValue and Process take the sign off, clip, and put it back, in double for one value and in
 * float for a block.
 */
#include "dsp/EkSoftClipCurve.h"

#include "dsp/VectorMath.h"

#include <numbers>

using std::numbers::pi;

void EkSoftClipCurve::SetType(int newType, double newKnee) {
    // How far each bend is stretched, and how high it is then.
    static constexpr struct {
        double scale, amplitude;
    } factors[] = {{pi / 2, 2 / pi},
                   {1.1941918983186133, 0.837386354243376},
                   {1, 0.5},
                   {1, 1},
                   {pi, 1 / pi},
                   {3, 1.0 / 3},
                   {2 * pi, 1 / (2 * pi)}};
    type = newType > Sine && newType <= Arctangent ? Type(newType) : Sine;
    knee = newKnee > 0 ? Min(newKnee, 1) : 0;
    // Full scale, an offset of 1 - knee, lands on the stretch in the table. With Bend's formulas,
    // stretch and height give a slope of 1 at the knee, the same as the line's. A knee of 1 leaves
    // no room for a bend and would divide by zero.
    scale = factors[type].scale * (knee < 1 ? 1 / (1 - knee) : 1);
    amplitude = factors[type].amplitude * (1 - knee);
    // Bend reads the type, scale and amplitude, so this comes last. Parabola with knee 0.5 has
    // scale 2 and amplitude 0.25; Bend(0.5) is 0.25, and the factor 1 / 0.75.
    normalisation = 1 / (Bend<double>(1 - knee) + knee);
}

// The offset is the way above the knee.
template <class Scalar, class Value> Value EkSoftClipCurve::Bend(Value offset) const {
    const Value a = offset * Scalar(scale);
    const Scalar height = Scalar(amplitude);
    switch (type) {
    case Sine: { // for 0..pi/2, within 3e-11
        const Value b = a * a;
        return height * a *
               (Scalar(0.9999999999829192) +
                b * (Scalar(-0.1666666661681563) +
                     b * (Scalar(0.008333330974208504) +
                          b * (Scalar(-0.00019840861179356296) +
                               b * (Scalar(2.752526981202703e-06) + b * Scalar(-2.388921774619148e-08))))));
    }
    case Polynomial:
        return height * a * (1 - Scalar(0.15) * a * (1 + a));
    case Parabola:
        return height * a * (2 - a);
    case Rational:
        return offset / (a * a + 1);
    case Tanh:
        return height * ::Tanh(a);
    case RationalCubic:
        return height * a * (a * a + 27) / (9 * a * a + 27);
    case Arctangent:
        return height * Atan(a);
    }
    return offset;
}

// Of a level, which has no sign.
template <class Scalar, class Value> Value EkSoftClipCurve::Clip(Value level) const {
    const Value zero = {}, start = zero + Scalar(knee), one = zero + 1;
    const Value bent = (Bend<Scalar>(Max(level - start, zero)) + Min(level, start)) * Scalar(normalisation);
    // Beyond full scale the bends are of no use: Parabola with knee 0 would turn level 3 into -3.
    // A NaN fails the comparison and becomes 1.
    return level < one ? bent : one;
}

double EkSoftClipCurve::GetValue(double input) const {
    return std::copysign(Clip<double>(std::abs(input)), input);
}

void EkSoftClipCurve::Process(const float* input, float* output, int count) const {
    const EkSoftClipCurve curve = *this; // which the output cannot change
    MapFloats(input, output, count,
              [&](Float4 values) { return CopySign(curve.Clip<float>(Abs(values)), values); });
}
