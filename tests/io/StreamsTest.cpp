/*
 * Checks the stream classes one by one: memory, file, zlib and hexadecimal streams, then URL
 * encoding. What they share is a single position for reading and writing, and EkException for what
 * cannot be done. The zlib and hexadecimal streams own no data but work on another stream, so the
 * tests look at that inner stream to see what was written. Files are made in temporary folders.
 */
#include "foundation/EkException.h"
#include "io/EkHexaStream.h"
#include "io/EkMemoryStream.h"
#include "io/EkStdFileStream.h"
#include "io/EkXMLItem.h"
#include "io/EkZLibStream.h"
#include "io/URLEncoding.h"
#include "support/Folders.h"

#include <gtest/gtest.h>

#include <numeric>
#include <string>
#include <vector>

#include <sys/stat.h>

namespace {

std::string Contents(const EkMemoryStream& stream) {
    return {reinterpret_cast<const char*>(stream.GetBytes().data()), stream.GetBytes().size()};
}

EkString PathOf(const std::filesystem::path& path) { return EkString::FromUTF8(path.string()); }

// Every line that ReadLine hands out, with its result as a digit behind it.
std::string Lines(EkStream& stream, int size) {
    // Ten rounds at most, so a stream that never reports its end cannot hang the test.
    std::string result;
    for (int i = 0; i < 10; ++i) {
        // Filled with x, so a missing terminator would show in the result.
        std::vector<char> line(size_t(size), 'x');
        const EkStream::Line kind = stream.ReadLine(line.data(), size);
        result += line.data() + std::to_string(int(kind));
        if (kind == EkStream::Line::Nothing) break;
    }
    return result;
}

} // namespace

TEST(Streams, LinesAreTheSameFromMemoryAndFile) {
    // The digits mean: 0 a line read to its end, 1 a line cut because the buffer was full, 2
    // nothing left. With size 4, three characters and the terminator fit: "abcdef" comes as "abc"
    // and "def", both with 1, and the line end that is still due gives an empty line with 0.
    const std::tuple<const char*, int, const char*> cases[] = {
        {"ab\r\ncd", 10, "ab0cd02"},
        {"abcdef\n", 4, "abc1def102"},
        {"\nx", 10, "0x02"},
        {"", 10, "2"},
    };
    const TemporaryFolder folder;
    for (const auto& [text, size, lines] : cases) {
        EkMemoryStream memory{std::string_view(text)};
        EXPECT_EQ(Lines(memory, size), lines) << text;
        WriteFile(folder.path() / "text", text);
        EkStdFileStream file(PathOf(folder.path() / "text"), EkFileMode::Read);
        EXPECT_EQ(Lines(file, size), lines) << text;
    }
}

TEST(EkMemoryStream, NeverChangesBytesOfOthers) {
    static constexpr char program[] = "0123456789"; // a write would crash
    EkMemoryStream stream{std::string_view(program)};
    stream.Seek(8);
    // Starts within the 10 bytes and ends behind them, at 12, so the stream has to make a longer
    // copy of its own.
    stream.Write("abcd", 4);
    // From here on two hold the same bytes. The next write must give the stream a new copy, so
    // that shared still begins with 0.
    const EkSharedBuffer shared = stream.GetBuffer();
    stream.Seek(0);
    stream.Write("X", 1);
    EXPECT_EQ(Contents(stream), "X1234567abcd");
    EXPECT_EQ(shared.GetData()[0], '0');
}

TEST(EkMemoryStream, SeeksStayWithinTheData) {
    EkMemoryStream stream{std::string_view("12345")};
    // Each case starts where the one before ended. From 5, adding INT64_MAX would overflow but
    // stays at the end; from 3, going back 10 stops at 0.
    const std::tuple<int64_t, EkStream::Origin, int64_t> cases[] = {
        {10, EkStream::Origin::End, 5},        {INT64_MAX, EkStream::Origin::Current, 5},
        {-2, EkStream::Origin::End, 3},        {-10, EkStream::Origin::Current, 0},
        {INT64_MIN, EkStream::Origin::End, 0},
    };
    for (const auto& [offset, origin, position] : cases) {
        stream.Seek(offset, origin);
        EXPECT_EQ(stream.GetPosition(), position);
    }
}

TEST(EkStdFileStream, ReadsAndWritesAtOnePosition) {
    const TemporaryFolder folder;
    const EkString path = PathOf(folder.path() / "data");
    EkStdFileStream file(path, EkFileMode::Create);
    file.Write("0123456789", 10);
    file.Seek(2);
    char byte = 0;
    EXPECT_EQ(file.Read(&byte, 1), 1);
    EXPECT_EQ(byte, '2');
    // Reading moved the position to 3, so this replaces 3 and 4 and the next read gives 5. The
    // test switches between reading and writing without a Seek, which is left to the stream.
    file.Write("ab", 2);
    EXPECT_EQ(file.Read(&byte, 1), 1);
    EXPECT_EQ(byte, '5');
    EXPECT_EQ(file.GetSize(), 10);
    EXPECT_EQ(file.GetPosition(), 6);
    // Cuts at the current position, 6, not at a given size.
    file.Truncate();
    file.Close();
    EXPECT_EQ(ReadFile(folder.path() / "data"), "012ab5");
    EXPECT_THROW(file.GetPosition(), EkException);
}

TEST(EkStdFileStream, ReportsWhatCouldNotBeWritten) {
    // On Linux each write to this device fails as if the disk were full. A small Write only
    // reaches the buffer, so the failure shows no earlier than Flush or Close, and both must
    // report it.
    EkStdFileStream flushed(u"/dev/full", EkFileMode::ReadWrite);
    flushed.Write("x", 1);
    EXPECT_THROW(flushed.Flush(), EkException);
    EkStdFileStream closed(u"/dev/full", EkFileMode::ReadWrite);
    closed.Write("x", 1);
    EXPECT_THROW(closed.Close(), EkException);
}

TEST(EkStdFileStream, OpensOnlyFiles) {
    const TemporaryFolder folder;
    const std::filesystem::path pipe = folder.path() / "pipe";
    // Opening a pipe for reading normally waits until someone writes to it, so the stream must
    // refuse it without hanging.
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    for (const auto& path : {folder.path(), pipe, folder.path() / "missing"})
        EXPECT_THROW(EkStdFileStream(PathOf(path), EkFileMode::Read), EkException) << path;
}

TEST(EkZLibStream, ValuesOfAnyLengthComeBack) {
    EkMemoryStream empty;
    EkZLibStream nothing(empty, EkZLibStream::Direction::Deflate);
    nothing.Finish();
    // Even without data, Finish writes a complete zlib stream.
    EXPECT_EQ(empty.ReadAllAsHex(true), u"78DA030000000001");

    // Nothing, a single byte, the lengths around 4096, and a long value.
    for (const size_t length : {0, 1, 4095, 4096, 4097, 65536}) {
        std::vector<uint8_t> bytes(length);
        for (size_t i = 0; i < length; ++i) bytes[i] = uint8_t(i * i >> 3);
        for (const bool compressed : {false, true}) {
            EkXMLItem item;
            item.SetBinaryValue(bytes, compressed);
            EkMemoryStream value;
            item.GetBinaryValue(value, compressed);
            EXPECT_TRUE(std::ranges::equal(value.GetBytes(), bytes)) << length;
            std::vector<uint8_t> into(length);
            item.GetBinaryValueInto(into, compressed);
            EXPECT_EQ(into, bytes);
            // One byte more than the value has: a compressed value must fill its target exactly
            // and throws otherwise.
            into.resize(length + 1);
            if (compressed) {
                EXPECT_THROW(item.GetBinaryValueInto(into, true), EkException);
            }
        }
    }
}

TEST(EkZLibStream, KnowsItsEndAndRefusesDamage) {
    EkMemoryStream data;
    EkZLibStream writer(data, EkZLibStream::Direction::Deflate);
    const std::string text(10000, 'a');
    writer.Write(text.data(), int64_t(text.size()));
    // Closing before Finish would leave a stream without its end, so it throws; the writer can
    // still be finished afterwards.
    EXPECT_THROW(writer.Close(), EkException);
    writer.Finish();

    char part[5000];
    data.Seek(0);
    EkZLibStream reader(data, EkZLibStream::Direction::Inflate);
    EXPECT_EQ(reader.Read(part, 5000), 5000);
    EXPECT_FALSE(reader.IsEnd());
    // Takes exactly the rest. The end then gives 0 however often it is asked, and is no failure.
    EXPECT_EQ(reader.Read(part, 5000), 5000);
    EXPECT_EQ(reader.Read(part, 5000), 0);
    EXPECT_EQ(reader.Read(part, 5000), 0);
    EXPECT_TRUE(reader.IsEnd());

    const std::string whole = Contents(data);
    // Each shorter piece must fail, from no bytes at all to one that lacks just the last byte of
    // the checksum, when all the data has already been unpacked.
    for (size_t cut = 0; cut < whole.size(); ++cut) {
        EkMemoryStream source{std::string_view(whole).substr(0, cut)}, target;
        EkZLibStream broken(source, EkZLibStream::Direction::Inflate);
        EXPECT_THROW(CopyStream(broken, target), EkException) << cut;
    }
}

TEST(EkHexaStream, CountsBytes) {
    EkMemoryStream text;
    EkHexaStream hexadecimal(text);
    // The length is given because the text begins with a zero byte.
    hexadecimal.Write("\x00\x7F\x80\xFF", 4);
    EXPECT_EQ(Contents(text), "007F80FF");
    EXPECT_EQ(hexadecimal.GetPosition(), 4);
    hexadecimal.Seek(1);
    // Positions count bytes, and each byte takes two digits in the text.
    EXPECT_EQ(text.GetPosition(), 2);

    EkMemoryStream odd{std::string_view("01abFF1")};
    uint8_t bytes[10];
    // Seven digits make three bytes; the single digit left over is ignored.
    EXPECT_EQ(EkHexaStream(odd).Read(bytes, 10), 3);
    EXPECT_EQ(bytes[1], 0xAB);
    EkMemoryStream wrong{std::string_view("0G")};
    EXPECT_THROW(EkHexaStream(wrong).Read(bytes, 1), EkException);
}

TEST(URLEncoding, KeepsTheLowByte) {
    // ä is U+00E4 and becomes %E4, not the two bytes of UTF-8. A value also encodes the slash,
    // which a path keeps as its separator.
    EXPECT_EQ(EkURLEncodeValue(u"a b-c/ä"), u"a%20b%2Dc%2F%E4");
    EXPECT_EQ(EkURLEncodePath(u"/a b/ä"), u"/a%20b/%E4");
}
