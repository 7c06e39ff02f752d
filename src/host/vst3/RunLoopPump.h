#pragma once

#include "host/HostEditor.h"

#include <pluginterfaces/gui/iplugview.h>

// Runs the editor from the host's loop: when something has happened, and regularly. Hosts that go on calling
// after Stop do no harm.
class RunLoopPump final : public Steinberg::Linux::IEventHandler, public Steinberg::Linux::ITimerHandler {
  public:
    // Null when the host has no loop behind its frame.
    static Steinberg::IPtr<RunLoopPump> Start(Steinberg::IPlugFrame* frame, HostEditor& editor);
    void Stop();

    Steinberg::tresult PLUGIN_API queryInterface(const Steinberg::TUID id, void** object) override;
    Steinberg::uint32 PLUGIN_API addRef() override { return ++references; }
    Steinberg::uint32 PLUGIN_API release() override;
    void PLUGIN_API onFDIsSet(Steinberg::Linux::FileDescriptor) override { Run(); }
    void PLUGIN_API onTimer() override { Run(); }

  private:
    RunLoopPump(Steinberg::Linux::IRunLoop* loop, HostEditor& editor) : loop(loop), editor(&editor) {}
    ~RunLoopPump() = default;
    // The host may end the instance inside, and this object with it.
    void Run() {
        if (editor) Guarded("RunLoopPump::Run", [this] { editor->Idle(); });
    }

    std::atomic<Steinberg::uint32> references{1};
    Steinberg::IPtr<Steinberg::Linux::IRunLoop> loop;
    HostEditor* editor; // null: stopped
};
