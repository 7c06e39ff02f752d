/*
 * Tests who may hold the locks at the same time, first step by step and then under load.
 * OnOtherThread asks from a second thread, because the thread that owns a lock may enter it again.
 * A timeout of 0 turns waiting into an immediate answer, where Acquire returns 0 for success. The
 * last tests check mutual exclusion among eight threads and that a waiting reader sleeps.
 */
#include "foundation/EkLock.h"
#include "foundation/EkERWLock.h"
#include "foundation/EkException.h"

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <ctime>
#include <functional>
#include <future>
#include <thread>
#include <vector>

namespace {

// The launch policy forces a new thread; a deferred call would run on the caller, which already
// owns the lock. get() waits for the result and rethrows an exception from there, so EXPECT_THROW
// can see it.
template <class Call> auto OnOtherThread(Call call) { return std::async(std::launch::async, call).get(); }

} // namespace

TEST(EkLock, TriesAndWaits) {
    EkLock lock;
    EkMutex mutex;
    for (EkSynchronizer* const tried : std::initializer_list<EkSynchronizer*>{&lock, &mutex}) {
        const auto enter = [&] { EkSynchronizerGuard guard(tried, 0); };
        {
            // The same thread enters twice, once by pointer and once by reference. Both guards end
            // with the block, after which another thread gets in.
            EkSynchronizerGuard outer(tried), inner(*tried, 0);
            EXPECT_THROW(OnOtherThread(enter), EkException);
        }
        EXPECT_NO_THROW(OnOtherThread(enter));
    }
    EkSemaphore semaphore(1);
    EXPECT_EQ(semaphore.Acquire(), 0);
    EXPECT_EQ(semaphore.Acquire(1), 1);
    semaphore.Release();
    EXPECT_EQ(semaphore.Acquire(0), 0);
}

TEST(EkERWLock, WhoMayEnter) {
    EkERWLock lock;
    const auto tryOther = [&](EkERWLock::Mode mode) {
        return OnOtherThread([&] {
            const bool granted = lock.Acquire(mode, 0) == 0;
            if (granted) lock.Release(mode);
            return granted;
        });
    };
    // The only reader may also become the writer. Two reads and two writes are now held, and each
    // needs its own Release.
    for (const auto mode : {EkERWLock::Read, EkERWLock::Read, EkERWLock::Write, EkERWLock::Write})
        EXPECT_EQ(lock.Acquire(mode, 0), 0);
    EXPECT_FALSE(tryOther(EkERWLock::Read));
    lock.Release(EkERWLock::Write);
    lock.Release(EkERWLock::Write);
    EXPECT_TRUE(tryOther(EkERWLock::Read));
    EXPECT_FALSE(tryOther(EkERWLock::Write));

    // A new reader waits while somebody waits to write; who reads already may read again.
    std::atomic<bool> written{false};
    std::thread writer([&] {
        EkSynchronizationGuard guard(&lock, EkERWLock::Write);
        written = true;
    });
    while (tryOther(EkERWLock::Read)) std::this_thread::yield();
    // If this read had to queue behind the waiting writer, the two threads would wait for each
    // other for good.
    EXPECT_EQ(lock.Acquire(EkERWLock::Read, 0), 0);
    EXPECT_FALSE(written);
    // Two reads come from the loop at the start and one from just above. The writer gets in only
    // after the third release.
    for (int i = 0; i < 3; ++i) lock.Release(EkERWLock::Read);
    writer.join();
    EXPECT_TRUE(tryOther(EkERWLock::Write));
}

TEST(EkERWLock, NeverTwoWritersNorAWriterBesideReaders) {
    EkERWLock lock;
    // Deliberately not atomic: only the lock protects it. Two writers at once would lose an
    // increment and leave it below `writes`.
    int value = 0;
    std::atomic<int> writes{0};
    std::vector<std::thread> threads;
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(200);
    for (int t = 0; t < 8; ++t)
        threads.emplace_back([&, t] {
            // Starting at t spreads the threads over the cases: 3 writes alone, 5 writes while
            // reading, 1 tries a write while reading, and 21 reads inside a write.
            for (int i = t; std::chrono::steady_clock::now() < end; ++i) {
                const auto write = [&] {
                    EkSynchronizationGuard guard(&lock, EkERWLock::Write);
                    const int before = value;
                    std::this_thread::yield();
                    value = before + 1;
                    ++writes;
                    if (i % 7 == 0) {
                        EkSynchronizationGuard inside(&lock, EkERWLock::Read);
                        EXPECT_EQ(value, before + 1);
                    }
                };
                if (i % 3 == 0) {
                    write();
                    continue;
                }
                EkSynchronizationGuard guard(&lock, EkERWLock::Read);
                if (i % 5 == 0) write();
                // In vain or not: others may have written meanwhile, but none writes now.
                if (i % 5 == 1 && lock.Acquire(EkERWLock::Write, 1) == 0) lock.Release(EkERWLock::Write);
                // Read only after the attempts to write, since others may have written while this
                // thread waited for its turn.
                const int before = value;
                std::this_thread::yield();
                EXPECT_EQ(value, before);
            }
        });
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(value, writes);
    // Succeeds at once only if no thread has left a hold behind.
    EXPECT_EQ(lock.Acquire(EkERWLock::Write, 0), 0);
}

TEST(EkERWLock, WaitingCostsNoProcessorTime) {
    EkERWLock lock;
    lock.Acquire(EkERWLock::Write);
    std::promise<double> used;
    std::thread reader([&] {
        // This clock counts only the processor time of the calling thread, so it must be read on
        // the reader's own thread. A reader that spins through the 300 ms would use far more than
        // the 0.05 seconds allowed.
        const auto now = [] {
            timespec time;
            clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
            return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
        };
        const double start = now();
        EkSynchronizationGuard guard(&lock, EkERWLock::Read);
        used.set_value(now() - start);
    });
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    lock.Release(EkERWLock::Write);
    reader.join();
    EXPECT_LT(used.get_future().get(), 0.05);
}
