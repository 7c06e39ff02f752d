/*
 * Opens a shared object and, if it exports EkLibraryDLLInitialize, trades memory services and the
 * event lock for the module object that later answers service calls.
 */
#include "host/EkDynamicLibrary.h"

#include "foundation/EkException.h"
#include "foundation/Translate.h"
#include "gui/EkWindows.h"
#include "io/EkFile.h"

#include <dlfcn.h>

EkDynamicLibrary::EkDynamicLibrary(const EkString& path) {
    void* const loaded = dlopen(EkFile::ToNative(path).c_str(), RTLD_NOW | RTLD_LOCAL);
    if (!loaded) throw EkException(EkString::FromUTF8(dlerror()), EkException::CannotOpen);
    // Copies share the handle; the last one to go closes the file.
    handle.reset(loaded, dlclose);

    const auto initialize = reinterpret_cast<EkLibraryInitialize>(GetFunction("EkLibraryDLLInitialize"));
    // A plain library still serves GetFunction; only CallService refuses it.
    if (!initialize) return;
    // Gone when the constructor returns, so the module must copy what it keeps.
    const EkLibraryCaller caller{&memoryServices, &GetEventLock(), path};
    module = initialize(&caller);
    if (!module) return;
    EkServiceArguments windows(&EkWindows::Get());
    module->CallService(u"EkWindowsConfiguration", windows); // refused by one that is in use
}

// Clears the module with the handle, since it belongs to the library being let go.
void EkDynamicLibrary::Free() { *this = {}; }

void EkDynamicLibrary::CheckLoaded() const {
    if (!handle)
        throw EkException(Translate(u"Dynamic link library has not been loaded."),
                          EkException::NotInitialized);
}

void* EkDynamicLibrary::GetFunction(const char* name) const {
    CheckLoaded();
    return dlsym(handle.get(), name);
}

intptr_t EkDynamicLibrary::CallService(std::u16string_view name, EkServiceArguments& arguments) const {
    CheckLoaded();
    if (!module) throw EkException(Translate(u"The library does not support Harvonel service access."));
    return module->CallService(name, arguments);
}
