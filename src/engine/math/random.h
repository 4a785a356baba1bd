#pragma once

#include <cstdint>

// Chance, for the rules of the game. All draws come from one generator, so that a test or a replay that seeds it sees the
// same battle again. For the main thread.

void seedRandom(uint32_t seed);
/// From 0 to below 1.
float randomUnit();
float randomBetween(float from, float to);
/// A whole number from `from` to below `below`; `from` when there is none between them.
int randomWhole(int from, int below);
