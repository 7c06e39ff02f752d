#include "support/Folders.h"

#include "foundation/EkException.h"

#include <gtest/gtest.h>

#include <cstdio>

namespace {

// Guards swallow what is thrown, so each test answers for it in the end.
struct ExceptionCheck : testing::EmptyTestEventListener {
    void OnTestEnd(const testing::TestInfo&) override {
        EXPECT_EQ(TakeCaughtExceptionCount(), 0) << "thrown, and caught by a guard";
    }
};

} // namespace

// Every test program gets a home folder of its own, so that no test reads or writes the user's files.
int main(int argumentCount, char** arguments) {
    testing::InitGoogleTest(&argumentCount, arguments);
    testing::UnitTest::GetInstance()->listeners().Append(new ExceptionCheck);
    SetExceptionReporter([](const EkString& text) { std::fprintf(stderr, "%s\n", text.ToUTF8().c_str()); });
    static const TemporaryFolder home; // also removed when a test ends the process
    setenv("HOME", home.path().c_str(), 1);
    setenv("XDG_CONFIG_HOME", (home.path() / ".config").c_str(), 1);
    setenv("XDG_DATA_HOME", (home.path() / ".local/share").c_str(), 1);
    return RUN_ALL_TESTS();
}
