#pragma once

// Copies sound from outside. One value that is no finite number would stay in filters for ever, so it becomes
// 0; the tiny offset keeps recursive filters away from the slow numbers next to 0.
void CopyFinite(float* output, const float* input, int frames);
