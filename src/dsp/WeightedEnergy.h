#pragma once

#include "dsp/KWeighting.h"

// How much energy the weighting of loudness leaves of a sound. Meters want no more than that, and have it in
// a quarter of the time that the weighted sound itself would take.
//
// A piece of sound is cut into as many parts as a register has places, and all of them pass the filters side
// by side. For that, what the filters remember where a part begins has to be known before: it is a sum over
// the part in front of it.
class WeightedEnergy {
  public:
    static constexpr int ShortestPiece = 64, LongestPiece = 512; // frames

    // The processor has registers for eight floats, which it multiplies and adds at once.
    static const bool isWide;

    // Each piece will have about so many frames: a multiple of 8 within the limits above.
    WeightedEnergy(const KWeighting& weighting, int frames, bool wide = isWide);
    int GetPieceLength() const { return parts * partLength; }

    // What the filters remember of a channel.
    struct alignas(16) State {
        float values[4] = {};
    };
    // Takes the next piece of two channels, and adds the sum of squares of each.
    void Add(State states[2], const float* const channels[2], double energies[2]) const;

  private:
    struct Coefficients {
        float ownNear, ownFar, inputNear, inputFar, slow;
    };
    template <class Number> struct Filters;
    template <class Lanes>
    void Run(State states[2], const float* const channels[2], double energies[2]) const;
    void RunWide(State states[2], const float* const channels[2], double energies[2]) const;

    const int parts, partLength;
    Coefficients coefficients;
    double gain; // of energies
    // What remains at the end of a part of each of its samples, and of each value remembered at its start.
    alignas(32) float ofSamples[4][LongestPiece / 4] = {};
    alignas(16) float ofValues[4][4];
};
