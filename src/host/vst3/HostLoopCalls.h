#pragma once

#include "host/HostBridge.h"

#include <pluginterfaces/gui/iplugview.h>

#include <atomic>

// Makes an instance's calls to the host from the host's own loop, where it has one for plug-ins: the format
// wants them on that thread, and without an open editor nobody else is there.
class HostLoopCalls final : public Steinberg::Linux::IEventHandler {
  public:
    // Null when the host's context has no loop.
    static Steinberg::IPtr<HostLoopCalls> Start(Steinberg::FUnknown* context, HostBridge& bridge);
    void Stop();

    Steinberg::tresult PLUGIN_API queryInterface(const Steinberg::TUID id, void** object) override;
    Steinberg::uint32 PLUGIN_API addRef() override { return ++references; }
    Steinberg::uint32 PLUGIN_API release() override;
    void PLUGIN_API onFDIsSet(Steinberg::Linux::FileDescriptor descriptor) override;

  private:
    HostLoopCalls(Steinberg::Linux::IRunLoop* loop, GuiInstance& gui) : loop(loop), gui(&gui) {}
    ~HostLoopCalls() = default;

    std::atomic<Steinberg::uint32> references{1};
    Steinberg::IPtr<Steinberg::Linux::IRunLoop> loop;
    GuiInstance* gui; // null: stopped
};
