/*
 * Times small operations of the foundation, copying texts, writing numbers and posting events,
 * against the standard means nearest to them. One call is too short to time, so each side is
 * repeated many times within a run.
 */
#include "Benchmark.h"

#include "foundation/EkEvent.h"

#include <atomic>
#include <cstdio>
#include <mutex>

namespace {

// The compiler must not leave out what makes this object.
template <class Object> void Keep(const Object& object) { asm volatile("" : : "r"(&object) : "memory"); }

// The returned function holds its own copy of the call, so a temporary may be passed in. What that
// call captured by reference must still be alive when it runs.
template <class Call> auto Repeated(int times, Call call) {
    return [=]() mutable {
        for (int i = 0; i < times; ++i) call();
    };
}

const Benchmark texts("foundation.Texts", [] {
    const EkString text(std::u16string_view(u"not a text of the program"));
    std::atomic<int> holders{1};
    Compare("copy, beside counting up and down", 1.5, Repeated(10000, [&] { Keep(EkString(text)); }),
            Repeated(10000, [&] {
                ++holders;
                --holders;
            }));
    Compare("write a number, beside printf", 0.6,
            Repeated(1000, [] { Keep(EkString::FromReal(-12.345678, 4)); }), Repeated(1000, [] {
                char text[32];
                std::snprintf(text, sizeof text, "%.4f", -12.345678);
                Keep(text);
            }));
});

const Benchmark events("foundation.Events", [] {
    static EkEventProcessor processor;
    EkEvent<EkOnNumbersParams> event;
    EkEventTarget target;
    event.AddHandler(target, [] {});
    std::mutex mutex;
    Compare(
        "1000 audio posts, beside free mutexes", 2,
        [&] {
            // Runs at once, within the measured work. The records are then cleared there too, or
            // they would pile up from run to run.
            Repeated(1000, [&] { event.PostFromAudio({}, processor); })();
            processor.Clear(); // takes each record under a lock
        },
        Repeated(2000, [&] { std::lock_guard lock(mutex); }));
});

} // namespace
