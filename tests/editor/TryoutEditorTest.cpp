/*
 * Drags controls in the editor of a small plug-in and checks which edits the host is told of, then
 * lets the host move parameters and checks what the editor shows. The fixture is the host itself:
 * the plug-in calls its adapter methods, which write to one list of texts. A drag should give a
 * begin, values and an end for the parameters it moves, and nothing for the one that the host
 * moves at the same time.
 */
#include "../tryout/TryoutPlugin.h"

#include "controls/EkTracker.h"
#include "graphs/envelopes/EkEnvelopeEditorControl.h"
#include "graphs/equalizer/EkEqualizerEditor.h"
#include "graphs/generator/EkSignalGeneratorEditor.h"
#include "host/CreateProductPlugin.h"
#include "support/StubWindowSystem.h"

#include <gtest/gtest.h>

// What the host hears of editors of models, and what they show of the host.

namespace {

struct TryoutEditors : testing::Test, EkAudioPluginAdapter {
    TryoutEditors() {
        // The adapter and the link to the editor are set before the editor is created and opened.
        plugin.hostAdapter = this;
        plugin.InitProcessing();
        plugin.editorLink = holder.get();
        holder->Create();
        holder->Prepare({});
        holder->Open(7);
        user.Pass(1000);
    }
    // The holder is destroyed after this body and before the plug-in, which must not keep a
    // pointer to it.
    ~TryoutEditors() override { plugin.editorLink = nullptr; }
    static void TearDownTestSuite() { EkWindows::Get().Close(); }

    void SendAutomation(int32_t index, double value) noexcept override {
        // Reports a value just when it differs from the last known one, so sending the same
        // position again leaves no text.
        if (std::exchange(known[size_t(index)], value) != value) Add("value ", index);
    }
    void BeginEdit(int32_t index) noexcept override { Add("begin ", index); }
    void EndEdit(int32_t index) noexcept override { Add("end ", index); }
    void GenerateMIDIEvent(int32_t, const uint8_t*) noexcept override {}
    // Repetitions count once.
    void Add(const std::string& what, int32_t index) {
        const std::string text = what + plugin.GetParameterID(index).ToUTF8();
        if (heard.empty() || heard.back() != text) heard.push_back(text);
    }

    // Searches depth first and returns the first control with both the id and the type, or null.
    // The type matters, as "Shape" is the id of an editor and also of the tracker within it.
    template <class Control> static Control* Find(EkControl& from, std::u16string_view id) {
        for (EkControl* const child : from.GetChildren()) {
            if (auto* const found = dynamic_cast<Control*>(child); found && child->GetId() == id)
                return found;
            if (auto* const found = Find<Control>(*child, id)) return found;
        }
        return nullptr;
    }
    // Both points count from the control's upper left corner.
    void Drag(EkControl& control, EkPoint from, EkPoint to) {
        const EkPoint corner = holder->GetEditor()->GetWindowOrigin() + control.windowPosition;
        user.MoveTo(corner + from);
        user.Press(WindowInput::Left);
        for (int i = 1; i <= 10; ++i) {
            // Ten equal steps: from x 40 to 60 the pointer stops at 42, 44 and so on up to 60.
            user.MoveTo(corner + from + EkPoint{(to.x - from.x) * i / 10, (to.y - from.y) * i / 10});
            // The host moves something else meanwhile.
            plugin.SetParameter(plugin.FindParameter(plugin.GetEffect().records[TryoutEffect::Depth]),
                                i / 10.);
            user.Pass(50);
        }
        user.Release(WindowInput::Left);
        user.Pass(50);
    }

    StubWindowSystem& user = StubWindowSystem::Open();
    TryoutPlugin plugin{{}};
    // Filled from the plug-in, so it has to be declared after it. With the starting positions
    // known, the first value heard is a real change.
    std::vector<double> known = GetPositions();
    std::vector<std::string> heard;
    std::unique_ptr<EditorHolder> holder = CreateProductEditor(plugin);

  private:
    std::vector<double> GetPositions() const {
        std::vector<double> positions;
        for (int i = 0; i < plugin.GetParameterCount(); ++i) positions.push_back(plugin.GetParameter(i));
        return positions;
    }
};

using Texts = std::vector<std::string>;

} // namespace

TEST_F(TryoutEditors, TellOfADraggedShape) {
    auto& editor = *Find<EkSignalGeneratorEditor>(*holder->GetEditor(), u"Shape");
    auto& shape = *Find<EkTracker>(editor, u"Shape");
    Drag(shape, {40, 8}, {60, 8});
    // The ten steps leave one "value" text because equal neighbours are joined. Depth, which the
    // host moved meanwhile, must not be in the list.
    EXPECT_EQ(heard, (Texts{"begin Tremolo - Shape", "value Tremolo - Shape", "end Tremolo - Shape"}));

    plugin.SetParameter(plugin.FindParameterByName(u"Tremolo - Shape"), 1);
    user.Pass(100);
    EXPECT_EQ(shape.GetValue()->GetNormalized(), 1);
    // Position 1 selects shape 15, so the wave is compared with that one at a single sample.
    EXPECT_NEAR(editor.GetGenerator().GetWave().values[100], GetBaseShape(15)[100], 0.001);
}

TEST_F(TryoutEditors, ShowAGroupThatTheHostSwitches) {
    auto& depth = *Find<EkControlValue>(*holder->GetEditor(), u"depth");
    const int group = plugin.FindParameter(plugin.GetEffect().records[TryoutEffect::Tremolo]);
    // Off comes first, so that the second round shows the control being enabled again.
    for (const bool isOn : {false, true}) {
        plugin.SetParameter(group, isOn);
        user.Pass(100);
        EXPECT_EQ(depth.IsEnabledInTree(), isOn);
    }
}

TEST_F(TryoutEditors, TellOfADraggedBand) {
    auto& editor = *Find<EkEqualizerEditor>(*holder->GetEditor(), u"Equalizer");
    const auto getPixel = [&](const BandPoint& band) {
        // The view's x range runs from log10(20) to log10(20000), so a band's x is the logarithm
        // of its frequency.
        const EkPointF pixel = editor.GetView({1.30103, 4.30103, -24, 24}).ToPixel({band.x, band.y});
        return EkPoint{int(pixel.x), int(pixel.y)};
    };
    // Indices start at 0 and the names at 1, so this is "band 4".
    const EkPoint from = getPixel(editor.GetModel().bands[3]);
    // Moves in both directions, to change frequency and gain in one drag.
    Drag(editor, from, from + EkPoint{40, 30});
    // The texts of the two parameters alternate, so equal ones aren't always neighbours and Add
    // keeps them. Sorting and dropping duplicates leaves each text once, but the order of events
    // is no longer tested.
    std::ranges::sort(heard);
    heard.erase(std::ranges::unique(heard).begin(), heard.end());
    const std::string frequency = "Equalizer band 4 - Frequency 4", gain = "Equalizer band 4 - Gain 4";
    EXPECT_EQ(heard, (Texts{"begin " + frequency, "begin " + gain, "end " + frequency, "end " + gain,
                            "value " + frequency, "value " + gain}));
}

// Its end point stays where it is in one direction, so the host hears of the others alone.
TEST_F(TryoutEditors, TellOfADraggedCurve) {
    auto& editor = *Find<EkEnvelopeEditorControl>(*holder->GetEditor(), u"Response");
    auto& graphs = *Find<EkGraphEditor>(editor, u"Graph");
    // The drag starts on the curve between its points, which bends it.
    const EkPointF middle = graphs.GetView().ToPixel({0.5, 0.5});
    const EkPoint from{int(middle.x), int(middle.y)};
    Drag(graphs, from, from + EkPoint{0, -20});
    EXPECT_EQ(heard, (Texts{"begin Response - Point 1 curvature", "value Response - Point 1 curvature",
                            "end Response - Point 1 curvature"}));
    EXPECT_NE(plugin.GetEffect().response.points[0].curvature, 0);

    plugin.SetParameter(plugin.FindParameterByName(u"Response - Point 1 curvature"), 0.25);
    user.Pass(100);
    // Positions from 0 to 1 cover curvatures from -1 to 1: 0.25 * 2 - 1 = -0.5.
    EXPECT_EQ(editor.GetEnvelope().points[0].curvature, -0.5);
}
