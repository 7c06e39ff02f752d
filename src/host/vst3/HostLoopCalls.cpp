/*
 * Has the host's run loop watch the bridge's call descriptor, so that the instance's calls to the
 * host are made from that loop between a successful Start and Stop.
 */
#include "host/vst3/HostLoopCalls.h"

#include "foundation/EkException.h"

#include <sys/eventfd.h>

#include <utility>

using namespace Steinberg;

IPtr<HostLoopCalls> HostLoopCalls::Start(FUnknown* context, HostBridge& bridge) {
    const FUnknownPtr<Linux::IRunLoop> loop(context);
    if (!loop) return nullptr;
    GuiInstance& gui = bridge.GetGuiInstance();
    // False takes over the reference the object is born with; adding another would keep it alive
    // for good.
    const IPtr<HostLoopCalls> calls(new HostLoopCalls(loop, gui), false);
    if (loop->registerEventHandler(calls, bridge.OpenCallDescriptor()) != kResultOk) return nullptr;
    gui.SetServedByHost(true);
    return calls;
}

void HostLoopCalls::Stop() {
    // Clearing gui first makes a second Stop return early and keeps a late onFDIsSet from the
    // instance.
    GuiInstance* const served = std::exchange(gui, nullptr);
    if (!served) return;
    served->SetServedByHost(false);
    loop->unregisterEventHandler(this);
    loop = nullptr;
}

// The host may end the instance inside, and this object with it.
void HostLoopCalls::onFDIsSet(Linux::FileDescriptor descriptor) {
    // Unread, the eventfd would stay readable and the loop would call again at once.
    eventfd_t count;
    eventfd_read(descriptor, &count);
    if (gui) Guarded("HostLoopCalls::onFDIsSet", [this] { MakeHostCallsOf(*gui); });
}

tresult HostLoopCalls::queryInterface(const TUID id, void** object) {
    if (!object) return kInvalidArgument;
    const bool isKnown = FUnknownPrivate::iidEqual(id, Linux::IEventHandler::iid) ||
                         FUnknownPrivate::iidEqual(id, FUnknown::iid);
    *object = isKnown ? this : nullptr;
    if (!isKnown) return kNoInterface;
    addRef();
    return kResultOk;
}

uint32 HostLoopCalls::release() {
    const uint32 left = --references;
    if (left == 0) delete this;
    return left;
}
