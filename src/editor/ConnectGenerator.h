#pragma once

#include "graphs/generator/EkSignalGeneratorEditor.h"
#include "plugin/EkAudioPlugin.h"

// The host hears what the user does to a generator of the plug-in. When others have changed its parameters,
// the plug-in's editor calls `editor.Actualise()`.
void ConnectGenerator(EkSignalGeneratorEditor& editor, EkAudioPlugin& plugin);
