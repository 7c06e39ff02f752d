#include "host/CreateProductPlugin.h"

#include "effect/EkHarvonelAudioEffectPlugin.h"

std::unique_ptr<EkAudioPlugin> CreateProductPlugin() { return EkHarvonelAudioEffectPlugin::Create({}); }
