#pragma once

#include "foundation/EkString.h"
#include "host/EkModule.h"

#include <memory>

// Another shared object. A module of the maker is asked for its services.
class EkDynamicLibrary {
  public:
    EkDynamicLibrary() = default;
    // Throws what the system says when the file cannot be loaded.
    explicit EkDynamicLibrary(const EkString& path);

    void Free();
    // Null when the library has no such function. Throws when nothing is loaded.
    void* GetFunction(const char* name) const;
    // -1 when the module has no such service. Throws when nothing is loaded or it is no module of the maker.
    intptr_t CallService(std::u16string_view name, EkServiceArguments& arguments) const;

  private:
    void CheckLoaded() const;

    std::shared_ptr<void> handle;
    EkModule* module = nullptr; // of the library, which also keeps it
};
