#include "plugin/EkPluginHost.h"

EkPluginHost::~EkPluginHost() {
    if (!instance) return;
    // Those who listened are on their way out as well.
    for (auto& notice : onNotice) notice = nullptr;
    EkServiceArguments none;
    Send(EkPlugin::DestroyCommand, none);
}

intptr_t EkPluginHost::Send(EkPlugin::Command command, EkServiceArguments& arguments) {
    return function ? function(instance, command, &arguments) : -1;
}

EkPlugin* EkPluginHost::GetInstance() {
    EkServiceArguments none;
    return reinterpret_cast<EkPlugin*>(Send(EkPlugin::GetInstanceCommand, none));
}

void EkPluginHost::AttachPanel(void* panel) {
    EkServiceArguments arguments(panel);
    Send(EkPlugin::AttachPanelCommand, arguments);
}

void EkPluginHost::DetachPanel(void* panel) {
    EkServiceArguments arguments(panel);
    Send(EkPlugin::DetachPanelCommand, arguments);
}

intptr_t EkPluginHost::HostDispatch(int32_t command, EkServiceArguments& arguments) {
    if (command == 0) return QueryHostValue(arguments.slots[0].value);
    if (command < 0 || command >= noticeCount) return -1;
    if (onNotice[command]) onNotice[command](arguments.slots[0].value);
    return 0;
}

EkPluginHost::Status EkPluginHost::Open(EkPluginInterfaceFunction moduleFunction,
                                        const EkString& moduleName) {
    if (!moduleFunction) return Status::NoFunction;
    function = moduleFunction;
    name = moduleName;
    const EkServiceFunction answer = [](void* host, int32_t command, EkServiceArguments* arguments) {
        return static_cast<EkPluginHost*>(host)->HostDispatch(command, *arguments);
    };
    EkServiceArguments attachment(this, answer), none;
    instance = reinterpret_cast<EkPlugin*>(Send(EkPlugin::AttachHostCommand, attachment));
    if (!instance) return Status::NoInstance;
    info = reinterpret_cast<EkPluginInfo*>(Send(EkPlugin::GetInfoCommand, none));
    if (!info) return Status::NoInfo;
    Send(EkPlugin::InitializeCommand, none);
    return Status::Created;
}

int EkAudioEffectPluginHost::QueryEffectOption() { return GetEffect().QueryEffectOption(); }
void EkAudioEffectPluginHost::SendProcessUpdate() { GetEffect().ProcessUpdate(); }

int EkPluginSystem::CreatePlugin(EkPluginInterfaceFunction function, const EkString& name,
                                 std::unique_ptr<EkAudioEffectPluginHost>& host) {
    auto created = std::make_unique<EkAudioEffectPluginHost>();
    const auto status = created->Open(function, name);
    host = status == EkPluginHost::Status::Created ? std::move(created) : nullptr;
    return int(status);
}
