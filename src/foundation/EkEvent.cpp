#include "foundation/EkEvent.h"

#include "foundation/EkThread.h"

#include <limits>
#include <thread>

// A delivery on its way through the handlers. While one of them runs the delivery stands in a list under the
// event lock, where Unbind sees whose handler runs on which thread.
class EkEventState::Delivery {
  public:
    Delivery(EkEventState& event, Timing timing) : event(event), timing(timing) { event.Hold(); }
    ~Delivery() {
        if (handler) { // an exception came out of it
            EkSynchronizerGuard guard(GetEventLock());
            Leave();
        }
        event.Drop();
    }
    Delivery(const Delivery&) = delete;
    Delivery& operator=(const Delivery&) = delete;

    // The next handler to call, or null.
    Handler* GoOn(void* parameters) {
        const std::shared_ptr<Handler> finished = handler; // freed after the lock is left
        EkSynchronizerGuard guard(GetEventLock());
        if (finished)
            Leave();
        else if (timing == Timing::Posted)
            limit = event.lastNumber;
        handler = event.FindNext(finished ? finished->number : 0, limit, parameters);
        if (handler) {
            target = handler->target;
            next = first;
            first = this;
        }
        return handler.get();
    }

    // Whether another thread runs a handler of this target. Those of the calling thread forget it.
    static bool IsRunningElsewhere(const EkEventTarget* target) {
        bool elsewhere = false;
        for (Delivery* delivery = first; delivery; delivery = delivery->next) {
            if (delivery->target != target) continue;
            if (delivery->thread == std::this_thread::get_id())
                delivery->target = nullptr;
            else
                elsewhere = true;
        }
        return elsewhere;
    }

  private:
    void Leave() {
        Delivery** place = &first;
        while (*place != this) place = &(*place)->next;
        *place = next;
    }

    static Delivery* first;

    EkEventState& event;
    const Timing timing;
    const std::thread::id thread = std::this_thread::get_id();
    uint64_t limit = std::numeric_limits<uint64_t>::max();
    std::shared_ptr<Handler> handler; // the one that runs
    const EkEventTarget* target = nullptr;
    Delivery* next = nullptr;
};

EkEventState::Delivery* EkEventState::Delivery::first = nullptr;

bool EkEventState::Deliver(void* parameters, Timing timing) {
    bool called = false;
    Delivery delivery(*this, timing);
    while (Handler* const handler = delivery.GoOn(parameters)) {
        called = true;
        handler->call(parameters);
    }
    return called;
}

std::shared_ptr<EkEventState::Handler> EkEventState::FindNext(uint64_t after, uint64_t last,
                                                              void* parameters) const {
    for (const auto& handler : handlers)
        if (handler->number > after && handler->number <= last && Accept(*handler, parameters))
            return handler;
    return nullptr;
}

bool EkEventState::WantsEvent(const void* parameters) const {
    if (!HasHandlers()) return false;
    EkSynchronizerGuard guard(GetEventLock());
    return std::any_of(handlers.begin(), handlers.end(),
                       [&](const auto& handler) { return AcceptCopy(*handler, parameters); });
}

void EkEventState::Add(std::shared_ptr<Handler> handler) {
    EkSynchronizerGuard guard(GetEventLock());
    handler->number = ++lastNumber;
    EkList<EkEventState*>& events = handler->target->events;
    if (std::find(events.begin(), events.end(), this) == events.end()) events.Add(this);
    handlers.Add(std::move(handler));
    handlerCount = handlers.GetCount();
}

void EkEventState::RemoveTarget(EkEventTarget& target) {
    EkList<std::shared_ptr<Handler>> removed; // freed after the lock is left: a handler may own anything
    EkSynchronizerGuard guard(GetEventLock());
    for (auto& handler : handlers)
        if (handler->target == &target) removed.Add(std::move(handler));
    std::erase(handlers, nullptr);
    handlerCount = handlers.GetCount();
    std::erase(target.events, this);
}

void EkEventState::Die() {
    link.Unbind();
    CancelPosted();
    EkList<std::shared_ptr<Handler>> removed;
    EkSynchronizerGuard guard(GetEventLock());
    removed.swap(handlers);
    handlerCount = 0;
    for (const auto& handler : removed) std::erase(handler->target->events, this);
}

void EkEventTarget::Unbind() {
    for (;;) {
        EkEventState* event = nullptr;
        {
            EkSynchronizerGuard guard(GetEventLock());
            if (!events.empty())
                (event = events.back())->Hold();
            else if (!EkEventState::Delivery::IsRunningElsewhere(this))
                return;
        }
        if (event) {
            event->RemoveTarget(*this);
            event->Drop();
        } else
            SleepMilliseconds(1); // rare and short: looking again is enough
    }
}
