/*
 * Multiplies spectra and packs two real channels into one complex signal, left as the real part
 * and right as the imaginary part, and unpacks them again.
 */
#include "dsp/SpectrumKernels.h"

namespace {
// The operator of std::complex looks for infinities.
inline SpectrumBin Product(SpectrumBin a, SpectrumBin b) {
    // (1 + 2i) times (3 + 4i) gives 3 - 8 and 4 + 6, so -5 + 10i.
    return {a.real() * b.real() - a.imag() * b.imag(), a.real() * b.imag() + a.imag() * b.real()};
}
} // namespace

void MultiplySpectrum(SpectrumBin* result, const SpectrumBin* a, const SpectrumBin* b, int count) {
    // Product takes its bins by value, so the result may be written over a or b.
    for (int i = 0; i < count; ++i) result[i] = Product(a[i], b[i]);
}

void AddProduct(SpectrumBin* sum, const SpectrumBin* a, const SpectrumBin* b, int count) {
    for (int i = 0; i < count; ++i) sum[i] += Product(a[i], b[i]);
}

void JoinChannels(SpectrumBin* frames, const float* left, const float* right, int count) {
    if (right)
        for (int i = 0; i < count; ++i) frames[i] = {left[i], right[i]};
    else
        for (int i = 0; i < count; ++i) frames[i] = left[i];
}

void PartChannels(const SpectrumBin* frames, float* left, float* right, int count) {
    for (int i = 0; i < count; ++i) left[i] = frames[i].real();
    for (int i = 0; i < count && right; ++i) right[i] = frames[i].imag();
}
