#pragma once

#include <complex>
#include <cstddef>
#include <new>
#include <vector>

// Transforms work on buffers of this alignment only.
template <class Element> struct TransformAllocator {
    using value_type = Element;
    static constexpr std::align_val_t alignment{64};

    TransformAllocator() = default;
    template <class Other> TransformAllocator(const TransformAllocator<Other>&) {}

    Element* allocate(size_t count) {
        return static_cast<Element*>(::operator new(count * sizeof(Element), alignment));
    }
    void deallocate(Element* elements, size_t) { ::operator delete(elements, alignment); }
    template <class Other> bool operator==(const TransformAllocator<Other>&) const { return true; }
};

using TransformSamples = std::vector<float, TransformAllocator<float>>;
using TransformSpectrum = std::vector<std::complex<float>, TransformAllocator<std::complex<float>>>;

// The Fourier transform of real sound. A spectrum has size / 2 + 1 values, from 0 Hz to half the sample rate.
class EkFFT {
  public:
    EkFFT() = default;
    // Planning takes a lock and allocates: for set-up, never for the audio thread. Copies share the plans.
    explicit EkFFT(int size);

    int GetSize() const { return size; }
    int GetBinCount() const { return size / 2 + 1; }
    void Forward(const float* samples, std::complex<float>* spectrum) const;
    // Gives the samples times the size, and destroys the spectrum.
    void Inverse(std::complex<float>* spectrum, float* samples) const;

    // Frees what all transforms share. The end of the module calls it, when no transform is left.
    static void ReleasePlans();

  private:
    int size = 0;
    const struct TransformPlans* plans = nullptr;
};

// The transform of two channels at once, at half the price: a frame is left + i * right. Rounding lets 1e-7
// (-140 dB) of one pass into the other. A spectrum has as many values as there are frames; those beyond half
// the sample rate stand for frequencies below 0.
class EkStereoFFT {
  public:
    EkStereoFFT() = default;
    explicit EkStereoFFT(int size);

    int GetSize() const { return size; }
    void Forward(const std::complex<float>* frames, std::complex<float>* spectrum) const;
    // Gives the frames times the size.
    void Inverse(const std::complex<float>* spectrum, std::complex<float>* frames) const;

  private:
    int size = 0;
    const struct TransformPlans* plans = nullptr;
};
