#pragma once

#include "effect/LimiterState.h"
#include "plugin/EkPluginParameter.h"

// A macro: one value that moves any number of parameters.
class EkMultiParameter {
  public:
    // What one link makes of the macro's value; the host can automate it for the first four links.
    struct Mapping {
        EkPluginParameter value, maxValue, range;
    };
    static constexpr int HostLinks = 4;

    EkMultiParameter();

    EkPluginParameter value, switchTime;
    Mapping mappings[HostLinks];
};
