#include "foundation/RandomState.h"

#include "foundation/EkDateTime.h"

#include <atomic>
#include <chrono>

template <class Word> static Word Step(std::atomic<Word>& state) {
    Word old = state.load(std::memory_order_relaxed), next;
    do next = old * 214013 + 2531011;
    while (!state.compare_exchange_weak(old, next, std::memory_order_relaxed));
    return next;
}

uint32_t DrawRandomWord() {
    using namespace std::chrono;
    static std::atomic<uint32_t> state{
        uint32_t(duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count())};
    return Step(state) >> 16;
}

uint32_t DrawRandomBits() { return DrawRandomWord() & 0x7FFF; }

uint64_t DrawRandomSeed() {
    static std::atomic<uint64_t> state{[] {
        const uint64_t time = uint64_t(EkDateTime::NowLocal().ToMicroseconds());
        return (time + 1) * (time * 0xABCDEF12);
    }()};
    return Step(state);
}
