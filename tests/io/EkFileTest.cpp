/*
 * Tests EkFile on real files: path arithmetic, names, system folders, renaming, deleting, listing,
 * saving, edits by two processes and starting programs. Work on disk happens in a TemporaryFolder,
 * whose native paths Text converts for EkFile. Changes to the environment or to process limits are
 * made in a forked child or undone afterwards, so that later tests do not see them. A child
 * reports through its exit code, because a failed EXPECT there would not reach the parent.
 */
#include "io/EkFile.h"
#include "foundation/EkException.h"
#include "io/EkStdFileStream.h"
#include "io/EkXMLItem.h"
#include "support/Becomes.h"
#include "support/Folders.h"

#include <gtest/gtest.h>

#include <csignal>
#include <string>

#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

// The byte DF would need a follower from 80 to BF, but an e comes next. Names like this must
// survive the way into an EkString and back.
constexpr char latinName[] = "Stra\337e.png"; // no UTF-8

EkString Text(const fs::path& path) { return EkFile::FromNative(path.native()); }

// Runs it in a process of its own and returns that process's exit code.
template <class Call> int InOtherProcess(Call&& call) {
    const pid_t child = fork();
    // _exit runs no destructors or exit handlers and flushes no inherited output, so the child
    // leaves the parent's objects and buffers alone. Only the low eight bits of the result arrive,
    // so codes must stay within 0 to 255.
    if (child == 0) _exit(call());
    int status = 0;
    waitpid(child, &status, 0);
    return WEXITSTATUS(status);
}

} // namespace

TEST(EkFilePaths, CombineAndRelate) {
    struct Case {
        EkString a, b, result;
    };
    // Each .. takes one part off the base. Climbing too far empties a drive path but stops at the
    // root of a path starting with a slash: /a/b with ../../../x gives /x. A leading slash in the
    // second part does not start afresh, and a relative base keeps its surplus .. parts.
    const Case combined[] = {
        {u"C:/a/b", u"../c", u"C:/a/c"},
        {u"C:/a/b", u"../../..", u""},
        {u"C:/a", u"/x", u"C:/a/x"},
        {u"..", u"..", u"../.."},
        {u"", u"../x", u"../x"},
        {u"/a/b", u"../../../x", u"/x"},
        {u"/", u"x", u"/x"},
        {u"/a/b", u"..", u"/a"},
        {u"/a", u"..", u"/"},
        {u"/a\\b", u"c", u"/a\\b/c"},
    };
    for (const auto& [base, relative, path] : combined) EXPECT_EQ(CombinePath(base, relative), path);

    // Drive paths are compared without regard to case, the others with it, so C:/a and c:/A are
    // the same while /a and /A are not. Without a common root the path comes back whole.
    const Case related[] = {
        {u"C:/a/b/c", u"C:/A/x", u"../b/c"},
        {u"C:/a", u"D:/a", u"C:/a"},
        {u"C:/a", u"c:/A", u""},
        {u"/a/b/c", u"/a/x", u"../b/c"},
        {u"/a", u"/A", u"../a"},
        {u"/a/b", u"", u"/a/b"},
        {u"/a/b", u"/", u"a/b"},
    };
    for (const auto& [path, base, relative] : related)
        EXPECT_EQ(MakeRelativePath(path, base), relative) << path.ToUTF8();
    const EkString paths[] = {u"/", u"/a", u"/a/b/c", u"/a/x", u"/b/a"};
    // All 25 pairs must survive the round trip, which ties the two functions to each other.
    for (const EkString& path : paths)
        for (const EkString& base : paths) EXPECT_EQ(CombinePath(base, MakeRelativePath(path, base)), path);
}

TEST(EkFilePaths, Parts) {
    // Only the last dot of the name starts an extension, and dots in folders do not count. A
    // backslash separates parts unless the path starts with a slash; there it is an ordinary
    // character of a name.
    struct {
        EkString path, folder, name, extension, bare;
    } const cases[] = {
        {u"C:/x/y.tar.gz", u"C:/x", u"y.tar.gz", u"gz", u"y.tar"},
        {u"a.b/c", u"a.b", u"c", u"", u"c"},
        {u"a\\b/c.d", u"a", u"b/c.d", u"d", u"b/c"},
        {u"/a\\b.c/d", u"/a\\b.c", u"d", u"", u"d"},
        {u"/x", u"/", u"x", u"", u"x"},
        {u"/", u"", u"", u"", u""},
    };
    for (const auto& [path, folder, name, extension, bare] : cases) {
        EXPECT_EQ(EkFile::GetDirectoryPart(path), folder);
        EXPECT_EQ(EkFile::GetFileNamePart(path), name);
        EXPECT_EQ(EkFile::GetExtensionPart(path), extension);
        EXPECT_EQ(EkFile::RemoveExtensionPart(path), bare);
    }
    // Unlike RemoveExtensionPart, these keep the folder.
    EXPECT_EQ(EkFile::RemoveExtension(u"/a.b/c.xml"), u"/a.b/c");
    EXPECT_EQ(EkFile::RemoveExtension(u"/a.b/c"), u"/a.b/c");
    EXPECT_EQ(EkFile::ChangeExtension(u"/a.b/c.so", u"ekrf"), u"/a.b/c.ekrf");
    EXPECT_EQ(EkFile::ChangeExtension(u"/a.b/c", u"ekrf"), u"/a.b/c.ekrf");
    EXPECT_EQ(EkFile::NormalizePath(u"C:\\a\\b\\"), u"C:/a/b");
    EXPECT_EQ(EkFile::NormalizePath(u"/"), u"/");
    EXPECT_EQ(EkFile::NormalizePath(u"x\\y"), EkFile::GetCurrentDirectory() + u"/x/y");
}

TEST(EkFilePaths, AnyTextMakesOneFileName) {
    EXPECT_EQ(EkFile::MakeFileName(u"Warm é 2.0, 50% wet"), u"Warm é 2.0, 50% wet");
    // Whatever replaces the slash must not collide with a text that already looks like an escape.
    EXPECT_NE(EkFile::MakeFileName(u"a/b"), EkFile::MakeFileName(u"a%2Fb"));
    // Common Linux file systems allow 255 bytes in a name, so these must be shortened and still
    // differ, although only their last character does.
    const EkString long1 = EkString::FromUTF8(std::string(300, 'a') + "1"),
                   long2 = EkString::FromUTF8(std::string(300, 'a') + "2");
    EXPECT_NE(EkFile::MakeFileName(long1), EkFile::MakeFileName(long2));
    const TemporaryFolder folder;
    for (const EkString& text :
         {EkString(u""), EkString(u"."), EkString(u".."), EkString(u"../../x"), EkString(u"a\n"), long1}) {
        const EkString name = EkFile::MakeFileName(text) + u".xml";
        EkStdFileStream(CombinePath(Text(folder.path()), name), EkFileMode::Create);
        EXPECT_TRUE(fs::exists(folder.path() / name.ToUTF8())) << name.ToUTF8();
    }
}

TEST(EkFile, SystemFolders) {
    const TemporaryFolder home;
    const int result = InOtherProcess([&] {
        // The codes 1 to 4 tell which check failed.
        setenv("HOME", home.path().c_str(), 1);
        unsetenv("XDG_DATA_HOME");
        unsetenv("XDG_CONFIG_HOME");
        const EkString folder = Text(home.path());
        if (EkFile::GetSystemPath(EkFile::UserData) != folder + u"/.local/share/Harvonel") return 1;
        if (EkFile::GetSystemPath(EkFile::UserDocuments) != folder) return 2;
        fs::create_directories(home.path() / ".config");
        // The commented line must be skipped, the escaped dollar stays a dollar, and $HOME is
        // replaced. The documents folder was already asked for above, so an answer remembered from
        // then would fail here.
        WriteFile(home.path() / ".config/user-dirs.dirs",
                  R"(# XDG_DESKTOP_DIR="/no"
XDG_DESKTOP_DIR="/data/\$x"
XDG_DOCUMENTS_DIR="$HOME/Schriften/ö"
)");
        if (EkFile::GetSystemPath(EkFile::UserDocuments) != folder + u"/Schriften/ö") return 3;
        return EkFile::GetSystemPath(EkFile::UserDesktop) == u"/data/$x" ? 0 : 4;
    });
    EXPECT_EQ(result, 0);
    EXPECT_THROW(EkFile::GetSystemPath(EkFile::SystemPath(5)), EkException);
}

TEST(EkFile, RenameNeverReplaces) {
    const TemporaryFolder folder;
    const fs::path a = folder.path() / "a", b = folder.path() / "b";
    WriteFile(a, "a");
    WriteFile(b, "b");
    // The rename of POSIX replaces an existing target silently, so the refusal has to come from
    // EkFile.
    EXPECT_THROW(EkFile::Rename(Text(a), Text(b)), EkException);
    EXPECT_EQ(ReadFile(a) + ReadFile(b), "ab");
    EkFile::Rename(Text(a), Text(folder.path() / "c"));
    EXPECT_EQ(ReadFile(folder.path() / "c"), "a");
}

TEST(EkFile, DeletesLinksInsteadOfWhatTheyLeadTo) {
    const TemporaryFolder folder;
    const fs::path other = folder.path() / "other", tree = folder.path() / "tree";
    fs::create_directories(other);
    WriteFile(other / "precious", "x");
    fs::create_directories(tree / "sub");
    fs::create_directory_symlink(other, tree / "sub/link");
    WriteFile(tree / latinName, "");
    // With true the folder itself stays and only its contents go; without it the folder goes too.
    EkFile::DeleteDirectoryTree(Text(tree), true);
    EXPECT_TRUE(fs::is_empty(tree));
    fs::create_directory_symlink(other, tree / "link");
    EkFile::DeleteDirectoryTree(Text(tree));
    EXPECT_FALSE(fs::exists(tree));
    EXPECT_TRUE(fs::exists(other / "precious"));
    // These are real paths: should the refusal be lost, the deletion would start at the root of
    // the machine running the test.
    for (const EkString& everything : {EkString(u""), EkString(u"/"), EkString(u"//")})
        EXPECT_THROW(EkFile::DeleteDirectoryTree(everything, true), EkException);
}

TEST(EkFile, CollectsFiles) {
    const TemporaryFolder folder;
    fs::create_directories(folder.path() / "B/c");
    for (const char* name : {"z.png", "a.PNG", ".x", "B/y.png", "B/c/x.txt", latinName})
        WriteFile(folder.path() / name, "");
    // Leads back to the top, so a recursive listing that followed it would go round in circles. It
    // is listed as a folder but not entered.
    fs::create_directory_symlink(folder.path(), folder.path() / "B/c/up");
    const EkString path = Text(folder.path());
    const auto collect = [&](const EkFile::Listing& listing) {
        EkStringList names;
        EkFile::CollectFiles(path, listing, names);
        return names.Join(u" ");
    };
    EkFileFilters images;
    images.Add({u"Images", {u"png"}});
    const EkString latin = EkFile::FromNative(latinName);
    EXPECT_EQ(collect({.filters = &images, .relativeTo = path}), u"a.PNG " + latin + u" z.png");
    EXPECT_TRUE(EkFile::Exists(CombinePath(path, latin)));
    EXPECT_EQ(collect({.folders = true, .files = false, .relativeTo = path}), u"B");
    // Filters apply to files alone: x.txt is left out while the folders remain.
    EXPECT_EQ(collect({.folders = true, .recursive = true, .filters = &images, .relativeTo = path}),
              u"a.PNG B B/c B/c/up B/y.png " + latin + u" z.png");
    const auto notC = [](const EkString& entered) { return !entered.View().ends_with(u"/c"); };
    EXPECT_EQ(collect({.recursive = true, .filters = &images, .enterFolder = notC, .relativeTo = path}),
              u"a.PNG B/y.png " + latin + u" z.png");
}

TEST(EkFile, AFullDiskLeavesTheOldFile) {
    const TemporaryFolder folder;
    const fs::path path = folder.path() / "settings", link = folder.path() / "link";
    WriteFile(path, "<old/>");
    fs::permissions(path, fs::perms(0640));
    fs::create_symlink(path, link);
    EkXMLItem document(u"new");
    document.SetText(EkString::FromUTF8(std::string(5000, 'x')));
    const int result = InOtherProcess([&] {
        // Otherwise the signal would end the child; ignored, it lets the write fail with an error
        // that can become an exception.
        signal(SIGXFSZ, SIG_IGN);
        // The text of 5000 letters cannot fit into 4096 bytes, so saving breaks off partway.
        // Without privileges a lowered hard limit cannot be raised again, hence the child process.
        const rlimit limit{4096, 4096};
        setrlimit(RLIMIT_FSIZE, &limit);
        try {
            document.SaveToFile(Text(link));
        } catch (const EkException&) {
            return 7;
        }
        return 0;
    });
    EXPECT_EQ(result, 7);
    EXPECT_EQ(ReadFile(path), "<old/>");
    // Now without the limit: the file behind the link gets the new text and keeps its permissions,
    // and the link stays a link.
    document.SaveToFile(Text(link));
    EXPECT_EQ(ReadFile(path), document.WriteToText());
    EXPECT_TRUE(fs::is_symlink(link));
    EXPECT_EQ(fs::status(path).permissions(), fs::perms(0640));
    // Just settings and link: neither save may leave a temporary file behind.
    EXPECT_EQ(std::distance(fs::directory_iterator(folder.path()), fs::directory_iterator()), 2);
}

TEST(EkFile, ChangesOfSeveralProcessesAddUp) {
    const TemporaryFolder folder;
    const EkString path = Text(folder.path() / "new/settings.xml");
    // Every step reads, changes and writes the whole file. If one process overwrote a change of
    // the other, fewer than the 60 attributes a0 to a29 and b0 to b29 would remain. The folder
    // "new" does not exist at first, so EditDocument also has to create it.
    const auto add = [&](const EkString& prefix) {
        for (int i = 0; i < 30; ++i)
            EkFile::EditDocument(path, u"Configuration", [&](EkXMLItem& settings) {
                settings.SetAttributeInteger(prefix + EkString::FromInteger(i), i);
                return true;
            });
        return 0;
    };
    const pid_t child = fork();
    if (child == 0) _exit(add(u"a"));
    add(u"b");
    waitpid(child, nullptr, 0);
    EkXMLItem settings;
    settings.LoadFromFile(path);
    EXPECT_EQ(settings.GetAttributes().GetCount(), 60);

    // Nor is one to which somebody adds more than a document may hold.
    const std::string before = ReadFile(path.ToUTF8());
    EXPECT_THROW(EkFile::EditDocument(path, u"Configuration",
                                      [](EkXMLItem& item) {
                                          EkXMLItem* deepest = &item;
                                          // Each element goes into the one before it, which makes
                                          // a chain 300 deep.
                                          for (int i = 0; i < 300; ++i)
                                              deepest = &deepest->AppendSubItem(u"a");
                                          return true;
                                      }),
                 EkException);
    EXPECT_EQ(ReadFile(path.ToUTF8()), before);

    // A damaged file is not lost, and it stays where it is until another one takes its place.
    WriteFile(path.ToUTF8(), "<Configuration a=\"1\">");
    // Returns what EditDocument reports: the path to which a damaged file was moved, or an empty
    // text. A callback answering false writes nothing, so the damaged file stays; the first true
    // moves it away, and the second finds a sound document.
    const auto edit = [&](bool writes) {
        return EkFile::EditDocument(path, u"Configuration", [&](EkXMLItem&) { return writes; });
    };
    EXPECT_EQ(edit(false), EkString());
    EXPECT_EQ(ReadFile(path.ToUTF8()), "<Configuration a=\"1\">");
    EXPECT_EQ(edit(true), path + u".damaged");
    EXPECT_EQ(edit(true), EkString());
    EXPECT_EQ(ReadFile((path + u".damaged").ToUTF8()), "<Configuration a=\"1\">");
}

TEST(EkFile, OpensDocumentsThroughTheDesktop) {
    const TemporaryFolder folder;
    // Stands in for the desktop's program and records its arguments, each followed by a bar. The
    // log is renamed into place when complete, so whoever sees it can read all of it.
    WriteFile(folder.path() / "xdg-open",
              "#!/bin/sh\nprintf '%s|' \"$@\" >>\"$0.log.new\"\nmv \"$0.log.new\" \"$0.log\"\n");
    fs::permissions(folder.path() / "xdg-open", fs::perms(0755));
    const std::string old = getenv("PATH");
    setenv("PATH", (folder.path().string() + ":" + old).c_str(), 1);
    const fs::path log = folder.path() / "xdg-open.log";
    // The program runs alongside the test, so this waits for the log, then removes it to make the
    // next call wait for its own.
    const auto opened = [&] {
        EXPECT_TRUE(Becomes([&] { return fs::exists(log); }, [] {}));
        const std::string arguments = ReadFile(log);
        fs::remove(log);
        return arguments;
    };
    EkFile::ExecuteWWW(u"example.org");
    EXPECT_EQ(opened(), "http://example.org|");
    EkFile::ExecuteWWW(u"/tmp/Hilfe ö.html");
    EXPECT_EQ(opened(), "/tmp/Hilfe ö.html|");
    // The ampersand has to be escaped, or it would end the subject; other characters become their
    // UTF-8 bytes, such as %C3%B6 for ö.
    EkFile::ExecuteMail(u"a@b.c", u"Größe & Co");
    EXPECT_EQ(opened(), "mailto:a@b.c?subject=Gr%C3%B6%C3%9Fe%20%26%20Co|");
    WriteFile(folder.path() / "document.txt", "");
    EkFile::Execute(Text(folder.path() / "document.txt"));
    EXPECT_EQ(opened(), (folder.path() / "document.txt").string() + "|");
    setenv("PATH", "/nowhere", 1);
    EXPECT_THROW(EkFile::ExecuteWWW(u"example.org"), EkException);
    setenv("PATH", old.c_str(), 1);

    // The shell sees "a b" as $0 and / as its working folder, which together make "a b/". This
    // shows that an argument with a space arrives in one piece and that the folder is set.
    EXPECT_EQ(EkFile::Execute(u"sh", {u"-c", u"test \"$0$PWD\" = 'a b/'; exit $?", u"a b"}, u"/", true), 0);
    const auto hasChildren = [] {
        siginfo_t ended;
        // WNOWAIT only looks and leaves an ended child to be collected, and WNOHANG does not
        // block. The call fails once no child is left, so Becomes succeeds only after
        // ForgetEndedPrograms has collected them all.
        return waitid(P_ALL, 0, &ended, WEXITED | WNOHANG | WNOWAIT) == 0;
    };
    EXPECT_TRUE(Becomes([&] { return !hasChildren(); }, EkFile::ForgetEndedPrograms));
}
