/*
 * Checks the layout and drawing of marked-up text by painting it into small bitmaps and comparing
 * pixels, either with a second picture that must look alike or with counted colours and measured
 * sizes. Sizes are also computed without a bitmap and have to agree with what is drawn. A plain
 * style with fixed icons, colours and sizes keeps the expected numbers independent of any theme or
 * scaling. The last test measures time instead, with markup built to multiply work and with
 * damaged copies of ordinary markup.
 */
#include "richtext/EkSTML.h"

#include "graphics/EkTextLayout.h"
#include "io/EkMLParser.h"
#include "support/Mutations.h"
#include "support/Texts.h"

#include <gtest/gtest.h>

#include <chrono>
#include <random>

namespace {

// Black texts, one font; icons are 10 x 8 and green.
class TestStyle : public DrawerStyle {
  public:
    TestStyle() : icon(10, 8) { icon.Fill(0xFF00FF00); }
    const EkBitmap* GetIcon(int) override { return &icon; }
    const EkBitmap* GetBitmap(int) override { return nullptr; }
    EkFont& GetFont(int) override { return EkFont::GetDefault(); }
    EkColor GetStateColor(int color) override {
        // Red alone differs from black, so a colour tag shows in a picture only if it asks for
        // red.
        return color == int(EkStdColor::Red) ? 0xFFFF0000 : 0xFF000000;
    }
    // Larger than the 10 x 8 icon, so a test can tell a standard size from the size of the
    // picture.
    int GetStdSize(int) override { return 16; }
    uint8_t GetStateAlpha() override { return 255; }
    int ScaleX(int value) override { return value; }
    int ScaleY(int value) override { return value; }
    uint8_t GetDrawState() override { return Enabled; }
    void SetDrawState(uint8_t) override {}

  private:
    EkBitmap icon;
};

struct EkSTMLTest : testing::Test {
    // Takes the document itself, so that a test can append to it and draw it again.
    EkBitmap Draw(EkSTML& document, int width, int height) {
        EkBitmap bitmap(width, height);
        bitmap.Fill(0xFFFFFFFF);
        EkDrawer drawer(bitmap, &style);
        document.Draw(content, drawer, bitmap.GetArea());
        return bitmap;
    }
    EkBitmap Draw(const EkString& markup, int width, int height) {
        EkSTML document(markup);
        return Draw(document, width, height);
    }
    int GetHeight(const EkString& markup, int width) {
        return EkSTML(markup).ComputeHeightForWidth(content, measuring, width, nullptr);
    }
    // Columns from the first to the last pixel that isn't white.
    EkRect GetInk(const EkBitmap& bitmap) {
        // Right and bottom are inclusive, as one pixel is {x, y, x, y}. An all-white bitmap leaves
        // the rectangle as it was created.
        EkRect ink;
        for (int y = 0; y < bitmap.GetHeight(); ++y)
            for (int x = 0; x < bitmap.GetWidth(); ++x)
                if (bitmap.GetPixel({x, y}) != EkColor(0xFFFFFFFF)) ink = ink.Union({x, y, x, y});
        return ink;
    }

    TestStyle style;
    // Has a style but no bitmap, which is enough for computing sizes.
    EkDrawer measuring{&style};
    EkContentData content;
};

// Looks at the pixels in sequence and not at the width, so both bitmaps need the same size: 4 x 1
// and 2 x 2 of one colour would count as equal.
bool AreSame(const EkBitmap& a, const EkBitmap& b) {
    return std::ranges::equal(a.GetPixels(), b.GetPixels());
}

} // namespace

TEST_F(EkSTMLTest, TextWithoutTagsLooksLikeAnyText) {
    // The fixed seed gives the same texts in each run, so a failure can be repeated.
    std::mt19937 random(1);
    const auto pick = [&](int low, int high) { return std::uniform_int_distribution(low, high)(random); };
    for (int round = 0; round < 300; ++round) {
        EkString text;
        for (int words = pick(1, 40); words > 0; --words) {
            for (int letters = pick(1, 12); letters > 0; --letters) text += char16_t(pick('a', 'z'));
            // About one gap in ten is a line break. The last word gets no gap, so no text ends in
            // white space.
            if (words > 1) text += pick(0, 9) ? u' ' : u'\n';
        }
        const int width = pick(20, 600);
        EkBitmap expected(width, 200);
        expected.Fill(0xFFFFFFFF);
        // Justified is what markup without any alignment tag has to match.
        EkDrawer(expected, &style)
            .AlignedTextOut(EkFont::GetDefault(), expected.GetArea(), text, EkDrawer::TextJustified,
                            0xFF000000);
        EkString markup = text;
        // As a character reference the break reaches the layout as part of the text.
        markup.ReplaceChar(u'\n', u"&#10;");
        ASSERT_TRUE(AreSame(Draw(markup, width, 200), expected)) << width << ": " << text.ToUTF8();
        // Long texts in narrow columns run past the 200 rows of the bitmap; their full height is
        // compared only here.
        ASSERT_EQ(GetHeight(markup, width),
                  EkTextMeasure::HeightForWidth(EkFont::GetDefault(), text, width, 0));
    }
}

// Whatever is wrong with it, all of it can be read.
TEST_F(EkSTMLTest, UnreadableMarkupShowsAsItStands) {
    // A tag cut off by the end, signs that are no tags, and a broken end tag. In the last one even
    // the valid tag before it has to appear as text.
    for (const EkString& text : {EkString(u"5 <b"), EkString(u"a < b and b > c"), EkString(u"<b>x</b")})
        EXPECT_TRUE(AreSame(Draw(text, 200, 30), Draw(EscapeMarkup(text), 200, 30))) << text.ToUTF8();
}

TEST_F(EkSTMLTest, LaysOutTables) {
    const auto cell = [](std::u16string_view color) {
        return EkString(u"<td padding=0><rectangle width=100% color=") + color + u"></td>";
    };
    const EkBitmap row =
        Draw(EkString(u"<tr>") + cell(u"ff0000") + cell(u"00ff00") + cell(u"0000ff") + u"</tr>", 300, 1);
    const auto count = [&](EkColor color) { return std::ranges::count(row.GetPixels(), color); };
    // The cells leave no gap: 99 + 99 + 102 = 300, with the remainder in the last one.
    EXPECT_EQ(count(0xFFFF0000), 99);
    EXPECT_EQ(count(0xFF00FF00), 99);
    EXPECT_EQ(count(0xFF0000FF), 102);

    EXPECT_EQ(GetHeight(u"<hline>", 100), 13);
    // Six columns stay free on either side, 0 to 5 and 94 to 99, with 5 rows above the line and 7
    // below.
    EXPECT_EQ(GetInk(Draw(u"<hline>", 100, 13)), (EkRect{6, 5, 93, 5}));

    // A row of a menu: as wide as its icon's cell and its text, and not as high as the room.
    EkSTML menuRow(u"<tr padding=0 cellspaces=0 height=100%><td valign=center width=MaxStdIconSizeX "
                   u"fillalpha=50 padding=3><img icon=save></td><td valign=center>Save preset</td></tr>");
    const EkPoint size = menuRow.ComputeSize(content, measuring);
    // The icon's cell is 16 + 6 = 22 wide, from the standard size and not the icon's 10. The
    // text's cell adds the default padding of 2 on each side.
    EXPECT_EQ(size.x, 16 + 2 * 3 + EkFont::GetDefault().GetTextSize(u"Save preset").x + 2 * 2);
    EXPECT_EQ(size.y, EkFont::GetDefault().GetLineHeight() + 2 * 2);
    // Given exactly its own width, the text must not wrap.
    EXPECT_EQ(menuRow.ComputeHeightForWidth(content, measuring, size.x, nullptr), size.y);
}

TEST_F(EkSTMLTest, TagSetsNameStyles) {
    EkSTML document(u"<tagset name=shout><cred><b></tagset><shout>a</shout>b");
    const EkBitmap first = Draw(document, 40, 20);
    // The bold part of the set can't show because the style has a single font, so this compares
    // colours only.
    EXPECT_TRUE(AreSame(first, Draw(u"<cred>a</cred>b", 40, 20)));
    // What one text leaves open or defines doesn't reach the next.
    document.Append(u"<tagset name=own><cred></tagset><cred>c");
    document.Append(u"<own>d</own>");
    // Each appended text starts a paragraph. If the open tag or the set reached the last text, d
    // would be red.
    EXPECT_TRUE(AreSame(Draw(document, 40, 80), Draw(u"<cred>a</cred>b<p><cred>c</cred><p>d", 40, 80)));
}

TEST_F(EkSTMLTest, HostileMarkupIsQuick) {
    using Clock = std::chrono::steady_clock;
    const auto measure = [&](const EkString& markup) {
        const auto start = Clock::now();
        EkSTML document(markup);
        document.ComputeSize(content, measuring);
        Draw(document, 300, 300);
        return std::chrono::duration<double>(Clock::now() - start).count();
    };
    // Each set calls the one before twice.
    EkString doubling(u"<tagset name=x0><cred></tagset>");
    for (int i = 1; i <= 30; ++i) {
        const EkString name = u"<x" + EkString::FromInteger(i - 1) + u">";
        doubling += u"<tagset name=x" + EkString::FromInteger(i) + u">" + name + name + u"</tagset>";
    }
    doubling += u"<tagset name=self><self><self></tagset><self>text</self><x30>text</x30>";
    EkString nested;
    // Nothing is closed, so each table lies in the cell of the one before. Measuring the content
    // twice per level would double the work 64 times over.
    for (int i = 0; i < 64; ++i) nested += u"<tr><td autosize=1>some words here";
    EkString wide;
    for (int i = 0; i < 64; ++i)
        wide += u"<tr><td width=1%><hline hspace=9999999999 width=100% vspace=99999>x";
    // Without its limit each would take minutes, in which the host stands still.
    EXPECT_LT(measure(doubling), 1);
    EXPECT_LT(measure(nested), 1);
    EXPECT_LT(measure(wide), 1);

    const std::string good =
        "<tagset name=\"reference\"><cred><i></tagset><center invert=1 singleline=1><l2>Title</l2></center>"
        "<justify></justify>Text <b>bold</b> and <reference>other</reference>.<li size=1>One</li><li>Two</li>"
        "<tr padding=2 border=1 cellspaces=3 height=40%><td width=20% fill=ff0000 valign=center><img "
        "icon=save "
        "width=20></td><td width=30>x</td><td autosize=1 fillalpha=50>y</td></tr><hline size=2><indicator "
        "width=100% height=8 value=0.25 min=0 max=1><p/><alpha value=100><ci>end</ci>";
    // Damage to the raw bytes alternates with damage to the document.
    Mutations mutations(1);
    double slowest = 0;
    for (int i = GetMutationCount(300); i > 0; --i)
        slowest = std::max(slowest, measure(EkString::FromUTF8(i % 2 ? mutations.DamageBytes(good)
                                                                     : mutations.DamageDocument(good))));
    // The limit holds for the slowest single text, not the sum, so the number of rounds can change
    // without it.
    EXPECT_LT(slowest, 1);
}
