#pragma once

#include <array>
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <functional>

class EkEventProcessor;
class EkEventState;

// An event's parameters on their way to the thread that drains the processor.
struct EkPost {
    explicit EkPost(EkEventState& event);
    virtual ~EkPost();
    EkPost(const EkPost&) = delete;
    EkPost& operator=(const EkPost&) = delete;
    virtual void* GetParameters() = 0;

    EkEventState& event;
    const uint32_t cancellations; // of the event when this was posted; more of them make the post void
    EkPost* next = nullptr;
};

// The queue of posted events. Any thread posts; whoever calls ProcessAll delivers on its own thread. The
// global processor is drained by whoever holds the gate (GuiDoor): windows, or the module's worker when there
// are none.
class EkEventProcessor {
  public:
    EkEventProcessor();
    virtual ~EkEventProcessor() { Clear(); }
    EkEventProcessor(const EkEventProcessor&) = delete;
    EkEventProcessor& operator=(const EkEventProcessor&) = delete;

    static EkEventProcessor& GetGlobal();

    // Delivers until nothing waits, also what handlers post meanwhile. A handler may call it again. An
    // exception of a handler leaves it; what still waits is kept for the next call.
    void ProcessAll();
    // Tells the draining thread that a post should not wait long. Called by threads that end.
    virtual void Signal() {}
    // Drops what waits, undelivered.
    void Clear();

    // Whether posts wait. Takes no lock.
    bool HasPosts() const {
        return queued.load(std::memory_order_relaxed) > 0 ||
               written.load(std::memory_order_relaxed) != read.load(std::memory_order_relaxed);
    }

    // Takes the post over.
    void Add(EkPost* post);
    // Drops the posts that `select` (const EkPost&) picks.
    void Remove(const std::function<bool(EkPost&)>& select);
    // For several audio threads at once: no lock, no allocation. False when 1024 records wait already.
    bool AddFromAudio(EkEventState& event, const void* parameters, size_t size);

    static constexpr size_t largestAudioRecord = 48; // bytes: sender, processor and four numbers

  private:
    struct AudioRecord {
        // Equals the place's number while it is free, one more once it is filled.
        std::atomic<uint64_t> sequence;
        EkEventState* event;
        uint32_t cancellations;
        alignas(8) std::array<std::byte, largestAudioRecord> parameters;
    };

    bool TakeAudioRecord(AudioRecord& record);
    bool DeliverAudioRecord();
    bool DeliverPost();

    EkPost *first = nullptr, **end = &first; // the queue, under the event lock
    std::atomic<int> queued{0};
    std::array<AudioRecord, 1024> ring;
    alignas(64) std::atomic<uint64_t> written{0};
    alignas(64) std::atomic<uint64_t> read{0};
};
