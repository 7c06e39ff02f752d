/*
 * Builds help pages for the controls of a small editor, turns help markup into HTML and writes a
 * whole documentation to disk. The tests check which control a page is about, that faulty markup
 * in one text doesn't reach the rest, and that writing again leaves foreign files alone. The
 * fixture's slider and panel belong to the editor window, so help set on them lives until the test
 * ends.
 */
#include "controls/EkTracker.h"
#include "controls/help/HelpPage.h"
#include "controls/help/HelpToHTML.h"
#include "controls/help/ShowHelp.h"
#include "controls/help/WriteDocumentation.h"
#include "gui/EkLayoutSide.h"
#include "gui/EkPanel.h"
#include "io/EkFile.h"
#include "richtext/EkSTML.h"
#include "support/Folders.h"
#include "support/StubWindowSystem.h"

#include <gtest/gtest.h>

#include <fstream>
#include <set>

namespace {

struct HelpTest : testing::Test {
    HelpTest() {
        auto* const column = new EkLayoutVertical(&editor);
        // The id looks like a path that leads upwards; the files written for this slider must
        // still lie inside the documentation's folder.
        column->AddControl(*(slider = new EkTracker(&editor, u"in/../out")));
        column->AddControl(*(plain = new EkPanel(&editor, u"plain")));
        plain->minimalClientSize = {40, 40};
    }
    static void TearDownTestSuite() { EkWindows::Get().Close(); }

    int GetHeight(EkSTML& page) {
        // The width is fixed, so two heights differ by their content alone.
        return page.ComputeHeightForWidth(EkContentData(), EkDrawer(nullptr), 400, nullptr);
    }

    StubWindowSystem& user = StubWindowSystem::Open();
    EkWindow editor{nullptr, u"Harvonel Brantel", u"Brantel"};
    EkTracker* slider;
    EkPanel* plain;
};

std::set<std::string> List(const std::filesystem::path& folder) {
    std::set<std::string> names;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        names.insert(std::filesystem::relative(entry.path(), folder).string());
    return names;
}

} // namespace

TEST_F(HelpTest, SaysWhatThereIsToSay) {
    EXPECT_FALSE(MakeHelpPage(*plain).document) << "nothing";
    EXPECT_TRUE(MakeHelpPage(*slider).document) << "how sliders are used";

    plain->useParentHelp = true;
    // The panel now refers to what holds it, but the editor has no help yet, so there is still no
    // page.
    EXPECT_FALSE(MakeHelpPage(*plain).document);
    editor.SetHelp(u"<name>Brantel</name> limits.");
    EXPECT_TRUE(MakeHelpPage(*plain).document) << "what holds it";
    EXPECT_EQ(MakeHelpPage(*plain).subject, &editor);
}

// A macro's text comes with presets.
TEST_F(HelpTest, ATextChangesNothingBelowIt) {
    // Puts the text on the slider but measures the editor's page, which shows it among others.
    // Stray closing tags or a new meaning for "name" and "p" would change the height if they
    // reached the texts behind.
    const auto getHeight = [&](const EkString& info) {
        slider->SetHelp(info);
        return GetHeight(*MakeHelpPage(editor).document);
    };
    plain->SetHelp(u"A panel.");
    const int usual = getHeight(u"text");
    EXPECT_EQ(getHeight(u"<normal><l4></l4>text<tr>"), usual);
    EXPECT_EQ(getHeight(u"text<tagset name=name><p><p></tagset><tagset name=p><p><l4></tagset>"), usual);
    EXPECT_EQ(getHeight(u"5 <b"), usual) << "no markup";
}

TEST_F(HelpTest, HTMLHoldsOnlyKnownTags) {
    // Unknown tags go but their text stays, and attributes are dropped. The i closed too late is
    // closed before its b, and the open l1 is closed at the end.
    EXPECT_EQ(HelpToHTML(
                  u"<name><img icon=save> A</name> & <SCRIPT src=x>b</SCRIPT><b onclick=x>c<i>d</b></i><l1>e",
                  u"the"),
              u"<span class=\"name\">the A</span> &amp; b<b>c<i>d</i></b><h2>e</h2>");
    EXPECT_EQ(HelpToHTML(u"5 <b & \"6\""), u"5 &lt;b &amp; &quot;6&quot;");
    // The loudspeaker takes two UTF-16 units but must become one number.
    EXPECT_EQ(ToASCIIHTML(u"Wärm 🔊"), "W&#228;rm &#128266;");
}

TEST_F(HelpTest, DocumentationReplacesOnlyWhatIsItsOwn) {
    const TemporaryFolder home;
    const std::filesystem::path folder = home.path();
    const EkString page = EkString::FromUTF8((folder / "page.htm").string());
    const HelpSurroundings surroundings{
        u"Harvonel Brantel", {}, [](std::u16string_view) { return EkString(); }};
    editor.SetHelp(u"<name>Brantel</name> limits.");
    slider->SetHelp(u"<name>Gain</name> <script>alert(1)</script>");
    editor.Show();
    user.Pass(100);
    const auto write = [&] {
        WriteDocumentation(editor, page, surroundings);
        return List(folder);
    };
    const std::set<std::string> first = write();
    EXPECT_EQ(first.size(), 6u) << "page, two folders, editor, slider, kind of slider";
    // Writing again replaces the earlier files under the same names, so nothing piles up.
    EXPECT_EQ(write(), first);

    std::ofstream(folder / "images" / "notes.txt") << "mine";
    const std::set<std::string> second = write();
    EXPECT_TRUE(second.contains("images/notes.txt"));
    // First 6 entries and the note make 7. More than that means that new pictures went elsewhere,
    // while the folder with the foreign file was left as it was.
    EXPECT_GT(second.size(), first.size() + 1) << "the pictures beside it stay, too";
}
