/*
 * Tests the slots that each keep a sound, and the morph that mixes four of them. Slots are chosen
 * through the editor's selector, while sounds are compared by the positions of the parameters. The
 * morph is tried directly through SlotMorph and also by dragging in its window, where the result
 * is either dropped or put in another slot.
 */
#include "LimiterEditor.h"
#include "controls/EkSelector.h"
#include "editor/windows/SlotMorph.h"
#include "io/EkXMLItem.h"

namespace {

struct SlotsTest : LimiterEditor {
    void Select(int slot) {
        slots.SetSelected(slot, true);
        user.Pass(100);
    }
    // In the open morph window, 0..1.
    void Drag(double x, double y) {
        EkControl& field = GetTopWindow();
        const EkRect& area = field.clientRect;
        const auto at = [&](double a, double b) {
            // Keeps 8 pixels from the left and top edges and 7 from the others. In an area 215
            // wide, 0 is x1 + 8, 0.5 is x1 + 108 and 1 is x1 + 208.
            return field.GetWindowOrigin() + EkPoint{area.x1 + 8 + int(a * (area.x2 - area.x1 - 15)),
                                                     area.y1 + 8 + int(b * (area.y2 - area.y1 - 15))};
        };
        user.MoveTo(at(0.5, 0.5));
        user.Press(WindowInput::Left);
        user.Pass(10);
        user.MoveTo(at(x, y));
        user.Pass(10);
        user.Release(WindowInput::Left);
        user.Pass(100);
    }

    EkSelector& slots = Get<EkSelector>(*editor, u"presets");
    static constexpr int slope = 79;
};

double GetLargestDifference(const std::vector<double>& a, const std::vector<double>& b) {
    double largest = 0;
    // Goes by the length of a, so b must be at least as long.
    for (size_t i = 0; i < a.size(); ++i) largest = std::max(largest, std::abs(a[i] - b[i]));
    return largest;
}

} // namespace

TEST_F(SlotsTest, KeepTheirSoundsAndOpenAgain) {
    EXPECT_DOUBLE_EQ(host.plugin.GetParameter(slope), 0.375);
    Select(1);
    // A slope of 0 is position 0.5, which tells this slot from the first with its 0.375.
    host.plugin.slope.SetValue(0);
    host.plugin.OnRecordEdited(host.plugin.slope);
    EkXMLItem project(u"Project");
    host.plugin.Store(EkStoreContext::Saving(project));
    Select(0);
    EXPECT_DOUBLE_EQ(host.plugin.GetParameter(slope), 0.375);

    // The project was saved in slot 1, so loading it must bring back that slot and its sound, in
    // the editor too.
    host.plugin.Store(EkStoreContext::Loading(project));
    user.Pass(100);
    EXPECT_EQ(host.plugin.GetCurrentSlot(), 1);
    EXPECT_EQ(slots.GetSelected(), 1);
    EXPECT_DOUBLE_EQ(host.plugin.GetParameter(slope), 0.5);
    Click(Get(*editor, u"AH"));
    EXPECT_EQ(host.plugin.GetCurrentSlot(), 0);
    EXPECT_EQ(slots.GetSelected(), 0);
}

// Macros move others, also while they are mixed.
TEST_F(SlotsTest, CornersOfTheMorphAreTheSlots) {
    const int dryWet = host.plugin.FindParameterByOldName(u"Dry/wet");
    std::vector<double> corners[4];
    for (int i = 0; i < 4; ++i) {
        Select(i);
        MacroSettings macro;
        macro.links[0].enabled = true;
        macro.links[0].parameterName = host.plugin.GetParameterID(dryWet);
        host.plugin.macros[0].Load(macro);
        // The macro moves dry/wet through its link, so dry/wet gets its own value afterwards. In
        // slot 1 the macro is at 0.2 and dry/wet at 0.7, and the mix must keep both.
        host.plugin.SetParameter(host.plugin.FindParameter(host.plugin.macros[0].value), 0.2 * i);
        host.plugin.GetSettings();
        host.plugin.SetParameter(dryWet, 0.9 - 0.2 * i);
        host.plugin.SetParameter(slope, 0.1 * i);
        user.Pass(100);
        corners[i] = GetPositions();
    }
    SlotMorph morph(host.plugin);
    for (int i = 0; i < 4; ++i) {
        // The index gives the corner: 0 is (0, 0), 1 is (1, 0), 2 is (0, 1) and 3 is (1, 1).
        host.plugin.SetSettings(morph.Mix(i % 2, i / 2));
        EXPECT_LT(GetLargestDifference(GetPositions(), corners[i]), 1e-5) << i;
        EXPECT_NEAR(host.plugin.GetParameter(dryWet), 0.9 - 0.2 * i, 1e-5);
    }
    host.plugin.SetSettings(morph.Mix(0.5, 0.5));
    // The mean of 0, 0.1, 0.2 and 0.3.
    EXPECT_NEAR(host.plugin.GetParameter(slope), 0.15, 1e-5);
}

TEST_F(SlotsTest, AMorphIsTakenBackOrKeptElsewhere) {
    host.plugin.SetParameter(slope, 1);
    Select(1);
    host.plugin.SetParameter(slope, 0);
    const std::vector<double> before = GetPositions();
    Click(Get(*editor, u"Morph"));
    // The middle of the upper edge lies between slots 0 and 1, whose slopes are 1 and 0, so the
    // mix is 0.5.
    Drag(0.5, 0);
    EXPECT_NEAR(host.plugin.GetParameter(slope), 0.5, 0.01);
    // Closed without a result, the morph puts the former sound back.
    GetTopWindow().Close();
    user.Pass(100);
    EXPECT_EQ(GetPositions(), before);

    Click(Get(*editor, u"Morph"));
    Drag(0.5, 0);
    // Closed with 1, it opens a window that asks for a slot; the first button there leads to slot
    // 4.
    GetTopWindow().CloseWindow(1);
    user.Pass(100);
    Click(Get(GetTopWindow(), u"Button0"));
    user.Pass(100);
    EXPECT_EQ(host.plugin.GetCurrentSlot(), 4);
    EXPECT_EQ(slots.GetSelected(), 4);
    EXPECT_NEAR(host.plugin.GetParameter(slope), 0.5, 0.01);
    // Slot 1 still has the sound from before the morph, as the mix went elsewhere.
    Click(Get(*editor, u"AH"));
    EXPECT_EQ(GetPositions(), before);
}
