/*
 * Tests what the graph editor does by itself: zooming, scrolling, snapping, painting in parts and
 * passing events to graphs. The tests send input to the window and read the resulting view, or add
 * small graphs that count their calls. Places are given as values of the graph, so they stay valid
 * while the view changes.
 */
#include "GraphTest.h"
#include "controls/EkAxisRenderer.h"
#include "gui/ControlLook.h"

TEST_F(GraphTest, TheWheelKeepsWhatIsUnderTheMouse) {
    Show();
    for (int i = 0; i < 20; ++i) {
        const EkPoint mouse = GetPixel({0.3, 0.8});
        // Takes the value under the mouse, and after the turn asks at which pixel this value is
        // now. It must be the same one, within rounding.
        const EkPointF before = editor.GetView().ToValue(mouse);
        MoveTo({0.3, 0.8});
        user.Wheel(i < 12 ? 120 : -120);
        user.Pass(10);
        const EkPointF after = editor.GetView().ToPixel(before);
        if (i < 12) {
            EXPECT_NEAR(after.x, mouse.x, 1) << i;
            EXPECT_NEAR(after.y, mouse.y, 1) << i;
        }
    }
    // Twelve turns in and eight out leave four turns in, enough to show less than half of the
    // range.
    EXPECT_LT(editor.GetView().x2 - editor.GetView().x1, 0.5);
    user.Press(WindowInput::Left); // the keys go here
    user.Release(WindowInput::Left);
    // This key shows the whole range again, so the next one starts from a known view.
    user.Type(u'1');
    EXPECT_EQ(editor.GetView().x1, 0);
    EXPECT_EQ(editor.GetView().y2, 1);
    user.Type(u'3');
    EXPECT_NEAR(editor.GetView().x2 - editor.GetView().x1, 0.5625, 1e-6);
}

TEST_F(GraphTest, ARectangleIsZoomedInto) {
    Show();
    user.modifiers = EkSystemEvent::Alt;
    // Dragged from right to left, so the edges have to be sorted: x1 becomes 0.4 and not 0.8.
    DragTo({0.8, 0.25}, {0.4, 0.75});
    const GraphView view = editor.GetView();
    EXPECT_NEAR(view.x1, 0.4, 0.003);
    EXPECT_NEAR(view.x2, 0.8, 0.003);
    EXPECT_NEAR(view.y1, 0.25, 0.005);
    EXPECT_NEAR(view.y2, 0.75, 0.005);
    user.modifiers |= EkSystemEvent::Ctrl; // and moved
    // The picture follows the mouse: pulled 0.1 to the right, its left edge goes from 0.4 to 0.3.
    DragTo({0.5, 0.5}, {0.6, 0.5});
    EXPECT_NEAR(editor.GetView().x1, 0.3, 0.005);
}

// The window system asks for any part, at any time.
TEST_F(GraphTest, StripsGiveTheWholePicture) {
    EkAxisRendererFrequencyLog frequencies(std::log10(20), std::log10(20000));
    editor.SetAxis(EkGraphEditor::BottomAxis,
                   {std::log10(20), std::log10(20000), &frequencies, EkGraphEditor::FormatLogFrequency});
    Show();
    // Paints the picture in strips, each with its own clip rectangle and drawer. The right edge is
    // inclusive, hence the - 1, and the width must divide 600. Anything that depends on where a
    // strip begins makes the pixels differ from those of one pass.
    const auto paint = [&](int width) {
        EkBitmap picture(600, 300);
        ControlLook look(editor);
        for (int x = 0; x < 600; x += width) {
            picture.SetClipRect({x, 0, x + width - 1, 299});
            EkDrawer drawer(picture, &look);
            editor.Paint(drawer);
        }
        return std::vector(picture.GetPixels().begin(), picture.GetPixels().end());
    };
    EXPECT_EQ(paint(600), paint(10));
    // 1 kHz on 20 Hz to 20 kHz.
    EXPECT_NEAR(editor.SnapX(0.56), (3 - std::log10(20)) / 3, 1e-9);
    // Places outside the axis go to its nearer end.
    EXPECT_EQ(editor.SnapX(-5), 0);
    EXPECT_EQ(editor.SnapX(1.001), 1);
}

TEST_F(GraphTest, SmallWindowsShowNothing) {
    struct Counter : EkGraph {
        void Paint(const EkGraphEditor&, EkDrawer&) override { ++uses; }
        bool OnSystemEvent(EkGraphEditor&, const EkSystemEvent&) override { return ++uses; }
        int uses = 0;
    } graph;
    editor.AddGraph(graph);
    for (int width = 0; width < 4; ++width)
        for (int height = 0; height < 4; ++height) {
            Show({width, height});
            user.MoveTo({101, 101});
            user.Press(WindowInput::Left);
            user.Wheel(120);
            user.Type(u'5');
            Release();
        }
    EXPECT_EQ(graph.uses, 0);
}

TEST_F(GraphTest, GraphAndEditorMayGoInAnyOrder) {
    struct Draggable : EkGraph {
        bool OnSystemEvent(EkGraphEditor& editor, const EkSystemEvent& event) override {
            if (event.type == EkSystemEvent::LeftButtonDown) editor.BeginDrag(*this);
            return true;
        }
        void OnDragEnd(EkGraphEditor&) override { ++ends; }
        int ends = 0;
    };
    // On the heap, so that it can be destroyed in the middle of its own drag, while the second one
    // outlives the editor.
    auto first = std::make_unique<Draggable>();
    Draggable second;
    second.overlay = true;
    editor.AddGraph(*first);
    editor.AddGraph(second);
    Show();
    int edits = 0;
    // A beginning counts 1 and an end 10, so 11 means exactly one of each. The end has to come
    // from the destructor, as the button is still down.
    first->OnEdit.AddHandler(listener, [&](EkOnItemParams<bool>& edit) { edits += edit.item ? 1 : 10; });
    Press({0.5, 0.5});
    EXPECT_TRUE(editor.IsDragging(*first));
    user.Pass(10);
    first.reset();
    EXPECT_EQ(edits, 11);
    Release();
    user.Pass(1000);
    Press({0.5, 0.5});
    // Deleted during a drag, the editor ends it and lets go of the graph, which would otherwise
    // keep a pointer to it.
    delete &editor;
    EXPECT_EQ(second.ends, 1);
    EXPECT_EQ(second.GetEditor(), nullptr);
}
