/*
 * Checks how ReadPaths turns a list of addresses into local paths.
 */
#include "gui/x11/FileDrops.h"
#include "support/Texts.h"

#include <gtest/gtest.h>

// Lists as file managers send them.
TEST(FileDrops, FindsFilesAmongAddresses) {
    // A percent sign without two hex digits behind it stays as it is, so 100%.wav keeps its name.
    const struct {
        const char* list;
        EkStringList paths;
    } cases[] = {
        {"file:///home/me/a%20b.wav\r\nfile:///home/me/%C3%BC.wav\r\n",
         {u"/home/me/a b.wav", u"/home/me/ü.wav"}},
        {"# copied\r\nfile://studio/100%.wav", {u"/100%.wav"}},
        {"https://example.org/a.wav\r\nfile:///%", {u"/%"}},
        {"", {}},
    };
    for (const auto& [list, paths] : cases) EXPECT_EQ(FileDrops::ReadPaths(list), paths) << list;
}
