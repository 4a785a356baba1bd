/*
 * Computes the pictures of the sprites in code, one square layer for each entry of shapes, and
 * returns them as one block of bytes. spritePictures() starts a thread for each layer; paint()
 * there makes its own Noise, asks the shape function for a brightness at each pixel and then
 * derives slopes from the neighbours. The shape functions keep no state and may go over 1, as
 * paint() clamps. The layer number seeds the noise, so the result is the same on each run.
 */
#include "engine/drawing/painters/sprite_pictures.h"

#include <algorithm>
#include <cmath>
#include <random>
#include <thread>

#include <glm/common.hpp>

#include "engine/effects/picture.h"
#include "engine/math/vector.h"

namespace gfx {
namespace {

constexpr float pi = 3.14159265f;

/// Soft random hills that repeat after 64.
class Noise {
public:
    explicit Noise(unsigned seed) {
        std::minstd_rand random(seed);
        for (float& height : heights) height = std::uniform_real_distribution<float>(0, 1)(random);
    }
    float at(Vector2 p) const {
        Vector2 cell = floor(p), f = p - cell, s = f * f * (3.f - 2.f * f);
        auto height = [&](int x, int y) {
            // The mask wraps negative cells as well: -1 becomes 63.
            return heights[size_t(((int(cell.y) + y) & 63) * 64 + ((int(cell.x) + x) & 63))];
        };
        return glm::mix(glm::mix(height(0, 0), height(1, 0), s.x), glm::mix(height(0, 1), height(1, 1), s.x), s.y);
    }
    float layered(Vector2 p, int octaves = 5) const {
        // Five octaves weigh 0.5 + 0.25 + ... = 0.97 in all, so the sum averages about 0.48, which
        // is what puff() takes off again.
        float sum = 0, strength = 0.5f;
        for (int i = 0; i < octaves; ++i, strength *= 0.5f, p = p * 2.03f + 11.3f) sum += strength * at(p);
        return sum;
    }

private:
    float heights[64 * 64];
};

// With from above to, the curve falls instead of rising, as streak() and shard() use it.
float smooth(float from, float to, float x) { return glm::smoothstep(from, to, x); }

/// A point of a picture: from 0 to 1, from -1 to 1, and what most pictures need of it.
struct Point {
    Vector2 uv, p;
    float radius, angle;
    float inside;  // 1 in the middle, 0 at the edge
    const Noise& noise;
    int seed;
};

// Comes to 0.65 + 0.7 = 1.35 in the middle, which paint() cuts to 1; the bright core ends at a
// radius of 1 / 2.6, about 0.38.
float glow(const Point& a) {
    return a.inside * a.inside * a.inside * 0.65f + 0.7f * std::pow(std::max(0.f, 1 - a.radius * 2.6f), 2.f);
}

/// Round lumps on round lumps, as on a cauliflower.
float puff(const Point& a) {
    Vector2 bent = a.p + 0.55f * (Vector2(a.noise.layered(a.uv * 4.f), a.noise.layered(a.uv * 4.f + 7.f)) - 0.48f);
    // Folded noise peaks where the plain noise crosses 0.5; each round adds lumps 2.1 times finer
    // at 0.55 of the strength.
    float lumps = 0, strength = 0.5f, scale = 3.3f;
    for (int i = 0; i < 5; ++i, strength *= 0.55f, scale *= 2.1f)
        lumps += strength * (1 - std::abs(a.noise.at(bent * scale + float(i) * 9.f + 20.f) * 2 - 1));
    return smooth(0, 0.8f, 1.02f - length(bent) * 1.15f) * (0.08f + 1.15f * lumps) * smooth(0, 0.2f, a.inside);
}

float streak(const Point& a) {
    return std::pow(std::max(0.f, 1 - std::abs(a.p.x)), 2.2f) * smooth(1, 0.25f, std::abs(a.p.y)) *
           (0.55f + 0.45f * smooth(-1, 1, a.p.y));
}

float ring(const Point& a) {
    bool within = a.radius < 0.86f;
    float edge = std::exp(-std::pow((a.radius - 0.86f) * (within ? 26.f : 70.f), 2.f));
    // Sampled along a circle instead of by the angle itself, so there is no seam where the angle
    // jumps from pi to -pi.
    float ragged = a.noise.layered(Vector2(std::cos(a.angle), std::sin(a.angle)) * 4.f + a.radius * 3.f + 20.f);
    return (edge + 0.07f * smooth(0.3f, 0.85f, a.radius) * float(within)) * (0.6f + 0.6f * ragged);
}

/// A spark in a lens: a long and a short cross.
float flare(const Point& a) {
    auto ray = [](Vector2 q, float thin, float reach) {
        return std::max(0.f, 1 - std::abs(q.x) / reach) *
               std::exp(-std::abs(q.y) * thin / std::max(0.12f, 1 - std::abs(q.x)));
    };
    Vector2 turned = Vector2(a.p.x + a.p.y, a.p.x - a.p.y) * 0.7071f;
    float straight = std::pow(ray(a.p, 30, 1), 1.5f) + std::pow(ray({a.p.y, a.p.x}, 30, 0.75f), 1.5f);
    float aslant = 0.5f * ray(turned, 34, 0.5f) + 0.5f * ray({turned.y, turned.x}, 34, 0.5f);
    return std::min(1.f, straight + aslant + 1.2f * std::pow(a.inside, 6.f)) * smooth(0, 0.2f, a.inside);
}

/// Ice under weight: rays that fork, joined by a few arcs.
float crack(const Point& a) {
    constexpr int rays = 11;
    float shape = 0, seed = float(a.seed) * 17;
    auto along = [](float turn) { return Vector2(std::cos(turn), std::sin(turn)); };
    for (int i = 0; i < rays; ++i) {
        // Shifts a ray by at most 0.7 of its slot, so that rays keep their order and a gap.
        float turn = 2 * pi * (float(i) + 0.7f * a.noise.at(Vector2(float(i) * 3.3f, seed))) / rays;
        float reach = 0.45f + 0.5f * a.noise.at(Vector2(float(i) * 5.1f, seed + 3));
        for (int fork = 0; fork < 3; ++fork) {
            float from = fork ? reach * (0.25f + 0.25f * float(fork)) : 0, lean = fork == 0   ? 0
                                                                                  : fork == 1 ? 0.55f
                                                                                              : -0.6f;
            Vector2 way = along(turn + lean), q = a.p - along(turn) * from;
            float far = dot(q, way), end = fork ? reach * 0.4f : reach;
            float jag = 0.1f * (a.noise.layered(Vector2(far * 9 + float(i) * 7, seed + float(fork) * 5), 3) - 0.47f);
            if (far > 0 && far < end)
                shape =
                    std::max(shape, std::exp(-std::abs(dot(q, Vector2(-way.y, way.x)) - jag) * (60 + 90 * far / end)) *
                                        (1 - far / end * 0.75f));
        }
    }
    float web = a.noise.layered(Vector2(a.angle * 1.6f + 20, seed), 2);
    // The noise along the arc breaks each circle into pieces: where it is below 0.42, nothing is
    // left.
    for (float arc : {0.22f, 0.42f, 0.66f})
        shape = std::max(shape, 0.6f * std::exp(-std::abs(a.radius - arc * (0.75f + 0.5f * web)) * 70) *
                                    smooth(0.42f, 0.60f, a.noise.at(Vector2(a.angle * 2.2f + 20, arc * 30 + seed))));
    return shape * smooth(0, 0.15f, a.inside);
}

/// Lightning along x, with a branch.
float bolt(const Point& a) {
    constexpr int steps = 16;
    auto distanceToArc = [&](int first, float turn, float wild, float seed) {
        auto x = [](int i) { return -0.9f + 1.8f / steps * float(i); };
        Vector2 from(x(first), 0);
        float nearest = 9;
        for (int i = first; i < steps; ++i) {
            // left sinks to 0 at the last step, which squeezes the jump to a tenth, so the main
            // arc ends near the axis.
            float left = 1 - float(i + 1) / steps, jump = (a.noise.at(Vector2(float(i) * 1.7f, seed)) - 0.5f) * wild;
            Vector2 to(x(i + 1), jump * std::min(1.f, 4 * left + 0.1f) + turn * float(i + 1 - first) * 0.05f),
                way = to - from;
            nearest = std::min(nearest,
                               length(a.p - from - way * std::clamp(dot(a.p - from, way) / dot(way, way), 0.f, 1.f)));
            from = to;
        }
        return nearest;
    };
    // The branch starts on the axis at step 6, x = -0.225, and drifts 0.05 a step to a side that
    // depends on whether the layer is odd.
    float seed = float(a.seed) * 13, main = distanceToArc(0, 0, 0.55f, seed),
          branch = distanceToArc(6, a.seed % 2 ? 1.f : -1.f, 0.45f, seed + 4);
    float light = std::exp(-main * 55) + 0.10f * std::exp(-main * 9) + 0.40f * std::exp(-branch * 70);
    return std::min(1.f, light) * smooth(0, 0.08f, std::min(a.uv.x, 1 - a.uv.x)) *
           smooth(0, 0.25f, 1 - std::abs(a.p.y));
}

/// A round net of six-sided cells.
float hex(const Point& a) {
    // The centres of the cells lie on two shifted grids of 1.732 by 1; the nearer of the two
    // candidates is the cell of this point.
    Vector2 h = a.p * 6.f, size(1.7320508f, 1), one = mod(h, size) - size * 0.5f,
            other = mod(h - size * 0.5f, size) - size * 0.5f;
    Vector2 q = abs(dot(one, one) < dot(other, other) ? one : other);
    float edge = smooth(0.40f, 0.49f, std::max(q.y, q.y * 0.5f + q.x * 0.8660254f));
    return (0.12f + 0.88f * edge) * smooth(0, 0.12f, a.inside) * (0.25f + 0.75f * smooth(0.2f, 1, a.radius));
}

// Does not depend on x, so it can be stretched to any length.
float trail(const Point& a) {
    float across = 1 - std::abs(a.p.y);
    return across * across * (3 - 2 * across);
}
float dash(const Point& a) {
    return smooth(0, 0.4f, 1 - std::abs(a.p.y)) * smooth(0, 0.05f, 0.28f - std::abs(a.uv.x - 0.5f));
}
float arrow(const Point& a) {
    // The band lies at 0.6 in the middle row and at 0.25 at the upper and lower edges, which makes
    // a tip towards positive x.
    return smooth(0, 0.10f, 0.22f - std::abs(a.uv.x - 0.6f + std::abs(a.p.y) * 0.35f)) *
           smooth(0, 0.15f, 1 - std::abs(a.p.y));
}

/// A splinter of ice.
float shard(const Point& a) {
    float lean = a.p.x * 0.35f, y = std::abs(a.p.y - lean);
    float edge = std::min(0.78f - std::abs(a.p.x) - 0.35f * std::abs(a.p.y), 0.34f - y * (1 + 0.4f * a.p.x));
    return smooth(0, 0.05f, edge) * (0.45f + 0.55f * smooth(0.02f, -0.02f, a.p.y - lean - 0.05f));
}

/// An exhaust: round at the nozzle, pointed behind.
float flame(const Point& a) {
    // Widens until y = 1/9, then narrows; the added 0.001 keeps the division below from being by
    // zero.
    float y = a.uv.y, width = std::sqrt(std::min(y * 9, 1.f)) * std::pow(1 - y, 0.75f) * 0.95f + 0.001f;
    return std::pow(std::max(0.f, 1 - std::abs(a.p.x) / width), 1.1f) * std::pow(1 - y, 0.7f) * smooth(0, 0.04f, y);
}

/// No edge anywhere.
float mist(const Point& a) {
    float n = a.noise.layered(a.uv * 3.4f + float(a.seed), 4) * 1.05f,
          wisps = 1 - std::abs(a.noise.layered(a.uv * 5.f + 30.f, 4) * 2 - 1);
    return smooth(0, 1, a.inside * 1.25f) * std::clamp(n * 1.5f - 0.25f + 0.35f * wisps, 0.f, 1.f) * 0.9f;
}

// The place in this list is the layer number, and the assertion below checks only the count, so a
// new order moves pictures to other layers silently.
constexpr float (*shapes[])(const Point&) = {glow, puff, puff,  puff, streak, ring,  flare, crack, crack, bolt,
                                             bolt, hex,  trail, dash, arrow,  shard, flame, mist,  mist};
static_assert(std::size(shapes) == fx::spriteLayers);

void paint(int layer, uint8_t* out) {
    constexpr int size = spritePictureSize;
    auto noise = std::make_unique<Noise>(unsigned(layer) * 7 + 3);
    // All heights come first, as the slopes need neighbours on every side of a pixel.
    std::vector<float> heights(size_t(size) * size);
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            Vector2 uv = (Vector2(x, y) + 0.5f) / float(size), p = uv * 2.f - 1.f;
            Point point{uv, p, length(p), std::atan2(p.y, p.x), std::max(0.f, 1 - length(p)), *noise, layer};
            heights[size_t(y * size + x)] = std::clamp(shapes[layer](point), 0.f, 1.f);
        }
    auto height = [&](int x, int y) {
        return heights[size_t(std::clamp(y, 0, size - 1) * size + std::clamp(x, 0, size - 1))];
    };
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            Vector2 ball = (Vector2(x, y) + 0.5f) / float(size) * 2.f - 1.f;
            // Left minus right across six pixels, so the slope points downhill, away from the
            // bump.
            Vector2 rise(height(x - 3, y) - height(x + 3, y), height(x, y - 3) - height(x, y + 3));
            // Moves -1 to 1 into 0 to 1, so a flat spot in the middle is stored as about 0.5, byte
            // 127.
            Vector2 slope = clamp(ball * 0.55f + rise * 2.2f, -1.f, 1.f) * 0.5f + 0.5f;
            // The root lifts faint values: 0.25 becomes 0.5.
            float shape = shapes[layer] == puff ? height(x, y) : std::sqrt(height(x, y));
            for (float value : {shape, slope.x, slope.y, 1.f}) *out++ = uint8_t(value * 255);
        }
}

}  // namespace

std::vector<uint8_t> spritePictures() {
    size_t size = size_t(spritePictureSize) * spritePictureSize * 4;
    std::vector<uint8_t> pixels(size * std::size(shapes));
    std::vector<std::jthread> painters;
    // Each thread gets its own stretch of pixels, so they need no lock.
    for (size_t layer = 0; layer < std::size(shapes); ++layer)
        painters.emplace_back([layer, out = &pixels[layer * size]] { paint(int(layer), out); });
    // The destructor of a jthread joins it, so this waits until all layers are written.
    painters.clear();
    return pixels;
}

}  // namespace gfx
