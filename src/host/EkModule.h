#pragma once

#include "foundation/EkLock.h"
#include "foundation/EkMemoryServices.h"
#include "io/EkResourceSet.h"
#include "plugin/EkAudioPlugin.h"
#include "plugin/EkServiceArguments.h"

struct EkLibraryCaller;

// The loaded file as an object: where it lies, what is embedded in it, and what other modules of the maker
// may ask of it by name. There is one from the first plug-in on, until the file is unloaded.
class EkModule {
  public:
    EkModule();
    virtual ~EkModule() = default;
    EkModule(const EkModule&) = delete;
    EkModule& operator=(const EkModule&) = delete;

    // Names are compared without case; -1 when there is no such service. Virtual, so that the code of the
    // module runs that the object belongs to.
    virtual intptr_t CallService(std::u16string_view name, EkServiceArguments& arguments);

    // Another module has loaded this one. It keeps what both use as long as this one needs it.
    void OnLoadedBy(const EkLibraryCaller& caller);

    const EkString& GetPath() const { return path; }
    const EkString& GetName() const { return name; }
    const EkResourceSet& GetResources() const { return resources; }

    // Folders of the user, created where they are missing.
    static EkString GetDataPath(std::u16string_view folder);
    EkString GetModuleDataPath() const { return GetDataPath(name); }
    static EkString GetGlobalDataPath() { return GetDataPath(u"Data"); } // for all plug-ins of the maker
    EkPluginSurroundings GetSurroundings() const;

  private:
    const EkString name = u"Harvonel Brantel", path;
    EkResourceSet resources;
    std::shared_ptr<void> loader; // the file of the module that has loaded this one
};

// What a module hands over when it loads another one and calls its EkLibraryDLLInitialize.
struct EkLibraryCaller {
    const EkMemoryServices* services = nullptr; // kept for others: this module allocates by itself
    EkSynchronizer* eventLock = nullptr;        // both use it from now on
    EkString path;                              // of the caller
};
using EkLibraryInitialize = EkModule* (*)(const EkLibraryCaller* caller);
