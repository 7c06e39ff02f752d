/*
 * Finds the standard folders of a Linux desktop and lists the places where drives are mounted. For
 * GetSystemPath, Find picks a fixed path, an environment variable with a fallback, or an entry of
 * the desktop's user-dirs.dirs. An empty result from it means failure and becomes an exception.
 * GetDrives stands apart and reads the mount table of the running process.
 */
#include "foundation/EkException.h"
#include "foundation/Translate.h"
#include "io/EkFile.h"

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <string>
#include <vector>

#include <mntent.h>
#include <pwd.h>
#include <unistd.h>

namespace {

// An absolute path from the environment; empty when there is none.
std::string Folder(const char* variable) {
    const char* const value = getenv(variable);
    return value && *value == '/' ? value : "";
}

std::string Home() {
    // HOME goes before the account database, which is asked only if the variable is missing or not
    // absolute.
    if (std::string home = Folder("HOME"); !home.empty()) return home;
    std::vector<char> buffer(16384);
    passwd user{}, *found = nullptr;
    getpwuid_r(getuid(), &user, buffer.data(), buffer.size(), &found);
    // pw_dir points into buffer, so it has to be copied into the returned string here.
    return found && found->pw_dir ? found->pw_dir : "";
}

std::string FolderOr(const char* variable, const char* belowHome) {
    const std::string folder = Folder(variable);
    return folder.empty() ? Home() + belowHome : folder;
}

// What the user's desktop says in lines like XDG_DESKTOP_DIR="$HOME/Desktop"; else the home folder.
std::string DesktopFolder(const std::string& name) {
    std::ifstream settings(FolderOr("XDG_CONFIG_HOME", "/.config") + "/user-dirs.dirs");
    const std::string start = name + "=\"", home = "$HOME";
    // Stays the answer if the file is missing or has no usable line for this name; of several
    // usable lines the last one wins.
    std::string result = Home();
    for (std::string line; std::getline(settings, line);) {
        if (!line.starts_with(start)) continue;
        std::string value;
        // Reads up to the closing quote. A backslash takes the next character as it stands, so an
        // escaped quote does not end the value.
        for (size_t i = start.size(); i < line.size() && line[i] != '"'; ++i)
            value += line[i] == '\\' && i + 1 < line.size() ? line[++i] : line[i];
        // With a home of /home/user, "$HOME/Desktop" becomes "/home/user/Desktop". A value that is
        // still not absolute after this is passed over.
        if (value.starts_with(home)) value.replace(0, home.size(), Home());
        if (value.starts_with('/')) result = value;
    }
    return result;
}

std::string Find(EkFile::SystemPath kind) {
    switch (kind) {
    case EkFile::Data:
        return "/usr/share/Harvonel";
    case EkFile::UserData:
        return FolderOr("XDG_DATA_HOME", "/.local/share") + "/Harvonel";
    case EkFile::User:
        return Home();
    case EkFile::Documents:
    case EkFile::UserDocuments:
        return DesktopFolder("XDG_DOCUMENTS_DIR");
    case EkFile::UserDesktop:
        return DesktopFolder("XDG_DESKTOP_DIR");
    case EkFile::Fonts:
        return "/usr/share/fonts";
    case EkFile::Temp:
        return Folder("TMPDIR").empty() ? "/tmp" : Folder("TMPDIR");
    }
    return {};
}

} // namespace

EkString EkFile::GetSystemPath(SystemPath kind) {
    const std::string folder = Find(kind);
    if (folder.empty()) throw EkException(Translate(u"Could not retrieve system path."));
    return NormalizePath(FromNative(folder));
}

void EkFile::GetDrives(EkStringList& drives) {
    drives.Add(u"/");
    FILE* const mounts = setmntent("/proc/self/mounts", "r");
    // Without a mount table the root remains the only drive.
    if (!mounts) return;
    mntent entry{};
    char buffer[4096];
    EkStringList media;
    // The strings of entry lie in buffer and the next call overwrites them, so folder is good for
    // one round only.
    while (getmntent_r(mounts, &entry, buffer, sizeof buffer)) {
        const std::string_view folder = entry.mnt_dir;
        const auto isBelow = [&](std::string_view parent) { return folder.starts_with(parent); };
        if (isBelow("/media/") || isBelow("/run/media/") || isBelow("/mnt/")) media.Add(FromNative(folder));
    }
    endmntent(mounts);
    // Sorted in a list of its own, so that "/" and what the caller had in drives are not sorted
    // along.
    media.Sort();
    media.TransferTo(drives);
}
