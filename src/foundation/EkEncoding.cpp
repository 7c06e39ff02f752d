/*
 * Converts between bytes and UTF-16 text with one constant codec object for each encoding, found
 * by name. Reading goes byte by byte through a small decoder that remembers unfinished characters;
 * writing goes through the codec's Append. The text reader pulls bytes from its stream through a
 * buffer that keeps what follows a line for the next call. The text writer collects encoded bytes
 * and passes them on in pieces. Both handle the signature in their constructors, before any text.
 */
#include "foundation/EkEncoding.h"

#include "foundation/EightBitSets.h"
#include "foundation/EkFormatter.h"
#include "foundation/UTF8.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace EkEncoding {
namespace {

// Each codec has a Decoder, which hands the characters that a byte completes to `put`.
template <class Self> class CodecOf : public Codec {
  public:
    EkString Decode(std::span<const uint8_t> bytes) const override {
        std::u16string text;
        text.reserve(bytes.size());
        bool ended = false;
        // The cast reaches the decoder of the derived codec without a virtual call, so each codec
        // can have a decoder type of its own.
        auto decoder = static_cast<const Self*>(this)->MakeDecoder();
        for (size_t i = 0; i < bytes.size() && !ended; ++i)
            decoder.Decode(bytes[i], [&](char16_t c) {
                ended = c == 0;
                if (!ended) text += c;
            });
        return EkString(text);
    }

    bool ReadLine(EkReadBuffer& source, EkString& line) const override {
        std::u16string text;
        bool ended = false;
        // Lives across refills of the buffer, so a character whose bytes lie in two of them is
        // still put together. A new one for each line is enough, since a line ends with a complete
        // character.
        auto decoder = static_cast<const Self*>(this)->MakeDecoder();
        while (!ended) {
            const std::span<const uint8_t> bytes = source.GetBytes();
            if (bytes.empty()) break;
            size_t used = 0;
            while (used < bytes.size() && !ended)
                decoder.Decode(bytes[used++], [&](char16_t c) {
                    ended = c == u'\n' || c == 0;
                    if (!ended && c != u'\r') text += c;
                });
            // Skips the line end as well, but leaves the bytes behind it for the next call.
            source.Skip(used);
        }
        line = EkString(text);
        // An empty line gives true because its end was found; a last line without an end counts if
        // it has text.
        return ended || !text.empty();
    }
};

// Keeps bytes as they are.
struct ASCIICodec final : CodecOf<ASCIICodec> {
    struct Decoder {
        // The sign extension takes E9 to U+FFE9; Append keeps the low byte and so gets E9 back.
        template <class Put> void Decode(uint8_t byte, Put&& put) { put(char16_t(int8_t(byte))); }
    };
    Decoder MakeDecoder() const { return {}; }
    EkString GetName() const override { return u"ascii"; }
    void Append(std::string& bytes, std::u16string_view text) const override {
        std::transform(text.begin(), text.end(), std::back_inserter(bytes),
                       [](char16_t c) { return char(c); });
    }
    // Only this way folds accents. EkTextWriter calls Append directly, which cuts each character
    // to its low byte.
    EkSharedBuffer Encode(std::u16string_view text, bool terminated) const override {
        std::u16string folded(text);
        std::transform(folded.begin(), folded.end(), folded.begin(), FoldAccent);
        return Codec::Encode(folded, terminated);
    }
};

struct UTF8Codec final : CodecOf<UTF8Codec> {
    UTF8Decoder MakeDecoder() const { return {}; }
    EkString GetName() const override { return u"utf8"; }
    void Append(std::string& bytes, std::u16string_view text) const override { AppendUTF8(bytes, text); }
};

struct UTF16Codec final : CodecOf<UTF16Codec> {
    struct Decoder {
        template <class Put> void Decode(uint8_t byte, Put&& put) {
            // The low byte comes first: 41, then 01 give U+0141. A single byte left at the end
            // gives no character.
            if (half)
                put(char16_t(low | byte << 8));
            else
                low = byte;
            half = !half;
        }
        uint8_t low = 0;
        bool half = false;
    };
    Decoder MakeDecoder() const { return {}; }
    EkString GetName() const override { return u"utf16"; }
    void Append(std::string& bytes, std::u16string_view text) const override {
        // Surrogates are written as they stand, so pairs stay intact.
        for (char16_t c : text) {
            bytes += char(c & 0xFF);
            bytes += char(c >> 8);
        }
    }
    void ReadSignature(EkStream& stream) const override {
        for (uint8_t expected : {0xFF, 0xFE}) {
            uint8_t byte;
            stream.ReadRequired(&byte, 1);
            if (byte != expected) throw EkException(u"Invalid UTF8 header.");
        }
    }
    void WriteSignature(EkStream& stream) const override { stream.Write("\xFF\xFE", 2); }
};

struct TableCodec final : CodecOf<TableCodec> {
    struct Decoder {
        template <class Put> void Decode(uint8_t byte, Put&& put) {
            put(byte < 128 ? char16_t(byte) : set.characters[byte - 128u]);
        }
        const EightBitSet& set;
    };
    constexpr explicit TableCodec(const EightBitSet& set) : set(set) {}
    Decoder MakeDecoder() const { return {set}; }
    EkString GetName() const override { return EkString(set.names[0]); }
    void Append(std::string& bytes, std::u16string_view text) const override {
        for (char16_t c : text) {
            const auto found = std::find(set.characters.begin(), set.characters.end(), c);
            // ASCII maps to itself. For others the position in the table gives the byte: 105
            // becomes 128 + 105 = 233, or E9.
            if (c < 128)
                bytes += char(c);
            else if (found != set.characters.end())
                bytes += char(128 + (found - set.characters.begin()));
        }
    }
    const EightBitSet& set;
};

constinit const ASCIICodec ascii;
constinit const UTF8Codec utf8;
constinit const UTF16Codec utf16;

template <size_t... i> constexpr auto MakeTableCodecs(std::index_sequence<i...>) {
    return std::array{TableCodec(eightBitSets[i])...};
}
// Each codec holds just a reference to its set, so the array can be a compile-time constant
// although the tables are defined elsewhere.
constinit const auto tableCodecs = MakeTableCodecs(std::make_index_sequence<std::size(eightBitSets)>());

} // namespace

EkSharedBuffer Codec::Encode(std::u16string_view text, bool terminated) const {
    std::string bytes;
    Append(bytes, text);
    // The zero goes through Append as well, to get the width of the encoding: two bytes in UTF-16.
    if (terminated) Append(bytes, {u"", 1});
    return EkSharedBuffer({bytes.begin(), bytes.end()});
}

// The codecs returned are constants that last as long as the program, so readers and writers may
// keep pointers to them.
const Codec& FindCodec(std::u16string_view name) {
    const auto is = [&](std::u16string_view other) { return CompareTextNoCase(name, other) == 0; };
    if (name.empty()) return ascii;
    if (is(u"utf8") || is(u"utf-8")) return utf8;
    if (is(u"utf16") || is(u"utf-16")) return utf16;
    for (const TableCodec& codec : tableCodecs)
        if (std::any_of(codec.set.names.begin(), codec.set.names.end(), is)) return codec;
    throw EkException(FormatText(u"No codec found for encoding {0}.", name));
}

} // namespace EkEncoding

std::span<const uint8_t> EkReadBuffer::GetBytes() {
    if (position >= filled) {
        position = filled = 0;
        // Refilled only once everything was skipped, which overwrites what earlier spans point to.
        // A negative count is taken as 0 and so looks like the end.
        filled = size_t(std::max<int64_t>(stream.Read(data.data(), int64_t(data.size())), 0));
    }
    return std::span(data).subspan(position, filled - position);
}

EkTextReader::EkTextReader(EkStream& stream, std::u16string_view encoding, int bufferSize)
    : codec(&EkEncoding::FindCodec(encoding)), buffer(stream, bufferSize) {
    // Read from the stream itself, which works because the buffer takes nothing before the first
    // GetBytes.
    codec->ReadSignature(stream);
}

EkTextWriter::EkTextWriter(EkStream& stream, std::u16string_view encoding)
    : codec(EkEncoding::FindCodec(encoding)), stream(stream) {
    codec.WriteSignature(stream);
}

EkTextWriter::~EkTextWriter() {
    // Writing to the stream may throw, and an exception that leaves a destructor ends the program.
    Guarded("EkTextWriter::~EkTextWriter", [&] { Close(); });
}

void EkTextWriter::Write(std::u16string_view text) {
    codec.Append(waiting, text);
    // Close only empties the buffer, so writing can go on after it.
    if (waiting.size() >= 1024) Close();
}

void EkTextWriter::WriteLine(std::u16string_view text) {
    Write(text);
    Write(u"\n");
}

void EkTextWriter::Close() {
    // Taken out before the stream is called: if that throws, the destructor does not write the
    // same bytes again.
    const std::string bytes = std::exchange(waiting, {});
    if (!bytes.empty()) stream.Write(bytes.data(), int64_t(bytes.size()));
}
