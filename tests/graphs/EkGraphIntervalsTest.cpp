/*
 * Checks a graph of four intervals whose three boundaries and four values are dragged with the
 * mouse. The values wrap plain numbers of the fixture, so a drag can be read straight from these
 * arrays. What the graph reports is gathered in one string: brackets for the begin and end of an
 * edit, small letters for boundaries and capitals for values, all in the order of the calls.
 */
#include "graphs/EkGraphIntervals.h"

#include "GraphTest.h"
#include "values/EkUnitValues.h"

#include <thread>

namespace {

struct IntervalsTest : GraphTest {
    IntervalsTest() {
        std::vector<EkGraphIntervals::Interval> intervals(4);
        for (size_t i = 0; i < 4; ++i) intervals[i].value = std::make_unique<EkValuePercents>(&values[i]);
        std::vector<std::unique_ptr<EkValue>> boundaries;
        for (double& limit : limits) boundaries.push_back(std::make_unique<EkValuePercents>(&limit));
        graph.SetIntervals(std::move(intervals), std::move(boundaries));
        editor.SetZoomable(false, false);
        editor.AddGraph(graph);
        graph.OnEdit.AddHandler(listener,
                                [this](EkOnItemParams<bool>& edit) { heard += edit.item ? '(' : ')'; });
        graph.OnBoundaryChange.AddHandler(
            listener, [this](EkOnItemParams<int>& change) { heard += char('a' + change.item); });
        graph.OnValueChange.AddHandler(
            listener, [this](EkOnItemParams<int>& change) { heard += char('A' + change.item); });
        Show();
    }

    // Declared before the graph, which holds pointers to them, so they are destroyed after it.
    double limits[3] = {0.2, 0.4, 0.6}, values[4] = {0.5, 0.5, 0.5, 0.5};
    EkGraphIntervals graph;
    std::string heard;
};

} // namespace

TEST_F(IntervalsTest, ADraggedBoundaryPushesTheOthers) {
    Press({0.6, 0.9});
    MoveTo({0.1, 0.9});
    user.Pass(10);
    EXPECT_NEAR(limits[2], 0.1, 0.002);
    // The dragged boundary pushes the lower ones ahead of it and keeps a gap of 0.00001 between
    // neighbours.
    EXPECT_NEAR(limits[1], limits[2] - 0.00001, 1e-12);
    EXPECT_NEAR(limits[0], limits[2] - 0.00002, 1e-12);
    EXPECT_EQ(heard, "(abc") << "the host hears of each";
    // Far outside, the lowest boundary stops at 0 and the dragged one at 0.00002, so the gaps
    // remain.
    MoveTo({-0.5, 0.9});
    Release();
    EXPECT_EQ(heard, "(abcabc)");
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(limits[i], i * 0.00001, 1e-12);
}

TEST_F(IntervalsTest, ValuesFollowTheMouseUntilItIsReleased) {
    DragTo({0.3, 0.5}, {0.3, 0.75}); // the centre handle makes the interval narrower
    EXPECT_NEAR(limits[0], 0.2, 0.2);
    heard.clear();
    DragTo({0.8, 0.5}, {0.8, 0.75});
    EXPECT_NEAR(values[3], 0.75, 0.01);
    EXPECT_EQ(heard, "(D)");
    Press({0.8, 0.75});
    user.MoveTo({5, 5});
    Release();
    // The button was released outside the window. If the graph had missed that, this move would
    // still drag the value down to 0.2.
    MoveTo({0.8, 0.2});
    user.Pass(10);
    EXPECT_GT(values[3], 0.7) << "released outside";
}

TEST_F(IntervalsTest, AClickSelects) {
    DragTo({0.9, 0.9}, {0.9, 0.9});
    EXPECT_EQ(graph.GetSelection(), 3);
    EXPECT_EQ(heard, "");
    MoveTo({0.1, 0.1});
    // One turn changes the value under the mouse by 0.01, though another interval is selected.
    user.Wheel(-120);
    user.Pass(10);
    EXPECT_NEAR(values[0], 0.49, 1e-9);
}

// A host loads states while the user drags.
TEST_F(IntervalsTest, SettingsMayChangeMeanwhile) {
    std::thread host([this] {
        for (int i = 0; i < 1000; ++i) {
            // Each round mirrors the limits, so 0.2, 0.4, 0.6 become 0.8, 0.6, 0.4. They are
            // stored one by one, so the graph can meet them in falling order or half changed.
            for (double& limit : limits) StoreShared(limit, 1 - LoadShared(limit));
            for (double& value : values) StoreShared(value, i * 0.001);
        }
    });
    Press({0.4, 0.9});
    for (int i = 0; i < 200; ++i) {
        MoveTo({i * 0.005, 0.5});
        user.Pass(1);
    }
    Release();
    host.join();
    // The limits may be out of order, but the edges that the graph works with must not be.
    const std::vector<double> edges = graph.GetEdges();
    EXPECT_TRUE(std::is_sorted(edges.begin(), edges.end()));
}
