#include "dsp/EkFFTBlockFilter.h"

#include "dsp/FloatKernels.h"
#include "dsp/SpectrumKernels.h"

#include <algorithm>

EkFFTBlockFilter::EkFFTBlockFilter(int size, int kernelCount, Rate rate, int factor)
    : size(size),
      inputFactor(rate == Rate::Down ? factor : 1),
      outputFactor(rate == Rate::Up ? factor : 1),
      inputTransform(size / outputFactor),
      outputTransform(size / inputFactor),
      kernels(size_t(kernelCount)),
      inputSpectrum(size_t(inputTransform.GetBinCount())),
      outputSpectrum(size_t(outputTransform.GetBinCount())),
      result(size_t(outputTransform.GetSize())) {}

void EkFFTBlockFilter::SetKernel(int kernel, const float* taps, int tapCount) {
    TransformSamples padded(size_t(size), 0.0f);
    // The transform back multiplies by the size. Raising the rate spreads each sample over several.
    CopyScaledFloats(padded.data(), taps, std::min(tapCount, GetHop() + 1),
                     float(outputFactor) / float(size));
    const EkFFT transform(size);
    TransformSpectrum& spectrum = kernels[size_t(kernel)];
    spectrum.resize(size_t(transform.GetBinCount()));
    transform.Forward(padded.data(), spectrum.data());
}

void EkFFTBlockFilter::State::Prepare(const EkFFTBlockFilter& filter, int mostKernels) {
    input.resize(size_t(filter.inputTransform.GetSize()));
    outputs.resize(size_t(mostKernels) * size_t(filter.outputTransform.GetSize()));
    Reset();
}

void EkFFTBlockFilter::State::Reset() {
    position = 0;
    std::fill(input.begin(), input.end(), 0.0f);
    std::fill(outputs.begin(), outputs.end(), 0.0f);
}

void EkFFTBlockFilter::Process(State& state, const float* input, float* const* outputs, int frames) {
    const int hop = inputTransform.GetSize() / 2 / inputFactor;
    for (int done = 0; done < frames;) {
        const int now = std::min(frames - done, hop - state.position);
        std::copy_n(input + done * inputFactor, now * inputFactor,
                    state.input.data() + state.position * inputFactor);
        const float* ready = state.outputs.data() + state.position * outputFactor;
        for (size_t kernel = 0; kernel < kernels.size(); ++kernel, ready += outputTransform.GetSize())
            std::copy_n(ready, now * outputFactor, outputs[kernel] + done * outputFactor);
        done += now;
        state.position += now;
        if (state.position == hop) {
            ProcessHop(state);
            state.position = 0;
        }
    }
}

void EkFFTBlockFilter::ProcessHop(State& state) {
    inputTransform.Forward(state.input.data(), inputSpectrum.data());
    const int half = outputTransform.GetSize() / 2;
    float* output = state.outputs.data();
    for (const TransformSpectrum& kernel : kernels) {
        Multiply(kernel);
        outputTransform.Inverse(outputSpectrum.data(), result.data());
        std::copy_n(output + half, half, output);
        AddFloats(output, result.data(), half);
        std::copy_n(result.data() + half, half, output + half);
        output += 2 * half;
    }
    std::fill(output, state.outputs.data() + state.outputs.size(), 0.0f);
}

// Between its samples, sound at a low rate is silent at the high one: its spectrum is repeated, every other
// time mirrored. Keeping every n-th sample adds such repetitions up. Neighbours share the bin between them.
void EkFFTBlockFilter::Multiply(const TransformSpectrum& kernel) {
    const int pieces = std::max(inputFactor, outputFactor), last = size / 2 / pieces, count = last + 1;
    const SpectrumBin* const in = inputSpectrum.data();
    SpectrumBin* const out = outputSpectrum.data();
    MultiplySpectrum(out, in, kernel.data(), count);
    for (int piece = 1; piece < pieces; ++piece) {
        const int start = piece * last;
        const SpectrumBin* const response = kernel.data() + start;
        const bool mirrored = piece % 2 != 0;
        if (inputFactor > 1)
            mirrored ? AddMirroredProduct(out + last, in + start, response, count)
                     : AddProduct(out, in + start, response, count);
        else
            mirrored ? MultiplyMirroredSpectrum(out + start, in + last, response, count)
                     : MultiplySpectrum(out + start, in, response, count);
    }
}
