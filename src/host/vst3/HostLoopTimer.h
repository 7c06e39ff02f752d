#pragma once

#include "foundation/GuiDoor.h"

#include <pluginterfaces/gui/iplugview.h>

#include <atomic>

// Makes an instance's calls to the host from the host's own loop, where it has one for plug-ins: the format
// wants them on that thread, and without an open editor nobody else is there.
class HostLoopTimer final : public Steinberg::Linux::ITimerHandler {
  public:
    // Null when the host's context has no loop.
    static Steinberg::IPtr<HostLoopTimer> Start(Steinberg::FUnknown* context, GuiInstance& gui);
    void Stop();

    Steinberg::tresult PLUGIN_API queryInterface(const Steinberg::TUID id, void** object) override;
    Steinberg::uint32 PLUGIN_API addRef() override { return ++references; }
    Steinberg::uint32 PLUGIN_API release() override;
    void PLUGIN_API onTimer() override;

  private:
    HostLoopTimer(Steinberg::Linux::IRunLoop* loop, GuiInstance& gui) : loop(loop), gui(&gui) {}
    ~HostLoopTimer() = default;

    std::atomic<Steinberg::uint32> references{1};
    Steinberg::IPtr<Steinberg::Linux::IRunLoop> loop;
    GuiInstance* gui; // null: stopped
};
