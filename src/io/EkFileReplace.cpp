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
#include <sys/stat.h>
#include <unistd.h>

namespace {

// A new file beside the target that goes when it is not put in its place.
class FileBeside {
  public:
    FileBeside(std::string target, const EkString& path) : target(std::move(target)) {
        struct stat old {};
        const bool exists = stat(this->target.c_str(), &old) == 0;
        // Devices and folders are not replaced.
        const int file = exists && !S_ISREG(old.st_mode) ? -1 : Create();
        if (file < 0) {
            name.clear();
            throw EkException(
                FormatText(Translate(u"File \"{0}\" could not be created. Make sure there is no "
                                     u"write-protected file already existing."),
                           path),
                EkException::CannotOpen);
        }
        if (exists) fchmod(file, old.st_mode & 07777);
        stream.emplace(file, path);
    }
    ~FileBeside() {
        if (!name.empty()) unlink(name.c_str());
    }

    EkStdFileStream& GetStream() { return *stream; }

    // False when the system refuses.
    bool TakePlace() {
        stream->FlushToDisk();
        stream->Close();
        if (rename(name.c_str(), target.c_str()) != 0) return false;
        name.clear();
        return true;
    }

  private:
    int Create() {
        static std::atomic<unsigned> count = 0;
        int file;
        // A crash may have left a file of the same name.
        do {
            name = target + "." + std::to_string(getpid()) + "-" + std::to_string(++count) + ".new";
            file = open(name.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
        } while (file < 0 && errno == EEXIST);
        return file;
    }

    std::string target, name;
    std::optional<EkStdFileStream> stream;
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

void KeepDamaged(const EkString& path) {
    for (int i = 1;; ++i) {
        const EkString kept = path + u".damaged" + (i == 1 ? EkString() : EkString::FromInteger(i));
        if (!EkFile::Exists(kept)) return EkFile::Rename(path, kept);
    }
}

} // namespace

void EkFile::Replace(std::u16string_view path, const std::function<void(EkStream&)>& write) {
    // A link stays a link: what it leads to is replaced.
    std::error_code error;
    const std::filesystem::path native = ToNative(path), target = std::filesystem::canonical(native, error);
    FileBeside file(error ? native : target, EkString(path));
    write(file.GetStream());
    if (!file.TakePlace())
        throw EkException(FormatText(Translate(u"Error writing to file \"{0}\". Probably disk full."), path),
                          EkException::BadData);
}

void EkFile::EditDocument(std::u16string_view path, const EkString& root,
                          const std::function<void(EkXMLItem&)>& change) {
    const EkString file(path);
    CreatePath(GetDirectoryPart(file));
    const FileLock lock(file);
    EkXMLItem document;
    if (Exists(file)) {
        EkStdFileStream stream(file, EkFileMode::Read);
        EkMemoryStream contents;
        CopyStream(stream, contents);
        contents.Seek(0);
        try {
            document.LoadCompressedOrPlain(contents);
        } catch (const EkException&) {
            KeepDamaged(file);
        }
    }
    document.SetName(root);
    change(document);
    document.SaveToFile(file);
}
