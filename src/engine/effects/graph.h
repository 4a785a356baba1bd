#pragma once

#include <string>
#include <vector>

#include "engine/math/vector.h"

/// The kinds of values that effects are written with.
namespace fx {

/// A value over a time or a length from 0 to 1, in straight lines. People write 2, or [1, 0.5, 0] evenly spread, or
/// [[0, 1], [0.2, 3]] with the time of each value.
struct Graph {
    struct Point {
        float time, value;
    };
    std::vector<Point> points;

    float at(float time, float otherwise = 1) const;
    /// For what is no share of a whole: the moments of bursts, in seconds.
    float lastTime() const { return points.empty() ? 0 : points.back().time; }
    void scale(float values, float times = 1);

    void read(const std::string& json);
    std::string written() const;
};

/// Each particle draws its own value: 3, or [1, 5].
struct Range {
    float from = 0, to = 0;

    void scale(float factor) {
        from *= factor;
        to *= factor;
    }

    void read(const std::string& json);
    std::string written() const;
};

/// Light of a colour, red, green and blue, and how much it hides of what is behind. One is written "FFB060 3 0.2 @0.1":
/// colour, brightness, cover, time; several as a list.
struct Colours {
    struct Key {
        float time;
        Vector4 colour;
    };
    std::vector<Key> keys;
    std::string text = "[]";

    Vector4 at(float time) const;

    void read(const std::string& json);
    std::string written() const { return text; }
};

}  // namespace fx
