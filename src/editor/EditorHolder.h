#pragma once

#include "editor/EkEditor.h"

// The editor of one instance, as the plug-in and its host know it from the start. The window is made when one
// of them needs it. It stays as long as the instance: closing only hides it.
class EditorHolder final : public EditorLink {
  public:
    using Maker = std::function<std::unique_ptr<EkEditor>()>;

    explicit EditorHolder(Maker make) : make(std::move(make)) {}
    ~EditorHolder() { Destroy(); }

    // Null before Create.
    EkEditor* GetEditor() const { return editor.get(); }
    // Inside a window of the host, or of another one if it is open already.
    void Open(uintptr_t hostWindow);
    void Close();

    bool Create() override;
    void Prepare(EkPoint defaultSize) override;
    bool Rebuild() override;
    void Destroy() override;

    bool IsOpen() const override { return editor != nullptr; }
    EkPoint GetSize() const override { return editor ? editor->GetShownSize() : EkPoint(); }
    void SetSize(EkPoint size) override;
    EkPoint GetWorkArea() const override;
    bool IsAltHeld() const override;

    void Changed(EditorChange what, int index) override;
    void MidiHeard(int channel, int number) override;
    void NoteHeard(int channel, int note) override;

  private:
    const Maker make;
    std::unique_ptr<EkEditor> editor;
};
