#include "Benchmark.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <map>
#include <regex>
#include <string>
#include <thread>

#include <malloc.h>
#include <unistd.h>

namespace {

std::map<std::string, void (*)()>& GetAll() {
    static std::map<std::string, void (*)()> all;
    return all;
}
std::string running;

double GetSeconds(const std::function<void()>& work, int times) {
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < times; ++i) work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count() / times;
}

// So many runs that the clock's own steps don't matter. Warms up, too.
int GetTimes(const std::function<void()>& work) {
    int times = 1;
    while (GetSeconds(work, times) * times < 0.002 && times < 1 << 20) times *= 2;
    return times;
}

} // namespace

Benchmark::Benchmark(const char* name, void (*run)()) { GetAll().emplace(name, run); }

void Compare(const char* what, double most, const std::function<void()>& work,
             const std::function<void()>& reference) {
    const int workTimes = GetTimes(work), referenceTimes = GetTimes(reference);
    double best = 1e9, referenceBest = 1e9;
    for (int round = 0; round < 25; ++round) {
        best = std::min(best, GetSeconds(work, workTimes));
        referenceBest = std::min(referenceBest, GetSeconds(reference, referenceTimes));
    }
    const double ratio = best / referenceBest;
    std::printf("%-28s %-36s %6.2f of at most %.2f%s   (%.2f us)\n", running.c_str(), what, ratio, most,
                ratio > most ? "  TOO SLOW" : "", best * 1e6);
}

void Report(const char* what, double value, const char* unit, double most) {
    std::printf("%-28s %-36s %6.2f %s", running.c_str(), what, value, unit);
    if (most > 0) std::printf(", at most %.2f%s", most, value > most ? "  TOO MUCH" : "");
    std::printf("\n");
}

int main(int count, char** arguments) {
    // A host has many threads. While there is only one, the C library's locks leave out what makes them safe.
    std::thread([] { pause(); }).detach();
    // Memory that goes back to the system is fetched again at a price that has nothing to do with the work.
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    mallopt(M_TRIM_THRESHOLD, 1 << 30);
    const std::regex wanted(count > 1 ? arguments[1] : ".");
    for (const auto& [name, run] : GetAll())
        if (std::regex_search(name, wanted)) {
            running = name;
            run();
        }
    if (running.empty()) std::fprintf(stderr, "no benchmark has such a name\n");
    return running.empty();
}
