#include "host/ModuleHandle.h"

#include "controls/RegisterControls.h"
#include "controls/dialogs/Dialogs.h"
#include "controls/help/ShowHelp.h"
#include "dsp/EkFFT.h"
#include "foundation/EkThread.h"
#include "foundation/GuiDoor.h"
#include "foundation/WorkerBell.h"
#include "graphics/EkFont.h"
#include "graphs/RegisterGraphs.h"
#include "gui/ControlMarks.h"
#include "gui/EkWindows.h"
#include "gui/EkXmlLoaderRegistry.h"
#include "host/EkModule.h"
#include "host/HostBridge.h"
#include "io/EkFile.h"
#include "richtext/EkSTML.h"
#include "styles/EkTexturedStyle.h"

namespace {

// Does what no editor does: ticks the instances, delivers posted events, and makes the calls to the hosts
// that no door will make. It sleeps while nothing happens.
class Worker final : public EkThread {
  public:
    Worker() : EkThread("Harvonel worker") {}
    ~Worker() override { Stop(); }

    bool IsThisThread() const { return std::this_thread::get_id() == self; }
    void RequestStop() {
        EkThread::RequestStop();
        bell.Ring();
    }
    void Stop() {
        RequestStop();
        WaitFor();
    }

    static thread_local bool current;

    std::mutex mutex; // guards the list alone
    std::vector<HostBridge*> instances;

  private:
    int Run() override {
        constexpr int shortest = 10, tick = 50, restWithEditor = 500, rest = 10000; // ms
        constexpr int calmTurns = 20;                                               // before it rests
        self = std::this_thread::get_id();
        current = true;
        for (int calm = 0; !IsStopRequested();) {
            const bool rests = calm >= calmTurns;
            const bool hasRung = bell.Await(!rests ? tick : hasEditor ? restWithEditor : rest, rests);
            calm = hasRung ? 0 : calm + 1;
            Guarded("ServeInstances", [this] { ServeInstances(); });
            MakeWaitingHostCalls();
            if (hasRung) Sleep(shortest); // however often it rings
        }
        return 0;
    }

    // Only tries the gate: whoever ends the module may hold it while waiting for this thread.
    void ServeInstances() {
        GuiDoor door(GuiDoor::Try);
        if (!door) return;
        std::vector<HostBridge*> present;
        {
            std::lock_guard lock(mutex);
            present = instances;
        }
        hasEditor = false;
        for (HostBridge* instance : present) {
            hasEditor |= instance->GetPlugin().IsEditorOpen();
            instance->Tick();
            instance->LeaveHostCalls();
        }
        if (GuiDoor::IsQuiet()) EkEventProcessor::GetGlobal().ProcessAll();
        EkFile::ForgetEndedPrograms();
    }

    WorkerBell& bell = WorkerBell::Get();
    bool hasEditor = false; // a host may hide it without a word

    std::atomic<std::thread::id> self;
};

constinit thread_local bool Worker::current = false;

// Made for the first instance, or for another module that asks. It stays until the file is unloaded, since
// others may keep the module object that long.
struct Shared {
    EkModule module;
    Worker worker;
};

constinit std::mutex mutex; // held while the worker starts and ends
constinit int handles = 0;
constinit Shared* shared = nullptr;

Shared& GetShared() {
    if (!shared) shared = new Shared;
    return *shared;
}

// What the rooms have for all instances.
void OpenRooms(const EkModule& module) {
    RegisterGuiControls();
    EkContentData::InstallRichText(
        [](const EkString& markup, bool singleLine) -> std::unique_ptr<EkContentPainter> {
            return std::make_unique<EkSTML>(markup, singleLine);
        });
    RegisterControls();
    RegisterGraphs();
    EkWindows& windows = EkWindows::Get();
    if (windows.modules++ == 0) {
        windows.stateFolder = module.GetModuleDataPath();
        windows.askToClose = AskToClose;
        const EkPluginSurroundings surroundings = module.GetSurroundings();
        windows.showHelp = [help = HelpSurroundings{module.GetName(), module.GetModuleDataPath(),
                                                    [surroundings](std::u16string_view id) {
                                                        return surroundings.LoadDocumentation(id);
                                                    }}](EkControl& control, HelpRequest how) {
            ShowHelp(control, how, help);
        };
        windows.makeStyle = [&module]() -> std::unique_ptr<EkStyle> {
            constexpr char16_t folder[] = u"EkTexturedStyles";
            StyleSources sources{&module.GetResources(),
                                 CombinePath(EkFile::GetDirectoryPart(module.GetPath()), u"ekstyle.ekrf"),
                                 {}};
            for (const auto place : {EkFile::UserData, EkFile::Data})
                sources.folders.Add(CombinePath(EkFile::GetSystemPath(place), folder));
            return std::make_unique<EkTexturedStyle>(std::move(sources),
                                                     CombinePath(module.GetModuleDataPath(), u"Style.cfg"));
        };
    }
}

void CloseRooms() {
    if (--EkWindows::Get().modules == 0) EkWindows::Get().Close();
    EkXmlLoaderRegistry::Clear();
    EkEventProcessor::GetGlobal().Clear();
    EkFont::FreeShared();
    FreeMarks();
    EkFFT::ReleasePlans();
}

// Hosts unload the file with instances alive, too: the worker must not run on without its code. Nothing else
// is touched then, since when the process ends the host's own threads may still play.
[[gnu::destructor]] void OnUnload() {
    static constexpr int longestHostCall = 1000;
    if (handles == 0)
        delete std::exchange(shared, nullptr);
    else if (!shared->worker.IsThisThread()) {
        shared->worker.RequestStop();
        shared->worker.WaitFor(longestHostCall);
    }
}

} // namespace

ModuleHandle::ModuleHandle() {
    std::lock_guard lock(mutex);
    auto& [module, worker] = GetShared();
    if (handles == 0) {
        OpenRooms(module);
        // It may still be ending by itself, see below.
        if (!worker.IsThisThread()) worker.Stop();
        worker.Start();
    }
    ++handles;
}

ModuleHandle::~ModuleHandle() {
    std::lock_guard lock(mutex);
    if (--handles > 0) return;
    Worker& worker = shared->worker;
    worker.RequestStop();
    // A host may end the last instance inside a call that the worker makes.
    if (!worker.IsThisThread()) worker.WaitFor();
    CloseRooms();
}

EkModule& ModuleHandle::GetModule() {
    std::lock_guard lock(mutex);
    return GetShared().module;
}

bool ModuleHandle::IsInUse() {
    std::lock_guard lock(mutex);
    return handles > 0;
}

bool ModuleHandle::IsWorker() { return Worker::current; }

void ModuleHandle::Add(HostBridge& instance) const {
    Worker& worker = shared->worker;
    std::lock_guard lock(worker.mutex);
    worker.instances.push_back(&instance);
}

void ModuleHandle::Remove(HostBridge& instance) const {
    Worker& worker = shared->worker;
    std::lock_guard lock(worker.mutex);
    std::erase(worker.instances, &instance);
}
