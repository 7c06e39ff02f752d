#pragma once

#include "foundation/EkEnumerations.h"
#include "foundation/EkEvent.h"

#include <pthread.h>

#include <condition_variable>
#include <mutex>

class EkThread;

struct EkOnThreadNotifyParams {
    EkThread* sender = nullptr;
    EkEventProcessor* processor = nullptr;
};

// One thread that runs `Run` until it returns. Threads are never killed: they would keep their locks.
//
//     class Ticker final : public EkThread {
//       public:
//         Ticker() : EkThread("ticker") {}
//         ~Ticker() override { Stop(); } // first in every derived destructor: Run uses the members
//       private:
//         int Run() override {
//             while (Sleep(50)) Tick();
//             return 0;
//         }
//     };
//
// Threads run at normal scheduling whoever starts them, and receive no signals.
class EkThread : public EkObject {
  public:
    using Priority = EkThreadPriority;

    // The name is what debuggers show; at most 15 characters.
    explicit EkThread(const char* name) : name(name) {}
    ~EkThread() override;
    EkThread(const EkThread&) = delete;
    EkThread& operator=(const EkThread&) = delete;

    // Also after the thread has ended. Throws "Could not create system thread.".
    void Start();
    // Before or after Start. Throws "Could not set thread priority.".
    void SetPriority(Priority priority);
    void RequestStop();
    bool IsStopRequested() const;
    // Waits for the end of the thread, for ever with -1. True when there is no thread any more.
    bool WaitFor(int milliseconds = -1);
    void Stop() {
        RequestStop();
        WaitFor();
    }
    bool IsRunning() const;
    // What Run returned; -1 when it ended by an exception, -2 while there is no such number.
    int GetResult() const;

    // Ends the thread's present or next Sleep early.
    void Wake();
    // For Run: false, at once, when the thread shall stop. -1 sleeps until woken.
    bool Sleep(int milliseconds);

    // Posted to the processor when the thread has ended.
    EkEvent<EkOnThreadNotifyParams> finished;
    EkEventProcessor* finishProcessor = nullptr;

  protected:
    virtual int Run() = 0;
    // On the thread, after Run.
    virtual void OnRunFinished() {}

  private:
    enum class State { None, Created, Running, Ended };

    void Create();
    void Join(std::unique_lock<std::mutex>& lock);
    void Main();

    const char* const name;
    mutable std::mutex mutex; // guards all below but `changing`
    std::condition_variable changed;
    State state = State::None;
    bool stopRequested = false, woken = false;
    int result = -2;
    int systemId = 0; // 0 until the thread has said it
    pthread_t handle{};
    std::mutex changing; // serialises starting and joining; taken before `mutex`
};

void SleepMilliseconds(int milliseconds);
