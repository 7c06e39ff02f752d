#pragma once

#include <algorithm>
#include <vector>

// The mean of the last values that came in.
class EkRunningMean {
  public:
    EkRunningMean() { SetLength(1); }

    // Allocates and clears. Fractions are cut off; at least 1.
    void SetLength(double length);
    void Clear();

    void AddBlock(const float* values, int count);
    // Adds the squares of the samples, for a mean square.
    void AddMeanSquares(const float* samples, int count);
    void AddSilence(int count);

    // Never negative where no value was.
    double GetMean() const { return sum * reciprocal; }

  private:
    template <class Value> void Add(int count, Value value);

    std::vector<float> ring;
    int position = 0;
    double sum = 0;
    double sinceStart = 0; // of the values from the start of the ring up to the position
    double reciprocal = 1;
};
