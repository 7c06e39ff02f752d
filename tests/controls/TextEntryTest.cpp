/*
 * Types into dialogs through a simulated keyboard and checks what their callbacks receive and what
 * is left on disk. The editor window is shown first and serves as the owner of each dialog. Input
 * goes through Type and PressKey, which let time pass so that a dialog can open, take the text or
 * close before the next step.
 */
#include "controls/EkEdit.h"
#include "controls/dialogs/EkNoteWindow.h"
#include "support/Folders.h"
#include "support/StubWindowSystem.h"

#include <gtest/gtest.h>

namespace {

struct TextEntryTest : testing::Test {
    TextEntryTest() {
        editor.Show();
        user.Pass(1000);
    }
    // Once after all tests, when the editor window of each test is already gone.
    static void TearDownTestSuite() { EkWindows::Get().Close(); }

    void Type(std::u16string_view text) {
        for (const char16_t character : text) user.Type(character);
        user.Pass(1000);
    }
    void PressKey(uint32_t key) {
        user.KeyDown(key);
        user.KeyUp(key);
        user.Pass(1000);
        user.Pass(1000);
    }

    StubWindowSystem& user = StubWindowSystem::Open();
    EkWindow editor{nullptr, {}, u"Editor"};
};

} // namespace

TEST_F(TextEntryTest, TypingReplacesTheOldText) {
    std::vector<std::string> names;
    const auto ask = [&] {
        AskForText(EkString(u"Name"), u"old", editor, {}, editor,
                   [&](const EkString& text) { names.push_back(text.ToUTF8()); });
        user.Pass(1000);
    };
    ask();
    Type(u"new");
    PressKey(EkKey::Return);
    ask();
    Type(u"other");
    PressKey(EkKey::Escape);
    // "new" and not "oldnew", as the old text is selected when the dialog opens. Escape brings no
    // call at all, so "other" is missing.
    EXPECT_EQ(names, std::vector<std::string>{"new"});
}

// Names and addresses are nobody's business afterwards.
TEST_F(TextEntryTest, FormsKeepNothingOfWhatWasTyped) {
    const TemporaryFolder home;
    EkWindows::Get().stateFolder = EkString::FromUTF8(home.path().string());
    std::string email;
    OpenDialog(std::make_unique<EkNoteWindow>(editor, EkString(u"note")), editor, editor,
               [&](EkNoteWindow* form, int) { email = form->GetEmailText().ToUTF8(); });
    user.Pass(1000);
    Type(u"me@here");
    PressKey(EkKey::Escape);
    // Shows that the text really reached the form, without which its absence from the files would
    // prove nothing.
    EXPECT_EQ(email, "me@here");
    int files = 0;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(home.path()))
        if (entry.is_regular_file()) {
            ++files;
            EXPECT_EQ(ReadFile(entry.path()).find("me@here"), std::string::npos);
        }
    // Without this count, the loop would also pass if nothing had been written.
    EXPECT_EQ(files, 1) << "the window's place";
}
