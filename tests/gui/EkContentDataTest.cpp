/*
 * Checks how a content of text and icon is measured, drawn, shared and read from XML. TestStyle
 * answers the drawer with small fixed sizes and no scaling, so that expected boxes can be added up
 * by hand. The measuring drawer has a style but no bitmap. The drawing test makes a white bitmap
 * instead and counts its pixels by colour to see whether anything was cut off.
 */
#include "gui/EkContentData.h"

#include "graphics/EkTextLayout.h"
#include "io/EkXMLItem.h"
#include "support/Texts.h"

#include <gtest/gtest.h>

#include <random>

namespace {

// Border 3 x 2 inside contents, 4 beside and 5 above images, icons 16 x 12.
class TestStyle : public DrawerStyle {
  public:
    TestStyle() : icon(16, 12) { icon.Fill(0xFF00FF00); }
    const EkBitmap* GetIcon(int) override { return &icon; }
    const EkBitmap* GetBitmap(int) override { return nullptr; }
    EkFont& GetFont(int) override { return EkFont::GetDefault(); }
    EkColor GetStateColor(int) override { return 0xFF000000; }
    int GetStdSize(int size) override {
        switch (EkStdSize(size)) {
        case EkStdSize::ContentBorderX:
            return 3;
        case EkStdSize::ContentBorderY:
            return 2;
        case EkStdSize::ContentSpaceX:
            return 4;
        case EkStdSize::ContentSpaceY:
            return 5;
        default:
            return 0;
        }
    }
    uint8_t GetStateAlpha() override { return 255; }
    int ScaleX(int value) override { return value; }
    int ScaleY(int value) override { return value; }
    uint8_t GetDrawState() override { return Enabled; }
    void SetDrawState(uint8_t) override {}

  private:
    EkBitmap icon;
};

// style has to stay before measuring: members are built in this order, and the drawer is given the
// address of the style.
struct ContentTest : testing::Test {
    TestStyle style;
    EkDrawer measuring{&style};
};
using EkContentDataTest = ContentTest;

// Text is drawn black on white, icons are green.
int CountText(const EkBitmap& bitmap) {
    // Equal red and green below 255 takes in the grey edges of letters too. White fails on its
    // 255, and the green icon on red 0 against green 255.
    return int(std::ranges::count_if(
        bitmap.GetPixels(), [](EkColor pixel) { return pixel.red == pixel.green && pixel.red < 255; }));
}
int CountIcon(const EkBitmap& bitmap) {
    return int(std::ranges::count_if(bitmap.GetPixels(),
                                     [](EkColor pixel) { return pixel.red == 0 && pixel.green > 250; }));
}
EkBitmap MakeWhite(EkPoint size) {
    EkBitmap bitmap(size.x, size.y);
    bitmap.Fill(0xFFFFFFFF);
    return bitmap;
}

} // namespace

// The narrowest width for a height fits that height, and a narrower one does not.
TEST_F(EkContentDataTest, MeasuresTheNarrowestWidthForAHeight) {
    // The fixed seed gives the same texts at each run with the same standard library.
    std::mt19937 random(1);
    const auto pick = [&](int low, int high) { return std::uniform_int_distribution(low, high)(random); };
    const EkFont& font = EkFont::GetDefault();
    for (int round = 0; round < 200; ++round) {
        EkString text;
        for (int words = pick(1, 30); words > 0; --words) {
            for (int letters = pick(1, 12); letters > 0; --letters) text += char16_t(pick('a', 'z'));
            // About nine of ten gaps are spaces, the others line breaks, and nothing follows the
            // last word.
            if (words > 1) text += pick(0, 9) ? u' ' : u'\n';
        }
        const EkContentDataRef content = EkContentDataRef::ConstructText(text, EkDrawer::TextMiddle);
        // The height without wrapping is the least that is asked for. Up to six more lines on top
        // leave room for narrower, wrapped shapes.
        const int unwrapped = content->ComputeHeight(measuring);
        const int height = unwrapped + pick(0, 6 * font.GetLineHeight());
        const int width = content->ComputeWidthForHeight(measuring, height);
        EXPECT_LE(content->ComputeHeightForWidth(measuring, width), height) << text.ToUTF8();
        // Two pixels less must be too narrow, unless that is below the minimal width. As width - 1
        // is not tried, a result one pixel too wide passes.
        EXPECT_TRUE(content->ComputeHeightForWidth(measuring, width - 2) > height ||
                    width - 2 < content->ComputeMinimalWidth(measuring))
            << text.ToUTF8();
    }
}

// In a box of exactly the size that was asked for, everything is there.
TEST_F(EkContentDataTest, FillsTheMeasuredBox) {
    const EkString text = u"Threshold (dB)";
    // The text drawn alone with room to spare gives the number of pixels that each box must show
    // again.
    EkBitmap alone = MakeWhite({200, 40});
    EkDrawer(alone, &style).AlignedTextOut(EkFont::GetDefault(), {10, 10, 189, 39}, text, 0, 0xFF000000);
    const int ink = CountText(alone);
    const EkPoint textSize = EkFont::GetDefault().GetTextSize(text);

    for (const int position : {0, 1, 2, 3}) {
        const EkContentDataRef content =
            EkContentDataRef::ConstructTextImage(text, EkStdIcon::Load, position);
        const EkPoint size = content->ComputeSize(measuring);
        // Beside the text, the width gains 4 of space, 16 of icon and two borders of 3, and the
        // height two borders of 2. Above or below it, the height gains 5 of space, 12 of icon and
        // the same two borders.
        EXPECT_EQ(size, position < 2 ? EkPoint(textSize.x + 4 + 16 + 6, std::max(textSize.y, 12) + 4)
                                     : EkPoint(std::max(textSize.x, 16) + 6, textSize.y + 5 + 12 + 4));
        EXPECT_EQ(content->ComputeHeightForWidth(measuring, size.x), size.y);
        EXPECT_EQ(content->ComputeWidthForHeight(measuring, size.y), size.x);

        EkBitmap target = MakeWhite(size);
        EkDrawer drawer(target, &style);
        // The bitmap is no larger than the box, so whatever falls outside is lost and lowers a
        // count.
        content->Draw(drawer, target.GetArea());
        EXPECT_EQ(CountIcon(target), 16 * 12) << position;
        EXPECT_EQ(CountText(target), ink) << position;
    }
}

TEST_F(EkContentDataTest, TakesNoWidthWithoutContent) {
    EkContentDataRef content;
    // Two borders of 2 remain in height, but none in width. A text that is set but empty adds the
    // height of a line and still counts as empty.
    EXPECT_EQ(content->ComputeSize(measuring), EkPoint(0, 4));
    content->SetText(u"");
    EXPECT_EQ(content->ComputeSize(measuring), EkPoint(0, EkFont::GetDefault().GetLineHeight() + 4));
    EXPECT_TRUE(content->IsEmpty());
}

TEST_F(EkContentDataTest, KeepsSharedContentsApartOnRequest) {
    EkContentDataRef first = EkContentDataRef::ConstructText(u"one", 0), second = first;
    first->SetText(u"both");
    EXPECT_EQ(second->GetText(), u"both");
    // MakeUnique separates second before the change, so first does not follow.
    second.MakeUnique().SetText(u"mine");
    EXPECT_EQ(first->GetText(), u"both");
}

TEST_F(EkContentDataTest, ReadsDefinitions) {
    EkXMLItem element;
    element.LoadFromText(
        "<static stml='&lt;b&gt;Bold&lt;/b&gt; words&lt;p&gt;More' text='ignored' font='small'/>");
    EkContentData content;
    // stml wins over text here. Its bold tags vanish, and its paragraph turns into a line break.
    content.LoadFromXML(element);
    EXPECT_EQ(content.GetText(), u"Bold words\nMore");
    EXPECT_EQ(content.font, int(EkStdFont::Small));

    element.LoadFromText("<static text='Shown' icon='SAVE' borderx='9' alignment='right,top'/>");
    // Loaded into the same content, so the earlier text has to give way to the new one.
    content.LoadFromXML(element);
    EXPECT_EQ(content.GetText(), u"Shown");
    EXPECT_EQ(std::get<EkStdIcon>(content.image), EkStdIcon::Save);
    EXPECT_EQ(content.alignment, EkAlignment::RightTop);
    EXPECT_FALSE(content.borders) << "only changes borders that are there";

    element.LoadFromText("<static alignment='somewhere'/>");
    EXPECT_THROW(content.LoadFromXML(element), EkException);
}
