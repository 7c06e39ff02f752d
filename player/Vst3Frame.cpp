/*
 * Lets a plug-in's editor wait for descriptors and timers and ask for another size. Handlers are
 * registered with RunLoop and called from Turn, which does not wait itself and so has to be called
 * again and again. Frame hands out the loop and passes size requests on to onResize.
 */
#include "Vst3Frame.h"

#include <poll.h>

#include <algorithm>

namespace vst3 {

tresult RunLoop::registerEventHandler(Linux::IEventHandler* handler, int descriptor) {
    if (!handler || descriptor < 0) return kInvalidArgument;
    events.push_back({handler, descriptor});
    return kResultOk;
}

// Removes the handler with all its descriptors; kResultFalse means that it had none.
tresult RunLoop::unregisterEventHandler(Linux::IEventHandler* handler) {
    return std::erase_if(events, [&](const Event& each) { return each.handler == handler; }) ? kResultOk
                                                                                             : kResultFalse;
}

tresult RunLoop::registerTimer(Linux::ITimerHandler* handler, Linux::TimerInterval interval) {
    if (!handler || interval == 0) return kInvalidArgument;
    const std::chrono::milliseconds length(interval);
    timers.push_back({handler, length, Clock::now() + length});
    return kResultOk;
}

tresult RunLoop::unregisterTimer(Linux::ITimerHandler* handler) {
    return std::erase_if(timers, [&](const Timer& each) { return each.handler == handler; }) ? kResultOk
                                                                                             : kResultFalse;
}

// Handlers come and go while others are called.
void RunLoop::Turn() {
    // Goes through a copy, since a handler may change the list, and asks the live list whether a
    // handler is still registered. The timeout of 0 keeps poll from waiting.
    for (const Event& event : std::vector(events)) {
        pollfd descriptor{event.descriptor, POLLIN, 0};
        const bool isRegistered = std::ranges::find(events, event.handler, &Event::handler) != events.end();
        if (isRegistered && poll(&descriptor, 1, 0) > 0) event.handler->onFDIsSet(event.descriptor);
    }
    for (const Timer& timer : std::vector(timers)) {
        const auto present = std::ranges::find(timers, timer.handler, &Timer::handler);
        if (present == timers.end() || present->due > Clock::now()) continue;
        // Set before the call, as onTimer may change the list and make present invalid. Counting
        // from now means that missed ticks are not made up for.
        present->due = Clock::now() + present->interval;
        timer.handler->onTimer();
    }
}

tresult Frame::queryInterface(const TUID id, void** object) {
    if (hasLoop && FUnknownPrivate::iidEqual(id, Linux::IRunLoop::iid))
        return loop.queryInterface(id, object);
    return HostObject::queryInterface(id, object);
}

// As the makers of the format do it in their own host.
tresult Frame::resizeView(IPlugView* view, ViewRect* size) {
    if (!view || !size) return kInvalidArgument;
    ViewRect present;
    if (view->getSize(&present) != kResultOk) return kInternalError;
    const auto isPresent = [&] {
        return present.getWidth() == size->getWidth() && present.getHeight() == size->getHeight();
    };
    if (isPresent()) return kResultOk;
    if (!onResize || !onResize({size->getWidth(), size->getHeight()})) return kResultFalse;
    // onResize may already have led to onSize, so the view is told only if its size still differs.
    if (view->getSize(&present) == kResultOk && !isPresent()) view->onSize(size);
    return kResultOk;
}

} // namespace vst3
