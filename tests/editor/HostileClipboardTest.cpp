/*
 * Copies something good from the editor, damages its bytes in many ways and pastes each result
 * back while sound is played. Settings, single panels and macros share this path through the
 * clipboard format they use. Plain text is pasted at growing lengths instead, and the time it
 * takes is printed. The damage comes from one generator that starts from a fixed seed.
 */
#include "LimiterEditor.h"
#include "controls/EkEdit.h"
#include "gui/EkClipboard.h"
#include "io/EkMemoryStream.h"
#include "support/HostileTrial.h"
#include "support/Mutations.h"

namespace {

struct HostileClipboard : LimiterEditor {
    // The good bytes are read once after copying. Later rounds overwrite the clipboard, so damage
    // never builds up from one round to the next.
    void Try(const EkString& formatName, int count, const std::function<void()>& copy,
             const std::function<void()>& paste) {
        copy();
        const uint32_t format = RegisterNamedClipboardFormat(formatName);
        EkMemoryStream copied;
        GetClipboardStream(format, copied);
        const std::span<const uint8_t> bytes = copied.GetBytes();
        const std::string good(bytes.begin(), bytes.end());
        const LimiterHost::Sound noise = MakeNoise(512, 0.5F);
        HostileTrial trial;
        for (int i = 0; i < GetMutationCount(count); ++i) {
            // Rounds 0, 4, 8 and so on damage raw bytes, the other three of four damage the
            // document.
            const std::string damaged =
                i % 4 ? mutations.DamageDocument(good) : mutations.DamageBytes(good);
            if (damaged.empty()) continue;
            SetClipboardStream(format, EkMemoryStream(damaged));
            trial.Try([&] {
                paste();
                user.Pass(50);
                // Run writes its result into the sound it is given, so each round needs a fresh
                // copy.
                auto sound = noise;
                host.Run(sound);
                host.plugin.Tick();
                user.Pass(50);
                // A sample that is not a number fails this comparison as well.
                for (const float sample : sound[0]) ASSERT_LT(std::fabs(sample), 200) << "number " << i;
            });
            while (&GetTopWindow() != editor && GetTopWindow().GetId() != u"MultiParameterEditor1") GetTopWindow().CloseWindow(0), user.Pass(10);
        }
        // If no damaged copy was taken, the rounds above have tested nothing but refusals.
        EXPECT_GT(trial.taken, 0);
    }
    // A control is looked at before its children, so the order follows the tree and an index names
    // the same panel on the next walk.
    static void Collect(EkControl& from, std::vector<EkControl*>& found) {
        for (const auto& button : from.captionButtons)
            if (button->GetId().View() == u"paste") found.push_back(&from);
        for (EkControl* const child : from.GetChildren()) Collect(*child, found);
    }
    Mutations mutations{1};
};

} // namespace

TEST_F(HostileClipboard, Settings) {
    host.plugin.GenerateRandomSettings(1);
    Try(u"EkAudioPluginSettings", 30, [&] { Click(Get<EkButton>(*editor, u"copy")); },
        [&] { Click(Get<EkButton>(*editor, u"paste")); });
}
TEST_F(HostileClipboard, Panels) {
    std::vector<EkControl*> panels;
    Collect(*editor, panels);
    printf("%zu panels\n", panels.size());
    // Panels are looked up anew for each paste, since the one before may have replaced controls
    // and left the old pointers dangling.
    for (size_t i = 0; i < panels.size(); ++i)
        Try(u"EkAudioPluginSettings", 30, [&] { ClickCaption(*panels[i], u"copy"); },
            [&] { std::vector<EkControl*> now; Collect(*editor, now); ClickCaption(*now.at(i), u"paste"); });
}
TEST_F(HostileClipboard, Macros) {
    Click(Get(*editor, u"multiparam0"));
    EkWindow* window = FindWindow(u"MultiParameterEditor1");
    ASSERT_TRUE(window);
    // The window is found again for each click for the same reason: no pointer is kept across a
    // paste.
    Try(u"HarvonelMultiParameter", 30, [&] { ClickCaption(*FindWindow(u"MultiParameterEditor1"), u"Copy"); },
        [&] { ClickCaption(*FindWindow(u"MultiParameterEditor1"), u"Paste"); });
}
TEST_F(HostileClipboard, Texts) {
    EkEdit line(editor, {}, {}, true), lines(editor, {}, {}, false);
    for (EkEdit* edit : {&line, &lines}) edit->size = {200, 100};
    std::string text;
    // Line breaks stand at 0, 97, 194 and so on. The rest runs through the printable characters 32
    // to 121.
    for (int i = 0; i < 1 << 20; ++i) text += char(i % 97 == 0 ? '\n' : 32 + i % 90);
    for (const size_t size : {size_t(1000), size_t(100000), text.size()}) {
        HostileTrial trial;
        for (EkEdit* edit : {&line, &lines}) {
            SetClipboardText(EkString::FromUTF8(text.substr(0, size)));
            const clock_t start = clock();
            trial.Try([&] { edit->SetFocus(); edit->PasteFromClipboard(); user.Pass(10); user.Pass(10); });
            printf("%zu: %.2f s\n", size, double(clock() - start) / CLOCKS_PER_SEC);
        }
    }
}
