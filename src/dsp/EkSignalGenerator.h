#pragma once

#include "dsp/EkAudioSampleBuffer.h"
#include "dsp/EkEnvelope.h"
#include "dsp/EkEnvelopeComputer.h"
#include "dsp/EkFFT.h"
#include "dsp/GeneratorShapes.h"
#include "foundation/EkEnumerations.h"
#include "foundation/EkLock.h"
#include "foundation/EkString.h"
#include "foundation/Handover.h"

#include <array>
#include <atomic>
#include <cstdint>
#include <memory>
#include <vector>

class EkXMLItem;
struct EkGeneratorHarmonics;

// What a signal generator's shape is made of. Depths say how much of a layer covers those before it.
struct EkSignalGeneratorSettings {
    static constexpr int maximumSteps = 32, maximumHarmonics = 256, shapeHarmonicCount = 7;

    EkSignalGeneratorSettings();
    // All but the shape position, the steps and the envelope.
    void SetDefaults();
    // Brings everything into its range; what is no number becomes the default.
    void Limit();
    // Changes what the harmonics are computed from: by a random step below an amount of 1, otherwise anew.
    void Randomize(double amount);
    // The settings of the present mode, and nothing of the other one. What a document lacks stays as it is,
    // but for what is usually off. One that can't be read throws, and has changed nothing.
    void Store(const EkStoreContext& context);

    EkSignalGeneratorMode mode{};
    int32_t currentPresetIndex = 0;

    // The normal mode.
    double shapePosition = 5; // 0..15, between whole numbers two base shapes are mixed
    double smoothness = 0;    // 0..1

    double envelopeDepth = 0; // 0..1
    EkEnvelope envelope;

    double stepDepth = 0; // 0..1
    int32_t stepItemCount = 8;
    std::array<float, maximumSteps> stepValues; // -1..1
    std::array<uint8_t, maximumSteps> stepTypes{};
    bool stepBaseLowest = true; // curves begin at -1, not at 0

    bool customSampleEnabled = false;
    double customSampleDepth = 0;                                            // 0..1
    std::vector<float> customSample = std::vector<float>(periodLength, 0.f); // one period

    double phase = 0, skew = 0, fullSkew = 0, halve = 0;      // -1..1
    std::array<double, shapeHarmonicCount> harmonicAmounts{}; // -1..1, of the harmonics 2 to 8 that are added
    std::array<double, shapeHarmonicCount> harmonicPhases{};  // in periods
    bool transformEnable = false, amplitudeTransformEnable = false;
    EkEnvelope transform;          // where in the period each place reads from
    EkEnvelope amplitudeTransform; // what becomes of each value

    // The harmonics mode.
    int32_t harmonicCount = 32;
    std::array<float, maximumHarmonics> magnitudes; // square roots of the amplitudes, 0..1
    std::array<float, maximumHarmonics> phases;     // in periods, 0..1

    // What the harmonics are computed from.
    double harmonicity, slope;           // -1..1
    double fullness, fundamentalMinimum; // 0..1
    uint64_t seed;
    double sampleRatio, samplePosition; // 0..1
    EkString sampleFilePath;
    double sharpen;                           // -1..1
    double noise, clean, compress, harmonize; // 0..1
};

// Magnitudes and phases of one period, as the settings have them.
using EkHarmonicValues = std::array<float, EkSignalGeneratorSettings::maximumHarmonics>;
void TakeApart(const float* period, EkHarmonicValues& magnitudes, EkHarmonicValues& phases);
// The steps of the sequencer as a period, with their values times a depth.
void RenderSteps(const EkSignalGeneratorSettings& settings, float* period, double depth);

// One period of a shape, from which its value at any phase is read.
struct EkWaveTable {
    // At a phase of 0 or more, in periods.
    float GetValue(double phase) const;

    std::array<float, periodLength + 1> values{}; // the last one is the first again
};

// A periodic shape for modulation. Update belongs to one thread at a time; sound may be made from the table
// meanwhile. Single numbers of the settings may be changed by any thread, everything else under the lock.
class EkSignalGenerator {
  public:
    EkSignalGenerator() { Update(); }
    void Assign(const EkSignalGenerator& other);

    EkSignalGeneratorSettings settings;
    EkSynchronizer* lock = nullptr; // the owner's, if it has one
    EkSignalGeneratorSettings GetSettings() const;
    // What the harmonics are computed from besides the settings; channel 0 is heard, all are shown. Null:
    // there is none.
    using Recording = std::shared_ptr<const EkAudioSampleBuffer>;
    Recording GetRecording() const;
    // With the path that the settings keep of it.
    void SetRecording(Recording newRecording, const EkString& path);
    // Computes the harmonics anew, and gives what became of the recording. The table needs an update then.
    EkGeneratorHarmonics AnalyseCustomSample();
    // Makes a layer of the drawn shape from a whole recording. Throws when it is empty.
    void LoadCustomSample(const EkAudioSampleBuffer& sample);
    void StoreSettings(EkXMLItem& element);
    // With the update that follows.
    void LoadSettings(EkXMLItem& element);

    // Computes the table after a change of the settings. Those that are out of range count as limited, but
    // keep what they are.
    void Update();
    // For threads that have no time for that, such as those of parameters: the owner updates it soon.
    void MarkChanged() { changed.store(true, std::memory_order_release); }
    void UpdateIfChanged() {
        if (changed.exchange(false)) Update();
    }
    // Takes one period apart into harmonics and switches to their mode.
    void SetCustomSample(const float* period);

    // For the thread of the settings.
    const EkWaveTable& GetWave() const { return wave; }
    // For the one thread that makes sound, once per block: it never waits and sees no table half made.
    const EkWaveTable& TakeWave() { return published.Take(); }

  private:
    void MixLayers();
    void ApplyOperations();
    void Smooth();
    void MixHarmonics();
    // Each place of the table gets what stands at another position.
    template <class Position> void Rearrange(Position position);

    EkFFT transform{periodLength};
    TransformSamples table = TransformSamples(periodLength), scratch = table;
    TransformSpectrum spectrum = TransformSpectrum(periodLength / 2 + 1), kernelSpectrum = spectrum;
    EkEnvelopeComputer curve;
    Recording recording;
    EkSignalGeneratorSettings used; // a limited copy of the settings
    EkWaveTable wave;
    Handover<EkWaveTable> published;
    std::atomic<bool> changed{false};
};
