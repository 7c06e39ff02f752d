/*
 * Exchanges the clipboard with xclip in both directions, first as text, short and long, then as
 * XML under a named format that xmllint reads back. Both tools have to be installed, and the X
 * server has to exist before the windows are opened.
 */
#include "gui/EkClipboard.h"
#include "gui/EkWindow.h"
#include "gui/EkWindows.h"
#include "io/EkXMLItem.h"
#include "support/Becomes.h"
#include "support/Folders.h"
#include "support/Texts.h"
#include "support/XServer.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

// The line has 13 characters but 15 bytes in UTF-8, so lengths in characters and bytes differ.
EkString MakeLongText() {
    EkString text;
    while (text.GetLength() < 3'000'000) text.Append(u"Grüße, 10 dB\n");
    return text;
}

// Empty while there is nothing: large texts of other programs take their time.
EkString Paste() {
    try {
        return GetClipboardText();
    } catch (const EkException&) {
        return {};
    }
}

} // namespace

// Another program pastes while nobody pumps, and we paste what it copied. Long texts travel in pieces.
TEST(Clipboard, IsSharedWithOtherPrograms) {
    XServer server;
    TemporaryFolder folder;
    const std::string file = (folder.path() / "text").string();
    ASSERT_TRUE(EkWindows::Get().Open());
    for (const EkString& text : {EkString(u"Grüße"), MakeLongText()}) {
        SetClipboardText(text);
        // This call blocks our only test thread until xclip has the text; the timeout turns a hang
        // into a failure.
        ASSERT_EQ(std::system(("timeout 60 xclip -selection clipboard -o >" + file).c_str()), 0);
        // Not EXPECT_EQ, which would print megabytes on a mismatch.
        EXPECT_TRUE(ReadFile(file) == text.ToUTF8());

        // The added line tells the text of the other program from our own.
        ASSERT_EQ(std::system(("echo copied >>" + file + "; xclip -selection clipboard " + file).c_str()), 0);
        EXPECT_TRUE(Becomes([&] { return Paste() == text + u"copied\n"; }, [] {}));
    }

    const uint32_t format = RegisterNamedClipboardFormat(u"HarvonelColor");
    EkXMLItem color(u"EkColor"), pasted;
    // Only text is on the clipboard so far, nothing in this format.
    EXPECT_THROW(PasteXmlFromClipboard(format, pasted), EkException);
    color.SetText(u"D2CEA77C");
    CopyXmlToClipboard(format, color);
    ASSERT_EQ(
        std::system(
            ("xclip -selection clipboard -t HarvonelColor -o | xmllint --xpath '/EkColor/text()' - >" + file)
                .c_str()),
        0);
    EXPECT_NE(ReadFile(file).find("D2CEA77C"), std::string::npos);
    PasteXmlFromClipboard(format, pasted);
    EXPECT_EQ(pasted.GetText(), u"D2CEA77C");
    EkWindows::Get().Close();
}
