/*
 * Ties numbers to units by passing range and unit to EkValueNumber, whose constructor limits the
 * value and derives the key steps from the range. Some classes then replace these steps, which has
 * to happen in the constructor's body, after the base has set its own. Only the stepped class and
 * the one with equally wide octaves override how a number is limited or placed.
 */
#pragma once

#include "values/EkValueNumber.h"

// Numbers that show and read themselves in their unit.

// 1 is 100 %.
class EkValuePercents final : public EkValueNumber<double> {
  public:
    EkValuePercents(EkValueBinding<double> binding, double minimum = 0, double maximum = 1)
        : EkValueNumber(binding, minimum, maximum, &EkUnits::Percents) {}
};

class EkValuePercentsF final : public EkValueNumber<float> {
  public:
    EkValuePercentsF(EkValueBinding<float> binding, float minimum = 0, float maximum = 1)
        : EkValueNumber(binding, minimum, maximum, &EkUnits::Percents) {}
};

// Stays on multiples of its step.
class EkValueStepDouble : public EkValueNumber<double> {
  public:
    EkValueStepDouble(EkValueBinding<double> binding, double step, double minimum, double maximum,
                      const EkUnit* unit = nullptr);
    void LoadDefinition(const EkXMLItem& definition) override;

  protected:
    // Set calls this, so with a positive step typed text, keys, the wheel and loading land on the
    // grid or an end of the range.
    double Limit(double number) const override;

  private:
    double step;
};

class EkValueStepPercents final : public EkValueStepDouble {
  public:
    EkValueStepPercents(EkValueBinding<double> binding, double step, double minimum, double maximum)
        : EkValueStepDouble(binding, step, minimum, maximum, &EkUnits::Percents) {}
};

// 1 is a full turn.
class EkValueDegreesFrom01 final : public EkValueNumber<double> {
  public:
    // A full turn does not wrap round: the range stops 1.1 at 1.
    EkValueDegreesFrom01(EkValueBinding<double> binding, double minimum = 0, double maximum = 1)
        : EkValueNumber(binding, minimum, maximum, &EkUnits::Degrees) {}
};

// In Hz; octaves are equally wide. The range is positive.
class EkValueFrequency final : public EkValueNumber<double> {
  public:
    EkValueFrequency(EkValueBinding<double> binding, double minimum = 20, double maximum = 20000)
        : EkValueNumber(binding, minimum, maximum, &EkUnits::Frequency) {
        SetIncrements(1, 100);
    }
    bool Step(int count) override;
    double GetNormalized() const override;

  protected:
    // Must stay the inverse of GetNormalized, or a slider would jump away from the position it was
    // put at.
    double FromPosition(double position) const override;
};

class EkValueFrequencyLinear final : public EkValueNumber<double> {
  public:
    EkValueFrequencyLinear(EkValueBinding<double> binding, double minimum = 20, double maximum = 20000)
        : EkValueNumber(binding, minimum, maximum, &EkUnits::Frequency) {}
};

// Holds the decimal logarithm of the frequency. The default range is 20 Hz to 20 kHz.
class EkValueFrequencyLog final : public EkValueNumber<double> {
  public:
    // The logarithm already makes octaves equally wide, so the inherited even spread needs no
    // override.
    EkValueFrequencyLog(EkValueBinding<double> binding, double minimum = 1.3010299956639813,
                        double maximum = 4.301029995663981)
        : EkValueNumber(binding, minimum, maximum, &EkUnits::Log10Frequency) {}
};

// Linear gain, shown in dB.
class EkValueVolume final : public EkValueNumber<double> {
  public:
    EkValueVolume(EkValueBinding<double> binding, double minimum = 0, double maximum = 1)
        : EkValueNumber(binding, minimum, maximum, &EkUnits::Gain) {
        // Eight doublings of 0.0004 make 0.1024, which the coarse step holds at 0.1.
        SetIncrements(0.0004, 0.1);
    }
};

class EkValuePan final : public EkValueNumber<double> {
  public:
    EkValuePan(EkValueBinding<double> binding, double minimum = -1, double maximum = 1)
        : EkValueNumber(binding, minimum, maximum, &EkUnits::Pan) {
        SetIncrements(0.01, 0.1);
    }
};

// A factor.
class EkValuePitch final : public EkValueNumber<double> {
  public:
    // The default range spans 3.75, less than a hundred steps of 0.1, so SetIncrements makes the
    // steps 0.0375 and 0.375.
    EkValuePitch(EkValueBinding<double> binding, double minimum = 0.25, double maximum = 4)
        : EkValueNumber(binding, minimum, maximum) {
        // Without a unit the format both shows and reads the number.
        format = u"{0;+.02}";
        SetIncrements(0.1, 1);
    }
};

// In seconds, shown in milliseconds.
class EkValueTimeMS final : public EkValueNumber<double> {
  public:
    EkValueTimeMS(EkValueBinding<double> binding, double minimum = 0, double maximum = 1)
        : EkValueNumber(binding, minimum, maximum, &EkUnits::TimeMs) {
        // Set directly, so a short range does not shrink them as SetIncrements would: they stay 1
        // and 10 ms.
        increment = 0.001;
        maximumIncrement = 0.01;
    }
};

class EkValueMIDINote final : public EkValueNumber<int32_t> {
  public:
    // A thousandth of 127 is below 1, so the fine step becomes 1, a semitone, and the largest 10.
    EkValueMIDINote(EkValueBinding<int32_t> binding, int minimum = 0, int maximum = 127)
        : EkValueNumber(binding, minimum, maximum, &EkUnits::MIDINote) {}
};

class EkValueSignalGeneratorShape final : public EkValueNumber<double> {
  public:
    EkValueSignalGeneratorShape(EkValueBinding<double> binding, double minimum = 0, double maximum = 15)
        : EkValueNumber(binding, minimum, maximum, &EkUnits::SignalGeneratorShape) {}
};
