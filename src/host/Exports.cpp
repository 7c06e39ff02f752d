// What exports.map lets hosts see.

#include "effect/EkDynamicsAudioEffectPlugin.h"
#include "effect/EkLimiterAudioEffectPlugin.h"
#include "host/EkModule.h"
#include "host/ModuleHandle.h"
#include "host/vst2/EkAudioPluginVSTAdapter.h"
#include "host/vst3/PluginFactory.h"

#define EXPORTED extern "C" [[gnu::visibility("default")]]

EXPORTED Steinberg::IPluginFactory* GetPluginFactory() { return GetFactory(); }
// VST 3 hosts call these around everything else. Whatever they need is made with the first instance.
EXPORTED bool ModuleEntry(void*) { return true; }
EXPORTED bool ModuleExit() { return true; }
EXPORTED bool InitDll() { return true; }
EXPORTED bool ExitDll() { return true; }

EXPORTED AEffect* VSTPluginMain(audioMasterCallback host) { return CreateVstPlugin(host); }
// The name that older VST 2 hosts look for; C++ keeps it for programs.
EXPORTED AEffect* OldVstPluginMain(audioMasterCallback host) asm("main");
EXPORTED AEffect* OldVstPluginMain(audioMasterCallback host) { return CreateVstPlugin(host); }

// For other modules of the maker: the module object with its services, and the engines.
EXPORTED EkModule* EkLibraryDLLInitialize(const EkLibraryCaller* caller) {
    return Guarded("EkLibraryDLLInitialize", static_cast<EkModule*>(nullptr), [&] {
        EkModule& module = ModuleHandle::GetModule();
        if (caller) module.OnLoadedBy(*caller);
        return &module;
    });
}
EXPORTED intptr_t EkLimiterAudioEffectPluginInterface(EkPlugin* instance, int32_t command,
                                                      EkServiceArguments* arguments) {
    return RunPluginInterface<EkLimiterAudioEffectPlugin>(instance, command, arguments);
}
EXPORTED intptr_t EkDynamicsAudioEffectPluginInterface(EkPlugin* instance, int32_t command,
                                                       EkServiceArguments* arguments) {
    return RunPluginInterface<EkDynamicsAudioEffectPlugin>(instance, command, arguments);
}
