/*
 * Divides blocks of sound into bands. Design only notes the wanted recursive filters: new
 * frequencies are approached by Glide during Process, while other changes keep the old filters in
 * `previous` for FadeIn to blend out over the next block. Filters of linear phase, once exchanged
 * in, replace all of this. `jumps` is set by Reset and Rest, makes the next design count at once
 * and is cleared by each Process.
 */
#include "effect/BandSplit.h"

#include "dsp/FloatKernels.h"

#include <algorithm>

namespace {
constexpr int piece = 64; // frames that fade at once
}

BandSplit::LinearPhase::LinearPhase(const Settings& settings)
    : crossover(settings.bandCount, settings.frequencies, settings.sampleRate, settings.crossover.fixedQ) {
    crossover.Prepare(state);
}

void BandSplit::Design(const Settings& settings) {
    wanted = settings;
    const bool glides = !jumps && present.bandCount == wanted.bandCount &&
                        present.sampleRate == wanted.sampleRate && present.crossover == wanted.crossover;
    if (glides) return;
    // When a fade is still waiting for its block, `previous` already has the filters that were
    // last heard. Copying again would replace them with ones that never sounded.
    if (!jumps && !fading) {
        previous = recursive;
        fading = true;
    }
    present = wanted;
    Redesign();
}

void BandSplit::Redesign() {
    recursive.crossover.Design(present.bandCount, present.frequencies, present.sampleRate,
                               present.crossover.type);
    ++design;
}

bool BandSplit::Glide(int frames) {
    if (std::equal(wanted.frequencies, std::end(wanted.frequencies), present.frequencies)) return false;
    // Near the top of the range a filter changes more within an octave.
    constexpr double octavesPerSecond = 20, widthsPerSecond = 2; // the latter are half the sampling rate
    // For 16 frames at 48 kHz the factor is about 1.0046 and the width 16 Hz: 1000 Hz may move by
    // 4.6 Hz, but 10000 Hz by 16 instead of 46.
    const double factor = std::exp2(octavesPerSecond * frames / present.sampleRate),
                 width = widthsPerSecond * frames / 2;
    for (int i = 0; i < MaximumBands - 1; ++i) {
        double& frequency = present.frequencies[i];
        const double rise = std::min(frequency * (factor - 1), width);
        frequency = std::clamp(wanted.frequencies[i], frequency - rise, frequency + rise);
    }
    Redesign();
    return true;
}

void BandSplit::Exchange(std::unique_ptr<LinearPhase>& other) {
    if (linearPhase && other) {
        // The new filters go on with the sound that the old ones remember; TakeOver then fits that
        // state to them.
        std::swap(linearPhase->state, other->state);
        other->crossover.TakeOver(other->state);
    }
    // The recursive filters remember the sound of the time when they were last used.
    if (linearPhase && !other) Reset();
    // The caller gets the former filters back in `other` and decides when to free them.
    linearPhase.swap(other);
    latency = linearPhase ? EkLinearPhaseCrossover::Latency : 0;
}

void BandSplit::Reset() {
    jumps = true;
    fading = false;
    recursive.state.FreeStates();
    if (linearPhase) linearPhase->state.Reset();
}

void BandSplit::SplitRecursively(const float* const* inputs, float* const bands[][MaximumChannels],
                                 int frames) {
    // 16 frames at 48 kHz. At least one, or the loop would never advance.
    const int shortPart = std::max(int(present.sampleRate / 3000), 1); // for gliding frequencies
    for (int done = 0, now; done < frames; done += now) {
        now = std::min(shortPart, frames - done);
        // Once the frequencies have arrived, the rest of the block is done in one go.
        if (!Glide(now)) now = frames - done;
        const auto at = [done](auto* samples) { return samples ? samples + done : nullptr; };
        const float* const from[] = {at(inputs[0]), at(inputs[1])};
        float* to[MaximumBands][MaximumChannels];
        for (int band = 0; band < recursive.crossover.GetBandCount(); ++band)
            std::transform(bands[band], bands[band] + MaximumChannels, to[band], at);
        recursive.crossover.Process(recursive.state, from, to, now);
    }
}

// Runs after SplitRecursively, whose output it blends with that of the old filters. Bands that the
// old ones lack start from the zeros in `before`. With 256 frames the second piece begins at a
// share of 64 / 256 = 0.25. The fade ends with the block, however short that is.
void BandSplit::FadeIn(const float* const* inputs, float* const bands[][MaximumChannels], int frames) {
    const int count = std::max(previous.crossover.GetBandCount(), recursive.crossover.GetBandCount());
    float before[MaximumBands][MaximumChannels][piece] = {};
    const float share = 1 / float(frames);
    for (int done = 0; done < frames; done += piece) {
        const int now = std::min(piece, frames - done);
        const float* const from[] = {inputs[0] + done, inputs[1] ? inputs[1] + done : nullptr};
        float* to[MaximumBands][MaximumChannels];
        for (int band = 0; band < MaximumBands; ++band)
            for (int c = 0; c < MaximumChannels; ++c) to[band][c] = inputs[c] ? before[band][c] : nullptr;
        previous.crossover.Process(previous.state, from, to, now);
        for (int band = 0; band < count; ++band)
            for (int c = 0; c < MaximumChannels && inputs[c]; ++c)
                FadeFloats(bands[band][c] + done, before[band][c], now, float(done) * share, share);
    }
    fading = false;
}

void BandSplit::Process(const float* const* inputs, float* const bands[][MaximumChannels], int frames) {
    if (linearPhase) {
        linearPhase->crossover.Process(linearPhase->state, inputs, bands, frames);
    } else {
        SplitRecursively(inputs, bands, frames);
        if (fading) FadeIn(inputs, bands, frames);
    }
    jumps = false;
}
