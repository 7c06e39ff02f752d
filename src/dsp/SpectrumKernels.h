#pragma once

#include <complex>

// Products of spectra, bin by bin. "Mirrored" spectra are read or written backwards and conjugated, from the
// last bin on: a spectrum beyond half its sample rate goes on as its own mirror image.

using SpectrumBin = std::complex<float>;

void MultiplySpectrum(SpectrumBin* result, const SpectrumBin* a, const SpectrumBin* b, int count);
void MultiplyMirroredSpectrum(SpectrumBin* result, const SpectrumBin* lastOfA, const SpectrumBin* b,
                              int count);
void AddProduct(SpectrumBin* sum, const SpectrumBin* a, const SpectrumBin* b, int count);
void AddMirroredProduct(SpectrumBin* lastOfSum, const SpectrumBin* a, const SpectrumBin* b, int count);
