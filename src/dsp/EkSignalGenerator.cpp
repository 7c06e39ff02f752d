/*
 * Computes one period of a modulation shape from its settings. Update copies the settings under
 * the lock, limits the copy and fills the table from it, either by mixing layers and bending the
 * result or by an inverse transform of harmonics; then it publishes the finished wave for the
 * sound thread. The steps share members, with the table as the result so far and scratch as a
 * buffer they overwrite, so two updates must not overlap. Some methods that change the settings
 * leave the update to their caller.
 */
#include "dsp/EkSignalGenerator.h"

#include "dsp/FloatKernels.h"
#include "dsp/GeneratorHarmonics.h"
#include "foundation/EkException.h"
#include "foundation/RandomState.h"
#include "foundation/Rounding.h"
#include "foundation/Translate.h"
#include "io/EkStoreContext.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr double pi = std::numbers::pi;
constexpr int last = periodLength - 1;

// Infinities and NaN become the missing value, not the nearest bound: an infinite slope turns into
// 0, an infinite shape position into 5.
template <class Number> void LimitNumber(Number& number, double lowest, double highest, double missing = 0) {
    number = Number(std::isfinite(number) ? ClampNumber(number, lowest, highest) : missing);
}

// A layer that is nearly absent or nearly alone is quite so.
double GetLayerDepth(double depth) { return depth < 0.00001 ? 0 : depth >= 0.99999 ? 1 : depth; }

// Between two neighbours; the table goes on as it began.
float ReadPeriod(const TransformSamples& table, double position) {
    const double below = std::floor(position);
    // Positions below 0 wrap rightly only while periodLength is a power of two: -1 becomes the
    // largest unsigned number, whose remainder is then periodLength - 1.
    const auto index = size_t(int64_t(below));
    const auto fraction = float(position - below);
    return table[index % periodLength] * (1 - fraction) + table[(index + 1) % periodLength] * fraction;
}

EkEnvelope MakeDiagonal(double lowest) {
    EkEnvelope envelope;
    envelope.minX = envelope.minY = lowest;
    envelope.AddPointPair(lowest, 1);
    return envelope;
}

} // namespace

EkSignalGeneratorSettings::EkSignalGeneratorSettings()
    : transform(MakeDiagonal(0)), amplitudeTransform(MakeDiagonal(-1)) {
    for (size_t i = 0; i < stepValues.size(); ++i) stepValues[i] = i % 2 ? -1 : 1;
    envelope.minY = -1;
    const std::pair<double, double> triangle[] = {{0, 0}, {0.25, 1}, {0.75, -1}, {1, 0}};
    for (const auto& [x, y] : triangle) {
        EkEnvelopePoint& point = envelope.points.emplace_back();
        point.x = x;
        point.y = y;
        // The points at both ends of the triangle are pinned, which keeps the period closed at 0.
        if (y == 0) point.flags |= EkEnvelopePoint::FixedX | EkEnvelopePoint::FixedY;
    }
    // Gives the first values to the members that have no initializer, such as the seed, the slope
    // and the magnitudes.
    SetDefaults();
}

void EkSignalGeneratorSettings::SetDefaults() {
    mode = EkSignalGeneratorMode::Normal;
    smoothness = envelopeDepth = stepDepth = customSampleDepth = 0;
    stepBaseLowest = true;
    customSampleEnabled = false;
    phase = skew = fullSkew = halve = 0;
    harmonicAmounts = harmonicPhases = {};
    transformEnable = amplitudeTransformEnable = false;

    harmonicCount = 32;
    // Sets the first magnitude to 1 and the others to 0, so the harmonics mode starts as a plain
    // sine.
    magnitudes = {1};
    phases = {};
    harmonicity = fullness = 0.5;
    slope = -0.5;
    fundamentalMinimum = 0.75;
    seed = DrawRandomSeed();
    sampleRatio = 1;
    samplePosition = 0.2;
    sampleFilePath.Clear();
    sharpen = noise = clean = compress = harmonize = 0;
}

void EkSignalGeneratorSettings::Limit() {
    if (mode != EkSignalGeneratorMode::Harmonics) mode = EkSignalGeneratorMode::Normal;
    LimitNumber(shapePosition, 0, baseShapeCount - 1, 5);
    for (double* share :
         {&smoothness, &envelopeDepth, &stepDepth, &customSampleDepth, &fullness, &fundamentalMinimum,
          &sampleRatio, &samplePosition, &noise, &clean, &compress, &harmonize})
        LimitNumber(*share, 0, 1);
    for (double* amount : {&phase, &skew, &fullSkew, &halve, &harmonicity, &slope, &sharpen})
        LimitNumber(*amount, -1, 1);
    for (double& amount : harmonicAmounts) LimitNumber(amount, -1, 1);
    for (double& turn : harmonicPhases)
        if (!(std::abs(turn) <= 1)) turn = std::isfinite(turn) ? std::fmod(turn, 1) : 0;
    stepItemCount = std::clamp(stepItemCount, 1, maximumSteps);
    for (float& value : stepValues) LimitNumber(value, -1, 1);
    for (uint8_t& type : stepTypes) type = std::min<uint8_t>(type, stepCurveCount - 1);
    // MixLayers reads a whole period from this, whatever length was loaded.
    customSample.resize(periodLength);
    for (float& sample : customSample) LimitNumber(sample, -1000, 1000);
    harmonicCount = std::clamp(harmonicCount, 0, maximumHarmonics);
    for (auto* values : {&magnitudes, &phases})
        for (float& value : *values) LimitNumber(value, 0, 1);
}

void EkSignalGeneratorSettings::Randomize(double amount) {
    double* const upToOne[] = {&noise, &clean, &compress, &harmonize, &sampleRatio};
    if (amount < 1) {
        const auto move = [&](double& value, double lowest) {
            // A draw of 16383 leaves the value where it is, and a draw of 0 lowers it by nearly
            // the whole amount. The seed keeps its value in this branch.
            value = ClampNumber(value + (double(DrawRandomBits()) - 16383) / 16384 * amount, lowest, 1);
        };
        move(harmonicity, -1);
        move(slope, -1);
        move(fullness, 0);
        move(fundamentalMinimum, 0);
        move(sharpen, -1);
        for (double* value : upToOne) move(*value, 0);
        return;
    }
    // The root favours high values and the square below low ones: a draw of 0.25 gives a
    // harmonicity of 0, a draw of 0.5 a slope of -0.5.
    harmonicity = 2 * std::sqrt(DrawRandomFraction()) - 1;
    slope = 2 * std::pow(DrawRandomFraction(), 2) - 1;
    fullness = DrawRandomFraction();
    fundamentalMinimum = std::sqrt(DrawRandomFraction());
    seed = DrawRandomSeed();
    // Half of these are off.
    const auto drawOrNothing = [] { return DrawRandomFraction() <= 0.5 ? DrawRandomFraction() : 0; };
    sharpen = 2 * drawOrNothing() - 1;
    for (double* value : upToOne) *value = drawOrNothing();
}

float EkWaveTable::GetValue(double phase) const {
    const double position = phase * periodLength, below = std::floor(position);
    const auto index = size_t(int64_t(below)) % periodLength;
    const auto fraction = float(position - below);
    // The next index needs no wrapping, because the table ends with a copy of its first value. A
    // phase of 1.25 reads the same place as 0.25.
    return values[index] * (1 - fraction) + values[index + 1] * fraction;
}

EkSignalGeneratorSettings EkSignalGenerator::GetSettings() const {
    const EkSynchronizerGuard guard(lock);
    return settings;
}

EkSignalGenerator::Recording EkSignalGenerator::GetRecording() const {
    const EkSynchronizerGuard guard(lock);
    return recording;
}

void EkSignalGenerator::SetRecording(Recording newRecording, const EkString& path) {
    // The recording and its path change under one lock, so that nobody who holds it sees one
    // without the other.
    const EkSynchronizerGuard guard(lock);
    recording = std::move(newRecording);
    settings.sampleFilePath = path;
}

void EkSignalGenerator::Assign(const EkSignalGenerator& other) {
    settings = other.settings;
    Update();
}

void EkSignalGenerator::Update() {
    {
        // The lock is held for the copy alone; the long computation below works on used and keeps
        // no other thread waiting.
        const EkSynchronizerGuard guard(lock);
        used = settings;
    }
    used.Limit();
    if (used.mode == EkSignalGeneratorMode::Harmonics)
        MixHarmonics();
    else {
        MixLayers();
        ApplyOperations();
    }
    std::copy(table.begin(), table.end(), wave.values.begin());
    // GetValue reads this extra entry between the last place and the first.
    wave.values.back() = wave.values.front();
    published.GetDraft() = wave;
    published.Publish();
}

void RenderSteps(const EkSignalGeneratorSettings& settings, float* period, double depth) {
    const int count = std::clamp(settings.stepItemCount, 1, settings.maximumSteps);
    for (int step = 0, start = 0; step < count; ++step) {
        // Each step starts where the one before ended and the last ends at periodLength, so
        // rounding leaves no gap. A period of 1000 in 3 steps would be cut at 333 and 666.
        const int end = periodLength * (step + 1) / count, length = end - start;
        const float value = settings.stepValues[size_t(step)] * float(depth);
        const int type = settings.stepTypes[size_t(step)];
        const EkStepCurve& shape = GetStepCurve(type);
        for (int k = 0; k < length; ++k) {
            const float part = shape[size_t(1024 * k / length)];
            // With a value of 0.5, a curve that goes from 0 to 1 runs from -1 to 0.5 in the first
            // case and from 0 to 0.5 in the second. Type 0 takes the second in either setting.
            period[start + k] = settings.stepBaseLowest && type != 0 ? (value + 1) * part - 1 : value * part;
        }
        start = end;
    }
}

void EkSignalGenerator::MixLayers() {
    const auto cover = [this](double depth, const float* layer, double share) {
        MixFloats(table.data(), table.data(), float(1 - depth), layer, float(share), periodLength);
    };
    // Stops at the last shape but one, so that shape + 1 exists. Position 5.25 mixes 0.75 of shape
    // 5 with 0.25 of shape 6; the highest position gives next = 1 and thus the last shape alone.
    const int shape = std::min(int(used.shapePosition), baseShapeCount - 2);
    const auto next = float(used.shapePosition - shape);
    MixFloats(table.data(), GetBaseShape(shape).data(), 1 - next, GetBaseShape(shape + 1).data(), next,
              periodLength);

    const double envelopeDepth = GetLayerDepth(used.envelopeDepth);
    const double stepDepth = GetLayerDepth(used.stepDepth);
    const double sampleDepth = used.customSampleEnabled ? GetLayerDepth(used.customSampleDepth) : 0;
    if (envelopeDepth > 0) {
        curve.BuildItems(used.envelope);
        curve.RenderFloat(scratch.data(), 0, 1.0 / periodLength, periodLength);
        cover(envelopeDepth, scratch.data(), envelopeDepth);
    }
    if (stepDepth > 0) {
        // The steps are scaled by their depth already; that it counts twice over most layers is how stored
        // shapes were made.
        RenderSteps(used, scratch.data(), used.stepDepth);
        // At a step depth of 0.5, a step of value 1 whose curve is at 1 adds 0.25. It adds 0.5
        // when the envelope covers everything and no sample layer follows. The test against
        // exactly 1 works because GetLayerDepth rounds depths that are nearly 1.
        cover(stepDepth, scratch.data(), envelopeDepth == 1 && sampleDepth == 0 ? 1 : stepDepth);
    }
    if (sampleDepth > 0) cover(sampleDepth, used.customSample.data(), sampleDepth);
}

template <class Position> void EkSignalGenerator::Rearrange(Position position) {
    // Positions may lie before or after the place being written, so reading needs an untouched
    // copy.
    scratch = table;
    for (int i = 0; i < periodLength; ++i) table[size_t(i)] = ReadPeriod(scratch, position(i));
}

// Each operation bends what the one before it left, so their order is part of the shape. Those
// that are at zero or switched off are skipped.
void EkSignalGenerator::ApplyOperations() {
    const EkSignalGeneratorSettings& s = used;
    if (const auto shift = int(RoundHalfUp(s.phase * periodLength))) {
        // Reading from an earlier place moves the shape later: a phase of 0.25 delays it by a
        // quarter of the period.
        Rearrange([=](int i) { return i - shift; });
    }
    if (s.skew != 0) {
        // A cubic from corner to corner, with this slope at both ends.
        const double slope = std::pow(3, s.skew);
        Rearrange([=](int i) {
            const double t = double(i) / last;
            return last * t * (slope + t * (3 - 3 * slope + t * (2 * slope - 2)));
        });
    }
    if (s.fullSkew != 0) {
        // At a full skew of 1 the power is 10, so the middle of the period reads from 0.5^10,
        // about 0.001, and the start of the shape fills most of it. At -1 the middle reads from
        // about 0.999.
        const double power = std::pow(10, std::abs(s.fullSkew));
        Rearrange([&](int i) {
            const double t = double(i) / last;
            return last * (s.fullSkew > 0 ? std::pow(t, power) : 1 - std::pow(1 - t, power));
        });
    }
    if (const int longer = int(s.halve * 4094)) {
        // The first half takes so much more room, the second as much less.
        const int half = periodLength / 2, border = half + longer;
        Rearrange([=](int i) {
            return i < border ? i * (half - 1.0) / (border - 1)
                              : half + (i - border) * (half - 1.0) / (last - border);
        });
    }
    // The harmonics are read from this copy, so that each is made of the shape itself and not of
    // the sum so far.
    scratch = table;
    for (int h = 2; h < 2 + s.shapeHarmonicCount; ++h) {
        const auto amount = float(s.harmonicAmounts[size_t(h - 2)]);
        const double start = s.harmonicPhases[size_t(h - 2)] * periodLength;
        if (amount == 0) continue;
        for (int i = 0; i < periodLength; ++i)
            table[size_t(i)] += amount * ReadPeriod(scratch, start + h * i);
    }
    if (s.transformEnable) {
        curve.BuildItems(s.transform);
        Rearrange([&](int i) { return periodLength * curve.GetValue(double(i) / last); });
    }
    if (s.smoothness > 0) Smooth();
    // A peak of 0.5 is doubled. The floor of 0.1 limits the gain to 10, so a peak of 0.05 only
    // reaches 0.5 and silence causes no division by zero. This comes before the amplitude
    // transform, whose curve starts at -1.
    ScaleFloats(table.data(), periodLength, 1 / std::max(PeakAbs(table.data(), periodLength), 0.1f));
    if (s.amplitudeTransformEnable) {
        curve.BuildItems(s.amplitudeTransform);
        for (float& value : table) value = float(curve.GetValue(value));
    }
}

// A circular convolution with a Gaussian bell.
void EkSignalGenerator::Smooth() {
    const double width = 256 * used.smoothness;
    std::fill(scratch.begin(), scratch.end(), 0.0f);
    double sum = scratch[0] = 1;
    for (int k = 1; k <= int(std::ceil(width)); ++k) {
        const double value = std::exp(-std::pow(2 * k / width, 2));
        // The bell is centred on place 0 and its left half wraps to the end of the buffer, so that
        // the convolution does not shift the shape. At a smoothness of 0.5 it reaches 128 places
        // to each side, where it has fallen to e^-4, about 0.018.
        scratch[size_t(k)] = scratch[size_t(periodLength - k)] = float(value);
        sum += 2 * value;
    }
    transform.Forward(scratch.data(), kernelSpectrum.data());
    transform.Forward(table.data(), spectrum.data());
    // The bell is symmetric, so its spectrum is real.
    const auto scale = float(1 / (sum * periodLength));
    for (size_t i = 0; i < spectrum.size(); ++i) spectrum[i] *= kernelSpectrum[i].real() * scale;
    transform.Inverse(spectrum.data(), table.data());
}

void EkSignalGenerator::MixHarmonics() {
    std::fill(spectrum.begin(), spectrum.end(), 0.0f);
    for (size_t h = 0; h < size_t(used.harmonicCount); ++h) {
        const double amplitude = used.magnitudes[h] * used.magnitudes[h];
        // Bin 0 stays empty, so the shape has no constant part. A magnitude of 0.5 gives an
        // amplitude of 0.25, and the quarter turn makes phase 0 a sine. Harmonics beyond
        // harmonicCount stay silent.
        spectrum[h + 1] = std::polar(amplitude, 2 * pi * used.phases[h] - pi / 2);
    }
    transform.Inverse(spectrum.data(), table.data());
    const float peak = PeakAbs(table.data(), periodLength);
    // Without harmonics the table is silent and must not be divided by its peak.
    if (peak > 1e-10f) ScaleFloats(table.data(), periodLength, 1 / peak);
}

void EkSignalGenerator::SetCustomSample(const float* period) {
    {
        const EkSynchronizerGuard guard(lock);
        TakeApart(period, settings.magnitudes, settings.phases);
        settings.mode = EkSignalGeneratorMode::Harmonics;
    }
    // Update takes the lock itself, so it is called after the guard has ended.
    Update();
}

void TakeApart(const float* period, EkHarmonicValues& magnitudes, EkHarmonicValues& phases) {
    const EkFFT transform(periodLength);
    TransformSamples samples(period, period + periodLength);
    TransformSpectrum spectrum(size_t(transform.GetBinCount()));
    transform.Forward(samples.data(), spectrum.data());
    for (size_t h = 0; h < magnitudes.size(); ++h) magnitudes[h] = std::sqrt(std::abs(spectrum[h + 1]));
    const auto [lowest, highest] = std::minmax_element(magnitudes.begin(), magnitudes.end());
    const float offset = *lowest, range = *highest - offset;
    for (size_t h = 0; h < magnitudes.size(); ++h) {
        // Stretches the roots to 0..1: between a lowest of 2 and a highest of 10, a 4 becomes
        // 0.25. When all are equal, as with silence, there is no range to divide by.
        if (range >= 1e-20f) magnitudes[h] = (magnitudes[h] - offset) / range;
        // Undoes the quarter turn of MixHarmonics: an angle of 0 gives 0.25, which leads back to 0
        // there. Rounding can put a phase of 0 just below a full turn, so the next line takes that
        // as 0, along with the phases of harmonics that are nearly absent.
        const double turn = std::fmod(2.5 * pi + std::arg(spectrum[h + 1]), 2 * pi) / (2 * pi);
        phases[h] = magnitudes[h] > 0.001f && turn < 0.99999 ? float(turn) : 0;
    }
}

EkGeneratorHarmonics EkSignalGenerator::AnalyseCustomSample() {
    // Runs without the lock on copies. The temporary pointer keeps the recording alive until the
    // call returns, even if SetRecording replaces it meanwhile.
    EkGeneratorHarmonics harmonics = ComputeHarmonics(GetSettings(), GetRecording().get());
    const EkSynchronizerGuard guard(lock);
    settings.magnitudes = harmonics.magnitudes;
    settings.phases = harmonics.phases;
    return harmonics;
}

void EkSignalGenerator::LoadCustomSample(const EkAudioSampleBuffer& sample) {
    const int64_t frames = sample.GetFrameCount();
    if (frames < 1) throw EkException(Translate(u"Specified sample is empty"));
    std::vector<float> period(periodLength);
    for (int64_t k = 0; k < periodLength; ++k)
        period[size_t(k)] = sample.channels[0][size_t(k * frames / periodLength)];
    const float peak = PeakAbs(period.data(), periodLength);
    if (peak > 1e-8f) ScaleFloats(period.data(), periodLength, 1 / peak);
    const EkSynchronizerGuard guard(lock);
    settings.customSample = std::move(period);
    // The layer is heard only at a customSampleDepth above 0, which stays as it was, and after an
    // Update by the caller.
    settings.customSampleEnabled = true;
}

void EkSignalGenerator::StoreSettings(EkXMLItem& element) {
    GetSettings().Store(EkStoreContext::Saving(element));
}

void EkSignalGenerator::LoadSettings(EkXMLItem& element) {
    // Reading goes into a copy, so an exception leaves before the settings or the recording are
    // touched.
    EkSignalGeneratorSettings loaded = GetSettings();
    loaded.Store(EkStoreContext::Loading(element));
    {
        const EkSynchronizerGuard guard(lock);
        // Has to be compared before the move below replaces the old path. With the same path the
        // recording is kept.
        if (loaded.sampleFilePath != settings.sampleFilePath) recording.reset(); // it belongs to the old path
        settings = std::move(loaded);
    }
    Update();
}
