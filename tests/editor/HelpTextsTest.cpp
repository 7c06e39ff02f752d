/*
 * Compares the help texts the program carries with their source files, then checks that a text in
 * the user's documentation folder wins over the built-in one.
 */
#include "controls/help/HelpToHTML.h"
#include "host/EkModule.h"
#include "host/ModuleHandle.h"
#include "io/EkFile.h"
#include "support/Folders.h"

#include <gtest/gtest.h>

// With nothing in the user's folders the texts of the program are there.
TEST(HelpTexts, ComeWithTheProgram) {
    const EkPluginSurroundings surroundings = ModuleHandle::GetModule().GetSurroundings();
    const std::filesystem::path sources = std::filesystem::path(PROJECT_FOLDER) / "resources" / "help";
    int count = 0;
    for (const auto& entry : std::filesystem::directory_iterator(sources)) {
        const EkString id = EkString::FromUTF8(entry.path().stem().string());
        const EkString text = surroundings.LoadDocumentation(id);
        EXPECT_FALSE(text.IsEmpty()) << entry.path() << " stands in no bundle";
        // DTAGS must load like the rest but needs no name tag. Leaving here also keeps it out of
        // the count of 11.
        if (id == u"DTAGS") continue;
        EXPECT_EQ(text.FindNoCase(u"<name>"), 0) << entry.path();
        // A bracket that comes out escaped was not understood as a tag.
        EXPECT_EQ(HelpToHTML(text).FindNoCase(u"&lt;"), -1) << entry.path() << " can't be read";
        ++count;
    }
    EXPECT_EQ(count, 11);

    EkFile::CreatePath(surroundings.documentationFolder);
    const std::string own = EkFile::ToNative(CombinePath(surroundings.documentationFolder, u"FAGC.txt"));
    WriteFile(own, "mine");
    EXPECT_EQ(surroundings.LoadDocumentation(u"FAGC"), u"mine");
    // The folder outlives the test, and a text left there would win in later runs too.
    std::filesystem::remove(own);
}
