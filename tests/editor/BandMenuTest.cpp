/*
 * Opens the context menu of the band graph with a simulated right click, chooses an entry by its
 * value and looks at the bands that result. The fixture turns a place along the plot into a screen
 * position. One test inserts bands repeatedly, the other replaces the project between opening the
 * menu and choosing from it.
 */
#include "LimiterEditor.h"
#include "graphs/EkGraphEditor.h"
#include "io/EkXMLItem.h"

namespace {

struct BandMenuTest : LimiterEditor {
    // At a place from left to right, 0..1.
    void OpenMenu(double place) {
        user.Pass(1000); // a press right after a window has vanished was meant for that
        EkGraphEditor& graph = Get<EkGraphEditor>(*editor, u"bands");
        const EkRect& area = graph.GetGraphArea();
        user.MoveTo(editor->GetWindowOrigin() + graph.windowPosition +
                    EkPoint{area.x1 + int(place * (area.GetWidth() - 1)), (area.y1 + area.y2) / 2});
        user.Press(WindowInput::Right);
        user.Release(WindowInput::Right);
        user.Pass(10);
        user.Pass(10);
    }
    static constexpr int insertBefore = 0, expand = 100;
};

} // namespace

TEST_F(BandMenuTest, InsertedBandsKeepTheOrder) {
    const EkPoint size = editor->GetShownSize();
    for (int count = 4; count <= 6; ++count) {
        OpenMenu(-0.02); // on the scale beside the plot
        ChooseValue(insertBefore);
        ASSERT_EQ(host.plugin.GetBandCount(), count);
        // There is one limit fewer than bands: 4 bands have limits 0 to 2, which makes the pairs
        // 0-1 and 1-2.
        for (int i = 0; i + 2 < count; ++i)
            EXPECT_LE(host.plugin.limits[i].GetValue(), host.plugin.limits[i + 1].GetValue()) << count;
    }
    EXPECT_EQ(editor->GetShownSize(), size);
}

TEST_F(BandMenuTest, LooksAtTheProjectThatWasLoadedMeanwhile) {
    EkXMLItem project(u"Project");
    host.plugin.SetBandCount(1);
    host.plugin.Store(EkStoreContext::Saving(project));
    host.plugin.SetBandCount(3);
    user.Pass(100);
    // The menu opens while there are three bands; the project loaded under it has one.
    OpenMenu(0.9);
    host.plugin.Store(EkStoreContext::Loading(project));
    ChooseValue(expand);
    EXPECT_EQ(host.plugin.GetBandCount(), 1);
    EXPECT_LT(host.plugin.expandedBand, 0) << "or all would be silent";
}
