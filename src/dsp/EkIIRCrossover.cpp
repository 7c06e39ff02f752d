/*
 * Splits sound with chains of recursive sections. Design writes the sections; Process then takes
 * chunks through the points from the highest down, and SplitPoint takes one band off `rest` at
 * each. AlignPhase runs just the all-passes, for sound that stays whole. Sections belong to the
 * crossover and history to a State, and Adopt makes the two fit at the start of each call.
 */
#include "dsp/EkIIRCrossover.h"

#include "dsp/SectionKernels.h"

#include <algorithm>

void EkIIRCrossover::Design(int newBandCount, const double* frequencies, double sampleRate,
                            EkCrossoverType slope) {
    using EkAudioFilters::Filter;
    bandCount = std::clamp(newBandCount, 1, MaximumBands);
    const bool gentle = slope == EkCrossoverType::Slope12;
    order = std::clamp(int(slope), 1, MaximumOrder);
    passes = gentle ? 1 : 2;

    for (int point = 0; point < bandCount - 1; ++point) {
        Filter* const low = sections.low[point];
        Filter* const high = sections.high[point];
        Filter* const allPass = sections.alignment + point * order;
        const double frequency = frequencies[point];
        for (int i = 0; i < order; ++i) {
            // Butterworth filters run twice add up, low and high, to an all-pass with the same q,
            // so all three share it.
            const double q = gentle ? 0.5 : GetButterworthQ(order, i);
            low[i].SetParameters(EkFilterType::LowPass, 0, frequency, sampleRate, q);
            high[i].SetParameters(EkFilterType::HighPass, 0, frequency, sampleRate, q);
            allPass[i].SetParameters(gentle ? EkFilterType::AllPass6 : EkFilterType::AllPass, 0, frequency,
                                     sampleRate, q);
        }
        if (gentle) {
            // At 12 dB an octave both sides meet in opposite phase.
            high->b0 = -high->b0;
            high->b1 = -high->b1;
            high->b2 = -high->b2;
        } else {
            std::copy_n(low, order, low + order);
            std::copy_n(high, order, high + order);
        }
        // The bands below get the phase of the lower points by being split there; this band needs
        // the same all-passes behind its own sections. They must exist by now, so points are
        // designed upwards. With order 2, two passes and point 3, six sections land in high[4] to
        // high[9].
        std::copy_n(sections.alignment, point * order, high + passes * order);
    }
}

void EkIIRCrossover::Adopt(State& state) const {
    // Where a section's history lies depends on these numbers, so after a change old values would
    // feed the wrong filters. A fresh State has 0 bands and never matches.
    if (state.bandCount == bandCount && state.order == order && state.passes == passes) return;
    state.FreeStates();
    state.bandCount = bandCount;
    state.order = order;
    state.passes = passes;
}

// Low-pass and high-pass read the same sound, so they run in the same passes over it. Up to two all-passes a
// pass cost next to nothing there; more are faster on their own.
void EkIIRCrossover::SplitPoint(State& state, int point, StereoFrame* rest, StereoFrame* band,
                                int frames) const {
    // With two passes, point 2 runs 4 high sections a step and leaves none over. Point 3 would
    // need 5, so it runs 2 and leaves its 3 * order all-passes to the last line.
    const int lowStep = passes, highStep = passes + point <= 4 ? passes + point : passes;
    SectionChain high{sections.high[point], state.history.high[point], highStep, rest, band};
    SectionChain low{sections.low[point], state.history.low[point], lowStep, rest, rest};
    for (int step = 0; step < order; ++step) {
        RunSectionsTogether(high, low, frames);
        // Only the first step reads `rest`, which the low-pass overwrites; after that the
        // high-pass goes on from its own output.
        high.input = band;
        high.sections += highStep;
        high.states += highStep;
        low.sections += lowStep;
        low.states += lowStep;
    }
    RunSections(high.sections, high.states, (passes + point - highStep) * order, band, frames);
}

void EkIIRCrossover::Process(State& state, const float* const inputs[2], float* const bands[][2],
                             int frames) const {
    Adopt(state);
    StereoFrame rest[StereoChunk], band[StereoChunk];
    const auto at = [](auto* samples, int offset) { return samples ? samples + offset : nullptr; };
    for (int done = 0; done < frames; done += StereoChunk) {
        const int now = std::min(frames - done, StereoChunk);
        // The chunk is copied before any band is stored, so a band may overwrite the input. With a
        // single band there is no point to split at, and the copy goes straight to band 0.
        LoadFrames(rest, inputs[0] + done, at(inputs[1], done), now);
        for (int point = bandCount - 2; point >= 0; --point) {
            SplitPoint(state, point, rest, band, now);
            StoreFrames(band, bands[point + 1][0] + done, at(bands[point + 1][1], done), now);
        }
        StoreFrames(rest, bands[0][0] + done, at(bands[0][1], done), now);
    }
}

void EkIIRCrossover::AlignPhase(State& state, float* const channels[2], int frames) const {
    Adopt(state);
    FilterChannels(sections.alignment, state.history.alignment, (bandCount - 1) * order, channels, channels,
                   frames);
}
