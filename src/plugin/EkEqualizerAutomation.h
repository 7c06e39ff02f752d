#pragma once

#include "dsp/EkEqualizerProcessor.h"
#include "plugin/AutomationAdapter.h"
#include "values/EkValueNumber.h"

// "Low-pass (12 dB/oct)": the slope of a type that has one, as often as its filter runs.
EkString FilterTypeToText(EkFilterType type, std::u16string_view separator = u" ", int times = 1);

// What a type makes use of.
struct FilterTypeUses {
    bool gain = false, quality = false, order = false;
};
FilterTypeUses GetFilterTypeUses(EkFilterType type);

// The bands of an equaliser as host parameters, seven each.
class EkEqualizerAutomation final : public EkAudioPlugin::AutomationAdapter {
  public:
    explicit EkEqualizerAutomation(EkEqualizerProcessor& equalizer);
    enum Kind { Enable, Frequency, Gain, Quality, Type, Harmonics, Semitones, KindCount }; // of each band

    void SetParameter(int index, double position, Notify notify = Notify::Dependents) override;
    double GetParameter(int index) const override;
    EkString GetParameterName(int index) const override;
    EkString GetParameterValueName(int index) const override;
    EkString GetParameterValueNameFrom01(int index, double position) const override;
    double ParseParameterValueName(int index, std::u16string_view text) const override;
    EkPluginParameter::Type GetParameterType(int) const override { return EkPluginParameter::Real; }
    double GetParameterDefaultValue(int) const override { return 0.5; }
    bool IsParameterInterpolated(int index) const override;

    // After the user has edited a band: tells the host of its parameters from `first` to `last`, as far as
    // they are others than those that it was told.
    void PublishChangedValues(int band, int first, int last);

  private:
    BandPoint GetBand(int index) const;

    EkEqualizerProcessor& equalizer;
    std::vector<double> published; // positions that the host knows; under the equaliser's lock
};

// The width of a band, shown and typed as its quality.
class EkValueQ final : public EkValueNumber<double> {
  public:
    explicit EkValueQ(double& width);
};
