#pragma once

// Arithmetic on arrays of samples. Counts of 0 or less do nothing.

double SumFloats(const float* values, int count);
double SumSquares(const float* values, int count);
// The largest of at least one value.
float MaxFloats(const float* values, int count);
// 0 without values.
float PeakAbs(const float* values, int count);
// The mean of the values above a threshold; 0 when there are none.
double MeanAbove(const double* values, int count, double threshold);

void ScaleFloats(float* values, int count, float factor);
void CopyScaledFloats(float* destination, const float* source, int count, float factor);
void AddFloats(float* destination, const float* source, int count);
void AddScaledFloats(float* destination, const float* source, int count, float factor);
void MultiplyFloats(float* destination, const float* a, const float* b, int count);
void MixFloats(float* destination, const float* a, float factorA, const float* b, float factorB, int count);
void ClampFloats(float* values, int count, float lowest, float highest);

// Sample i is multiplied by gain + i * step. Source and destination may be the same.
void CopyWithGainRamp(float* destination, const float* source, int count, float gain, float step);

// From one sound to another: sample i of the destination keeps share + i * step of itself, the rest is
// `before`.
void FadeFloats(float* destination, const float* before, int count, float share, float step);

// The middle is half the sum, the side half the difference. Outputs may be the inputs.
void EncodeMidSide(float* mid, float* side, const float* left, const float* right, int count);
void DecodeMidSide(float* left, float* right, const float* mid, const float* side, int count);

// -1 moves everything to the left, 1 to the right: what one side loses is added to the other one. Sample i is
// panned by pan + i * step.
void PanStereo(float* left, float* right, int count, float pan, float step);

// Stretches or squeezes the first `count` values over `newCount`; the first and the last one stay.
void ResampleLinearInPlace(float* values, int count, int newCount);
