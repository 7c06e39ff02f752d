/*
 * Gives streams their common behaviour. The basic operations here throw, so a derived stream
 * overrides those it supports; the helpers for lines, padding, seeking, whole texts and copying
 * are built on Read, Write, GetPosition and GetSize.
 */
#include "foundation/EkStream.h"

#include <algorithm>

EkStream& EkStream::GetSubstream() { ThrowNotImplemented(u"return substream"); }
void EkStream::Write(const void*, int64_t) { ThrowNotImplemented(u"write to stream"); }
int64_t EkStream::Read(void*, int64_t) { ThrowNotImplemented(u"read from stream"); }
int64_t EkStream::GetPosition() { ThrowNotImplemented(u"get stream position"); }
void EkStream::Flush() { ThrowNotImplemented(u"flush stream"); }
bool EkStream::IsEnd() { ThrowNotImplemented(u"end of stream test"); }
void EkStream::Truncate() { ThrowNotImplemented(u"truncate stream"); }
int64_t EkStream::GetSize() { ThrowNotImplemented(u"stream size detection"); }

void EkStream::WritePadding(int64_t count) {
    const char zeros[1024] = {};
    // 2500 bytes go out as 1024, 1024 and 452; a count of zero or less writes nothing.
    for (; count > 0; count -= int64_t(sizeof zeros)) Write(zeros, std::min<int64_t>(count, sizeof zeros));
}

EkStream::Line EkStream::ReadLine(char* buffer, int size) {
    Line result = Line::Nothing;
    // Keeps one byte for the closing zero: a buffer of 256 takes 255 characters.
    char* const last = buffer + std::max(size, 1) - 1;
    while (buffer < last) {
        char byte;
        if (Read(&byte, 1) <= 0) {
            *buffer = 0;
            return result;
        }
        // Dropped wherever it stands, so "\r\n" and "\n" end a line alike.
        if (byte == '\r') continue;
        result = Line::Whole;
        if (byte == '\n' || byte == 0) {
            *buffer = 0;
            return result;
        }
        *buffer++ = byte;
    }
    // The buffer is full before a line end was seen; the next call goes on with the same line.
    if (size > 0) *buffer = 0;
    return Line::Partial;
}

void EkStream::WriteString(std::u16string_view text) {
    const std::string bytes = EkString(text).ToUTF8();
    Write(bytes.data(), int64_t(bytes.size()));
}

void EkStream::WriteLine(std::u16string_view text) {
    WriteString(text);
    Write("\n", 1);
}

void EkStream::Seek(int64_t offset, Origin origin) {
    // Turns the offset into a distance from the current position. At position 100, Seek(150) reads
    // 50 bytes away and Seek(40) throws.
    if (origin == Origin::Begin) offset -= GetPosition();
    if (origin == Origin::End) offset += GetSize() - GetPosition();
    if (offset < 0) ThrowNotImplemented(u"backward seek in a stream");
    char ignored[1024];
    while (offset > 0) {
        const int64_t wanted = std::min<int64_t>(offset, sizeof ignored);
        // The stream has ended before the target; the seek stops there without an error.
        if (Read(ignored, wanted) < wanted) return;
        offset -= wanted;
    }
}

bool EkStream::ReadLineText(EkString& text) {
    std::string bytes;
    Line result;
    do {
        char part[256];
        result = ReadLine(part, sizeof part);
        // Parts are joined before decoding, because a UTF-8 sequence may be split between two of
        // them.
        bytes += part;
    } while (result == Line::Partial);
    text = EkString::FromUTF8(bytes);
    // If the stream ends just after a full part, the last call answers Nothing although text was
    // read.
    return result != Line::Nothing || !bytes.empty();
}

EkString EkStream::ReadRequiredLine() {
    EkString text;
    if (!ReadLineText(text)) throw EkException(u"Could not load a line from stream.", EkException::BadData);
    return text;
}

void EkStream::ReadRequired(void* buffer, int64_t count) {
    if (Read(buffer, count) < count) ThrowReadError();
}

void EkStream::ThrowReadError() {
    throw EkException(u"Could not read required data from stream.", EkException::BadData);
}

EkString EkStream::ReadAllAsText(bool fromStart) {
    if (fromStart) Seek(0);
    std::string bytes;
    char part[4096];
    for (int64_t count; (count = Read(part, sizeof part)) > 0;) bytes.append(part, size_t(count));
    std::replace(bytes.begin(), bytes.end(), '\0', '\n');
    EkString text = EkString::FromUTF8(bytes);
    text.RemoveControlCharacters();
    return text;
}

EkString EkStream::ReadAllAsHex(bool fromStart) {
    if (fromStart) Seek(0);
    std::u16string digits;
    unsigned char part[4096];
    for (int64_t count; (count = Read(part, sizeof part)) > 0;)
        for (int64_t i = 0; i < count; ++i) {
            // High half first: byte 175 gives 10 and 15, thus "AF". The bytes must be unsigned, or
            // the index could be negative.
            digits += u"0123456789ABCDEF"[part[i] >> 4];
            digits += u"0123456789ABCDEF"[part[i] & 15];
        }
    return EkString(digits);
}

void CopyStream(EkStream& source, EkStream& target) {
    char part[4096];
    int64_t count;
    // A short read counts as the end: 10000 bytes take reads of 4096, 4096 and 1808. The source
    // must therefore fill the buffer as long as it has more.
    do {
        count = source.Read(part, sizeof part);
        if (count > 0) target.Write(part, count);
    } while (count == int64_t(sizeof part));
}
