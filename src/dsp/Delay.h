#pragma once

#include <vector>

namespace EkAudioFilters {

// Delays sound by a whole number of samples, at least one.
class Delay {
  public:
    // The only operation that allocates. Clears the line and sets the length to 1.
    void Reserve(int largestLength);
    int GetLargestLength() const { return int(storage.size()); }

    // Limited to 1 and the largest length. What is in the line stays, stretched or squeezed to the new
    // length. False when the length is the same as before.
    bool SetLength(int length);
    int GetLength() const { return length; }
    void Clear();

    // Input and output may be the same.
    void Process(const float* input, float* output, int frames);

  private:
    std::vector<float> storage{0.0f};
    int length = 1, position = 0; // the next slot to read and overwrite
};

} // namespace EkAudioFilters
