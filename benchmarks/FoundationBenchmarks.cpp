#include "Benchmark.h"

#include "foundation/EkEvent.h"

#include <cstdio>
#include <mutex>
#include <string>

namespace {

// The compiler must not leave out what makes this object.
template <class Object> void Keep(const Object& object) { asm volatile("" : : "r"(&object) : "memory"); }

template <class Call> auto Repeated(int times, Call call) {
    return [=]() mutable {
        for (int i = 0; i < times; ++i) call();
    };
}

const Benchmark texts("foundation.Texts", [] {
    const std::u16string standard = u"a text of 29 characters, long";
    const EkString text(standard);
    Compare("copy, beside std::u16string", 0.4, Repeated(10000, [&] { Keep(EkString(text)); }),
            Repeated(10000, [&] { Keep(std::u16string(standard)); }));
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
            Repeated(1000, [&] { event.PostFromAudio({}, processor); })();
            processor.Clear(); // takes each record under a lock
        },
        Repeated(2000, [&] { std::lock_guard lock(mutex); }));
});

} // namespace
