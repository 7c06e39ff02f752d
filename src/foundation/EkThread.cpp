/*
 * Leads one system thread through None, Created, Running and Ended, and back to None once it is
 * joined. Start and SetPriority create it; Main then reports its id and waits until it may call
 * Run. State, flags and result are guarded by `mutex`, and each change that others wait for is
 * announced through `changed`. Creating and joining also need `changing`, taken first.
 */
#include "foundation/EkThread.h"

#include "foundation/Await.h"
#include "foundation/Translate.h"

#include <sys/resource.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>

namespace {

// For each priority, what the thread leaves to others. Values below 0 need rights that few users have.
constexpr int niceValues[] = {19, 10, 5, 0, -5, -10, -20};

} // namespace

EkThread::~EkThread() {
    // The derived class did not call Stop: its members are gone while Run may still use them.
    if (IsRunning()) ReportGuarded("EkThread::~EkThread");
    // Also ends a thread that SetPriority created and nobody started.
    Stop();
}

// The caller holds `changing`, so no one else can join the same handle while `mutex` is free for
// queries.
void EkThread::Join(std::unique_lock<std::mutex>& lock) {
    if (state != State::Ended) return;
    lock.unlock();
    pthread_join(handle, nullptr);
    lock.lock();
    state = State::None;
    result = -2;
}

// Joins an ended thread first and leaves a living one alone.
void EkThread::Create() {
    std::unique_lock lock(mutex);
    Join(lock);
    if (state != State::None) return;

    // Explicit scheduling: a host may start us from a thread with real-time priority. That is named, too, or
    // the system takes the caller's, which this policy refuses.
    pthread_attr_t attributes;
    pthread_attr_init(&attributes);
    pthread_attr_setinheritsched(&attributes, PTHREAD_EXPLICIT_SCHED);
    pthread_attr_setschedpolicy(&attributes, SCHED_OTHER);
    const sched_param usual{};
    pthread_attr_setschedparam(&attributes, &usual);
    sigset_t all;
    sigfillset(&all);
    // As an attribute the mask holds from the thread's first moment.
    pthread_attr_setsigmask_np(&attributes, &all);
    // An old id would end the wait below too early.
    systemId = 0;
    const int failure = pthread_create(
        &handle, &attributes,
        [](void* self) -> void* {
            static_cast<EkThread*>(self)->Main();
            return nullptr;
        },
        this);
    pthread_attr_destroy(&attributes);
    // The state is still None here, so another Start can try again.
    if (failure) throw EkException(Translate(u"Could not create system thread."));
    state = State::Created;
    changed.wait(lock, [&] { return systemId != 0; });
}

void EkThread::Start() {
    std::lock_guard guard(changing);
    {
        std::lock_guard lock(mutex);
        // Cleared before Create, since Main skips Run when it finds a stop request.
        stopRequested = woken = false;
    }
    Create();
    std::lock_guard lock(mutex);
    if (state == State::Created) state = State::Running;
    changed.notify_all();
}

void EkThread::SetPriority(Priority priority) {
    std::lock_guard guard(changing);
    Create();
    std::lock_guard lock(mutex);
    // On Linux the nice value belongs to the single thread, so its id serves as the process id.
    // The id of an ended thread is no longer used.
    if (state != State::Ended && setpriority(PRIO_PROCESS, id_t(systemId), niceValues[int(priority)]) != 0)
        throw EkException(Translate(u"Could not set thread priority."));
}

void EkThread::RequestStop() {
    std::lock_guard lock(mutex);
    stopRequested = true;
    changed.notify_all();
}

bool EkThread::IsStopRequested() const {
    std::lock_guard lock(mutex);
    return stopRequested;
}

bool EkThread::WaitFor(int milliseconds) {
    std::unique_lock lock(mutex);
    if (!Await(changed, lock, milliseconds, [&] { return state == State::None || state == State::Ended; }))
        return false;
    // `mutex` is released to keep the order of locks. Join tests the state again, as another
    // caller may have joined meanwhile.
    lock.unlock();
    std::lock_guard guard(changing);
    lock.lock();
    Join(lock);
    return true;
}

bool EkThread::IsRunning() const {
    std::lock_guard lock(mutex);
    return state == State::Running;
}

int EkThread::GetResult() const {
    std::lock_guard lock(mutex);
    return result;
}

void EkThread::Wake() {
    std::lock_guard lock(mutex);
    woken = true;
    changed.notify_all();
}

bool EkThread::Sleep(int milliseconds) {
    std::unique_lock lock(mutex);
    // Time running out and a wake count alike; only a stop request makes the result false.
    Await(changed, lock, milliseconds, [&] { return stopRequested || woken; });
    woken = false;
    return !stopRequested;
}

void EkThread::Main() {
    pthread_setname_np(pthread_self(), name);
    bool wanted;
    {
        std::unique_lock lock(mutex);
        systemId = gettid();
        changed.notify_all();
        changed.wait(lock, [&] { return state == State::Running || stopRequested; });
        wanted = !stopRequested;
    }
    if (wanted)
        Guarded("EkThread::Run", [&] {
            // The inner guard turns an exception into -1, so that OnRunFinished and the
            // notification still follow.
            const int returned = Guarded("EkThread::Run", -1, [&] { return Run(); });
            {
                // The lock ends before OnRunFinished, which may then call methods that take it.
                std::lock_guard lock(mutex);
                result = returned;
            }
            OnRunFinished();
            if (finishProcessor) {
                finished.Post({this}, *finishProcessor);
                finishProcessor->Signal();
            }
        });
    std::lock_guard lock(mutex);
    // Last of all, because WaitFor may join from now on.
    state = State::Ended;
    changed.notify_all();
}

void SleepMilliseconds(int milliseconds) { usleep(useconds_t(std::max(milliseconds, 0)) * 1000); }
