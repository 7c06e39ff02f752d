/*
 * Process collects overlapping frames, and ProcessFrame turns each into magnitudes and exact
 * frequencies for the bins. FindFundamental picks a bin from the magnitudes, and its frequency
 * becomes the pitch once it has passed the limits, the confirmation and Accept. A frame that fails
 * on the way leaves the pitch as it was, so it holds through silence.
 */
#include "dsp/EkPitchDetectorFFT.h"

#include "dsp/FloatKernels.h"
#include "foundation/Rounding.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

using std::numbers::pi;

EkPitchDetectorFFT::EkPitchDetectorFFT(double sampleRate, const Options& options)
    : options(options), sampleRate(sampleRate) {
    // Bin 0 is no tone, whatever the rate is.
    minBin = std::max(1, ToInteger(50 * frameSize / sampleRate));
    maxBin = std::min(binCount - 1, ToInteger(2000 * frameSize / sampleRate));
    confirmFrames = ToInteger(RoundHalfUp(sampleRate / hop * options.confirmTime));
    // Decades a second times the seconds of a hop: at 44100 Hz and smoothing 0.5 this is 0.046 *
    // 1.26 = 0.059, a factor of about 1.14. With confirmation a steady pitch is accepted just once
    // in confirmFrames frames, so each step may be that much larger.
    maxChange = hop / sampleRate * (20 * std::pow(options.smoothing, 4) + 0.01) * std::max(confirmFrames, 1);
}

void EkPitchDetectorFFT::Process(const float* samples, int count) {
    while (count > 0) {
        const int piece = std::min(count, frameSize - fill);
        std::copy_n(samples, piece, input.begin() + fill);
        fill += piece;
        samples += piece;
        count -= piece;
        if (fill < frameSize) return;
        ProcessFrame();
        // The second half stays as the first half of the next frame. It must be the plain input,
        // which is why the window is applied into another buffer.
        std::copy(input.begin() + hop, input.end(), input.begin());
        fill = frameSize - hop;
    }
}

void EkPitchDetectorFFT::ProcessFrame() {
    MultiplyFloats(windowed.data(), input.data(), window.values.data(), frameSize);
    transform.Forward(windowed.data(), spectrum.data());
    for (size_t k = 0; k < magnitudes.size(); ++k) magnitudes[k] = std::abs(spectrum[k]);
    for (int k = minBin; k < maxBin; ++k) {
        // Phases are stored before any early return below, so that `before` is always exactly one
        // hop old. For 440 Hz at 44100 Hz, which lies at 40.87 bins, bin 41 falls behind by 0.13
        // pi, and 41 - 0.13 gives 40.87 again.
        const double phase = std::arg(spectrum[size_t(k)]), before = std::exchange(phases[size_t(k)], phase);
        // How much further the phase went than that of the bin's own frequency.
        const double ahead = std::remainder(phase - before - k * 2 * pi * hop / frameSize, 2 * pi);
        frequencies[size_t(k)] = (k + ahead * frameSize / hop / (2 * pi)) * sampleRate / frameSize;
    }

    if (PeakAbs(magnitudes.data(), binCount) < binCount * options.levelThreshold) return;
    const int bin = FindFundamental();
    if (bin < 1) return;
    const double frequency = frequencies[size_t(bin)];
    if (frequency < options.minFrequency || frequency > options.maxFrequency) return;

    if (confirmFrames > 0) {
        // The candidate follows every frame, so a glide counts as the same pitch while each step
        // stays within these ratios. With confirmFrames 2, a new pitch is accepted in its third
        // frame.
        const bool isSame = frequency >= 0.8 * candidate && frequency <= 1.25 * candidate;
        candidate = frequency;
        if (!isSame) framesToConfirm = confirmFrames;
        if (!isSame || --framesToConfirm > 0) return;
        framesToConfirm = confirmFrames;
    }
    Accept(frequency);
}

void EkPitchDetectorFFT::Accept(double frequency) {
    // The first pitch is taken as it is: limits around 0 would hold it at 0.
    if (options.smoothing < 1 && pitch >= 1) {
        const double furthest = std::pow(10, maxChange);
        frequency = std::clamp(frequency, pitch / furthest, pitch * furthest);
    }
    pitch = frequency;
}

int EkPitchDetectorFFT::FindStrongest(int first, int end) const {
    return int(std::max_element(strengths.begin() + first, strengths.begin() + end) - strengths.begin());
}

// Sets the slopes of every peak to the lowest value of all.
void EkPitchDetectorFFT::IsolatePeaks() {
    const float lowest = *std::min_element(magnitudes.begin(), magnitudes.end());
    strengths = magnitudes;
    const auto magnitude = [this](int k) { return magnitudes[size_t(k)]; };
    // Magnitudes 1 3 9 4 2 5 become 1 1 9 1 1 5. Comparisons read `magnitudes`, which stays whole,
    // and k moves down the right slope so that the search goes on from its foot.
    for (int k = 1; k < binCount - 1; ++k) {
        if (magnitude(k) <= magnitude(k - 1) || magnitude(k) <= magnitude(k + 1)) continue;
        for (int left = k - 1; left >= 0 && magnitude(left) < magnitude(left + 1); --left)
            strengths[size_t(left)] = lowest;
        while (k + 1 < binCount && magnitude(k + 1) < magnitude(k)) strengths[size_t(++k)] = lowest;
    }
}

int EkPitchDetectorFFT::FindFundamental() {
    if (minBin >= maxBin || PeakAbs(magnitudes.data(), binCount) < 1) return 0;
    IsolatePeaks();
    int bin = FindStrongest(minBin, maxBin);
    const float audible = 0.01f * strengths[size_t(bin)];
    // With the slopes flattened, the flank of the strongest peak doesn't count as a sound of its
    // own here.
    if (bin - 1 > minBin && strengths[size_t(FindStrongest(minBin, bin - 1))] >= audible) {
        // Something sounds below the strongest partial. The fundamental is where the harmonics agree.
        strengths = magnitudes;
        // Afterwards `bin` is the lowest audible bin, and the quieter ones between it and the
        // strongest are 0, so that their harmonics can't lift them.
        for (int k = bin - 1; k >= minBin; --k) {
            if (magnitudes[size_t(k)] >= audible)
                bin = k;
            else
                strengths[size_t(k)] = 0;
        }
        for (int harmonic = 2; harmonic <= 4; ++harmonic)
            for (int k = bin; harmonic * k < binCount; ++k)
                strengths[size_t(k)] *= magnitudes[size_t(harmonic * k)];
        // From bin 512 up, 4 * k is past the last of the 2048 bins. Those products lack factors
        // and can't be compared with the others.
        std::fill(strengths.begin() + std::max(bin, binCount / 4), strengths.end(), 0.0f);
    }
    bin = FindStrongest(bin, maxBin);
    if (bin < 2 * minBin) return bin;
    const int half = bin / 2;
    // An odd bin has no exact half, and a peak may lie one bin off: for 41 this tries 20, 21 and
    // 19.
    for (const int octaveBelow : {half, half + 1, half - 1})
        if (strengths[size_t(octaveBelow)] >= 0.1f * strengths[size_t(bin)]) return octaveBelow;
    return bin;
}
