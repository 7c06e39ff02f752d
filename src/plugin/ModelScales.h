#pragma once

#include "plugin/EkPluginParameter.h"

// How the numbers of models are positions of 0..1, and how they are shown. These records have no value.
struct ModelScales {
    EkPluginParameter share, balance, time, shape, step, plain; // 0..1, -1..1, 0..10 seconds

    ModelScales();
    static const ModelScales& Get();
};
