#pragma once

#include "foundation/EkVector2DT.h"

#include <cstdint>

// The host as the plug-in sees it. Calls come from any thread, audio included, with no lock held: the
// implementation hands them on and never waits.
class EkAudioPluginAdapter {
  public:
    virtual void SendAutomation(int32_t index, double position) noexcept = 0;
    // Around the values of a parameter while the user holds its control.
    virtual void BeginEdit(int32_t /*index*/) noexcept {}
    virtual void EndEdit(int32_t /*index*/) noexcept {}
    virtual void SendBypassAutomation(bool /*bypassed*/) noexcept {}
    // A message of up to three bytes, at this frame of the current block.
    virtual void GenerateMIDIEvent(int32_t frame, const uint8_t* message) noexcept = 0;
    virtual void ReportLatency() noexcept {}
    // False when the host refuses. In pixels.
    virtual bool ChangeEditorSize(EkPoint /*size*/) noexcept { return false; }

  protected:
    ~EkAudioPluginAdapter() = default;
};
