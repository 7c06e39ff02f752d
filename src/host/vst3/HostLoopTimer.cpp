/*
 * Lets a 50 ms timer of the host's run loop make the instance's calls to the host, so that a
 * waiting call is picked up at a later tick, from a successful Start until Stop.
 */
#include "host/vst3/HostLoopTimer.h"

#include "foundation/EkException.h"

#include <utility>

using namespace Steinberg;

IPtr<HostLoopTimer> HostLoopTimer::Start(FUnknown* context, GuiInstance& gui) {
    constexpr Linux::TimerInterval interval = 50; // ms
    const FUnknownPtr<Linux::IRunLoop> loop(context);
    if (!loop) return nullptr;
    // The object starts with one reference, which false hands to the pointer without adding a
    // second.
    const IPtr<HostLoopTimer> timer(new HostLoopTimer(loop, gui), false);
    if (loop->registerTimer(timer, interval) != kResultOk) return nullptr;
    // Only once the timer is registered: after a failure the instance must not count as served.
    gui.SetServedByHost(true);
    return timer;
}

void HostLoopTimer::Stop() {
    GuiInstance* const served = std::exchange(gui, nullptr);
    if (!served) return;
    served->SetServedByHost(false);
    loop->unregisterTimer(this);
    loop = nullptr;
}

// The host may end the instance inside, and this object with it.
void HostLoopTimer::onTimer() {
    if (gui) Guarded("HostLoopTimer::onTimer", [this] { MakeHostCallsOf(*gui); });
}

tresult HostLoopTimer::queryInterface(const TUID id, void** object) {
    if (!object) return kInvalidArgument;
    const bool isKnown = FUnknownPrivate::iidEqual(id, Linux::ITimerHandler::iid) ||
                         FUnknownPrivate::iidEqual(id, FUnknown::iid);
    *object = isKnown ? this : nullptr;
    if (!isKnown) return kNoInterface;
    addRef();
    return kResultOk;
}

uint32 HostLoopTimer::release() {
    const uint32 left = --references;
    if (left == 0) delete this;
    return left;
}
