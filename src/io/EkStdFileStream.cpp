#include "io/EkStdFileStream.h"

#include "foundation/EkException.h"
#include "foundation/EkFormatter.h"
#include "foundation/Translate.h"
#include "io/EkFile.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

EkStdFileStream::EkStdFileStream(int file, EkString path) : path(std::move(path)) { Take(file, "r+b"); }

EkStdFileStream::~EkStdFileStream() {
    if (output && output != input) fclose(output);
    if (input) fclose(input);
}

void EkStdFileStream::Take(int file, const char* mode) {
    struct stat status {};
    if (file >= 0 && fstat(file, &status) == 0 && (S_ISREG(status.st_mode) || S_ISCHR(status.st_mode)))
        input = output = fdopen(file, mode);
    if (file >= 0 && !input) close(file);
    sizeAtOpen = status.st_size;
    lastWritten = false;
}

void EkStdFileStream::Open(const EkString& newPath, EkFileMode mode) {
    Close();
    if (!newPath.IsEmpty()) path = newPath;
    const int access = mode == EkFileMode::Read     ? O_RDONLY
                       : mode == EkFileMode::Create ? O_RDWR | O_CREAT | O_TRUNC
                                                    : O_RDWR;
    // Without O_NONBLOCK a pipe would wait here for its other end; files ignore the flag.
    Take(open(EkFile::ToNative(path).c_str(), access | O_CLOEXEC | O_NONBLOCK, 0666),
         mode == EkFileMode::Read ? "rb" : "r+b");
    if (input) return;
    throw EkException(
        FormatText(Translate(mode == EkFileMode::Create
                                 ? EkString(u"File \"{0}\" could not be created. Make sure there is no "
                                            u"write-protected file already existing.")
                                 : u"File \"{0}\" could not be open. Make sure it exists."),
                   path),
        EkException::CannotOpen);
}

void EkStdFileStream::Close() {
    FILE* const files[] = {input, output != input ? output : nullptr};
    input = output = nullptr;
    bool complete = true;
    for (FILE* file : files) complete &= !file || fclose(file) == 0;
    if (!complete) ThrowWriteError();
}

void EkStdFileStream::CheckOpen() const {
    if (!input && !output)
        throw EkException(Translate(u"File stream is not initialized."), EkException::NotInitialized);
}

void EkStdFileStream::ThrowWriteError() const {
    throw EkException(FormatText(Translate(u"Error writing to file \"{0}\". Probably disk full."), path),
                      EkException::BadData);
}

// One buffer serves both directions; it has to know when the direction changes.
void EkStdFileStream::TurnTo(bool writing) {
    CheckOpen();
    if (input == output && writing != lastWritten && fseeko(input, 0, SEEK_CUR) != 0 && lastWritten)
        ThrowWriteError();
    lastWritten = writing;
}

void EkStdFileStream::Write(const void* bytes, int64_t count) {
    TurnTo(true);
    if (count > 0 && fwrite(bytes, 1, size_t(count), output) != size_t(count)) ThrowWriteError();
}

int64_t EkStdFileStream::Read(void* buffer, int64_t count) {
    TurnTo(false);
    if (count <= 0) return 0;
    const size_t done = fread(buffer, 1, size_t(count), input);
    if (done < size_t(count) && !feof(input) && ferror(input))
        throw EkException(FormatText(Translate(u"Error reading from file \"{0}\"."), path),
                          EkException::BadData);
    return int64_t(done);
}

void EkStdFileStream::Seek(int64_t offset, Origin origin) {
    CheckOpen();
    if (fseeko(input, offset,
               origin == Origin::Begin ? SEEK_SET
               : origin == Origin::End ? SEEK_END
                                       : SEEK_CUR))
        throw EkException(Translate(u"Could not perform file seek."), EkException::BadData);
}

int64_t EkStdFileStream::GetPosition() {
    CheckOpen();
    return ftello(input);
}

void EkStdFileStream::Flush() {
    CheckOpen();
    if (fflush(output) != 0) ThrowWriteError();
}

void EkStdFileStream::FlushToDisk() {
    Flush();
    if (fsync(fileno(output)) != 0) ThrowWriteError();
}

void EkStdFileStream::Truncate() {
    Flush();
    if (ftruncate(fileno(output), GetPosition()) != 0) ThrowWriteError();
}

int64_t EkStdFileStream::GetSize() {
    CheckOpen();
    const int64_t position = ftello(input);
    fseeko(input, 0, SEEK_END);
    const int64_t size = ftello(input);
    fseeko(input, position, SEEK_SET);
    return size;
}
