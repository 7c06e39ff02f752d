/*
 * Works buttons, sliders, scroll bars and value menus with simulated input and checks the values
 * they are bound to and the events they send. Show makes one control fill a window without a
 * caption at a known place, so a pixel within the window translates directly into a share of the
 * value: 75 of 300 is 0.25. Press moves the mouse and leaves the button down, which lets a test
 * drag, hide or delete the control before Release. The bound variables belong to the tests, and
 * the controls write to them through pointers.
 */
#include "controls/EkButton.h"
#include "controls/EkEdit.h"
#include "controls/EkScrollBar.h"
#include "controls/EkSwitcher.h"
#include "controls/EkTracker.h"
#include "controls/EkValueButton.h"
#include "gui/EkWindow.h"
#include "support/StubWindowSystem.h"
#include "values/EkUnitValues.h"
#include "values/EkValueList.h"

#include <gtest/gtest.h>

namespace {

// A control that fills a window of 300 x 40 pixels at 100, 100 on the screen.
struct ControlsTest : testing::Test {
    ~ControlsTest() override { EkWindows::Get().SetStyle(nullptr); }
    static void TearDownTestSuite() { EkWindows::Get().Close(); }

    void Show(EkControl& control, EkPoint size = {300, 40}) {
        window.SetCaptionType(EkCaptionType::None);
        window.GetWindow().moveToScreenCenter = false;
        window.GetWindow().keepSizeWhereNotPlastic = true;
        window.autoDetectMinimalSize = false;
        window.minimalSize = size;
        window.SetClientControl(&control);
        window.Show();
        window.SetWindowRect(EkRect::FromSize(100, 100, size.x, size.y));
        user.Pass(10);
    }
    void Press(EkPoint at, WindowInput::Button button = WindowInput::Left) {
        // `at` counts from the window's corner, whereas the stub's own MoveTo takes places on the
        // screen.
        user.MoveTo(window.position + at);
        user.Press(button);
    }
    void Release(WindowInput::Button button = WindowInput::Left) {
        user.Release(button);
        user.Pass(10);
    }

    StubWindowSystem& user = StubWindowSystem::Open();
    EkWindow window{nullptr, {}, u"Title"};
    EkEventTarget listener;
};

} // namespace

TEST_F(ControlsTest, AClickIsAReleaseOnTheButton) {
    EkButton button(&window, u"b", u"Text");
    int clicks = 0;
    button.OnClick.AddHandler(listener, [&] { ++clicks; });
    Show(button);
    Press({150, 20});
    Release();
    EXPECT_EQ(clicks, 1);
    Press({150, 20});
    Release();
    EXPECT_EQ(clicks, 2) << "two quick ones";
    Press({150, 20});
    // A place on the screen, outside of the window at 100, 100.
    user.MoveTo({10, 10});
    Release();
    EXPECT_EQ(clicks, 2) << "left while it was held";
    user.KeyDown(EkKey::Return);
    // A key that is held sends further presses, and they must not click again.
    user.KeyDown(EkKey::Return);
    user.KeyUp(EkKey::Return);
    user.Pass(10);
    EXPECT_EQ(clicks, 3);
}

TEST_F(ControlsTest, EnterInAnEditPressesTheDefaultButton) {
    EkEdit edit(&window, u"e");
    EkButton button(&window, u"b", u"Text");
    button.SetDefaultControl();
    int clicks = 0;
    button.OnClick.AddHandler(listener, [&] { ++clicks; });
    button.size = {20, 20};
    Show(edit);
    window.Activate();
    edit.SetFocus();
    // The edit has the focus, and the button is not even the window's client control. Being the
    // default is what brings it the key.
    user.KeyDown(EkKey::Return);
    user.KeyUp(EkKey::Return);
    user.Pass(10);
    EXPECT_EQ(clicks, 1);
}

TEST_F(ControlsTest, ARepeaterClicksFasterAndFaster) {
    EkRepeaterButton button(&window, u"b", u"Text");
    std::vector<int64_t> times;
    Show(button);
    // Taken before the press, so the first click, which comes at once, counts as 0.
    const int64_t start = user.time;
    button.OnClick.AddHandler(listener, [&] { times.push_back(user.time - start); });
    Press({150, 20});
    // One millisecond a turn, so each click is recorded at its exact time.
    for (int i = 0; i < 1000; ++i) {
        EkWindows::Get().Pump();
        ++user.time;
    }
    // Each pause is nine tenths of the one before, cut to whole milliseconds: 200, 180, 162, 145,
    // 130, 117. The next would be 105 and end at 1039, after the loop.
    EXPECT_EQ(times, (std::vector<int64_t>{0, 200, 380, 542, 687, 817, 934}));
    // The mouse button is still down, so only hiding can stop the clicks.
    window.Hide();
    user.Pass(1000);
    EXPECT_EQ(times.size(), 7u);
}

TEST_F(ControlsTest, ADragIsOneEditAroundItsValues) {
    double value = 0;
    // Created with new, as the test deletes it in the middle of a drag.
    auto* slider = new EkTracker(&window, u"t", std::make_unique<EkValuePercents>(&value));
    slider->showsValueButton = false;
    std::string heard;
    slider->OnChange.AddHandler(listener, [&] { heard += 'v'; });
    // The flag is true when an edit begins and false when it ends, so a complete edit reads as a
    // pair of brackets around its changes.
    slider->OnEdit.AddHandler(listener, [&](EkOnItemParams<bool>& edit) { heard += edit.item ? '(' : ')'; });
    Show(*slider);
    Press({75, 20});
    user.MoveTo(window.position + EkPoint{150, 20});
    Release();
    // The press alone already sets 0.25, and the move to 150 sets 0.5, which makes two changes in
    // one edit.
    EXPECT_EQ(heard, "(vv)");
    EXPECT_NEAR(value, 0.5, 0.01);

    user.MoveTo(window.position + EkPoint{250, 20});
    user.Pass(10);
    EXPECT_NEAR(value, 0.5, 0.01) << "released";

    heard.clear();
    Press({75, 20});
    window.Hide();
    // Hiding ends the edit without a release. Otherwise the bracket would stay open.
    EXPECT_EQ(heard, "(v)") << "the window closes";
    window.Show();
    user.Pass(1000);
    EXPECT_EQ(heard, "(v)");

    heard.clear();
    // Another place than the 75 of the last press, so that the value changes again.
    Press({80, 10});
    delete slider;
    EXPECT_EQ(heard, "(v)") << "deleted while it was dragged";
}

TEST_F(ControlsTest, CrossingEndsOfAnIntervalChangeOver) {
    double low = 0.2, high = 0.5;
    EkTracker slider(&window, u"t", std::make_unique<EkValuePercents>(&low),
                     std::make_unique<EkValuePercents>(&high));
    slider.showsValueButton = false;
    Show(slider);
    // 60 of 300 pixels is 0.2, so the press takes hold of the lower end.
    Press({60, 20});
    for (const int x : {100, 200, 270}) user.MoveTo(window.position + EkPoint{x, 20});
    Release();
    // The drag passes the upper end at pixel 150. The lower value stays there at 0.5, and the
    // upper one follows the mouse to 270 / 300 = 0.9.
    EXPECT_NEAR(low, 0.5, 0.01);
    EXPECT_NEAR(high, 0.9, 0.01);
}

TEST_F(ControlsTest, AShortThumbReachesEveryRow) {
    EkScrollBar bar(&window, u"s", EkScrollBar::Horizontal);
    bar.SetRange(0, 999, 0, 10);
    Show(bar);
    Press({5, 20});
    user.MoveTo(window.position + EkPoint{6, 20});
    // 1000 rows on 300 pixels are more than three rows a pixel, so single rows can't be hit, but
    // the jump must stay small.
    EXPECT_LE(bar.GetPosition(), 5) << "one pixel";
    user.MoveTo(window.position + EkPoint{299, 20});
    // The last page of 10 rows covers 990 to 999, so 990 is the highest position.
    EXPECT_EQ(bar.GetPosition(), 990);
    Release();
}

TEST_F(ControlsTest, OneButtonOfAGroupIsOn) {
    EkControl panel(&window);
    int32_t choice = 1;
    std::vector<EkButton*> buttons;
    for (int i = 0; i < 3; ++i) {
        buttons.push_back(new EkButton(&panel, {}, u"Text"));
        buttons.back()->switchable = true;
        // All three share `choice`: each button writes its own number there when it is switched
        // on.
        buttons.back()->SetSwitchGroup(&choice);
        buttons.back()->SetSwitchedValue(i);
    }
    buttons[2]->Click({});
    EXPECT_EQ(choice, 2);
    buttons[2]->Click({});
    // A second click doesn't switch it off, so the group keeps its choice until `unswitchable` is
    // set. Then -1 stands for none.
    EXPECT_EQ(choice, 2);
    buttons[2]->unswitchable = true;
    buttons[2]->Click({});
    EXPECT_EQ(choice, -1);
}

TEST_F(ControlsTest, FewStepsAreChosenFromAMenu) {
    static const EkString names[] = {u"Low", u"Middle", u"High"};
    int32_t choice = 1;
    EkValueButton button(&window, u"v", std::make_unique<EkValueList>(&choice, names));
    int changes = 0;
    button.OnChange.AddHandler(listener, [&] { ++changes; });
    Show(button);
    Press({150, 20});
    Release();
    for (int i = 0; i < 2; ++i) { // from the first one, which is under the mouse
        user.KeyDown(EkKey::Down);
        user.KeyUp(EkKey::Down);
    }
    user.KeyDown(EkKey::Return);
    user.KeyUp(EkKey::Return);
    user.Pass(10);
    // From "Low" two Downs lead to "High". The old choice, "Middle", is not where the keys start,
    // and only the final choice counts as a change.
    EXPECT_EQ(choice, 2);
    EXPECT_EQ(changes, 1);
}

TEST_F(ControlsTest, ManyStepsThatComeInGroupsOpenInColumns) {
    std::vector<EkString> names;
    for (const EkString& group : {EkString(u"Band "), EkString(u"Gain ")})
        for (int i = 1; i <= 12; ++i) names.push_back(group + EkString::FromInteger(i));
    int32_t choice = 0;
    EkSwitcher switcher(&window, u"v", std::make_unique<EkValueList>(&choice, names));
    Show(switcher);
    switcher.ShowValueMenu();
    user.Pass(10);
    EkWindow& menu = *EkWindows::Get().GetWindows().back();
    // Must stop the test if it fails, as the second layout is used below.
    ASSERT_EQ(menu.layouts.size(), 2u);
    EXPECT_EQ(menu.layouts[0]->GetItems().size(), 12u);
    // The third item of the second column, "Gain 3". Its place is on the screen, so the stub is
    // called directly and not through Press.
    user.MoveTo(menu.layouts[1]->GetItems()[2]->GetScreenPosition() + EkPoint{3, 3});
    user.Press(WindowInput::Left);
    Release();
    // The first column holds 0 to 11, so the item is 12 + 2 = 14.
    EXPECT_EQ(choice, 14);
}

TEST_F(ControlsTest, ValuesAreTyped) {
    double gain = 1;
    EkTracker slider(&window, u"t", std::make_unique<EkValueVolume>(&gain, 0, 4));
    Show(slider);
    // A press with Shift opens the entry of text. The key is let go before typing, so that it
    // doesn't count for the characters.
    user.modifiers = EkSystemEvent::Shift;
    Press({20, 10});
    Release();
    user.modifiers = 0;
    for (const char16_t character : std::u16string(u"-6")) user.Type(character);
    user.KeyDown(EkKey::Return);
    user.KeyUp(EkKey::Return);
    user.Pass(10);
    // The text is read as decibels: 10 to the power of -6 / 20 is about 0.501.
    EXPECT_NEAR(gain, 0.501, 0.001);
}
