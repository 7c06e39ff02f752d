#pragma once

#include "foundation/EkVector2DT.h"

#include <cstdint>

enum class EditorChange : int32_t {
    Parameter,  // index: the first host parameter that changed
    Processing, // sample rate, channels, latency
    State,      // settings were loaded
    Bypass,     // on or off, whoever did it
};

// The editor as the plug-in sees it. Without one the plug-in plays all the same. All calls come on the thread
// that holds the GUI.
class EditorLink {
  public:
    // Builds the window. False when there is no window system.
    virtual bool Create() = 0;
    // Gives the window its size before it is shown.
    virtual void Prepare(EkPoint defaultSize) = 0;
    // Makes the contents anew.
    virtual bool Rebuild() = 0;
    virtual void Destroy() = 0;

    virtual bool IsOpen() const = 0; // a window exists
    virtual EkPoint GetSize() const = 0;
    virtual void SetSize(EkPoint size) = 0;
    virtual EkPoint GetWorkArea() const = 0; // of the main monitor, in pixels
    virtual bool IsAltHeld() const = 0;

    // Once for each thing that changed since the last tick, however often it did.
    virtual void Changed(EditorChange what, int index) = 0;
    // Only while something learns. Channel 1..16; controller 0..127, above that other messages.
    virtual void MidiHeard(int channel, int number) = 0;
    virtual void NoteHeard(int /*channel*/, int /*note*/) {}

  protected:
    ~EditorLink() = default;
};
