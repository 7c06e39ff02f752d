#include "LimiterEditor.h"

// What the host and the screen see of a user's hands, and of none.

namespace {

struct GesturesTest : LimiterEditor, EkAudioPluginAdapter {
    GesturesTest() { host.plugin.hostAdapter = this; }
    ~GesturesTest() override { host.plugin.hostAdapter = &host; }
    void SendAutomation(int32_t index, double value) noexcept override {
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
    EXPECT_EQ(heard, (std::vector<std::string>{"begin" + index, "value" + index, "end" + index}));
    EXPECT_EQ(last, host.plugin.GetParameter(ceiling));
}

TEST_F(GesturesTest, NothingIsPaintedWhileNothingMoves) {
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
