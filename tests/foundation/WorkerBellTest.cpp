/*
 * Checks that a worker waiting on the bell wakes when it should. One test has two threads ring as
 * fast as they can, the other disturbs a wait with Stir and never rings.
 */
#include "foundation/WorkerBell.h"

#include <gtest/gtest.h>

#include <thread>
#include <vector>

namespace {
constexpr int forEver = 600'000; // ms; a ring that is missed fails by the test's own limit
}

TEST(WorkerBell, NoRingIsMissed) {
    WorkerBell bell;
    constexpr int rounds = 20'000;
    std::atomic<int> asked{0}, done{0};
    std::thread worker([&] {
        while (done < rounds) {
            bell.Await(forEver, false);
            // Read after the wait, while the others count before they ring. Several rings may thus
            // merge into one wake-up, but a lost last ring would leave the worker waiting.
            done = asked.load();
        }
    });
    std::vector<std::thread> others;
    for (int i = 0; i < 2; ++i)
        others.emplace_back([&] {
            for (int round = 0; round < rounds / 2; ++round) {
                ++asked;
                bell.Ring();
            }
        });
    for (std::thread& thread : others) thread.join();
    worker.join();
    EXPECT_EQ(done, rounds);
}

TEST(WorkerBell, OnlyALongRestIsDisturbedByAHostAtWork) {
    WorkerBell bell;
    bool hasRung = false;
    std::atomic<bool> isAwake{false};
    std::thread worker([&] {
        // Nobody rings here, so a true result can come from Stir alone.
        hasRung = bell.Await(forEver, true);
        isAwake = true;
    });
    while (!isAwake) bell.Stir([] { return true; });
    worker.join();
    EXPECT_TRUE(hasRung);
    bell.Await(1, false); // the last of those may have come late
    bell.Stir([] { return true; });
    EXPECT_FALSE(bell.Await(1, false));
}
