/*
 * Turns generator settings and an optional recording into magnitudes and phases of harmonics.
 * ComputeHarmonics first lets TakePeriod cut one period out of the recording and has it taken
 * apart into harmonics. MixTimbre then blends in a timbre drawn from the seed, the loudest
 * harmonic is scaled to 1, and PostProcess shapes the magnitudes. One RandomSeries serves both the
 * timbre and the noise, so the order and number of draws are part of the result: an added draw
 * changes what existing seeds sound like.
 */
#include "dsp/GeneratorHarmonics.h"

#include "dsp/EkPitchDetectorFFT.h"
#include "dsp/FloatKernels.h"
#include "foundation/EkFormatter.h"
#include "foundation/Rounding.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int harmonicCount = EkSignalGeneratorSettings::maximumHarmonics;
constexpr double least = 0.00001; // amounts below it do nothing

class RandomSeries {
  public:
    // Unsigned arithmetic wraps around at 64 bits, here and in Draw, which keeps the series well
    // defined for every seed.
    explicit RandomSeries(uint64_t seed) : state((seed + 1) * (seed * 0xABCDEF12)) {}
    // 0 to 1.
    double Draw() {
        state = state * 214013 + 2531011;
        return double(state) * 0x1p-64;
    }

  private:
    uint64_t state;
};

// A period of the recording at the place that the settings name. False when none was found; the text says
// why.
bool TakePeriod(const EkSignalGeneratorSettings& settings, const EkAudioSampleBuffer* recording,
                EkGeneratorHarmonics& result) {
    const int64_t frames = recording ? recording->GetFrameCount() : 0;
    if (frames < periodLength) {
        result.text = Translate(u"Sample not loaded or too short.");
        return false;
    }
    const float* const samples = recording->channels[0].data();
    const double rate = recording->sampleRate;
    // Leaves two period lengths behind the start where the recording is long enough: one to look
    // for the beginning, one for the period itself.
    const int64_t start = std::clamp<int64_t>(int64_t(settings.samplePosition * double(frames)), 0,
                                              std::max<int64_t>(frames - 2 * periodLength, 0));
    EkPitchDetectorFFT::Options options;
    options.minFrequency = 20;
    EkPitchDetectorFFT detector(rate, options);
    // The detector hears up to a second, and less near the end of the recording.
    const int64_t heard =
        std::max<int64_t>(std::min(int64_t(RoundHalfUp(rate)), frames - start), periodLength);
    detector.Process(samples + start, int(std::min(heard, frames - start)));
    const double pitch = detector.GetPitch();
    // Written as a negation so that a NaN is refused as well.
    if (!(pitch > 10)) {
        result.text = Translate(u"Unable to detect sample pitch.");
        return false;
    }

    const auto crosses = [&](int64_t i) {
        return i >= 1 && i < frames && samples[i - 1] < 0 && samples[i] >= 0;
    };
    // The period begins where the signal rises through zero. Without such a place, `begin` stops a
    // period length after the start, which may be the end of the recording; the length check below
    // catches that.
    int64_t begin = start + 1;
    while (begin < start + periodLength && !crosses(begin)) ++begin;
    const int expected = std::min(int(rate / pitch), periodLength);
    // Starts a little early, as the detected pitch is not exact. For 441 Hz at 44100 Hz, 100
    // samples are expected and the search starts at 98; a crossing at 100 gives a length of 101.
    int end = std::max(expected - 2, 0);
    while (end < periodLength && !crosses(begin + end)) ++end;
    // With the first sample of the next period.
    const int length = int(std::min<int64_t>(std::min(end + 1, periodLength), frames - begin));
    if (length < 2) {
        result.text = Translate(u"Unable to detect sample pitch.");
        return false;
    }
    result.period.assign(samples + begin, samples + begin + length);
    // Makes room first, because the stretching works in place.
    result.period.resize(periodLength);
    ResampleLinearInPlace(result.period.data(), length, periodLength);
    result.sampleRate = rate;
    result.text = FormatText(
        Translate(u"Sample analyzed successfuly.\nDetected pitch {0}Hz, length of a period {1} samples"),
        pitch, length);
    return true;
}

// How well a harmonic fits the ear: one weight for each semitone above an octave, less between them.
double GetConsonance(int harmonic) {
    constexpr double weights[] = {1, 0.1, 0.6, 0.3, 0.3, 0.5, 0.15, 0.8, 0.15, 0.4, 0.45, 0.2};
    // Harmonic 3 lies 19.02 semitones up, close to 19, and gets nearly the whole weight of 0.8 at
    // index 7. Harmonic 7 lies at 33.69, so its 0.45 drops to about 0.06. Half a semitone off,
    // nothing is left.
    const double semitones = 12 * std::log2(harmonic);
    const double nearest = std::floor(semitones + 0.5), off = 2 * (semitones - nearest);
    return std::max(0.0, weights[int(nearest) % 12] - off * off);
}

double ApplyHarmonicity(double consonance, double harmonicity) {
    // The four pieces meet: 0.5 gives the consonance itself, 0 gives 1 for every harmonic, and
    // -0.5 gives 1 - consonance. Further out, powers up to 5 at 1 and -1 sharpen the choice.
    if (harmonicity >= 0.5) return std::pow(consonance, (harmonicity - 0.5) * 8 + 1);
    if (harmonicity >= 0) return 1 - 2 * harmonicity + 2 * harmonicity * consonance;
    if (harmonicity > -0.5) return 1 + 2 * harmonicity * consonance;
    return std::pow(1 - consonance, (-harmonicity - 0.5) * 8 + 1);
}

// `share` of the drawn timbre in what is there already.
void MixTimbre(const EkSignalGeneratorSettings& s, double share, RandomSeries& random,
               EkGeneratorHarmonics& result) {
    // Fullness sets how many harmonics sound. At 1 the level is the draw itself; at 0 the range is
    // -1000..201, so after clamping only draws above 0.83 sound, nearly all of them at full level.
    const double rarity = std::pow(1 - s.fullness, 10), lowest = -1000 * rarity, highest = 200 * rarity + 1;
    const double steepness = 10 * s.slope * s.slope;
    std::array<float, harmonicCount> drawn;
    drawn[0] = float(s.fundamentalMinimum + random.Draw() * (1 - s.fundamentalMinimum));
    // The fundamental's drawn phase is 0, so its own phase only shrinks.
    result.phases[0] *= float(1 - share);
    for (int i = 1; i < harmonicCount; ++i) {
        float& phase = result.phases[size_t(i)];
        phase = float((1 - share) * phase + share * random.Draw());
        const double fit = ApplyHarmonicity(GetConsonance(i + 1), s.harmonicity), r = random.Draw();
        const double level = std::clamp((1 - r) * lowest + r * highest, 0.0, 1.0);
        // A positive slope favours high harmonics, a negative one low harmonics. At 0 the exponent
        // is 0 and the place doesn't matter.
        const double place = s.slope >= 0 ? i / 256.0 : 1 - i / 256.0;
        drawn[size_t(i)] = float(std::pow(place, steepness) * level * fit);
    }
    MixFloats(result.magnitudes.data(), result.magnitudes.data(), float(1 - share), drawn.data(),
              float(share), harmonicCount);
}

void PostProcess(const EkSignalGeneratorSettings& s, RandomSeries& random,
                 std::array<float, harmonicCount>& magnitudes) {
    if (s.sharpen != 0) {
        // An amount of 0.5 squares the values, so 0.5 becomes 0.25; a negative amount lifts them.
        const double power = std::pow(4, s.sharpen);
        for (float& value : magnitudes) value = float(std::pow(value, power));
    }
    if (s.noise > least)
        for (size_t k = 1; k < magnitudes.size(); ++k)
            magnitudes[k] = float(std::clamp(magnitudes[k] + s.noise * (2 * random.Draw() - 1), 0.0, 1.0));
    if (s.clean > least) {
        // Values from 0.9 to 1 times the limit fade in instead of jumping. With a limit of 0.5 the
        // gain is 10, and 0.47 becomes 0.2, while 0.5 stays.
        const auto limit = float(s.clean), lowest = 0.9f * limit, gain = limit / (limit - lowest);
        for (float& value : magnitudes)
            if (value < limit) value = value < lowest ? 0 : (value - lowest) * gain;
    }
    if (s.compress > least) {
        // Two straight lines through 0, (knee, 1 - knee) and 1. An amount of 1 puts the knee at
        // 0.001 and lifts that level to 0.999; the factor 0.499 keeps the knee off 0, which is
        // divided by.
        const auto knee = float(0.5 - 0.499 * s.compress);
        for (float& value : magnitudes)
            value = value < knee ? value * (1 - knee) / knee : 1 - knee + (value - knee) * knee / (1 - knee);
    }
    if (s.harmonize > least)
        // Downwards, so that each passes on its own level to the octaves above it.
        for (int k = harmonicCount / 2 - 1; k >= 0; --k) {
            // Index k is harmonic k + 1. At an amount of 0.5, a fundamental of 1 adds 0.5 to
            // harmonic 2, 0.25 to harmonic 4 and 0.125 to harmonic 8.
            float level = magnitudes[size_t(k)];
            for (int octave = 2 * (k + 1); octave <= harmonicCount && level >= least; octave *= 2) {
                level *= float(s.harmonize);
                magnitudes[size_t(octave - 1)] += level;
            }
        }
    ClampFloats(magnitudes.data(), harmonicCount, 0, 1);
}

} // namespace

EkGeneratorHarmonics ComputeHarmonics(const EkSignalGeneratorSettings& settings,
                                      const EkAudioSampleBuffer* recording) {
    EkGeneratorHarmonics result{settings.magnitudes, settings.phases, {}, 0, {}};
    // Without a usable period the drawn timbre replaces the magnitudes and phases from the
    // settings completely.
    double share = 1;
    if (TakePeriod(settings, recording, result)) {
        TakeApart(result.period.data(), result.magnitudes, result.phases);
        share = 1 - settings.sampleRatio;
    }
    RandomSeries random(settings.seed);
    if (share > 0) MixTimbre(settings, share, random, result);
    const float peak = MaxFloats(result.magnitudes.data(), harmonicCount);
    // PostProcess has limits that are meant for a peak of 1, so the scaling comes before it.
    // Silence is left alone rather than divided by 0.
    if (peak > 1e-10f) ScaleFloats(result.magnitudes.data(), harmonicCount, 1 / peak);
    PostProcess(settings, random, result.magnitudes);
    return result;
}
