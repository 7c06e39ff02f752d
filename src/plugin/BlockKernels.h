#pragma once

// Copies sound from outside. What cannot be sound would stay in filters for ever: numbers that are not
// finite, or more than 120 dB above full scale, become 0. The tiny offset keeps recursive filters away from
// the slow numbers next to 0.
void CopySane(float* output, const float* input, int frames);
