/*
 * Shows that the watch notes what it should: a watched thread runs the functions of a module that
 * misbehaves on purpose, and the findings are compared with a fixed list. The test's own thread
 * holds the module's lock until the watched one waits for it, so the wait happens for certain.
 */
#include "AudioWatch.h"
#include "support/Becomes.h"

#include <gtest/gtest.h>

#include <dlfcn.h>

#include <mutex>
#include <thread>

// If the watch saw nothing here, nothing that it doesn't see elsewhere would mean anything.
TEST(AudioWatch, SeesWhatACarelessModuleDoes) {
    if (watch::isBlind) GTEST_SKIP();
    void* const module = dlopen(BUILD_FOLDER "/careless.so", RTLD_NOW | RTLD_LOCAL);
    ASSERT_TRUE(module) << dlerror();
    auto& lock = *static_cast<std::mutex*>(dlsym(module, "carelessLock"));
    const auto call = [&](const char* name) { reinterpret_cast<void (*)()>(dlsym(module, name))(); };

    std::unique_lock held(lock);
    std::thread audio([&] {
        const watch::Scope scope;
        call("AskForMemory");
        call("AskForMemory");
        call("TouchFile");
        call("WaitForLock");
    });
    // The system's mark that somebody waits.
    const volatile int& state = lock.native_handle()->__data.__lock;
    EXPECT_TRUE(Becomes([&] { return state == 2; }, [] {}));
    held.unlock();
    audio.join();
    // This thread has no Scope, so the call must not count: posix_memalign stays at 2 and doesn't
    // become 3.
    call("AskForMemory"); // when nobody watches

    const struct {
        const char *call, *function; // "" where the function had ended with the call
        long times;
    } expected[] = {{"posix_memalign", "AskForMemory", 2},
                    {"free", "", 2},
                    {"open", "TouchFile", 1},
                    {"close", "", 1},
                    {"pthread_mutex_lock", "WaitForLock", 1}};
    const auto findings = watch::TakeFindings("careless.so");
    ASSERT_EQ(findings.size(), std::size(expected));
    for (size_t i = 0; i < findings.size(); ++i) {
        EXPECT_EQ(findings[i].call, expected[i].call);
        // An empty name is found in any stack, also in an empty one.
        EXPECT_NE(findings[i].stack.find(expected[i].function), std::string::npos) << findings[i].stack;
        EXPECT_EQ(findings[i].times, expected[i].times);
        EXPECT_EQ(findings[i].longest > 0, findings[i].call == "pthread_mutex_lock");
    }
    // Only now, because TakeFindings needs the module loaded.
    dlclose(module);
}
