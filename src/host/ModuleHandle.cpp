#include "host/ModuleHandle.h"

#include "dsp/EkFFT.h"
#include "foundation/EkThread.h"
#include "foundation/GuiDoor.h"
#include "foundation/Lasting.h"
#include "graphics/EkFont.h"
#include "host/HostBridge.h"

namespace {

// Does what no editor does: ticks the instances, delivers posted events, and makes the calls to the hosts
// that no door will make.
class Worker final : public EkThread {
  public:
    Worker() : EkThread("Harvonel worker") {}
    ~Worker() override { Stop(); }

    bool IsThisThread() const { return std::this_thread::get_id() == self; }

    std::mutex mutex; // guards the list alone
    std::vector<HostBridge*> instances;

  private:
    static constexpr int milliseconds = 10, turnsOfTick = 5;

    int Run() override {
        self = std::this_thread::get_id();
        EkEventProcessor& events = EkEventProcessor::GetGlobal();
        events.StartDraining();
        for (int turn = 0; Sleep(milliseconds); ++turn) {
            Guarded("worker", [&] { ServeInstances(turn % turnsOfTick == 0, events); });
            MakeWaitingHostCalls();
        }
        events.StopDraining();
        return 0;
    }

    // Only tries the gate: whoever ends the module may hold it while waiting for this thread.
    void ServeInstances(bool tick, EkEventProcessor& events) {
        GuiDoor door(GuiDoor::Try);
        if (!door) return;
        std::vector<HostBridge*> present;
        {
            std::lock_guard lock(mutex);
            present = instances;
        }
        for (HostBridge* instance : present) {
            if (tick) instance->Tick();
            instance->LeaveHostCalls();
        }
        if (GuiDoor::IsQuiet()) events.ProcessAll();
    }

    std::atomic<std::thread::id> self;
};

struct Module {
    std::mutex mutex; // held while the worker starts and ends
    int handles = 0;
    Worker worker;
};

Module& GetModule() { return Lasting<Module>(); }

void FreeShared() {
    EkEventProcessor::GetGlobal().Clear();
    EkFont::FreeShared();
    EkFFT::ReleasePlans();
}

// A host that ended the last instance inside a call from the worker left that thread to end by itself.
[[gnu::destructor]] void OnUnload() {
    Module& module = GetModule();
    if (module.handles == 0) module.worker.Stop();
}

} // namespace

ModuleHandle::ModuleHandle() {
    Module& module = GetModule();
    std::lock_guard lock(module.mutex);
    if (module.handles == 0) {
        if (!module.worker.IsThisThread()) module.worker.Stop();
        module.worker.Start();
    }
    ++module.handles;
}

ModuleHandle::~ModuleHandle() {
    Module& module = GetModule();
    std::lock_guard lock(module.mutex);
    if (--module.handles > 0) return;
    module.worker.RequestStop();
    if (!module.worker.IsThisThread()) module.worker.WaitFor();
    module.worker.instances.shrink_to_fit();
    FreeShared();
}

void ModuleHandle::Add(HostBridge& instance) const {
    Worker& worker = GetModule().worker;
    std::lock_guard lock(worker.mutex);
    worker.instances.push_back(&instance);
}

void ModuleHandle::Remove(HostBridge& instance) const {
    Worker& worker = GetModule().worker;
    std::lock_guard lock(worker.mutex);
    std::erase(worker.instances, &instance);
}
