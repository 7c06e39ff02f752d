#pragma once

#include "foundation/EkEnumerations.h"

// How a channel mode treats each pair of channels, and how it is shown. The words that settings store are
// those of the enumeration; some differ from what the user reads.
struct ChannelMode {
    // Before the effect, and back afterwards; a negated right channel stays negated.
    bool midSide, swapped, negated;
    // The effect gets so many of the two channels; the other one keeps their pace.
    int processedChannels;
    EkString name, shortName, help;

    static const ChannelMode& Get(EkChannelMode mode);
};
