#pragma once

#include <chrono>
#include <thread>

// Whether a condition comes true. Nothing says how fast a machine is, so a test that fails waits for long.
// `turn` lets the program under test go on.
template <class Condition, class Turn> bool Becomes(Condition&& condition, Turn&& turn) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(30);
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end) return false;
        turn();
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    return true;
}
