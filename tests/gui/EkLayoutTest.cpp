/*
 * Loads layouts from XML, gives the root a size and compares where the controls end up. The
 * fixture opens the stub window system and registers the controls before any XML is read. Load
 * builds and measures a root, SetSize shares out the room, and Describe turns the places of the
 * children into one line of text. The roots live in the test bodies, so they are gone before the
 * fixture closes the windows and drops the style they point to.
 */
#include "gui/EkControlContent.h"
#include "gui/EkLayoutGrid.h"
#include "gui/EkLayoutSwitch.h"
#include "gui/EkXmlLoaderRegistry.h"
#include "gui/PlainStyle.h"
#include "io/EkXMLItem.h"
#include "support/StubWindowSystem.h"
#include "support/Texts.h"

#include <gtest/gtest.h>

// In a window without borders: spacing is 4, and nothing has borders.

namespace {

class EkLayoutTest : public testing::Test {
  protected:
    EkLayoutTest() {
        StubWindowSystem::Open();
        RegisterGuiControls();
    }
    ~EkLayoutTest() override { EkWindows::Get().Close(); }

    // A root with this inside, as large as it needs.
    std::unique_ptr<EkWindow> Load(const std::string& contents) {
        auto root = std::make_unique<EkWindow>(nullptr, EkString(), EkString());
        root->SetControlType(EkControlType::Control);
        root->SetCaptionType(EkCaptionType::None);
        // Set before loading, so that the layout is already measured with its spacing. Only the
        // address is kept, so style must outlive the root.
        root->GetWindow().style = &style;
        EkXMLItem element;
        element.LoadFromText("<control>" + contents + "</control>");
        root->LoadFromXML(element);
        root->PrepareWindowLayout();
        return root;
    }

    PlainStyle style{0};
};

// Searches depth first, beginning with the control itself, and returns null for an unknown id.
// Several callers dereference the result at once, so the id must be in their XML.
EkControl* Find(EkControl& control, const EkString& id) {
    if (control.GetId() == id) return &control;
    for (EkControl* const child : control.GetChildren())
        if (EkControl* const found = Find(*child, id)) return found;
    return nullptr;
}

// "a 0,0 50x24, b 54,0 112x24"
std::string Describe(const EkControl& parent) {
    std::string text;
    // Lists direct children only, in their order, with places relative to the parent. Controls
    // written inside a top or grid element appear as well, because layouts are not controls and
    // add no level.
    for (const EkControl* const child : parent.GetChildren()) {
        const EkPoint at = child->position, size = child->GetShownSize();
        text += (text.empty() ? "" : ", ") + child->GetId().ToUTF8() + " " + std::to_string(at.x) + "," +
                std::to_string(at.y) + " " + std::to_string(size.x) + "x" + std::to_string(size.y);
    }
    return text;
}

} // namespace

TEST_F(EkLayoutTest, ArrangesAPanel) {
    const auto panel = Load(R"(
 <top><control id="a" minclientsizex="50" minclientsizey="20" layoutratiox="0"/><control id="b" minclientsizex="30" minclientsizey="24" space="6"/><control id="c" minclientsizex="30" minclientsizey="24" layoutratiox="200"/></top>
 <left><control id="d" minclientsizex="60" minclientsizey="20" layoutratioy="0" layoutborderx="2"/><control id="e" minclientsizey="10"/></left>
 <grid columns="3"><control id="f" minclientsizex="40" minclientsizey="18" layoutratiox="0"/><control id="g" minclientsizex="50" minclientsizey="16"/><control id="h" minclientsizex="20" minclientsizey="16" layoutratiox="50"/><control id="i" minclientsizex="130" minclientsizey="12" layoutratiox="0" hspan="2"/><control id="j" minclientsizey="12"/></grid>
 <control id="k" clientlayout="1" minclientsizex="80" minclientsizey="40" layoutborderx="3" layoutbordery="3"/>)");
    // In height, 24 for the top row, 18 + 4 + 12 = 34 for the grid, 46 for k with its borders and
    // two gaps of 4 make 112.
    EXPECT_EQ(panel->minimalSize, EkPoint(302, 112));
    panel->SetSize({400, 300});
    // The space of 6 widens the gap after b to 10, so 400 - 50 - 4 - 10 = 336 is left, which b and
    // c share 1 to 2. The grid starts at 64 + 4 = 68, and its 332 - 40 - 8 = 284 makes two columns
    // of 142: the third counts with the ratio of j, not with the 50 of h. i keeps its 130, though
    // its two columns offer 186. k fills the rest inside its borders of 3.
    EXPECT_EQ(Describe(*panel), "a 0,0 50x24, b 54,0 112x24, c 176,0 224x24, d 2,28 60x20, e 0,52 64x248, "
                                "f 68,28 40x18, g 112,28 142x18, h 258,28 142x18, i 68,50 130x12, "
                                "j 258,50 142x12, k 71,69 326x228");
}

// What remains is shared without a rest, and what is not given away goes to the next layout.
TEST_F(EkLayoutTest, SharesTheRoom) {
    // All boxes are 100 x 80. Three equal shares of 100 - 8 = 92 are 30, 31 and 31, and 1 to 3
    // splits 96 into 24 and 72. A layoutspace of -3 makes the gap 1, so 80 - 8 - 2 = 70 gives two
    // rows of 35. Over two rows, a is 10 + 4 + 12 = 26 high. With columns grouped in twos, c gets
    // the 10 of a, and b and d share 100 - 20 - 12 = 68.
    const struct {
        const char *what, *contents, *places;
    } cases[] = {
        {"truncated shares",
         "<top><control id='a' minclientsizey='5'/><control id='b'/><control id='c'/></top>",
         "a 0,0 30x5, b 34,0 31x5, c 69,0 31x5"},
        {"proportions",
         "<top><control id='a' layoutratiox='1'/><control id='b' layoutratiox='3' minclientsizey='5'/></top>",
         "a 0,0 24x5, b 28,0 72x5"},
        {"a ratio below 0 keeps the size",
         "<left><control id='a' layoutratioy='-100' minclientsizex='9' minclientsizey='7'/>"
         "<control id='b' minclientsizex='9'/></left>",
         "a 0,0 9x7, b 0,11 9x69"},
        {"right and bottom",
         "<right><control id='a' minclientsizex='10'/></right><bottom><control id='b' "
         "minclientsizey='8'/></bottom>"
         "<control id='c' clientlayout='1'/>",
         "a 90,0 10x80, b 0,72 86x8, c 0,0 86x68"},
        {"a client layout leaves nothing",
         "<horizontal><control id='a'/></horizontal><top><control id='b' "
         "minclientsizey='9' layoutratiox='100'/></top>",
         "a 0,0 100x80, b 0,0 0x9"},
        {"collapsed in a column",
         "<left><control id='a' captiontype='small' collapsable='1' collapsed='1' minclientsizex='9'/>"
         "<control id='b'/></left>",
         "a 0,0 9x21, b 0,25 9x55"},
        {"an empty column stretches",
         "<grid columns='3'><control id='a' layoutratiox='0' minclientsizex='10' "
         "minclientsizey='5'/><control id='b' minclientsizey='5'/></grid>",
         "a 0,0 10x5, b 14,0 82x5"},
        {"rows fill the height",
         "<grid columns='1' verticalfill='1' layoutspace='-3'><control id='a'/>"
         "<control id='b' layoutratioy='0' minclientsizey='8'/><control id='c'/></grid>",
         "a 0,0 100x35, b 0,36 100x8, c 0,45 100x35"},
        {"spans of rows",
         "<grid columns='2'><control id='a' vspan='2' layoutratiox='0' minclientsizex='20'/>"
         "<control id='b' minclientsizey='10'/><control id='c' layoutratiox='0' visible='0'/>"
         "<control id='d' minclientsizey='12'/></grid>",
         "a 0,0 20x26, b 24,0 76x10, c 0,14 0x12, d 24,14 76x12"},
        {"groups of columns",
         "<grid columns='4' columnspancount='2'><control id='a' layoutratiox='0' minclientsizex='10' "
         "minclientsizey='5'/>"
         "<control id='b'/><control id='c'/><control id='d'/></grid>",
         "a 0,0 10x5, b 14,0 34x5, c 52,0 10x5, d 66,0 34x5"},
        {"a frame",
         "<corner><control id='a' target='left' minclientsizex='16'/><control id='b' target='bottom' "
         "minclientsizey='6'/>"
         "<control id='c' target='corner2' minclientsizex='10' minclientsizey='4'/></corner>"
         "<control id='d' clientlayout='1'/>",
         "a 0,0 20x66, b 24,70 76x10, c 0,70 20x10, d 24,0 76x66"},
        {"margins", "<occupyborder x1='5' y1='3' x2='2'/><control id='a' clientlayout='1'/>", "a 5,3 93x74"},
    };
    // In the frame, the strips come out 4 above their minimum, 16 as 20 and 6 as 10, and a further
    // gap of 4 leaves 76 x 66 for d. Among the margins y2 is not given and counts like y1, so the
    // height is 80 - 3 - 3 = 74. Beside the empty third column b ends at 96, because the last gap
    // stays.
    for (const auto& [what, contents, places] : cases) {
        const auto root = Load(contents);
        // Clears the minimum that Load worked out, so that it cannot keep the root from being 100
        // x 80.
        root->minimalSize = {};
        root->SetSize({100, 80});
        EXPECT_EQ(Describe(*root), places) << what;
    }
}

// Text that breaks its lines gets the height that goes with its width, also with a border around it.
TEST_F(EkLayoutTest, MakesRoomForWrappedText) {
    const char* const cases[] = {
        "<bottom>%</bottom><control clientlayout='1'/>",
        "<left><control minclientsizex='90'/>%</left>",
        "<grid columns='2'><control layoutratiox='0' minclientsizex='20' "
        "minclientsizey='10'/><control/>%</grid>",
    };
    for (std::string contents : cases) {
        contents.replace(
            contents.find('%'), 1,
            "<multilinestatic id='text' plastic='1' layoutborderx='3' layoutbordery='5' hspan='2' "
            "text='Some words that need more than a single line'/>");
        const auto root = Load(contents);
        root->SetSize({root->minimalSize.x + 100, 300});
        EkControl& text = *Find(*root, u"text");
        EXPECT_GT(text.size.x, 80) << contents;
        // The height is asked for again with the width the text really got, so a height measured
        // for another width shows up here.
        EXPECT_GE(text.size.y, text.GetPlasticExtent(false, text.size.x)) << contents;
        EXPECT_GT(text.size.y, 2 * 17) << contents;
        EXPECT_LE(text.position.y + text.size.y, 300) << contents;
    }
}

// A message box is as wide as the screen for its height, however long the message is.
TEST_F(EkLayoutTest, GivesMessagesTheShapeOfTheScreen) {
    // 1600 x 1000 is the ratio of 1.6 expected below. It has to be set before Load, which sizes
    // the root.
    StubWindowSystem::Open().monitors = {{0, 0, 1599, 999}};
    std::string text;
    for (const int words : {50, 200, 1000}) {
        while (std::ranges::count(text, ' ') < words) text += "message ";
        const auto root =
            Load("<multilinestatic clientlayout='1' plasticadaptsize='1' text='" + text + "'/>");
        EXPECT_NEAR(double(root->size.x) / root->size.y, 1.6, 0.4) << words;
    }
}

// Controls may go at any time, and a new one never takes the place of another.
TEST_F(EkLayoutTest, ForgetsControlsThatAreGone) {
    const auto root =
        Load("<grid columns='2'><control id='a' minclientsizey='9'/><control id='b'/>"
             "<control id='c' minclientsizey='9'/></grid>"
             "<corner><control id='d' target='corner3' minclientsizex='9' minclientsizey='9'/></corner>");
    // c stands alone in the second row of the grid, so that row has to go with it, and d is the
    // only control of its corner layout.
    for (const EkString& id : {EkString(u"c"), EkString(u"d")}) delete Find(*root, id);
    auto& grid = dynamic_cast<EkLayoutGrid&>(*root->layouts[0]);
    EXPECT_EQ(grid.GetRowCount(), 1);
    for (const EkString& id : {EkString(u"e"), EkString(u"f")}) {
        auto* const added = new EkControl(root.get(), id);
        added->minimalClientSize.y = 9;
        grid.AddControl(*added);
    }
    root->RecomputeMinimalSize();
    root->SetSize({104, 50});
    // e and f make a new second row: 104 - 4 gives two columns of 50, and the row starts at 9 + 4
    // = 13.
    EXPECT_EQ(Describe(*root), "a 0,0 50x9, b 54,0 50x9, e 0,13 50x9, f 54,13 50x9");
    grid.SetColumnCount(1);
    EXPECT_EQ(grid.GetItems().GetCount(), 2);
}

TEST_F(EkLayoutTest, ShowsOnePageAtATime) {
    const auto root = Load("<overlay><control id='a' minclientsizex='30' minclientsizey='10'/>"
                           "<control id='b' minclientsizex='20' minclientsizey='40'/></overlay>");
    // The width of 30 comes from a and the height of 40 from b.
    EXPECT_EQ(root->minimalSize, EkPoint(30, 40)) << "room for each of them";
    auto& pages = dynamic_cast<EkLayoutSwitch&>(*root->layouts[0]);
    EkControl &a = *Find(*root, u"a"), &b = *Find(*root, u"b");
    pages.ShowOnly(&b);
    EXPECT_FALSE(a.IsVisible());
    // The page gets the whole room, though b itself asks for a width of only 20.
    EXPECT_EQ(b.size, EkPoint(30, 40));
    pages.ShowOnly(nullptr);
    EXPECT_FALSE(b.IsVisible());
}
