/*
 * Compares the crossovers and the oversampling with simpler or differently sized work on the same
 * noise. The recursive crossover is measured in plain second-order sections, the linear-phase one
 * with six bands against itself with one, and oversampling by 8 against oversampling by 7. The
 * objects and their states are made before the timing and kept through it, so each run continues
 * where the one before stopped.
 */
#include "Benchmark.h"

#include "dsp/EkIIRCrossover.h"
#include "dsp/EkLinearPhaseCrossover.h"
#include "dsp/EkProcessingContext.h"
#include "dsp/FlushDenormals.h"

#include <memory>
#include <random>

namespace {

constexpr int frames = 512;

struct Sound {
    Sound() {
        std::mt19937 random(1);
        // Dividing by 2 to the 32nd and taking off a half gives values from -0.5 to 0.5.
        for (auto& channel : samples)
            for (float& sample : channel) sample = float(random()) / 4294967296.0f - 0.5f;
    }
    float samples[2][frames];
};

// One second-order section over both channels, one after the other, as anybody would write it.
class PlainSection {
  public:
    PlainSection() { filter.SetParameters(EkFilterType::LowPass, 0, 1000, 48000, 0.7); }

    void Process(const Sound& sound) {
        const auto [b0, b1, b2, negA1, negA2] =
            std::tie(filter.b0, filter.b1, filter.b2, filter.negA1, filter.negA2);
        for (int channel = 0; channel < 2; ++channel) {
            double first = states[channel][0], second = states[channel][1];
            for (int i = 0; i < frames; ++i) {
                // The section keeps two sums for the next samples instead of old inputs and
                // outputs. The feedback coefficients carry their minus sign already, so they are
                // added below.
                const double x = sound.samples[channel][i], y = b0 * x + first;
                first = (b1 * x + second) + negA1 * y;
                second = b2 * x + negA2 * y;
                output.samples[channel][i] = float(y);
            }
            // Written back so that the next block goes on without a jump.
            states[channel][0] = first;
            states[channel][1] = second;
        }
    }

  private:
    EkAudioFilters::Filter filter;
    double states[2][2] = {};
    Sound output;
};

// In rising order. Six bands have five borders between them, so six is the most that these can
// part.
const double points[] = {80, 300, 1000, 3000, 10000};

const Benchmark crossover("dsp.Crossover", [] {
    FlushDenormals flush;
    const Sound sound;
    PlainSection plain;
    const float* const inputs[] = {sound.samples[0], sound.samples[1]};
    Sound outputs[EkIIRCrossover::MaximumBands];
    float* bands[EkIIRCrossover::MaximumBands][2];
    // Each band gets a stereo pair of its own to write to, so no band overwrites another.
    for (int i = 0; i < EkIIRCrossover::MaximumBands; ++i)
        for (int channel = 0; channel < 2; ++channel) bands[i][channel] = outputs[i].samples[channel];
    for (const auto& [what, count, most] : {std::tuple("three bands to a plain section", 3, 2.5),
                                            std::tuple("six bands to a plain section", 6, 9.0)}) {
        EkIIRCrossover split;
        split.Design(count, points, 48000, EkCrossoverType::Slope24);
        // The state is separate from the design and must outlast all runs, since every call
        // continues from it.
        const auto state = std::make_unique<EkIIRCrossover::State>();
        Compare(
            what, most, [&] { split.Process(*state, inputs, bands, frames); }, [&] { plain.Process(sound); });
    }
});

const Benchmark linearPhaseCrossover("dsp.LinearPhaseCrossover", [] {
    const Sound sound;
    Sound outputs[EkIIRCrossover::MaximumBands];
    const float* const inputs[] = {sound.samples[0], sound.samples[1]};
    float* bands[EkIIRCrossover::MaximumBands][2];
    for (int i = 0; i < EkIIRCrossover::MaximumBands; ++i)
        for (int c = 0; c < 2; ++c) bands[i][c] = outputs[i].samples[c];
    EkLinearPhaseCrossover six(6, points, 48000, false), one(1, points, 48000, false);
    EkLinearPhaseCrossover::State sixState, oneState;
    // Each state is prepared by the crossover it will be used with, before the first Process.
    six.Prepare(sixState);
    one.Prepare(oneState);
    // Six filters apart would need six times as long: the sound is transformed once.
    Compare(
        "six bands to one", 5, [&] { six.Process(sixState, inputs, bands, frames); },
        [&] { one.Process(oneState, inputs, bands, frames); });
});

const Benchmark oversampling("dsp.Oversampling", [] {
    const Sound sound;
    const float* const inputs[] = {sound.samples[0], sound.samples[1]};
    Sound output;
    float* const outputs[] = {output.samples[0], output.samples[1]};
    EkProcessingContext eight, seven;
    // Apart from the factor both are configured alike. 512 frames become 4,096 here and 3,584
    // below, so factor 8 has to be faster although it makes a seventh more samples.
    eight.Configure({48000, 8, true, 2, frames});
    seven.Configure({48000, 7, true, 2, frames});
    // Up and straight down again, with nothing done at the high rate, so only the conversion is
    // timed.
    const auto run = [&](EkProcessingContext& context) {
        context.Upsample(inputs, frames);
        context.Downsample(outputs, frames);
    };
    // Powers of two transform one side at the low rate.
    Compare(
        "factor 8 to factor 7", 0.9, [&] { run(eight); }, [&] { run(seven); });
});

} // namespace
