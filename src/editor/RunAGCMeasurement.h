#pragma once

class EkAudioEffectPluginToAudioPluginAdapter;
class EkControl;

// Sets the output gain so that the output is as loud as the input. Unless the compensation is on and knows
// the gain already, it listens for four seconds, in which the host should play.
void RunAGCMeasurement(EkAudioEffectPluginToAudioPluginAdapter& plugin, EkControl& owner);
