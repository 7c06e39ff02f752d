/*
 * Does the work on the disk for paths given as text: they become native bytes for the system
 * calls, and names found there come back through FromNative. Tests answer false when the system
 * reports an error, while operations that change something throw with its reason.
 * EkDirectoryEnumerator steps through one folder; CollectFiles goes down through whole trees with
 * it and gathers names relative to a folder of the caller's choice. The empty path passes as an
 * existing folder that holds the drives.
 */
#include "io/EkFile.h"

#include "io/SystemFailure.h"

#include <cerrno>
#include <cstring>
#include <set>
#include <system_error>

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

fs::path Native(std::u16string_view path) { return EkFile::ToNative(path); }

// Without a filter list every name is accepted, but an empty list accepts none. A filter without
// extensions accepts all names. Case does not count: "WAV" matches "wav".
bool Accepts(const EkFileFilters* filters, std::u16string_view name) {
    if (!filters) return true;
    const EkString extension = EkFile::GetExtensionPart(name);
    return std::any_of(filters->begin(), filters->end(), [&](const EkFileFilter& filter) {
        return filter.extensions.empty() ||
               std::any_of(filter.extensions.begin(), filter.extensions.end(),
                           [&](const EkString& each) { return CompareTextNoCase(each, extension) == 0; });
    });
}

// Moves between devices: a whole copy first, then the original goes.
std::error_code MoveByCopy(const fs::path& from, const fs::path& to) {
    std::error_code error, ignored;
    fs::copy(from, to, fs::copy_options::recursive | fs::copy_options::copy_symlinks, error);
    // After a failed copy its remains go and the error of the copy is kept; after a good one the
    // original goes, and a failure there is returned. The target must not exist beforehand, or a
    // failed copy would take it along.
    fs::remove_all(error ? to : from, error ? ignored : error);
    return error;
}

} // namespace

EkString GetSystemErrorText(int error) {
    return error ? EkString::FromUTF8(std::system_category().message(error))
                 : u"No error description available.";
}

EkString EkFile::GetCurrentDirectory() {
    std::error_code error;
    return FromNative(fs::current_path(error).native());
}

bool EkFile::Exists(std::u16string_view path) {
    std::error_code error;
    return path.empty() || fs::exists(Native(path), error);
}

bool EkFile::IsDirectory(std::u16string_view path) {
    std::error_code error;
    return path.empty() || fs::is_directory(Native(path), error);
}

bool EkFile::IsAccessibleDirectory(std::u16string_view path) {
    if (path.empty()) return true;
    DIR* const folder = opendir(ToNative(path).c_str());
    if (folder) closedir(folder);
    return folder != nullptr;
}

void EkFile::CreateDirectory(std::u16string_view path) {
    if (IsDirectory(path) || mkdir(ToNative(path).c_str(), 0777) == 0) return;
    // Kept at once, because the system calls behind IsDirectory may change errno.
    const int reason = errno;
    // Another program may have been faster.
    if (!IsDirectory(path)) ThrowSystemFailure(reason, u"Could not create path \"{0}\".", path);
}

void EkFile::CreatePath(std::u16string_view path) {
    if (IsDirectory(path)) return;
    // For "/a/b" this tries "" and "/a", and "/a/b" follows after the loop. The empty path counts
    // as a folder, so CreateDirectory returns at once for it.
    for (size_t end = 0; (end = path.find(u'/', end)) != path.npos; ++end)
        CreateDirectory(path.substr(0, end));
    CreateDirectory(path);
}

void EkFile::Rename(std::u16string_view from, std::u16string_view to) {
    if (from == to) return;
    const fs::path source = Native(from), target = Native(to);
    int reason =
        renameat2(AT_FDCWD, source.c_str(), AT_FDCWD, target.c_str(), RENAME_NOREPLACE) == 0 ? 0 : errno;
    if (reason == EINVAL || reason == EXDEV || reason == ENOSYS) {
        // Some file systems cannot refuse to replace, and none moves to another one.
        std::error_code error;
        // symlink_status does not follow links, so a link that leads nowhere also counts as an
        // existing target.
        if (fs::exists(fs::symlink_status(target, error)))
            reason = EEXIST;
        else if (reason == EXDEV)
            reason = MoveByCopy(source, target).value();
        else
            reason = rename(source.c_str(), target.c_str()) == 0 ? 0 : errno;
    }
    if (reason) ThrowSystemFailure(reason, u"Could not rename file \"{0}\" to \"{1}\".", from, to);
}

void EkFile::Delete(std::u16string_view path) {
    if (unlink(ToNative(path).c_str()) != 0)
        ThrowSystemFailure(errno, u"Could not delete file \"{0}\".", path);
}

void EkFile::RemoveDirectory(std::u16string_view path) {
    if (rmdir(ToNative(path).c_str()) != 0)
        ThrowSystemFailure(errno, u"Could not remove directory \"{0}\".", path);
}

void EkFile::DeleteDirectoryTree(std::u16string_view path, bool keepRoot) {
    const fs::path folder = Native(path);
    std::error_code error;
    // equivalent compares the folders themselves, so other spellings of the root, such as "/..",
    // are refused too.
    if (folder.empty() || fs::equivalent(folder, "/", error))
        ThrowSystemFailure(EPERM, u"Could not remove directory \"{0}\".", path);
    // With keepRoot a link given as the root is followed, and the folder it leads to is emptied;
    // without it the link itself is deleted. What is no folder goes to Delete.
    if (!fs::is_directory(keepRoot ? fs::status(folder, error) : fs::symlink_status(folder, error)))
        return Delete(path);
    // remove_all takes links for what they are.
    for (fs::directory_iterator entry(folder, error); !error && entry != fs::directory_iterator();
         entry.increment(error)) {
        std::error_code failure;
        if (fs::remove_all(*entry, failure); failure)
            ThrowSystemFailure(failure.value(),
                               fs::is_directory(entry->symlink_status(error))
                                   ? EkString(u"Could not remove directory \"{0}\".")
                                   : u"Could not delete file \"{0}\".",
                               FromNative(entry->path().native()));
    }
    // A folder that cannot be opened or read to its end leaves the loop with error set. This has
    // to be reported before the root is removed.
    if (error) ThrowSystemFailure(error.value(), u"Could not remove directory \"{0}\".", path);
    if (!keepRoot) RemoveDirectory(path);
}

// filters is kept as a pointer and must live as long as the enumerator. For the empty path, next
// stays at its end, so Next gives out the drives alone.
EkDirectoryEnumerator::EkDirectoryEnumerator(std::u16string_view path, bool folders, bool files,
                                             const EkFileFilters* filters)
    : folders(folders), files(files), filters(filters) {
    if (path.empty()) {
        if (folders) EkFile::GetDrives(drives);
        return;
    }
    std::error_code error;
    next = fs::directory_iterator(Native(path), error);
    if (error) ThrowSystemFailure(error.value(), u"Could not access path \"{0}\" to get file list.", path);
}

bool EkDirectoryEnumerator::Next(Entry& entry) {
    if (!drives.empty()) {
        entry = {drives.RemoveAt(0), true};
        return true;
    }
    std::error_code error;
    for (; next != fs::directory_iterator(); next.increment(error)) {
        entry = {EkFile::FromNative(next->path().filename().native()), next->is_directory(error)};
        if (entry.isFolder ? !folders : !files || !Accepts(filters, entry.name)) continue;
        // The return skips the loop's own step; without this one the next call would give the same
        // entry again.
        next.increment(error);
        return true;
    }
    return false;
}

namespace {

// Links may lead back to a folder above: each folder is listed once.
using Visited = std::set<std::pair<dev_t, ino_t>>;

void CollectFrom(std::u16string_view folder, std::u16string_view prefix, const EkFile::Listing& listing,
                 EkStringList& names, Visited& visited) {
    // Asked before the folder is marked as visited, so one that is refused here may still be
    // entered by another path.
    if (listing.enterFolder && !listing.enterFolder(EkString(folder))) return;
    struct stat status {};
    // Device and inode identify a folder whatever path led to it. stat fails for the empty path,
    // and the drives are then listed all the same.
    if (stat(EkFile::ToNative(folder).c_str(), &status) == 0 &&
        !visited.emplace(status.st_dev, status.st_ino).second)
        return;
    EkList<EkDirectoryEnumerator::Entry> entries;
    // Recursion needs the folders even when the caller does not want their names, which are left
    // out further down.
    EkDirectoryEnumerator enumerator(folder, listing.folders || listing.recursive, listing.files,
                                     listing.filters);
    for (EkDirectoryEnumerator::Entry entry; enumerator.Next(entry);) entries.Add(entry);
    entries.Sort([](const auto& a, const auto& b) { return CompareTextNoCase(a.name, b.name) < 0; });
    for (const auto& entry : entries) {
        const EkString name = CombinePath(prefix, entry.name);
        if (!entry.isFolder || listing.folders) names.Add(name);
        if (!entry.isFolder || !listing.recursive) continue;
        // One folder that is closed to the user doesn't hide all others.
        const EkString path = CombinePath(folder, entry.name);
        if (EkFile::IsAccessibleDirectory(path)) CollectFrom(path, name, listing, names, visited);
    }
}

} // namespace

void EkFile::CollectFiles(std::u16string_view path, const Listing& listing, EkStringList& names) {
    const EkString start = NormalizePath(path);
    // With the start "/a/b" and relativeTo "/a" the prefix is "b", and a file there is named
    // "b/x.wav". An empty relativeTo leaves the prefix absolute.
    const EkString prefix = MakeRelativePath(start, NormalizePath(listing.relativeTo));
    if (IsDirectory(start)) {
        Visited visited;
        CollectFrom(start, prefix, listing, names, visited);
        if (!listing.recursive) names.Sort();
    } else if (listing.files && Exists(start) && Accepts(listing.filters, start))
        names.Add(prefix);
}
