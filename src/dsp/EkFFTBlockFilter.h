#pragma once

#include "dsp/EkFFT.h"

// Long symmetric filters as fast convolution. One input can pass several filters: it is transformed once.
// Sound is worked off in hops of half the transform, whatever the blocks of the caller, so that the result
// doesn't depend on them.
//
// With a factor, the filter also changes the sample rate: `Up` reads at the low rate and writes at the high
// one, `Down` the other way round. The kernel always belongs to the high rate.
class EkFFTBlockFilter {
  public:
    enum class Rate { Same, Up, Down };

    // The sound of one channel between two blocks.
    class State {
      public:
        // Allocates for this filter, and clears.
        void Prepare(const EkFFTBlockFilter& filter);
        void Reset();

      private:
        friend class EkFFTBlockFilter;
        int position = 0;       // in the hop, in samples of the low rate
        TransformSamples input; // the hop that is being gathered, behind it zeros up to the transform's size
        TransformSamples outputs; // for each kernel the hop that is being read, behind it the overlap
    };

    // The size and a factor for `Up` and `Down` are powers of two.
    EkFFTBlockFilter(int size, int kernelCount = 1, Rate rate = Rate::Same, int factor = 1);

    // At most GetHop() + 1 taps.
    void SetKernel(int kernel, const float* taps, int tapCount);

    int GetHop() const { return size / 2; }
    // The delay beyond that of the kernel itself, in samples of the high rate.
    int GetLatency() const { return GetHop(); }

    // Frames of the low rate. There is one output for each kernel; the input may be one of them.
    void Process(State& state, const float* input, float* const* outputs, int frames);

  private:
    int size, kernelCount, inputFactor, outputFactor;
    EkFFT inputTransform, outputTransform;
    std::vector<TransformSpectrum> kernels;
    TransformSpectrum inputSpectrum, outputSpectrum;
    TransformSamples result;
};
