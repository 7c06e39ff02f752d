#pragma once

#include "effect/EkHarvonelAudioEffectPlugin.h"

// Mixes the settings of the slots A to D, parameter by parameter. Nothing of it is heard: a plug-in of its
// own holds what is mixed.
class SlotMorph {
  public:
    explicit SlotMorph(EkHarvonelAudioEffectPlugin& plugin);

    // 0, 0 is A, 1, 0 is B, 0, 1 is C and 1, 1 is D.
    LimiterSettings Mix(double x, double y);

  private:
    static constexpr int slotCount = 4;

    EkHarvonelAudioEffectPlugin scratch;
    std::vector<std::array<double, slotCount>> positions; // by parameter
    std::vector<int> ofMacros, others;                    // parameters
};
