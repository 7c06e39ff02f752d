#pragma once

#include "dsp/EkEnvelopeComputer.h"

// How a sound rises, holds and ends: a few numbers, or two drawn curves, that become one envelope over the
// time in seconds. Whoever changes them holds the parameter lock of their module and calls Update.
class EkADSR {
  public:
    double delay = 0, attack = 0.01, hold = 0, decay = 0.1, release = 0.1; // seconds
    double sustain = 1, smoothing = 0;                                     // 0..1
    double attackShape = 0, decayShape = 0, releaseShape = 0;              // -1..1
    double timeScale = 1;                                                  // on all times

    bool drawn = false; // these two in place of the numbers, stretched to the times of attack and release
    EkEnvelope attackAndDecay, ending;

    void Update();

    // Made by Update. The ends of the stages, in seconds.
    enum Stage { Delay, Attack, Hold, Decay, Sustain, Release, StageCount };
    double ends[StageCount] = {};
    EkEnvelope envelope;
    EkEnvelopeComputer computer;

  private:
    void BuildFromNumbers();
    void BuildFromCurves();
};
