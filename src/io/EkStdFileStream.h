#pragma once

#include "foundation/EkStream.h"

#include <cstdio>

enum class EkFileMode {
    Read,
    ReadWrite, // the file must exist
    Create,    // an existing file is emptied
};

// A file of the disk, buffered. A write may fail as late as in Flush or Close: whoever must know calls them.
class EkStdFileStream : public EkStream {
  public:
    EkStdFileStream() = default;
    EkStdFileStream(const EkString& path, EkFileMode mode) { Open(path, mode); }
    // Takes a file over that is open for reading and writing; the path is what messages show.
    EkStdFileStream(int file, EkString path);
    ~EkStdFileStream() override;
    EkStdFileStream(const EkStdFileStream&) = delete;
    EkStdFileStream& operator=(const EkStdFileStream&) = delete;

    // An empty path opens the last one again. Only files and devices can be opened, no folder and no pipe.
    void Open(const EkString& path, EkFileMode mode);
    void Close();

    void Write(const void* bytes, int64_t count) override;
    int64_t Read(void* buffer, int64_t count) override;
    void Seek(int64_t offset, Origin origin = Origin::Begin) override;
    int64_t GetPosition() override;
    void Flush() override;
    // Also waits until the disk has it.
    void FlushToDisk();
    // Whether the position is behind what the file held when it was opened.
    bool IsEnd() override { return GetPosition() >= sizeAtOpen; }
    void Truncate() override;
    int64_t GetSize() override;
    bool IsOpen() override { return input || output; }

  protected:
    EkStdFileStream(FILE* input, FILE* output) : input(input), output(output) {}
    FILE *input = nullptr, *output = nullptr; // the same for a file

  private:
    void Take(int file, const char* mode);
    void CheckOpen() const;
    [[noreturn]] void ThrowWriteError() const;
    void TurnTo(bool writing);

    EkString path;
    int64_t sizeAtOpen = 0;
    bool lastWritten = false;
};

// The process's own standard input and output, which stay open.
class EkConsoleStream : public EkStdFileStream {
  public:
    EkConsoleStream() : EkStdFileStream(stdin, stdout) {}
    ~EkConsoleStream() override { input = output = nullptr; }

    // Waits for input, since nothing else tells.
    bool IsEnd() override { return std::ungetc(std::getc(input), input) == EOF; }
};
