/*
 * Lets the folder tree, the file list, the file selector and the file dialog work on real files
 * below a temporary folder, and then looks at the disk. Commands such as RenameFolder open a
 * question that the test answers by Answer or AnswerText before it checks the outcome.
 * FileDialogTest adds the way a caller opens the dialog and writes down the results that reach the
 * caller.
 */
#include "controls/EkEdit.h"
#include "controls/files/EkFileDialog.h"
#include "io/EkXMLItem.h"
#include "support/Folders.h"
#include "support/StubWindowSystem.h"

#include <gtest/gtest.h>

#include <fstream>

namespace {

// Folders and files below a temporary folder, and answers to what controls ask.
class FilesTest : public testing::Test {
  protected:
    void Make(const std::string& path) {
        // A slash at the end makes a folder, with its parents; other paths become small files.
        if (path.ends_with("/"))
            std::filesystem::create_directories(folder.path() / path);
        else
            WriteFile(folder.path() / path, "x");
    }
    std::string List(const std::string& path = "") {
        std::vector<std::string> names;
        for (const auto& entry : std::filesystem::directory_iterator(folder.path() / path))
            names.push_back(entry.path().filename().string());
        // The iterator promises no order, so the names are sorted by their codes, capitals first.
        // Each is followed by a blank, hence the one at the end of the expected lists.
        std::ranges::sort(names);
        std::string text;
        for (const std::string& name : names) text += name + " ";
        return text;
    }
    EkString Root() const { return EkFile::FromNative(folder.path().string()); }

    // The window that asks now; null: none does.
    static EkWindow* FindDialog() {
        EkWindow* const last = EkWindows::Get().GetWindows().back();
        // The fixture's window has no owner, so it is never taken for a dialog, even if it is the
        // last one.
        return last->IsWindowVisible() && last->GetOwner() ? last : nullptr;
    }
    void Answer(EkModalValue value) {
        user.Pass(200);
        // A failed ASSERT leaves just this helper, and the test goes on behind it.
        ASSERT_TRUE(FindDialog());
        FindDialog()->CloseWindow(int(value));
        user.Pass(200);
        user.Pass(200);
    }
    void AnswerText(const char16_t* text) {
        user.Pass(200);
        ASSERT_TRUE(FindDialog());
        // Relies on the question having set the focus to its edit. The whole text is replaced,
        // then Ok confirms it.
        auto* const edit = dynamic_cast<EkEdit*>(FindDialog()->GetWindow().focused.Get());
        ASSERT_TRUE(edit);
        edit->Replace(0, edit->GetText().GetLength(), text);
        Answer(EkModalValue::Ok);
    }

    TemporaryFolder folder;
    // Members are built in this order and go in reverse: the stub is opened before the window is
    // made, and the window goes before the folder.
    StubWindowSystem& user = StubWindowSystem::Open();
    EkWindow window{nullptr, u"w", u"", false, {100, 50}, {400, 400}};
};

const EkFileFilters onlyHtm{{u"Pages", {u"htm"}}};

TEST_F(FilesTest, FoldersWithTheSameLettersAreTwo) {
    Make("Song/");
    Make("song/");
    Make("song/below/");
    EkDirectoryTreeControl& tree = *new EkDirectoryTreeControl(&window, u"tree", Root());
    window.Show();
    tree.SelectPath(u"song");
    tree.RenameFolder();
    // The blanks around the name are dropped. "Song" must be left alone by the renaming and by the
    // deletion below, which takes "SONG" with the folder in it.
    AnswerText(u" SONG ");
    EXPECT_EQ(List(), "SONG Song ");
    tree.DeleteFolder();
    Answer(EkModalValue::Yes);
    EXPECT_EQ(List(), "Song ");
    tree.SelectPath(u"Song");
    tree.CreateFolder();
    AnswerText(u"new");
    // The new folder is made in the selected one and is selected itself, so the deletion that
    // follows asks about it, and No keeps it.
    EXPECT_EQ(tree.GetSelectedRelativePath(), u"Song/new");
    tree.DeleteFolder();
    Answer(EkModalValue::No);
    EXPECT_EQ(List("Song"), "new ");
}

// Nobody deletes his home folder by a button, nor makes one above all drives.
TEST_F(FilesTest, RootAndDrivesStay) {
    Make("inside/");
    EkDirectoryTreeControl& tree = *new EkDirectoryTreeControl(&window, u"tree", Root());
    tree.AddButtons();
    window.Show();
    // An empty path selects the root itself.
    tree.SelectPath({});
    tree.DeleteFolder();
    tree.RenameFolder();
    // With an empty root the tree starts above the drives, and absolute paths can be selected.
    tree.SetRootPath({});
    tree.SelectPath({});
    tree.CreateFolder();
    tree.SelectPath(u"/");
    tree.DeleteFolder();
    user.Pass(200);
    // One look is enough for the four commands above, as a question opened by one of them would
    // still wait for its answer.
    EXPECT_FALSE(FindDialog());
    EXPECT_EQ(tree.GetSelectedPath(), u"/");
    tree.SelectPath(Root() + u"/inside");
    EXPECT_EQ(tree.GetSelectedPath(), Root() + u"/inside");
}

TEST_F(FilesTest, AFilterHidesItsOnlyExtension) {
    for (const char* const name : {"report.htm", "zebra.htm", "other.txt", ".htm", "folder/"}) Make(name);
    EkFileListBox& list = *new EkFileListBox(&window, u"list");
    window.Show();
    list.SetFolder(Root(), onlyHtm);
    ASSERT_GE(list.GetItemCount(), 2);
    list.SelectOnly(list.FindItemByText(u"report.htm"));
    EXPECT_EQ(list.GetSelectedDisplayName(), u"report");
    list.RenameCurrentEntry();
    AnswerText(u" zz ");
    // The user saw and typed a name without extension, so the list has to put ".htm" back, or the
    // file would drop out of the filter. The renamed entry also moves to the end of the sorted
    // list.
    EXPECT_EQ(list.GetSelectedName(), u"zz.htm");
    EXPECT_EQ(list.GetCurrentItem(), list.GetItemCount() - 1);
    list.DeleteCurrentEntry();
    Answer(EkModalValue::Yes);
    // Only zz.htm is gone. The file named just ".htm" is still there.
    EXPECT_EQ(List(), ".htm folder other.txt zebra.htm ");
}

TEST_F(FilesTest, FilesFollowTheirFolder) {
    Make("old/");
    Make("old/a.txt");
    Make("old/b.txt");
    EkFileSelector& selector = *new EkFileSelector(&window, u"selector", Root());
    window.Show();
    selector.SelectDirectory(u"old", u"b.txt");
    selector.GetTree().RenameFolder();
    AnswerText(u"new");
    selector.SelectFile(u"b.txt");
    selector.GetFileList().DeleteCurrentEntry();
    Answer(EkModalValue::Yes);
    // b.txt was listed while its folder was still called "old". Its deletion must go to the new
    // path, or the file would stay.
    EXPECT_EQ(List("new"), "a.txt ");
}

// A file dialog as its callers open it; `heard` is what they hear.
class FileDialogTest : public FilesTest {
  protected:
    FileDialogTest() {
        // Dialogs keep their state below the temporary folder. The setting belongs to the shared
        // EkWindows, so the destructor has to clear it for later tests.
        EkWindows::Get().stateFolder = Root() + u"/state";
        window.Show();
    }
    ~FileDialogTest() override { EkWindows::Get().stateFolder = {}; }
    void Open(const EkString& root, EkControl& owner) {
        auto made =
            std::make_unique<EkFileDialog>(EkString(u"Export"), true, EkString(u"Export"), onlyHtm, root);
        // Just a plain pointer: ownership goes on to OpenDialog, so it must not be used once the
        // dialog is closed, until Open sets it again.
        dialog = made.get();
        OpenDialog(std::move(made), owner, window, [&](EkFileDialog* closed, int result) {
            // Result 1 is written with the file name, as in "1a.htm ", and others as the number
            // alone.
            heard += std::to_string(result) + (result == 1 ? closed->GetFileName().ToUTF8() : "") + " ";
        });
        user.Pass(200);
        user.Pass(200);
    }
    void Open(const EkString& root) { Open(root, window); }
    void Press(std::u16string_view id) {
        for (EkControl* const child : dialog->GetChildren())
            if (child->GetId() == id) child->OnClick.Post({child});
        user.Pass(200);
    }
    EkFileDialog* dialog = nullptr;
    std::string heard;
};

TEST_F(FileDialogTest, AsksBeforeItReplacesAFile) {
    Make("a.htm");
    Open(Root());
    Press(u"ok"); // without a name
    Answer(EkModalValue::Ok);
    dialog->SetFileName(u"a.htm");
    Press(u"ok");
    Answer(EkModalValue::No);
    // No refuses the replacement but not the dialog: the caller hears nothing, and another name
    // could be chosen.
    EXPECT_EQ(heard, "");
    EXPECT_TRUE(dialog->IsWindowVisible());
    Press(u"ok");
    Answer(EkModalValue::Yes);
    EXPECT_EQ(heard, "1a.htm ");
    Open(Root());
    EXPECT_EQ(dialog->GetFileName(), u"a.htm"); // as it was left
    dialog->CloseWindow(2);
    user.Pass(200);
    EXPECT_EQ(heard, "1a.htm 2 ");
}

// The host may do that at any time.
TEST_F(FileDialogTest, EndsWithTheEditor) {
    Make("a.htm");
    auto editor = std::make_unique<EkWindow>(nullptr, EkString(), EkString());
    editor->Show();
    Open(Root(), *editor);
    dialog->SetFileName(u"a.htm");
    Press(u"ok");
    ASSERT_NE(FindDialog(), dialog); // the question
    editor.reset();
    user.Pass(200);
    // The dialog tells its caller once that it was closed, though the question about a.htm was
    // never answered.
    EXPECT_EQ(heard, "2 ");
}

TEST_F(FileDialogTest, OpensWhereItWasClosed) {
    Make("home/Songs/");
    Open({});
    dialog->GetSelector().GetTree().SetRootPath(Root() + u"/home", true); // as the button Home does
    user.Pass(200);
    dialog->GetSelector().SelectDirectory(u"Songs");
    dialog->SetFileName(u"new");
    Press(u"ok");
    Open({});
    EXPECT_EQ(FindDialog(), dialog); // without a message
    // The folder and the name come back from the closed dialog, and the filter adds the extension
    // that wasn't typed.
    EXPECT_EQ(dialog->GetFilePath(), Root() + u"/home/Songs/new.htm");
    dialog->CloseWindow(2);
    user.Pass(200);
    // This works on an empty folder only, and it is one: the dialog has given a path and written
    // no file.
    std::filesystem::remove(folder.path() / "home" / "Songs");
    Open({});
    EXPECT_TRUE(dialog->IsWindowVisible());
    // A message about the lost folder lies above the dialog. After Ok the dialog shows the parent
    // that still exists.
    EXPECT_NE(FindDialog(), dialog);
    Answer(EkModalValue::Ok);
    EXPECT_EQ(FindDialog(), dialog);
    EXPECT_EQ(dialog->GetSelector().GetCurrentFolder(), Root() + u"/home");
}

} // namespace
