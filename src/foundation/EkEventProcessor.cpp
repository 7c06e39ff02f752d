#include "foundation/EkEventProcessor.h"

#include "foundation/EkEvent.h"
#include "foundation/Lasting.h"
#include "foundation/WorkerBell.h"

#include <cstring>
#include <memory>

EkPost::EkPost(EkEventState& event) : event(event), cancellations(event.GetCancellations()) { event.Hold(); }

EkPost::~EkPost() { event.Drop(); }

EkEventProcessor::EkEventProcessor() {
    for (size_t i = 0; i < ring.size(); ++i) ring[i].sequence.store(i, std::memory_order_relaxed);
}

EkEventProcessor& EkEventProcessor::GetGlobal() { return Lasting<EkEventProcessor>(); }

void EkEventProcessor::ProcessAll() {
    while (DeliverAudioRecord() || DeliverPost()) {
    }
}

bool EkEventProcessor::DeliverPost() {
    std::unique_ptr<EkPost> post;
    {
        EkSynchronizerGuard guard(GetEventLock());
        if (!first) return false;
        post.reset(first);
        first = post->next;
        if (!first) end = &first;
        --queued;
    }
    if (post->cancellations == post->event.GetCancellations())
        post->event.Deliver(post->GetParameters(), EkEventState::Timing::Posted);
    return true;
}

void EkEventProcessor::Add(EkPost* post) {
    {
        EkSynchronizerGuard guard(GetEventLock());
        *end = post;
        end = &post->next;
        ++queued;
    }
    WorkerBell::Get().Ring();
}

void EkEventProcessor::Remove(const std::function<bool(EkPost&)>& select) {
    EkPost* removed = nullptr;
    {
        EkSynchronizerGuard guard(GetEventLock());
        EkPost** link = &first;
        while (EkPost* const post = *link) {
            if (select(*post)) {
                *link = post->next;
                post->next = removed;
                removed = post;
                --queued;
            } else
                link = &post->next;
        }
        end = link;
    }
    // Freed without the lock: parameters and handlers may own anything.
    while (removed) delete std::exchange(removed, removed->next);
}

void EkEventProcessor::Clear() {
    Remove([](EkPost&) { return true; });
    AudioRecord record;
    while (TakeAudioRecord(record)) record.event->Drop();
}

bool EkEventProcessor::AddFromAudio(EkEventState& event, const void* parameters, size_t size) {
    uint64_t number = written.load(std::memory_order_relaxed);
    AudioRecord* place;
    for (;;) {
        place = &ring[number % ring.size()];
        const uint64_t sequence = place->sequence.load(std::memory_order_acquire);
        if (sequence == number) {
            if (written.compare_exchange_weak(number, number + 1, std::memory_order_relaxed)) break;
        } else if (sequence < number)
            return false; // still holds the record of the round before
        else
            number = written.load(std::memory_order_relaxed);
    }
    event.Hold();
    place->event = &event;
    place->cancellations = event.GetCancellations();
    std::memcpy(place->parameters.data(), parameters, size);
    place->sequence.store(number + 1, std::memory_order_release);
    WorkerBell::Get().Ring();
    return true;
}

bool EkEventProcessor::TakeAudioRecord(AudioRecord& record) {
    EkSynchronizerGuard guard(GetEventLock()); // against others that drain; audio threads never take it
    const uint64_t number = read.load(std::memory_order_relaxed);
    AudioRecord& place = ring[number % ring.size()];
    if (place.sequence.load(std::memory_order_acquire) != number + 1) return false;
    record.event = place.event;
    record.cancellations = place.cancellations;
    record.parameters = place.parameters;
    place.sequence.store(number + ring.size(), std::memory_order_release);
    read.store(number + 1, std::memory_order_relaxed);
    return true;
}

bool EkEventProcessor::DeliverAudioRecord() {
    if (read.load(std::memory_order_relaxed) == written.load(std::memory_order_relaxed)) return false;
    AudioRecord record;
    if (!TakeAudioRecord(record)) return false;
    const struct Holder {
        EkEventState& event;
        ~Holder() { event.Drop(); }
    } holder{*record.event};
    if (record.cancellations == record.event->GetCancellations())
        record.event->DeliverAudioRecord(record.parameters.data(), *this);
    return true;
}
