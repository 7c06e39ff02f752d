/*
 * Creates an effect module through its exported function and gives it to a host object that owns
 * it and receives its commands. HostDispatch answers command 0 by a query and hands the other
 * known ones to the matching entry of onNotice.
 */
#include "plugin/EkPluginHost.h"

EkPluginHost::EkPluginHost(std::unique_ptr<EkPlugin> module, EkString name)
    : instance(std::move(module)), name(std::move(name)) {
    instance->AttachHost(this, [](void* host, int32_t command, EkServiceArguments* arguments) {
        return static_cast<EkPluginHost*>(host)->HostDispatch(command, *arguments);
    });
    // The callback must be in place before this. What the module sends meanwhile ends in this
    // class's own HostDispatch, as a derived part does not exist yet, and finds onNotice still
    // empty.
    instance->Initialize();
}

EkPluginHost::~EkPluginHost() {
    // Those who listened are on their way out as well.
    for (auto& notice : onNotice) notice = nullptr;
    // Whoever holds the lock is inside the module.
    EkSynchronizer& lock = *instance->parameterLock;
    { EkSynchronizerGuard last(lock); }
    // Notices sent from here on find no handler and get 0.
    instance.reset();
}

intptr_t EkPluginHost::HostDispatch(int32_t command, EkServiceArguments& arguments) {
    if (command == 0) return QueryHostValue(arguments.slots[0].value);
    if (command < 0 || command >= noticeCount) return -1;
    if (onNotice[command]) onNotice[command](arguments.slots[0].value);
    return 0;
}

int EkPluginSystem::CreatePlugin(EkPluginInterfaceFunction function, const EkString& name,
                                 std::unique_ptr<EkAudioEffectPluginHost>& host) {
    enum { Created, NoFunction = 4, NoInstance = 5, NoInfo = 6 };
    host = nullptr;
    if (!function) return NoFunction;
    EkServiceArguments none;
    std::unique_ptr<EkAudioEffectPlugin> module(
        reinterpret_cast<EkAudioEffectPlugin*>(function(nullptr, EkPlugin::GetInstanceCommand, &none)));
    if (!module) return NoInstance;
    // On this return the unique_ptr deletes the module again.
    if (function(module.get(), EkPlugin::GetInfoCommand, &none) == 0) return NoInfo;
    host = std::make_unique<EkAudioEffectPluginHost>(std::move(module), name);
    return Created;
}
