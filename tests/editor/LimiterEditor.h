/*
 * Gives each test a fresh plug-in with its editor open in a stub window system, and the moves of a
 * user: click, choose from a menu, enter a text. Controls are found by id. What a click sets off
 * may only be posted, so the helpers let time pass before they return. The members are built from
 * top to bottom, and the last one opens the editor with the help of those above it.
 */
#pragma once

#include "../effect/LimiterHost.h"
#include "controls/EkButton.h"
#include "controls/EkControlValue.h"
#include "controls/lists/EkMenu.h"
#include "editor/EditorHolder.h"
#include "editor/EkCustomEditor.h"
#include "editor/PluginPresets.h"
#include "gui/EkCaptionButton.h"
#include "support/StubWindowSystem.h"
#include "support/Texts.h"

#include <gtest/gtest.h>

// The limiter's open editor, with a user in front of it.
struct LimiterEditor : testing::Test {
    // The holder is destroyed before the host, so the plug-in would be left with a pointer to a
    // dead editor.
    ~LimiterEditor() override { host.plugin.editorLink = nullptr; }
    static void TearDownTestSuite() { EkWindows::Get().Close(); }

    // Somewhere below a control; its path may skip levels.
    template <class Control = EkControl> static Control* Find(EkControl& from, std::u16string_view id) {
        // Depth first, and the starting control itself is not considered. One with the right id
        // but another type is passed over, and the search goes on below it.
        for (EkControl* const child : from.GetChildren()) {
            if (child->GetId() == id && dynamic_cast<Control*>(child)) return dynamic_cast<Control*>(child);
            if (auto* const found = Find<Control>(*child, id)) return found;
        }
        return nullptr;
    }
    template <class Control = EkControl> Control& Get(EkControl& from, std::u16string_view id) {
        auto* const found = Find<Control>(from, id);
        // Throwing ends the test with the id in its message, where a null pointer would crash it.
        if (!found) throw EkException(u"No control " + EkString(id));
        return *found;
    }
    EkWindow* FindWindow(std::u16string_view id) {
        for (EkWindow* const window : editor->GetWindow().ownedWindows)
            if (window->GetId() == id) return window;
        return nullptr;
    }
    // What opened last.
    EkWindow& GetTopWindow() { return *EkWindows::Get().GetWindows().back(); }

    void Click(EkControl& control) {
        // The cast throws for a control that is no button.
        dynamic_cast<EkButton&>(control).Click(control.windowPosition);
        user.Pass(10);
        user.Pass(10);
    }
    // In the caption of a control.
    void ClickCaption(EkControl& control, std::u16string_view id) {
        for (const auto& button : control.captionButtons)
            if (button->GetId() == id) {
                // The event is posted directly, past the button's own handling, so a switch has to
                // be turned here before its handlers look at it.
                if (button->IsSwitch()) button->SetSwitched(!button->IsSwitched());
                button->OnClick.Post({&control, button.get()});
                return user.Pass(10);
            }
        throw EkException(u"No button " + EkString(id));
    }
    // From the menu that is open.
    void ChooseValue(int value) {
        // The menu must have opened last, or the cast throws. Items are found by their value,
        // which need not be their row.
        auto& menu = dynamic_cast<EkMenu&>(GetTopWindow());
        int row = 0;
        while (menu.GetList().GetItem(row)->value != value) ++row;
        menu.GetList().SetCurrentItem(row);
        menu.ExecuteCurrent();
        user.Pass(10);
        user.Pass(10);
    }
    void Enter(EkControlValue& control, std::u16string_view text) {
        control.EnterText(text);
        user.Pass(10);
    }
    // One entry for each parameter in the order of their indices, so two snapshots can be compared
    // with ==.
    std::vector<double> GetPositions() const {
        std::vector<double> positions;
        for (int i = 0; i < host.plugin.GetParameterCount(); ++i)
            positions.push_back(host.plugin.GetParameter(i));
        return positions;
    }

    StubWindowSystem& user = StubWindowSystem::Open();
    LimiterHost host;
    PluginPresets presets{host.plugin};
    EditorHolder holder{[this] { return std::make_unique<EkCustomEditor>(host.plugin, presets); }};
    // Must stay the last member: OpenEditor uses the host, the presets and the holder.
    EkCustomEditor* const editor = OpenEditor();

  private:
    EkCustomEditor* OpenEditor() {
        // The plug-in knows its holder before the editor is made.
        host.plugin.editorLink = &holder;
        holder.Create();
        holder.Prepare({});
        holder.Open(7);
        user.Pass(100);
        // The cast holds because the function given to the holder makes no other kind of editor.
        return static_cast<EkCustomEditor*>(holder.GetEditor());
    }
};
