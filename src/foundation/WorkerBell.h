#pragma once

#include <semaphore.h>

#include <atomic>

// What the module's worker listens to, so that it sleeps while nothing happens. Every thread may ring, audio
// threads too: nobody waits here but the worker.
class WorkerBell {
  public:
    WorkerBell() { sem_init(&wakeUp, 0, 0); }
    WorkerBell(const WorkerBell&) = delete;
    WorkerBell& operator=(const WorkerBell&) = delete;
    static WorkerBell& Get();

    // Something waits for the worker.
    void Ring() noexcept {
        hasRung = true;
        if (isAwaited.exchange(false)) sem_post(&wakeUp);
    }
    // The host is at work, so there may soon be something. `isNeeded` is only asked when the worker rests.
    template <class IsNeeded> void Stir(IsNeeded&& isNeeded) noexcept {
        if (isResting.load(std::memory_order_relaxed) && isNeeded()) Ring();
    }

    // For the worker: whether it rang, at the latest after so many milliseconds. While it rests it may take
    // long.
    bool Await(int milliseconds, bool rests);

  private:
    sem_t wakeUp;
    std::atomic<bool> hasRung{false}, isAwaited{false}, isResting{false};
};
