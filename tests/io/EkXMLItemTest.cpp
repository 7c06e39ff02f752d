/*
 * Checks the XML reader and writer of EkXMLItem against exact texts, then the rules for copying
 * and walking its tree. Document reads a text that has to be valid, while Fault turns a failed
 * read into its message so that tables of broken texts can be compared. Many tests go both ways,
 * since what is written has to come back unchanged in either layout. EkException reports broken
 * documents, exceeded limits and names that cannot be written.
 */
#include "io/EkXMLItem.h"
#include "foundation/EkException.h"
#include "io/EkMemoryStream.h"

#include <gtest/gtest.h>

#include <string>

namespace {

EkXMLItem Document(std::string_view text) {
    EkXMLItem root;
    EXPECT_TRUE(root.LoadFromText(text)) << text;
    return root;
}

// The message of the failure that reading the document ends in; empty when it can be read.
std::string Fault(std::string_view text) {
    try {
        EkXMLItem().LoadFromText(text);
    } catch (const EkException& failure) {
        return failure.GetMessage().ToUTF8();
    }
    // Also reached when LoadFromText returns false without throwing, as it does for blank text, so
    // an empty result alone does not prove that there was an element.
    return {};
}

} // namespace

TEST(EkXMLItem, WritesAsOtherProgramsAndOldFilesExpect) {
    EkXMLItem settings(u"settings");
    settings.SetAttributeReal(u"gain", -0.5);
    // Long text is broken at a blank: the words up to "twelve" make 62 characters and stay on one
    // line, "thirteen" would make it 71 and moves to the next.
    settings.AppendSubItem(u"note").SetText(
        u"one two three four five six seven eight nine ten eleven twelve thirteen fourteen & \"fifteen\"");
    EXPECT_EQ(settings.WriteToText(), "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n"
                                      "<settings gain=\"-0.5\">\n"
                                      "\t<note>\n"
                                      "\t\tone two three four five six seven eight nine ten eleven twelve\n"
                                      "\t\tthirteen fourteen &amp; &quot;fifteen&quot;\n"
                                      "\t</note>\n"
                                      "</settings>\n");

    EkXMLItem root(u"a");
    root.AppendSubItem(u"b").AppendSubItem(u"c");
    root.AppendSubItem(u"d");
    // Here Compact breaks the line only after the root's direct children and after the root
    // itself; c stays on the line of its parent b.
    EXPECT_EQ(root.WriteToText(EkXMLLayout::Compact), "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n"
                                                      "<a><b><c/></b>\n"
                                                      "<d/>\n"
                                                      "</a>\n");
}

TEST(EkXMLItem, AttributesAreSortedAndUnique) {
    EkXMLItem item(u"a");
    // Order ignores case, and the underscore comes before letters, as it does when lower-case
    // codes are compared (95 before 97). GAIN finds the existing gain, whose spelling stays.
    for (const char16_t* name : {u"Version", u"gain", u"BandA", u"Band_1", u"GAIN"})
        item.SetAttribute(name, u"1");
    EXPECT_EQ(item.WriteToText(), "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n<a Band_1=\"1\" BandA=\"1\" "
                                  "gain=\"1\" Version=\"1\"/>\n");
    const EkXMLItem read = Document("<a Version=1 gain=2 BandA='3' Band_1=\"4\"/>");
    EXPECT_EQ(read.GetAttributes().begin()->name, u"Band_1");
    EXPECT_EQ(read.GetAttributeOrDefault(u"VERSION"), u"1");
    // When a document repeats an attribute, the last one wins with both its spelling and its
    // value, unlike SetAttribute above, which keeps the first spelling.
    EXPECT_EQ(Document("<a x=1 b=2 X=3/>").WriteToText(EkXMLLayout::Compact),
              "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n<a b=\"2\" X=\"3\"/>\n");
}

TEST(EkXMLItem, TextsAndValuesComeBack) {
    EkXMLItem item(u"a");
    // The text holds a literal "&lt;", which comes back only if its ampersand is escaped, and a
    // character that takes two UTF-16 units. The value has blanks at both ends, doubled blanks, a
    // tab and a line break, all of which would be lost if written as they are.
    const EkString text = u"&lt; is \"<\" & 'é' \U0001F600\nend", value = u" two  blanks\tand\na line ";
    item.SetText(text);
    item.SetAttribute(u"x", value);
    for (const EkXMLLayout layout : {EkXMLLayout::Indented, EkXMLLayout::Compact}) {
        const EkXMLItem read = Document(item.WriteToText(layout));
        EXPECT_EQ(read.GetText(), text);
        EXPECT_EQ(read.GetAttributeOrDefault(u"x"), value);
    }
}

TEST(EkXMLItem, ReadsWhatOthersWrite) {
    const EkXMLItem item =
        Document("\xEF\xBB\xBF<?xml version='1.0' encoding='utf-8'?>\r\n"
                 "<!DOCTYPE a>\r\n<!-- <b> -->\r\n"
                 "<a x = 'it is \"quoted\"' y=\"bro\r\nken\">  one\r\n  <b/> two<![CDATA[ &lt;  3 ]]></a>"
                 "<ignored>");
    // Runs of blanks and line breaks shrink to one blank, also across the pieces around b, and are
    // dropped at the ends. The CDATA section follows the same rule, but its "&lt;" is not decoded.
    EXPECT_EQ(item.GetText(), u"one two &lt; 3");
    EXPECT_EQ(item.GetAttributeOrDefault(u"x"), u"it is \"quoted\"");
    // A raw line break within an attribute value is removed, not turned into a blank.
    EXPECT_EQ(item.GetAttributeOrDefault(u"y"), u"broken");
    // Reading stops at the end of the root, so the unclosed element behind it does no harm.
    EXPECT_EQ(item.GetItems().size(), 1u);

    // By number; what isn't one stays, and nothing is read twice.
    const EkXMLItem numbers = Document("<?xml encoding='US-ASCII'?><a x='W&#228;rm &#x1F50a;'>&#38;lt; "
                                       "&amp;#65; &#; &#1; &#xZ; &#99999999;</a>");
    EXPECT_EQ(numbers.GetAttributeOrDefault(u"x"), u"Wärm \U0001F50A");
    // "&#38;lt;" yields "&lt;" and is not decoded again to "<". A control character such as 1 and
    // a number above the Unicode maximum of 1114111 stay as they were written.
    EXPECT_EQ(numbers.GetText(), u"&lt; &#65; &#; &#1; &#xZ; &#99999999;");
}

TEST(EkXMLItem, OtherEncodingsHoldFromTheDeclaration) {
    const EkXMLItem item = Document("<?xml encoding=\"windows-1252\"?><a x=\"\x80\">\xE9</a>");
    // In windows-1252 the byte 80 is the euro sign and E9 is é.
    EXPECT_EQ(item.GetAttributeOrDefault(u"x") + item.GetText(), u"€é");
    EkMemoryStream stream;
    item.Write(stream, EkXMLLayout::Compact, u"ISO-8859-2");
    const std::string bytes(reinterpret_cast<const char*>(stream.GetBytes().data()),
                            stream.GetBytes().size());
    // ISO-8859-2 also has é at E9 but no euro sign, and a character that the encoding lacks is
    // left out.
    EXPECT_EQ(bytes, "<?xml version=\"1.0\" encoding=\"ISO-8859-2\"?>\n<a x=\"\">\xE9</a>\n");
    EXPECT_EQ(Fault("<?xml encoding=\"klingon\"?><a/>"), "No codec found for encoding klingon.");
}

TEST(EkXMLItem, RefusesBrokenDocuments) {
    const std::string invalid = "Invalid file contents. ";
    const std::pair<const char*, const char*> cases[] = {
        {"<a></b>", "Invalid closing element name."},
        {"</a>", "Invalid closing element name."},
        {"<a></a b>", "Invalid closing element syntax."},
        {"<", "No element name found."},
        {"<a/b>", "Invalid element finishing sequence."},
        {"<a =1>", "Special character found where attribute expected."},
        {"<a x>", "Invalid character found where attribute expected."},
        {"<a x=\"1>", "No ending delimiter found."},
        {"<a><!-- </a>", "No ending delimiter found."},
        {"<a><b></b>", "No ending delimiter found."},
    };
    for (const auto& [text, fault] : cases) EXPECT_EQ(Fault(text), invalid + fault) << text;
    EXPECT_EQ(Fault("words"), "Text outside of any element.");
    EXPECT_EQ(Fault("<?xml version=\"1.0\"?>"), "The XML does not contain any elements.");
    // Blank text is no failure: the result is false and nothing is thrown, while a lone
    // declaration above throws.
    EXPECT_FALSE(EkXMLItem().LoadFromText(" \n"));
}

TEST(EkXMLItem, LimitsWhatADocumentMayCost) {
    const auto nested = [](int depth) {
        std::string text;
        for (int i = 0; i < depth; ++i) text += "<a>";
        for (int i = 0; i < depth; ++i) text += "</a>";
        return text;
    };
    // 256 levels are the default limit; the next one is refused with a message that has no detail
    // behind the prefix.
    EXPECT_EQ(Fault(nested(256)), "");
    EXPECT_EQ(Fault(nested(257)), "Invalid file contents. ");
    const std::string text = "<a x=1 y=2><b z=3/></a>";
    // Exactly what the text needs: its length in bytes, the 2 elements a and b, the 3 attributes
    // x, y and z, and 2 levels. Each round of the loop below lowers one of the four by one.
    const EkXMLLimits exact{int64_t(text.size()), 2, 3, 2};
    EXPECT_TRUE(EkXMLItem().LoadFromText(text, exact));
    for (int i = 0; i < 4; ++i) {
        const EkXMLLimits less{exact.bytes - (i == 0), exact.elements - (i == 1), exact.attributes - (i == 2),
                               exact.depth - (i == 3)};
        EXPECT_THROW(EkXMLItem().LoadFromText(text, less), EkException) << i;
        EkMemoryStream compressed;
        Document(text).SaveCompressed(compressed);
        compressed.Seek(0);
        EXPECT_THROW(EkXMLItem().LoadCompressedOrPlain(compressed, less), EkException) << i;
    }
}

TEST(EkXMLItem, AFailedLoadLeavesAnEmptyItemWithItsName) {
    EkXMLItem item(u"settings");
    item.SetAttribute(u"x", u"1");
    // The root is never closed, so the failure comes only after b has been read. Neither b nor the
    // old attribute x may remain.
    EXPECT_THROW(item.LoadFromText("<a><b/>"), EkException);
    EXPECT_EQ(item.GetName(), u"settings");
    EXPECT_TRUE(item.GetAttributes().IsEmpty());
    EXPECT_TRUE(item.GetItems().empty());
}

TEST(EkXMLItem, RefusesNamesThatCannotBeReadBack) {
    for (const char16_t* name : {u"", u"a b", u"a=", u"a>b", u"?a", u"a\n"}) {
        EkXMLItem root(u"a");
        // AppendSubItem takes any name; only writing refuses it.
        root.AppendSubItem(name);
        EkMemoryStream stream;
        EXPECT_THROW(root.Write(stream), EkException) << EkString(name).ToUTF8();
        // The root's own name is valid, so names have to be checked before the first byte goes
        // out, or half a document would be left in the stream.
        EXPECT_EQ(stream.GetSize(), 0);
    }
}

TEST(EkXMLItem, CopiesFromAnywhereInItsOwnTree) {
    EkXMLItem root = Document("<a><b x=1><c><d/></c></b></a>");
    EkXMLItem& b = root.GetRequiredSubItem(u"b");
    // The source contains the target. c gets a copy of b as it was before and keeps its own d,
    // hence 2 items; copying while the tree grows would never end.
    b.GetRequiredSubItem(u"c").CopyItemsFrom(root);
    EXPECT_EQ(b.GetItems()[0]->GetItems().size(), 2u);
    // The source is now a child of the target, so it has to be copied before root gives up its old
    // children. b is not used after this.
    root.Copy(b);
    EXPECT_EQ(root.GetName(), u"b");
    EXPECT_EQ(root.GetAttributeOrDefault(u"x"), u"1");
    EXPECT_EQ(root.GetItems()[0]->GetParent(), &root);
}

TEST(EkTreeWalker, GoesOnAfterADeletedItem) {
    EkXMLItem root = Document("<r><a><a1/><a2><x/></a2><a3/></a><b/></r>");
    std::string seen;
    for (EkTreeWalker walker(root); EkXMLItem* item = walker.Next();) {
        seen += item->GetName().ToUTF8() + " ";
        // Both comparisons come first because item is gone after DeleteCurrent. The x below a2
        // goes with it and is not visited; the walk continues with a3.
        if (item->GetName() == u"a1" || item->GetName() == u"a2") walker.DeleteCurrent();
    }
    EXPECT_EQ(seen, "a a1 a2 a3 b ");
    EXPECT_EQ(root.GetItems()[0]->GetItems().size(), 1u);
}
