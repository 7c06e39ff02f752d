/*
 * Implements the locks behind EkSynchronizer and the choice of the event lock. EkLock relies on a
 * recursive pthread mutex, while EkMutex and EkSemaphore keep a count under a std::mutex that is
 * held only briefly, and wait on a condition variable for the count to change.
 */
#include "foundation/EkLock.h"

#include "foundation/Await.h"
#include "foundation/EkException.h"
#include "foundation/Lasting.h"

#include <atomic>

EkLock::EkLock(Use use) {
    pthread_mutexattr_t attributes;
    pthread_mutexattr_init(&attributes);
    pthread_mutexattr_settype(&attributes, PTHREAD_MUTEX_RECURSIVE);
    if (use == Use::Audio) pthread_mutexattr_setprotocol(&attributes, PTHREAD_PRIO_INHERIT);
    pthread_mutex_init(&mutex, &attributes);
    pthread_mutexattr_destroy(&attributes);
}

int32_t EkLock::Acquire(int32_t timeout) {
    return (timeout == 0 ? pthread_mutex_trylock(&mutex) : pthread_mutex_lock(&mutex)) == 0 ? 0 : 1;
}

int32_t EkMutex::Acquire(int32_t timeout) {
    const auto self = std::this_thread::get_id();
    std::unique_lock lock(mutex);
    // The owner passes at once, so nested calls only raise `levels`. After two calls it is 2, and
    // another thread gets in only after two releases.
    if (!Await(released, lock, timeout, [&] { return levels == 0 || owner == self; })) return 1;
    owner = self;
    ++levels;
    return 0;
}

void EkMutex::Release() {
    std::lock_guard lock(mutex);
    if (--levels == 0) released.notify_one();
}

int32_t EkSemaphore::Acquire(int32_t timeout) {
    std::unique_lock lock(mutex);
    if (!Await(added, lock, timeout, [&] { return units > 0; })) return 1;
    --units;
    return 0;
}

void EkSemaphore::Release() {
    std::lock_guard lock(mutex);
    ++units;
    added.notify_one();
}

// When this throws, the destructor does not run, so a lock that was not acquired is not released.
EkSynchronizerGuard::EkSynchronizerGuard(EkSynchronizer* lock, int32_t timeout) : held(lock) {
    if (lock && lock->Acquire(timeout) != 0) throw EkException(u"Could not acquire mutex.");
}

namespace {
// Lasting is given a type and no arguments, so the kind of lock is chosen in the member's
// initializer.
struct EventLock {
    EkLock lock{EkLock::Use::Busy};
};
std::atomic<EkSynchronizer*> lentEventLock{nullptr};
} // namespace

EkSynchronizer& GetEventLock() {
    // Pairs with the release store in SetEventLock: whoever sees the lent pointer also sees the
    // lock fully set up.
    EkSynchronizer* const lent = lentEventLock.load(std::memory_order_acquire);
    return lent ? *lent : Lasting<EventLock>().lock;
}

void SetEventLock(EkSynchronizer* lock) { lentEventLock.store(lock, std::memory_order_release); }
