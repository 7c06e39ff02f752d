/*
 * Checks the tables that translate between enumeration values and words. One template reads back
 * the choosable names of whole tables, and the other tests pin single values, the fallbacks for
 * unknown words and the one type that throws instead.
 */
#include "foundation/EkEnumerations.h"

#include <gtest/gtest.h>

namespace {

// A default value of each type serves only to select its NamesOf overload; the fold then runs
// check on one table after another.
template <class... Enumerations> void EachNameReadsBack() {
    const auto check = [](const EkEnumNameTable& names) {
        for (int i = 0; i < names.GetCount(); ++i) {
            // Two equal words in a table would fail here, since Parse can return only one index
            // for them.
            EXPECT_EQ(names.Parse(names.GetName(i)), i) << names.GetName(i).ToUTF8();
            EXPECT_EQ(names.Parse(names.GetName(i).ToUpperCase()), i) << names.GetName(i).ToUTF8();
        }
    };
    (check(NamesOf(Enumerations())), ...);
}

} // namespace

TEST(EkEnumerations, EachNameReadsBackInAnyCase) {
    EachNameReadsBack<EkRangeMode, EkNoteControllerMode, EkMultiParameterMode, EkMultiParameterValueMode,
                      EkLimiterMode, EkAttackReleaseMode, EkChannelMode, EkEditorMode, EkCrossoverType,
                      EkFilterType, EkLowPassSlope, EkHighPassSlope, EkEnvelopePointType,
                      EkEnvelopeSmoothingType, EkSignalGeneratorMode, EkThreadPriority, EkLocale::Language,
                      EkLocale::Country, EkAlignment, EkBitmapFill, EkHorizontalObjectLayout,
                      EkVerticalObjectLayout, EkControlType, EkCaptionType, EkModalValue, EkCheckBoxState,
                      EkStdCursor, EkStdFont, EkStdBitmap, EkStdColor, EkStdIcon, EkStdSize>();
}

// The values behind the words are stored and exchanged: a name added or lost in the middle would move them.
TEST(EkEnumerations, WordsKeepTheirValues) {
    // Numbers rather than enumerators are compared, so a shift in the enumeration itself is
    // noticed as well.
    EXPECT_EQ(int(ParseEnum<EkLocale::Language>(u"english")), 31);
    EXPECT_EQ(GetEnumName(EkLocale::Language(141)), u"Nynorsk");
    EXPECT_EQ(int(ParseEnum<EkLocale::Country>(u"UNITEDKINGDOM")), 224);
    EXPECT_EQ(GetEnumName(EkLocale::Country(82)), u"Germany");
    EXPECT_EQ(ParseEnum<EkStdIcon>(u"Close"), EkStdIcon::Close);
    EXPECT_EQ(GetEnumName(EkStdIcon::Phone), u"phone");
    EXPECT_EQ(GetEnumName(EkStdSize::WindowBorderSizeY), u"windowbordersizey");
    EXPECT_EQ(GetEnumName(EkControlType::MenuBar), u"menubar");
    EXPECT_EQ(GetEnumName(EkAlignment::LeftBottom), u"left,bottom");
    EXPECT_EQ(GetEnumName(EkChannelMode::Side), u"Stereo");
}

TEST(EkEnumerations, OtherWordsGiveTheFallbackOrThrow) {
    EXPECT_EQ(ParseEnum<EkAttackReleaseMode>(u""), EkAttackReleaseMode::Fast);
    // A word that merely begins with a known name does not count as that name.
    EXPECT_EQ(ParseEnum<EkAttackReleaseMode>(u"Faster"), EkAttackReleaseMode::Fast);
    // The trailing blank is not trimmed, so the result is 0 and not the 31 of "english".
    EXPECT_EQ(int(ParseEnum<EkLocale::Language>(u"English ")), 0);
    // Names beyond those that can be chosen are shown, but not read.
    EXPECT_EQ(GetEnumName(EkStdColor::Instance), u"instance");
    EXPECT_EQ(ParseEnum<EkStdColor>(u"instance"), EkStdColor::Text);
    EXPECT_EQ(ParseEnum<EkCrossoverType>(u"Soft 1"), EkCrossoverType::Slope12);
    // A value without a word gives an empty text and does not throw.
    EXPECT_EQ(GetEnumName(EkCrossoverType(14)), u"");
    EXPECT_EQ(ParseEnum<EkAlignment>(u""), EkAlignment::Center);
    try {
        // This type has no fallback. EXPECT_THROW could not check the message, which names both
        // type and word, so ADD_FAILURE covers the case that nothing is thrown.
        ParseEnum<EkBitmapFill>(u"Tile");
        ADD_FAILURE() << "read a fill that does not exist";
    } catch (const EkException& exception) {
        EXPECT_EQ(exception.GetMessage(), u"Invalid EkBitmapFill identifier to parse (Tile).");
    }
}
