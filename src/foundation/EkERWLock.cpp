#include "foundation/EkERWLock.h"

#include "foundation/Await.h"
#include "foundation/EkException.h"

#include <algorithm>

EkERWLock::Holds& EkERWLock::GetOwn() {
    const auto self = std::this_thread::get_id();
    const auto found = std::find_if(threads.begin(), threads.end(),
                                    [&](const Holds& holds) { return holds.thread == self; });
    return found != threads.end() ? *found : threads.emplace_back(Holds{self});
}

bool EkERWLock::CanAcquire(Mode mode, const Holds& own) const {
    if (own.writes > 0) return true;
    if (mode == Read) return own.reads > 0 || (writers == 0 && waitingWriters == 0);
    return writers == 0 && readers == waitingWriterReads;
}

int32_t EkERWLock::Acquire(Mode mode, int32_t timeout) {
    std::unique_lock lock(mutex);
    const int reads = GetOwn().reads;
    if (mode == Write) {
        ++waitingWriters;
        waitingWriterReads += reads;
        // Another reader that waits to write may be waiting for this one only.
        if (reads > 0) changed.notify_all();
    }
    // Other threads add and remove their holds while this one waits, so the own ones are looked up each time.
    const auto granted = [&] { return CanAcquire(mode, GetOwn()); };
    const bool acquired = Await(changed, lock, timeout, granted);
    if (mode == Write) {
        --waitingWriters;
        waitingWriterReads -= reads;
    }
    if (!acquired) {
        Forget();
        changed.notify_all();
        // Another one may have been let in to write because this reader was waiting as well.
        if (reads > 0) changed.wait(lock, [&] { return writers == 0; });
        return 1;
    }
    Holds& own = GetOwn();
    ++(mode == Read ? readers : writers);
    ++(mode == Read ? own.reads : own.writes);
    return 0;
}

void EkERWLock::Release(Mode mode) {
    std::lock_guard lock(mutex);
    Holds& own = GetOwn();
    --(mode == Read ? readers : writers);
    --(mode == Read ? own.reads : own.writes);
    Forget();
    changed.notify_all();
}

void EkERWLock::Forget() {
    Holds& own = GetOwn();
    if (own.reads != 0 || own.writes != 0) return;
    own = threads.back();
    threads.pop_back();
}

EkSynchronizationGuard::EkSynchronizationGuard(EkERWLock* lock, EkERWLock::Mode mode, int32_t timeout)
    : lock(lock), mode(mode) {
    if (lock && lock->Acquire(mode, timeout) != 0)
        throw EkException(u"Could not acquire emulated synchronization object.");
}
