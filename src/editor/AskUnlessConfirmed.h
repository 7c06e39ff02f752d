#pragma once

#include "foundation/EkString.h"

#include <functional>

class EkAudioPlugin;
class EkControl;
class EkEventTarget;

// Asks before something is lost, with a box to tick for never asking again. Who has ticked it isn't asked.
void AskUnlessConfirmed(EkAudioPlugin& plugin, const EkString& question, EkControl& owner,
                        EkEventTarget& target, std::function<void()> action);
