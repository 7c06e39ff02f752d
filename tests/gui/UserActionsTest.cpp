/*
 * RunCases builds one window of Recorders and passes each script to User::Do, which splits it into
 * actions and has Act carry them out. The Recorders write what reaches them into theLog, and Do
 * returns that text for comparison with the expected one. StubUser and XUser differ only in how
 * they act. The cases share the window and run in order, so pointer, focus and active window carry
 * over from one to the next.
 */
#include "gui/EkWindow.h"
#include "support/StubWindowSystem.h"
#include "support/XServer.h"

#include <gtest/gtest.h>

#include <sstream>

// The same actions of a user, with the events that each control must get: once on the stub, once on a real X
// server.

namespace {

// Shared by all Recorders, and emptied at the start of each script.
std::string theLog;

// Only direct repeats are dropped: "a Move" twice in a row makes one line, but "a Move" after "b
// Move" makes a new one.
void Log(const std::string& entry) {
    // Servers differ in how many moves they report.
    if (!entry.ends_with("Move") || !theLog.ends_with(entry + "\n")) theLog += entry + "\n";
}

class Recorder : public EkControl {
  public:
    Recorder(EkControl* parent, EkString id, const EkRect& place) : EkControl(parent, std::move(id)) {
        position = place.GetPosition();
        size = place.GetSize();
        OnClick.AddHandler(*this, [this] { Say("Click"); });
        OnDoubleClick.AddHandler(*this, [this] { Say("Double"); });
        OnRightClick.AddHandler(*this, [this] { Say("RightClick"); });
        // Each Recorder listens for Ctrl+S, so the log also shows that only the focused one
        // answers.
        EkKeyboardShortcut save;
        save.key = 'S';
        save.modifiers = EkSystemEvent::Ctrl;
        OnKeyboardShortcut.AddHandler(
            *this, [this] { Say("Shortcut"); }, save);
    }
    // Logs first and then lets the base class work, so an event stands before what follows from
    // it, as Up stands before Click.
    bool OnSystemEvent(const EkSystemEvent& event) override {
        // Indexed by event.type, so the order must be that of the types in EkSystemEvent.
        static const char* const names[] = {"Down",
                                            "RightDown",
                                            "MiddleDown",
                                            "Up",
                                            "RightUp",
                                            "MiddleUp",
                                            "DoubleClick",
                                            "RightDoubleClick",
                                            "MiddleDoubleClick",
                                            "Move",
                                            "Wheel",
                                            "Enter",
                                            "Leave",
                                            "KeyDown",
                                            "KeyUp",
                                            "Character",
                                            "Focus",
                                            "Blur",
                                            "WindowFocus",
                                            "Collapsed",
                                            "Hidden",
                                            "PopupClosed"};
        // Goes right behind the name, as in "KeyDown9" for Tab or "Wheel-1" for one step back.
        std::string detail;
        if (event.type == EkSystemEvent::KeyDown || event.type == EkSystemEvent::KeyUp)
            detail = std::to_string(event.key);
        if (event.type == EkSystemEvent::Character) detail = std::to_string(int(event.character));
        if (event.type == EkSystemEvent::MouseWheel) detail = std::to_string(event.GetWheelSteps());
        Say(names[event.type] + detail);
        return EkControl::OnSystemEvent(event);
    }

  private:
    void Say(const std::string& what) { Log(GetId().ToUTF8() + " " + what); }
};

// A user of a window at 100, 50 on the screen.
class User {
  public:
    virtual ~User() = default;
    virtual void Act(const std::string& action, const std::vector<std::string>& details) = 0;

    // Commas part the actions and blanks the words: "move 130 80, press right" calls Act with
    // "move" and {"130", "80"}, then with "press" and {"right"}. The blank after a comma is
    // skipped.
    std::string Do(const std::string& script) {
        theLog.clear();
        std::istringstream lines(script);
        for (std::string line; std::getline(lines, line, ',');) {
            std::istringstream words(line);
            std::string action;
            std::vector<std::string> details;
            words >> action;
            for (std::string word; words >> word;) details.push_back(word);
            Act(action, details);
        }
        return theLog;
    }
};

class StubUser final : public User {
  public:
    StubUser() : user(StubWindowSystem::Open()) {}
    ~StubUser() override { EkWindows::Get().Close(); }
    void Act(const std::string& action, const std::vector<std::string>& details) override {
        if (action == "move") user.MoveTo({std::stoi(details[0]), std::stoi(details[1])});
        if (action == "press") user.Press(GetButton(details));
        if (action == "release") user.Release(GetButton(details));
        // Both clicks come without any time between them, so they count as a double click.
        for (int i = action == "doubleclick" ? 2 : 0; i > 0; --i) {
            user.Press(WindowInput::Left);
            user.Release(WindowInput::Left);
        }
        // One step of the wheel is 120 units, and the log shows it as 1.
        if (action == "wheel") user.Wheel(120 * std::stoi(details[0]));
        if (action == "key") {
            // Key code and typed character, where 0 means that the key types nothing. Tab does
            // type one, and by then its KeyDown has moved the focus: c gets the key, a the
            // character. A name that isn't listed makes `at` throw.
            static const std::map<std::string, std::pair<uint32_t, char16_t>> keys = {
                {"Tab", {EkKey::Tab, 9}},
                {"Left", {EkKey::Left, 0}},
                {"s", {'S', u's'}},
                {"F5", {EkKey::F1 + 4, 0}}};
            const bool isControl = details.size() > 1 && details[1] == "ctrl";
            const auto [key, character] = keys.at(details[0]);
            // With Ctrl held no character is typed. Ctrl goes up before the key itself, since the
            // events expected from both users have KeyUp17 before KeyUp83.
            if (isControl) {
                user.KeyDown(EkKey::Control);
                user.modifiers |= EkSystemEvent::Ctrl;
            }
            user.KeyDown(key);
            if (character && !isControl) user.Type(character);
            if (isControl) user.KeyUp(EkKey::Control);
            user.KeyUp(key);
            user.modifiers &= uint8_t(~EkSystemEvent::Ctrl);
        }
        // Each action gets 20 ms to take effect. A script pauses where a press soon after an
        // earlier click could pass for a double click.
        user.Pass(action == "pause" ? 500 : 20);
    }

  private:
    // Left unless the script says "right", also when it names no button.
    static WindowInput::Button GetButton(const std::vector<std::string>& details) {
        return !details.empty() && details[0] == "right" ? WindowInput::Right : WindowInput::Left;
    }
    StubWindowSystem& user;
};

class XUser final : public User {
  public:
    XUser() { EkWindows::Get().Open(); }
    ~XUser() override { EkWindows::Get().Close(); }
    void Act(const std::string& action, const std::vector<std::string>& details) override {
        const bool isRight = !details.empty() && details[0] == "right";
        // X numbers the left button 1 and the right one 3, and reports the wheel as clicks of 4
        // for up and 5 for down.
        if (action == "move") XServer::Do("mousemove " + details[0] + " " + details[1]);
        if (action == "press") XServer::Do(isRight ? "mousedown 3" : "mousedown 1");
        if (action == "release") XServer::Do(isRight ? "mouseup 3" : "mouseup 1");
        // At once, or a busy machine makes two clicks of it.
        if (action == "doubleclick") XServer::Do("mousedown 1 mouseup 1 mousedown 1 mouseup 1");
        // Only the sign counts here; each action turns the wheel by one step.
        if (action == "wheel") XServer::Do(std::stoi(details[0]) > 0 ? "click 4" : "click 5");
        // "key s ctrl" becomes "key ctrl+s".
        if (action == "key") XServer::Do("key " + (details.size() > 1 ? details[1] + "+" : "") + details[0]);
        if (action == "pause") SleepMilliseconds(500);
        // The answer comes after all that has happened before, and what follows from it after that.
        for (int i = 0; i < 3; ++i) {
            EkWindows::Get().GetSystem()->GetCursorPos();
            EkWindows::Get().Pump();
        }
    }

  private:
    // As a member it is there before the constructor opens the windows, and it goes only after the
    // destructor has closed them.
    XServer server;
};

// The coordinates are those of the screen. The window starts at 100, 50, so 130 80 is 30, 30
// within it and hits `a`, and 230 80 is 130, 30 and hits `b`. 140 150 is 40, 100, which is 30, 20
// within `p` and so inside `c`. A new case in the middle changes where the later ones start:
// "wheel" reaches b only because the pointer was left there.
struct Case {
    const char *what, *actions, *events;
};

// The window has `a` and `b` side by side, and below them the panel `p` with `c` in it.
constexpr Case cases[] = {
    {"an inactive window only shows the pointer", "move 130 80", ""},
    {"a click makes it active", "press, release", "a Enter\na Down\na Up\na Click\n"},
    {"a drag ends outside", "pause, press, move 90 20, move 900 700, release",
     "a Down\na Move\na Up\na Leave\n"},
    {"from one to the other", "move 130 80, move 230 80", "a Enter\na Move\na Leave\nb Enter\nb Move\n"},
    {"double click", "pause, doubleclick",
     "a Blur\nb Focus\nb Down\nb Up\nb DoubleClick\nb Down\nb Up\nb Click\nb Double\nb Click\n"},
    {"wheel", "wheel 1, wheel -1", "b Wheel1\nb Wheel-1\n"},
    {"inner control", "move 140 150", "b Leave\np Enter\nc Enter\nc Move\np Move\n"},
    {"right click", "press right, release right", "b Blur\nc Focus\nc RightDown\nc RightUp\nc RightClick\n"},
    {"tab", "key Tab", "c KeyDown9\nc Blur\na Focus\na Character9\na KeyUp9\n"},
    {"typing", "key s", "a KeyDown83\na Character115\na KeyUp83\n"},
    {"shortcut", "key s ctrl", "a KeyDown17\na KeyDown83\na KeyUp17\na KeyUp83\na Shortcut\n"},
};

void RunCases(User& user) {
    // Lives in this function, so it is gone before the caller's user closes the window system.
    EkWindow window(nullptr, u"window", u"");
    window.SetCaptionType(EkCaptionType::None);
    window.GetWindow().moveToScreenCenter = false;
    window.minimalClientSize = {298, 198};
    window.position = {100, 50};
    Recorder a(&window, u"a", {10, 10, 69, 49}), b(&window, u"b", {100, 10, 159, 49});
    Recorder p(&window, u"p", {10, 80, 159, 159}), c(&p, u"c", {5, 5, 44, 34});
    // Corners are inclusive, so this is a single pixel at the place from which the scripts count.
    window.GetWindow().system->rect = {100, 50, 100, 50};
    window.Show();
    // A mismatch doesn't end the loop, but the cases after it may then fail as a consequence.
    for (const Case& test : cases) EXPECT_EQ(user.Do(test.actions), test.events) << test.what;
}

} // namespace

TEST(UserActions, OnTheStub) {
    StubUser user;
    RunCases(user);
}

TEST(UserActions, OnAnXServer) {
    XUser user;
    RunCases(user);
}
