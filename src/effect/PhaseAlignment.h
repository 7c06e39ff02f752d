#pragma once

#include "effect/BandSplit.h"

#include <vector>

// Gives channels that are not split the phase of the sum of the bands, in pairs.
class PhaseAlignment {
  public:
    // Allocates. Forgets the sound.
    void SetChannels(int most) {
        states.resize(size_t(most + 1) / 2);
        Rest();
    }
    // The next block starts from silence.
    void Rest() { started = false; }
    // In place, with the recursive filters that split the other channels. New ones fade in within a block.
    void Process(const BandSplit& split, float* const* channels, int count, int frames);

  private:
    EkIIRCrossover crossover, previous; // the second one fades out
    uint32_t design = 0;
    std::vector<EkIIRCrossover::State> states; // of each pair
    bool started = false;
};
