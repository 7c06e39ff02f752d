#pragma once

#include <string>
#include <vector>

// Catches what an audio thread must not do: ask for memory, wait, sleep, touch files and sockets.
//
// It stands in front of the system's own functions, so it sees the calls of every module that is loaded.
// Sanitizers stand in the same place: with them it sees nothing.
namespace watch {

#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
constexpr bool isBlind = true;
#else
constexpr bool isBlind = false;
#endif

// For as long as it lives, such calls of this thread are noted.
class Scope {
  public:
    Scope();
    ~Scope();
    Scope(const Scope&) = delete;
    Scope& operator=(const Scope&) = delete;
};

struct Finding {
    std::string call; // "malloc", "pthread_mutex_lock"...
    // The functions inside the module with file and line, the innermost first. Empty when the call came from
    // elsewhere, or when the module's function ended with it.
    std::string stack;
    long times = 0;
    double longest = 0; // ms, of waits for a lock
};

// What was noted since the last time. `module` is a part of the file's name, and it is still loaded.
std::vector<Finding> TakeFindings(const std::string& module);

} // namespace watch
