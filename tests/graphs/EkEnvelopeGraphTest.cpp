/*
 * Exercises the envelope graph with strokes, drags, keys, menus and presets, and checks the points
 * that come out. The fixture starts with a level curve of two points at 0.2 and counts OnChange,
 * and most checks compare all points as one short text. Later tests go through the windows that a
 * curve can open, the step sequencer and the envelope window, which hand their result back when
 * they close. New windows are found as the last of the window list, so a test has to fetch one
 * before another opens.
 */
#include "graphs/envelopes/EkEnvelopeGraph.h"

#include "GraphTest.h"
#include "controls/EkButton.h"
#include "graphs/envelopes/EkEnvelopeEditorControl.h"
#include "graphs/envelopes/EkStepSequencerEditor.h"
#include "gui/ControlLook.h"

#include <cmath>

using enum EkEnvelopePointType;

namespace {

EkEnvelopePoint MakePoint(double x, double y, EkEnvelopePointType type = Mode2, double curvature = 0) {
    EkEnvelopePoint point;
    point.x = x;
    point.y = y;
    point.type = type;
    point.curvature = curvature;
    return point;
}

struct EnvelopeGraphTest : GraphTest {
    EnvelopeGraphTest() {
        EkEnvelope envelope;
        envelope.AddPointPair(0.2, 0.2);
        graph.SetEnvelope(envelope);
        editor.AddGraph(graph, true);
        // Attached after the envelope is set, so the setup itself cannot count as a change.
        graph.OnChange.AddHandler(listener, [this] { ++changes; });
        Show();
    }
    const EkEnvelopePointList& GetPoints() const { return graph.GetEnvelope().points; }
    // Rounds to hundredths, which hides the error of mouse positions in whole pixels: a point at
    // (0.6, 0.8) gives "60,80 ". The space after the last point belongs to the text, too.
    std::string GetPlaces() const {
        std::string text;
        for (const EkEnvelopePoint& point : GetPoints())
            text += std::to_string(std::lround(point.x * 100)) + "," +
                    std::to_string(std::lround(point.y * 100)) + " ";
        return text;
    }

    EkEnvelopeGraph graph;
    int changes = 0;
};

} // namespace

TEST_F(EnvelopeGraphTest, TheCurveIsWhereItsValuesAre) {
    // isDrawn takes any pixel that is not zero for the curve, so nothing else may be painted.
    graph.fills = false;
    for (int type = 0; type < 12; ++type) {
        EkEnvelope envelope;
        envelope.points = {MakePoint(0, 0.1, EkEnvelopePointType(type), 0.5),
                           MakePoint(0.5, 0.8, Mode2, -0.7), MakePoint(1, 0.3)};
        graph.SetEnvelope(envelope);
        graph.enabled = false; // the line alone
        EkBitmap picture(600, 300);
        ControlLook look(editor);
        EkDrawer drawer(picture, &look);
        graph.Paint(editor, drawer);
        const GraphView view = editor.GetView(graph);
        // Accepts the eight neighbours as well, since rounding may put the line one pixel beside
        // the computed value.
        const auto isDrawn = [&](int x, double value) {
            for (int dx = -1; dx <= 1; ++dx)
                for (int dy = -1; dy <= 1; ++dy)
                    if (picture.GetPixel({x + dx, int(std::lround(view.ToPixelY(value))) + dy}).GetValue())
                        return true;
            return false;
        };
        for (int x = view.area.x1; x <= view.area.x2; ++x)
            EXPECT_TRUE(isDrawn(x, envelope.GetValueAt(view.ToValueX(x)))) << type << " at " << x;
    }
}

TEST_F(EnvelopeGraphTest, StrokesKeepWhatShapesThem) {
    // Replays a drag in steps of one pixel along its longer side and hands each call the column of
    // the one before. Both ends must differ, or the length of 0 would be a divisor.
    const auto draw = [&](EkPoint from, EkPoint to) {
        const int length = std::max(std::abs(to.x - from.x), std::abs(to.y - from.y));
        int previous = from.x;
        for (int i = 0; i <= length; ++i) {
            const EkPoint place{from.x + (to.x - from.x) * i / length, from.y + (to.y - from.y) * i / length};
            graph.DrawStroke(place, previous);
            previous = place.x;
        }
    };
    const EkPoint middle = GetPixel({0.5, 0.5});
    draw(middle, middle + EkPoint{100, 0});
    // A stroke of 101 calls must not leave 101 points: its two ends are enough for a straight
    // line, beside the two that the curve had.
    EXPECT_EQ(GetPoints().size(), 4u) << "level: two more";
    draw(middle + EkPoint{110, 0}, middle + EkPoint{180, 70});
    EXPECT_EQ(GetPoints().size(), 6u) << "a diagonal, too";
    // Runs over the columns of both strokes, 0 to 100 and 110 to 180 from the middle, with y held
    // at 0. Only the two outer points are left.
    for (int x = middle.x; x < middle.x + 181; ++x) graph.EraseStroke({x, 0}, x - 1);
    EXPECT_EQ(GetPoints().size(), 2u);
}

TEST_F(EnvelopeGraphTest, PointsAreMadeMovedAndDeleted) {
    // Leaves the button down after the second press, so the caller can drag on and has to release
    // it. The wait at the start keeps an earlier click from becoming part of the double click.
    const auto doubleClick = [&](EkPointF at) {
        user.Pass(1000);
        Press(at);
        user.Release(WindowInput::Left);
        user.Press(WindowInput::Left);
    };
    doubleClick({0.5, 0.7});
    MoveTo({0.6, 0.8}); // the same press drags it
    Release();
    EXPECT_EQ(GetPlaces(), "0,20 60,80 100,20 ");
    EXPECT_GT(changes, 0);
    user.Pass(1000);
    DragTo({0.6, 0.8}, {0.25, 0.4});
    EXPECT_EQ(GetPlaces(), "0,20 25,40 100,20 ");

    changes = 0;
    user.Pass(1000);
    // Starts on an empty place. The rectangle spans 0.1 to 0.6 in x and 0.1 to 0.9 in y, so it
    // takes in the point at (0.25, 0.4) but neither end of the curve.
    DragTo({0.6, 0.9}, {0.1, 0.1}); // a selection
    EXPECT_EQ(graph.GetEnvelope().CountSelected(), 1);
    EXPECT_EQ(changes, 0) << "nothing for the owner";
    // An owner may set the curve it has just been given, and that must not drop the selection,
    // which Delete needs below.
    graph.SetEnvelope(graph.GetEnvelope());
    EXPECT_EQ(graph.GetEnvelope().CountSelected(), 1);
    EXPECT_TRUE(user.KeyDown(EkKey::Delete)) << "or the host deletes the track";
    user.KeyUp(EkKey::Delete);
    EXPECT_EQ(GetPlaces(), "0,20 100,20 ");
}

// Of stairs and waves, too, the handle lies as far between both points as the curvature says.
TEST_F(EnvelopeGraphTest, HandlesFollowTheMouse) {
    for (const auto type : {Free1, Stairs, Sines}) {
        EkEnvelope envelope;
        envelope.points = {MakePoint(0, 0, type), MakePoint(1, 1)};
        graph.SetEnvelope(envelope);
        user.Pass(1000);
        DragTo({0.5, 0.5}, {0.5, 0.9});
        // The curve rises from 0 to 1, so a curvature of 0 has its handle at 0.5 and one of 1 at
        // the upper point. At 0.9 it is (0.9 - 0.5) / 0.5 = 0.8.
        EXPECT_NEAR(GetPoints()[0].curvature, 0.8, 0.01);
        EXPECT_NEAR(GetPoints()[0].curvatureX, 0, 0.01);
        // A handle goes by the index of the point at which its segment begins.
        EXPECT_EQ(graph.FindHandleAt(GetPixel({0.5, 0.9})), 0);
    }
}

TEST_F(EnvelopeGraphTest, DistributedPointsStayInOrder) {
    EkEnvelope envelope;
    for (const double x : {0.0, 0.1, 0.12, 0.14, 0.2, 0.9, 1.0}) envelope.points.push_back(MakePoint(x, x));
    graph.SetEnvelope(envelope);
    // The chosen points at 0, 0.12, 0.2 and 1 are spread evenly to 0, 1/3, 2/3 and 1. The one from
    // 0.12 thereby passes its unchosen neighbour at 0.14, so indexes change and the new ones are
    // returned.
    const EkEnvelopeGraph::Points places = graph.Distribute({0, 2, 4, 6});
    EXPECT_TRUE(std::ranges::is_sorted(GetPoints(), {}, &EkEnvelopePoint::x));
    ASSERT_EQ(places.size(), 4u);
    EXPECT_NEAR(GetPoints()[size_t(places[1])].x, 1 / 3.0, 1e-6);
    // No y was touched, so 0.12 proves that the returned index still means the same point.
    EXPECT_EQ(GetPoints()[size_t(places[1])].y, 0.12);
}

TEST_F(EnvelopeGraphTest, PresetsFitTheRangeThatTheyWereMadeFor) {
    EkEnvelope envelope;
    envelope.maxX = 1 / 3.0;
    envelope.AddPointPair(0, 1);
    graph.SetEnvelope(envelope);
    EkXMLItem preset(u"preset");
    graph.SavePreset(preset);
    EkEnvelopeGraph other;
    // This graph still has its default range, so a preset made for a third of it is refused. Once
    // it has an envelope with the same maxX, even one without points, the preset fits.
    EXPECT_FALSE(other.GetPresetContent(preset, editor));
    envelope.points.clear();
    other.SetEnvelope(envelope);
    EXPECT_TRUE(other.GetPresetContent(preset, editor));
    other.LoadPreset(preset);
    ASSERT_EQ(other.GetEnvelope().points.size(), 2u);
    EXPECT_NEAR(other.GetEnvelope().points[1].x, 1 / 3.0, 1e-9);
}

TEST_F(EnvelopeGraphTest, ARightClickOpensItsMenu) {
    Press({0.5, 0.9}, WindowInput::Right);
    Release(WindowInput::Right);
    EkWindow* const menu = EkWindows::Get().GetWindows().back();
    ASSERT_EQ(menu->GetId(), u"EnvelopeMenu");
    EkBitmap picture;
    EkWindows::Get().CopyWindowBitmap(*menu, picture);
    if (const char* const path = std::getenv("SHOW_MENU")) picture.SavePNGFile(EkString::FromUTF8(path));
    for (EkControl* const child : menu->GetChildren())
        if (child->GetId() == u"Insert") static_cast<EkButton*>(child)->Click({});
    user.Pass(10);
    EXPECT_EQ(GetPlaces(), "0,20 50,90 100,20 ");
    EXPECT_FALSE(EkWindows::Get().GetWindows().back()->GetId() == u"EnvelopeMenu");
}

// It names points by their index.
TEST_F(EnvelopeGraphTest, ItsMenuClosesWhenOthersSetTheCurve) {
    Press({0.5, 0.9}, WindowInput::Right);
    Release(WindowInput::Right);
    EkWindow* const menu = EkWindows::Get().GetWindows().back();
    ASSERT_EQ(menu->GetId(), u"EnvelopeMenu");
    EkEnvelope single;
    single.points = {MakePoint(0.5, 0.5)};
    // Leaves one point where there were two, so an index that the menu remembers may be out of
    // range. Randomize is clicked before any time passes, while the menu still exists, and has to
    // leave the new curve alone.
    graph.SetEnvelope(single);
    for (EkControl* const child : menu->GetChildren())
        if (child->GetId() == u"Randomize") static_cast<EkButton*>(child)->Click({});
    user.Pass(10);
    EXPECT_FALSE(EkWindows::Get().GetWindows().back()->GetId() == u"EnvelopeMenu");
    EXPECT_EQ(GetPlaces(), "50,50 ");
}

TEST_F(EnvelopeGraphTest, StepsBecomeAStaircase) {
    Press({0.5, 0.9}, WindowInput::Right);
    Release(WindowInput::Right);
    for (EkControl* const child : EkWindows::Get().GetWindows().back()->GetChildren())
        if (child->GetId() == u"StepSequencer") static_cast<EkButton*>(child)->Click({});
    user.Pass(10);
    // A cast to a reference throws if another window is on top, so the test fails here and not in
    // some later call.
    auto& steps = dynamic_cast<EkStepSequencerEditor&>(*EkWindows::Get().GetWindows().back());
    EXPECT_EQ(steps.GetSteps().count, 8);
    EkXMLItem preset;
    // Four steps are each 0.25 wide, which puts their points at 0, 25, 50 and 75. The 7 lies above
    // the range and is cut to 1.
    preset.LoadFromText(R"(<p Count="4" Item0="0.1" Item1="0.5" Item2="7" Item3="0.2"/>)");
    steps.LoadPreset(preset);
    // Closing with 1 is what turns the steps into points of the curve.
    steps.CloseWindow(1);
    user.Pass(10);
    EXPECT_EQ(GetPlaces(), "0,10 25,50 50,100 75,20 ");
    EXPECT_EQ(GetPoints()[0].type, Stairs);
}

TEST_F(GraphTest, StepsOfAGeneratorAreDrawnWithAShape) {
    EkSignalGenerator generator;
    const auto before = generator.settings.stepValues;
    EkStepSequencerEditor steps(nullptr, generator);
    steps.Show();
    // Both calls write to the settings of the generator at once, while the window is open.
    // RestoreSteps then has to bring back the values from before.
    steps.RandomizeValues();
    steps.RandomizeTypes();
    user.Pass(10);
    EkBitmap picture;
    EkWindows::Get().CopyWindowBitmap(steps, picture);
    if (const char* const path = std::getenv("SHOW_STEPS")) picture.SavePNGFile(EkString::FromUTF8(path));
    EXPECT_NE(generator.settings.stepValues, before);
    steps.RestoreSteps();
    EXPECT_EQ(generator.settings.stepValues, before);
}

TEST_F(GraphTest, StepsOfGeneratorsAndCurvesLoadEachOthersPresets) {
    EkSignalGenerator generator;
    // One editor works on the settings of the generator, the other on a sequence of its own that
    // is read with GetSteps.
    EkStepSequencerEditor ofShape(nullptr, generator), ofCurve(nullptr, EkStepSequence(), {0, 1, 0, 1}, 0);
    EkXMLItem preset, back;
    // The count is cut to 32, which makes Item31 the last step that can be kept. Items that are
    // left out are allowed.
    preset.LoadFromText(R"(<p Count="1000" Item0="0.25" Item1="-0.5" Item31="0.75"/>)");
    ofShape.LoadPreset(preset);
    EXPECT_EQ(generator.settings.stepItemCount, 32);
    ofShape.SavePreset(back);
    ofCurve.LoadPreset(back);
    const EkStepSequence steps = ofCurve.GetSteps();
    EXPECT_EQ(steps.count, 32);
    // 0.25 and 0.75 have exact binary forms, so they can be compared for equality even after the
    // way through a preset.
    EXPECT_EQ(steps.values[0], 0.25f);
    EXPECT_EQ(steps.values[1], 0); // a curve has nothing below
    EXPECT_EQ(steps.values[31], 0.75f);
    EkXMLItem curve;
    ofCurve.SavePreset(curve);
    ofShape.LoadPreset(curve);
    // The generator held -0.5 here, so the 0 shows that the preset of the curve has replaced it.
    EXPECT_EQ(generator.settings.stepValues[1], 0);
}

TEST_F(GraphTest, AnEnvelopeWindowThatIsClosedBringsTheOldOneBack) {
    Show();
    EkEnvelope before, last;
    before.AddPointPair(0, 1);
    EkEnvelopeEditor::Open(u"shape", u"Shape", before, editor, listener,
                           [&](const EkEnvelope& envelope) { last = envelope; });
    user.Pass(10);
    EkWindow* const window = EkWindows::Get().GetWindows().back();
    auto& control = static_cast<EkEnvelopeEditorControl&>(*window->clientControl);
    control.graph.DeletePoints({0, 1}); // ends stay
    // Index 0 is valid only because the call above has left the ends alone. The edit reaches the
    // callback while the window is still open.
    control.graph.EditPoints({0}, [](EkEnvelopePoint& point) { point.y = 0.5; });
    user.Pass(10);
    EXPECT_EQ(last.points.front().y, 0.5);
    window->RequestClose();
    user.Pass(10);
    // Closing by request is a cancel: the callback gets the envelope from before as its last one.
    EXPECT_EQ(last, before);
}
