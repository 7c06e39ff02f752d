#include "support/StubWindowSystem.h"

#include <gtest/gtest.h>

// Handlers may destroy anything. A user does a bit of everything, and at one call of a handler after the
// other a control disappears: the one that is called, its parent, or the whole window. AddressSanitizer is
// the judge.

namespace {

enum class Victim { Control, Parent, Window };

int callCount = 0, fatalCall = -1;
Victim victim;

// True when the control is gone.
bool Call(EkControl& control) {
    if (callCount++ != fatalCall) return false;
    delete (victim == Victim::Control                         ? &control
            : victim == Victim::Parent && control.GetParent() ? control.GetParent()
                                                              : &control.GetRoot());
    return true;
}

class Mortal : public EkControl {
  public:
    Mortal(EkControl* parent, EkString id) : EkControl(parent, std::move(id)) {
        hoverHighlight = pressable = true;
        const auto call = [this] { Call(*this); };
        OnPress.AddHandler(*this, call);
        OnClick.AddHandler(*this, call);
        OnDoubleClick.AddHandler(*this, call);
        OnChange.AddHandler(*this, call);
        OnPainted.AddHandler(*this, call);
        EkKeyboardShortcut shortcut;
        shortcut.key = 'K';
        OnKeyboardShortcut.AddHandler(*this, call, shortcut);
    }
    bool PreviewSystemEvent(EkControl* child, const EkSystemEvent& event) override {
        return Call(*this) || EkControl::PreviewSystemEvent(child, event);
    }
    bool OnSystemEvent(const EkSystemEvent& event) override {
        return Call(*this) || EkControl::OnSystemEvent(event);
    }
    bool OnWindowEvent(const EkSystemEvent& event) override {
        return Call(*this) || EkControl::OnWindowEvent(event);
    }
    void OnMouseEnter() override {
        if (!Call(*this)) EkControl::OnMouseEnter();
    }
    void OnMouseLeave() override {
        if (!Call(*this)) EkControl::OnMouseLeave();
    }
    void OnTimer() override {
        if (!Call(*this)) EkControl::OnTimer();
    }
    void OnCollapse() override { Call(*this); }
    bool QueryClose() override { return !Call(*this); }
    bool OnDropFiles(const EkStringList& paths) override {
        return Call(*this) || EkControl::OnDropFiles(paths);
    }
    void ShowHelp(EkControl& control) override {
        if (!Call(*this)) EkControl::ShowHelp(control);
    }
};

// Returns how many handlers were called.
int UseWindow() {
    callCount = 0;
    StubWindowSystem& user = StubWindowSystem::Open();
    auto* const window = new Mortal(nullptr, u"window");
    window->CreateTopLevelWindow(nullptr, u"Title");
    const EkControlPointer living(window);
    auto* const panel = new Mortal(window, u"panel");
    panel->position = {10, 10};
    panel->size = {200, 100};
    panel->AddToHookList();
    const EkControlPointer control(new Mortal(panel, u"control")), other(new Mortal(panel, u"b"));
    control->position = {10, 10};
    other->position = {100, 10};
    control->size = other->size = {60, 60};
    control->acceptsDroppedFiles = true;
    const EkControlPointer dialog(new Mortal(nullptr, u"dialog"));
    dialog->CreateTopLevelWindow(window, u"Dialog");
    dialog->minimalClientSize = {50, 50};

    const auto with = [](const EkControlPointer& target, auto&& use) {
        if (target) use(*target);
    };
    with(living, [](EkControl& w) { w.Show(); });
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
    with(living, [](EkControl& w) {
        EkStringList files;
        files.Add(u"/tmp/file");
        EkWindows::Get().GetInput().Drop(w, files);
    });
    with(dialog, [&](EkControl& d) { d.ShowModeless(living); });
    user.Pass(20);
    // The caption moves the window.
    with(living, [&](EkControl& w) { user.MoveTo(w.position + EkPoint{40, 3}); });
    user.Press(WindowInput::Left);
    user.MoveTo({300, 300});
    user.Release(WindowInput::Left);
    with(living, [](EkControl& w) { w.SetSizeAndNotify({400, 300}); });
    user.KeyDown(EkKey::Escape);
    user.Pass(20);
    user.Pass(20);
    delete living;
    EkWindows::Get().Close();
    return callCount;
}

} // namespace

TEST(Destruction, FromAnyHandler) {
    fatalCall = -1;
    const int calls = UseWindow();
    EXPECT_GT(calls, 100);
    for (victim = Victim::Control; victim <= Victim::Window; victim = Victim(int(victim) + 1))
        for (fatalCall = 0; fatalCall < calls; ++fatalCall) UseWindow();
}
