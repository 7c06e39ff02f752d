/*
 * Compares the codecs' tables with iconv, an independent converter, and sends text through the
 * writer and back through the reader by way of a stream held in memory. Iconv gives the expected
 * text, while Bytes and Text bridge between std::string and the types the codecs take and return.
 * The line tests run writer and reader one after the other on the same StringStream, which can
 * also be told to fail at a chosen byte.
 */
#include "foundation/EkEncoding.h"

#include "support/Texts.h"

#include <gtest/gtest.h>

#include <iconv.h>

#include <algorithm>
#include <cstring>

using EkEncoding::FindCodec;

namespace {

// What another program makes of a text or its bytes; what it refuses is left out.
std::string Iconv(const char* to, const char* from, std::string input) {
    // On a refused byte iconv stops with `in` pointing at it, so stepping over one byte lets the
    // loop resume. A full output buffer would look like a refusal too and cost a byte, hence the
    // ample size: 20 bytes of room for one byte of input.
    const iconv_t converter = iconv_open(to, from);
    if (converter == iconv_t(-1)) throw std::runtime_error(std::string("no iconv for ") + from);
    std::string result(input.size() * 4 + 16, 0);
    char *in = input.data(), *out = result.data();
    size_t inLeft = input.size(), outLeft = result.size();
    while (inLeft > 0 && iconv(converter, &in, &inLeft, &out, &outLeft) == size_t(-1)) {
        ++in;
        --inLeft;
    }
    // Converters for sets with combining marks, such as CP1255 and CP1258, may hold back a base
    // letter. Without this flush its result would be empty, and the caller would expect U+FFFD.
    iconv(converter, nullptr, nullptr, &out, &outLeft); // a letter that waited for a mark
    iconv_close(converter);
    result.resize(result.size() - outLeft);
    return result;
}

// The span only points into `text`, so the string must outlive it. A temporary lasts until the end
// of the full expression, which is enough for a Decode call.
std::span<const uint8_t> Bytes(const std::string& text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

std::string Text(const EkSharedBuffer& buffer) {
    return {reinterpret_cast<const char*>(buffer.GetData()), buffer.GetSize()};
}

// Only reading moves `position`, and writing appends, so a reader can follow a writer without a
// rewind.
struct StringStream : EkStream {
    int64_t Read(void* target, int64_t count) override {
        if (position == failAt) ThrowReadError();
        // Stops short of failAt, so the bytes before the fault are still delivered and the next
        // call throws. At the end of the bytes the count becomes 0.
        count = std::min({count, int64_t(bytes.size()) - position, failAt - position});
        std::memcpy(target, bytes.data() + position, size_t(count));
        position += count;
        return count;
    }
    void Write(const void* source, int64_t count) override {
        bytes.append(static_cast<const char*>(source), size_t(count));
    }
    std::string bytes;
    int64_t position = 0, failAt = 1 << 30;
};

} // namespace

TEST(EkEncoding, EightBitSetsEqualTheSystems) {
    const struct {
        std::u16string_view name;
        const char* system;
        std::string different; // bytes that another edition of the set reads differently
    } cases[] = {
        {u"KOI8-RU", "KOI8-U", ""},
        {u"latin2", "ISO-8859-2", ""},
        {u"latin3", "ISO-8859-3", ""},
        {u"iso-ir-110", "ISO-8859-4", ""},
        {u"CYRILLIC", "ISO-8859-5", ""},
        {u"arabic", "ISO-8859-6", ""},
        {u"greek", "ISO-8859-7", "\xA4\xA5\xAA"},
        {u"hebrew", "ISO-8859-8", "\xAF\xFD\xFE"},
        {u"latin5", "ISO-8859-9", ""},
        {u"latin6", "ISO-8859-10", ""},
        {u"ISO-8859-13", "ISO-8859-13", ""},
        {u"latin8", "ISO-8859-14", ""},
        {u"latin10", "ISO-8859-16", ""},
        {u"CP850", "CP850", ""},
        {u"cp874", "CP874", ""},
        {u"CP866", "CP866", ""},
        {u"CP1250", "CP1250", ""},
        {u"CP1251", "CP1251", ""},
        {u"ISO-8859-1", "CP1252", ""},
        {u"CP1253", "CP1253", ""},
        {u"CP1254", "CP1254", ""},
        {u"CP1255", "CP1255", ""},
        {u"CP1256", "CP1256", ""},
        {u"CP1257", "CP1257", ""},
        {u"CP1258", "CP1258", ""},
        {u"Apple Roman", "MACINTOSH", "\xC6\xF0"},
        {u"roman8", "HP-ROMAN8", ""},
    };
    for (const auto& row : cases) {
        const auto& codec = FindCodec(row.name);
        for (int byte = 128; byte < 256; ++byte) {
            const std::string bytes(1, char(byte));
            const std::string expected = Iconv("UTF-8", row.system, bytes);
            const EkString text = codec.Decode(Bytes(bytes));
            if (row.different.find(char(byte)) == std::string::npos &&
                (byte >= 0xA0 || row.name != u"roman8")) {
                // Where iconv has no character for the byte, the codec must give U+FFFD.
                EXPECT_EQ(text.ToUTF8(), expected.empty() ? "\uFFFD" : expected) << row.system << " " << byte;
            }
            // Each byte with a character must come back unchanged, including those left out of the
            // comparison above. Two bytes decoding to the same character would fail here.
            if (text[0] != 0xFFFD) {
                EXPECT_EQ(Text(codec.Encode(text)), bytes);
            }
        }
    }
}

TEST(EkEncoding, NamesAndMissingCharacters) {
    EXPECT_EQ(FindCodec(u"hebrew").Decode(Bytes("\xAF\xFD")), u"\u203E\uFFFD");
    EXPECT_EQ(&FindCodec(u"UTF-8"), &FindCodec(u"utf8"));
    EXPECT_THROW(FindCodec(u"ascii"), EkException);
    // U+0100 has no place in this set and is dropped without a substitute; the euro sign becomes
    // 0x80.
    EXPECT_EQ(Text(FindCodec(u"windows-1252").Encode(u"a\u0100€")), "a\x80");
    // The empty name keeps what it does not know.
    const auto& plain = FindCodec(u"");
    EXPECT_EQ(plain.Decode(Bytes("\xE9")), u"\xFFE9");
    // The literal is split because a hex escape takes as many hex digits as follow: "\xE9e" would
    // be one escape. The plain letter é loses its accent, whereas U+FFE9 returns to the byte it
    // came from.
    EXPECT_EQ(Text(plain.Encode(u"\xFFE9é")), "\xE9"
                                              "e");
}

TEST(EkEncoding, LinesComeBackInEveryEncoding) {
    for (const std::u16string_view encoding : {u"", u"utf-8", u"utf-16", u"latin2"}) {
        StringStream stream;
        EkString line, longLine;
        longLine.AppendRepeated(u'x', 3000);
        {
            // The block ends the writer before the stream is examined, so nothing it might still
            // hold is missed.
            EkTextWriter writer(stream, encoding);
            writer.WriteLine(u"one\r");
            writer.WriteLine(u"");
            writer.Write(longLine);
        }
        if (encoding == u"utf-16") {
            // The writer keeps the "\r" it was given and ends lines with "\n"; it is the reader
            // that later drops the "\r".
            EXPECT_EQ(Iconv("UTF-8", "UTF-16", stream.bytes), "one\r\n\n" + longLine.ToUTF8());
        }
        EkTextReader reader(stream, encoding, 7);
        for (const EkString& expected : {EkString(u"one"), EkString(), longLine}) {
            EXPECT_TRUE(reader.ReadLine(line));
            EXPECT_EQ(line, expected);
        }
        EXPECT_FALSE(reader.ReadLine(line));
    }
    StringStream wrong;
    // A big-endian byte order mark is refused as soon as the reader is constructed.
    wrong.bytes = "\xFE\xFF";
    EXPECT_THROW(EkTextReader(wrong, u"utf-16"), EkException);
}

// Half a settings file must never count as the whole.
TEST(EkEncoding, ReadErrorsAreNotTheEndOfTheText) {
    StringStream stream;
    stream.bytes = "first\nsecond";
    // Eight bytes reach the reader, "first\nse". The second ReadLine must throw rather than return
    // "se" as a last line.
    stream.failAt = 8;
    EkTextReader reader(stream);
    EkString line;
    EXPECT_TRUE(reader.ReadLine(line));
    EXPECT_THROW(reader.ReadLine(line), EkException);
}
