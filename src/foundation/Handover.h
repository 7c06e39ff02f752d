#pragma once

#include <atomic>

// Hands finished values to another thread, which neither waits nor sees one half made. The newest counts.
// One thread writes and one takes at a time.
template <class Value> class Handover {
  public:
    // The writer's own value, to be made anew each time: it holds what was published some time ago.
    Value& GetDraft() { return values[draft]; }
    void Publish() { draft = waiting.exchange(draft | fresh, std::memory_order_acq_rel) & ~fresh; }

    // The newest published value, or the same as before.
    Value& Take() {
        if (waiting.load(std::memory_order_relaxed) & fresh)
            taken = waiting.exchange(taken, std::memory_order_acq_rel) & ~fresh;
        return values[taken];
    }

  private:
    static constexpr int fresh = 4;

    Value values[3];
    int draft = 0, taken = 1;
    std::atomic<int> waiting{2};
};
