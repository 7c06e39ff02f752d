#include "host/EkModule.h"

#include "gui/EkWindows.h"
#include "host/ModuleHandle.h"
#include "io/EkFile.h"

#include <dlfcn.h>

#include <cstdlib>

namespace {

// Written by the build from the folder resources/.
asm(".pushsection .rodata\n.balign 16\nembeddedResources:\n.incbin \"" EMBEDDED_RESOURCES
    "\"\nembeddedResourcesEnd:\n.popsection");
extern "C" [[gnu::visibility("hidden")]] const uint8_t embeddedResources[], embeddedResourcesEnd[];

// Hosts may have come through a link.
EkString FindOwnFile() {
    Dl_info info{};
    if (!dladdr(embeddedResources, &info) || !info.dli_fname) return {};
    char* const resolved = realpath(info.dli_fname, nullptr);
    const EkString path = EkFile::FromNative(resolved ? resolved : info.dli_fname);
    free(resolved);
    return path;
}

void LoadResources(EkResourceSet& resources, const EkString& module) {
    EkMemoryStream embedded(std::span(embeddedResources, embeddedResourcesEnd));
    resources.AttachMemory(embedded);
    const EkString beside = EkFile::ChangeExtension(module, u"ekrf");
    if (resources.GetManifest().GetItems().empty() && EkFile::Exists(beside)) resources.LoadFromFile(beside);
}

} // namespace

EkModule::EkModule() : path(FindOwnFile()) {
    Guarded("EkModule::LoadResources", [this] { LoadResources(resources, path); });
}

void EkModule::OnLoadedBy(const EkLibraryCaller& caller) {
    // Not from the middle of its use on. Who loads itself has it already.
    if (!caller.eventLock || caller.eventLock == &GetEventLock() || ModuleHandle::IsInUse()) return;
    Dl_info info{};
    dladdr(caller.eventLock, &info);
    loader.reset(info.dli_fname ? dlopen(info.dli_fname, RTLD_LAZY | RTLD_NOLOAD) : nullptr,
                 [](void* handle) {
                     if (handle) dlclose(handle);
                 });
    SetEventLock(caller.eventLock);
}

EkString EkModule::GetDataPath(std::u16string_view folder) {
    const EkString path = CombinePath(EkFile::GetSystemPath(EkFile::UserData), folder);
    Guarded("EkModule::GetDataPath",
            [&] { EkFile::CreatePath(path); }); // who writes there hears of a failure
    return path;
}

EkPluginSurroundings EkModule::GetSurroundings() const {
    EkPluginSurroundings surroundings{GetModuleDataPath(), EkFile::GetSystemPath(EkFile::UserData)};
    surroundings.documentationFolder = CombinePath(GetGlobalDataPath(), u"DocEffects");
    surroundings.resources = &resources;
    return surroundings;
}

intptr_t EkModule::CallService(std::u16string_view service, EkServiceArguments& arguments) {
    if (CompareTextNoCase(service, u"EkWindowsConfiguration") == 0) {
        if (ModuleHandle::IsInUse()) return -1;
        EkWindows::Share(arguments.Pointer<EkWindows>(0));
        return 0;
    }
    // There are no plug-ins to register and no styles to make: others ask before they do so themselves.
    for (const std::u16string_view known :
         {u"EkRegisterAllPlugins", u"EkWindowsCreateStyle", u"EkWindowsRegisterStyle"})
        if (CompareTextNoCase(service, known) == 0) return 0;
    return -1;
}
