/*
 * Checks when the calls given to Afterwards are made: by the thread that leaves its outermost
 * GuiDoor, or by MakeWaitingHostCalls, which plays the worker. Which of the two may make a call
 * depends on the Callers value, on whether the instance has an open editor and on how long the
 * doors have been quiet. The later tests let threads compete for the door, and end an instance
 * while its calls are waiting or running.
 */
#include "foundation/GuiDoor.h"

#include "support/Becomes.h"

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <memory>
#include <numeric>
#include <thread>
#include <vector>

using Callers = GuiInstance::Callers;

TEST(GuiDoor, HostCallsAreMadeOutsideInOrder) {
    GuiInstance instance(Callers::EditorThread);
    instance.SetEditorOpen(true);
    std::vector<int> made;
    {
        GuiDoor outer(instance);
        {
            GuiDoor inner(instance);
            // Made when outer closes. The call it adds for 3 joins the queue behind the one for 2,
            // which has been waiting since before the close, hence 1, 2, 3.
            Afterwards(instance, [&] {
                EXPECT_FALSE(GuiDoor::IsHeld());
                GuiDoor again(instance); // the host calls back
                Afterwards(instance, [&] { made.push_back(3); });
                made.push_back(1);
            });
            Afterwards(instance, [&] { made.push_back(2); });
        }
        EXPECT_TRUE(made.empty());
        EXPECT_TRUE(GuiDoor::IsHeld());
        // The worker's function must leave the calls alone too while a door is held.
        MakeWaitingHostCalls();
        EXPECT_TRUE(made.empty());
    }
    EXPECT_EQ(made, (std::vector<int>{1, 2, 3}));
}

TEST(GuiDoor, TheWorkerCallsForInstancesWithoutEditor) {
    GuiInstance instance(Callers::EditorThread);
    int calls = 0;
    Afterwards(
        instance, [&] { calls += 1; }, Callers::EditorThread); // a resize waits for the host
    Afterwards(instance, [&] { calls += 10; });
    MakeWaitingHostCalls();
    // The worker passes over the first call, marked EditorThread, and makes the second. The door
    // below then makes the one left over, which gives 11.
    EXPECT_EQ(calls, 10);
    { GuiDoor door(instance); }
    EXPECT_EQ(calls, 11);

    // A host that no longer idles: only VST 2.4 lets the worker help out.
    GuiInstance helped(Callers::AnyThread);
    for (GuiInstance* const silent : {&instance, &helped}) {
        silent->SetEditorOpen(true);
        Afterwards(*silent, [&] { calls += 100; });
    }
    MakeWaitingHostCalls();
    EXPECT_TRUE(calls == 11 || GuiDoor::IsQuiet()); // half a second may be over on a busy machine
    std::this_thread::sleep_for(std::chrono::milliseconds(510));
    EXPECT_TRUE(GuiDoor::IsQuiet());
    MakeWaitingHostCalls();
    // Just the 100 of helped is added. The call of instance still waits for its editor's thread,
    // quiet or not; 211 would mean that the worker had made it.
    EXPECT_EQ(calls, 111);
}

// Its calls go over to the worker and back, while another editor goes on.
TEST(GuiDoor, NoCallIsLostWhenAHostStopsIdlingAndComesBack) {
    GuiInstance instance(Callers::AnyThread), other(Callers::AnyThread);
    instance.SetEditorOpen(true);
    other.SetEditorOpen(true);
    std::atomic<bool> ends{false};
    const auto repeat = [&](auto&& call) {
        return std::thread([&ends, call] {
            while (!ends) {
                call();
                std::this_thread::yield();
            }
        });
    };
    std::thread worker = repeat(MakeWaitingHostCalls), running = repeat([&] { GuiDoor door(other); });
    std::vector<int> made;
    std::atomic<int> count{0};
    int left = 0;
    for (int stops = 0; stops < 2; ++stops) {
        for (int i = 0; i < 1000; ++i) {
            // The number is taken when the call is queued, so made shows the order of queuing. The
            // vector has no lock of its own: the test relies on calls being made one at a time,
            // though by different threads. count rises after the push, so once it equals left all
            // numbers are in.
            Afterwards(instance, [&, number = left++] {
                made.push_back(number);
                ++count;
            });
            // Tried at i = 0, 5 and so on up to 895, and it may find the door taken by the other
            // editor. After that no door of instance is entered in this round, so calls still
            // waiting fall to the worker.
            if (i < 900 && i % 5 == 0) GuiDoor(instance, GuiDoor::Try);
        }
        EXPECT_TRUE(Becomes([&] { return count == left; }, [] {}));
    }
    ends = true;
    worker.join();
    running.join();
    std::vector<int> inOrder(size_t(left), 0);
    std::iota(inOrder.begin(), inOrder.end(), 0);
    EXPECT_EQ(made, inOrder);
}

TEST(GuiDoor, OthersEnterWhileAModalLoopWaits) {
    GuiInstance instance(Callers::EditorThread), other(Callers::EditorThread);
    GuiDoor outer(instance), inner(instance);
    const auto tryOther = [&] {
        bool entered = false;
        // Tries from a thread of its own, because the thread that holds the door could simply
        // enter again.
        std::thread([&] { entered = bool(GuiDoor(other, GuiDoor::Try)); }).join();
        return entered;
    };
    EXPECT_FALSE(tryOther());
    bool called = false;
    Afterwards(instance, [&] { called = true; });
    {
        // The pause has to let go of both nested doors and make the waiting call first. Its end
        // takes the door back.
        GuiPause pause;
        EXPECT_TRUE(called);
        EXPECT_FALSE(GuiDoor::IsHeld());
        EXPECT_TRUE(tryOther());
    }
    EXPECT_TRUE(GuiDoor::IsHeld());
    EXPECT_FALSE(tryOther());
}

TEST(GuiDoor, TheHostMayEndTheInstanceDuringACall) {
    auto instance = std::make_unique<GuiInstance>(Callers::EditorThread);
    bool late = false;
    {
        GuiDoor door(*instance);
        // Runs as the door closes and destroys the very instance that the door was made for. The
        // second call must then be dropped, not made.
        Afterwards(*instance, [&] { instance.reset(); });
        Afterwards(*instance, [&] { late = true; });
    }
    EXPECT_FALSE(instance);
    EXPECT_FALSE(late);
}

TEST(GuiDoor, TheEndWaitsForACallOfTheWorker) {
    for (int i = 0; i < 50; ++i) {
        auto instance = std::make_unique<GuiInstance>(Callers::AnyThread);
        auto used = std::make_unique<std::atomic<int>>(0);
        std::atomic<bool> started{false};
        Afterwards(*instance, [&] {
            started = true;
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            ++*used;
        });
        std::thread worker(MakeWaitingHostCalls);
        while (!started) std::this_thread::yield();
        // Must block until the running call is over. If it came back early, used could still be 0,
        // and the worker would then count in freed memory.
        instance.reset();
        EXPECT_EQ(*used, 1);
        used.reset();
        worker.join();
    }
}
