/*
 * Replays one fixed session of simulated input on a window with a panel, two controls and a
 * dialog. Each handler in Mortal goes through Call, which numbers the calls and deletes the chosen
 * victim at number fatalCall. The test first runs a session without a victim to learn how many
 * calls there are, then one session for each pair of victim and number. The globals carry these
 * settings, so they must be set before UseWindow.
 */
#include "gui/EkWindow.h"
#include "support/StubWindowSystem.h"

#include <gtest/gtest.h>

// Handlers may destroy anything. A user does a bit of everything, and at one call of a handler after the
// other a control disappears: the one that is called, its parent, or the whole window. AddressSanitizer is
// the judge.

namespace {

enum class Victim { Control, Parent, Window };

// With -1 no call is fatal, because callCount starts at 0 and only grows during a session.
int callCount = 0, fatalCall = -1;
Victim victim;

// True when the control is gone.
bool Call(EkControl& control) {
    // Compared before it is raised, so the first call is number 0. Counting goes on after the
    // fatal call, which therefore comes only once in a session.
    if (callCount++ != fatalCall) return false;
    // A control without a parent takes its root down instead, so Parent still destroys something
    // there.
    delete (victim == Victim::Control                         ? &control
            : victim == Victim::Parent && control.GetParent() ? control.GetParent()
                                                              : &control.GetRoot());
    return true;
}

// Each override asks Call first. When that returns true the object is gone, and the override must
// return without touching a member or calling Base.
template <class Base> class Mortal : public Base {
  public:
    template <class... Arguments> explicit Mortal(EkControl* parent, Arguments&&... arguments)
        : Base(parent, std::forward<Arguments>(arguments)...) {
        this->hoverHighlight = this->pressable = true;
        const auto call = [this] { Call(*this); };
        this->OnPress.AddHandler(*this, call);
        this->OnClick.AddHandler(*this, call);
        this->OnDoubleClick.AddHandler(*this, call);
        this->OnChange.AddHandler(*this, call);
        this->OnPainted.AddHandler(*this, call);
        EkKeyboardShortcut shortcut;
        shortcut.key = 'K';
        this->OnKeyboardShortcut.AddHandler(*this, call, shortcut);
    }
    bool PreviewSystemEvent(EkControl* child, const EkSystemEvent& event) override {
        return Call(*this) || Base::PreviewSystemEvent(child, event);
    }
    bool OnSystemEvent(const EkSystemEvent& event) override {
        return Call(*this) || Base::OnSystemEvent(event);
    }
    bool OnWindowEvent(const EkSystemEvent& event) override {
        return Call(*this) || Base::OnWindowEvent(event);
    }
    void OnMouseEnter() override {
        if (!Call(*this)) Base::OnMouseEnter();
    }
    void OnMouseLeave() override {
        if (!Call(*this)) Base::OnMouseLeave();
    }
    void OnTimer() override {
        if (!Call(*this)) Base::OnTimer();
    }
    void OnCollapse() override { Call(*this); }
    // Without override this compiles whether Base declares QueryClose or not. It gives false once
    // Call has deleted the control.
    virtual bool QueryClose() { return !Call(*this); }
    bool OnDropFiles(const EkStringList& paths) override { return Call(*this) || Base::OnDropFiles(paths); }
    void ShowHelp(EkControl& control, HelpRequest how) override {
        if (!Call(*this)) Base::ShowHelp(control, how);
    }
};

// Returns how many handlers were called.
int UseWindow() {
    callCount = 0;
    StubWindowSystem& user = StubWindowSystem::Open();
    auto* const window = new Mortal<EkWindow>(nullptr, EkString(u"window"), EkString(u"Title"));
    // After the setup, any step may delete any of these objects. They are then reached only
    // through such pointers, tested right before use; the plain window and panel serve for the
    // setup alone.
    const EkWindowPointer living(window);
    auto* const panel = new Mortal<EkControl>(window, EkString(u"panel"));
    panel->position = {10, 10};
    panel->size = {200, 100};
    panel->AddToHookList();
    const EkControlPointer control(new Mortal<EkControl>(panel, EkString(u"control"))),
        other(new Mortal<EkControl>(panel, EkString(u"b")));
    control->position = {10, 10};
    other->position = {100, 10};
    control->size = other->size = {60, 60};
    control->acceptsDroppedFiles = true;
    const EkWindowPointer dialog(new Mortal<EkWindow>(window, EkString(u"dialog"), EkString(u"Dialog")));
    dialog->minimalClientSize = {50, 50};

    const auto with = [](const auto& target, auto&& use) {
        if (target) use(*target);
    };
    with(living, [](EkWindow& w) { w.Show(); });
    EkPoint at;
    with(control, [&](EkControl& c) { at = c.GetRoot().position + c.windowPosition + EkPoint{20, 20}; });
    user.MoveTo(at);
    for (int i = 0; i < 2; ++i) {
        user.Press(WindowInput::Left);
        user.MoveTo(at + EkPoint{3, 0});
        user.Release(WindowInput::Left);
    }
    user.Pass(20);
    user.Press(WindowInput::Right);
    user.MoveTo({-5, -5});
    user.Release(WindowInput::Right);
    // In the panel this is x 10 + 20 + 90 = 120, inside the other control, which starts at 100 and
    // is 60 wide.
    user.MoveTo(at + EkPoint{90, 0});
    user.Wheel(120);
    for (const uint32_t key : {uint32_t('K'), uint32_t(EkKey::Tab), uint32_t(EkKey::F1)}) {
        user.KeyDown(key);
        user.KeyUp(key);
    }
    user.Type(u'k');
    with(control, [](EkControl& c) {
        c.SetTimer(10);
        c.PostChangeEvent();
    });
    user.Pass(20);
    with(control, [](EkControl& c) { c.SetCollapsed(true); });
    with(control, [](EkControl& c) { c.SetEnabled(false); });
    with(other, [](EkControl& c) { c.SetVisible(false); });
    with(living, [](EkWindow& w) {
        EkStringList files;
        files.Add(u"/tmp/file");
        EkWindows::Get().GetInput().Drop(w, files);
    });
    with(dialog, [&](EkWindow& d) { d.ShowModeless(living); });
    user.Pass(20);
    // The caption moves the window.
    with(living, [&](EkWindow& w) { user.MoveTo(w.position + EkPoint{40, 3}); });
    user.Press(WindowInput::Left);
    user.MoveTo({300, 300});
    user.Release(WindowInput::Left);
    with(living, [](EkWindow& w) { w.SetSizeAndNotify({400, 300}); });
    user.KeyDown(EkKey::Escape);
    user.Pass(20);
    user.Pass(20);
    // Deletes nothing if the window died on the way, since the pointer is then null.
    delete living;
    EkWindows::Get().Close();
    return callCount;
}

} // namespace

TEST(Destruction, FromAnyHandler) {
    fatalCall = -1;
    const int calls = UseWindow();
    // Guards the loops below, which would pass without trying anything if no handler were called.
    EXPECT_GT(calls, 100);
    // Victim has int beneath it, so it can hold the value after Window that ends the loop. A
    // number means the same handler as in the counted session only as long as both sessions run
    // alike up to it.
    for (victim = Victim::Control; victim <= Victim::Window; victim = Victim(int(victim) + 1))
        for (fatalCall = 0; fatalCall < calls; ++fatalCall) UseWindow();
}
