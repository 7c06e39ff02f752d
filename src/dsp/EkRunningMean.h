#pragma once

#include <algorithm>
#include <vector>

// The mean of the last values that came in.
class EkRunningMean {
  public:
    EkRunningMean() { SetLength(1); }

    // Allocates and clears. Fractions are cut off; at least 1.
    void SetLength(double length);
    void Clear() { SetLength(double(ring.size())); }

    void AddBlock(const float* values, int count);
    // Adds the squares of the samples, for a mean square.
    void AddMeanSquares(const float* samples, int count);
    void AddSilence(int count);

    // Rounding never makes it negative: whoever takes its root or divides by it can rely on that.
    double GetMean() const { return std::max(sum, 0.0) * reciprocal; }

  private:
    template <class Write> void Add(int count, Write write);

    std::vector<float> ring;
    int position = 0;
    double sum = 0;
    // Of the slots before the position. It replaces the sum each time the ring has been filled, so that the
    // rounding errors of loud sound don't outlive it.
    double sumSinceStart = 0;
    double reciprocal = 1;
};
