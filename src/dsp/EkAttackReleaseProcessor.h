#pragma once

#include "dsp/EkEnvelopeComputer.h"
#include "foundation/EkEnumerations.h"

#include <algorithm>
#include <array>
#include <cmath>

// How the level of every channel rises and falls. All of it happens on natural logarithms of levels: there
// one sample adds a step that mostly depends on nothing but the way still to go.
class AttackReleaseSettings {
  public:
    // All but the first move the release time with the level.
    enum ReleaseMode : int32_t { Manual, Automatic, AutomaticFast, Linear1, Linear2, Opto };

    EkAttackReleaseMode attackShape = EkAttackReleaseMode::Fast, releaseShape = EkAttackReleaseMode::Fast;
    EkEnvelopeComputer attackCurve, releaseCurve; // of the custom shapes: speed over the distance to go
    double sampleRate = 44100;
    double attack = 0, release = 0; // seconds
    ReleaseMode releaseMode = Manual;
    double threshold = 0, autoSpeed = 0; // a level, seconds; for the automatic modes

    // After any change.
    void Update();
    // What is left of a distance after one sample on a way of so many seconds.
    double GetRemainder(double seconds) const;
    // Whatever is louder counts at once, no matter what was before.
    bool Jumps() const { return form == Jump; }
    // What is left of a distance after a block of so many samples of release.
    double GetBlockRemainder(int samples) {
        if (samples != blockLength) keepBlock = std::pow(keepRelease, blockLength = samples);
        return keepBlock;
    }

  private:
    friend class EkAttackReleaseProcessor;

    void FillTable();
    double Step(double level, double target) const;

    // Attack 0 with release "Fast" needs no branch and no table; some shapes need more than a table.
    enum Form { Jump, Table, Formula } form = Jump;
    double keepAttack = 0, keepRelease = 0;
    double keepBlock = 0;
    int blockLength = 0;
    double attackPower = 0, releasePower = 0; // of the scale on which the level moves straight

    // The step over the way, in pieces of second order. Both are counted in pieces, the way from the first
    // one: step = c0 + c1 * way + c2 * way^2.
    static constexpr int Reach = 12, PiecesPerUnit = 8, PieceCount = 2 * Reach * PiecesPerUnit;
    struct Piece {
        double c0, c1, c2, unused;
    };
    Piece pieces[PieceCount];
    std::array<double, 4> filledFor = {-1}; // what the pieces were made of; at first of nothing
};

// Follows the level of one channel.
class EkAttackReleaseProcessor {
  public:
    void Reset() { *this = {}; }
    double GetLevel() const { return std::exp(logarithm); }
    double GetLogarithm() const { return logarithm; }
    // As if so many samples had been as loud as the loudest of them, of which this is the logarithm.
    void Rest(AttackReleaseSettings& settings, double loudest, int count) {
        logarithm = loudest + std::max(logarithm - loudest, 0.0) * settings.GetBlockRemainder(count);
    }

    // Turns logarithms of measured levels into those of followed ones, for two channels at once. Without a
    // second one, its logarithms are scratch memory.
    static void Process(AttackReleaseSettings& settings, EkAttackReleaseProcessor& left,
                        EkAttackReleaseProcessor* right, float* leftLogarithms, float* rightLogarithms,
                        int count);

  private:
    static void ProcessJumps(double keep, double& leftLevel, double& rightLevel, float* left, float* right,
                             int count);
    static void ProcessByTable(const AttackReleaseSettings& settings, double& leftLevel, double& rightLevel,
                               float* left, float* right, int count);
    void ProcessByFormula(AttackReleaseSettings& settings, float* logarithms, int count);
    void UpdateRelease(const AttackReleaseSettings& settings, double level);

    double logarithm = -34.5; // near a level of 1e-15
    // Moved by the automatic modes.
    double releaseSamples = 0, keepRelease = 0;
    int samplesSinceUpdate = 0;
};
