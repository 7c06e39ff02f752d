#pragma once

#include "foundation/EkEnumerations.h"

#include <array>
#include <complex>

// Recursive filters: chains of second-order sections. Coefficients and history are plain data and stand
// apart: a design can be made aside, copied over the old one between two blocks, and the sound goes on.
namespace EkAudioFilters {

// One section: y[n] = b0 x[n] + b1 x[n-1] + b2 x[n-2] + negA1 y[n-1] + negA2 y[n-2].
// A new one lets the sound through unchanged.
struct Filter {
    double b0 = 1, b1 = 0, b2 = 0, negA1 = 0, negA2 = 0;
    EkFilterType type = EkFilterType::Peak;
    double gain = 0, frequency = 1000, sampleRate = 44100, q = 0.7071067811865476; // dB, Hz, Hz

    // Any values are safe: the frequency is kept below half the rate, where the filter would explode, and
    // Q above 0. Throws "Invalid filter type." for anything but an EkFilterType.
    void SetParameters(EkFilterType type, double gain, double frequency, double sampleRate, double q);
    std::complex<double> GetResponse(double frequency) const;
};

} // namespace EkAudioFilters

// What one section remembers, for two channels: both share a register and cost as much as one.
struct alignas(16) EkIIRFilter {
    double first[2] = {}, second[2] = {};

    void FreeStates() { *this = {}; }
};

// Runs a block through sections in series; `states` has one for each. Input and output may be the same.
// Without sections the output is left alone.
void FilterChannel(const EkAudioFilters::Filter* sections, EkIIRFilter* states, int sectionCount,
                   const float* input, float* output, int frames);
void FilterChannels(const EkAudioFilters::Filter* sections, EkIIRFilter* states, int sectionCount,
                    const float* const inputs[2], float* const outputs[2], int frames);

// The Q of section 0 <= `section` < `order` of a Butterworth filter of order 2 * `order`, the highest first.
double GetButterworthQ(int order, int section);

// A Butterworth low-pass or high-pass of up to 20th order.
struct EkHighOrderFilter {
    static constexpr int MaximumSections = 10;
    using States = std::array<EkIIRFilter, MaximumSections>;

    EkAudioFilters::Filter sections[MaximumSections];
    int sectionCount = 0;

    // `order` sections, 1..10, that fall by 12 dB an octave each.
    void Set(EkFilterType type, double cutoff, double sampleRate, int order);
    void SetLowPass(double cutoff, double sampleRate, EkLowPassSlope slope);
    void SetHighPass(double cutoff, double sampleRate, EkHighPassSlope slope);

    // One or two channels, in place. Without sections nothing changes.
    void Process(States& states, float* const channels[2], int frames) const {
        FilterChannels(sections, states.data(), sectionCount, channels, channels, frames);
    }
};
