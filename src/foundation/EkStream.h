#pragma once

#include "foundation/EkException.h"
#include "foundation/EkString.h"

#include <cstddef>
#include <cstdint>

// The one stream of bytes. A class offers what it can; everything else is built on that here, or throws
// "Service ... is not implemented.". A stream never owns another one that it wraps: the outer one goes first.
class EkStream {
  public:
    enum class Origin { Begin, Current, End };
    enum class Line { Whole, Partial, Nothing };

    virtual ~EkStream() = default;

    // The stream that this one wraps.
    virtual EkStream& GetSubstream();
    // Writes everything or throws.
    virtual void Write(const void* bytes, int64_t count);
    virtual void WritePadding(int64_t count);
    // How many bytes came; fewer than asked means the end of the data.
    virtual int64_t Read(void* buffer, int64_t count);
    // Reads up to a line feed, without carriage returns. Partial: the buffer was full before the line ended.
    virtual Line ReadLine(char* buffer, int size);
    // As UTF-8, without terminator or signature.
    virtual void WriteString(std::u16string_view text);
    virtual void WriteLine(std::u16string_view text);
    virtual void Seek(int64_t offset, Origin origin = Origin::Begin);
    virtual int64_t GetPosition();
    virtual void Flush();
    virtual bool IsEnd();
    // Cuts the stream at the current position.
    virtual void Truncate();
    virtual int64_t GetSize();
    virtual bool IsOpen() { return true; }

    // One line of any length; false when nothing was left to read.
    bool ReadLineText(EkString& text);
    EkString ReadRequiredLine();
    // All bytes or the exception of ThrowReadError.
    void ReadRequired(void* buffer, int64_t count);
    [[noreturn]] static void ThrowReadError();
    EkString ReadAllAsText(bool fromStart);
    EkString ReadAllAsHex(bool fromStart);
};

// Copies what is left of the source.
void CopyStream(EkStream& source, EkStream& target);
