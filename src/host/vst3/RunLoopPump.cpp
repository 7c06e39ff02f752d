/*
 * Registers one object with the host's run loop twice, for the editor's descriptor and for a 25 ms
 * timer, and lets both run the editor until Stop.
 */
#include "host/vst3/RunLoopPump.h"

using namespace Steinberg;

IPtr<RunLoopPump> RunLoopPump::Start(IPlugFrame* frame, HostEditor& editor) {
    constexpr Linux::TimerInterval interval = 25; // ms
    const FUnknownPtr<Linux::IRunLoop> loop(frame);
    if (!loop) return nullptr;
    const IPtr<RunLoopPump> pump(new RunLoopPump(loop, editor), false);
    if (loop->registerEventHandler(pump, editor.GetDescriptor()) == kResultOk &&
        loop->registerTimer(pump, interval) == kResultOk)
        return pump;
    // Takes back the first registration if only the second failed; Stop unregisters both in either
    // case.
    pump->Stop();
    return nullptr;
}

void RunLoopPump::Stop() {
    if (!std::exchange(editor, nullptr)) return;
    loop->unregisterEventHandler(this);
    loop->unregisterTimer(this);
    loop = nullptr;
}

tresult RunLoopPump::queryInterface(const TUID id, void** object) {
    if (!object) return kInvalidArgument;
    *object = nullptr;
    // Each base has its own vtable pointer, so the cast must match the interface asked for.
    // FUnknown is in both and is answered through the same one each time.
    if (FUnknownPrivate::iidEqual(id, Linux::ITimerHandler::iid))
        *object = static_cast<Linux::ITimerHandler*>(this);
    else if (FUnknownPrivate::iidEqual(id, Linux::IEventHandler::iid) ||
             FUnknownPrivate::iidEqual(id, FUnknown::iid))
        *object = static_cast<Linux::IEventHandler*>(this);
    if (!*object) return kNoInterface;
    addRef();
    return kResultOk;
}

uint32 RunLoopPump::release() {
    const uint32 left = --references;
    if (left == 0) delete this;
    return left;
}
