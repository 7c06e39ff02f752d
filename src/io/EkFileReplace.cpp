#include "foundation/EkException.h"
#include "foundation/EkFormatter.h"
#include "foundation/Translate.h"
#include "io/EkFile.h"
#include "io/EkMemoryStream.h"
#include "io/EkStdFileStream.h"
#include "io/EkXMLItem.h"

#include <atomic>
#include <cerrno>
#include <chrono>
#include <optional>
#include <thread>

#include <fcntl.h>
#include <sys/sendfile.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

// A new file that takes the place of another one when it is complete. Until then it has no name, so that
// nothing is left of it when the process dies; where a file system has no such files, it has one from the
// start.
class NewFile {
  public:
    NewFile(std::string target, const EkString& path) : target(std::move(target)) {
        struct stat old {};
        const bool exists = stat(this->target.c_str(), &old) == 0;
        const std::string folder = std::filesystem::path(this->target).parent_path();
        constexpr int flags = O_RDWR | O_CLOEXEC;
        // Devices and folders are not replaced.
        if (!exists || S_ISREG(old.st_mode)) {
            file = open(folder.empty() ? "." : folder.c_str(), flags | O_TMPFILE, 0666);
            if (file < 0)
                file = GiveName([](const char* free) { return open(free, flags | O_CREAT | O_EXCL, 0666); });
        }
        if (file < 0)
            throw EkException(
                FormatText(Translate(u"File \"{0}\" could not be created. Make sure there is no "
                                     u"write-protected file already existing."),
                           path),
                EkException::CannotOpen);
        if (exists) fchmod(file, old.st_mode & 07777);
        stream.emplace(file, path);
    }
    ~NewFile() {
        if (!name.empty()) unlink(name.c_str());
    }

    EkStdFileStream& GetStream() { return *stream; }

    // False when the system refuses.
    bool TakePlace() {
        stream->FlushToDisk();
        const std::string itself = "/proc/self/fd/" + std::to_string(file);
        const auto link = [&](const char* free) {
            return linkat(AT_FDCWD, itself.c_str(), AT_FDCWD, free, AT_SYMLINK_FOLLOW);
        };
        if (name.empty() && GiveName(link) < 0 && !CopyToNamed()) return false;
        if (rename(name.c_str(), target.c_str()) != 0) return false;
        name.clear();
        return true;
    }

  private:
    // For systems that give no name to a file that had none.
    bool CopyToNamed() {
        const int copy = GiveName(
            [](const char* free) { return open(free, O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666); });
        if (copy < 0) return false;
        struct stat original {};
        fstat(file, &original);
        fchmod(copy, original.st_mode & 07777);
        off_t done = 0;
        while (done < original.st_size && sendfile(copy, file, &done, size_t(original.st_size - done)) > 0) {
        }
        const bool isSafe = done == original.st_size && fsync(copy) == 0;
        return close(copy) == 0 && isSafe;
    }

    // Tries names beside the target until `make` finds one free.
    template <class Make> int GiveName(Make&& make) {
        static std::atomic<unsigned> count = 0;
        int result;
        do {
            name = target + "." + std::to_string(getpid()) + "-" + std::to_string(++count) + ".new";
            result = make(name.c_str());
        } while (result < 0 && errno == EEXIST);
        if (result < 0) name.clear();
        return result;
    }

    std::string target, name;
    int file = -1;
    std::optional<EkStdFileStream> stream; // owns the file
};

// Keeps all others out who want to change the same file, in this process and in others. The file that it
// locks stays: who deletes it lets two in.
class FileLock {
  public:
    explicit FileLock(const EkString& path)
        : file(open(EkFile::ToNative(path + u".lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0666)),
          path(path) {
        // Whoever waits stands in the queue, so that one who has many changes lets the others in between.
        Take(Queue);
        Take(Itself);
        Set(Queue, F_UNLCK);
    }
    ~FileLock() {
        if (file >= 0) close(file);
    }
    FileLock(const FileLock&) = delete;
    FileLock& operator=(const FileLock&) = delete;

  private:
    enum Byte { Queue, Itself };

    bool Set(Byte byte, short type) {
        struct flock range {};
        range.l_type = type;
        range.l_start = byte;
        range.l_len = 1;
        return fcntl(file, F_OFD_SETLK, &range) == 0;
    }
    void Take(Byte byte) {
        // File systems without locks fail with another reason: there it must go without.
        for (; !Set(byte, F_WRLCK) && (errno == EAGAIN || errno == EACCES); ++waited) {
            if (waited == 2000) {
                close(file);
                throw EkException(
                    FormatText(Translate(u"File \"{0}\" is being changed by another program."), path));
            }
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }

    const int file;
    const EkString& path;
    int waited = 0; // milliseconds
};

// Returns the new path.
EkString KeepDamaged(const EkString& path) {
    for (int i = 1;; ++i) {
        const EkString kept = path + u".damaged" + (i == 1 ? EkString() : EkString::FromInteger(i));
        if (EkFile::Exists(kept)) continue;
        EkFile::Rename(path, kept);
        return kept;
    }
}

} // namespace

void EkFile::Replace(std::u16string_view path, const std::function<void(EkStream&)>& write) {
    // A link stays a link: what it leads to is replaced.
    std::error_code error;
    const std::filesystem::path native = ToNative(path), target = std::filesystem::canonical(native, error);
    NewFile file(error ? native : target, EkString(path));
    write(file.GetStream());
    if (!file.TakePlace())
        throw EkException(FormatText(Translate(u"Error writing to file \"{0}\". Probably disk full."), path),
                          EkException::BadData);
}

EkString EkFile::EditDocument(std::u16string_view path, const EkString& root,
                              const std::function<bool(EkXMLItem&)>& change) {
    const EkString file(path);
    CreatePath(GetDirectoryPart(file));
    const FileLock lock(file);
    EkXMLItem document;
    bool damaged = false;
    if (Exists(file)) {
        EkStdFileStream stream(file, EkFileMode::Read);
        EkMemoryStream contents;
        CopyStream(stream, contents);
        contents.Seek(0);
        try {
            document.LoadCompressedOrPlain(contents);
        } catch (const EkException&) {
            damaged = true;
        }
    }
    document.SetName(root);
    if (!change(document)) return {};
    const std::string text = document.WriteToText();
    EkXMLItem().LoadFromText(text); // a document that has become too large or too deep would be lost
    const EkString kept = damaged ? KeepDamaged(file) : EkString();
    Replace(file, [&](EkStream& stream) { stream.Write(text.data(), int64_t(text.size())); });
    return kept;
}
