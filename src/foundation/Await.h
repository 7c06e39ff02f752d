#pragma once

#include <chrono>
#include <condition_variable>
#include <mutex>

// Waits until the condition holds, at most so many milliseconds, for ever with a negative number. False when
// the time ended first.
template <class Condition> bool Await(std::condition_variable& changed, std::unique_lock<std::mutex>& lock,
                                      int milliseconds, Condition condition) {
    if (milliseconds >= 0) return changed.wait_for(lock, std::chrono::milliseconds(milliseconds), condition);
    changed.wait(lock, condition);
    return true;
}
