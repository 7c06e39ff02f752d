#include "plugin/LatencyDelay.h"

#include <algorithm>
#include <bit>

LatencyDelay::Memory LatencyDelay::Allocate(int latency, int longestBlock) {
    return Memory(std::bit_ceil(size_t(latency) + size_t(longestBlock)));
}

bool LatencyDelay::HasRoomFor(int newLatency, int longestBlock) const {
    return memory.size() >= size_t(newLatency) + size_t(longestBlock);
}

void LatencyDelay::Exchange(Memory& other) {
    const size_t size = memory.size(), mask = other.size() - 1;
    for (size_t i = end - size; i != end; ++i) other[i & mask] = memory[i & (size - 1)];
    memory.swap(other);
}

void LatencyDelay::Write(const float* input, int frames) {
    const size_t place = end & (memory.size() - 1);
    const size_t first = std::min(size_t(frames), memory.size() - place);
    std::copy_n(input, first, memory.data() + place);
    std::copy_n(input + first, size_t(frames) - first, memory.data());
    end += size_t(frames);
}

void LatencyDelay::Read(float* output, int frames) const {
    const size_t place = (end - size_t(frames) - size_t(latency)) & (memory.size() - 1);
    const size_t first = std::min(size_t(frames), memory.size() - place);
    std::copy_n(memory.data() + place, first, output);
    std::copy_n(memory.data(), size_t(frames) - first, output + first);
}
