#pragma once

#include "plugin/EkAudioPluginAutomation.h"
#include "values/EkUnit.h"

#include <functional>

// A position of 0..1, shown and typed as the value of the parameter that it is meant for. Percents while
// there is none.
class ParameterUnit final : public EkUnit {
  public:
    // `getIndex` says which parameter that is at present, -1 for none.
    ParameterUnit(const EkAudioPluginAutomation& parameters, std::function<int()> getIndex)
        : parameters(parameters), getIndex(std::move(getIndex)) {}

    EkString ToText(double position) const override {
        const int index = getIndex();
        return index < 0 ? PercentsToText(position) : parameters.GetParameterValueNameFrom01(index, position);
    }
    std::optional<double> FromText(std::u16string_view text) const override {
        const int index = getIndex();
        return index < 0 ? EkUnits::Percents.FromText(text) : parameters.ParseParameterValueName(index, text);
    }

  private:
    const EkAudioPluginAutomation& parameters;
    const std::function<int()> getIndex;
};
