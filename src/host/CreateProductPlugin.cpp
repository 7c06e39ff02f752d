/*
 * Makes the plug-in object for an instance, giving it the module's folders and resources.
 */
#include "host/CreateProductPlugin.h"

#include "effect/EkHarvonelAudioEffectPlugin.h"
#include "host/EkModule.h"
#include "host/ModuleHandle.h"

std::unique_ptr<EkAudioPlugin> CreateProductPlugin() {
    return EkHarvonelAudioEffectPlugin::Create(ModuleHandle::GetModule().GetSurroundings());
}
