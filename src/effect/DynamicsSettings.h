#pragma once

#include "dsp/EkDynamicsProcessorFollower.h"

// What a document keeps of a band's engine besides its parameters.
struct DynamicsSettings {
    EkDynamicsProcessorFollower::EkOptions detector;
    EkAttackReleaseMode attackShape = EkAttackReleaseMode::Fast, releaseShape = EkAttackReleaseMode::Fast;
    // Written and read, but never used.
    bool customShape = false, expander1 = false, expander2 = false;

    void Store(const EkStoreContext& context);
};
