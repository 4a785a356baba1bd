#include "engine/math/random.h"

#include <random>

static std::mt19937& generator() {
    static std::mt19937 generator{std::random_device()()};
    return generator;
}

void seedRandom(uint32_t seed) { generator().seed(seed); }

// Worked out here, because the standard's distributions give other numbers in other libraries.
float randomUnit() { return float(generator()() >> 8) / float(1 << 24); }
float randomBetween(float from, float to) { return from + (to - from) * randomUnit(); }
int randomWhole(int from, int below) {
    return below > from ? int(from + int64_t(uint64_t(generator()()) * uint64_t(int64_t(below) - from) >> 32)) : from;
}
