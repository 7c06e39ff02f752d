#pragma once

#include "dsp/EkAudioFilters.h"

#include <algorithm>

// The inner loops of all recursive filters, on frames of two doubles: left and right share a register.
//
// A section has to wait for its own last result. Several sections in one pass fill these gaps, so four cost
// little more than one.
struct alignas(16) StereoFrame {
    double left, right;
};

// How many frames a caller keeps on its stack: several such buffers fit the processor's first cache.
constexpr int StereoChunk = 256;

// A right channel of null is read as a copy of the left one, and not written.
void LoadFrames(StereoFrame* frames, const float* left, const float* right, int count);
void StoreFrames(const StereoFrame* frames, float* left, float* right, int count);

// Hands one or two channels to `process` (frames, count), a chunk at a time. Inputs and outputs may be the
// same.
template <class Process>
void ProcessFrames(const float* const inputs[2], float* const outputs[2], int count, Process process) {
    StereoFrame chunk[StereoChunk];
    for (int done = 0; done < count; done += StereoChunk) {
        const int now = std::min(count - done, StereoChunk);
        LoadFrames(chunk, inputs[0] + done, inputs[1] ? inputs[1] + done : nullptr, now);
        process(chunk, now);
        StoreFrames(chunk, outputs[0] + done, outputs[1] ? outputs[1] + done : nullptr, now);
    }
}

// Sections in series, in place.
void RunSections(const EkAudioFilters::Filter* sections, EkIIRFilter* states, int sectionCount,
                 StereoFrame* frames, int count);

// Two chains in one pass, each over frames of its own; both may read the same ones. One to four sections for
// the first chain, one or two for the second, which is no longer than the first.
struct SectionChain {
    const EkAudioFilters::Filter* sections;
    EkIIRFilter* states;
    int sectionCount;
    const StereoFrame* input;
    StereoFrame* output;
};
// The processor has registers for four doubles. The result is the same without, but takes longer.
extern const bool hasWideRegisters;
void RunSectionsTogether(const SectionChain& first, const SectionChain& second, int count,
                         bool wide = hasWideRegisters);
