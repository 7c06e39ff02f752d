/*
 * Drives the colour editor with simulated clicks and keys and through its own calls, and compares
 * the text, the colour and the count of change reports with what they should be. The fixture makes
 * one editor the client of the window and counts its OnChange calls, while the controls inside it
 * are looked up by id. The last test starts from a button instead, whose dialog holds another
 * editor that writes through to a local colour.
 */
#include "GraphTest.h"
#include "controls/EkEdit.h"
#include "controls/EkTracker.h"
#include "graphs/colors/EkColorButton.h"
#include "graphs/colors/EkColorEditor.h"

namespace {

struct ColorsTest : GraphTest {
    ColorsTest() {
        window.SetClientControl(&colors);
        colors.OnChange.AddHandler(listener, [this] { ++changes; });
        Show({600, 400});
    }
    // Looks at direct children only and throws for an unknown id, so callers cast the result
    // without a null check.
    EkControl& Get(std::u16string_view id) {
        for (EkControl* const child : colors.GetChildren())
            if (child->GetId() == id) return *child;
        throw std::logic_error("no such control");
    }
    void Click(EkControl& control) {
        const EkPoint size = control.GetShownSize();
        user.MoveTo(window.position + control.windowPosition + EkPoint{size.x / 4, size.y / 2});
        user.Press(WindowInput::Left);
        user.Release(WindowInput::Left);
        user.Pass(1000);
    }

    EkColorEditor& colors = *new EkColorEditor(&window, u"colors");
    int changes = 0;
};

} // namespace

TEST_F(ColorsTest, AColorIsTypedKeyByKey) {
    auto& digits = static_cast<EkEdit&>(Get(u"hex"));
    Click(digits);
    digits.SelectAll();
    for (const char16_t key : std::u16string_view(u"FF000080")) {
        user.Type(key);
        user.Pass(10);
    }
    EXPECT_EQ(digits.GetText(), u"FF000080");
    // The text has alpha last, the number has it first: FF0000 with 80 behind it becomes
    // 0x80FF0000.
    EXPECT_EQ(colors.GetColor(), EkColor(0x80FF0000));
    EXPECT_EQ(changes, 2) << "six digits are a colour, too";
}

TEST_F(ColorsTest, EachStepOfTheHueCounts) {
    // With channels only 4 apart, 8-bit RGB can tell just 24 hues apart. A hue worked out again
    // from the colour would swallow most of the 255 steps.
    colors.SetColor(EkColor::FromRGB(24, 20, 20));
    auto& hue = static_cast<EkTracker&>(Get(u"Hue"));
    hue.GetValue()->SetNormalized(0);
    for (int i = 1; i <= 255; ++i) {
        hue.StepValue(1);
        user.Pass(1);
        ASSERT_EQ(hue.GetValue()->GetText(), EkString::FromInteger(i));
    }
    colors.SetColor(EkColor::FromRGB(255, 0, 0));
    colors.SetColor(EkColor::FromRGB(128, 128, 128));
    EXPECT_EQ(hue.GetValue()->GetText(), u"0") << "grey keeps the hue";
    EXPECT_EQ(static_cast<EkTracker&>(Get(u"Saturation")).GetValue()->GetText(), u"0");
}

TEST_F(ColorsTest, CancelBringsTheOldColorBack) {
    EkColor color = 0xFF102030;
    EkColorSelectButton button(&window, u"button", BoundColor(&color));
    std::vector<EkColor> heard;
    button.OnChange.AddHandler(listener, [&] { heard.push_back(button.GetColor()); });
    button.Click({});
    user.Pass(10);
    EkWindow* const dialog = EkWindows::Get().GetWindows().back();
    EXPECT_EQ(dialog->GetCaption(), u"Select a color");
    auto& editor = static_cast<EkColorEditor&>(*dialog->clientControl);
    EkXMLItem preset;
    preset.SetAttribute(u"value", u"FFFFFFFF");
    editor.LoadPreset(preset);
    user.Pass(10);
    EXPECT_EQ(color, EkColor(0xFFFFFFFF));
    dialog->RequestClose();
    user.Pass(10);
    // Closing without a choice reports the old colour as a second change, after the white of the
    // preset.
    EXPECT_EQ(heard, (std::vector<EkColor>{0xFFFFFFFF, 0xFF102030}));
    EXPECT_EQ(color, EkColor(0xFF102030));
}
