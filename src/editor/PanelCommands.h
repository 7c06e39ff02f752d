#pragma once

#include "effect/EkHarvonelAudioEffectPlugin.h"

class EkControl;

// Copy, paste and reset in the caption of a band's panel; band -1 is the master.
void AddPanelCommands(EkHarvonelAudioEffectPlugin& plugin, EkControl& panel, int band);
