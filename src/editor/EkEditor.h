#pragma once

#include "gui/EkWindow.h"
#include "plugin/EkAudioPlugin.h"

// The root of an editor's controls: a window that lies in the host's and has its size. Derived classes build
// what is inside.
class EkEditor : public EkWindow {
  public:
    // Windows have to be open.
    EkEditor(EkAudioPlugin& plugin, EkString id);

    // The plug-in's settings lock is held. Called again after the controls were deleted, when the settings
    // ask for other ones.
    virtual void CreateContents() = 0;

    // Until the user has chosen another default size.
    virtual EkPoint GetUsualSize() { return minimalSize; }

    // What the plug-in tells, as EditorLink has it. Also while the window is hidden.
    virtual void Changed(EditorChange /*what*/, int /*index*/) {}
    virtual void MidiHeard(int /*channel*/, int /*number*/) {}
    virtual void NoteHeard(int /*channel*/, int /*note*/) {}

    // The user sees it from now on, or no longer. Hosts open and close it, and some only hide their window.
    virtual void OnOpened() {}
    virtual void OnClosed() {}
    void SetShown(bool on);
    // For the worker. Some hosts hide their window and call no more: then this is hidden, too, with its
    // dialogs.
    void HideWithHost();

    // At least the minimal size. The host is asked to follow, unless it was the host that wanted it.
    void ChangeSize(EkPoint newSize);
    void TakeHostSize(EkPoint newSize);
    EkPoint hostSize; // that the host's window has, as far as it has said

    void OnSizeChanged(EkPoint old, EkPoint now) override;
    void OnTimer() override;

  private:
    EkAudioPlugin& plugin;
    bool isShown = false;
};
