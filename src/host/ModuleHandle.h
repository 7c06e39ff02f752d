#pragma once

class EkModule;
class HostBridge;

// Every instance holds one. The first starts the module's worker; the last ends all threads before the host's
// call returns, and frees what the rooms keep for all instances. Loading the file does neither.
class ModuleHandle {
  public:
    ModuleHandle();
    ~ModuleHandle();
    ModuleHandle(const ModuleHandle&) = delete;
    ModuleHandle& operator=(const ModuleHandle&) = delete;

    // Also without an instance.
    static EkModule& GetModule();
    static bool IsInUse();
    // Whether this thread is the module's worker, and not one of the host.
    static bool IsWorker();

    // The worker serves the instance from now on. Its thread holds the gate meanwhile, so whoever removes an
    // instance holds it too.
    void Add(HostBridge& instance) const;
    void Remove(HostBridge& instance) const;
};
