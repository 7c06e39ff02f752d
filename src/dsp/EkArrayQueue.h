#pragma once

#include <vector>

// Samples between blocks of different sizes, first in, first out. Allocates only to grow beyond what was
// reserved.
class EkArrayQueue {
  public:
    void Reserve(int capacity);
    int GetCount() const { return count; }
    void Clear() { count = 0; }

    void Append(const float* samples, int frames);
    void PushRepeated(float value, int frames);
    // Takes out the oldest samples. Fewer in the queue: throws "Not enough data in the queue.", nothing
    // changes.
    void Read(float* samples, int frames);
    // Drops the oldest samples, at most all.
    void Discard(int frames);

  private:
    template <class Copy> void ForEachPiece(int from, int frames, Copy copy);

    std::vector<float> ring;
    int start = 0, count = 0;
};
