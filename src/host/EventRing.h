#pragma once

#include <array>
#include <atomic>
#include <cstdint>

// Events on their way from thread to thread. Nobody waits and nothing is allocated: any number of threads may
// add and take at once. A full ring drops its oldest event.
template <class Event, size_t size = 1024> class EventRing {
  public:
    EventRing() {
        for (size_t i = 0; i < size; ++i) places[i].sequence = i;
    }

    void Add(const Event& event) noexcept {
        Event oldest;
        if (!TryAdd(event) && Take(oldest)) TryAdd(event);
    }

    // False when there is none.
    bool Take(Event& event) noexcept {
        uint64_t number = taken.load(std::memory_order_relaxed);
        for (;;) {
            Place& place = places[number % size];
            const int64_t ahead = int64_t(place.sequence.load(std::memory_order_acquire) - (number + 1));
            if (ahead < 0) return false;
            if (ahead > 0) {
                number = taken.load(std::memory_order_relaxed);
            } else if (taken.compare_exchange_weak(number, number + 1, std::memory_order_relaxed)) {
                event = place.event;
                place.sequence.store(number + size, std::memory_order_release);
                return true;
            }
        }
    }

  private:
    struct Place {
        std::atomic<uint64_t> sequence; // the place's number while it is free, one more once it is filled
        Event event;
    };

    bool TryAdd(const Event& event) noexcept {
        uint64_t number = added.load(std::memory_order_relaxed);
        for (;;) {
            Place& place = places[number % size];
            const int64_t ahead = int64_t(place.sequence.load(std::memory_order_acquire) - number);
            if (ahead < 0) return false;
            if (ahead > 0) {
                number = added.load(std::memory_order_relaxed);
            } else if (added.compare_exchange_weak(number, number + 1, std::memory_order_relaxed)) {
                place.event = event;
                place.sequence.store(number + 1, std::memory_order_release);
                return true;
            }
        }
    }

    std::array<Place, size> places;
    std::atomic<uint64_t> added{0}, taken{0};
};
