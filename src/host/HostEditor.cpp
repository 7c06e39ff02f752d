/*
 * Carries a host's editor calls to the plug-in, its window and the GUI, under a door. Size changes
 * that come from the plug-in go the other way: AskForSize queues a call, and ForwardSize later
 * asks the host with no door open, then keeps or reverts the size. The shared flag alive tells
 * that call whether the object still exists once the host has answered.
 */
#include "host/HostEditor.h"

#include "gui/EkWindows.h"
#include "host/HostKeys.h"

HostEditor::HostEditor(EkAudioPlugin& plugin, GuiInstance& gui, std::unique_ptr<EditorHolder> made,
                       AskHost askHost)
    : plugin(plugin), gui(gui), window(std::move(made)), askHost(std::move(askHost)) {
    plugin.editorLink = window.get();
}

// Clearing alive comes first, so that a ForwardSize whose host call is under way returns without
// touching members.
HostEditor::~HostEditor() {
    *alive = false;
    plugin.DestroyEditor();
    plugin.editorLink = nullptr;
}

bool HostEditor::Prepare() {
    // The display may have gone since.
    if (!window || !EkWindows::Get().Open()) return false;
    if (plugin.CreateEditor()) plugin.PrepareEditorHolder();
    return GetEditor();
}

std::optional<EkPoint> HostEditor::GetSize() {
    const GuiDoor door(gui);
    if (!Prepare()) return {};
    constexpr int visible = 5;
    const EkPoint size = GetEditor()->GetShownSize();
    // Each axis is judged by itself: 4 x 300 becomes 0 x 300, while 5 x 300 stays.
    return EkPoint{size.x < visible ? 0 : size.x, size.y < visible ? 0 : size.y};
}

std::optional<EkPoint> HostEditor::GetGrantedSize() {
    const GuiDoor door(gui);
    if (!GetEditor()) return {};
    return GetEditor()->hostSize;
}

bool HostEditor::Open(uintptr_t hostWindow) {
    const GuiDoor door(gui);
    if (!Prepare()) return false;
    window->Open(hostWindow);
    plugin.SetEditorOpen(true);
    gui.SetEditorOpen(true);
    return true;
}

void HostEditor::Close() {
    const GuiDoor door(gui);
    if (!window) return;
    plugin.SetEditorOpen(false);
    gui.SetEditorOpen(false);
    window->Close();
}

void HostEditor::Idle() {
    // Hosts idle closed editors, too. A door would tell the worker that somebody else does its work.
    if (!plugin.IsEditorOpen()) return;
    const GuiDoor door(gui, GuiDoor::Try);
    if (door) EkWindows::Get().Pump();
}

int HostEditor::GetDescriptor() {
    const GuiDoor door(gui);
    return EkWindows::Get().GetDescriptor();
}

bool HostEditor::SetSize(EkPoint size) {
    const GuiDoor door(gui);
    EkEditor* const editor = GetEditor();
    if (!editor) return false;
    editor->TakeHostSize(size);
    editor->Invalidate();
    return true;
}

std::optional<EkPoint> HostEditor::GetMinimalSize() {
    const GuiDoor door(gui);
    if (!GetEditor()) return {};
    return GetEditor()->minimalSize;
}

bool HostEditor::OnKey(bool down, int virtualKey, char16_t character) {
    const GuiDoor door(gui);
    return GetEditor() && ProcessVSTKeyDown(down, virtualKey, character, *GetEditor());
}

bool HostEditor::AskForSize() {
    if (!plugin.IsEditorOpen()) return false;
    // Requests made while a call waits add no second one: ForwardSize reads the size when it runs,
    // so it sends the latest.
    if (!std::exchange(isAsking, true))
        Afterwards(
            gui, [this, ask = askHost, isAlive = alive] { ForwardSize(ask, isAlive); },
            GuiInstance::Callers::EditorThread);
    return true;
}

void HostEditor::ForwardSize(const AskHost& ask, const std::shared_ptr<const bool>& isAlive) {
    EkPoint wanted, before;
    {
        const GuiDoor door(gui);
        // Cleared before the size is read, so that a later change can queue a new call.
        isAsking = false;
        if (!IsShown()) return;
        wanted = GetEditor()->GetShownSize();
        before = GetEditor()->hostSize;
        if (wanted == before) return; // changed back in the meantime
    }
    const bool isGranted = ask(wanted);
    // The host may have ended the instance during the call, so no member is touched before this
    // test.
    if (!*isAlive) return;
    const GuiDoor door(gui);
    if (!IsShown()) return;
    // Say 400 x 300 should become 600 x 300: a refusal takes 400 x 300 again, consent stores 600 x
    // 300.
    if (!isGranted)
        GetEditor()->TakeHostSize(before);
    else if (GetEditor()->hostSize == before) // otherwise it has said what it granted
        GetEditor()->hostSize = wanted;
}
