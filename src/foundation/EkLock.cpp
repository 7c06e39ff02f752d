#include "foundation/EkLock.h"

#include "foundation/EkException.h"
#include "foundation/Lasting.h"

#include <atomic>

EkLock::EkLock() {
    pthread_mutexattr_t attributes;
    pthread_mutexattr_init(&attributes);
    pthread_mutexattr_settype(&attributes, PTHREAD_MUTEX_RECURSIVE);
    pthread_mutexattr_setprotocol(&attributes, PTHREAD_PRIO_INHERIT);
    pthread_mutex_init(&mutex, &attributes);
    pthread_mutexattr_destroy(&attributes);
}

int32_t EkLock::Acquire(int32_t timeout) {
    return (timeout == 0 ? pthread_mutex_trylock(&mutex) : pthread_mutex_lock(&mutex)) == 0 ? 0 : 1;
}

EkSynchronizerGuard::EkSynchronizerGuard(EkSynchronizer* lock, int32_t timeout) : held(lock) {
    if (lock && lock->Acquire(timeout) != 0) throw EkException(u"Could not acquire mutex.");
}

namespace {
std::atomic<EkSynchronizer*> lentEventLock{nullptr};
}

EkSynchronizer& GetEventLock() {
    EkSynchronizer* const lent = lentEventLock.load(std::memory_order_acquire);
    return lent ? *lent : Lasting<EkLock>();
}

void SetEventLock(EkSynchronizer* lock) { lentEventLock.store(lock, std::memory_order_release); }
