#pragma once

#include "Plugin.h"
#include "Vst3Host.h"

#include <pluginterfaces/gui/iplugview.h>

#include <chrono>

namespace vst3 {

// The host's loop, as far as editors use it.
class RunLoop final : public HostObject<Linux::IRunLoop> {
  public:
    tresult PLUGIN_API registerEventHandler(Linux::IEventHandler* handler, int descriptor) override;
    tresult PLUGIN_API unregisterEventHandler(Linux::IEventHandler* handler) override;
    tresult PLUGIN_API registerTimer(Linux::ITimerHandler* handler, Linux::TimerInterval interval) override;
    tresult PLUGIN_API unregisterTimer(Linux::ITimerHandler* handler) override;

    // Serves what is readable and the timers that are due.
    void Turn();
    // Nobody is registered.
    bool IsEmpty() const { return events.empty() && timers.empty(); }

  private:
    using Clock = std::chrono::steady_clock;
    struct Event {
        Linux::IEventHandler* handler;
        int descriptor;
    };
    struct Timer {
        Linux::ITimerHandler* handler;
        std::chrono::milliseconds interval;
        Clock::time_point due;
    };
    std::vector<Event> events;
    std::vector<Timer> timers;
};

// The host's side of an editor's view.
class Frame final : public HostObject<IPlugFrame> {
  public:
    tresult PLUGIN_API queryInterface(const TUID id, void** object) override;
    tresult PLUGIN_API resizeView(IPlugView* view, ViewRect* size) override;

    RunLoop loop;
    bool hasLoop = true;
    std::function<bool(Plugin::Size size)> onResize; // false: the window keeps its size
};

} // namespace vst3
