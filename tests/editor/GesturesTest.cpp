/*
 * Moves the pointer over the editor and records what the host hears of it: where edits begin and
 * end, new values and changes of latency. The fixture takes the host's place as the adapter of the
 * plug-in, and merges equal messages that follow each other so that a drag gives a short list. It
 * also counts paintings, to see that an idle editor paints nothing and a busy one no more than
 * once a tick.
 */
#include "LimiterEditor.h"
#include "graphs/EkGraphEditor.h"

// What the host and the screen see of a user's hands, and of none.

namespace {

struct GesturesTest : LimiterEditor, EkAudioPluginAdapter {
    GesturesTest() { host.plugin.hostAdapter = this; }
    // Gives the place back before this object is gone, as the plug-in belongs to the base and
    // lives longer.
    ~GesturesTest() override { host.plugin.hostAdapter = &host; }
    void SendAutomation(int32_t index, double value) noexcept override {
        // Kept apart from the list, where repeated values are merged and don't show their numbers.
        last = value;
        Add(index, "value");
    }
    void BeginEdit(int32_t index) noexcept override { Add(index, "begin"); }
    void EndEdit(int32_t index) noexcept override { Add(index, "end"); }
    void GenerateMIDIEvent(int32_t, const uint8_t*) noexcept override {}
    void ReportLatency() noexcept override { ++latencies; }

    // Repetitions count once.
    void Add(int32_t index, const std::string& what) {
        const std::string text = what + " " + std::to_string(index);
        if (heard.empty() || heard.back() != text) heard.push_back(text);
    }
    void MoveOver(EkControl& control, EkPoint offset) {
        user.MoveTo(editor->GetWindowOrigin() + control.windowPosition + offset);
        user.Pass(10);
    }

    std::vector<std::string> heard;
    double last = -1;
    int latencies = 0;
};

} // namespace

TEST_F(GesturesTest, ADragIsOneEdit) {
    const int ceiling = host.plugin.FindParameterByOldName(u"Ceiling");
    EkControl& control = Get(Get(*editor, u"MasterPluginParameters"), u"OutputGain");
    MoveOver(control, {20, 10});
    user.Press(WindowInput::Left);
    for (int i = 0; i < 10; ++i) {
        MoveOver(control, {20 + i, 10 - i});
        // Nothing from elsewhere moves it out of the hand.
        user.Pass(50);
    }
    user.Release(WindowInput::Left);
    user.Pass(50);
    const std::string index = " " + std::to_string(ceiling);
    // One begin and one end around all ten moves; a second edit within the drag would make the
    // list longer.
    EXPECT_EQ(heard, (std::vector<std::string>{"begin" + index, "value" + index, "end" + index}));
    // The host's last value has to be the one the plug-in ended with.
    EXPECT_EQ(last, host.plugin.GetParameter(ceiling));
}

// Others, which the host may be automating, stay out of it.
TEST_F(GesturesTest, ADraggedCrossoverIsTheOnlyOneHeld) {
    auto& graph = Get<EkGraphEditor>(*editor, u"bands");
    const EkRect& area = graph.GetGraphArea();
    // A third of the way across the plot, where the drag takes hold of the crossover with
    // parameter 9. Any neighbour that was touched as well would add its own index to the list.
    const EkPoint crossover{area.x1 + area.GetWidth() / 3, area.y1 + area.GetHeight() / 3};
    MoveOver(graph, crossover);
    user.Press(WindowInput::Left);
    for (int i = 1; i <= 10; ++i) MoveOver(graph, crossover + EkPoint{i, 0});
    user.Release(WindowInput::Left);
    user.Pass(50);
    EXPECT_EQ(heard, (std::vector<std::string>{"begin 9", "value 9", "end 9"}));
}

TEST_F(GesturesTest, NothingIsPaintedWhileNothingMoves) {
    // Far outside the editor, so that nothing lights up under the pointer; the second that follows
    // lets earlier changes settle.
    user.MoveTo({5000, 5000});
    user.Pass(1000);
    const int before = user.shownTimes;
    for (int i = 0; i < 200; ++i) user.Pass(50);
    EXPECT_EQ(user.shownTimes, before);

    // However often the host moves something, the screen follows once a tick.
    for (int i = 0; i <= 100'000; ++i) host.plugin.SetParameter(15, i * 1e-5);
    user.Pass(50);
    user.Pass(50);
    EXPECT_GT(user.shownTimes, before);
    EXPECT_LE(user.shownTimes, before + 2);
}

TEST_F(GesturesTest, PanicTellsTheLatencyAgain) {
    ClickCaption(*editor, u"Panic");
    EXPECT_GT(latencies, 0);
}
