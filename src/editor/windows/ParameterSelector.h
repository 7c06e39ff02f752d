#pragma once

#include "effect/EkAudioEffectPluginToAudioPluginAdapter.h"

#include <functional>

class EkControl;

// Lets the user choose one of the host's parameters. `isOffered` may leave some out; null: all are offered.
// `done` isn't called when nothing was chosen.
void ShowParameterSelector(EkAudioEffectPluginToAudioPluginAdapter& plugin, int present, EkControl& owner,
                           EkEventTarget& target, std::function<void(int index)> done,
                           const std::function<bool(int index)>& isOffered = {});
