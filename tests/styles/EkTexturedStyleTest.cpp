/*
 * Checks what the textured style paints, how legible text on it is, how it takes damaged or odd
 * files, and how captions behave under it. The fixture puts a style from the built resource bundle
 * on a window of the stub window system, and the samples are children of that window. They are
 * painted into bitmaps, which are compared pixel by pixel or measured at one point. The test of
 * captions clicks by window coordinates and pumps after each click, so that the reaction has come
 * before it is checked.
 */
#include "styles/EkTexturedStyle.h"
#include "foundation/EkException.h"
#include "graphics/EkDrawer.h"
#include "gui/ControlLook.h"
#include "gui/EkCaptionButton.h"
#include "gui/EkLayoutSide.h"
#include "gui/EkPanel.h"
#include "gui/EkWindow.h"
#include "io/EkFile.h"
#include "io/EkMemoryStream.h"
#include "io/EkResourceSet.h"
#include "support/Folders.h"
#include "support/StubWindowSystem.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

// Loaded at the first call and kept until the program ends, because the styles get a pointer to
// it.
const EkResourceSet& GetBundle() {
    static const std::unique_ptr<EkResourceSet> bundle = [] {
        auto loaded = std::make_unique<EkResourceSet>();
        loaded->LoadFromFile(EkFile::FromNative(BUILD_FOLDER "/resources.ekrf"));
        return loaded;
    }();
    return *bundle;
}

// Any kind of control in any state.
class Sample : public EkControl {
  public:
    // The sizes follow the kind, and all of them fit into the cells of 156 by 64 in the picture of
    // all kinds: a Rotator is 56 by 60, a VerticalScrollBar 12 by 60.
    Sample(EkControl& parent, EkControlType type, uint8_t state) : EkControl(&parent), state(state) {
        SetControlType(type);
        size = {150, 44};
        const bool isTall = type == EkControlType::Rotator || type == EkControlType::VerticalScrollBar;
        if (isTall) size = {type == EkControlType::Rotator ? 56 : 12, 60};
        if (type == EkControlType::HorizontalScrollBar) size = {150, 12};
        if (type == EkControlType::Tracker || type == EkControlType::ProgressBar) size.y = 22;
    }
    uint8_t GetDrawState() const override { return state; }
    PaintedValues GetPaintedValues() const override {
        return {.from = 0.2,
                .to = 0.7,
                .hasValueButton = true,
                .check = EkCheckBoxState::On,
                .thumbStart = 8,
                .thumbEnd = 39};
    }

  private:
    const uint8_t state;
};

// Each channel is made linear before it is weighted. The weights add up to 1, so white gives 1 and
// black 0.
double GetLuminance(EkColor color) {
    const auto linear = [](int channel) {
        const double level = channel / 255.;
        return level <= 0.04045 ? level / 12.92 : std::pow((level + 0.055) / 1.055, 2.4);
    };
    return 0.2126 * linear(color.red) + 0.7152 * linear(color.green) + 0.0722 * linear(color.blue);
}
// As accessibility guidelines define it, 1 to 21.
double GetContrast(EkColor a, EkColor b) {
    // The 0.05 keeps black from dividing by zero: white on black gives 1.05 / 0.05 = 21. The
    // larger of ratio and inverse is taken, so the order of the colours doesn't matter.
    const double ratio = (GetLuminance(a) + 0.05) / (GetLuminance(b) + 0.05);
    return std::max(ratio, 1 / ratio);
}

constexpr uint8_t enabled = DrawerStyle::Enabled;

struct StyleTest : testing::Test {
    StyleTest() { window.SetStyle(&style); }
    static void TearDownTestSuite() { EkWindows::Get().Close(); }

    // The window needs the window system and the style, so it is declared last and destroyed
    // first.
    StubWindowSystem& user = StubWindowSystem::Open();
    EkTexturedStyle style{{&GetBundle(), {}, {}}};
    EkWindow window{nullptr, {}, {}};
};

} // namespace

// The picture was looked at. When the look is meant to change, run with NEW_PICTURES=1 and look again.
TEST_F(StyleTest, PaintsAllKindsInAllStates) {
    // 16 states are all combinations of the four lowest bits. The number of kinds relies on
    // MenuBar being the last of them, and a new kind changes the sheet's height, so the picture
    // has to be made anew.
    constexpr int cellWidth = 156, cellHeight = 64, states = 16, kinds = int(EkControlType::MenuBar) + 1;
    EkBitmap sheet(states * cellWidth, kinds * cellHeight);
    sheet.Fill(0xFF1B1B18);
    for (int kind = 0; kind < kinds; ++kind)
        for (int state = 0; state < states; ++state) {
            // Kinds go down and states across: kind 2 in state 3 stands at 468, 128.
            Sample sample(window, EkControlType(kind), uint8_t(state));
            ControlLook look(sample);
            EkDrawer drawer(
                sheet, EkRect::FromSize(state * cellWidth, kind * cellHeight, cellWidth, cellHeight), &look);
            style.PaintControl(sample, drawer);
        }
    const EkString path = EkFile::FromNative(PROJECT_FOLDER "/tests/styles/AllKinds.png");
    // Saved before the file is loaded, so a run that makes a new picture compares it with itself.
    if (std::getenv("NEW_PICTURES")) sheet.SavePNGFile(path);
    EkBitmap expected;
    expected.LoadPNGFile(path);
    ASSERT_EQ(expected.GetArea(), sheet.GetArea());
    EXPECT_TRUE(std::ranges::equal(expected.GetPixels(), sheet.GetPixels()));
}

// Text on what controls paint below it, with the maker's colours and with any others.
TEST_F(StyleTest, IsLegible) {
    // Paints each kind, reads the pixel at 100, 10, fills that spot with the text colour and reads
    // it again, so a translucent colour is measured as it shows. Returns the worst contrast,
    // starting from 21, the greatest there is.
    const auto measure = [&](uint8_t state) {
        double least = 21;
        for (const EkControlType type :
             {EkControlType::Window, EkControlType::Panel, EkControlType::Button, EkControlType::Edit,
              EkControlType::ListBox, EkControlType::Menu, EkControlType::MenuBar, EkControlType::Tracker}) {
            Sample sample(window, type, state);
            EkBitmap picture(150, 44);
            picture.Fill(0xFF252525);
            ControlLook look(sample);
            EkDrawer drawer(picture, &look);
            style.PaintControl(sample, drawer);
            const EkPoint middle{100, 10};
            const EkColor below = picture.GetPixel(middle);
            drawer.FillRectangle({100, 10, 100, 10}, style.GetStateColor(EkStdColor::Text, &sample, state));
            least = std::min(least, GetContrast(below, picture.GetPixel(middle)));
        }
        return least;
    };
    EXPECT_GE(measure(enabled), 4.5);
    EXPECT_GE(measure(enabled | DrawerStyle::Highlighted), 4.5);
    // Without the Enabled bit, where text may be fainter.
    EXPECT_GE(measure(0), 2);
    for (const EkColor color :
         {0xFFFFFFFF, 0xFF000000, 0xFFFF0000, 0xFF00FF00, 0xFF0000FF, 0xFFFFFF00, 0xFF00FFFF}) {
        // All four are the same, so the text can't rely on a difference between them.
        style.SetMainColors({color, color, color, color});
        EXPECT_GE(measure(enabled), 3) << std::hex << color.GetValue();
        EXPECT_GE(measure(enabled | DrawerStyle::Pressed), 3) << std::hex << color.GetValue();
    }
}

TEST_F(StyleTest, KeepsItsLookWhenAnotherIsDamaged) {
    const TemporaryFolder folder;
    EkResourceSet whole;
    whole.Load(GetBundle().GetResource(u"ekstyle").GetStream());
    // Hides the fixture's style. This one also gets the temporary folder, which the end of the
    // test needs.
    EkTexturedStyle style({&GetBundle(), {}, {EkFile::FromNative(folder.path().string())}});
    const EkColor before = style.GetMainColors()[1];
    for (const char16_t* const part : {u"defaultcontrolsizes",
                                       u"minimalcontrolsizes",
                                       u"fonts",
                                       u"window",
                                       u"panel",
                                       u"control",
                                       u"edit",
                                       u"menu",
                                       u"button",
                                       u"captionbutton",
                                       u"checkbox",
                                       u"tracker",
                                       u"progressbar",
                                       u"hscrollbar",
                                       u"vscrollbar",
                                       u"tabset",
                                       u"menubar",
                                       u"controlcheckbox",
                                       u"listcontrol",
                                       u"treecontrol",
                                       u"splitter"}) {
        EkMemoryStream stream;
        // One part is taken out, the rest saved and the part put back, so in each round exactly
        // one is missing. It comes back at the end, so the order of the parts changes from round
        // to round.
        const std::unique_ptr<EkXMLItem> taken = whole.GetManifest().GetRequiredSubItem(part).Detach();
        whole.Save(stream);
        whole.GetManifest().AppendSubItem(EkString(part)).Copy(*taken);
        stream.Seek(0);
        try {
            style.LoadResources(stream);
            ADD_FAILURE() << "Loads without " << EkString(part).ToUTF8();
        } catch (const EkException& failure) {
            EXPECT_NE(failure.GetMessage().ToUTF8().find(EkString(part).ToUTF8()), std::string::npos);
        }
        // A refused file must leave nothing of itself behind.
        EXPECT_EQ(style.GetMainColors()[1], before);
    }
    // At the start a damaged one counts as missing; later it is refused.
    EkXMLItem configuration(u"StyleConfiguration");
    configuration.SetAttribute(u"Style", u"Damaged");
    // Seven bytes that are no resource set, under the name that the configuration asks for.
    EkFile::Replace(EkFile::FromNative((folder.path() / "Damaged.ekrf").string()),
                    [](EkStream& file) { file.Write("damaged", 7); });
    const EkString file = EkFile::FromNative((folder.path() / "Style.cfg").string());
    configuration.SaveToFile(file);
    EXPECT_THROW(style.LoadConfiguration(configuration), EkException);
    EXPECT_EQ(
        EkTexturedStyle({&GetBundle(), {}, {EkFile::FromNative(folder.path().string())}}, file).GetName(),
        u"Default");
}

TEST_F(StyleTest, LeavesAUsableWindowWhateverItsFileSays) {
    // 0 and nan count as 1, and the others are held between 0.8 and 2: 1e9 becomes 2 and -3
    // becomes 0.8, while 1.25 stays.
    const struct {
        const char16_t* factor;
        double used;
    } cases[] = {{u"0", 1}, {u"nan", 1}, {u"1e9", 2}, {u"-3", 0.8}, {u"1.25", 1.25}};
    for (const auto& [factor, used] : cases) {
        EkXMLItem configuration;
        // A name that leads to another folder isn't taken: what is stored again is Default.
        configuration.SetAttribute(u"Style", u"../x");
        configuration.SetAttribute(u"ResizeX", EkString(factor));
        style.LoadConfiguration(configuration);
        EXPECT_EQ(style.GetScaleX(), used);
        EkXMLItem stored;
        style.StoreConfiguration(stored);
        EXPECT_EQ(stored.GetAttributeOrDefault(u"Style"), u"Default");
    }
}

TEST_F(StyleTest, CaptionsHaveTheirButtons) {
    auto* const panel = new EkPanel(&window, u"panel");
    (new EkLayoutVertical(&window))->AddControl(*panel);
    panel->minimalClientSize = {300, 100};
    panel->SetCaption(u"Panel", EkCaptionType::Normal);
    panel->SetHelp(u"About it");
    panel->collapsable = true;
    int clicks = 0;
    for (const char16_t* const id : {u"first", u"second"}) {
        panel->AddCaptionButton(std::make_unique<EkCaptionButton>(
            EkString(id), EkContentDataRef::ConstructImage(EkStdIcon::Save)));
        panel->captionButtons.back()->OnClick.AddHandler(
            window, [&](EkOnItemParams<EkCaptionButton*>&) { ++clicks; });
    }
    window.SetCaption(u"Window", EkCaptionType::Normal);
    window.Show();
    EkWindows::Get().Pump();
    const auto getButtons = [](EkControl& control) { // from the right
        std::vector<const EkControl*> shown;
        for (const EkControl* const row : control.GetChildren())
            if (row->GetId() == u"CaptionPanel")
                for (const EkControl* const button : row->GetChildren())
                    if (button->IsVisible()) shown.push_back(button);
        std::ranges::sort(shown, std::greater(),
                          [](const EkControl* button) { return button->windowPosition.x; });
        std::string ids;
        for (const EkControl* const button : shown) ids += button->GetId().ToUTF8() + " ";
        return ids;
    };
    EXPECT_EQ(getButtons(window), "Close Minimize Help ");
    // The added buttons are shown under ids by their index, so `first` is Button0, the leftmost.
    EXPECT_EQ(getButtons(*panel), "Collapse Help Button1 Button0 ");

    const auto click = [&](EkPoint at) {
        // `at` counts from the window's corner, the mouse from the screen's.
        user.MoveTo(window.position + at);
        user.Press(WindowInput::Left);
        user.Release(WindowInput::Left);
        EkWindows::Get().Pump();
    };
    const EkPoint button = panel->captionButtons[0]->shownBy->windowPosition + EkPoint{5, 5};
    // Two clicks on a button count as two and leave the panel open, while two on the caption
    // itself collapse it.
    click(button);
    click(button);
    EXPECT_EQ(clicks, 2);
    EXPECT_FALSE(panel->IsCollapsed());
    const EkPoint caption = panel->windowPosition + EkPoint{30, 10};
    click(caption);
    click(caption);
    EXPECT_TRUE(panel->IsCollapsed());

    const EkPoint before = window.position;
    user.MoveTo(before + EkPoint{30, 10});
    user.Press(WindowInput::Left);
    // The mouse goes by 20, 15 while it holds the caption, and the window has to go by the same.
    user.MoveTo(before + EkPoint{50, 25});
    user.Release(WindowInput::Left);
    EXPECT_EQ(window.position, before + EkPoint(20, 15));

    panel->ClearCaptionButtons();
    panel->Refresh();
    EXPECT_EQ(getButtons(*panel), "Collapse Help ");
}
