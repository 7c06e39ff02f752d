#pragma once

#include "foundation/EkList.h"
#include "foundation/EkString.h"

#include <cerrno>
#include <filesystem>
#include <functional>
#include <string>
#include <string_view>

class EkStream;
class EkXMLItem;

// One entry of a file dialog's filter menu. Extensions stand without the dot; none of them means all files.
struct EkFileFilter {
    EkString description;
    EkStringList extensions;
};
using EkFileFilters = EkList<EkFileFilter>;

// Files, folders and paths. A path is text with '/' between its parts and none at its end. It is absolute
// when it begins with '/': it then names exactly that file, and '\' is an ordinary character. The empty path
// is the place above all drives; nothing can be created or deleted there.
// Failures throw the message of the operation with the system's reason behind it.
class EkFile {
  public:
    enum SystemPath {
        Data = 0,     // of all users, for the maker's products
        UserData = 1, // presets and settings
        User = 2,
        Documents = 3,
        UserDocuments = 4,
        UserDesktop = 12,
        Fonts = 14,
        Temp = 15,
    };
    static EkString GetSystemPath(SystemPath kind);
    static EkString GetCurrentDirectory();

    // What the system calls take and return. Names that are no UTF-8 survive the way there and back.
    static std::string ToNative(std::u16string_view path);
    static EkString FromNative(std::string_view path);

    static EkString NormalizePath(std::u16string_view path);
    static EkString GetDirectoryPart(std::u16string_view path);
    static EkString GetFileNamePart(std::u16string_view path);
    static EkString GetExtensionPart(std::u16string_view path);
    // The file name without folder and extension.
    static EkString RemoveExtensionPart(std::u16string_view path);
    // Keeps the folder.
    static EkString RemoveExtension(std::u16string_view path);
    static EkString ChangeExtension(std::u16string_view path, std::u16string_view extension);
    // Any text as the name of one file; ordinary names stay as they are.
    static EkString MakeFileName(std::u16string_view text);

    static bool Exists(std::u16string_view path);
    static bool IsDirectory(std::u16string_view path);
    // Whether the folder can be listed.
    static bool IsAccessibleDirectory(std::u16string_view path);

    static void CreateDirectory(std::u16string_view path);
    // With all folders above it.
    static void CreatePath(std::u16string_view path);
    // Never replaces an existing file.
    static void Rename(std::u16string_view from, std::u16string_view to);
    static void Delete(std::u16string_view path);
    static void RemoveDirectory(std::u16string_view path);
    // Links to other folders are deleted, not followed.
    static void DeleteDirectoryTree(std::u16string_view path, bool keepRoot = false);

    // Writes a new file in place of an old one, which stays as it is until the new one is safely on the disk.
    static void Replace(std::u16string_view path, const std::function<void(EkStream&)>& write);
    // Reads a document, lets `change` work on it and replaces the file, while no other process or plug-in can
    // come between. `change` says whether to write. A missing file is an empty document with the given root.
    // A damaged one, too, but before it is replaced it gets another path, which is returned; otherwise that
    // is empty. Throws, and leaves the file as it was, when the result could not be read again.
    static EkString EditDocument(std::u16string_view path, const EkString& root,
                                 const std::function<bool(EkXMLItem&)>& change);

    // "/" and the mounted media.
    static void GetDrives(EkStringList& drives);
    struct Listing {
        bool folders = false, files = true;
        bool recursive = false;                 // then unsorted: each folder before what it holds
        const EkFileFilters* filters = nullptr; // for files
        std::function<bool(const EkString&)> enterFolder = {}; // all when empty
        EkString relativeTo = {};                              // names are absolute when empty
    };
    static void CollectFiles(std::u16string_view path, const Listing& listing, EkStringList& names);
    // Programs that were started without waiting. Called from time to time.
    static void ForgetEndedPrograms();

    // Runs a program with these arguments, exactly, or opens a document. Returns the exit code when it waits.
    static int Execute(std::u16string_view file, const EkStringList& arguments = {},
                       std::u16string_view folder = {}, bool wait = false);
    static void ExecuteWWW(std::u16string_view address);
    static void ExecuteMail(std::u16string_view address, std::u16string_view subject);
};

// Steps through what a folder holds, without the folder itself and its parent. The empty path holds the
// drives.
class EkDirectoryEnumerator {
  public:
    struct Entry {
        EkString name;
        bool isFolder = false;
    };
    // Throws for a folder that cannot be listed.
    EkDirectoryEnumerator(std::u16string_view path, bool folders, bool files,
                          const EkFileFilters* filters = nullptr);
    // False at the end.
    bool Next(Entry& entry);

  private:
    std::filesystem::directory_iterator next;
    EkStringList drives;
    bool folders, files;
    const EkFileFilters* filters;
};

// Joins two paths; each leading ".." of the second removes a part of the first.
EkString CombinePath(std::u16string_view base, std::u16string_view relative);
EkString MakeRelativePath(std::u16string_view path, std::u16string_view base);
EkString ResolveRelativeToFile(std::u16string_view path, std::u16string_view file);

// The system's own text; without an argument that of the calling thread's last failure.
EkString GetSystemErrorText(int error = errno);
void ShowWarningMessage(const EkString& text);
