#pragma once

#include "controls/lists/EkMenu.h"
#include "gui/EkCaptionButton.h"
#include "support/StubWindowSystem.h"

#include <functional>
#include <map>
#include <random>
#include <set>
#include <stdexcept>

// Somebody who tries whatever the window on top shows: drags, clicks, turns the wheel, types, chooses from
// menus. Always what was tried least, so that nothing is left out in the end.
//
//     BusyUser user(screen);
//     for (int i = 0; i < 1000; ++i) user.Act();
class BusyUser {
  public:
    explicit BusyUser(StubWindowSystem& screen) : screen(screen) {}

    // With the gate held.
    void Act() {
        EkWindow* const top = GetTopWindow();
        if (!top) return;
        windows.insert(top->GetId().ToUTF8());
        if (auto* const menu = dynamic_cast<EkMenu*>(top))
            Choose(*menu);
        else if (top->GetOwner() && ++actions[top->GetId().ToUTF8()] % patience == 0)
            top->Close();
        else
            Try(*top);
        screen.Pass(20);
    }

    // What nobody finds by chance: a button by its own id or that of its caption button, and what the menu
    // that it opens is asked for.
    struct Way {
        std::u16string_view control, captionButton = {};
        std::optional<WindowInput::Button> button = {};
        int menuValue = -1;
        bool changesSound = false;
    };
    // From the window that owns all others.
    void Go(const Way& way) {
        CloseDialogs();
        EkControl* const control = Find(*GetTopWindow(), way.control);
        if (!control) throw std::runtime_error("no control " + EkString(way.control).ToUTF8());
        if (way.button) {
            const EkRect& seen = control->visibleRect;
            screen.MoveTo(control->GetWindowOrigin() + control->windowPosition +
                          EkPoint{(seen.x1 + seen.x2) / 2, (seen.y1 + seen.y2) / 2});
            screen.Press(*way.button);
            screen.Release(*way.button);
        } else {
            PressCaptionButton(*control, [&](auto& button) { return button.GetId() == way.captionButton; });
        }
        screen.Pass(20);
        screen.Pass(20);
        auto* const menu = dynamic_cast<EkMenu*>(GetTopWindow());
        if (way.menuValue < 0) return;
        if (!menu) throw std::runtime_error("no menu of " + EkString(way.control).ToUTF8());
        int row = 0;
        while (menu->GetList().GetItem(row)->value != way.menuValue) ++row;
        menu->GetList().SetCurrentItem(row);
        menu->ExecuteCurrent();
        screen.Pass(20);
        screen.Pass(20);
    }
    // The control itself or one below it; null: none.
    static EkControl* Find(EkControl& from, std::u16string_view id) {
        if (from.GetId() == id) return &from;
        for (EkControl* const child : from.GetChildren())
            if (EkControl* const found = Find(*child, id)) return found;
        return nullptr;
    }
    static bool HasDialog() {
        const EkWindow* const top = GetTopWindow();
        return top && top->GetOwner();
    }
    void CloseDialogs() {
        for (EkWindow* top = GetTopWindow(); top && top->GetOwner(); top = GetTopWindow()) {
            top->Close();
            screen.Pass(20);
        }
        screen.Pass(200); // for so long a press belongs to what has just closed
    }

    // If set: what may be done with a control, by its path. Nothing is chosen from menus then.
    enum Permission { Nothing, RightClicks, Everything };
    std::function<Permission(const std::string& path)> permit;

    std::set<std::string> windows; // that were open, by id
    std::string last;              // what was done
    int GetTriedControls() const { return int(tried.size()); }

  private:
    enum Gesture { Drag, Click, Wheel, RightClick, Type, DoubleClick, CaptionButton, GestureCount };
    static constexpr int patience = 60; // so many actions in one dialog

    static EkWindow* GetTopWindow() {
        EkWindow* top = nullptr;
        for (EkWindow* const window : EkWindows::Get().GetWindows())
            if (window->IsWindowVisible()) top = window;
        return top;
    }
    int GetRandom(int from, int to) { return std::uniform_int_distribution(from, to)(random); }

    // The next row each time.
    void Choose(EkMenu& menu) {
        const int rows = menu.GetList().GetItemCount();
        if (permit) return menu.Cancel();
        const int row = rows > 0 ? chosen[menu.GetList().GetItem(0)->GetText().ToUTF8()]++ % (rows + 1) : 0;
        if (row == rows) return menu.Cancel();
        for (int i = 0; i <= row; ++i) Press(EkKey::Down);
        Press(EkKey::Return);
    }
    void Press(uint32_t key) {
        screen.KeyDown(key);
        screen.KeyUp(key);
    }

    void Try(EkWindow& window) {
        EkControl* least = nullptr;
        std::string leastPath;
        int leastTimes = 0;
        const std::function<void(EkControl&)> look = [&](EkControl& control) {
            if (!control.IsShown() || control.visibleRect.IsEmpty()) return;
            const std::string path = control.GetIdPath().ToUTF8();
            const int times = tried[path];
            if (!least || times < leastTimes) least = &control, leastPath = path, leastTimes = times;
            for (EkControl* const child : control.GetChildren()) look(*child);
        };
        look(window);
        ++tried[leastPath];
        const Permission permission = permit ? permit(leastPath) : Everything;
        if (permission == Nothing) return;
        Do(permission == RightClicks ? RightClick : Gesture(leastTimes % GestureCount), *least);
    }

    template <class Select> static void PressCaptionButton(EkControl& control, Select select) {
        for (const auto& button : control.captionButtons) {
            if (!button->enabled || !button->shown || !select(*button)) continue;
            if (button->IsSwitch()) button->SetSwitched(!button->IsSwitched());
            button->OnClick.Post({&control, button.get()});
            return;
        }
    }

    void Do(Gesture gesture, EkControl& control) {
        last = control.GetIdPath().ToUTF8() + ", gesture " + std::to_string(gesture);
        const EkRect& seen = control.visibleRect;
        const EkPoint inside{GetRandom(seen.x1, seen.x2), GetRandom(seen.y1, seen.y2)};
        const EkPoint point = control.GetWindowOrigin() + control.windowPosition + inside;
        screen.MoveTo(point);
        switch (gesture) {
        case Drag:
            screen.Press(WindowInput::Left);
            for (int i = 0; i < 8; ++i) {
                screen.Pass(10);
                screen.MoveTo(point + EkPoint{GetRandom(-40, 40), GetRandom(-40, 40)});
            }
            screen.Release(WindowInput::Left);
            break;
        case DoubleClick:
            screen.Press(WindowInput::Left);
            screen.Release(WindowInput::Left);
            [[fallthrough]];
        case Click:
            screen.Press(WindowInput::Left);
            screen.Release(WindowInput::Left);
            break;
        case Wheel:
            screen.Wheel(GetRandom(0, 1) ? 120 : -120);
            break;
        case RightClick:
            screen.Press(WindowInput::Right);
            screen.Release(WindowInput::Right);
            break;
        case Type:
            control.SetFocus();
            if (!control.ContainsFocus()) break;
            for (const uint32_t key : {EkKey::Up, EkKey::Right, EkKey::Down}) Press(key);
            screen.Type(u'5');
            break;
        case CaptionButton:
            PressCaptionButton(control, [&](auto&) { return GetRandom(0, 2) == 0; });
            break;
        case GestureCount:
            break;
        }
    }

    StubWindowSystem& screen;
    std::mt19937 random{7};
    std::map<std::string, int> tried;           // by path
    std::map<std::string, int> chosen, actions; // by the first row of a menu, by window
};
