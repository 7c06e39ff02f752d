/*
 * Tests strings and the containers beside them, mostly at the edges: shared buffers, broken input,
 * foreign locales and indices out of range. Tables pair an input with its exact result, and the
 * sharing tests compare addresses or let several threads change copies. The last test counts
 * living objects to see what an extension table owns.
 */
#include "foundation/EkString.h"
#include "foundation/EkCharFilter.h"
#include "foundation/EkExtensionTable.h"
#include "foundation/EkList.h"

#include "support/Folders.h"
#include "support/Texts.h"

#include <gtest/gtest.h>

#include <clocale>
#include <cstdio>
#include <cstdlib>
#include <thread>
#include <vector>

TEST(EkString, SharesUntilChanged) {
    static constexpr EkString names[] = {u"Idle", u"Low"};
    EkString a = names[0], b = a;
    // Compares addresses, not characters: a copy uses the same buffer until one of the two is
    // changed.
    EXPECT_EQ(a.GetText(), b.GetText());
    b += u" hands";
    EXPECT_EQ(a, u"Idle");
    EXPECT_EQ(b, u"Idle hands");
    EkString c = b;
    // The source is the very buffer being extended, so its text must survive the growth. b shares
    // that buffer and must stay as it was.
    c.Append(c);
    EXPECT_EQ(c, u"Idle handsIdle hands");
    EXPECT_EQ(b, u"Idle hands");
    c.Clear();
    EXPECT_EQ(c.GetText()[0], u'\0');
}

TEST(EkString, ThreadsShareOneText) {
    const EkString shared(std::u16string_view(u"shared"));
    std::vector<std::thread> threads;
    for (int t = 0; t < 4; ++t)
        threads.emplace_back([own = shared]() mutable {
            for (int i = 0; i < 1000; ++i) {
                // Copy and original share a buffer, and the append must separate them while other
                // threads do the same. A slip in the sharing would show as a changed text here or
                // in `shared`.
                EkString copy = own;
                copy += u"!";
                own = copy;
                own.Delete(own.GetLength() - 1, 1);
            }
            EXPECT_EQ(own, u"shared");
        });
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(shared, u"shared");
}

TEST(EkString, ComparesWithoutAccents) {
    EXPECT_EQ(CompareTextNoCase(u"Été", u"ete"), 0);
    EXPECT_EQ(EkString::Compare(u"été", u"ete"), 0);
    // Compare ignores accents but not case, so its 0 does not mean equal. Only == tells é from e.
    EXPECT_LT(EkString::Compare(u"Été", u"ete"), 0);
    EXPECT_GT(CompareTextNoCase(u"Zebra", u"apple"), 0);
    EXPECT_LT(CompareTextNoCase(u"Band", u"Band 1"), 0);
    EXPECT_FALSE(EkString(u"é") == u"e");
}

TEST(EkString, BrokenUTF8NeverSwallowsText) {
    // A sequence broken in the middle gives one U+FFFD and the character that broke it is kept: C3
    // followed by "A" becomes U+FFFD and "A". Stray continuation bytes and an unfinished sequence
    // at the end vanish, as does a byte order mark at the start.
    const struct {
        std::string bytes;
        std::u16string_view text;
    } cases[] = {
        {"\xE2\x82\xAC", u"€"},
        {"\xEF\xBB\xBF"
         "A",
         u"A"},
        {"\xC3"
         "A",
         u"\uFFFDA"},
        {"\xF0\x9F\x98\x80", u"😀"},
        {"\xC0\x80", u"\uFFFD"},
        {"\xF4\x90\x80\x80", u"\uFFFD"},
        {"a\xE2\x82", u"a"},
        {"\xED\xA0\xBD\xED\xB8\x80", u"😀"}, // as some systems write pairs
        {"a\x80\xFF"
         "b",
         u"ab"},
        {"\xE2\"<", u"\uFFFD\"<"},
    };
    for (const auto& row : cases) EXPECT_EQ(EkString::FromUTF8(row.bytes), row.text);
    // The surrogates DBFF and DE3C form U+10FE3C, which takes four bytes. A high surrogate without
    // its partner is dropped.
    EXPECT_EQ(EkString(u"\xDBFF\xDE3C").ToUTF8(), "\xF4\x8F\xB8\xBC");
    EXPECT_EQ(EkString(u"a\xD83D").ToUTF8(), "a");
}

TEST(EkString, NumbersAreTheSameInEveryLocale) {
    TemporaryFolder folder;
    const std::string german = folder.path() / "de_DE.UTF-8";
    ASSERT_EQ(std::system(("localedef -i de_DE -f UTF-8 " + german).c_str()), 0);
    // Must be set before setlocale, which looks there for the locale just built. These steps are
    // assertions because without a decimal comma in force the rest would prove nothing.
    setenv("LOCPATH", folder.path().c_str(), 1);
    ASSERT_TRUE(std::setlocale(LC_ALL, "de_DE.UTF-8"));
    char printed[16];
    std::snprintf(printed, sizeof printed, "%.1f", 0.5);
    ASSERT_STREQ(printed, "0,5"); // as in a German host

    EXPECT_EQ(EkString::FromReal(0.5), u"0.5000");
    EXPECT_EQ(EkString::FromReal(3.14159, 2), u"3.14");
    EXPECT_EQ(EkString::FromReal(1.5, 12), u"1.5");
    EXPECT_EQ(EkString::FromInteger(-5, 10, 3, u'0'), u"-005");
    // The smallest value has no positive counterpart in 64 bits, so simply negating it would
    // overflow.
    EXPECT_EQ(EkString::FromInteger(std::numeric_limits<int64_t>::min()), u"-9223372036854775808");
    EXPECT_EQ(EkString::FromInteger(255, 16), u"FF");
    // Reading stops at the first character that does not fit, so "12,5" gives 12 even in this
    // locale. Too large a number is held at the largest double, and "nan", "inf" and plain words
    // give 0.
    const struct {
        std::u16string_view text;
        double value;
    } cases[] = {
        {u"  +2.5 dB", 2.5}, {u"-1e3", -1000}, {u"nan", 0},
        {u"inf", 0},         {u"0x10", 0},     {u"1e999", std::numeric_limits<double>::max()},
        {u"-1e-999", 0},     {u"abc", 0},      {u".5", 0.5},
        {u"+-3", 0},         {u"12,5", 12},
    };
    for (const auto& row : cases) EXPECT_EQ(TextToReal(row.text), row.value) << EkString(row.text).ToUTF8();
    int used = 0;
    EXPECT_EQ(TextToInteger(u"-12ab", 10, &used), -12);
    // The sign counts among the characters used.
    EXPECT_EQ(used, 3);
}

TEST(EkString, PartsAndReplacements) {
    EkStringList parts;
    EkString(u",a,,b,").Split(u',', parts);
    EXPECT_EQ(parts.Join(u"|"), u"a||b");
    parts.Clear();
    EkString(u",a,,b,").SplitByString(u",", parts);
    // Unlike Split, SplitByString keeps the empty part before a leading separator. Both keep the
    // one in the middle and drop the one at the end.
    EXPECT_EQ(parts.Join(u"|"), u"|a||b");
    EXPECT_EQ(EkString(u"hello").Substring(2, 100), u"llo");

    EkString text = u"Gain gain GAIN";
    // The replacement contains the word searched for, so the search must continue behind the
    // inserted text or it would never end.
    EXPECT_EQ(text.ReplaceNoCase(u"gain", u"gains"), 3);
    EXPECT_EQ(text, u"gains gains gains");
    text = u"  a b \t";
    text.Trim();
    EXPECT_EQ(text, u"a b");
    text = u"Band 1-Gain";
    text.FilterCharacters(EkCharFilter::AlphaStrictFilter);
    EXPECT_EQ(text, u"Band1Gain");

    const EkString::Entity entities[] = {{u'&', u"amp"}, {u'\n', u"#10"}};
    // Decoded text is not decoded again: "&amp;#10;" stops at "&#10;". "&#100;" is not mistaken
    // for "#10", and an entity without a semicolon stays as it is.
    EXPECT_EQ(EkString(u"&amp;#10; &#100; &#10;x &amp").DecodeEntities(entities, 2),
              u"&#10; &#100; \nx &amp");
}

TEST(EkString, WordMatchScore) {
    const int full = std::numeric_limits<int>::max();
    EXPECT_EQ(EkString(u"Band 2 Shape Depth").WordMatchScore(u"Band 2 - Shape - Shape - Depth"), full);
    EXPECT_EQ(EkString().WordMatchScore(u"Gain"), full);
    // The two arguments differ only in the number, so a matching number must raise the score.
    EXPECT_GT(EkString(u"Band 2 Old Depth").WordMatchScore(u"Band 2 Depth Low"),
              EkString(u"Band 2 Old Depth").WordMatchScore(u"Band 3 Depth Low"));
}

TEST(EkList, BadIndices) {
    EkList<int> list{1, 2, 3};
    EXPECT_THROW(list.RemoveAt(3), EkException);
    EXPECT_EQ(list.GetCount(), 3);
    // Move and Insert limit an index to the list, where RemoveAt throws and changes nothing.
    // Position 99 becomes the end, and -5 the start.
    list.Move(0, 99);
    EXPECT_EQ(list, (EkList<int>{2, 3, 1}));
    EXPECT_EQ(list.Insert(-5, 7), 0);
    EXPECT_EQ(list.Insert(99, 8), 4);
}

TEST(EkList, NearestInASortedList) {
    // 15 lies midway between 10 and 20 and goes to the lower key. Values outside the range give
    // the first or last index, and an empty list gives -1.
    const EkList<int> keys{0, 10, 20};
    for (const auto& [key, index] : {std::pair{10, 1}, {15, 1}, {25, 2}, {-5, 0}})
        EXPECT_EQ(FindSortedNearest(keys, key, std::identity()), index) << key;
    EXPECT_EQ(FindSortedNearest(EkList<int>(), 1, std::identity()), -1);
}

TEST(EkExtensionTable, GrowsAndOwnsWhatItShould) {
    struct Counted : EkObject {
        explicit Counted(int& alive) : alive(alive) { ++alive; }
        ~Counted() override { --alive; }
        int& alive;
    };
    int alive = 0;
    // Declared outside the block so that it outlives the table, which must not delete it.
    Counted borrowed(alive);
    {
        EkExtensionTable table;
        for (uint32_t tag = 0; tag < 100; ++tag)
            table.Insert(tag, {EkTypedReference::Owned, new Counted(alive)});
        table.Insert(7, EkTypedReference(intptr_t(7)));
        table.Insert(8, {EkTypedReference::Borrowed, &borrowed});
        // 100 owned and one borrowed make 101. Inserting under tags 7 and 8 again destroys the
        // owned objects there, leaving 99. Removing tag 9 makes it 98, and the end of the table
        // frees the other 97.
        EXPECT_EQ(alive, 99);
        EXPECT_EQ(table.Find(7)->GetNumber(), 7);
        EXPECT_EQ(table.Find(8)->GetObject(), &borrowed);
        table.Remove(9);
        EXPECT_EQ(alive, 98);
        EXPECT_EQ(table.Find(9), nullptr);
    }
    EXPECT_EQ(alive, 1);
}
