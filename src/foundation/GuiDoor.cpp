#include "foundation/GuiDoor.h"

#include "foundation/EkException.h"
#include "foundation/EkList.h"
#include "foundation/Lasting.h"
#include "foundation/WorkerBell.h"

#include <pthread.h>

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

using Clock = std::chrono::steady_clock;
using Callers = GuiInstance::Callers;

namespace {

constexpr auto patience = std::chrono::milliseconds(500);

bool IsLongAgo(Clock::time_point time) { return Clock::now() - time > patience; }

} // namespace

struct GuiGate {
    std::mutex mutex;
    std::atomic<pthread_t> owner{0}; // 0: nobody
    int levels = 0;                  // only for the owner

    bool IsHeld() const { return owner.load(std::memory_order_relaxed) == pthread_self(); }
    bool Enter(GuiDoor::Waiting waiting) {
        if (!IsHeld()) {
            if (waiting == GuiDoor::Wait)
                mutex.lock();
            else if (!mutex.try_lock())
                return false;
            owner.store(pthread_self(), std::memory_order_relaxed);
        }
        ++levels;
        return true;
    }
    void LeaveAll() {
        levels = 0;
        owner.store(0, std::memory_order_relaxed);
        mutex.unlock();
    }
};

namespace {

constinit GuiGate ownGate;
constinit std::atomic<GuiGate*> gate{&ownGate};
constinit thread_local const GuiDoor* outermost = nullptr; // of this thread's open doors
constinit std::atomic<Clock::time_point> lastDoor{};

} // namespace

GuiGate& GetGuiGate() { return *gate.load(std::memory_order_relaxed); }

void SetGuiGate(GuiGate* other) { gate.store(other ? other : &ownGate, std::memory_order_relaxed); }

// All members under the lock of `HostCalls`.
struct GuiInstance::State {
    struct Call {
        std::function<void()> function;
        Callers callers;
    };

    explicit State(Callers callers) : callers(callers) {}

    bool MayBeCalledByWorker() const {
        if (doors > 0 || servedByHost) return false;
        return !editorOpen || (callers == Callers::AnyThread && IsLongAgo(lastDoor));
    }

    const Callers callers;
    bool editorOpen = false, servedByHost = false, ended = false;
    int doors = 0;
    Clock::time_point lastDoor = Clock::now();
    std::deque<Call> calls;
    std::thread::id caller; // who is making a call at the moment
};

namespace {

struct HostCalls {
    std::mutex mutex;
    std::condition_variable made;
    EkList<std::shared_ptr<GuiInstance::State>> instances;
    std::atomic<int> waiting{0};
};

HostCalls& GetHostCalls() { return Lasting<HostCalls>(); }

// Whoever comes while another call is being made leaves the rest to it.
void MakeCalls(GuiInstance::State& instance, bool worker) {
    HostCalls& all = GetHostCalls();
    std::unique_lock lock(all.mutex);
    while (instance.caller == std::thread::id()) {
        if (worker && !instance.MayBeCalledByWorker()) return;
        const auto next = std::find_if(instance.calls.begin(), instance.calls.end(), [&](const auto& call) {
            return !worker || call.callers == Callers::AnyThread;
        });
        if (next == instance.calls.end()) return;
        std::function<void()> function = std::move(next->function);
        instance.calls.erase(next);
        --all.waiting;
        instance.caller = std::this_thread::get_id();
        lock.unlock();
        Guarded("Afterwards", function);
        function = nullptr;
        lock.lock();
        instance.caller = {};
        all.made.notify_all();
    }
}

} // namespace

GuiInstance::GuiInstance(Callers callers) : state(std::make_shared<State>(callers)) {
    HostCalls& all = GetHostCalls();
    std::lock_guard lock(all.mutex);
    all.instances.Add(state);
}

void GuiInstance::SetEditorOpen(bool open) {
    std::lock_guard lock(GetHostCalls().mutex);
    state->editorOpen = open;
    state->lastDoor = Clock::now();
    WorkerBell::Get().Ring(); // it looks after editors that their host forgets
}

void GuiInstance::SetServedByHost(bool served) {
    std::lock_guard lock(GetHostCalls().mutex);
    state->servedByHost = served;
}

void GuiInstance::End() {
    HostCalls& all = GetHostCalls();
    std::deque<State::Call> dropped; // freed without the lock
    std::unique_lock lock(all.mutex);
    if (state->ended) return;
    state->ended = true;
    all.waiting -= int(state->calls.size());
    dropped.swap(state->calls);
    std::erase(all.instances, state);
    if (all.instances.empty()) all.instances.shrink_to_fit();
    all.made.wait(lock, [&] {
        return state->caller == std::thread::id() || state->caller == std::this_thread::get_id();
    });
}

void Afterwards(GuiInstance& instance, std::function<void()> call, Callers callers) {
    HostCalls& all = GetHostCalls();
    std::lock_guard lock(all.mutex);
    if (instance.state->ended) return;
    instance.state->calls.push_back({std::move(call), callers});
    ++all.waiting;
    WorkerBell::Get().Ring();
}

void MakeWaitingHostCalls() {
    HostCalls& all = GetHostCalls();
    if (all.waiting == 0) return;
    EkList<std::shared_ptr<GuiInstance::State>> instances;
    {
        std::lock_guard lock(all.mutex);
        instances = all.instances;
    }
    for (const auto& instance : instances) MakeCalls(*instance, true);
}

void MakeHostCallsOf(GuiInstance& instance) {
    const std::shared_ptr<GuiInstance::State> held = instance.state;
    MakeCalls(*held, false);
}

GuiDoor::GuiDoor(GuiInstance& instance, Waiting waiting)
    : instance(instance.state), open(GetGuiGate().Enter(waiting)) {
    if (open && !outermost) outermost = this;
    // A door that stays shut is a sign of life, too.
    lastDoor = Clock::now();
    std::lock_guard lock(GetHostCalls().mutex);
    this->instance->lastDoor = Clock::now();
    this->instance->doors += open;
}

GuiDoor::GuiDoor(Waiting waiting) : open(GetGuiGate().Enter(waiting)) {
    if (open && !outermost) outermost = this;
}

GuiDoor::~GuiDoor() {
    if (!open) return;
    if (outermost == this) outermost = nullptr;
    GuiGate& entered = GetGuiGate();
    const bool last = --entered.levels == 0;
    if (last) entered.LeaveAll();
    if (!instance) return;
    lastDoor = Clock::now();
    {
        std::lock_guard lock(GetHostCalls().mutex);
        --instance->doors;
        instance->lastDoor = Clock::now();
    }
    if (last) MakeCalls(*instance, false);
}

bool GuiDoor::IsHeld() { return GetGuiGate().IsHeld(); }

bool GuiDoor::IsQuiet() { return IsLongAgo(lastDoor); }

GuiPause::GuiPause() {
    if (!GuiDoor::IsHeld()) return;
    levels = GetGuiGate().levels;
    GetGuiGate().LeaveAll();
    if (!outermost || !outermost->instance) return;
    lastDoor = Clock::now();
    MakeCalls(*outermost->instance, false);
}

GuiPause::~GuiPause() {
    if (levels == 0) return;
    GetGuiGate().Enter(GuiDoor::Wait);
    GetGuiGate().levels = levels;
}
