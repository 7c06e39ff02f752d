/*
 * Computes windows and builds low-pass filters with them. EkSignalWindow takes Kaiser values from
 * Bessel functions and the other shapes from GetWindowAt, then sums the finished values.
 * DesignLowPass multiplies the ideal low-pass response by a Kaiser window and lays the product in
 * the middle of an array of zeros.
 */
#include "dsp/FIRDesign.h"

#include "dsp/FloatKernels.h"
#include "foundation/EkException.h"

#include <algorithm>
#include <cmath>
#include <numbers>

using std::numbers::pi;

namespace {

// The value of a window at position 0 <= x <= 1.
double GetWindowAt(EkSignalWindowType type, double x) {
    switch (type) {
    case EkSignalWindowType::Rectangular:
        return 1;
    case EkSignalWindowType::Hamming:
        return 0.53836 - 0.46164 * std::cos(2 * pi * x);
    case EkSignalWindowType::Hann:
        return 0.5 - 0.5 * std::cos(2 * pi * x);
    case EkSignalWindowType::Blackman:
        return 0.42 - 0.5 * std::cos(2 * pi * x) + 0.08 * std::cos(4 * pi * x);
    case EkSignalWindowType::Cosine:
        return std::sin(pi * x);
    case EkSignalWindowType::Lanczos: {
        const double t = 2 * x - 1; // radians: only the top of the lobe
        return std::fabs(t) < 1e-50 ? 1 : std::sin(t) / t;
    }
    case EkSignalWindowType::Bartlett:
        return 1 - std::fabs(2 * x - 1);
    case EkSignalWindowType::Gauss:
        return std::exp(-0.5 * std::pow((2 * x - 1) / 0.4, 2));
    default:
        throw EkException(u"Unknown signal window type.");
    }
}

} // namespace

EkSignalWindow::EkSignalWindow(int length, EkSignalWindowType type, bool complement, double attenuation)
    : values(size_t(length)) {
    if (type == EkSignalWindowType::Kaiser) {
        // Its centre lies half a sample behind the middle.
        const double beta = attenuation < 20 ? 0 : 0.1102 * (attenuation - 8.7);
        const double scale = 1 / std::cyl_bessel_i(0.0, beta);
        for (int i = 0; i < length; ++i) {
            const double t = 2.0 * i / length - 1;
            values[size_t(i)] = float(std::cyl_bessel_i(0.0, beta * std::sqrt(1 - t * t)) * scale);
        }
    } else {
        // The position runs from 0 to 1 with both ends included, so a length of 1 would divide by
        // zero.
        for (int i = 0; i < length; ++i) values[size_t(i)] = float(GetWindowAt(type, i / double(length - 1)));
    }
    // Reads only the second half and writes only the first, so no changed value is read: of 8
    // values, the first becomes 1 minus the fifth. The sums below count the changed values.
    if (complement)
        for (size_t i = 0, half = values.size() / 2; i < half; ++i) values[i] = 1 - values[half + i];
    sum = SumFloats(values.data(), length);
    energy = SumSquares(values.data(), length);
}

std::vector<float> DesignLowPass(double cutoff, double sampleRate, int tapCount, double transitionWidth) {
    const int length = tapCount | 1, middle = length / 2;
    int used = length;
    if (transitionWidth > 0) {
        // Kaiser's estimate of the length. A transition of 1000 Hz at 48000 Hz needs 601.8, so 601
        // taps are used; of 1025 taps, 212 at each end then stay 0.
        const double needed = 180 / (transitionWidth / sampleRate * 2 * pi * 2.285);
        if (needed < length) used = std::min(used, int(needed) | 1);
    }
    // A cutoff above half the sample rate counts as half of it. The ideal centre tap is then 1 and
    // the others are next to 0.
    const double turn = 2 * pi * std::min(cutoff / sampleRate, 0.5);
    const int reach = used / 2;
    const EkSignalWindow window(used, EkSignalWindowType::Kaiser);
    std::vector<float> taps(size_t(length), 0.0f);
    for (int i = -reach; i <= reach; ++i) {
        // The centre would be 0 / 0, so it gets the limit of the formula, turn / pi.
        const double ideal = i == 0 ? turn / pi : std::sin(i * turn) / (i * pi);
        taps[size_t(middle + i)] = float(ideal * window.values[size_t(reach + i)]);
    }
    return taps;
}
