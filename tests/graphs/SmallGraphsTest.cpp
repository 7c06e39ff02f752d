/*
 * Tests of smaller graphs and editors: most drive them with the mouse or set a value, then read
 * the bound variable or the control back. Places are fractions of the graph area, so the expected
 * numbers follow from the range of each axis. The last test needs no window and takes an areas
 * graph through loading and saving.
 */
#include "GraphTest.h"
#include "graphs/EkAreasGraph.h"
#include "graphs/EkAudioImageGraph.h"
#include "graphs/EkBarGraph.h"
#include "graphs/EkLineGraph.h"
#include "graphs/EkVector2DEditor.h"
#include "graphs/generator/EkSignalGeneratorViewer.h"
#include "io/EkStoreContext.h"

TEST_F(GraphTest, BarsFollowTheMouse) {
    float values[300] = {};
    int32_t count = 10;
    EkBarGraph bars;
    bars.minimum = -1;
    bars.Bind(values, count);
    uint8_t types[300] = {};
    bars.types = types;
    bars.currentType = 7;
    editor.AddGraph(bars);
    Show();
    // Ten bars are 0.1 wide each, so 0.05 and 0.15 are the middles of the first two. Values run
    // from -1 to 1: a height of 0.75 gives -1 + 0.75 * 2 = 0.5.
    DragTo({0.05, 0.75}, {0.15, 0.25});
    EXPECT_NEAR(values[0], 0.5, 0.01);
    EXPECT_NEAR(values[1], -0.5, 0.01);
    EXPECT_EQ(types[1], 7);
    Press({0.15, 0.25}, WindowInput::Right);
    Release(WindowInput::Right);
    EXPECT_EQ(values[1], 0);

    count = 1000; // more than there are; narrower than two pixels nobody can hit them
    DragTo({0.5, 0.9}, {0.6, 0.9});
    EXPECT_EQ(values[150], 0);
}

TEST_F(GraphTest, AFrequencyStaysInItsRange) {
    double frequency = 3;
    EkLineGraphVerticalLogFrequency line;
    line.Bind(&frequency);
    editor.AddGraph(line);
    Show();
    // The variable holds log10 of the frequency. The axis starts at log10(20) = 1.30103 and spans
    // three decades, so 1000 Hz lies at 0.566. The drag ends beyond the right edge, where the
    // value has to stop at 20000 Hz.
    DragTo({(3 - 1.30103) / 3, 0.5}, {1.5, 0.5});
    EXPECT_NEAR(std::pow(10, frequency), 20000, 0.01);
}

TEST_F(GraphTest, ThePhaseIsDraggedBeyondTheEdgeOfTheScreen) {
    EkSignalGenerator generator;
    EkSignalGeneratorViewer viewer(&window, u"viewer", generator);
    viewer.BindPhase(&generator.settings.phase);
    window.SetClientControl(&viewer);
    Show({400, 100});
    const EkPoint start = window.position + EkPoint{200, 50};
    user.MoveTo(start);
    user.Press(WindowInput::Left);
    for (int moved = 0; moved < viewer.clientRect.GetWidth(); ++moved) {
        // The pointer is put back after each step, so each move is one pixel from the same start.
        // As many steps as the viewer is wide make a phase of 1.
        user.MoveTo(start + EkPoint{1, 0});
        ASSERT_EQ(user.pointer, start) << "it stays";
    }
    EXPECT_NEAR(generator.settings.phase, 1, 1e-9);
    Release();
}

TEST_F(GraphTest, DirectionsHaveTheLengthOne) {
    EkVector2DEditor vector(&window);
    vector.SetVector({3, 4});
    EXPECT_NEAR(vector.GetVector().x, 0.6, 1e-15);
    EXPECT_NEAR(vector.GetVector().y, 0.8, 1e-15);
    // A zero vector has no direction and stays zero; dividing by its length would give NaN.
    vector.SetVector({});
    EXPECT_EQ(vector.GetVector(), EkPointF());
}

TEST(EkAreasGraph, ComesBackFromItsDocument) {
    EkXMLItem element;
    // Row, Height and RowHeight lie outside what the graph accepts and come back limited:
    // 2000000000 as 1000, both zeros as 1. Attributes left out get defaults.
    element.LoadFromText(R"(<a RowHeight="0" Alpha="7"><Item Name="Voice" Row="2000000000" Height="0"/>
        <Item Color="11223344" Enabled="2"/></a>)");
    EkAreasGraph graph;
    graph.Store(EkStoreContext::Loading(element));
    ASSERT_EQ(graph.areas.size(), 2u);
    EXPECT_EQ(graph.areas[0]->row, 1000);
    EXPECT_EQ(graph.areas[0]->height, 1);
    EXPECT_EQ(graph.areas[0]->enabled, 1);
    EXPECT_EQ(graph.areas[0]->color, EkColor(0xFF000000));
    EXPECT_EQ(graph.areas[1]->name, u"Undefined");
    EXPECT_EQ(graph.rowHeight, 1);
    EXPECT_FALSE(graph.maximizeRows);
    EkXMLItem saved;
    graph.Store(EkStoreContext::Saving(saved));
    EXPECT_EQ(saved.GetItems()[1]->GetAttributeOrDefault(u"Color"), u"11223344");
}
