#include "foundation/EkException.h"
#include "graphics/EkDrawer.h"
#include "graphics/EkTextLayout.h"
#include "io/EkFile.h"
#include "io/EkResourceSet.h"
#include "io/EkStdFileStream.h"
#include "support/Folders.h"
#include "support/Texts.h"

#include <gtest/gtest.h>

namespace {

EkFont MakeFont(EkFont::Shipped face = EkFont::Shipped::Regular, double size = 13) {
    EkFont font;
    font.LoadShipped(face);
    font.SetSize(size);
    return font;
}

// The smallest rectangle around everything that differs from the colour.
EkRect FindInk(const EkBitmap& bitmap, EkColor background) {
    EkRect ink;
    for (int y = 0; y < bitmap.GetHeight(); ++y)
        for (int x = 0; x < bitmap.GetWidth(); ++x)
            if (bitmap.GetRow(y)[x] != background) ink = ink.Union({x, y, x, y});
    return ink;
}

} // namespace

TEST(Font, HasTheSizesThatLayoutsAreMadeFor) {
    const EkString text = u"Harvonel Brantel";
    EkFont font = MakeFont();
    EXPECT_EQ(font.GetAscent(), 13);
    EXPECT_EQ(font.GetDescent(), 4);
    EXPECT_EQ(font.GetLineHeight(), 17);
    EXPECT_EQ(font.GetTextWidth(text), 94);
    EXPECT_EQ(MakeFont(EkFont::Shipped::Medium).GetTextWidth(text), 99);
    EXPECT_EQ(MakeFont(EkFont::Shipped::Italic).GetTextWidth(text), 93);
    // Values don't tremble while they change.
    for (const char16_t digit : EkString(u"0123456789")) EXPECT_EQ(font.GetAdvance(digit), 7);

    font.SynthesizeStyle(true, true);
    // The text has 16 characters. The synthetic style widens each by one pixel on average, 94 + 16
    // = 110, and the spacing below adds another 16 on top of that.
    EXPECT_EQ(font.GetTextWidth(text), 110);
    font.SetCharacterSpacing(1);
    EXPECT_EQ(font.GetTextWidth(text), 126);
}

TEST(Font, RefusesWhatItCannotUse) {
    EkFont font = MakeFont();
    const double none = std::numeric_limits<double>::quiet_NaN();
    // Too large a height, too large a width, a height that is no number and a negative one.
    for (const auto& [height, width] : {std::pair{30000., 0.}, {13., 30000.}, {none, 0.}, {-14., 14.}})
        EXPECT_THROW(font.SetSize(height, width), EkException);
    EXPECT_THROW(font.LoadFace(EkSharedBuffer(std::vector<uint8_t>(1000))), EkException);
    // The failed calls must leave the font as it was, so the width is still that of size 13.
    EXPECT_EQ(font.GetTextWidth(u"Harvonel Brantel"), 94);
}

TEST(Font, OutlivesItsResourceSet) {
    const char* const file = "/usr/share/fonts/truetype/roboto/unhinted/RobotoTTF/Roboto-Regular.ttf";
    EkFont font;
    {
        EkStdFileStream stream(EkFile::FromNative(file), EkFileMode::Read);
        std::vector<uint8_t> bytes(size_t(stream.GetSize()));
        stream.ReadRequired(bytes.data(), int64_t(bytes.size()));
        EkXMLItem element(u"resource");
        element.SetAttribute(u"id", u"font");
        EkResourceSet set;
        set.Add(element, bytes);
        font.LoadFace(set.GetResource(u"font").GetUncompressedStream().GetBuffer());
    }
    font.SetSize(13);
    // This holds as long as the default font is the same face at the same size.
    EXPECT_EQ(font.GetTextWidth(u"Threshold"), EkFont::GetDefault().GetTextWidth(u"Threshold"));
}

TEST(Font, IsFoundOnTheMachine) {
    // A font in the user's own folder, in one whose name is no valid text, wins over others of its name.
    const EkString installed = EkFont::FindFace(u"roboto", true, false, false).path;
    // XDG_DATA_HOME has to be set and writable. The folder must not hold a bold.ttf yet, since
    // copy_file throws when its target exists.
    const std::filesystem::path folder =
        std::filesystem::path(getenv("XDG_DATA_HOME")) / "fonts" / "Schriften \xE4";
    std::filesystem::create_directories(folder);
    std::filesystem::copy_file(EkFile::ToNative(installed), folder / "bold.ttf");
    // A file that is no font must not disturb the search.
    WriteFile(folder / "fonts.dir", "no font");
    // The search above came before the copy was made, so its shared results are dropped to let the
    // next one find the new file.
    EkFont::FreeShared();
    // Names match without regard to case and to the dots of the umlaut, so this finds the copied
    // Roboto.
    EXPECT_EQ(EkFile::ToNative(EkFont::FindFace(u"R\u00F6boto", true, false, false).path),
              folder / "bold.ttf");

    EXPECT_THROW(EkFont::FindFace(u"Robot", false, false, true), EkException);
    EXPECT_THROW(EkFont::FindFace(u"Roboto Thin", true, false, false), EkException);
    EkFont font;
    // The same name and style that FindFace refused just above are accepted with the last argument
    // true, and the descriptor keeps what was asked for.
    font.Open(u"Roboto Thin", true, false, true);
    EXPECT_EQ(font.GetDescriptor().faceName, u"Roboto Thin");
    EXPECT_TRUE(font.GetDescriptor().bold);
    font.Open(u"Roboto", false, true, false);
    font.SetSize(13);
    EXPECT_EQ(font.GetTextWidth(u"Harvonel Brantel"), 93);
    EkFont::FreeShared();
}

TEST(Text, BreaksIntoLines) {
    // Widths at this size: every digit 7, a space 3.
    const EkFont font = MakeFont();
    constexpr int all = EkFont::unlimited;
    // The room decides where lines break. "1 2" needs 7 + 3 + 7 = 17 and breaks at 16. With a room
    // of 22, "12 345" would need 38 and "345 6" would need 31, so each word gets its own line and
    // the widest has 21. In the last case 31 is 14 + 3 + 14, without the 3 behind the line feed.
    const struct {
        EkString text;
        int room, layout, width, lines;
    } cases[] = {
        {u"", all, 0, 0, 0},           {u"1 2", 17, 0, 17, 1},
        {u"1 2", 16, 0, 7, 2},         // the space belongs to neither line
        {u"12 345 6", 22, 0, 21, 3},   //
        {u"12345", 15, 0, 14, 3},      // a word that is too wide is cut
        {u"12345", 6, 0, 0, 0},        // not even one character fits
        {u"1\n\n2", all, 0, 7, 3},     // an empty line is a line
        {u"1\r\n22\n", all, 0, 14, 2}, // a line feed at the end adds none
        {u"11 22\n3", 10, 16, 31, 1},  // a single line is not broken
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.text.ToUTF8());
        const EkTextLayout lines(font, c.text, c.room, c.layout);
        EXPECT_EQ(lines.GetWidth(), c.width);
        EXPECT_EQ(lines.GetHeight(), c.lines * 17);
    }
    EXPECT_EQ(font.GetTextSize(u"1\n234"), (EkPoint{21, 34}));

    int used = 0;
    EXPECT_EQ(font.GetFittingCharacters(u"12\n34", 100, &used), 2);
    // The carriage return counts as a character but takes no width: 7 + 0 + 7 + 3 = 17 for four
    // characters. In the line before, counting stops at the line feed although there is room.
    EXPECT_EQ(font.GetFittingCharacters(u"1\r2 3", 17, &used), 4);
    EXPECT_EQ(used, 17);
}

TEST(Text, MeasuresOneSideByTheOther) {
    const EkFont font = MakeFont();
    const EkString text = u"12 345 6 7";
    // Without a single line the natural width is that of the widest word, "345" with 3 * 7 = 21.
    EXPECT_EQ(EkTextMeasure::NaturalWidth(font, text, 0), 21);
    EXPECT_EQ(EkTextMeasure::NaturalWidth(font, text, EkDrawer::SingleLine), font.GetTextWidth(text));
    // A height of 34 allows two lines. One pixel less than 14 + 3 + 21 = 38 would push "345" down
    // and make three.
    EXPECT_EQ(EkTextMeasure::WidthForHeight(font, text, 34, 0), 38); // "12 345" above "6 7"
    int widest = 0;
    EXPECT_EQ(EkTextMeasure::HeightForWidth(font, text, 38, 0, &widest), 34);
    EXPECT_EQ(widest, 38);
}

TEST(Text, LiesWhereItIsAligned) {
    const EkFont font = MakeFont();
    const EkColor ground = 0xFF808080;
    // Where the ink is in 24 x 50 pixels.
    const auto draw = [&](const EkString& text, int layout) {
        EkBitmap bitmap(24, 50);
        bitmap.Fill(ground);
        EkDrawer(bitmap).AlignedTextOut(font, bitmap.GetArea(), text, layout, 0xFFFFFFFF);
        return FindInk(bitmap, ground);
    };
    // 14 pixels wide and 17 high.
    const EkRect start = draw(u"11", 0);
    // 24 - 14 = 10 pixels are free across and 50 - 17 = 33 down. Centring takes half of that,
    // rounded down to 16 in height, and the middle wins when the bottom is asked for as well.
    EXPECT_EQ(draw(u"11", EkDrawer::TextCentered), start.Moved(5, 0));
    EXPECT_EQ(draw(u"11", EkDrawer::TextRight), start.Moved(10, 0));
    EXPECT_EQ(draw(u"11", EkDrawer::TextBottom), start.Moved(0, 33));
    EXPECT_EQ(draw(u"11", EkDrawer::TextMiddle | EkDrawer::TextBottom), start.Moved(0, 16));
    EXPECT_EQ(draw(u"1\n11", EkDrawer::TextJustified), draw(u"1\n11", 0));

    // "1 1 " misses 7 pixels: 2 behind each character, and the 1 that is left goes to the space. The last
    // line stays as it is.
    EXPECT_EQ(draw(u"1 1 1 1", EkDrawer::TextJustified).x2, draw(u"1 1", 0).x2 + 5);
    EXPECT_EQ(draw(u"1 1\n1 1", EkDrawer::TextJustified).x2, draw(u"1 1", 0).x2);
}

TEST(Text, HasAShadowWhenItIsLarge) {
    for (const auto& [size, hasShadow] : {std::pair{8., false}, {13., true}}) {
        const EkFont font = MakeFont(EkFont::Shipped::Regular, size);
        EkBitmap bitmap(100, 20);
        bitmap.Fill(0xFF808080);
        EkDrawer drawer(bitmap);
        drawer.SetTextShadowAlpha(255);
        drawer.AlignedTextOut(font, bitmap.GetArea(), u"Harvonel", 0, 0xFFFFFFFF);
        // White on 0x80 can only become lighter, so a red value below 0x60 must come from the
        // shadow.
        const bool isDark =
            std::ranges::any_of(bitmap.GetPixels(), [](EkColor pixel) { return pixel.red < 0x60; });
        EXPECT_EQ(isDark, hasShadow) << size;
    }
}
