#pragma once

#include "graphs/envelopes/EkEnvelopeEditorControl.h"
#include "graphs/generator/EkSignalGeneratorEditor.h"
#include "plugin/EkAudioPlugin.h"

class EkPlugin;

// The host hears what the user does to a model of a module. When others have changed its parameters, the
// plug-in's editor shows it again: `editor.Actualise()` for a generator, SetEnvelope for an envelope.
void ConnectGenerator(EkSignalGeneratorEditor& editor, EkAudioPlugin& plugin);
void ConnectEnvelope(EkEnvelopeEditorControl& editor, EkEnvelope& envelope, EkPlugin& module,
                     EkAudioPlugin& plugin);
