#pragma once

#include "editor/EditorHolder.h"
#include "foundation/GuiDoor.h"

#include <optional>

// The editor of an instance as its host uses it, in any format. Each call opens a door (GuiDoor.h), at whose
// end the host may be called, and may end the instance. So callers touch nothing of it afterwards.
class HostEditor {
  public:
    // The host is asked for another size, in pixels. False when it refuses.
    using AskHost = std::function<bool(EkPoint size)>;

    // Without a window there is no editor.
    HostEditor(EkAudioPlugin& plugin, GuiInstance& gui, std::unique_ptr<EditorHolder> window,
               AskHost askHost);
    // With the gate held.
    ~HostEditor();

    bool Exists() const { return window != nullptr; }
    // Around several calls, for an adapter that has something to do between them.
    GuiDoor OpenDoor() { return GuiDoor(gui); }

    // Makes the window when there is none yet. Nothing when that fails, as without a display. What is too
    // small to be seen counts as 0.
    std::optional<EkPoint> GetSize();
    // The same without a change that the host has still to grant.
    std::optional<EkPoint> GetGrantedSize();
    // An editor that is open in another window of the host moves.
    bool Open(uintptr_t hostWindow);
    void Close();
    // Shows what has happened, in all editors of the module. Often, and when GetDescriptor is readable.
    void Idle();
    int GetDescriptor();

    // The rest answers nothing, or false, before the window was made.
    bool SetSize(EkPoint size);
    std::optional<EkPoint> GetMinimalSize();
    bool OnKey(bool down, int virtualKey, char16_t character);

    // For the plug-in, which holds the gate: the host hears of it later.
    bool AskForSize();
    // Whether somebody runs the editor's timer, which ticks the plug-in.
    bool IsServed() const { return IsShown() && !GuiDoor::IsQuiet(); }
    // While nobody does.
    void FollowHost() {
        if (IsShown()) GetEditor()->HideWithHost();
    }

  private:
    EkEditor* GetEditor() const { return window ? window->GetEditor() : nullptr; }
    // Open, and not lost because its contents could not be made anew.
    bool IsShown() const { return plugin.IsEditorOpen() && GetEditor(); }
    bool Prepare();
    void ForwardSize(const AskHost& ask, const std::shared_ptr<const bool>& isAlive);

    EkAudioPlugin& plugin;
    GuiInstance& gui;
    const std::unique_ptr<EditorHolder> window;
    const AskHost askHost;
    bool isAsking = false; // a call to the host waits
    const std::shared_ptr<bool> alive = std::make_shared<bool>(true);
};
