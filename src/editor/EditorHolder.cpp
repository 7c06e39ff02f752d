/*
 * Creates, embeds, resizes and destroys one editor, and forwards the plug-in's notifications to
 * it. Create has to succeed before Prepare, Rebuild or Open, which use the editor without a test;
 * SetSize, Close and the notifications do nothing without one. Rebuild keeps the editor object and
 * replaces only its contents.
 */
#include "editor/EditorHolder.h"

#include "gui/EkWindows.h"

bool EditorHolder::Create() {
    if (!EkWindows::Get().Open()) return false;
    // The member is set only after CreateContents has returned. If that throws, the half-made
    // editor is deleted and IsOpen stays false.
    std::unique_ptr<EkEditor> made = make();
    made->CreateContents();
    editor = std::move(made);
    return true;
}

void EditorHolder::Prepare(EkPoint defaultSize) {
    editor->PrepareWindowLayout();
    editor->ChangeSize(defaultSize.x > 0 ? defaultSize : editor->GetUsualSize());
}

bool EditorHolder::Rebuild() {
    const EkLayoutStateGuard guard(*editor);
    editor->DeleteChildren();
    editor->ClearCaptionButtons();
    editor->CreateContents();
    // The old sizes belong to the deleted controls; clearing them and the flag makes the window
    // work out its minimum again.
    editor->size = editor->minimalSize = {};
    editor->GetWindow().minimalSizeComputed = false;
    return true;
}

void EditorHolder::Destroy() {
    Close();
    editor.reset();
}

void EditorHolder::Open(uintptr_t hostWindow) {
    constexpr int tick = 45; // ms, so that hosts that idle every 25 ms keep to 50
    editor->SetShown(false); // it may be open in another window
    editor->EmbedInSystemWindow(hostWindow);
    editor->SetShown(true);
    editor->SetTimer(tick);
}

void EditorHolder::Close() {
    // An editor that is not embedded has nothing to close, so Destroy may follow an earlier Close.
    if (!editor || !editor->IsEmbedded()) return;
    editor->KillTimer();
    editor->SetShown(false);
    editor->EmbedInSystemWindow(0);
}

void EditorHolder::SetSize(EkPoint size) {
    if (editor) editor->ChangeSize(size);
}

EkPoint EditorHolder::GetWorkArea() const { return EkWindows::Get().GetWorkArea(nullptr).GetSize(); }

bool EditorHolder::IsAltHeld() const { return EkWindows::Get().GetInputState() & EkSystemEvent::Alt; }

void EditorHolder::Changed(EditorChange what, int index) {
    if (editor) editor->Changed(what, index);
}

void EditorHolder::MidiHeard(int channel, int number) {
    if (editor) editor->MidiHeard(channel, number);
}

void EditorHolder::NoteHeard(int channel, int note) {
    if (editor) editor->NoteHeard(channel, note);
}
