#pragma once

#include <cstddef>
#include <vector>

// One channel, delayed by a latency that may change while sound runs. It is fed with everything, also while
// nobody reads it, so that it always has the right sound.
class LatencyDelay {
  public:
    using Memory = std::vector<float>;

    // Room for a latency and for blocks of up to so many frames. Made aside, for Exchange.
    static Memory Allocate(int latency, int longestBlock) {
        return Memory(size_t(latency) + size_t(longestBlock));
    }
    bool HasRoomFor(int newLatency, int longestBlock) const {
        return memory.size() >= size_t(newLatency) + size_t(longestBlock);
    }
    // Moves into other memory, which is no smaller, and hands the old one back. The sound stays.
    void Exchange(Memory& other);

    void SetLatency(int samples) { latency = samples; }

    void Write(const float* input, int frames);
    // The frames that were written last, as they were `latency` frames earlier.
    void Read(float* output, int frames) const { Read(output, frames, latency); }
    void Read(float* output, int frames, int earlier) const;
    // Whether that would be sound, and not the silence from before it.
    bool Remembers(int frames, int earlier) const { return known >= size_t(frames) + size_t(earlier); }

  private:
    // Of a place up to one round too far.
    size_t Wrap(size_t place) const { return place < memory.size() ? place : place - memory.size(); }

    Memory memory;       // a ring
    size_t position = 0; // the next to write, and the oldest
    size_t known = 0;    // frames that were written
    int latency = 0;
};
