/*
 * Draws numbers, choices and points from one shared sequence. Each draw takes its parts from
 * part(), which uses up the scripted values before it generates more, so the number and order of
 * draws decide what a seeded or scripted run gives.
 */
#include "engine/math/random.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <numbers>
#include <random>

static uint64_t state = std::random_device{}() | uint64_t(std::random_device{}()) << 32;
static std::deque<double> scripted;

void Random::seed(uint64_t seed) {
    state = seed;
    scripted.clear();
}
void Random::script(std::vector<double> parts) { scripted.assign(parts.begin(), parts.end()); }

double Random::part() {
    if (!scripted.empty()) {
        double next = scripted.front();
        scripted.pop_front();
        return next;
    }
    uint64_t mixed = state += 0x9E3779B97F4A7C15;  // splitmix64
    mixed = (mixed ^ mixed >> 30) * 0xBF58476D1CE4E5B9;
    mixed = (mixed ^ mixed >> 27) * 0x94D049BB133111EB;
    mixed ^= mixed >> 31;
    // Keeps 53 bits, what a double holds exactly, and divides by the largest such number, so 1 can
    // come.
    return double(mixed >> 11) / double((uint64_t(1) << 53) - 1);
}

int Random::whole(int first, int end) {
    int64_t count = std::abs(int64_t(end) - first);
    // The cap is for a part of 1: (1, 7) would step 6 to 7, but stops at 5 and gives 6.
    int64_t step = std::min(int64_t(part() * double(count)), std::max<int64_t>(0, count - 1));
    return int(end < first ? first - step : first + step);
}

float Random::real(float from, float to) { return float(from + (double(to) - from) * part()); }

bool Random::chance(float probability) {
    double drawn = part();
    // A drawn 1 is not below a probability of 1, so that case is asked separately.
    return drawn < probability || probability >= 1;
}

Vector2 Random::onCircle(float radius) {
    double angle = part() * 2 * std::numbers::pi;
    return {radius * std::sin(angle), radius * std::cos(angle)};
}
// Area grows with the square of the radius; without the root, points would crowd in the middle.
Vector2 Random::inCircle(float radius) { return onCircle(radius * float(std::sqrt(part()))); }

Vector3 Random::onSphere(float radius) {
    float height = real(-1, 1);
    // Equal bands of height have equal area on a sphere, so an even height spreads the points
    // evenly.
    Vector2 around = onCircle(std::sqrt(1 - height * height));
    return Vector3{around.x, height, around.y} * radius;
}
Vector3 Random::inSphere(float radius) { return onSphere(radius * float(std::cbrt(part()))); }
