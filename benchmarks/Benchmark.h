#pragma once

#include <functional>

// One entry of ./dev bench. Put it into any file here:
//
//     const Benchmark fill("graphics.Fill", [] {
//         ... prepare ...
//         Compare("opaque", 1.3, [&] { ours(); }, [&] { theirs(); });
//     });
class Benchmark {
  public:
    Benchmark(const char* name, void (*run)());
};

// Prints how long the work takes, as a ratio to a reference that runs in turn with it: machines are noisy,
// ratios within one run are not. `most` is what the ratio should not exceed.
void Compare(const char* what, double most, const std::function<void()>& work,
             const std::function<void()>& reference);

// Prints a figure that stands for itself, as a time or a size, and what it should not exceed, if anything.
void Report(const char* what, double value, const char* unit, double most = 0);
