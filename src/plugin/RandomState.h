#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>

// One state for the whole module. Draws from several threads may interleave.
inline uint32_t DrawRandomBits() {
    static std::atomic<uint32_t> state{uint32_t(std::chrono::steady_clock::now().time_since_epoch().count())};
    uint32_t old = state.load(std::memory_order_relaxed), next;
    do next = old * 214013 + 2531011;
    while (!state.compare_exchange_weak(old, next, std::memory_order_relaxed));
    return next >> 16 & 32767;
}

// From 0 to 1, both included.
inline double DrawRandomFraction() { return DrawRandomBits() / 32767.0; }
