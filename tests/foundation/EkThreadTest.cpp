/*
 * Runs a small EkThread subclass and checks from the test's own thread that it can be started,
 * woken, stopped, started again and destroyed. Run writes what it sees of its thread into atomics,
 * and the tests spin on the tick count until a round of the loop has been made. The sleep of 60000
 * is far longer than a test lasts, so a second tick has to come from Wake or a new start.
 */
#include "foundation/EkThread.h"

#include <gtest/gtest.h>

#include <sys/resource.h>

#include <atomic>
#include <chrono>
#include <csignal>
#include <thread>

namespace {

struct Ticker final : EkThread {
    explicit Ticker(int period = 60000) : EkThread("ticker"), period(period) {}
    // Stops here and not just in the base class: ticks and the atomics are destroyed before the
    // base destructor runs, while Run might still use them.
    ~Ticker() override { Stop(); }
    int Run() override {
        do {
            nice = getpriority(PRIO_PROCESS, 0);
            sigset_t blocked;
            // With a null set the mask stays as it is and is merely read, whatever the first
            // argument says.
            pthread_sigmask(SIG_BLOCK, nullptr, &blocked);
            blocksSignals = sigismember(&blocked, SIGTERM) == 1;
            ++*ticks; // freed with the derived class: sanitizers see a thread that outlives it
        } while (Sleep(period));
        return 7;
    }
    const int period;
    std::unique_ptr<std::atomic<int>> ticks = std::make_unique<std::atomic<int>>(0);
    std::atomic<int> nice{-100};
    std::atomic<bool> blocksSignals{false};
};

struct Listener : EkEventTarget {
    EkThread* ended = nullptr;
};

void AwaitTicks(const Ticker& ticker, int count) {
    while (*ticker.ticks < count) std::this_thread::yield();
}

} // namespace

TEST(EkThread, SleepsUntilStoppedAndStartsAgain) {
    EkEventProcessor processor;
    Listener listener;
    Ticker ticker;
    ticker.finishProcessor = &processor;
    ticker.finished.AddHandler(listener, [&](EkOnThreadNotifyParams& p) { listener.ended = p.sender; });
    ticker.SetPriority(EkThread::Priority::Idle);
    ticker.Start();
    AwaitTicks(ticker, 1);
    // 19 is the weakest nice value on Linux.
    EXPECT_EQ(ticker.nice, 19);
    EXPECT_TRUE(ticker.blocksSignals);
    // Sleep must return true after a Wake, or the loop would end and the second tick never come.
    ticker.Wake();
    AwaitTicks(ticker, 2);
    EXPECT_FALSE(ticker.WaitFor(0));
    ticker.RequestStop();
    while (ticker.IsRunning()) std::this_thread::yield();
    EXPECT_EQ(ticker.GetResult(), 7);
    processor.ProcessAll();
    EXPECT_EQ(listener.ended, &ticker);
    ticker.Start(); // without having waited for the end
    // The count goes on from 2, so the third tick is the first of the second run.
    AwaitTicks(ticker, 3);
}

TEST(EkThread, MayBeDestroyedAtAnyMoment) {
    for (int i = 0; i < 200; ++i) {
        Ticker ticker(0);
        if (i % 3 == 0) ticker.SetPriority(EkThread::Priority::Low);
        if (i % 5 != 0) ticker.Start();
        // Waits just where the thread was started: at i = 10 it was not, and the wait would never
        // end.
        if (i % 2 == 0 && i % 5 != 0) AwaitTicks(ticker, 1);
    }
}

TEST(EkThread, StartsFromARealTimeThread) {
    bool isAllowed = false;
    std::thread([&] {
        const sched_param first{1};
        isAllowed = pthread_setschedparam(pthread_self(), SCHED_FIFO, &first) == 0;
        Ticker ticker;
        ticker.Start();
        // Gives up after some five seconds, so a thread that never gets to run fails the test and
        // does not hang it.
        for (int wait = 0; *ticker.ticks < 1 && wait < 5000; ++wait)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        EXPECT_EQ(*ticker.ticks, 1);
    }).join();
    // The macro returns from the function it stands in, hence its place outside the lambda.
    if (!isAllowed) GTEST_SKIP() << "needs the right to real-time priority";
}
