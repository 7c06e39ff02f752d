#pragma once

#include "dsp/EkIIRCrossover.h"
#include "dsp/EkLinearPhaseCrossover.h"

#include <atomic>
#include <memory>

// With linear phase, `fixedQ` gives filters that are as wide as their frequency is high, otherwise they are
// as steep as possible.
struct CrossoverSettings {
    EkCrossoverType type = EkCrossoverType::Slope24; // of the recursive filters
    bool linearPhase = false, fixedQ = false;

    bool operator==(const CrossoverSettings&) const = default;
};

// Splits one or two channels into bands, with recursive filters or with linear phase.
class BandSplit {
  public:
    static constexpr int MaximumBands = EkIIRCrossover::MaximumBands, MaximumChannels = 2;

    struct Settings {
        int bandCount = 1;
        double frequencies[MaximumBands - 1] = {}; // Hz, bandCount - 1 of them
        double sampleRate = 44100;
        CrossoverSettings crossover;
    };

    // Filters that take a millisecond and memory: they are made aside and then exchanged.
    struct LinearPhase {
        explicit LinearPhase(const Settings& settings);
        EkLinearPhaseCrossover crossover;
        EkLinearPhaseCrossover::State state;
    };

    // Recursive filters, which are used while there are none of linear phase. When only frequencies change,
    // they glide: a step would click, the louder the lower the sound. Other filters fade in.
    void Design(const Settings& settings);
    // Null: back to the recursive ones. The sound goes on when only the filters change.
    void Exchange(std::unique_ptr<LinearPhase>& other);
    // Forgets the sound.
    void Reset();
    // Nothing sounds at the moment: no need to glide.
    void Rest() { jumps = true; }

    bool IsLinearPhase() const { return linearPhase != nullptr; }
    // Any thread.
    int GetLatency() const { return latency; }

    // bands[band][channel]. For a single channel the second pointers are null. Bands that there are no longer
    // fade out, so all of them have a buffer.
    void Process(const float* const* inputs, float* const bands[][MaximumChannels], int frames);

    // The recursive filters as they are now, and a number that changes with them.
    const EkIIRCrossover& GetFilters() const { return recursive.crossover; }
    uint32_t GetDesign() const { return design; }

  private:
    void Redesign();
    // Moves the frequencies by what so many frames allow. False when they are where they should be.
    bool Glide(int frames);
    void SplitRecursively(const float* const* inputs, float* const bands[][MaximumChannels], int frames);
    void FadeIn(const float* const* inputs, float* const bands[][MaximumChannels], int frames);

    // Filters, and what they remember of the sound.
    struct Recursive {
        EkIIRCrossover crossover;
        EkIIRCrossover::State state;
    };
    Settings wanted, present;      // of the recursive filters
    bool jumps = true;             // the next design is taken at once
    Recursive recursive, previous; // the second ones fade out within a block
    bool fading = false;
    uint32_t design = 0;
    std::unique_ptr<LinearPhase> linearPhase;
    std::atomic<int> latency{0};
};
