/*
 * Works the on-screen keyboard by mouse and checks the text that it gives back to its edit, and
 * looks at which keys it offers for a filter. Keys are controls somewhere below the keyboard and
 * are found by their ids. Windows live in an inner block, so they are gone before EkWindows is
 * closed.
 */
#include "controls/EkKeyboardControl.h"
#include "gui/EkLayoutSide.h"
#include "support/StubWindowSystem.h"
#include "support/Texts.h"

#include <gtest/gtest.h>

namespace {

// Searches depth first, a child before what lies below it, and gives null if no control has the
// id.
EkControl* Find(EkControl& parent, const EkString& id) {
    for (EkControl* const child : parent.GetChildren()) {
        if (child->GetId() == id) return child;
        if (EkControl* const found = Find(*child, id)) return found;
    }
    return nullptr;
}

} // namespace

TEST(EkKeyboardControl, WritesSentencesAndGivesTheTextBack) {
    StubWindowSystem& user = StubWindowSystem::Open();
    {
        EkWindow window(nullptr, {}, {});
        auto* const edit = new EkEdit(&window, u"edit", u"bass");
        int changes = 0;
        edit->OnChange.AddHandler(window, [&] { ++changes; });
        (new EkLayoutVertical(&window))->AddControl(*edit);
        window.ShowModeless(nullptr);
        // A keyboard placed beside the edit would leave the screen from here, so it has to move to
        // fit.
        window.SetWindowPosition({1900, 1030}); // in the corner of the screen
        user.Pass(10);
        edit->ShowKeyboard();
        user.Pass(10);
        EkWindow& keyboard = *EkWindows::Get().GetWindows().back();
        ASSERT_NE(&keyboard, &window);
        EXPECT_TRUE(user.monitors[0].Contains(keyboard.GetWindowRect()));

        const auto click = [&](const EkString& key) {
            EkControl* const control = Find(keyboard, key);
            ASSERT_TRUE(control);
            user.MoveTo(control->GetScreenPosition() + EkPoint{control->size.x / 2, control->size.y / 2});
            user.Press(WindowInput::Left);
            user.Release(WindowInput::Left);
            user.Pass(1000);
        };
        // The keyboard has an edit of its own, filled with "bass". With all of it selected, the
        // first key replaces the text instead of adding to it.
        static_cast<EkEdit*>(Find(keyboard, u"Edit"))->SelectAll();
        for (const char16_t* const key :
             {u"B", u"A", u"S", u"S", u".", u"Spacebar", u"O", u"K", u"BackSpace"})
            click(EkString(std::u16string_view(key)));
        // What is typed stays in the keyboard until Close, which hands it over as one change.
        EXPECT_EQ(edit->GetText(), u"bass");
        EXPECT_EQ(changes, 0);
        click(u"Close");
        // The keys bear capitals, but just the first letter and the one after the full stop are
        // written so. BackSpace has taken the K.
        EXPECT_EQ(edit->GetText(), u"Bass. O");
        EXPECT_EQ(changes, 1);
    }
    EkWindows::Get().Close();
}

TEST(EkKeyboardControl, HasTheKeysThatTheFilterLetsThrough) {
    StubWindowSystem::Open();
    {
        EkWindow window(nullptr, {}, {});
        // The window owns both keyboards. Keys can be absent or disabled: Q is missing among the
        // numbers, while G is there in the hexadecimal one but can't be used.
        auto& numbers = *new EkKeyboardControl(&window, u"numbers", EkCharFilter::FloatFilter, false);
        EXPECT_TRUE(Find(numbers, u"7") && Find(numbers, u"Delete"));
        EXPECT_FALSE(Find(numbers, u"Q") || Find(numbers, u"SpecChar") || Find(numbers, u"Tab"));
        auto& hexadecimal =
            *new EkKeyboardControl(&window, u"hexadecimal", EkCharFilter::IntegerHexaFilter, true);
        EXPECT_TRUE(Find(hexadecimal, u"F")->IsEnabled() && Find(hexadecimal, u"Tab"));
        EXPECT_FALSE(Find(hexadecimal, u"G")->IsEnabled());
    }
    EkWindows::Get().Close();
}
