#pragma once

#include <complex>

using SpectrumBin = std::complex<float>;

// Products of spectra, bin by bin.
void MultiplySpectrum(SpectrumBin* result, const SpectrumBin* a, const SpectrumBin* b, int count);
void AddProduct(SpectrumBin* sum, const SpectrumBin* a, const SpectrumBin* b, int count);

// Two channels as left + i * right. A right channel of null is silent, and not written.
void JoinChannels(SpectrumBin* frames, const float* left, const float* right, int count);
void PartChannels(const SpectrumBin* frames, float* left, float* right, int count);
