#pragma once

#include <cstdint>

// One random state for the whole module, seeded by the clock. Draws from several threads may interleave.

// 0 to 32767.
uint32_t DrawRandomBits();
// 0 to 65535, by a step of the same state.
uint32_t DrawRandomWord();
// From 0 to 1, both included.
inline double DrawRandomFraction() { return DrawRandomBits() / 32767.0; }
// A state of its own: seeds for generators that repeat their series from a stored number.
uint64_t DrawRandomSeed();
