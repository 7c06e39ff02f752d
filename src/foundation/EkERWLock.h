#pragma once

#include <condition_variable>
#include <cstdint>
#include <mutex>
#include <thread>
#include <vector>

// Many readers or one writer. One in each top-level window guards its control tree.
//
// A thread that holds it in any way may read again at once, a writer may write again, and a reader may go on
// to write: it waits until every other reader has left or waits to write as well. Then another one may have
// written in between: read again what was read. New readers wait while somebody waits to write.
class EkERWLock {
  public:
    enum Mode { Read, Write };

    // Waits at most so many milliseconds, for ever with -1. 0: granted, and to be released once; 1: not.
    int32_t Acquire(Mode mode, int32_t timeout = -1);
    void Release(Mode mode);

  private:
    struct Holds {
        std::thread::id thread;
        int reads = 0, writes = 0;
    };

    Holds& GetOwn();
    void Forget(); // the own entry, when nothing is held any more
    bool CanAcquire(Mode mode, const Holds& own) const;

    std::mutex mutex;
    std::condition_variable changed;
    std::vector<Holds> threads; // those that hold it or wait; few at a time
    int readers = 0, writers = 0;
    // Threads that wait to write, and the reads that they hold meanwhile.
    int waitingWriters = 0, waitingWriterReads = 0;
};

// Holds the lock for a block. Null holds nothing. Throws when the time-out ends first.
class EkSynchronizationGuard {
  public:
    EkSynchronizationGuard(EkERWLock* lock, EkERWLock::Mode mode, int32_t timeout = -1);
    ~EkSynchronizationGuard() {
        if (lock) lock->Release(mode);
    }
    EkSynchronizationGuard(const EkSynchronizationGuard&) = delete;
    EkSynchronizationGuard& operator=(const EkSynchronizationGuard&) = delete;

  private:
    EkERWLock* const lock;
    const EkERWLock::Mode mode;
};
