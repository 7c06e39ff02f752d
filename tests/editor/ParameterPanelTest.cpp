/*
 * Builds parameter panels from five records and checks where their controls land, which kind they
 * are and how they follow the records. A test changes the records or the module's flags, calls
 * Build, and compares the text that Read makes of the control positions. Each record has an id of
 * one letter, which is how Read tells its control from the panel's other ones. Changes to places,
 * groups or flags are made before Build, while values and the enabled state are also passed to a
 * panel that already stands.
 */
#include "LimiterEditor.h"
#include "controls/EkSelector.h"
#include "controls/EkSwitcher.h"
#include "editor/EkPluginParameters.h"
#include "support/TestModule.h"

// What records ask for that the product's own modules don't need.

namespace {

using Record = EkPluginParameter;

struct ParameterPanelTest : LimiterEditor {
    ParameterPanelTest() {
        constexpr EkString ids[] = {u"a", u"b", u"c", u"d", u"e"};
        for (size_t i = 0; i < std::size(ids); ++i)
            DefineRealParameter(records[i], u"Value", ids[i], {}, 0, 1, 0);
        module.GetInfo().parameters = records;
    }

    // Replaces the window of an earlier call, so don't go on using a panel or control from before.
    EkPluginParameters& Build(bool scrolls = false) {
        window = std::make_unique<EkWindow>(nullptr, EkString(u"window"), EkString());
        auto* const panel = new EkPluginParameters(window.get(), u"panel", bindings, EkEditorMode::Buttons,
                                                   false, false, scrolls);
        window->SetClientControl(panel);
        panel->SetPlugin(module);
        window->PrepareWindowLayout();
        return *panel;
    }
    // The records' controls as they are read: "a b/c" is one below two.
    static std::string Read(EkControl& panel) {
        // Sorted by y and then x, which is reading order. Two controls at the same point would
        // count as one.
        std::map<std::pair<int, int>, std::string> places;
        const std::function<void(EkControl&)> collect = [&](EkControl& parent) {
            for (EkControl* const child : parent.GetChildren()) {
                const EkPoint at = child->windowPosition;
                if (child->GetId().GetLength() == 1) places[{at.y, at.x}] = child->GetId().ToUTF8();
                collect(*child);
            }
        };
        collect(panel);
        std::string text;
        int row = -1;
        for (const auto& [place, id] : places) {
            // An equal y continues the row with a space, another y starts a new one with a slash.
            // Controls at (0,0), (0,20) and (50,20) give "a/b c".
            if (!text.empty()) text += place.first == row ? " " : "/";
            text += id;
            row = place.first;
        }
        return text;
    }
    std::string BuildAndRead() { return Read(Build()); }

    static constexpr size_t buttons = size_t(EkEditorMode::Buttons);
    // The order of these members matters: the window is destroyed first, then the bindings and the
    // module, and last the records they refer to.
    Record records[5];
    EkPluginHost module{std::make_unique<TestModule>()};
    ParameterBindings bindings{host.plugin};
    std::unique_ptr<EkWindow> window;
};

} // namespace

TEST_F(ParameterPanelTest, RecordsChooseTheirPlaces) {
    EXPECT_EQ(BuildAndRead(), "a/b/c/d/e");
    // Three columns from this record on: c, d and e share a row, while a and b keep their own.
    records[2].columns[buttons] = 3;
    EXPECT_EQ(BuildAndRead(), "a/b/c d e");
    records[2].columns[buttons] = 0;

    constexpr struct {
        size_t record;
        int offset;
        // An offset counts places in the list: a moved by 2 passes b and c. One that is too large
        // stops at the end of the list, so 100 makes b the last and -100 makes d the first.
        const char* order;
    } moves[] = {{0, 2, "b/c/a/d/e"}, {4, -1, "a/b/c/e/d"}, {1, 100, "a/c/d/e/b"}, {3, -100, "d/a/b/c/e"}};
    for (const auto& [record, offset, order] : moves) {
        records[record].moves[buttons] = offset;
        EXPECT_EQ(BuildAndRead(), order);
        // Back to 0, so that each case starts from the plain order.
        records[record].moves[buttons] = 0;
    }
}

TEST_F(ParameterPanelTest, AdvancedOnesHaveAWindowOfTheirOwn) {
    records[0].Set(Record::InMainPanel, false); // neither: it is everywhere
    // b is in the advanced window alone, c in both, d in the main panel alone and e in neither
    // because it is hidden.
    records[1].Set(Record::InMainPanel, false).Set(Record::InAdvancedWindow);
    records[2].Set(Record::InAdvancedWindow);
    records[4].Set(Record::Hidden);
    EkPluginParameters& panel = Build();
    EXPECT_EQ(Read(panel), "a/c/d");
    Click(Get(panel, u"AdvancedButton"));
    EXPECT_EQ(Read(GetTopWindow()), "a/b/c");

    // Now just a would be shown there, and a record that is everywhere is no reason for a button.
    records[1].Set(Record::InAdvancedWindow, false);
    records[2].Set(Record::InAdvancedWindow, false);
    EXPECT_EQ(Find(Build(), u"AdvancedButton"), nullptr);
}

TEST_F(ParameterPanelTest, GroupsStandSideBySideAndTakeSwitches) {
    bool isOn = true;
    // The ids of groups are longer than one letter, so Read passes over them and finds their
    // members: c in the first, e in the second.
    DefineGroupParameter(records[0], u"First", u"first", {}, true, &isOn);
    DefineBoolParameter(records[1], u"Soft", u"b", {}, false, true);
    DefineGroupParameter(records[3], u"Second", u"second", {}, true);
    EkPluginParameters& panel = Build();
    EXPECT_EQ(Read(panel), "c e") << "the switch is in the caption";
    EkControl& first = *panel.GetControl(records[0]);
    ClickCaption(first, u"b");
    EXPECT_TRUE(records[1].on);
    ClickCaption(first, u"enable");
    EXPECT_FALSE(isOn);
    EXPECT_FALSE(first.childrenEnabled);
    // A group that isn't joined to the one before starts a new row.
    records[3].Set(Record::Joined, false);
    EXPECT_EQ(BuildAndRead(), "c/e");
}

TEST_F(ParameterPanelTest, ModulesDivideTheirPanels) {
    // Touching edges are allowed: beside a control at x 10 with width 100, the other may start at
    // 110.
    const auto isRightOf = [](const EkControl& a, const EkControl& b) {
        return a.windowPosition.x >= b.windowPosition.x + b.size.x;
    };
    for (const uint32_t further :
         {0u, uint32_t(EkPluginInfo::DockedRight), uint32_t(EkPluginInfo::LeftColumn),
          EkPluginInfo::DockedRight | EkPluginInfo::LeftColumn}) {
        module.GetInfo().flags = EkPluginInfo::SplitLayout | further;
        EkPluginParameters& panel = Build();
        EkControl &user = *panel.GetUserContainer(), &right = *panel.GetRightContainer();
        // The containers have nothing in them, so they get a size here; otherwise an overlap might
        // not show.
        for (EkControl* const container : {&user, &right}) container->minimalClientSize = {100, 50};
        window->RecomputeMinimalSize();
        EXPECT_TRUE(isRightOf(right, Get(panel, u"standard"))) << further;
        EXPECT_TRUE(isRightOf(right, user)) << further;
        EXPECT_EQ(Read(panel), "a/b/c/d/e") << further;
    }
}

TEST_F(ParameterPanelTest, ScrollsWhatIsLargerThanItself) {
    // Kept as a number, since the next Build drops this panel.
    const int whole = Build().minimalSize.y;
    EkPluginParameters& panel = Build(true);
    EXPECT_LT(panel.minimalSize.y, whole);
    EXPECT_EQ(Read(panel), "a/b/c/d/e");
    // Changed after the panel was built, so the control learns of it through Actualise.
    records[1].Set(Record::Enabled, false);
    panel.Actualise();
    EXPECT_FALSE(panel.GetControl(records[1])->IsEnabled());
    // With this flag the panel keeps its whole height, although scrolling is asked for.
    module.GetInfo().flags |= EkPluginInfo::OwnContainer;
    EXPECT_EQ(Build(true).minimalSize.y, whole);
}

TEST_F(ParameterPanelTest, RecordsMayHaveTheOtherControlOfTheirType) {
    constexpr EkString names[] = {u"Soft", u"Hard"};
    // OtherControl gives an integer a switcher and an enumeration a selector. The casts below fail
    // if a record gets its usual control.
    DefineIntegerParameter(records[0], u"Order", u"a", {}, 1, 4, 2).Set(Record::OtherControl);
    DefineEnumerationParameter(records[1], u"Shape", u"b", {}, names, 0).Set(Record::OtherControl);
    DefineBoolParameter(records[2], u"Invert", u"c", {}, false).Set(Record::OtherControl);
    EkPluginParameters& panel = Build();
    EXPECT_TRUE(dynamic_cast<EkSwitcher*>(panel.GetControl(records[0])));
    auto& selector = dynamic_cast<EkSelector&>(*panel.GetControl(records[1]));
    selector.SetSelected(1, true);
    EXPECT_EQ(records[1].integer, 1);
    Click(*panel.GetControl(records[2]));
    EXPECT_TRUE(records[2].on);
    // Written past the control, which shows the new value once the bindings are actualised.
    StoreShared(records[1].integer, 0);
    bindings.ActualiseAll();
    EXPECT_EQ(selector.GetSelected(), 0);
}
