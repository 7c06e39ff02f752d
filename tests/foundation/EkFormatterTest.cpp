/*
 * Covers the text helpers that work from patterns and the handling of errors around them.
 * FormatText and EkFormatter fill placeholders, EkTextScan reads values back out, and the later
 * tests cover dates, translations and Guarded. Translations and the exception reporter are
 * installed globally, so those tests take them out again at the end.
 */
#include "foundation/EkFormatter.h"
#include "foundation/EkDateTime.h"
#include "foundation/EkException.h"
#include "foundation/EkList.h"

#include "support/Texts.h"

#include <gtest/gtest.h>

TEST(EkFormatter, Patterns) {
    // Width counts digits without the sign, so -5 at width 3 is "-005". A plus is shown for
    // positive values but not for zero. When a placeholder occurs twice, only the last is filled,
    // and one without an argument becomes empty.
    const struct {
        EkString text, expected;
    } cases[] = {
        {FormatText(u"{0} of {1}", 3, 10), u"3 of 10"},
        {FormatText(u"{1} {0}", u"a", "b"), u"b a"},
        {FormatText(u"{1}{0}{2}", u"a", u"bb", u"c"), u"bbac"},
        {FormatText(u"{{0}}", 1), u"{0}"},
        {FormatText(u"{0x;04}", 255), u"00FF"},
        {FormatText(u"{0;03}", -5), u"-005"},
        {FormatText(u"{0; 3}|", 7u), u"  7|"},
        {FormatText(u"{+0.2}", 1.5), u"+1.50"},
        {FormatText(u"{+0.2}", 0.0), u"0.00"},
        {FormatText(u"{+0.2}", -1.5), u"-1.50"},
        {FormatText(u"{0}", 1.5), u"1.5000"},
        {FormatText(u"{0} {0}", u"x"), u" x"},
        {FormatText(u"{0} and {1}", u"a"), u"a and "},
        {FormatText(u"{0}", u"{1}", u"b"), u"{1}"}, // a user's text is no pattern
        {FormatText(u"{99}{-1}{0}", 1, 2), u"1"},   // patterns also come from files
    };
    for (const auto& row : cases) EXPECT_EQ(row.text, row.expected);
    // Each argument equals its index, so "31" shows that the right one was taken from a long list
    // and that surplus arguments do no harm.
    EkFormatter many(u"{31}");
    for (int i = 0; i < 40; ++i) many.Arg(i);
    EXPECT_EQ(many.GetText(), u"31");
    EXPECT_THROW(EkFormatter(u"Value {0"), EkException);
}

TEST(EkTextScan, Captures) {
    // The text ends after the minutes. Reading a placeholder that captured nothing leaves its
    // variable alone, so `second` stays -1.
    EkTextScan time(u"{0:02}:{1:02}:{2:02}.{3}", u"12:34");
    int hour = -1, minute = -1, second = -1;
    time.ReadInteger(hour).ReadInteger(minute).ReadInteger(second);
    EXPECT_EQ(hour, 12);
    EXPECT_EQ(minute, 34);
    EXPECT_EQ(second, -1);

    double level = 0;
    EkTextScan(u"{0} dB", u"-3.5   dB").ReadReal(level);
    EXPECT_EQ(level, -3.5);
    EkTextScan word(u"{0} {1}", u"abc 5");
    word.ReadInteger(hour).ReadInteger(minute);
    // Captured text that is no number gives 0, whereas `minute` still holds the 34 read earlier.
    EXPECT_EQ(hour, 0);
    EXPECT_EQ(minute, 34);
    EXPECT_EQ(EkTextScan(u"{0} dB", u"  5   dB").GetCount(), 1);
    EkTextScan(u"#{0x}", u"#fF").ReadInteger(hour);
    EXPECT_EQ(hour, 255);
}

TEST(EkDateTime, TextsAndSeconds) {
    EXPECT_EQ(EkDateTime().ToSeconds(), 62451129600);
    const EkDateTime time = EkDateTime::Parse(u"  2013-06-17 09:05:03.25 ");
    EXPECT_EQ(time.ToText(), u"2013-06-17 09:05:03");
    EXPECT_EQ(time.microseconds, 25);
    // The hour is required, but minutes and seconds may be missing and count as zero.
    EXPECT_EQ(EkDateTime::Parse(u"2013-06-17 9").ToText(), u"2013-06-17 09:00:00");
    EXPECT_THROW(EkDateTime::Parse(u"2013-06-17"), EkException);
    // Leap days: 2000 had one, 1900 had none.
    EXPECT_EQ(EkDateTime::Parse(u"2000-03-01 0").ToSeconds() - EkDateTime::Parse(u"2000-02-28 0").ToSeconds(),
              2 * 86400);
    EXPECT_EQ(EkDateTime::Parse(u"1900-03-01 0").ToSeconds() - EkDateTime::Parse(u"1900-02-28 0").ToSeconds(),
              86400);
    EXPECT_EQ(DurationToText(59), u"0 min, 59 sec");
    // 90061 seconds are one day, one hour, one minute and one second; only the two largest units
    // are shown.
    EXPECT_EQ(DurationToText(90061), u"1 days, 1 hours");
}

TEST(Translate, FindsByTextAndContext) {
    EkTranslationDictionary dictionary;
    dictionary.Add(u"Cancel", u"", u"Abbrechen");
    dictionary.Add(u"Cancel", u"order", u"Stornieren");
    InstallTranslations(&dictionary);
    EXPECT_EQ(Translate(u"CANCEL"), u"Abbrechen");
    EXPECT_EQ(Translate(u"Cancel", u"order"), u"Stornieren");
    // An unknown context does not fall back to the entry without one; the source text is returned.
    EXPECT_EQ(Translate(u"Cancel", u"other"), u"Cancel");
    // The dictionary is a local installed by address, so it must be withdrawn before it is
    // destroyed.
    InstallTranslations(nullptr);
}

TEST(Guarded, ReportsWhatItCaughtAndWhere) {
    // Static, because the reporter is a lambda without captures and could not reach an ordinary
    // local.
    static EkStringList reports;
    SetExceptionReporter([](const EkString& text) { reports.Add(text); });
    EXPECT_EQ(Guarded("Door", 3, []() -> int { throw EkException(u"expected"); }), 3);
    EXPECT_EQ(Guarded("Door", 3, []() -> int { throw 5; }), 3);
    EXPECT_EQ(reports.Join(u"|"), u"Door: expected|SYSTEM EXCEPTION! Door");
    EXPECT_EQ(TakeCaughtExceptionCount(), 2);
    SetExceptionReporter(nullptr);
}
