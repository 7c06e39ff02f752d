#pragma once

#include "dsp/EkFFT.h"
#include "dsp/FIRDesign.h"

#include <vector>

// Hears the pitch of one voice or instrument, from 50 to 2000 Hz:
//
//     EkPitchDetectorFFT detector(sampleRate);
//     detector.Process(samples, count);
//     const double frequency = detector.GetPitch();
//
// Frames of 4096 samples overlap by half. The bin of the fundamental is found by its harmonics; how far its
// phase moved since the last frame gives the exact frequency.
class EkPitchDetectorFFT {
  public:
    struct Options {
        double minFrequency = 50, maxFrequency = 2000; // Hz; others are ignored
        double levelThreshold = -1;                    // of the strongest partial, 0..1; none when negative
        double confirmTime = 0;                        // seconds for which a new pitch has to stay
        double smoothing = 1;                          // 0..1, how fast the pitch may move; 1 is at once
    };
    explicit EkPitchDetectorFFT(double sampleRate) : EkPitchDetectorFFT(sampleRate, Options()) {}
    EkPitchDetectorFFT(double sampleRate, const Options& options);

    void Process(const float* samples, int count);
    // In Hz; 0 as long as none was heard.
    double GetPitch() const { return pitch; }

  private:
    static constexpr int frameSize = 4096, hop = frameSize / 2, binCount = frameSize / 2;

    void ProcessFrame();
    // 0 when there is none.
    int FindFundamental();
    void IsolatePeaks();
    int FindStrongest(int first, int end) const;
    void Accept(double frequency);

    Options options;
    double sampleRate;
    int minBin, maxBin; // where the fundamental is looked for, the last one excluded
    int confirmFrames;
    double maxChange; // of the pitch, in decades a frame

    EkFFT transform{frameSize};
    EkSignalWindow window{frameSize, EkSignalWindowType::Hann};
    TransformSamples input = TransformSamples(frameSize), windowed = input;
    TransformSpectrum spectrum = TransformSpectrum(frameSize / 2 + 1);
    int fill = 0;
    std::vector<float> magnitudes = std::vector<float>(binCount), strengths = magnitudes;
    std::vector<double> phases = std::vector<double>(binCount), frequencies = phases;

    double pitch = 0, candidate = 0;
    int framesToConfirm = 0;
};
