/*
 * Filters sound by overlap-add: Process gathers input in a State while it hands out the hop
 * before, and each full hop goes to ProcessHop, which transforms it once and multiplies it by
 * every kernel's spectrum. SetKernel has to store those spectra beforehand. What lasts between
 * calls is in the State; the filter's own spectra are scratch, so its states take turns and can't
 * be processed at the same time.
 */
#include "dsp/EkFFTBlockFilter.h"

#include "dsp/SpectrumKernels.h"

#include <algorithm>
#include <utility>

// Only the low-rate side has the shorter transform: size 4096, `Up` and factor 4 give 1024 for the
// input and 4096 for the output. Members are initialised in the header's order, so the transforms
// must stay declared ahead of the spectra sized from them.
EkFFTBlockFilter::EkFFTBlockFilter(int size, int kernelCount, Rate rate, int factor)
    : size(size),
      inputFactor(rate == Rate::Down ? factor : 1),
      outputFactor(rate == Rate::Up ? factor : 1),
      inputTransform(size / outputFactor),
      outputTransform(size / inputFactor),
      kernels(size_t(kernelCount)),
      inputSpectrum(size_t(inputTransform.GetSize())),
      outputSpectrum(size_t(outputTransform.GetSize())),
      result(outputSpectrum.size()) {}

void EkFFTBlockFilter::SetKernel(int kernel, const float* taps, int tapCount) {
    // A hop of 2048 samples and 2049 taps give 2048 + 2049 - 1 = 4096 samples, just what the
    // transform holds. More taps would wrap round to the start, so they are cut off.
    TransformSpectrum padded(static_cast<size_t>(size));
    // The transform back multiplies by the size. Raising the rate spreads each sample over several.
    std::transform(taps, taps + std::min(tapCount, GetHop() + 1), padded.begin(),
                   [scale = float(outputFactor) / float(size)](float tap) { return tap * scale; });
    TransformSpectrum& spectrum = kernels[size_t(kernel)];
    spectrum.resize(padded.size());
    EkStereoFFT(size).Forward(padded.data(), spectrum.data());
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

void EkFFTBlockFilter::Process(State& state, const float* const inputs[2], float* const outputs[][2],
                               int frames) {
    const auto at = [](auto* samples, int offset) { return samples ? samples + offset : nullptr; };
    const int hop = inputTransform.GetSize() / 2 / inputFactor;
    for (int done = 0; done < frames;) {
        const int now = std::min(frames - done, hop - state.position);
        const int from = done * inputFactor, to = done * outputFactor;
        // The input is read before any output of this piece is written, as they may share memory.
        JoinChannels(&state.input[size_t(state.position * inputFactor)], inputs[0] + from,
                     at(inputs[1], from), now * inputFactor);
        const SpectrumBin* ready = state.outputs.data() + state.position * outputFactor;
        for (size_t kernel = 0; kernel < kernels.size(); ++kernel, ready += outputTransform.GetSize())
            PartChannels(ready, outputs[kernel][0] + to, at(outputs[kernel][1], to), now * outputFactor);
        done += now;
        state.position += now;
        if (state.position == hop) {
            ProcessHop(state);
            state.position = 0;
        }
    }
}

void EkFFTBlockFilter::TakeOver(State& state) const {
    const size_t length = size_t(outputTransform.GetSize()), end = kernels.size() * length;
    // A slot keeps its offset within a kernel's block: with one kernel of length 8, slot 19 is
    // added to slot 3. The zeros left behind let a filter with more kernels start those from
    // silence.
    for (size_t i = end; i < state.outputs.size(); ++i)
        state.outputs[end - length + i % length] += std::exchange(state.outputs[i], {});
}

void EkFFTBlockFilter::ProcessHop(State& state) {
    inputTransform.Forward(state.input.data(), inputSpectrum.data());
    const int half = outputTransform.GetSize() / 2;
    SpectrumBin* output = state.outputs.data();
    for (const TransformSpectrum& kernel : kernels) {
        Multiply(kernel);
        outputTransform.Inverse(outputSpectrum.data(), result.data());
        // The old overlap has to be added before the next line replaces it.
        for (int i = 0; i < half; ++i) output[i] = output[half + i] + result[size_t(i)];
        std::copy_n(result.data() + half, half, output + half);
        output += 2 * half;
    }
    // This drops what other kernels left behind, so TakeOver has to come before the next hop is
    // full.
    std::fill(output, state.outputs.data() + state.outputs.size(), 0.0f);
}

// Between its samples, sound at a low rate is silent at the high one: its spectrum is repeated. Keeping every
// n-th sample adds such repetitions up.
void EkFFTBlockFilter::Multiply(const TransformSpectrum& kernel) {
    const SpectrumBin* const in = inputSpectrum.data();
    SpectrumBin* const out = outputSpectrum.data();
    // Size 4096 and factor 4 give 1024. Going up, the same 1024 input bins meet each quarter of
    // the kernel; going down, the four products are summed in 1024 output bins.
    const int length = size / std::max(inputFactor, outputFactor);
    MultiplySpectrum(out, in, kernel.data(), length);
    for (int start = length; start < size; start += length)
        if (inputFactor > 1)
            AddProduct(out, in + start, kernel.data() + start, length);
        else
            MultiplySpectrum(out + start, in, kernel.data() + start, length);
}
