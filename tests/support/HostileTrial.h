#pragma once

#include "foundation/EkException.h"

#include <gtest/gtest.h>

#include <sys/resource.h>

#include <ctime>

// Tries bad input, one after the other: each is taken or refused within half a second, and all of them
// together leave the memory as it is.
//
//     HostileTrial trial;
//     for (int i = 0; i < GetMutationCount(300); ++i)
//         trial.Try([&] { style.LoadConfiguration(damaged); });
class HostileTrial {
  public:
    ~HostileTrial() {
        EXPECT_LT(slowest, 0.5) << "seconds, number " << slowestNumber;
#ifndef __SANITIZE_ADDRESS__ // which keeps what is freed
        EXPECT_LT(GetPeakMegabytes() - before, 128);
#endif
        testing::Test::RecordProperty("taken", taken);
        testing::Test::RecordProperty("refused", refused);
    }

    // Whether it was taken.
    template <class Call> bool Try(Call&& call) {
        const double start = GetSeconds();
        bool isTaken = true;
        try {
            call();
        } catch (const EkException&) {
            isTaken = false;
        }
        if (const double seconds = GetSeconds() - start; seconds > slowest) {
            slowest = seconds;
            slowestNumber = taken + refused;
        }
        ++(isTaken ? taken : refused);
        return isTaken;
    }

    int taken = 0, refused = 0;

  private:
    // Of this thread alone: others may load the machine.
    static double GetSeconds() {
        timespec time;
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
    }
    static long GetPeakMegabytes() {
        rusage usage;
        getrusage(RUSAGE_SELF, &usage);
        return usage.ru_maxrss / 1024;
    }

    const long before = GetPeakMegabytes();
    double slowest = 0;
    int slowestNumber = 0;
};
