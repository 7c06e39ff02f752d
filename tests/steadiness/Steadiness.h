#pragma once

#include "AudioWatch.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>

constexpr double rate = 48000;
constexpr int frames = 64; // of a block

// STEADY_SECONDS asks for more sound than a test run has time for.
inline double GetSeconds() {
    const char* const seconds = std::getenv("STEADY_SECONDS");
    return seconds ? std::atof(seconds) : 10;
}
inline int GetBlocks() { return int(GetSeconds() * rate / frames); }

// Of the audio threads, by a part of the module's file name.
inline void ExpectNothingButWork(const char* name, const char* module = "Harvonel Brantel.so") {
    for (const watch::Finding& finding : watch::TakeFindings(module))
        // It may wait for the lock that guards a block, whose other holders are quick.
        if (finding.longest > 0 && finding.stack.find("BlockScope") != std::string::npos)
            std::printf("%s: %ld waits for the processing lock, the longest %.3f ms\n", name, finding.times,
                        finding.longest);
        else
            ADD_FAILURE() << finding.call << ", " << finding.times << " times, from\n" << finding.stack;
}
