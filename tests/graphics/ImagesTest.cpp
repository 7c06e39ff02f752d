/*
 * Loads PNG, TGA and mask files from bytes that are written as hexadecimal text and compares their
 * pixels with known ones. Load turns an exception into its message, so one helper serves files
 * that must load and files that must be refused. A refused file has to leave the old picture as it
 * was, which both the list of broken files and the random damage check. PNG files are also written
 * to disk and read back.
 */
#include "graphics/EkAlphaMask.h"
#include "graphics/EkBitmap.h"
#include "io/EkMemoryStream.h"
#include "io/Hexadecimal.h"
#include "support/Folders.h"

#include <gtest/gtest.h>

#include <random>

namespace {

// A vector can be compared with == and is printed by the test library when it differs.
std::vector<EkColor> GetPixels(const EkBitmap& bitmap) {
    return {bitmap.GetPixels().begin(), bitmap.GetPixels().end()};
}

// Blanks are allowed so that the fields of a header can be set apart. The text is taken by value
// because they are removed from it.
std::vector<uint8_t> FromHex(EkString digits) {
    digits.RemoveBlanks();
    return BytesFromHex(digits);
}

// Without what all files have in common: signature and length of the header, and the end.
std::vector<uint8_t> WholePNG(const EkString& part) {
    return FromHex(u"89504E470D0A1A0A0000000D" + part + u"0000000049454E44AE426082");
}

// Returns what it throws as UTF-8, empty when it doesn't.
template <class Target>
std::string Load(void (Target::*load)(EkStream&), Target& target, const std::vector<uint8_t>& file) {
    // Other exceptions pass through and fail the test, so loaders may report trouble only as an
    // EkException. The stream reads from the caller's bytes, which outlive it.
    try {
        EkMemoryStream stream{std::span(file)};
        (target.*load)(stream);
    } catch (const EkException& failure) {
        return failure.GetMessage().ToUTF8();
    }
    return {};
}

struct PNGCase {
    const char* name;
    EkString file;
    std::vector<EkColor> pixels; // as ImageMagick reads them; 3 x 2
};

// Low depths are spread over the full range: grey 5 of 15 becomes 5 * 17 = 0x55. Transparent
// pixels keep their colour, as in 0x00555555, so a loader must not clear them.
const PNGCase pngCases[] = {
    {"grey, 1 bit",
     u"4948445200000003000000020100000000B50F5BB70000000C4944415418D36358C09000000244010103A772E1",
     {0xFFFFFFFF, 0xFF000000, 0xFFFFFFFF, 0xFF000000, 0xFFFFFFFF, 0xFFFFFFFF}},
    {"grey, 4 bits, one of them transparent",
     u"49484452000000030000000204000000007DEFD4C70000000274524E53000506F939B70000000E4944415418D36360FDC0B054"
     u"0000053901ABD9930D9D",
     {0xFF000000, 0x00555555, 0xFFFFFFFF, 0xFFAAAAAA, 0x00555555, 0xFF111111}},
    {"grey, 16 bits, interlaced",
     u"49484452000000030000000210000000019F88D513000000184944415418D363606060F8FF9FC1C181A1A18191F1DF3F0023BA"
     u"057D6714E957",
     {0xFF000000, 0xFF404040, 0xFFFFFFFF, 0xFF808080, 0xFF010101, 0xFFFEFEFE}},
    {"grey and alpha, 8 bits",
     u"4948445200000003000000020804000000377DAE91000000164944415418D36360F8EFC0F0BF81A18191F1DFBFFF0024B7063C"
     u"F0F65581",
     {0xFF000000, 0x00404040, 0x80FFFFFF, 0x01808080, 0xFE010101, 0xFFFEFEFE}},
    {"colours, 8 bits",
     u"49484452000000030000000208020000001216F14D000000184944415418D363F8CFC0C000C18C4CCC2CAC6CBF7EFF0100333E"
     u"0604946ACEC2",
     {0xFFFF0000, 0xFF00FF00, 0xFF0000FF, 0xFF010203, 0xFF040506, 0xFFFAFBFC}},
    {"colours, 16 bits, one of them transparent",
     u"494844520000000300000002100200000042862D0E0000000674524E530000FFFF00000E3B358D000000224944415418D363F8"
     u"FF9F010C90684646262666661616565636B65FBF7EFFFEF30700C0D10C072420A702",
     {0xFFFF0000, 0x0000FF00, 0xFF0000FF, 0xFF010203, 0xFF040506, 0xFFFAFBFC}},
    {"palette, 2 bits, two translucent, interlaced",
     u"4948445200000003000000020203000001971DBE1F0000000C504C5445FF000000FF000000FF10203054C5F19A000000027452"
     u"4E5380403BCC14E3000000104944415418D363606068607060780200042C01A5101E8836",
     {0x80FF0000, 0x4000FF00, 0xFF0000FF, 0xFF102030, 0xFF0000FF, 0x4000FF00}},
    {"colours and alpha, 16 bits, interlaced",
     u"4948445200000003000000021006000001BAE38ACF0000002D4944415418D363F8FF9F0108202432D5D0C0C0C8C8C4C4CCCCC2"
     u"C2CACAC6C6CECEC1F1EBD7EFDF7FFEFCFD0B0086C3111D5036F9A5",
     {0xFFFF0000, 0x8000FF00, 0x000000FF, 0x04010203, 0x08050607, 0xFDFAFBFC}},
};

// Only the width is stored, since the height follows from the number of pixels.
struct TGACase {
    const char* name;
    EkString file;
    int width;
    std::vector<EkColor> pixels;
};

// Numbers and colours have their low byte first, so 010203 is blue 1, green 2, red 3. With 16 bits
// each colour has five, shifted up without filling: 31 becomes 0xF8, and the top bit gives an
// alpha of 0x80. In the packed file FF stands for 128 repeats, of which the last two pixels take
// what they need. An index beyond the palette gives a fully transparent pixel.
const TGACase tgaCases[] = {
    {"16 bits, from the top",
     u"000002000000000000000000 0200 0100 10 20  0080 FF7F",
     2,
     {0x80000000, 0x00F8F8F8}},
    {"24 bits, from the bottom",
     u"000002000000000000000000 0100 0200 18 00  010203 040506",
     1,
     {0xFF060504, 0xFF030201}},
    {"32 bits behind a name", u"020002000000000000000000 0100 0100 20 00  4142 01020304", 1, {0x04030201}},
    {"grey, packed: two as they are, then one that repeats beyond the end",
     u"00000B000000000000000000 0200 0200 08 20  01 1020 FF 30",
     2,
     {0xFF101010, 0xFF202020, 0xFF303030, 0xFF303030}},
    {"palette of two, and an index beyond it",
     u"000101000002001800000000 0300 0100 08 20  010203 040506  01 00 02",
     3,
     {0xFF060504, 0xFF030201, 0x00000000}},
};

} // namespace

TEST(Images, LoadsEveryKindOfPNG) {
    for (const PNGCase& c : pngCases) {
        SCOPED_TRACE(c.name);
        EkBitmap bitmap;
        // The message isn't checked here, as a refused file fails the comparisons below.
        Load(&EkBitmap::LoadPNG, bitmap, WholePNG(c.file));
        EXPECT_EQ(bitmap.GetWidth(), 3);
        EXPECT_EQ(GetPixels(bitmap), c.pixels);
    }
}

TEST(Images, SavesPNGInPlaceOfTheOldFile) {
    const TemporaryFolder folder;
    // A blank and a letter outside ASCII test the conversion of the path.
    const EkString path = EkString::FromUTF8((folder.path() / "Bild ä.png").string());
    EkBitmap bitmap(7, 5), loaded;
    uint32_t value = 0;
    // The step is odd, so all 35 values differ, and alpha varies with them. The sum may wrap
    // around.
    for (EkColor& pixel : bitmap.GetPixels()) pixel = value += 0x07654321;
    bitmap.SavePNGFile(path);
    // Saving an empty bitmap must fail without harm to the file that is already there, which is
    // loaded next.
    EXPECT_THROW(EkBitmap().SavePNGFile(path), EkException);
    loaded.LoadPNGFile(path);
    EXPECT_EQ(loaded.GetWidth(), 7);
    EXPECT_EQ(GetPixels(loaded), GetPixels(bitmap));
}

TEST(Images, LoadsTGA) {
    for (const TGACase& c : tgaCases) {
        SCOPED_TRACE(c.name);
        EkBitmap bitmap;
        Load(&EkBitmap::LoadTGA, bitmap, FromHex(c.file));
        EXPECT_EQ(bitmap.GetWidth(), c.width);
        EXPECT_EQ(GetPixels(bitmap), c.pixels);
    }
}

TEST(Images, LoadsMasks) {
    // 17 x 2: one tile with values of its own, one that is all 0x50.
    std::vector<uint8_t> file = FromHex(u"11000000 02000000 0200 0100 00000000 00000000  01000000");
    // The tile is 16 x 16 and stored row by row, so column 15 of row 1 holds 16 + 15 = 31. Column
    // 16 already belongs to the second tile.
    for (int i = 0; i < 256; ++i) file.push_back(uint8_t(i));
    for (const uint8_t byte : FromHex(u"00000000 50000000 4D41534B")) file.push_back(byte);
    EkAlphaMask mask;
    EXPECT_EQ(Load(&EkAlphaMask::Load, mask, file), "");
    EXPECT_EQ(mask.GetWidth(), 17);
    EXPECT_EQ(mask.GetHeight(), 2);
    EXPECT_EQ(mask.GetRow(1)[15], 31);
    EXPECT_EQ(mask.GetRow(1)[16], 0x50);

    // The three kinds of damage build on each other. First the last byte of the end mark is wrong,
    // then it is missing.
    file.back() = 0;
    EXPECT_EQ(Load(&EkAlphaMask::Load, mask, file), "Invalid file contents. No alpha mask terminator found.");
    file.pop_back();
    EXPECT_EQ(Load(&EkAlphaMask::Load, mask, file), "Could not read required data from stream.");
    // The header takes 20 bytes, so this is the state of the first tile. The file is still too
    // short, but the state is read earlier and so is reported first.
    file[20] = 2;
    EXPECT_EQ(Load(&EkAlphaMask::Load, mask, file), "Invalid file contents. Invalid sector state.");
    // After three failures the mask from the first load must still be there.
    EXPECT_EQ(mask.GetRow(1)[16], 0x50);
}

TEST(Images, RefusesBrokenFiles) {
    const std::string badHeader = "Invalid file contents. Invalid TGA header.";
    const std::string tooShort = "Could not read required data from stream.";
    // The numbers in the headers are little-endian: 2C01 is 300 and 8813 is 5,000. A TGA header
    // has 18 bytes, so 17 are one too few. The half pixel has two of the three bytes that 24 bits
    // need.
    const struct {
        const char* name;
        void (EkBitmap::*load)(EkStream&);
        std::vector<uint8_t> file;
        std::string failure;
    } cases[] = {
        {"60,000 x 60,000 pixels in 66 bytes", &EkBitmap::LoadPNG,
         WholePNG(u"494844520000EA600000EA60080600000080D275420000000949444154789C03000000000100BA975AFC"),
         "Error loading a PNG file."},
        {"no picture", &EkBitmap::LoadPNG, {}, "Error loading a PNG file."},
        {"TGA of 17 bytes", &EkBitmap::LoadTGA, std::vector<uint8_t>(17),
         "Invalid file contents. No TGA header present."},
        {"palette of 300", &EkBitmap::LoadTGA, FromHex(u"000101 0000 2C01 18 00000000 0100 0100 08 00"),
         badHeader},
        {"12 bits a pixel", &EkBitmap::LoadTGA, FromHex(u"000002 0000 0000 00 00000000 0100 0100 0C 00 0000"),
         badHeader},
        {"5,000 pixels wide", &EkBitmap::LoadTGA, FromHex(u"000002 0000 0000 00 00000000 8813 0100 08 00"),
         badHeader},
        {"half a pixel", &EkBitmap::LoadTGA, FromHex(u"000002 0000 0000 00 00000000 0100 0100 18 00 00"),
         tooShort},
    };
    for (const auto& c : cases) {
        EkBitmap bitmap(1, 1);
        // A value that no loader would leave by chance; it must still be there after the refusal.
        bitmap.Fill(0x12345678);
        EXPECT_EQ(Load(c.load, bitmap, c.file), c.failure) << c.name;
        EXPECT_EQ(GetPixels(bitmap), std::vector<EkColor>{0x12345678}) << c.name;
    }
}

// Whatever happens to a file: it loads or it changes nothing. What else could go wrong shows under the
// sanitizers.
TEST(Images, SurvivesRandomDamage) {
    // The fixed seed makes a failure repeatable.
    std::mt19937 random(1);
    for (int i = 0; i < 20000; ++i) {
        const bool isPNG = i % 2;
        std::vector<uint8_t> file = isPNG ? WholePNG(pngCases[random() % std::size(pngCases)].file)
                                          : FromHex(tgaCases[random() % std::size(tgaCases)].file);
        // One to four bytes are overwritten, perhaps the same one twice or with the value it had,
        // so some files stay intact.
        for (uint32_t changes = 1 + random() % 4; changes > 0; --changes)
            file[random() % file.size()] = uint8_t(random());
        // Cuts off up to two bytes. The shortest file in the tables has 22, so the size can't drop
        // below zero.
        file.resize(file.size() - random() % 3);
        EkBitmap bitmap(1, 1);
        bitmap.Fill(0x12345678);
        const bool isRefused = !Load(isPNG ? &EkBitmap::LoadPNG : &EkBitmap::LoadTGA, bitmap, file).empty();
        // The pixel is looked at only after a refusal, because a damaged file that loads may give
        // any picture.
        ASSERT_TRUE(!isRefused || bitmap.GetPixels()[0] == EkColor(0x12345678));
    }
}
