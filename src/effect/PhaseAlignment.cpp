/*
 * Runs the channels two at a time through the phase alignment of the split's recursive filters,
 * with one filter state for each pair that carries over from block to block. When the split's
 * design number changes, that one block is computed with the old and the new filters and
 * crossfaded.
 */
#include "effect/PhaseAlignment.h"

#include "dsp/FloatKernels.h"

#include <algorithm>

void PhaseAlignment::Process(const BandSplit& split, float* const* channels, int count, int frames) {
    constexpr int piece = 64; // frames that fade at once
    const bool fades = started && design != split.GetDesign();
    if (!started)
        for (auto& state : states) state.FreeStates();
    if (fades) previous = crossover;
    if (fades || !started) crossover = split.GetFilters();
    design = split.GetDesign();
    started = true;
    const float share = 1 / float(frames);
    for (int first = 0; first < count; first += 2) {
        EkIIRCrossover::State& state = states[size_t(first / 2)];
        const int pair = std::min(count - first, 2);
        if (!fades) {
            float* const both[] = {channels[first], pair > 1 ? channels[first + 1] : nullptr};
            crossover.AlignPhase(state, both, frames);
            continue;
        }
        // The old filters go on from a copy that is dropped after this block; the new ones take
        // over the real state.
        EkIIRCrossover::State lastState = state;
        for (int done = 0; done < frames; done += piece) {
            const int now = std::min(piece, frames - done);
            float before[2][piece];
            float* const old[] = {before[0], pair > 1 ? before[1] : nullptr};
            float* const both[] = {channels[first] + done, pair > 1 ? channels[first + 1] + done : nullptr};
            // AlignPhase overwrites its input, so the old filters need their own copy first.
            for (int c = 0; c < pair; ++c) std::copy_n(both[c], now, old[c]);
            previous.AlignPhase(lastState, old, now);
            crossover.AlignPhase(state, both, now);
            // With 256 frames, share is 1/256 and the second piece begins its fade at 64/256 =
            // 0.25.
            for (int c = 0; c < pair; ++c) FadeFloats(both[c], old[c], now, float(done) * share, share);
        }
    }
}
