#pragma once

#include <cstdint>
#include <vector>

enum class EkSignalWindowType : int32_t {
    Rectangular,
    Hamming,
    Hann,
    Blackman,
    Cosine,
    Lanczos,
    Bartlett,
    Gauss,
    Kaiser
};

// Fades a piece of sound or a filter in and out.
struct EkSignalWindow {
    std::vector<float> values;
    double sum = 0, energy = 0;

    // At least three values. The attenuation of the stop band in dB is for the Kaiser window. With
    // `complement`, the first half becomes 1 minus the second. Throws "Unknown signal window type.".
    EkSignalWindow(int length, EkSignalWindowType type, bool complement = false, double attenuation = 170);
};

// The taps of a linear-phase low-pass: an odd number, the centre in the middle.
// With a transition width above 0 Hz, the outer taps that it doesn't need are 0.
std::vector<float> DesignLowPass(double cutoff, double sampleRate, int tapCount, double transitionWidth = 0);
