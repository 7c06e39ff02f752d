#pragma once

#include <algorithm>
#include <atomic>
#include <cstdint>
#include <optional>
#include <vector>

// What the host told the controller but not yet the processor. Hosts tell both, the processor with its next
// block, and meanwhile read their value back.
class KeptValues {
  public:
    explicit KeptValues(size_t count) : values(count) {}

    void Keep(size_t index, double value) {
        values[index].value = value;
        values[index].block = begun.load() + 1;
    }
    // Until a block that began later has ended.
    std::optional<double> Get(size_t index) const {
        if (values[index].block <= ended) return {};
        return values[index].value;
    }

    bool HasAny() const {
        return std::any_of(values.begin(), values.end(),
                           [this](const Value& kept) { return kept.block > ended; });
    }

    void Clear() {
        for (Value& kept : values) kept.block = 0;
    }

    void BeginBlock() { begun.fetch_add(1, std::memory_order_relaxed); }
    void EndBlock() { ended.store(begun.load(std::memory_order_relaxed), std::memory_order_release); }

  private:
    struct Value {
        std::atomic<double> value{0};
        std::atomic<uint64_t> block{0}; // that brings it to the processor
    };
    std::vector<Value> values;
    std::atomic<uint64_t> begun{0}, ended{0};
};
