#include "Benchmark.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <regex>
#include <vector>

namespace {

std::vector<const Benchmark*>& All() {
    static std::vector<const Benchmark*> all;
    return all;
}

double Seconds(const std::function<void()>& work, int times) {
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < times; ++i) work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// How often to repeat it so that the clock's steps and interruptions matter little.
int TimesFor(const std::function<void()>& work) {
    constexpr double shortest = 0.005;
    int times = 1;
    while (Seconds(work, times) < shortest && times < 1 << 28) times *= 2;
    return times;
}

// Rounds of both in turn, so that a busy machine slows both down; the median leaves out what disturbed one.
double Ratio(const Benchmark::Pair& pair) {
    constexpr size_t rounds = 21;
    const int work = TimesFor(pair.work), reference = TimesFor(pair.reference);
    std::vector<double> ratios;
    for (size_t i = 0; i < rounds; ++i) {
        const double first = Seconds(pair.work, work) / work;
        ratios.push_back(first / (Seconds(pair.reference, reference) / reference));
    }
    std::nth_element(ratios.begin(), ratios.begin() + rounds / 2, ratios.end());
    return ratios[rounds / 2];
}

} // namespace

Benchmark::Benchmark(std::string name, std::string reference, double atMost, std::function<Pair()> prepare)
    : name(std::move(name)), reference(std::move(reference)), atMost(atMost), prepare(std::move(prepare)) {
    All().push_back(this);
}

// An argument chooses the benchmarks whose names match it.
int main(int argumentCount, char** arguments) {
    const std::regex chosen(argumentCount > 1 ? arguments[1] : "");
    std::sort(All().begin(), All().end(), [](const auto* a, const auto* b) { return a->name < b->name; });
    for (const Benchmark* benchmark : All())
        if (std::regex_search(benchmark->name, chosen)) {
            const double ratio = Ratio(benchmark->prepare());
            printf("%-32s %7.2f x %s (at most %g)\n", benchmark->name.c_str(), ratio,
                   benchmark->reference.c_str(), benchmark->atMost);
            fflush(stdout);
        }
}
