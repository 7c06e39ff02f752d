/*
 * Manages one editor inside a host window: it creates the contents, embeds and shows them, runs
 * the timer and passes notifications on. Create comes first, since Prepare, Rebuild and Open use
 * the editor without a test. Close undoes Open in reverse, stopping the timer before the editor is
 * hidden and taken out of the host's window.
 */
#include "editor/EditorWindow.h"

#include "gui/EkWindows.h"

bool EditorWindow::Create() {
    if (!EkWindows::Get().Open()) return false;
    // Held locally until the contents exist, so an exception from CreateContents leaves the editor
    // member as it was.
    std::unique_ptr<EkEditor> made = make();
    made->CreateContents();
    editor = std::move(made);
    return true;
}

void EditorWindow::Prepare(EkPoint defaultSize) {
    editor->PrepareWindowLayout();
    // Without a default size, x being 0, the size that PrepareWindowLayout arrived at stays.
    if (defaultSize.x > 0) editor->ChangeSize(defaultSize);
}

bool EditorWindow::Rebuild() {
    const EkLayoutStateGuard guard(*editor);
    editor->DeleteChildren();
    editor->ClearCaptionButtons();
    editor->CreateContents();
    editor->size = editor->minimalSize = {};
    editor->GetWindow().minimalSizeComputed = false;
    return true;
}

void EditorWindow::Destroy() {
    Close();
    editor.reset();
}

void EditorWindow::Open(uintptr_t hostWindow) {
    constexpr int tick = 50; // ms
    editor->EmbedInSystemWindow(hostWindow);
    editor->Show();
    // Read after embedding and showing, so hostSize holds the size the editor opens with.
    editor->hostSize = editor->GetShownSize();
    editor->UpdateWindow(); // or the host's window shows through until its next idle call
    editor->SetTimer(tick);
}

void EditorWindow::Close() {
    // Makes a second Close harmless, for example the one inside Destroy.
    if (!editor || !editor->IsEmbedded()) return;
    editor->KillTimer();
    editor->Hide();
    editor->EmbedInSystemWindow(0);
}

void EditorWindow::SetSize(EkPoint size) {
    if (editor) editor->ChangeSize(size);
}

EkPoint EditorWindow::GetWorkArea() const { return EkWindows::Get().GetWorkArea(nullptr).GetSize(); }

bool EditorWindow::IsAltHeld() const { return EkWindows::Get().GetInputState() & EkSystemEvent::Alt; }

void EditorWindow::Changed(EditorChange what, int index) {
    if (editor) editor->Changed(what, index);
}

void EditorWindow::MidiHeard(int channel, int number) {
    if (editor) editor->MidiHeard(channel, number);
}

void EditorWindow::NoteHeard(int channel, int note) {
    if (editor) editor->NoteHeard(channel, note);
}
