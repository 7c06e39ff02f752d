#include "dsp/SpectrumKernels.h"

namespace {
// The operator of std::complex looks for infinities.
inline SpectrumBin Product(SpectrumBin a, SpectrumBin b) {
    return {a.real() * b.real() - a.imag() * b.imag(), a.real() * b.imag() + a.imag() * b.real()};
}
} // namespace

void MultiplySpectrum(SpectrumBin* result, const SpectrumBin* a, const SpectrumBin* b, int count) {
    for (int i = 0; i < count; ++i) result[i] = Product(a[i], b[i]);
}

void MultiplyMirroredSpectrum(SpectrumBin* result, const SpectrumBin* lastOfA, const SpectrumBin* b,
                              int count) {
    for (int i = 0; i < count; ++i) result[i] = Product(std::conj(lastOfA[-i]), b[i]);
}

void AddProduct(SpectrumBin* sum, const SpectrumBin* a, const SpectrumBin* b, int count) {
    for (int i = 0; i < count; ++i) sum[i] += Product(a[i], b[i]);
}

void AddMirroredProduct(SpectrumBin* lastOfSum, const SpectrumBin* a, const SpectrumBin* b, int count) {
    for (int i = 0; i < count; ++i) lastOfSum[-i] += std::conj(Product(a[i], b[i]));
}
