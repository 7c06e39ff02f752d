#pragma once

#include <functional>
#include <string>

// Compares two pieces of work in one process, since machines differ and are never quiet: the result says how
// many times as long as the reference the work takes. One static object each:
//
//     const Benchmark copying("foundation.copy text", "copying a std::u16string", 0.4, [] {
//         return Benchmark::Pair{[] { ... }, [] { ... }};
//     });
class Benchmark {
  public:
    struct Pair {
        std::function<void()> work, reference;
    };
    // `prepare` runs only when the benchmark is chosen. `atMost` is what the ratio should not exceed.
    Benchmark(std::string name, std::string reference, double atMost, std::function<Pair()> prepare);

    std::string name, reference;
    double atMost;
    std::function<Pair()> prepare;
};

// Makes the compiler believe that the result is used.
template <class Value> void Use(const Value& value) { asm volatile("" : : "r"(&value) : "memory"); }
