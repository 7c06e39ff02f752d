/*
 * Designs recursive filters and runs sound through them. SetParameters turns frequency, gain and Q
 * into the five coefficients of a section; EkHighOrderFilter lines up sections whose Q values
 * together make a Butterworth response. FilterChannels takes the sound as chunks of stereo frames
 * and sends each through all sections. It only reads the coefficients; the history is in the
 * states, which the caller has to keep from block to block.
 */
#include "dsp/EkAudioFilters.h"

#include "dsp/SectionKernels.h"
#include "foundation/EkException.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {
// Unlike std::clamp, safe for what is not a number.
double Limited(double value, double lowest, double highest) {
    // Comparing something that is not a number is false and so gives `lowest`.
    return value >= lowest ? std::min(value, highest) : lowest;
}
} // namespace

void EkAudioFilters::Filter::SetParameters(EkFilterType newType, double newGain, double newFrequency,
                                           double newSampleRate, double newQ) {
    const double w = 2 * std::numbers::pi * Limited(newFrequency / newSampleRate, 1e-6, 0.499);
    const double c = std::cos(w), alpha = std::sin(w) / (2 * Limited(newQ, 0.01, 1000));
    // The square root of the gain factor: the peak multiplies by it above and divides by it below,
    // so that the centre gets a^2. 6 dB give a = 1.41 and a factor of about 2.
    const double a = std::pow(10, newGain / 40), s = 2 * std::sqrt(a) * alpha;

    // Dividing by d0 makes the factor of y[n] 1; the feedback signs are turned so that the
    // recursion only adds.
    const auto set = [this](double n0, double n1, double n2, double d0, double d1, double d2) {
        b0 = n0 / d0;
        b1 = n1 / d0;
        b2 = n2 / d0;
        negA1 = -d1 / d0;
        negA2 = -d2 / d0;
    };
    switch (newType) {
    case EkFilterType::Peak:
        set(1 + alpha * a, -2 * c, 1 - alpha * a, 1 + alpha / a, -2 * c, 1 - alpha / a);
        break;
    case EkFilterType::LowShelf:
        set(a * (a + 1 - (a - 1) * c + s), 2 * a * (a - 1 - (a + 1) * c), a * (a + 1 - (a - 1) * c - s),
            a + 1 + (a - 1) * c + s, -2 * (a - 1 + (a + 1) * c), a + 1 + (a - 1) * c - s);
        break;
    case EkFilterType::HighShelf:
        set(a * (a + 1 + (a - 1) * c + s), -2 * a * (a - 1 + (a + 1) * c), a * (a + 1 + (a - 1) * c - s),
            a + 1 - (a - 1) * c + s, 2 * (a - 1 - (a + 1) * c), a + 1 - (a - 1) * c - s);
        break;
    case EkFilterType::LowPass:
        set((1 - c) / 2, 1 - c, (1 - c) / 2, 1 + alpha, -2 * c, 1 - alpha);
        break;
    case EkFilterType::HighPass:
        set((1 + c) / 2, -(1 + c), (1 + c) / 2, 1 + alpha, -2 * c, 1 - alpha);
        break;
    case EkFilterType::BandPass:
        set(alpha, 0, -alpha, 1 + alpha, -2 * c, 1 - alpha);
        break;
    case EkFilterType::Notch:
        set(1, -2 * c, 1, 1 + alpha, -2 * c, 1 - alpha);
        break;
    case EkFilterType::AllPass:
        set(1 - alpha, -2 * c, 1 + alpha, 1 + alpha, -2 * c, 1 - alpha);
        break;
    case EkFilterType::LowPass6: {
        // y[n] = (1 - pole) x[n] + pole y[n-1], so that a constant input settles at its own value.
        // Q and gain play no part.
        const double pole = std::exp(-w);
        set(1 - pole, 0, 0, 1, -pole, 0);
        break;
    }
    case EkFilterType::HighPass6: {
        // The factor (1 + pole) / 2 brings the gain at half the sample rate to exactly 1; a
        // constant input decays to 0.
        const double pole = std::exp(-w);
        set((1 + pole) / 2, -(1 + pole) / 2, 0, 1, -pole, 0);
        break;
    }
    case EkFilterType::AllPass6: {
        // Bends the frequency axis like the second-order filters, so that it fits their sum.
        const double pole = (1 - std::tan(w / 2)) / (1 + std::tan(w / 2));
        set(-pole, 1, 0, 1, -pole, 0);
        break;
    }
    default:
        throw EkException(u"Invalid filter type.", EkException::InvalidArgument);
    }
    // Reached only with a valid type, so that a throw leaves the whole filter as it was. The
    // values are stored as given, not as limited above.
    type = newType;
    gain = newGain;
    frequency = newFrequency;
    sampleRate = newSampleRate;
    q = newQ;
}

std::complex<double> EkAudioFilters::Filter::GetResponse(double hertz) const {
    const auto z = std::polar(1.0, -2 * std::numbers::pi * hertz / sampleRate); // one sample of delay
    // The minus is there because SetParameters has turned the signs of the feedback.
    return (b0 + z * (b1 + z * b2)) / (1.0 - z * (negA1 + z * negA2));
}

void FilterChannels(const EkAudioFilters::Filter* sections, EkIIRFilter* states, int sectionCount,
                    const float* const inputs[2], float* const outputs[2], int frames) {
    if (sectionCount < 1) return;
    ProcessFrames(inputs, outputs, frames, [&](StereoFrame* chunk, int count) {
        RunSections(sections, states, sectionCount, chunk, count);
    });
}

void FilterChannel(const EkAudioFilters::Filter* sections, EkIIRFilter* states, int sectionCount,
                   const float* input, float* output, int frames) {
    const float* const inputs[] = {input, nullptr};
    float* const outputs[] = {output, nullptr};
    FilterChannels(sections, states, sectionCount, inputs, outputs, frames);
}

// Order 2 gives 0.5 / cos(3 pi / 8) = 1.307 and 0.5 / cos(pi / 8) = 0.541; a single section gets
// 0.707.
double GetButterworthQ(int order, int section) {
    return 0.5 / std::cos((2 * (order - section) - 1) * std::numbers::pi / (4 * order));
}

void EkHighOrderFilter::Set(EkFilterType type, double cutoff, double sampleRate, int order) {
    // The Q values follow the limited number, so that an order of 12 still gives a Butterworth
    // filter, of 10 sections.
    sectionCount = std::clamp(order, 1, MaximumSections);
    for (int i = 0; i < sectionCount; ++i)
        sections[i].SetParameters(type, 0, cutoff, sampleRate, GetButterworthQ(sectionCount, i));
}

void EkHighOrderFilter::SetLowPass(double cutoff, double sampleRate, EkLowPassSlope slope) {
    // The value of any other slope is its number of sections. 6 dB an octave takes a single
    // first-order section, which ignores the Q it is given.
    if (slope != EkLowPassSlope::LP6) return Set(EkFilterType::LowPass, cutoff, sampleRate, int(slope));
    sectionCount = 1;
    sections[0].SetParameters(EkFilterType::LowPass6, 0, cutoff, sampleRate, std::numbers::sqrt2 / 2);
}

void EkHighOrderFilter::SetHighPass(double cutoff, double sampleRate, EkHighPassSlope slope) {
    if (slope != EkHighPassSlope::HP6) return Set(EkFilterType::HighPass, cutoff, sampleRate, int(slope));
    sectionCount = 1;
    sections[0].SetParameters(EkFilterType::HighPass6, 0, cutoff, sampleRate, std::numbers::sqrt2 / 2);
}
