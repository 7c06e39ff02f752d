#include "editor/EkEditor.h"

#include "gui/EkWindows.h"

EkEditor::EkEditor(EkAudioPlugin& plugin, EkString id)
    : EkWindow(nullptr, std::move(id), {}), plugin(plugin) {
    bool& tabletMode = EkWindows::Get().tabletMode;
    tabletMode = plugin.LoadTabletMode(tabletMode);
    // Its place is the host's business, and the user's size is a setting of the plug-in.
    WindowData& window = GetWindow();
    window.moveToScreenCenter = window.saveWindowPosition = window.saveWindowSize = false;
}

namespace {

// What a host or a file says must not cost all memory.
int Limit(int wanted, int least) { return std::max(std::min(wanted, 16384), least); }

} // namespace

void EkEditor::ChangeSize(EkPoint newSize) {
    SetSizeAndNotify({Limit(newSize.x, minimalSize.x), Limit(newSize.y, minimalSize.y)});
}

void EkEditor::TakeHostSize(EkPoint newSize) {
    hostSize = {Limit(newSize.x, minimalSize.x), Limit(newSize.y, minimalSize.y)};
    SetSizeAndNotify(hostSize);
}

void EkEditor::OnSizeChanged(EkPoint, EkPoint now) {
    if (IsWindowVisible() && now != hostSize) plugin.ChangeEditorSize(now);
}

void EkEditor::SetShown(bool on) {
    if (std::exchange(isShown, on) == on) return;
    if (!on) {
        OnClosed();
        Hide();
        return;
    }
    Show();
    hostSize = GetShownSize();
    UpdateWindow(); // or the host's window shows through until its next idle call
    OnOpened();
}

void EkEditor::HideWithHost() {
    if (!isShown || IsHostShown()) return;
    SetShown(false);
    EkWindows::Get().GetSystem()->Flush();
}

void EkEditor::OnTimer() {
    SetShown(IsHostShown());
    plugin.Tick();
}
