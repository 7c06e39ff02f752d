#pragma once

#include <pthread.h>

#include <condition_variable>
#include <cstdint>
#include <mutex>
#include <thread>

// The smallest interface of a lock. Exactly these two operations in this order: other modules of the maker
// hand their own lock in.
class EkSynchronizer {
  public:
    // Waits at most so many milliseconds, for ever with -1; 0 means acquired.
    virtual int32_t Acquire(int32_t timeout) = 0;
    virtual void Release() = 0;

  protected:
    ~EkSynchronizer() = default;
};

// Re-entrant for its owner. A time-out of 0 tries; any other value waits without limit.
class EkLock final : public EkSynchronizer {
  public:
    // Audio: a holder of low priority is lifted while a thread of higher priority waits. Busy: cheaper when
    // many threads come at once.
    enum class Use { Audio, Busy };

    explicit EkLock(Use use = Use::Audio);
    ~EkLock() { pthread_mutex_destroy(&mutex); }
    EkLock(const EkLock&) = delete;
    EkLock& operator=(const EkLock&) = delete;

    int32_t Acquire(int32_t timeout = -1) override;
    void Release() override { pthread_mutex_unlock(&mutex); }

  private:
    pthread_mutex_t mutex;
};

// Like EkLock, but a positive time-out is one.
class EkMutex final : public EkSynchronizer {
  public:
    int32_t Acquire(int32_t timeout = -1) override;
    void Release() override;

  private:
    std::mutex mutex;
    std::condition_variable released;
    std::thread::id owner;
    int levels = 0;
};

// Counts units: Acquire takes one, Release adds one.
class EkSemaphore final : public EkSynchronizer {
  public:
    explicit EkSemaphore(int units = 0) : units(units) {}

    int32_t Acquire(int32_t timeout = -1) override;
    void Release() override;

  private:
    std::mutex mutex;
    std::condition_variable added;
    int units;
};

// Holds a lock for a block; a lock that cannot be had throws "Could not acquire mutex.". Null holds nothing.
class EkSynchronizerGuard {
  public:
    explicit EkSynchronizerGuard(EkSynchronizer& lock, int32_t timeout = -1)
        : EkSynchronizerGuard(&lock, timeout) {}
    explicit EkSynchronizerGuard(EkSynchronizer* lock, int32_t timeout = -1);
    ~EkSynchronizerGuard() {
        if (held) held->Release();
    }
    EkSynchronizerGuard(const EkSynchronizerGuard&) = delete;
    EkSynchronizerGuard& operator=(const EkSynchronizerGuard&) = delete;

  private:
    EkSynchronizer* held;
};

// The one lock behind all handler lists and queues of posted events, held for moments only and never while a
// handler runs. The last in the order of locks.
EkSynchronizer& GetEventLock();
// Another module of the maker may lend its lock, so that both share one. Null: the module's own again. Only
// while no events are used.
void SetEventLock(EkSynchronizer* lock);
