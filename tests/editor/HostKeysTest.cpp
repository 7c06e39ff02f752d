/*
 * Feeds key codes and characters as a host sends them into a window and compares what a control in
 * it hears with a table. One listener serves the whole table, so its record is emptied before each
 * case. What the key-down call returns is checked along with the events.
 */
#include "host/HostKeys.h"

#include "gui/EkWindow.h"
#include "support/StubWindowSystem.h"

#include <gtest/gtest.h>

namespace {

// Writes down what it hears: 'A' for a character, +65 and -65 for a key.
struct Listener : EkControl {
    using EkControl::EkControl;
    bool OnSystemEvent(const EkSystemEvent& event) override {
        if (event.type == EkSystemEvent::Character)
            heard += " '" + EkString::FromCharacter(event.character).ToUTF8() + "'";
        if (event.type == EkSystemEvent::KeyDown) heard += " +" + std::to_string(event.key);
        if (event.type == EkSystemEvent::KeyUp) heard += " -" + std::to_string(event.key);
        // Keys are reported as handled, characters are not.
        return event.IsKey();
    }
    std::string heard;
};

} // namespace

TEST(HostKeys, BecomeCharactersAndKeys) {
    StubWindowSystem& user = StubWindowSystem::Open();
    EkWindow window(nullptr, u"window", u"");
    auto& listener = *new Listener(&window, u"listener");
    listener.size = {10, 10};
    window.Show();
    const struct {
        const char* what;
        int key;
        char16_t character;
        uint8_t modifiers;
        // A capital reads " 'A' +65 -65": the character, then key 65 down and up. With Shift the
        // digit 1 gives just '!', because key 49 would stand for the digit.
        const char* heard; // down, then up
    } cases[] = {
        {"letter", 0, 'a', 0, " 'a' +65 -65"},
        {"capital", 0, 'a', EkSystemEvent::Shift, " 'A' +65 -65"},
        {"digit", 0, '1', 0, " '1' +49 -49"},
        {"sign above a digit", 0, '1', EkSystemEvent::Shift, " '!'"},
        {"comma", 0, ',', 0, " ','"},
        {"left", 11, 0, 0, " +37 -37"},
        {"enter", 19, 0, 0, " +13 -13"},
        {"help", 23, 0, 0, " +47 -47"},
        {"back with its control character", 1, 8, 0, " +8 -8"},
        {"delete with its control character", 22, 127, 0, " +46 -46"},
        {"space", 7, 0, 0, " ' '"},
        {"space as a character", 7, ' ', 0, " ' '"},
        {"8 of the number pad, whose virtual key is the character of Space", 32, '8', 0, " '8' +56 -56"},
        {"clear", 3, 0, 0, ""},
        {"none", -5, 0, 0, ""},
        {"unknown", 99, 0, 0, ""},
    };
    for (const auto& [what, key, character, modifiers, heard] : cases) {
        listener.heard.clear();
        // The call below has no argument for modifiers, so Shift has to be held in the window
        // system.
        user.modifiers = modifiers;
        const bool isTaken = ProcessVSTKeyDown(true, key, character, window);
        ProcessVSTKeyDown(false, key, character, window);
        EXPECT_EQ(listener.heard, heard) << what;
        // An empty expectation, as for the unknown code 99, also means that the key is left to the
        // host.
        EXPECT_EQ(isTaken, *heard != 0) << what;
    }
}
