#pragma once

#include "dsp/EkEnvelopeComputer.h"
#include "foundation/EkEnumerations.h"

#include <cmath>

// How the level of every channel rises and falls.
struct AttackReleaseSettings {
    // All but the first move the release time with the level.
    enum ReleaseMode : int32_t { Manual, Automatic, AutomaticFast, Linear1, Linear2, Opto };

    EkAttackReleaseMode attackShape = EkAttackReleaseMode::Fast, releaseShape = EkAttackReleaseMode::Fast;
    EkEnvelopeComputer attackCurve, releaseCurve; // of the custom shapes: speed over the distance to go
    double sampleRate = 44100;
    double attack = 0, release = 0; // seconds
    ReleaseMode releaseMode = Manual;
    double threshold = 0, autoSpeed = 0; // a level, seconds; for the automatic modes

    // What is left of a distance after one sample on a way of so many seconds.
    double GetRemainder(double seconds) const;
    // Attack 0 with release "Fast": a form without branches, in which two channels share a register.
    bool IsSimple() const;
};

// Follows the level of one channel.
class EkAttackReleaseProcessor {
  public:
    void Reset() { *this = {}; }
    double GetLevel() const { return std::exp(logarithm); }
    // After the settings have changed.
    void Prepare(const AttackReleaseSettings& settings);

    // Turns measured levels, all above 0, into followed ones. The logarithms are scratch memory.
    void Process(AttackReleaseSettings& settings, float* levels, float* logarithms, int count);

    // For simple settings: the same on natural logarithms of the levels, for two channels.
    static void ProcessSimple(EkAttackReleaseProcessor& left, EkAttackReleaseProcessor& right,
                              float* leftLogarithms, float* rightLogarithms, int count);

  private:
    void UpdateRelease(const AttackReleaseSettings& settings, double level);

    double logarithm = -34.5; // of the level; near 1e-15
    double keepAttack = 0, keepRelease = 0;
    double releaseSamples = 0; // moved by the automatic modes
    int samplesSinceUpdate = 0;
};
