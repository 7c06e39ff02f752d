#pragma once

#include "dsp/EkFFT.h"

// Long filters as fast convolution, for one or two channels. One input can pass several filters: it is
// transformed once.
// Sound is worked off in hops of half the transform, whatever the blocks of the caller, so the result
// doesn't depend on them.
//
// With a factor, the filter also changes the sample rate: `Up` reads at the low rate and writes at the high
// one, `Down` the other way round. Taps and latency always belong to the high rate.
class EkFFTBlockFilter {
  public:
    enum class Rate { Same, Up, Down };

    // The sound between two blocks.
    class State {
      public:
        // Allocates and clears. Filters of the same size and factor with up to so many kernels may take
        // turns.
        void Prepare(const EkFFTBlockFilter& filter, int mostKernels = 1);
        void Reset();

      private:
        friend class EkFFTBlockFilter;
        int position = 0;        // in the hop, in frames of the low rate
        TransformSpectrum input; // the hop that is being gathered; behind it zeros for the transform
        TransformSpectrum
            outputs; // for each kernel the hop that is being read, then the overlap with the next
    };

    EkFFTBlockFilter() = default;
    // The size and the factor are powers of two.
    explicit EkFFTBlockFilter(int size, int kernelCount = 1, Rate rate = Rate::Same, int factor = 1);

    int GetHop() const { return size / 2; }
    // What the filter delays the sound by, beyond the centre of its taps.
    int GetLatency() const { return GetHop(); }
    // At most GetHop() + 1 taps.
    void SetKernel(int kernel, const float* taps, int tapCount);

    // Frames of the low rate. There is one output for each kernel; one of them may be the input. For a single
    // channel the second pointers are null.
    void Process(State& state, const float* const inputs[2], float* const outputs[][2], int frames);
    // After a filter with more kernels: what is left of their sound goes on with the last one of this.
    void TakeOver(State& state) const;

  private:
    void ProcessHop(State& state);
    void Multiply(const TransformSpectrum& kernel);

    int size = 0, inputFactor = 1, outputFactor = 1; // how many samples a frame of the low rate has
    EkStereoFFT inputTransform, outputTransform;
    std::vector<TransformSpectrum> kernels;
    // Used within one call only.
    TransformSpectrum inputSpectrum, outputSpectrum, result;
};
