#pragma once

#include "foundation/EkSharedBuffer.h"
#include "foundation/EkStream.h"
#include "foundation/EkString.h"

#include <span>
#include <string>
#include <vector>

class EkReadBuffer;

// Bytes to text and back: UTF-8, which all files of the system use, UTF-16 and 27 eight-bit character sets.
namespace EkEncoding {

class Codec {
  public:
    virtual EkString GetName() const = 0;

    // The whole text, or what stands before its first zero.
    virtual EkString Decode(std::span<const uint8_t> bytes) const = 0;
    // Characters that the set lacks are left out. `terminated`: a zero follows.
    virtual EkSharedBuffer Encode(std::u16string_view text, bool terminated = false) const;
    // What a file of this encoding begins with; only UTF-16 has something, and reading it throws when it is
    // missing.
    virtual void ReadSignature(EkStream&) const {}
    virtual void WriteSignature(EkStream&) const {}
    // One line, without its end and without carriage returns. False when nothing was left.
    virtual bool ReadLine(EkReadBuffer& source, EkString& line) const = 0;
    virtual void Append(std::string& bytes, std::u16string_view text) const = 0;

  protected:
    ~Codec() = default;
};

// By name, without regard to case: "utf-8", "utf-16", "ISO-8859-2", "latin2", "CP1252"… The empty name keeps
// bytes as they are: 80 to FF become U+FF80 to U+FFFF and back. An unknown name throws.
const Codec& FindCodec(std::u16string_view name);

} // namespace EkEncoding

// The bytes that were read from a stream but are not yet text.
class EkReadBuffer {
  public:
    EkReadBuffer(EkStream& stream, int size) : stream(stream), data(size_t(size)) {}

    // What waits, reading more when nothing does. Empty only at the end of the stream; errors are thrown.
    std::span<const uint8_t> GetBytes();
    void Skip(size_t count) { position += count; }

  private:
    EkStream& stream;
    std::vector<uint8_t> data;
    size_t position = 0, filled = 0;
};

// Reads lines of text from a stream, which must outlive it. It reads ahead, up to one buffer.
class EkTextReader {
  public:
    explicit EkTextReader(EkStream& stream, std::u16string_view encoding = u"utf-8", int bufferSize = 1024);

    bool ReadLine(EkString& line) { return codec->ReadLine(buffer, line); }
    // For what follows the lines that were read: a document may name its own encoding.
    void SetCodec(const EkEncoding::Codec& other) { codec = &other; }

  private:
    const EkEncoding::Codec* codec;
    EkReadBuffer buffer;
};

// Writes text to a stream, which must outlive it. The bytes go there in larger pieces, the last ones with
// Close.
class EkTextWriter {
  public:
    explicit EkTextWriter(EkStream& stream, std::u16string_view encoding = u"utf-8");
    // Closes, but cannot report a failure: whoever must know calls Close first.
    ~EkTextWriter();
    EkTextWriter(const EkTextWriter&) = delete;
    EkTextWriter& operator=(const EkTextWriter&) = delete;

    void Write(std::u16string_view text);
    void WriteLine(std::u16string_view text);
    void Close();

  private:
    const EkEncoding::Codec& codec;
    EkStream& stream;
    std::string waiting;
};
