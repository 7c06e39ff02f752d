#pragma once

#include <cstddef>
#include <vector>

// The loudness of everything heard since the last reset, after ITU-R BS.1770: the mean power of overlapping
// blocks of 0.4 s, without those that are silent or far below the others. Remembers one hour.
//
// It takes energies, so that the sound has nothing to do with it: MeterCounter measures them.
class EkAudioIntegratedLoudnessComputer {
  public:
    EkAudioIntegratedLoudnessComputer();

    void Reset();
    // The mean square of the next 0.1 s, all channels weighted and summed.
    void AddHop(double hopPower);
    // The weighted mean square; 0 while nothing was loud enough.
    double GetPower() const { return power; }

  private:
    // A block starts one hop after the last one.
    static constexpr int HopsPerBlock = 4;
    double hops[HopsPerBlock] = {};
    size_t hopCount = 0, blockCount = 0; // since the last reset
    std::vector<double> blocks;          // power; a ring
    double loudSum = 0;                  // of all blocks that weren't silent
    double loudCount = 0;
    double power = 0;
};
